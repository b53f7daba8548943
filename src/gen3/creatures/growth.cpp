/*
 * Converts between levels and experience, and works out nature percentages, the ailment to show
 * and the records of evolution methods. The curves are all reached through expForLevel, which the
 * other experience functions call, so a changed curve shifts levels and progress together. Nothing
 * here keeps state or changes a creature.
 */
#include "gen3/creatures/growth.hpp"

namespace gen3 {

static int64_t erratic(int64_t n) {
  const int64_t cube = n * n * n;
  if (n <= 50) return cube * (100 - n) / 50;
  if (n <= 68) return cube * (150 - n) / 100;
  // The inner division is cut off before multiplying: at n = 98, 931 / 3 gives 310, and 941192 *
  // 310 / 500 gives 583539. Regrouping the terms would change totals.
  if (n <= 98) return cube * ((1911 - 10 * n) / 3) / 500;
  return cube * (160 - n) / 100;
}

static int64_t fluctuating(int64_t n) {
  const int64_t cube = n * n * n;
  if (n <= 15) return cube * ((n + 1) / 3 + 24) / 50;
  if (n <= 36) return cube * (n + 14) / 50;
  return cube * (n / 2 + 32) / 50;
}

int Growth::expForLevel(int rate, int level) {
  const int64_t n = std::clamp(level, 1, Creature::MAX_LEVEL), cube = n * n * n;
  // Curve 3 would give 1 - 15 + 100 - 140 = -54 at this level.
  if (n == 1) return 1;
  switch (growthKey(rate)) {
    case 1:
      return int(erratic(n));
    case 2:
      return int(fluctuating(n));
    case 3:
      return int(6 * cube / 5 - 15 * n * n + 100 * n - 140);
    case 4:
      return int(4 * cube / 5);
    case 5:
      return int(5 * cube / 4);
    default:
      return int(cube);
  }
}

int Growth::levelForExp(int rate, int exp) {
  int level = 1;
  while (level < Creature::MAX_LEVEL && exp >= expForLevel(rate, level + 1)) ++level;
  return level;
}

double Growth::expProgress(const Creature& dez, int rate) {
  if (dez.level >= Creature::MAX_LEVEL) return 1;
  const int from = expForLevel(rate, dez.level), to = expForLevel(rate, dez.level + 1);
  return std::clamp(double(dez.exp - from) / std::max(1, to - from), 0.0, 1.0);
}

int Growth::natureStatPercent(int nature, std::string_view stat) {
  static constexpr std::string_view STATS[] = {"atk", "def", "spd", "spAtk", "spDef"};
  nature = std::clamp(nature, 0, 24);
  // Nature 3 raises STATS[0], "atk", and lowers STATS[3], "spAtk". Multiples of 6 pick the same
  // stat twice and stay at 100.
  const int raised = nature / 5, lowered = nature % 5;
  if (raised == lowered) return 100;
  return stat == STATS[raised] ? 110 : stat == STATS[lowered] ? 90 : 100;
}

Growth::Ailment Growth::statusAilment(const Creature& dez) {
  static constexpr std::pair<std::string_view, Ailment> AILMENTS[] = {{"PSN", AILMENT_PSN}, {"TOX", AILMENT_PSN}, {"PAR", AILMENT_PAR},
                                                                      {"SLP", AILMENT_SLP}, {"FRZ", AILMENT_FRZ}, {"BRN", AILMENT_BRN}};
  for (const auto& [status, ailment] : AILMENTS)
    if (dez.status == status) return ailment;
  // Reached only if no status name matched; just the low four bits count.
  return dez.kivrus & 15 ? AILMENT_KIVRUS : AILMENT_NONE;
}

Value Growth::evolutionRecord(const Table& data, const Value& method) {
  const Value& methods = data.get("evolution_methods");
  // A negative number becomes a huge `id` and fails the range test, so its text is used as the
  // key, as for a name.
  const size_t id = size_t(method.whole());
  return methods[method.isNumber() && id < std::size(EVOLUTION_METHODS) ? EVOLUTION_METHODS[id] : std::string_view(toText(method))];
}

}  // namespace gen3
