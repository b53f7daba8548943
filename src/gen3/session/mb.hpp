// `MB`: what a cell of the map does, by name and number. One space of numbers for all five editions, that of `import/cell_codes.hpp`.
#pragma once

#include "gen3/session/constants.hpp"

namespace gen3 {

struct MB {
  static std::optional<int> id(std::string_view name);
  static int strictId(std::string_view name);  // throws for a name that nobody knows
  static std::string_view nameOf(int id);      // empty: none
  // The number that a group's own cartridges have for it.
  static std::optional<int> raw(const ConstantSet& set, int id);
};

}  // namespace gen3
