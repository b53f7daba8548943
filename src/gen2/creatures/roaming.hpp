// `Roaming`: the three creatures that wander from map to map, and the species that flee from battles.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Roaming {
  enum class Flees { Never, Sometimes, Often, Always };
  static Flees flees(const Value& data, std::string_view species);

  static void release(Game& game, Table& save);
  static void moved(Game& game, Table& save, std::string_view map);               // after the player has come to another map
  static std::optional<int> meet(Game& game, Table& save, std::string_view map);  // which one is met, from 1; none: no one
  static Ref<Dez> creature(Game& game, Table& save, int slot);                    // with the HP and status of the last battle
  static void afterBattle(Table& save, int slot, std::string_view outcome, const Dez& dez);
};

}  // namespace gen2
