// Paths of particles in the handheld's fixed point: its rounding decides where a particle is in each frame.
#pragma once

#include "gen3/battle_view/anim_places.hpp"
#include "gen3/video/handheld.hpp"

namespace gen3 {

using Spot = AnimPlaces::Point;

// A straight path. The lowest bit of a step is its sign, and is added along with it.
class Line {
 public:
  Line(Spot from, Spot to, int frames, int fraction = 8)
      : left_(frames), fraction_(fraction), x_(step(to.x - from.x)), y_(step(to.y - from.y)) {}

  bool move(AnimSprite& s) {  // false: it had ended before
    if (left_ == 0) return false;
    --left_;
    goOn(s);
    return true;
  }
  void goOn(AnimSprite& s) {  // one step more, also beyond its end
    sumX_ = uint16_t(sumX_ + x_);
    sumY_ = uint16_t(sumY_ + y_);
    s.ox = float(x_ & 1 ? -(sumX_ >> fraction_) : sumX_ >> fraction_);
    s.oy = float(y_ & 1 ? -(sumY_ >> fraction_) : sumY_ >> fraction_);
  }

 private:
  uint16_t step(int way) const {
    const uint16_t size = uint16_t(std::abs(way) << fraction_);  // for 0 frames it is a single step: `goOn` may follow
    return uint16_t(((left_ ? size / left_ : size) & ~1) | (way < 0));
  }
  int left_, fraction_;
  uint16_t x_, y_, sumX_ = 0, sumY_ = 0;
};

// The same with a bend: `height` px in the middle, downwards if positive.
class Arc {
 public:
  Arc(Spot from, Spot to, int frames, int height) : line_(from, to, frames), height_(height), step_(handheld::cdiv(0x8000, frames)) {}

  bool move(AnimSprite& s) {
    if (!line_.move(s)) return false;
    bend(s);
    return true;
  }
  // Also beyond its end, where it bends the other way.
  void goOn(AnimSprite& s) {
    line_.goOn(s);
    bend(s);
  }

 private:
  void bend(AnimSprite& s) {
    angle_ = uint16_t(angle_ + step_);
    s.oy += float(handheld::Sin(angle_ >> 8, height_));
  }
  Line line_;
  int height_, step_;
  uint16_t angle_ = 0;
};

}  // namespace gen3
