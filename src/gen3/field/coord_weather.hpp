// `CoordWeather`: cells that change the weather when one steps on them.
#pragma once

#include "base/table.hpp"

namespace gen3 {

class Field;

class CoordWeather {
 public:
  explicit CoordWeather(Field& field) : field_(field) {}

  static bool isWeatherEvent(const Value& event) { return event["scriptKey"].isNone() && event["scriptPtr"].number() == 0; }
  bool run(int /*trigger*/) { return false; }  // false: no such one

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
