// The time of day: the light on the land, the sky, and the position of the sun, interpolated between four moments.
#pragma once

#include <optional>
#include <string>

#include "voxel/lighting.hpp"

namespace voxel {

struct DayNight {
  double hour = 12;
  Colour tint = {1, 1, 1};
  float desat = 0;  // desaturation before tinting: moonlight makes things grey rather than blue
  Colour skyTop, skyBottom;
  std::optional<Sun> sun;  // none: below the horizon

  static DayNight at(double hour);
  double night() const;  // 0 by day, 1 at night
};

// Names the current half hour, for which baked light is kept; "night" while the sun is down.
std::string sunKey(double hour);
constexpr std::string_view NOON = "noon";        // indoors, and when the time of day is switched off
std::optional<Sun> sunOf(std::string_view key);  // at the middle of that half hour; none: below the horizon

}  // namespace voxel
