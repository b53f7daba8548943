// `Stats`: the five numbers of a creature of generation 1, and how they follow from its species, its level, the values it
// was born with and the experience it earned. The same record holds its stat experience.
#pragma once

#include "base/object.hpp"

namespace creatures {

struct Creature;

struct Stats : Object {
  RECORD(Stats)
  static constexpr bool IS_DATA = true;
  static constexpr std::string_view KEYS[] = {"hp", "attack", "defense", "speed", "special"};
  int hp = 0, attack = 0, defense = 0, speed = 0, special = 0;

  // `species`: its row of the dataset. `dvs`, `statExp`: records or tables. A new record each time: battlers keep the old one.
  static Ref<Stats> calc(const Value& species, int level, const Value& dvs, const Value& statExp = {});
  // Gives a creature its stats, and full HP where it has none, unless they are all there.
  static void ensure(const Value& species, Table& creature);
  static void ensure(const Value& species, Creature& creature);
  static int applyStage(int value, int stage);  // −6 … +6
};

// What a creature was born with, 0 to 15 each. That of HP follows from the others unless it is given.
struct Dvs : Object {
  RECORD(Dvs)
  static constexpr bool IS_DATA = true;
  int attack = 0, defense = 0, speed = 0, special = 0;
  std::optional<int> hp;
};

}  // namespace creatures
