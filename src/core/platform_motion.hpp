// Screens that rotate with the device: locking their orientation, and the motion sensors as seen on the picture.
#pragma once

#include <array>
#include <string_view>

#include "host/platform.hpp"

namespace core {

// `mode`: "portrait" "landscape" "reverseLandscape"; all else leaves it to the device. False: this screen does not turn.
bool lockOrientation(const host::Platform& platform, std::string_view mode);

// x to the right of the picture, y upwards, z out of it. Zeros without such a sensor.
std::array<double, 3> readSensor(const host::Platform& platform, host::Platform::Sensor kind);

}  // namespace core
