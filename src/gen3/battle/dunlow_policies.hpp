// Battle steps that the older pair takes in an order of its own. Only policies.cpp names these classes; the rules call them through the
// interfaces in policies.hpp.
#pragma once

#include "gen3/battle/policies.hpp"

namespace gen3::dunlow {

// Like the other structs here, it has no fields and const methods: whatever must be remembered
// between calls lives in the adapter, the move use or the battle state.
struct DamageSteps final : DamageAdjustment {  // dunlow_damage.cpp
  int psywave(Adapter& adapter) const override;
  Site hitSite(const MoveUse& use) const override;
  bool applies(const MoveUse& use, const DamageInfo& info, Site site) const override;
  Adjusted adjust(MoveUse& use, Gen3Battler& hit, int damage, Site site) const override;
};

struct ChanceStep final : EffectChance {  // dunlow_chance.cpp
  std::shared_ptr<EffectChanceDescriptor> prepare(const MoveUse& use) const override;
  bool finish(MoveUse& use, EffectChanceDescriptor* what, std::optional<bool> noEffect) const override;
};

struct FaintMemory final : FaintFriendship {  // dunlow_friendship.cpp
  void setScriptBattlers(Adapter& adapter, const Gen3Battler* attacker, const Gen3Battler* target) const override;
  void prepareStep(Adapter& adapter, const Gen3Battler* who, std::string_view phase) const override;
  void capture(Adapter& adapter, Gen3Battler& who) const override;
  bool apply(Adapter& adapter, Gen3Battler& who, const FaintScript* script) const override;
};

// Called around each hit: beginHit stores the kind and lets abilities and items replace the
// additional effect, afterHit runs the closing steps and takes that callback away again.
struct HitEnds final : MultiHitMoveEnd {  // dunlow_move_end.cpp
  void beginHit(MoveUse& use, std::shared_ptr<EffectChanceDescriptor> chance, std::string_view kind) const override;
  void afterHit(MoveUse& use) const override;
  // True for any move that was given a kind in beginHit; only the kind "multiHitEnd" runs the
  // effects once more.
  bool finalEffects(MoveUse& use) const override;
};

// prepareSwitch has to run before spikesFaint for the same battler, since it stores the selector
// without which spikesFaint does nothing.
struct EntryOrder final : Sequencing {  // dunlow_sequencing.cpp
  void prepareSwitch(Adapter& adapter, Gen3Battler& entering, std::string_view kind) const override;
  bool spikesFaint(Adapter& adapter, Gen3Battler& entering) const override;
  // Changes the order for the phase "leech_seed" only; for other phases `all` comes back as it
  // was.
  std::vector<Gen3Battler*> residualOrder(Adapter& adapter, Gen3Battler* who, std::string_view phase,
                                          std::vector<Gen3Battler*> all) const override;
};

// When the rules hold this policy, it replaces the whole move, messages included.
struct PartyCure final : PartyStatusHeal {  // dunlow_party_status.cpp
  void healBell(MoveUse& use, bool bell) const override;
};

// The hooks write to the record in the battle state and return false until reset has marked it.
struct TvRecord final : ResultsPolicy {  // dunlow_results.cpp
  Ref<Table> reset(const Ref<Table>& previous) const override;
  bool moveDispatch(Gen3BattleState& st, const MoveUse& use, bool initiallyAbsent) const override;
  bool healthbar(Gen3BattleState& st, const Gen3Battler& who, int damage) const override;
  bool tryFaint(Gen3BattleState& st, const Gen3Battler& who) const override;
  bool hpItem(Gen3BattleState& st, const Value& use) const override;
  bool giveCaughtDez(Gen3BattleState& st, const Creature& dez) const override;
  bool captureFinishState(Gen3BattleState& st, std::string_view outcome) const override;
};

// The personalities follow from the trainer's data alone, while prepareDez draws a random trainer
// id to go with them.
struct TrainerParties final : TrainerPartyPolicy {  // dunlow_trainers.cpp
  Ref<Table> prepareDez(Game& game, const Table& row) const override;
  std::vector<uint32_t> personalities(const Value& trainer, const Kivvet& creatures) const override;
  bool isLeagueTrainerClass(int trainerClass) const override { return trainerClass == 24 || trainerClass == 25 || trainerClass == 32; }
};

}  // namespace gen3::dunlow
