// `Tilt`: the world seen at a slant: the ground lies back, people and things on it stay upright.
#pragma once

#include <algorithm>

#include "base/value.hpp"

namespace render {

class Tilt {
 public:
  static constexpr std::array<int, 4> ANGLES = {0, 15, 35, 50};  // degrees, by level

  int level() const { return level_; }
  void setLevel(int level) { level_ = std::clamp(level, 0, int(ANGLES.size()) - 1); }
  int cycle() { return level_ = (level_ + 1) % int(ANGLES.size()); }
  void applyOptions(const Value& options) { setLevel(options["tilt"].whole()); }
  void update(double dt);  // real time
  bool active() const { return available && degrees_ > 0; }
  float angle() const;    // radians
  bool available = true;  // false: drawing cannot show it, and everything stays flat

  // Where a point of the flat view lands; both in px of that view.
  std::pair<float, float> groundPoint(float x, float y, float w, float h) const;
  // The view that still covers so many px around its middle when it lies back.
  std::pair<float, float> covering(float w, float h) const;

 private:
  int level_ = 0;
  double degrees_ = 0;
};

}  // namespace render
