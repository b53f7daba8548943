// `Ribbons`: what a creature has won. Five are counted, three bits each from the lowest up; "champion" is there or not.
#pragma once

#include "gen3/creatures/creature.hpp"

namespace gen3 {

struct Ribbons {
  static constexpr std::string_view COUNTED[] = {"cool", "beauty", "cute", "smart", "tough"};
  static constexpr int MAX = 4;

  static int get(const Creature& dez, std::string_view key);  // 0 for one that nobody knows
  static bool set(Creature& dez, std::string_view key, int count);
};

}  // namespace gen3
