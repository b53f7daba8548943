// `Bag`: the items of a save of generation 1 or 2, carried or stored in the computer: counts by id, and the order in which
// the player sees them. Scripts read and write the counts directly.
#pragma once

#include "base/table.hpp"

namespace creatures {

struct Bag {
  enum Place { CARRIED, STORED };

  // All of them or none. `data`: the dataset, for sizes and pockets.
  static bool add(Table& save, std::string_view id, int count, const Value& data = {}, Place place = CARRIED);
  static bool remove(Table& save, std::string_view id, int count, Place place = CARRIED);
  // The live list of ids, without the badges; the player's sorting changes it in place.
  static Ref<Table> order(Table& save, Place place = CARRIED);
};

}  // namespace creatures
