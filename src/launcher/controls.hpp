// A screen's controls as scripts see them, in window units.
#pragma once

#include <string>
#include <vector>

#include "base/object.hpp"

namespace launcher {

// Carries what a screen shows for one control over to scripts, which get it as a table that is
// built anew at each read.
struct ControlState {
  std::string id, text, value;
  bool enabled = true;
  double x = 0, y = 0, w = 0, h = 0;
  bool operator==(const ControlState&) const = default;
};
using ControlList = std::vector<ControlState>;

}  // namespace launcher

template <>
struct base::As<launcher::ControlState> {
  static Value get(const launcher::ControlState& c) {
    // An empty value is passed as a default `Value`, not as an empty string.
    return table({{"id", c.id},
                  {"text", c.text},
                  {"value", c.value.empty() ? Value() : Value(c.value)},
                  {"enabled", c.enabled},
                  {"x", c.x},
                  {"y", c.y},
                  {"w", c.w},
                  {"h", c.h}});
  }
  // Refuses each write, so scripts cannot assign a control.
  static bool set(launcher::ControlState&, const Value&) { return false; }
};
