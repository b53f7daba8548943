// `Zoom`: how large the overworld is drawn: whole steps from the scale at which the handheld's picture fits the window.
#pragma once

#include <algorithm>

#include "base/object.hpp"

namespace render {

// Tilt, zoom and the like act only while the world itself is on top.
inline bool worldOnTop(const Object* top, const Object* world) { return world && top == world; }

class Zoom {
 public:
  int offset = 0;           // below 0: more of the world than usual
  bool allowSurvey = true;  // whether that is allowed

  void applyOptions(const Value& options) { offset = std::clamp(options["zoom"].whole(), -99, 99); }
  int scale(int fit) const { return std::max(1, fit + offset); }  // window px per handheld px
  int step(int direction, int fit) { return offset = std::clamp(scale(fit) + direction, lowest(fit), 2 * fit) - fit; }
  int cycle(int fit) { return offset = (scale(fit) >= 2 * fit ? lowest(fit) : scale(fit) + 1) - fit; }

 private:
  int lowest(int fit) const { return allowSurvey ? 1 : fit; }
};

}  // namespace render
