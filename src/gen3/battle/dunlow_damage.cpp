// What follows the damage formula in the older pair: which hits vary at random, and what leaves the target 1 HP.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/types.hpp"

namespace gen3::dunlow {

// Draws again while the value is above 10, so 0 to 10 are equally likely. The number of draws used
// up varies.
int DamageSteps::psywave(Adapter& adapter) const {
  int value;
  do {
    value = adapter.roll(0, 15);
  } while (value > 10);
  return value;
}

static bool immune(const MoveUse& use, const DamageInfo& info) {
  const int ability = use.adapter.abilityOf(*use.target);
  return (ability == LEVITATE && info.moveType == Type::GROUND) || info.effectiveness == 0 || wonderGuards(use, info);
}

// Sorts the effects by what adjust() may do: Set sites get no random factor, the UnlessImmune ones
// are skipped for an immune target, and None is skipped altogether.
DamageSteps::Site DamageSteps::hitSite(const MoveUse& use) const {
  switch (use.effect) {
    case Effect::SUPER_FANG:
      return Site::None;
    case Effect::ENDEAVOR:
      return Site::SetUnlessImmune;
    case Effect::DRAGON_RAGE:
    case Effect::SONICBOOM:
    case Effect::LEVEL_DAMAGE:
    case Effect::PSYWAVE:
    case Effect::COUNTER:
    case Effect::MIRROR_COAT:
      return Site::Set;
    case Effect::MULTI_HIT:
    case Effect::DOUBLE_HIT:
    case Effect::TWINEEDLE:
    case Effect::FURY_CUTTER:
      return Site::NormalUnlessImmune;
    default:
      return use.multiHit == "multiHitEnd" ? Site::NormalUnlessImmune : Site::Normal;
  }
}

bool DamageSteps::applies(const MoveUse& use, const DamageInfo& info, Site site) const {
  if (site == Site::None) return false;
  return !(site == Site::NormalUnlessImmune || site == Site::SetUnlessImmune) || !immune(use, info);
}

static int applyRandomFactor(Adapter& adapter, int damage) {
  const int less = adapter.roll(0, 15);  // drawn even if there is no damage
  // With a draw of 7, damage 50 becomes 50 * 93 / 100 = 46. Damage 1 would round down to 0 and is
  // kept at 1, but 0 stays 0. The wider type keeps the product from overflowing.
  return damage ? std::max(1, int(int64_t(damage) * (100 - less) / 100)) : 0;
}

// The random factor is drawn first, then the focus band, even if the hit turns out too weak to
// need it.
DamageAdjustment::Adjusted DamageSteps::adjust(MoveUse& use, Gen3Battler& hit, int damage, Site site) const {
  Adapter& adapter = use.adapter;
  if (site != Site::Set && site != Site::SetUnlessImmune) damage = applyRandomFactor(adapter, damage);
  if (held::rollFocusBand(adapter, hit)) use.banded.emplace_back(&hit);  // for the rest of the move
  hit.expFocusBanded = false;
  const bool banded = std::ranges::find(use.banded, &hit, &Ref<Gen3Battler>::get) != use.banded.end();
  const bool merciful = site != Site::Normal2 && use.effect == Effect::FALSE_SWIPE;
  const int hp = Adapter::hp(&hit);
  // Only a hit that would take all HP, with no substitute in front, is held back, and something
  // must hold it.
  if (hit.substituteHP.value_or(0) > 0 || damage < hp || !(merciful || hit.expEnduring || banded)) return {damage, {}};
  // At 40 HP a hit of 60 becomes 39 and leaves 1. Enduring goes before the band in the mark, and
  // false swipe alone leaves the mark empty.
  return {std::max(0, hp - 1), hit.expEnduring ? "endured" : banded ? "hung" : ""};
}

}  // namespace gen3::dunlow
