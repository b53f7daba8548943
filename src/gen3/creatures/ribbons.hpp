// `Ribbons`: the ribbons of a creature. Five kinds are counted in three bits each, starting with the lowest; "champion" is a flag.
#pragma once

#include "gen3/creatures/creature.hpp"

namespace gen3 {

struct Ribbons {
  static constexpr std::string_view COUNTED[] = {"cool", "beauty", "cute", "smart", "tough"};
  static constexpr int MAX = 4;

  static int get(const Creature& dez, std::string_view key);  // 0 for an unknown kind
  static bool set(Creature& dez, std::string_view key, int count);
};

}  // namespace gen3
