// A damaging move against one target: when it fails, its hits, and what the battlers remember of them.
#pragma once

#include "gen3/battle/damage.hpp"

namespace gen3 {

// Runs a move with power against `use.target`. The outcome is in `use.now`.
void runHit(MoveUse& use);

// --- for rules that deal damage outside of an ordinary hit
struct HitInfo {
  std::optional<bool> physical{};  // absent: by the move's type
  bool critical = false;
  double effectiveness = 1;
};
int dealDamage(MoveUse& use, int damage, const HitInfo& info = {});  // → the HP lost by the target or its substitute
DamageAdjustment::Adjusted adjustDamage(MoveUse& use, Gen3Battler& target, int damage, std::optional<DamageAdjustment::Site> site = {});
void applySetDamage(MoveUse& use, int damage, const TypeFlags* flags = {}, std::optional<std::string_view> alreadyAdjusted = {});
std::string_view effectivenessLine(const TypeFlags& flags);  // empty: nothing to say
void sayWhyItSurvived(MoveUse& use, std::string_view mark);  // why 1 HP is left: "endured" "hung"

// --- steps of a hit
struct HitOptions {
  std::optional<int> power{};
  int multihitLeft = 0;
  bool forceNoCrit = false;
  std::function<void()> afterAnim{};
};
struct HitResult {
  Damage result;
  std::string_view outcome;  // "ok" "endured" "hung" "immune" "fail"
  bool landed() const { return outcome != "immune" && outcome != "fail"; }
};
DamageOptions damageOptions(const MoveUse& use, const HitOptions& options = {});
Damage damageOf(MoveUse& use, const DamageOptions& options);  // with the changes of mods
HitResult hitOnce(MoveUse& use, const HitOptions& options = {});
Results damageForMod(const MoveUse& use, const Value& options);  // for a mod's effect: damage, and what is known of it
bool wonderGuards(const MoveUse& use, const DamageInfo& info);
bool checkImmunity(MoveUse& use, const DamageInfo& info, bool wonderGuard, const std::function<void()>& before = {});  // and says so

}  // namespace gen3
