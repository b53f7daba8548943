// Deliberately spoiled data: too large, negative, of another kind, too deep.
#pragma once

#include "base/random.hpp"
#include "base/table.hpp"

namespace tests {

// Builds the whole list and returns one entry, each equally likely. The choice depends on dice
// alone, so the same state of dice gives the same value again.
inline base::Value strange(base::Random& dice) {
  using base::list, base::table, base::Value;
  Value deep = table();
  // Puts 35 tables around an empty one, 36 levels in all.
  for (int i = 0; i < 35; ++i) deep = table({{"x", deep}});
  const Value values[] = {{},
                          0,
                          -1,
                          3,
                          0.5,
                          255,
                          65536,
                          2147483647,
                          -2147483648.0,
                          4294967295.0,
                          1e17,
                          1e300,
                          -1e300,
                          "",
                          "7",
                          "BIRD",
                          "../../options",
                          "\xFF\xFE%s{PLAYER}",
                          std::string(5000, 'x'),
                          true,
                          false,
                          table(),
                          table({{"x", 1}}),
                          list({list()}),
                          list({{}, 2}),
                          list({1e300, -1, "a"}),
                          deep};
  return values[dice.draw(0, int(std::size(values)) - 1)];
}

// Every place is equally likely, except for the many empty boxes of a store.
inline void spoil(base::Table& tree, base::Random& dice) {
  // Places are collected first and changed afterwards, since setting a key during the walk could
  // upset it; the key is kept as a copy.
  std::vector<std::pair<base::Table*, base::Value>> places;
  auto visit = [&](auto& self, base::Table& in) -> void {
    for (const auto& [key, value] : in) {
      const base::Table* mons = value["mons"].table();
      // Skips the box itself and all that is in it, not just its mons.
      if (mons && !mons->size()) continue;
      places.emplace_back(&in, key);
      if (base::Table* inner = value.table()) self(self, *inner);
    }
  };
  visit(visit, tree);
  // Leaves before drawing, because the range from 0 to -1 is empty.
  if (places.empty()) return;
  // One place per call loses its old value, with the whole subtree if that was a table.
  const auto& [where, key] = places[size_t(dice.draw(0, int(places.size()) - 1))];
  where->set(key, strange(dice));
}

}  // namespace tests
