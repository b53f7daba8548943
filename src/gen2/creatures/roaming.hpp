// `Roaming`: the three that wander from map to map, and who flees from a battle.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Roaming {
  enum class Flees { Never, Sometimes, Often, Always };
  static Flees flees(const Value& data, std::string_view species);

  static void release(Game& game, Table& save);
  static void moved(Game& game, Table& save, std::string_view map);               // the player came to another map
  static std::optional<int> meet(Game& game, Table& save, std::string_view map);  // its place, from 1
  static Ref<Dez> creature(Game& game, Table& save, int slot);                    // with the wounds of last time
  static void afterBattle(Table& save, int slot, std::string_view outcome, const Dez& dez);
};

}  // namespace gen2
