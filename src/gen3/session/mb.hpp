// `MB`: metatile behaviours by name and number. All five editions share the numbers of `import/cell_codes.hpp`.
#pragma once

#include "gen3/session/constants.hpp"

namespace gen3 {

struct MB {
  static std::optional<int> id(std::string_view name);
  static int strictId(std::string_view name);  // throws for an unknown name
  static std::string_view nameOf(int id);      // empty: none
  // The number that the group's cartridges use for it.
  static std::optional<int> raw(const ConstantSet& set, int id);
};

}  // namespace gen3
