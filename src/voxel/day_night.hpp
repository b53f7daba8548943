// The time of day: what light lies on the land, what sky is above it, and where the sun stands. Four moments, and soft ways between them.
#pragma once

#include <optional>
#include <string>

#include "voxel/lighting.hpp"

namespace voxel {

struct DayNight {
  double hour = 12;
  Colour tint = {1, 1, 1};
  float desat = 0;  // colour that is taken out first: moonlight greys things rather than painting them blue
  Colour skyTop, skyBottom;
  std::optional<Sun> sun;  // none: it is down

  static DayNight at(double hour);
  double night() const;  // 0 by day, 1 at night
};

// A step of half an hour: for as long the baked light stays. "night" while the sun is down.
std::string sunKey(double hour);
constexpr std::string_view NOON = "noon";        // in rooms, and wherever there is no time of day
std::optional<Sun> sunOf(std::string_view key);  // at the middle of the step; none: it is down

}  // namespace voxel
