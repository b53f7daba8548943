// `CoordWeather`: cells that change the weather when the player steps on them.
#pragma once

#include "base/table.hpp"

namespace gen3 {

class Field;

class CoordWeather {
 public:
  explicit CoordWeather(Field& field) : field_(field) {}

  static bool isWeatherEvent(const Value& event) {
    return event.isTable() && event["scriptKey"].isNone() && event["scriptPtr"].number() == 0;
  }
  bool run(int trigger);  // false: unknown trigger

 private:
  Field& field_;
};

}  // namespace gen3
