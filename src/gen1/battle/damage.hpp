// `DamageRules`: accuracy, critical hits and damage (`compute`). `TurnOrder`: who moves first. The number and order of random draws are
// fixed: two machines in a link battle draw the same.
#pragma once

#include "gen1/battle/effect.hpp"

namespace gen1 {

struct DamageRules {
  static int applyBadgeBoost(const Gen1Battler& battler, std::string_view stat, int value);
  static int stagedStat(const Gen1Battler& battler, std::string_view stat);
  static bool statAtCap(const BattleState& battle, const Gen1Battler& battler, std::string_view stat);
  static void reapplyBadgeBoosts(Gen1Battler& battler, std::string_view changedStat);
  // Ids of the stat badges a save holds, as a set; `rows` as in `Gen1Battler::badgeBoosts`.
  static Ref<Table> badgesHeld(const Table& save, const Value& rows);

  static bool critRoll(const Ruleset& rules, const Gen1Battler& attacker, std::string_view moveId, Random& rng,
                       std::optional<bool> highCrit);
  static int accuracyThreshold(const Ruleset& rules, const Value& move, const Gen1Battler& attacker,
                               const Gen1Battler& defender);  // of 256
  static double accuracyChance(const Ruleset& rules, const Value& move, const Gen1Battler& attacker, const Gen1Battler& defender) {
    return accuracyThreshold(rules, move, attacker, defender) * 100.0 / 256;
  }
  static bool accuracyRoll(const Ruleset& rules, const Value& move, const Gen1Battler& attacker, const Gen1Battler& defender, Random& rng);
  static bool isSpecial(const Value& data, std::string_view moveType);

  struct Options {
    std::optional<bool> forceCrit = {};
    bool explode = false;
    bool typeless = false;                 // a confused creature hits itself
    const Gen1Battler* screens = nullptr;  // the battler whose screens count; null: the defender
    const Ruleset* ruleset = nullptr;      // null: the battle's
  };
  static Damage compute(BattleState& battle, const Gen1Battler& attacker, const Gen1Battler& defender, const Value& move,
                        const Options& options);
};

struct TurnOrder {
  static int effectiveSpeed(const Gen1Battler& battler);
  // `aMove`, `bMove`: rows of the dataset; none: the action is not a move.
  static bool firstMover(const Gen1Battler& a, const Value& aMove, const Gen1Battler& b, const Value& bMove, Random& rng,
                         bool invertTie = false);
};

}  // namespace gen1
