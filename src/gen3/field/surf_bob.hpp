// `SurfBob`: the bobbing of a surfing avatar, up and down in 48 steps.
#pragma once

#include "base/rooms.hpp"

namespace gen3 {

class SurfBob {
 public:
  enum class Mode { PlayerAndDez, JustDez, None };  // what bobs: both, only the creature, or nothing

  void tick(Mode mode) {
    mode_ = mode;
    if (mode != Mode::None) clock_ = (clock_ + 1) % ROUND;
  }
  int y2() const {  // px; negative is up
    const int height = clock_ * 2 * MOST / ROUND;
    return mode_ == Mode::None ? 0 : height > MOST ? height - 2 * MOST : -height;
  }
  int playerY2() const { return mode_ == Mode::PlayerAndDez ? y2() : 0; }
  int animStep() const { return clock_ * 2 / ROUND; }

 private:
  static constexpr int ROUND = 48, MOST = 4;
  int clock_ = 0;
  Mode mode_ = Mode::None;
};

}  // namespace gen3
