/*
 * Computes the damage of a hit in whole-number steps, and rolls critical hits and accuracy.
 * Damage::calc picks and adjusts the two stats, puts them through the basic formula, then applies
 * item, critical hit, weather, badge, own type and matchups, and the random variation close to the
 * end. Nearly every step rounds, so changing their order changes results. Whether the hit is
 * critical is already part of the request; the rolls are separate functions that get their tables
 * and random source from the caller.
 */
#include "gen2/battle/damage.hpp"

#include <stdexcept>

#include "core/ids/gen2_moves.hpp"
#include "creatures/type_chart.hpp"

namespace gen2 {

FIELDS(StatBoosts, attack, defense, speed, specialAttack, specialDefense)
FIELDS(DamageSide, attack, defense, specialAttack, specialDefense, types, stages, badgeStatBoosts, attackPenalty)
FIELDS(DamageRequest, level, power, moveType, attacker, defender, types, matchups, critical, itemBoostPercent, weatherPercent,
       badgeTypeBoost, screen, attackDoubled, metalPowder, defenseHalved, reflectOverflowFixed, damageMultiplier, rageMultiplier,
       finalMultiplier, skipStab, noVariation, variation, random)

static constexpr std::pair<int, int> STAGE_RATIOS[] = {{25, 100}, {28, 100}, {33, 100}, {40, 100}, {50, 100}, {66, 100}, {1, 1},
                                                       {15, 10},  {2, 1},    {25, 10},  {3, 1},    {35, 10},  {4, 1}};
// Used when the type data names no category for a type.
static constexpr std::string_view PHYSICAL[] = {types::NORMAL, types::FIGHTING, types::FLYING, types::POISON, types::GROUND,
                                                types::ROCK,   types::BUG,      types::GHOST,  types::STEEL};

bool lists(const Value& list, std::string_view id) {
  for (int i = 1; list.isTable() && i <= int(list.table()->length()); ++i)
    if (list.table()->get(i) == id) return true;
  return false;
}

// --- as a value for mods

Value DamageInfo::toValue() const {
  return table({{"effectiveness", effectiveness},
                {"typeMult", effectiveness},
                {"critical", critical},
                {"crit", critical},
                {"physical", physical},
                {"stab", stab ? Value(*stab) : Value()},
                {"variation", variation ? Value(*variation) : Value()}});
}

DamageInfo DamageInfo::from(const Value& info) {
  DamageInfo made;
  // Either name is accepted and the longer one wins, matching the pairs that `toValue` writes.
  // Effectiveness is in tenths, so a missing one counts as 10, which is neutral.
  made.effectiveness = (info["effectiveness"].isNone() ? info["typeMult"] : info["effectiveness"]).whole(10);
  made.critical = (info["critical"].isNone() ? info["crit"] : info["critical"]).truthy();
  made.physical = info["physical"].truthy();
  if (info["stab"].isFlag()) made.stab = info["stab"].truthy();
  if (info["variation"].isNumber()) made.variation = info["variation"].whole();
  return made;
}

// --- stats

int Damage::applyStage(int value, int stage) {
  // Stages -6 to 6 become indexes 0 to 12. A stat of 100 gives 66 at stage -1 and 150 at stage 1.
  auto [numerator, denominator] = STAGE_RATIOS[std::clamp(stage, -6, 6) + 6];
  return int(std::clamp<int64_t>(int64_t(value) * numerator / denominator, 1, MAX_STAT_VALUE));
}

Damage::Pair Damage::truncateStats(int attack, int defense, bool looped) {
  attack = std::max(0, attack);
  defense = std::max(0, defense);
  // Both stats are divided even if just one is too large, which roughly keeps their ratio. 1100
  // and 400 become 275 and 100; with `looped` they go on to 68 and 25, without it the remainder
  // below turns 275 into 19.
  while (attack > 255 || defense > 255) {
    defense = std::max(1, defense / 4);
    attack = std::max(1, attack / 4);
    if (!looped) break;
  }
  return {attack % 256, defense % 256};
}

int Damage::base(int level, int power, int attack, int defense) {
  if (power <= 0) return 0;
  // The divisions round down one after the other, from left to right. Level 50, power 80 and equal
  // stats give 22 * 80 / 50 = 35. A defence of 0 divides as 1.
  int64_t damage = int64_t(level * 2 / 5 + 2) * power * attack / std::max(1, defense) / 50;
  return int(std::min<int64_t>(damage, 1'000'000));  // only a mod's move gets this far, and the cap is lower
}

// --- types

bool Damage::isPhysical(const Value& types, std::string_view moveType) {
  if (Value category = types[moveType]["category"]; !category.isNone()) return category == "physical";
  return std::ranges::find(PHYSICAL, moveType) != std::end(PHYSICAL);
}

int Damage::typeMultiplier(std::string_view moveType, const Value& defenderTypes, const Value& matchups) {
  int result = 10;
  // Each matching row multiplies the tenths and rounds down: two resistances give 10, 5, 2.
  creatures::TypeChart::rows(matchups, moveType, defenderTypes, [&](int multiplier) { result = result * multiplier / 10; });
  return result;
}

// --- a hit

// Attack and defence as the formula takes them, computed in the handheld's order.
static Damage::Pair statsOf(const DamageRequest& r, bool physical, bool overflowFixed) {
  const DamageSide &by = *r.attacker, &at = *r.defender;
  int Stages::*attackStage = physical ? &Stages::attack : &Stages::specialAttack;
  int Stages::*defenseStage = physical ? &Stages::defense : &Stages::specialDefense;
  int attack = physical ? by.attack : by.specialAttack, defense = physical ? at.defense : at.specialDefense;
  int up = by.stages ? (*by.stages).*attackStage : 0, down = at.stages ? (*at.stages).*defenseStage : 0;

  // A critical hit with both stages at 1 uses the plain stats; with attack at 2 against 1 it uses
  // the stages. The penalty and the screen are inside this block too, so they are skipped along
  // with them.
  if (!r.critical || up > down) {  // else a critical hit ignores stages and badges
    attack = Damage::applyStage(attack, up);
    defense = Damage::applyStage(defense, down);
    if (by.badgeStatBoosts && (physical ? by.badgeStatBoosts->attack : by.badgeStatBoosts->specialAttack))
      attack = Damage::boostStat(attack);
    if (at.badgeStatBoosts && (physical ? at.badgeStatBoosts->defense : at.badgeStatBoosts->specialDefense))
      defense = Damage::boostStat(defense);
    // The penalty is a numerator and a denominator: {1, 2} halves the attack. A list of another
    // length is ignored.
    if (physical && by.attackPenalty.size() == 2) attack = std::max(1, attack * by.attackPenalty[0] / std::max(1, by.attackPenalty[1]));
    if (r.screen) defense *= 2;
  }
  if (r.attackDoubled) attack = attack * 2 % 65536;
  // Has to follow the doublings above, which can push a stat past a byte; what comes after works
  // on the reduced values.
  auto stats = Damage::truncateStats(attack, defense, overflowFixed);
  if (r.metalPowder) {
    stats.defense += stats.defense / 2;
    // If the raised defence no longer fits a byte, both stats are halved to keep the ratio: 200
    // becomes 300, then 150 against half the attack.
    if (stats.defense > 255) stats = {std::max(1, stats.attack / 2), stats.defense / 2};
  }
  if (r.defenseHalved) stats.defense = std::max(1, stats.defense / 2);
  return stats;
}

// Mods can set the factors to anything, so the result is kept within bounds.
static int times(int damage, double factor) {
  double product = damage * factor;
  // The comparison is false for NaN too, which gives 0, and the limit is applied before the
  // conversion so that the value fits an int.
  return product > 0 ? int(std::min<double>(product, Damage::MOST)) : 0;
}
static int share(int64_t damage, int numerator, int denominator) {
  return int(std::clamp<int64_t>(damage * numerator / denominator, 0, Damage::MOST));
}

Damage Damage::calc(const DamageRequest& r, const core::Edition& edition) {
  Damage hit;
  hit.info.physical = isPhysical(r.types, r.moveType);
  Pair stats = statsOf(r, hit.info.physical, r.reflectOverflowFixed.value_or(edition.fixed("reflectOverflow")));
  // A move without power still reports whether it is physical.
  if (r.power <= 0) return hit;

  hit.info.critical = r.critical;
  int damage = base(r.level, r.power, stats.attack, stats.defense);
  if (r.itemBoostPercent > 0) damage += share(damage, r.itemBoostPercent, 100);
  // Doubled before the cap is applied, so a critical hit can't exceed the cap at this point.
  if (r.critical) damage *= 2;
  damage = times(capped(damage), r.damageMultiplier);
  hit.info.stab = false;
  // Skips more than the bonus for the own type: weather, badge and matchups are left out as well.
  if (!r.skipStab) {
    if (r.weatherPercent != 10) damage = std::max(1, share(damage, r.weatherPercent, 10));
    if (r.badgeTypeBoost) damage += std::max(1, damage / 8);
    if (lists(r.attacker->types, r.moveType)) {
      hit.info.stab = true;
      damage = share(damage, 15, 10);
    }
    creatures::TypeChart::rows(r.matchups, r.moveType, r.defender->types, [&](int multiplier) {
      hit.info.effectiveness = hit.info.effectiveness * multiplier / 10;
      // A weak matchup can't round the damage down to nothing; just a multiplier of 0 does that.
      damage = std::max(share(damage, multiplier, 10), multiplier > 0 ? 1 : 0);
    });
  }
  if (hit.info.effectiveness <= 0 || damage <= 0) return hit;

  damage = times(damage, r.rageMultiplier);
  // A damage of 1 isn't varied, since any factor below the maximum would round it to 0.
  if (damage >= 2 && !r.noVariation) {
    // A given variation replaces the draw. With neither that nor a random source, the lowest
    // factor is used.
    int factor = r.variation ? *r.variation : MIN_VARIATION + (r.random ? r.random->draw(0, MAX_VARIATION - MIN_VARIATION) : 0);
    hit.info.variation = factor;
    damage = share(damage, factor, MAX_VARIATION);
  } else {
    hit.info.variation = r.variation;
  }
  // From here a hit does at least 1, even if `finalMultiplier` is 0.
  hit.amount = std::clamp(times(damage, r.finalMultiplier), 1, MOST);
  return hit;
}

// --- rolls

int Damage::criticalLevel(const CriticalSources& s) {
  // The species' item sets level 2 by itself and the other sources don't add to it. Without it
  // they sum up to at most 4.
  return s.speciesItemBonus ? 2 : int(s.focusEnergy) + 2 * int(s.highCritMove) + int(s.scopeLens);
}

bool Damage::rollCritical(int level, Random& random, const Value& chances) {
  Value threshold = chances[std::clamp(level, 0, 6)];
  if (!threshold.isNumber()) throw std::runtime_error("missing cached critical hit threshold");
  // A threshold of 32 succeeds on draws 0 to 31, one in eight.
  return random.draw(0, 255) < threshold.whole();
}

bool Damage::rollHit(const Value& accuracyRaw, int accuracy, int evasion, Random& random, const Value& multipliers, int penalty) {
  if (!accuracyRaw.isNumber()) throw std::runtime_error("missing cached accuracy byte");
  int value = accuracyRaw.whole();
  // Evasion is negated so that one table serves both: raising it works like lowering the accuracy.
  // The two ratios apply in turn, each rounded down but not below 1.
  for (int stage : {std::clamp(accuracy, -6, 6), -std::clamp(evasion, -6, 6)}) {
    if (stage == 0) continue;
    Value ratio = multipliers[stage];
    if (!ratio.isTable()) throw std::runtime_error("missing cached accuracy multiplier");
    value = std::max(1, value * ratio[1].whole(1) / std::max(1, ratio[2].whole(1)));
  }
  // The penalty comes after the limits, so it can bring the value to 0, which never hits, and it
  // takes the certainty away from 255.
  value = std::max(0, std::clamp(value, 1, 255) - penalty);
  // 255 hits without a draw; a lower value hits in that many cases out of 256.
  return value == 255 || random.draw(0, 255) < value;
}

}  // namespace gen2
