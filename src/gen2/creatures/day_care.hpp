// `DayCare`: the couple who raise the player's creatures. `Eggs`: what hatches and when.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct DayCare {
  static bool deposit(Table& save, std::string_view who, const Ref<Dez>& dez);  // "man", "lady"
  static Ref<Dez> at(Table& save, std::string_view who);
  static int levelsGained(const Value& data, const Dez& dez);
  static int price(const Value& data, const Dez& dez);
  static Ref<Dez> withdraw(Game& game, Table& save, std::string_view who);
  static void step(Game& game, Table& save);  // for each step of the player
  static bool canBreed(const Value& data, const Dez& one, const Dez& other);
  static Ref<Dez> takeEgg(Table& save);
};

struct Eggs {
  static Ref<Dez> make(Game& game, std::string_view species);
  // Called with the number of the player's steps. Returns the creature that hatches now, or null; `Gen2HatchAnim` shows it.
  static Ref<Dez> step(Game& game, Table& party, int steps);
  static void hatch(Game& game, Dez& egg);
};

}  // namespace gen2
