// `Damage`: the arithmetic of one hit. It does not know the battle: the caller states in a `DamageRequest` which badges, screens, items and
// weather count. At most one random draw, for the variation.
#pragma once

#include "events/contexts.hpp"
#include "gen2/battle/battle.hpp"

namespace gen2 {

struct StatBoosts : Object {  // the stats that badges raise
  RECORD(StatBoosts)
  bool attack = false, defense = false, speed = false, specialAttack = false, specialDefense = false;
};

struct DamageSide : Object {
  RECORD(DamageSide)
  int attack = 1, defense = 1, specialAttack = 1, specialDefense = 1;
  Value types;                      // list of type ids
  Ref<Stages> stages;               // null: all 0
  Ref<StatBoosts> badgeStatBoosts;  // null: none
  std::vector<int> attackPenalty;   // numerator and denominator; empty: none
};

struct DamageRequest : Object {  // mods may change it
  RECORD(DamageRequest)
  int level = 1, power = 0;
  std::string moveType;
  Ref<DamageSide> attacker, defender;
  Value types, matchups;  // of the type chart
  bool critical = false;
  int itemBoostPercent = 0;
  int weatherPercent = 10;  // tenths
  bool badgeTypeBoost = false, screen = false, attackDoubled = false, metalPowder = false, defenseHalved = false;
  std::optional<bool> reflectOverflowFixed;                              // absent: as in the edition
  double damageMultiplier = 1, rageMultiplier = 1, finalMultiplier = 1;  // applied after the cap, after the types, at the very end
  bool skipStab = false;                                                 // ignores weather and types
  bool noVariation = false;
  std::optional<int> variation;  // 217 … 255, in place of a draw
  Random* random = nullptr;      // none: the lowest variation

  DamageRequest() : attacker(base::make<DamageSide>()), defender(base::make<DamageSide>()) {}
};

struct DamageInfo {
  int effectiveness = 10;  // tenths: 0 nothing, 5 half, 20 double
  bool critical = false, physical = true;
  std::optional<bool> stab;
  std::optional<int> variation;
  Value toValue() const;                      // with both generations' names
  static DamageInfo from(const Value& info);  // from the names of either
};

struct Damage {
  static constexpr int MAX_STAT_VALUE = 999, MAX_DAMAGE = 999, MIN_DAMAGE = 2, MIN_VARIATION = 217, MAX_VARIATION = 255, MOST = 65535;

  int amount = 0;
  DamageInfo info;
  static Damage calc(const DamageRequest& request, const core::Edition& edition);

  static int applyStage(int value, int stage);  // returns 1 … 999
  static int boostStat(int value) { return std::min(MAX_STAT_VALUE, value + value / 8); }
  struct Pair {
    int attack, defense;
    bool operator==(const Pair&) const = default;
  };
  static Pair truncateStats(int attack, int defense, bool looped);  // to a byte each
  static int base(int level, int power, int attack, int defense);
  static int capped(int damage) { return std::min(damage, MAX_DAMAGE - MIN_DAMAGE) + MIN_DAMAGE; }

  static bool isPhysical(const Value& types, std::string_view moveType);
  static int typeMultiplier(std::string_view moveType, const Value& defenderTypes, const Value& matchups);  // tenths

  struct CriticalSources {
    bool focusEnergy = false, highCritMove = false, scopeLens = false, speciesItemBonus = false;
  };
  static int criticalLevel(const CriticalSources& sources);
  static bool rollCritical(int level, Random& random, const Value& chances);
  // `accuracyRaw`: the move's byte. `multipliers`: of the battle rules, by stage.
  static bool rollHit(const Value& accuracyRaw, int accuracy, int evasion, Random& random, const Value& multipliers, int penalty);
};

bool lists(const Value& list, std::string_view id);  // whether a list of ids contains `id`

}  // namespace gen2
