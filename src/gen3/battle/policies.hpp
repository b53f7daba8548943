// How the editions' battle rules differ: options, and whole steps that the older pair takes in an order of its own. A null step is the
// ordinary one.
#pragma once

#include "gen3/battle/move_use.hpp"

namespace gen3 {

// One static object serves all battles that use the rules, and its methods are const. What a
// battle has to remember between calls therefore belongs in the arguments, such as `MoveUse`, not
// in an implementation. The same holds for the other interfaces below.
struct DamageAdjustment {
  enum class Site { Normal, NormalUnlessImmune, Set, SetUnlessImmune, Normal2, None };
  struct Adjusted {
    int damage;
    // A view without ownership: it must point to text that outlives the result, such as a literal.
    std::string_view mark;  // "endured" "hung"
  };
  virtual ~DamageAdjustment() = default;
  virtual int psywave(Adapter&) const = 0;
  virtual Site hitSite(const MoveUse&) const = 0;
  virtual bool applies(const MoveUse&, const DamageInfo&, Site) const = 0;
  virtual Adjusted adjust(MoveUse&, Gen3Battler& hit, int damage, Site) const = 0;
};

// `prepare` makes the descriptor and `finish` takes it as a plain pointer, without ownership, so
// the caller has to keep it alive during the call.
struct EffectChance {
  virtual ~EffectChance() = default;
  virtual std::shared_ptr<EffectChanceDescriptor> prepare(const MoveUse&) const = 0;  // null: not for this move
  virtual bool finish(MoveUse&, EffectChanceDescriptor*, std::optional<bool> noEffect = {}) const = 0;
};

// Passed by pointer to `FaintFriendship::apply`. An empty position means that no battler is named
// for that role, which differs from position 0.
struct FaintScript {
  std::optional<int> attacker, target;  // positions
  int selector = 0;                     // 1: the attacker fainted
};

struct FaintFriendship {
  virtual ~FaintFriendship() = default;
  virtual void setScriptBattlers(Adapter&, const Gen3Battler* attacker, const Gen3Battler* target) const = 0;
  virtual void prepareStep(Adapter&, const Gen3Battler*, std::string_view phase) const = 0;
  virtual void capture(Adapter&, Gen3Battler&) const = 0;
  virtual bool apply(Adapter&, Gen3Battler&, const FaintScript*) const = 0;
};

// `beginHit` takes shared ownership of the descriptor, of the type that `EffectChance::prepare`
// returns, so it can be kept past the call that made it.
struct MultiHitMoveEnd {
  virtual ~MultiHitMoveEnd() = default;
  virtual void beginHit(MoveUse&, std::shared_ptr<EffectChanceDescriptor>, std::string_view kind) const = 0;
  virtual void afterHit(MoveUse&) const = 0;
  virtual bool finalEffects(MoveUse&) const = 0;
};

// `residualOrder` gets its list by value and returns one, so an implementation can reorder it
// without touching the caller's. The pointers in it own nothing.
struct Sequencing {
  virtual ~Sequencing() = default;
  virtual void prepareSwitch(Adapter&, Gen3Battler& entering, std::string_view kind) const = 0;
  virtual bool spikesFaint(Adapter&, Gen3Battler& entering) const = 0;
  virtual std::vector<Gen3Battler*> residualOrder(Adapter&, Gen3Battler*, std::string_view phase, std::vector<Gen3Battler*>) const = 0;
};

struct PartyStatusHeal {
  virtual ~PartyStatusHeal() = default;
  virtual void healBell(MoveUse&, bool bell) const = 0;
};

struct ResultsPolicy {  // notes what television later tells about a battle
  virtual ~ResultsPolicy() = default;
  virtual Ref<Table> reset(const Ref<Table>& previous) const = 0;
  virtual bool moveDispatch(Gen3BattleState&, const MoveUse&, bool initiallyAbsent) const = 0;
  virtual bool healthbar(Gen3BattleState&, const Gen3Battler&, int damage) const = 0;
  virtual bool tryFaint(Gen3BattleState&, const Gen3Battler&) const = 0;
  virtual bool hpItem(Gen3BattleState&, const Value& use) const = 0;
  virtual bool giveCaughtDez(Gen3BattleState&, const Creature&) const = 0;
  virtual bool captureFinishState(Gen3BattleState&, std::string_view outcome) const = 0;
};

// `prepareDez` works from one row of a trainer's party, `personalities` from the whole trainer.
struct TrainerPartyPolicy {
  virtual ~TrainerPartyPolicy() = default;
  virtual Ref<Table> prepareDez(Game&, const Table& row) const = 0;
  virtual std::vector<uint32_t> personalities(const Value& trainer, const Kivvet& creatures) const = 0;  // one for each creature
  virtual bool isLeagueTrainerClass(int trainerClass) const = 0;
};

// The defaults are themselves a rule set, as `KESTMAR` is declared without an initialiser.
// Changing one also reaches each set that doesn't override it: `obedienceFocusPunchExempt` is true
// in all three. Keep the order of the fields, because the designated initialisers of `TORVANE`
// must follow it.
struct BattleRules {
  std::string_view family = "kestmar", aiVariant = "kestmar", firstBattle = "mentor", tutorial = "oldman";
  bool ghost = true, kivdude = true;
  bool obedienceFocusPunchExempt = true, noCritInFirstBattle = false, noCritInTutorial = false;
  std::string_view pickup = "flat", money = "kestmar", whiteout = "kestmar", lostText = "kestmar";
  bool secretBasePrize = false, teleportOutcomeBySide = false, amuletCoinPlayerOnly = false;
  bool shedSkinClearsNightmare = true, nightmareRequiresSleep = true, partyStatusHealClearsNightmare = true;
  // Views are used throughout for the named options, so a value must be a literal or other text of
  // static life.
  std::string_view aiMoveHistory = {}, aiMoveSelection = {};
  bool futureAttackSideStatus = false, aiDoublesPerTarget = false, aiDoublesFlag = true;

  // Not owned: these point to static objects. `OLDER` sets all six, the other two sets none.
  const DamageAdjustment* damageAdjustment = nullptr;
  const EffectChance* effectChance = nullptr;
  const FaintFriendship* faintFriendship = nullptr;
  const MultiHitMoveEnd* multiHitMoveEnd = nullptr;
  const Sequencing* sequencing = nullptr;
  const PartyStatusHeal* partyStatusHeal = nullptr;
};

// One row for each edition.
struct BattleProfile {
  std::string_view gameId;  // empty: a match between generations
  // Must not be null, since `rulesOf` dereferences it without a test.
  const BattleRules* rules;
  // This and `trainerParty` are null in most rows, so test them before a call.
  const ResultsPolicy* results = nullptr;
  const TrainerPartyPolicy* trainerParty = nullptr;

  static const BattleProfile& of(std::string_view edition);      // empty: a match between generations
  static const BattleRules& rulesOf(const Gen3BattleState& st);  // the host's in a linked battle
};

}  // namespace gen3
