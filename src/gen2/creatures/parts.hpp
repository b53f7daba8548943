// The parts of a creature of generation 2.
#pragma once

#include "base/object.hpp"

namespace gen2 {

struct MoveEntry : Object {
  RECORD(MoveEntry)
  static constexpr bool IS_DATA = true;
  std::string id;
  int pp = 0, maxPp = 0;
  std::optional<int> ppUps;
};

struct Dvs : Object {  // fixed at birth, 0 to 15 each
  RECORD(Dvs)
  static constexpr bool IS_DATA = true;
  std::optional<int> attack, defense, speed, special, specialAttack, specialDefense;  // `special` is one value here; other tools split it
  std::optional<int> hp;                                                              // follows from the others
};

struct StatExp : Object {  // 16 bits each
  RECORD(StatExp)
  static constexpr bool IS_DATA = true;
  static constexpr std::string_view ORDER[] = {"hp", "attack", "defense", "speed", "special"};
  static constexpr int MAX = 65535;
  int hp = 0, attack = 0, defense = 0, speed = 0;
  std::optional<int> special, specialAttack, specialDefense;
};

struct Stats : Object {
  RECORD(Stats)
  static constexpr bool IS_DATA = true;
  int hp = 0, attack = 0, defense = 0, speed = 0, specialAttack = 0, specialDefense = 0;
};

}  // namespace gen2
