// `Status`: what sleep, frost, poison, burns and paralysis do. Every consumer reads a status through its record, so one that a mod adds
// takes part in everything. Burn and paralysis lower a stat either by a plain factor or, under the cartridge's rules, by a change written
// into the stat, which can stack.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

struct InflictOptions {
  bool toxic = false, secondary = false;
  std::string moveType{}, source{};
};

struct Status {
  static Ref<Table> builtIns();  // id → record
  static Value recordFor(const Value& view, const std::optional<std::string>& id);
  static std::string hudLabelFor(const Value& view, const std::optional<std::string>& id);  // empty: healthy

  struct BeforeMove {
    bool canMove = true, selfHit = false;
    std::vector<std::string> msgs;
    std::string kind;  // "sleep", "confused": an animation goes with the line at `kindIndex`
    int kindIndex = -1;
    std::string statusBlockedId;  // the status whose check stopped the move
  };
  static BeforeMove beforeMove(BattleState& battle, Gen1Battler& battler, std::string_view selectedMove);
  static std::vector<std::string> residualStatus(BattleState& battle, Gen1Battler& battler);
  static std::vector<std::string> residualSeed(BattleState& battle, Gen1Battler& battler);

  // Inflicts a status and returns its messages; none: it failed, and nothing changed.
  static std::vector<std::string> inflict(BattleState& battle, Gen1Battler& target, const std::string& id,
                                          const InflictOptions& options = {});

  static int penaltyStacks(const Gen1Battler& battler, std::string_view stat);
  static int applyPenalty(const Gen1Battler& battler, std::string_view stat, int value);
  static void bakeOnRecalc(const BattleState& battle, Gen1Battler& battler);       // after its stats were calculated anew
  static void keepPenaltyOnCure(const BattleState& battle, Gen1Battler& battler);  // just before the status is cured
  static void dropPenaltyOnCure(const BattleState& battle, Gen1Battler& battler);
  static void afterStatChange(const BattleState& battle, Gen1Battler& who, std::string_view stat, Gen1Battler* nonUser);
  static bool toxicSurvivesCure(const BattleState& battle) { return battle.ruleset.onUnlessFalse("toxicFlagSurvivesCure"); }

 private:
  static bool bakes(const BattleState& battle) { return battle.ruleset.record && battle.ruleset.onUnlessFalse("statusPenaltyIsBaked"); }
  static void bakeOnInflict(const BattleState& battle, Gen1Battler& battler);
  static void bake(Gen1Battler& battler);
  static void addPenaltyStack(Gen1Battler& battler);
  static bool ensurePenaltyStacks(const BattleState& battle, Gen1Battler& battler);
  static std::optional<int> divisor(const Gen1Battler& battler, std::string_view stat);
};

}  // namespace gen1
