// `Transition`: the screen goes black, something changes out of sight, the screen comes back.
#pragma once

#include "core/game.hpp"

namespace render {

struct TransitionOptions {  // in steps; the defaults are those of a warp: the new map shows at once
  int fadeOut = 32, fadeIn = 0;
  int hold = 0;  // black before the change
  bool white = false;
};

// While the midpoint runs it is off the stack, so that the screen below may take itself away. What is pushed meanwhile
// stays, and wakes up when the fade is over.
struct Transition : core::ScreenState {
  RECORD(Transition)
  Transition(core::Game& game, std::function<void()> midpoint, std::function<void()> done = {}, TransitionOptions options = {});
  static Ref<Transition> battleReturn(core::Game& game, std::function<void()> done);  // the map, out of white

  void update(double) override;
  void draw() override;

 private:
  core::Game& game_;
  std::function<void()> midpoint_, done_;
  TransitionOptions options_;
  int step_ = 0;
  bool returning_ = false;
};

}  // namespace render
