// Built-in rows of the constant tables, stored as runs of names with consecutive numbers from `first` on. "-" skips a number.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "base/rooms.hpp"

namespace gen3 {

struct ConstantRun {
  enum Groups : uint8_t { TORVANE = 1, BRAKKEN = 2, GARRITH = 4, DUNMERE = TORVANE | GARRITH, ALL = 7 };
  enum Side : uint8_t { BOTH, NAME_ONLY };  // `NAME_ONLY`: found by name, not by number (counts, masks, additional names)

  std::string_view kind;
  uint8_t groups;
  uint32_t first;
  std::string_view prefix, names;
  Side side = BOTH;
};

extern const std::span<const ConstantRun> CONSTANT_RUNS, BATTLE_CONSTANT_RUNS, FIELD_CONSTANT_RUNS;

}  // namespace gen3
