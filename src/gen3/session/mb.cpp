/*
 * Translates between names and numbers of cell behaviours, and finds the number that a set of
 * constants uses for one.
 */
#include "gen3/session/mb.hpp"

#include <stdexcept>

#include "import/cell_codes.hpp"

namespace gen3 {

std::optional<int> MB::id(std::string_view name) {
  const int id = import::behaviourId(name);
  return id < 0 ? std::nullopt : std::optional(id);
}

int MB::strictId(std::string_view name) {
  if (auto known = id(name)) return *known;
  throw std::invalid_argument("no cell behaviour is called " + std::string(name));
}

std::string_view MB::nameOf(int id) { return import::behaviourName(id); }

std::optional<int> MB::raw(const ConstantSet& set, int id) {
  // Rows sharing the id are tried in order, each with the plain prefix before the unused one; the
  // first name the set knows decides.
  for (const import::CellBehaviour& row : import::BEHAVIOURS) {  // the same id may have another name in each family
    if (row.id != id) continue;
    for (const char* prefix : {"MB_", "MB_UNUSED_"})
      if (auto own = set.id("metatile_behaviors", prefix + std::string(row.name))) return *own;
  }
  return {};
}

}  // namespace gen3
