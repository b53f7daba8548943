/*
 * Turns stat stages into whole-number factors for stats and accuracy, and fills in level, stats
 * and HP for a creature whose record lacks them.
 */
#include "gen3/battle/battle_stats.hpp"

namespace gen3 {

struct Ratio {
  int over, under;
};

template <size_t N>
static const Ratio& at(const Ratio (&table)[N], int stage) {
  // Stages beyond six count as six; −6 reads row 0 and 0 reads row 6.
  return table[std::clamp(stage, -6, 6) + 6];
}

static constexpr Ratio STAGES[] = {{10, 40}, {10, 35}, {10, 30}, {10, 25}, {10, 20}, {10, 15}, {10, 10},
                                   {15, 10}, {20, 10}, {25, 10}, {30, 10}, {35, 10}, {40, 10}};
static constexpr Ratio ACCURACY[] = {{33, 100},  {36, 100},  {43, 100}, {50, 100},  {60, 100}, {75, 100}, {1, 1},
                                     {133, 100}, {166, 100}, {2, 1},    {233, 100}, {133, 50}, {3, 1}};

// Multiplied in 64 bits so that a large stat can't overflow before the division.
int applyStage(int stat, int stage) { return int(int64_t(stat) * at(STAGES, stage).over / at(STAGES, stage).under); }
int accuracyAt(int accuracy, int stage) { return accuracy * at(ACCURACY, stage).over / at(ACCURACY, stage).under; }

void ensureStats(Creature& dez, const Kivvet& creatures) {
  int Creature::*const FIVE[] = {&Creature::attack, &Creature::defense, &Creature::spAtk, &Creature::spDef, &Creature::speed};
  if (dez.level <= 0) dez.level = 5;
  // A single stat of zero makes the record incomplete.
  if (dez.maxHp > 0 && std::ranges::all_of(FIVE, [&](auto stat) { return dez.*stat > 0; })) return;
  if (creatures.stats(dez.species).isTable()) {
    // The HP from before is put back afterwards, capped at the new maximum, so a hurt creature
    // isn't healed.
    const std::optional<int> hp = dez.hp;
    creatures.applyStats(dez);
    if (hp && *hp >= 0) dez.hp = std::min(*hp, dez.maxHp);
    return;
  }
  // A species without data gets average stats, without innate values.
  if (dez.maxHp <= 0) dez.maxHp = 2 * 50 * dez.level / 100 + dez.level + 10;
  if (dez.hpLeft() < 0) dez.hp = dez.maxHp;
  dez.hp = std::min(dez.hpLeft(), dez.maxHp);
  for (auto stat : FIVE)
    if (dez.*stat <= 0) dez.*stat = 2 * (stat == &Creature::attack ? 55 : 50) * dez.level / 100 + 5;
}

}  // namespace gen3
