// `FixedStep`, the logic clock: turns real frames of any length into whole steps of equal length, so that a game behaves the same on every
// display and machine. Its owner sets `maxAccum` from `catchupLimit` and calls `update` once a frame.
#pragma once

#include <array>
#include <functional>
#include <optional>

#include "host/clock.hpp"

namespace core {

class FixedStep {
 public:
  static constexpr double GB_HZ = 4194304.0 / 70224;  // the handheld's own frame
  static constexpr double MAX_ACCUM = 0.25;           // s; a longer stall costs game time, not a burst of steps

  explicit FixedStep(host::Clock& clock) : clock_(clock) {}

  void init(std::function<void(double step)> callback);  // a new run: nothing is owed
  void update(double dt, double speed);
  double catchupLimit(double speed, double dt) const;

  // From within a step:
  void endFrame() { frameBreak_ = true; }  // no further step in this frame
  void discardCatchup();                   // after a hitch: no more steps now, exactly one in the next frame

  double setHz(double hz);                  // the rate in force
  double phaseOffset(double period) const;  // where frames of that period are farthest from gaining or losing a step

  double STEP = 1 / 60.0;               // s; only `setHz` changes it
  double maxAccum = MAX_ACCUM;          // s; what a frame may owe
  std::optional<double> refreshPeriod;  // s; the display's, while it is known to pace us

 private:
  double smoothMax() const { return 2.5 * STEP; }
  bool due() const { return accum_ >= STEP - 0.02 * STEP; }
  double steadied(double dt);
  double deadline(double frame);

  host::Clock& clock_;
  std::function<void(double)> callback_;
  double accum_ = 0;  // s owed; a tolerated early step leaves it a little below zero
  std::array<double, 4> history_{};
  size_t remembered_ = 0;
  std::optional<double> phasedFor_;
  bool suppressCatchup_ = false, frameBreak_ = false;
};

}  // namespace core
