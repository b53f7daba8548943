// `DayCare`: the couple who raise the player's creatures, and the eggs.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct DayCare {
  static bool deposit(Table& save, std::string_view who, const Ref<Dez>& dez);  // "man", "lady"
  static Ref<Dez> at(Table& save, std::string_view who);
  static int levelsGained(const Value& data, const Dez& dez);
  static int price(const Value& data, const Dez& dez);
  static Ref<Dez> withdraw(Game& game, Table& save, std::string_view who);
  static void step(Game& game, Table& save);  // of the player
  static bool fit(const Value& data, const Dez& one, const Dez& other);
  static Ref<Dez> takeEgg(Table& save);
};

struct Eggs {
  static Ref<Dez> make(Game& game, std::string_view species);
  // Every so many steps of the player: the creature that hatches now, or null. `Gen2HatchAnim` shows it.
  static Ref<Dez> step(Game& game, Table& party, int steps);
  static void hatch(Game& game, Dez& egg);
};

}  // namespace gen2
