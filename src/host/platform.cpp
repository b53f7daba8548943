/*
 * Fills in the one operation that the desktop offers, reading motion sensors through SDL. The
 * sensors are shared by all copies of the returned platform and close with the last of them.
 */
#include "host/platform.hpp"

#include <SDL.h>

namespace host {
namespace {

// Opened by the first reading; a machine without sensors is searched once.
class Sensors {
 public:
  ~Sensors() {
    // Sensors must close before their subsystem ends.
    for (const auto& sensor : sensors_)
      if (sensor && *sensor) SDL_SensorClose(*sensor);
    if (ready_) SDL_QuitSubSystem(SDL_INIT_SENSOR);
  }
  std::optional<std::array<double, 3>> read(Platform::Sensor kind) {
    auto& sensor = sensors_[size_t(kind)];
    if (!sensor) sensor = find(kind == Platform::Sensor::Accelerometer ? SDL_SENSOR_ACCEL : SDL_SENSOR_GYRO);
    if (!*sensor) return {};
    std::array<float, 3> values{};
    SDL_SensorUpdate();
    if (SDL_SensorGetData(*sensor, values.data(), 3) != 0) return {};
    return {{values[0], values[1], values[2]}};
  }

 private:
  SDL_Sensor* find(SDL_SensorType type) {
    ready_ = ready_ || SDL_InitSubSystem(SDL_INIT_SENSOR) == 0;
    for (int i = 0; ready_ && i < SDL_NumSensors(); ++i)
      if (SDL_SensorGetDeviceType(i) == type)
        if (SDL_Sensor* sensor = SDL_SensorOpen(i)) return sensor;
    return nullptr;
  }
  bool ready_ = false;
  // Indexed by `Platform::Sensor`. An empty optional means not searched yet, a null pointer
  // searched without success; the second keeps `read` from searching again.
  std::array<std::optional<SDL_Sensor*>, 2> sensors_;
};

}  // namespace

Platform desktopPlatform() {
  Platform platform;
  platform.sensor = [sensors = std::make_shared<Sensors>()](Platform::Sensor kind) { return sensors->read(kind); };
  return platform;
}

}  // namespace host
