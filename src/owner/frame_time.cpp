/*
 * Feeds frame time to the fixed-step clock that the game's services share. `start` gives the clock
 * its step, and `run` sets the speed for each frame before the clock is updated. The step keeps a
 * pointer to this object, which must therefore live as long as the clock may call it.
 */
#include "owner/frame_time.hpp"

namespace owner {

void FrameTime::start(std::function<void(double)> step, std::function<bool()> locked) {
  core::FixedStep& clock = game_.services.pacing.fixedStep;
  clock.init([this, &clock, step = std::move(step), locked = std::move(locked)](double dt) {
    step(dt);
    if (speed_ > 1 && !game_.linkSession.isNumber() && locked()) clock.endFrame();
  });
}

void FrameTime::run(double dt) {
  core::Pacing& pacing = game_.services.pacing;
  speed_ = game_.linkSession.isNumber() ? game_.linkSession.number() : game_.logicSpeed();
  if (game_.input) game_.input->speed = speed_;
  pacing.fixedStep.maxAccum = pacing.fixedStep.catchupLimit(speed_, dt);
  pacing.profiler.push("logic");
  pacing.fixedStep.update(dt, speed_);
  pacing.profiler.pop("logic");
}

void FrameTime::hold(bool pressed) {
  // The outer optional tells that the button is held, the inner one keeps the former override,
  // which may be none. A repeated press is ignored, or HELD_SPEED would be saved as the former
  // value.
  if (pressed && !beforeHold_) {
    beforeHold_ = game_.speedOverride;
    game_.speedOverride = HELD_SPEED;
  } else if (!pressed && beforeHold_) {
    game_.speedOverride = *std::exchange(beforeHold_, std::nullopt);
  }
}

void FrameTime::realTime(double dt, FunctionRef<void()> tick, std::optional<double> period) {
  const double step = period.value_or(game_.services.pacing.fixedStep.STEP);
  // With a period of 0.1 and 0.25 owed, `tick` runs twice and about 0.05 is left for the next
  // frame.
  for (owed_ = std::min(owed_ + dt, core::FixedStep::MAX_ACCUM); owed_ >= step; owed_ -= step) tick();
}

double askedSpeed(core::Game& game, FunctionRef<double()> chosen) {
  if (!game.runtime.wantsHook(events::Hook::CoreLogicSpeed)) return chosen();
  const Value arguments[] = {Ref<Object>(&game)};
  return game.services.pacing.speed.clamp(game.runtime.call(
      events::Hook::CoreLogicSpeed, [&](Args) { return Results(chosen()); }, arguments)[0]);
}

}  // namespace owner
