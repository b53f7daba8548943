/*
 * Calculates the five stats from base stats, level, DVs and stat experience, and fills them in
 * where a creature lacks them. Both versions of ensure() use calc(), which clamps what it reads
 * with bounded(); applyStage() then scales a finished stat.
 */
#include "creatures/stats.hpp"

#include "creatures/creature.hpp"

namespace creatures {

FIELDS(Stats, hp, attack, defense, speed, special)
FIELDS(Dvs, attack, defense, speed, special, hp)

// Numbers of mods and old files are clamped, so that no formula overflows an int.
static int bounded(int number) { return std::clamp(number, 0, 65535); }

static int dvOf(const Value& dvs, std::string_view stat) {
  if (Value given = dvs[stat]; stat != "hp" || !given.isNone()) return bounded(given.whole());
  auto low = [&](const char* other) { return dvs[other].whole() & 1; };
  // One low bit from each of the others makes the DV of HP: 15, 10, 7 and 4 give 8 + 0 + 2 + 0 =
  // 10.
  return 8 * low("attack") + 4 * low("defense") + 2 * low("speed") + low("special");
}

Ref<Stats> Stats::calc(const Value& species, int level, const Value& dvs, const Value& statExp) {
  level = bounded(level);
  auto stat = [&](std::string_view key) {
    int base = bounded(species["baseStats"][key].whole()), earned = bounded(statExp[key].whole());
    int bonus = std::min(255, int(std::ceil(std::sqrt(earned)))) / 4;
    // Base 45, DV 10, stat experience 10000 and level 50 give (110 + 25) * 50 / 100 = 67, then 72.
    // With clamped inputs the product can still exceed an int, hence int64_t.
    return int((2 * int64_t(base + dvOf(dvs, key)) + bonus) * level / 100) + 5;
  };
  auto stats = make<Stats>();
  stats->hp = stat("hp") + 5 + level;
  stats->attack = stat("attack");
  stats->defense = stat("defense");
  stats->speed = stat("speed");
  stats->special = stat("special");
  return stats;
}

void Stats::ensure(const Value& species, Table& creature) {
  Value stats = creature.get("stats");
  // One missing number is enough to recalculate all five.
  if (std::any_of(std::begin(KEYS), std::end(KEYS), [&](std::string_view key) { return !stats[key].isNumber(); })) {
    stats = calc(species, creature.get("level").whole(1), creature.get("dvs"), creature.get("statExp"))->toTable();
    creature.set("stats", stats);
  }
  if (!creature.get("hp").isNumber()) creature.set("hp", stats["hp"]);
}

void Stats::ensure(const Value& species, Creature& creature) {
  if (creature.stats) return;
  creature.stats = calc(species, creature.level, creature.dvs, creature.statExp);
}

int Stats::applyStage(int value, int stage) {
  static constexpr int PERCENT[] = {25, 28, 33, 40, 50, 66, 100, 150, 200, 250, 300, 350, 400};
  if (stage == 0) return value;
  // The result stays within 1 to 999: 3 at stage −6 gives 0 and becomes 1. Stage 0 has returned
  // above, without these limits.
  return int(std::clamp<int64_t>(int64_t(value) * PERCENT[std::clamp(stage, -6, 6) + 6] / 100, 1, 999));
}

}  // namespace creatures
