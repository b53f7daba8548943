// The step function of each field effect.
#include "gen3/field/field_effects_running.hpp"

#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/objects.hpp"

namespace gen3::effect {

// For parts {0, 4} and {1, 4}, t = 5 leaves 1 after the first part and -3 after the second, so
// frame 1 shows. At t = 8 a single run yields nothing, while a loop starts again with frame 0.
std::optional<int> frameAt(std::span<const Frames> frames, int t, bool looping) {
  int total = 0;
  for (const Frames& part : frames) total += part.duration;
  // An empty or zero-length sequence leaves here, before the division by `total`.
  if (total <= 0 || (!looping && t >= total)) return {};
  t %= total;
  for (const Frames& part : frames)
    if ((t -= part.duration) < 0) return part.frame;
  return {};
}

// `shown` keeps its last frame when the sequence is over.
static bool playedToEnd(std::span<const Frames> frames, int timer, int& shown) {
  // Timer 1 is the first moment of the sequence, so one lasting 8 steps ends at timer 9.
  const auto frame = frameAt(frames, timer - 1, false);
  shown = frame.value_or(shown);
  return !frame;
}

bool CutGrass::step(Stage&, int& timer) {
  constexpr int LENGTH = 24;
  constexpr float WEIGHT = .12f;
  for (Leaf& leaf : leaves) {
    leaf.x += leaf.vx;
    leaf.y += leaf.vy;
    leaf.vy += WEIGHT;
  }
  return timer >= LENGTH;
}

bool Flash::step(Stage&, int& timer) {
  constexpr int LENGTH = 30;
  alpha = 1 - float(timer) / LENGTH;
  return timer >= LENGTH;
}

// Every width shows for two steps.
bool FlashLevel::step(Stage& stage, int&) {
  FieldView& view = *stage.field.view;
  // Level 0 is applied one step after the last width; other levels are set in the same step in
  // which the radius passes `dest`.
  if (state == 2) {
    view.setFlashLevel(level);
    return true;
  }
  view.setFlashRadius(radius);
  if (state == 0) {
    state = 1;
    return false;
  }
  state = 0;
  radius += delta;
  // The width that passes `dest` is never shown. The loop relies on a positive `delta` to get
  // there.
  if (radius <= dest) return false;
  if (level == 0) {
    state = 2;
    return false;
  }
  view.setFlashLevel(level);
  return true;
}

bool CameraShake::step(Stage& stage, int&) {
  FieldView& view = *stage.field.view;
  // Panning comes before the test, so the last step leaves the camera at 0. An amp of 4 gives 4,
  // -4, 4, -4, then 2, and ends when halving reaches 0.
  view.setCameraPanning(0, float(amp));
  if (amp == 0) return true;
  amp = -amp;
  if (++ticks % 4 == 0) amp /= 2;
  return false;
}

// --- the rock puzzle

bool RockMove::step(Stage& stage, int& timer) {
  const double u = std::min(1.0, double(timer) / length);
  if (ObjectEvent* rock = stage.field.objects->find(localId)) {
    rock->px = fromX + (toX - fromX) * u;
    rock->py = fromY + (toY - fromY) * u;
    // The final position is made permanent only at the end of the move.
    if (timer >= length) stage.field.objects->copyObjectXYToPerm(localId);
  }
  return timer >= length;
}

bool RockDestroy::step(Stage& stage, int& timer) {
  constexpr int SHAKES = 120, FADES = 21, WIDE = 4;
  FieldView& view = *stage.field.view;
  if (!shattered) {
    // The camera changes sides every two steps.
    view.setCameraPanning(0, timer / 2 % 2 ? -WIDE : WIDE);
    if (timer <= SHAKES) return false;
    hide(stage);
    stage.field.effects->startBgFlash();
    stage.play("SE_THUNDER", 80);
    shattered = true;
    // `timer` is a reference to the effect's own clock, so this restarts it for the second phase.
    timer = 0;
    return false;
  }
  scatter();
  // The shake weakens every 21 steps; an amp of 3 ends at step 63.
  if (timer % FADES == 0 && amp > 0) --amp;
  view.setCameraPanning(0, float(timer % 2 ? -amp : amp));
  if (amp > 0) return false;
  view.setCameraPanning(0, 0);
  stage.field.objects->removeObject(localId);
  return true;
}

void RockDestroy::hide(Stage& stage) const {
  ObjectEvent* rock = stage.field.objects->find(localId);
  if (!rock) return;
  rock->px = px;
  rock->py = py;
  rock->invisible = rock->hidden = true;
  rock->visible = false;
}

void RockDestroy::scatter() {
  constexpr float SPEED_X = 16, SPEED_Y = 12, FAR_X = 260, FAR_Y = 200;
  for (size_t i = 0; i < shards.size(); ++i) {
    Shard& shard = shards[i];
    if (shard.gone) continue;
    // The index sets the direction: 0 goes up left, 1 up right, 2 down left and 3 down right.
    shard.x += i % 2 ? SPEED_X : -SPEED_X;
    shard.y += i / 2 ? SPEED_Y : -SPEED_Y;
    shard.gone = std::abs(shard.x - fromX) > FAR_X || std::abs(shard.y - fromY) > FAR_Y;
  }
}

bool Emote::step(Stage&, int& timer) {
  if (bounces) {
    height += speed;
    // A speed of -5 lifts the emote to -15 and brings it back to 0 after eleven steps, where it
    // rests.
    speed = height ? speed + 1 : 0;
  } else {
    frame = base + (timer < 4 ? 0 : timer < 8 ? 1 : 2);  // it pops up
  }
  return timer >= LENGTH;
}

// --- under the avatar's feet

bool Splash::step(Stage&, int& timer) {
  static constexpr Frames FRAMES[] = {{0, 4}, {1, 4}};
  return playedToEnd(FRAMES, timer, frame);
}

bool FeetWater::step(Stage& stage, int& timer) {
  static constexpr Frames FRAMES[] = {{0, 4}, {1, 4}, {0, 6}, {1, 6}, {0, 8}, {1, 8}, {0, 6}, {1, 6}};
  // This effect has no length of its own and lasts as long as the avatar stays in shallow water.
  if (!stage.ground.shallow) return true;
  frame = frameAt(FRAMES, timer - 1, true).value_or(0);
  // The sound plays once per new cell, not on every step of the timer.
  if (std::exchange(at, stage.ground.at) != stage.ground.at) stage.play("SE_PUDDLE", 63);
  return false;
}

bool Ripple::step(Stage&, int& timer) {
  static constexpr Frames FRAMES[] = {{0, 12}, {1, 9}, {2, 9}, {3, 9}, {0, 9}, {1, 9}, {2, 11}, {4, 11}};
  return playedToEnd(FRAMES, timer, frame);
}

bool Dust::step(Stage&, int& timer) {
  static constexpr Frames FRAMES[] = {{0, 8}, {1, 8}, {2, 8}};
  return playedToEnd(FRAMES, timer, frame);
}

bool Tracks::step(Stage&, int& timer) {
  constexpr int FADES = 42, GONE = 57;
  // From here on the print is shown every other step, until it ends at 57.
  if (timer >= FADES) visible = !visible;
  return timer >= GONE;
}

}  // namespace gen3::effect
