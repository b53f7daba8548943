// How a damaging move meets one target: refusals, hits, and what each of them leaves in everybody's memory.
#pragma once

#include "gen3/battle/damage.hpp"

namespace gen3 {

// The whole road of a move with power, against `use.target`. What came of it stands in `use.now`.
void runHit(MoveUse& use);

// --- for rules that deal damage outside of an ordinary hit
struct HitInfo {
  std::optional<bool> physical{};  // absent: by the move's type
  bool critical = false;
  double effectiveness = 1;
};
int dealDamage(MoveUse& use, int damage, const HitInfo& info = {});  // → what was taken, from him or from his substitute
DamageAdjustment::Adjusted adjustDamage(MoveUse& use, Gen3Battler& target, int damage, std::optional<DamageAdjustment::Site> site = {});
void applySetDamage(MoveUse& use, int damage, const TypeFlags* flags = {}, std::optional<std::string_view> alreadyAdjusted = {});
std::string_view effectivenessLine(const TypeFlags& flags);  // empty: nothing to say
void sayKept(MoveUse& use, std::string_view mark);           // "endured" "hung"

// --- steps of the road
struct HitOptions {
  std::optional<int> power{};
  int multihitLeft = 0;
  bool forceNoCrit = false;
  std::function<void()> afterAnim{};
};
struct HitOnce {
  Damage result;
  std::string_view outcome;  // "ok" "endured" "hung" "immune" "fail"
  bool landed() const { return outcome != "immune" && outcome != "fail"; }
};
DamageOptions damageOptions(const MoveUse& use, const HitOptions& options = {});
Damage damageOf(MoveUse& use, const DamageOptions& options);  // as mods would have it
HitOnce hitOnce(MoveUse& use, const HitOptions& options = {});
Results damageAsAsked(const MoveUse& use, const Value& options);  // for a mod's effect: damage, and what is known of it
bool wonderGuards(const MoveUse& use, const DamageInfo& info);
bool immuneHere(MoveUse& use, const DamageInfo& info, bool wonderGuard, const std::function<void()>& before = {});  // and says so

}  // namespace gen3
