// `Encounters`: whether a wild creature appears, and which. Two draws of 0 to 255: against the rate, then against the slots' running
// totals.
#pragma once

#include "base/random.hpp"
#include "base/table.hpp"

namespace gen1 {

struct Wild {
  std::string species;
  int level = 1;
};

struct Encounters {
  // `area`: `grass` or `water` of a map's row. Creatures below the level `lowest` do not appear (a repellent).
  static std::optional<Wild> roll(const Value& area, Random& random, int lowest = 0);
  static std::optional<Wild> slot(const Value& slots, Random& random);  // none: the draw lies beyond the last total
};

}  // namespace gen1
