/*
 * Applies an orientation lock through the host's optional functions, and turns sensor readings
 * from the device's axes to those of the picture.
 */
#include "core/platform_motion.hpp"

#include <algorithm>

namespace core {

struct Lock {
  std::string_view mode;
  const char* hint;
  int android;  // Android's constant for this orientation
};
// "auto" must stay first: `lockOrientation` falls back to the first entry for a mode it does not
// find.
static constexpr Lock LOCKS[] = {{"auto", "", 13},
                                 {"portrait", "Portrait", 1},
                                 {"landscape", "LandscapeLeft LandscapeRight", 11},
                                 {"reverseLandscape", "LandscapeRight", 8}};

bool lockOrientation(const host::Platform& platform, std::string_view mode) {
  if (!platform.setOrientation) return false;
  auto lock = std::find_if(std::begin(LOCKS), std::end(LOCKS), [&](const Lock& l) { return l.mode == mode; });
  if (lock == std::end(LOCKS)) lock = LOCKS;
  return platform.setOrientation(lock->hint, lock->android);
}

std::array<double, 3> readSensor(const host::Platform& platform, host::Platform::Sensor kind) {
  using Turned = host::Platform::Orientation;
  auto reading = platform.sensor ? platform.sensor(kind) : std::nullopt;
  if (!reading) return {};
  auto [x, y, z] = *reading;
  // The picture turns about z, so only x and y change. A reading of (1, 2, 3) becomes (-2, 1, 3)
  // in landscape and (2, -1, 3) in flipped landscape. Without an `orientation` function it stays
  // as read.
  switch (platform.orientation ? platform.orientation() : Turned::Unknown) {
    case Turned::Landscape:
      return {-y, x, z};
    case Turned::LandscapeFlipped:
      return {y, -x, z};
    case Turned::PortraitFlipped:
      return {-x, -y, z};
    default:
      return *reading;
  }
}

}  // namespace core
