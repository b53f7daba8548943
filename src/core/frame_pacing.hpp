// `Pacing`: clock, speed and frame limits of all games, lent by the shell for as long as the process lives.
#pragma once

#include "core/deferred_write.hpp"
#include "core/fixed_step.hpp"
#include "core/frame_cap.hpp"
#include "core/frame_profiler.hpp"
#include "core/game_speed.hpp"
#include "core/logic_clock.hpp"

namespace core {

struct Pacing {
  explicit Pacing(host::Clock& clock, bool prefersDisplay = false)
      : fixedStep(clock), logicClock(fixedStep), frameCap(prefersDisplay), writes(clock), profiler(clock) {}
  Pacing(const Pacing&) = delete;

  FixedStep fixedStep;
  LogicClock logicClock;
  GameSpeed speed;
  FrameCap frameCap;
  DeferredWrite writes;
  FrameProfiler profiler;
};

}  // namespace core
