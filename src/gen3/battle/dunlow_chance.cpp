// The additional effect of a damaging move in the older pair: one draw at its end, even if it can have no effect.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3::dunlow {

// Effects whose script ends with that draw. Some of them belong to no move.
static constexpr uint8_t EFFECTS_WITH_DRAW[] = {
    0,   2,   4,   5,   6,   12,  14,  15,  17,  21,  22,  27,  31,  34,  36,  38,  39,  40,  41,  42,  43,  45,  48,  55,
    56,  61,  63,  64,  68,  69,  70,  71,  72,  73,  74,  75,  76,  78,  80,  81,  87,  88,  89,  92,  96,  99,  101, 103,
    105, 110, 117, 119, 121, 122, 123, 125, 128, 129, 130, 131, 135, 138, 139, 140, 141, 144, 145, 146, 149, 150, 151, 152,
    155, 158, 159, 161, 163, 169, 170, 171, 182, 185, 188, 189, 190, 196, 197, 198, 200, 202, 203, 204, 207, 209};
// An entry lost or added by accident while editing the table stops the build.
static_assert(std::size(EFFECTS_WITH_DRAW) == 94);

// Names the point of the script at which the draw is made. An empty name means no draw at all, and
// runHits() compares the name to decide whether a series without a hit still draws.
static std::string_view siteOf(int effect) {
  switch (effect) {
    case Effect::MULTI_HIT:
    case Effect::DOUBLE_HIT:
    case Effect::TWINEEDLE:
      return "multiHitEnd";
    case Effect::TRIPLE_KICK:
      return "tripleKickEnd";
    case Effect::BRICK_BREAK:
      return "brickBreak";
    default:
      return std::ranges::find(EFFECTS_WITH_DRAW, effect) == std::end(EFFECTS_WITH_DRAW) ? "" : "hit";
  }
}

// Chosen before the hit, from the state at that moment: a substitute that this very hit breaks
// still keeps smelling salt from having its effect.
static Secondary sideEffectOf(const MoveUse& use) {
  constexpr int BOUNCE = 340;
  switch (use.effect) {
    case Effect::SMELLINGSALT:
      return use.target->substituteHP.value_or(0) > 0 ? Secondary{} : secondaryOf(use.effect);
    case Effect::RAMPAGE:
      return use.startRampage ? Secondary{MoveSideEffect::Thrash, false, true} : Secondary{};
    case Effect::SEMI_INVULNERABLE:
      return use.mnum == BOUNCE ? Secondary{MoveSideEffect::Paralysis} : Secondary{};
    case Effect::SECRET_POWER:
      return secretPowerEffect(terrainOf(use.st));
    default:
      return secondaryOf(use.effect);
  }
}

std::shared_ptr<EffectChanceDescriptor> ChanceStep::prepare(const MoveUse& use) const {
  const std::string_view site = siteOf(use.effect);
  return site.empty() ? nullptr : std::make_shared<EffectChanceDescriptor>(EffectChanceDescriptor{site, sideEffectOf(use)});
}

bool ChanceStep::finish(MoveUse& use, EffectChanceDescriptor* chance, std::optional<bool> noEffect) const {
  if (!chance) return false;
  // The first call uses up the draw. A later one returns true without drawing, so callers on
  // different paths may both ask for it.
  if (std::exchange(chance->consumed, true)) return true;
  const Secondary what = std::exchange(chance->what, {});
  // A noEffect that is given takes the place of the one recorded for the target.
  const bool works = what.effect != MoveSideEffect::Nothing && !noEffect.value_or(use.now.noEffect);
  const int percent = use.move.secondaryChance * (use.adapter.abilityOf(*use.user) == SERENE_GRACE ? 2 : 1);
  const bool certain = what.certain && works;
  // The draw stands before the test for works, so it is made even when nothing can follow; only a
  // certain effect skips it. Because of <=, a chance of 30 succeeds on 0 to 30, which is 31 draws
  // in 100. Doubled by SERENE_GRACE, 60 becomes 120, and from 100 up the effect is applied as
  // certain.
  if (certain || (use.adapter.roll(0, 99) <= percent && works))
    applySideEffect(use, what.effect, {.certain = certain || percent >= 100, .user = what.user});
  return true;
}

}  // namespace gen3::dunlow
