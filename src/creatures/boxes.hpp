// `Boxes`: where creatures wait that are not in the party. Old saves hold a single `box`, today's a list of `boxes`.
#pragma once

#include <optional>

#include "base/table.hpp"

namespace creatures {

struct Boxes {
  static constexpr int COUNT = 12, SIZE = 20;                  // generation 2 has more of them
  static void convertOldSave(Table& save, int count = COUNT);  // converts an old save
  // Into the current box, else the next one with room; its number, or none when all are full.
  static std::optional<int> deposit(Table& save, const Value& creature, int count = COUNT);
};

}  // namespace creatures
