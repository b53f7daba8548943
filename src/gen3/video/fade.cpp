/*
 * Runs a palette fade as a cover for the whole picture: `begin` starts it, `tick` moves it to its
 * end, and `cover` turns its state into a colour with alpha.
 */
#include "gen3/video/fade.hpp"

namespace gen3 {

bool Fade::begin(Mode mode, int speed, std::function<void()> done) {
  const bool appears = mode == FROM_BLACK || mode == FROM_WHITE, white = mode == FROM_WHITE || mode == TO_WHITE;
  if (!rows_.beginFade(PalFade::ALL, speed, appears ? 16 : 0, appears ? 0 : 16, white ? PalFade::WHITE : PalFade::BLACK)) return false;
  doneCb = std::move(done);
  return true;
}

void Fade::tick() {
  if (!isActive()) return;
  rows_.updateFade();
  if (isActive()) return;
  lockInput = false;
  // Emptied before the call, so that `done` can begin another fade with its own callback.
  if (auto done = std::exchange(doneCb, {})) done();
}

void Fade::clear() {
  rows_ = {};
  doneCb = {};
  lockInput = false;
}

host::Color Fade::cover() const {
  const FxParams fx = rows_.fx(0);
  // Half way, `y` is 8 and the alpha 0.5.
  return {fx.color[0] / 31, fx.color[1] / 31, fx.color[2] / 31, fx.y / 16};
}

}  // namespace gen3
