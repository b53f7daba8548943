// In the older pair the steps that end a move run after every hit of a move that hits several times.
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"

namespace gen3::dunlow {

void HitEnds::beginHit(MoveUse& use, std::shared_ptr<EffectChanceDescriptor> chance, std::string_view kind) const {
  use.multiHit = kind;
  use.adapter.syncEffect.clear();
  if (!chance) return;
  chance->what = {use.effect == Effect::TWINEEDLE ? MoveSideEffect::Poison : MoveSideEffect::Nothing};
  // An ability or item that acts during a hit replaces the additional effect of the whole move.
  use.nativeMoveEffect = [&use, chance](std::optional<int> raw, std::optional<bool> byAbility) {
    if (raw) chance->what = {*raw >= 0 && *raw <= int(MoveSideEffect::Flinch) ? MoveSideEffect(*raw) : MoveSideEffect::Nothing};
    if (byAbility) use.statusAbilityEffect = *byAbility;
  };
}

void HitEnds::afterHit(MoveUse& use) const {
  moveEndRageDefrost(use);
  moveEndEffects(use, false, true);
  moveEndBookkeeping(use);
  use.nativeMoveEffect = nullptr;
}

bool HitEnds::finalEffects(MoveUse& use) const {
  if (use.multiHit == "multiHitEnd") moveEndEffects(use, true, true);
  return !use.multiHit.empty();
}

}  // namespace gen3::dunlow
