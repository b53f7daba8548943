// `FrameTime`: turns a frame's time into logic steps, more of them at higher game speeds, and into ticks in real time, which the speed does
// not change.
#pragma once

#include "core/game.hpp"

namespace owner {

class FrameTime {
 public:
  explicit FrameTime(core::Game& game) : game_(game) {}

  // `locked`: asked after each step; true ends a fast frame early, since a link or a minigame has begun.
  void start(std::function<void(double)> step, std::function<bool()> locked);
  void run(double dt);
  void hold(bool pressed);  // fast-forward, as long as the button of the touch skin is down
  // `period`: none is that of a logic step. After a hitch no more than a quarter of a second is made up for.
  void realTime(double dt, FunctionRef<void()> tick, std::optional<double> period = {});

 private:
  static constexpr int HELD_SPEED = 4;

  core::Game& game_;
  double speed_ = 1, owed_ = 0;
  std::optional<std::optional<double>> beforeHold_;
};

// The speed that the player chose, unless a mod sets another; `chosen` is called only when it counts.
double askedSpeed(core::Game& game, FunctionRef<double()> chosen);

}  // namespace owner
