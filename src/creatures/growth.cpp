/*
 * Answers how much experience a level needs and which level an amount reaches. A rate is looked up
 * in the given rows first: a function there comes before numbers, numbers before the built-in
 * CURVES, and an unknown rate falls back to level³. Results pass through experience(), which keeps
 * them within an int.
 */
#include "creatures/growth.hpp"

#include "base/table.hpp"
#include "events/runtime.hpp"

namespace creatures {

namespace {
struct Curve {
  std::string_view rate;
  double numerator = 1, denominator = 1, squared = 0, linear = 0, constant = 0;
};
}  // namespace

static constexpr Curve CURVES[] = {
    {"GROWTH_MEDIUM_FAST"},
    {"GROWTH_SLIGHTLY_FAST", 3, 4, 10, 0, 30},
    {"GROWTH_SLIGHTLY_SLOW", 3, 4, 20, 0, 70},
    {"GROWTH_MEDIUM_SLOW", 6, 5, -15, 100, 140},
    {"GROWTH_FAST", 4, 5},
    {"GROWTH_SLOW", 5, 4},
};

// Negative sums and NaN become 0, and the cap of 2e9 lies below the largest int, so the conversion
// is defined.
static int experience(double amount) { return amount > 0 ? int(std::min(amount, 2e9)) : 0; }

static std::optional<int> asked(const Value& row, int level) {
  const Value arguments[] = {level};
  auto answer = events::run(row["expForLevel"], arguments);
  return answer ? std::optional(experience((*answer)[0].number())) : std::nullopt;
}

static int total(const Curve& curve, double n) {
  // The cubic part is rounded down before the rest is added. GROWTH_MEDIUM_SLOW at level 2: 8 * 6
  // / 5 = 9.6 gives 9, then -60 + 200 - 140 leaves 9; at level 1 the sum is -54 and becomes 0.
  return experience(std::floor(n * n * n * curve.numerator / curve.denominator) + curve.squared * n * n + curve.linear * n -
                    curve.constant);
}

// A row that brings a function of its own has no numbers.
static std::optional<Curve> numbersOf(const Value& row) {
  if (!(row.isTable() || row.isObject()) || row["expForLevel"].isFunction()) return {};
  return Curve{{},
               row["numerator"].number(1),
               row["denominator"].number(1),
               row["squared"].number(),
               row["linear"].number(),
               row["constant"].number()};
}

int Growth::expOnCurve(const Value& curve, int level) {
  if (auto own = asked(curve, level)) return *own;
  return total(numbersOf(curve).value_or(Curve()), level);
}

int Growth::expForLevel(std::string_view rate, int level, const Value& curves) {
  Value row = curves[rate];
  if (auto own = asked(row, level)) return *own;
  if (auto numbers = numbersOf(row)) return total(*numbers, level);
  for (const Curve& known : CURVES)
    if (known.rate == rate) return total(known, level);
  return total({}, level);  // level³ for an unknown rate
}

int Growth::levelForExp(std::string_view rate, int exp, int cap, const Value& curves) {
  // Climbs one level at a time until the next is too dear or the cap is reached. On level³, 30
  // points pay for level 3 (27) but not for level 4 (64).
  int level = 1;
  while (level < cap && exp >= expForLevel(rate, level + 1, curves)) ++level;
  return level;
}

void Growth::registerInto(const Value& data, const std::function<void(std::string_view, const Value&)>& add) {
  if (const Table* curves = data["constants"]["growthRates"].table())
    for (const auto& [id, curve] : *curves) add(id.text(), curve);
}

}  // namespace creatures
