#include "creatures/growth.hpp"

#include "base/guard.hpp"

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

static int experience(double amount) { return amount > 0 ? int(std::min(amount, 2e9)) : 0; }

int Growth::expForLevel(std::string_view rate, int level, const Value& curves) {
  Value row = curves[rate];
  if (Value own = row["expForLevel"]; own.isFunction()) {
    const Value arguments[] = {level};
    if (auto answer = guard([&] { return own.function()->call(arguments); })) return experience((*answer)[0].number());
    row = {};
  }
  Curve curve;  // level³ for a rate that nobody knows
  for (const Curve& known : CURVES)
    if (known.rate == rate) curve = known;
  if (row.isTable() || row.isObject())
    curve = {rate,
             row["numerator"].number(1),
             row["denominator"].number(1),
             row["squared"].number(),
             row["linear"].number(),
             row["constant"].number()};
  double n = level;
  return experience(std::floor(n * n * n * curve.numerator / curve.denominator) + curve.squared * n * n + curve.linear * n -
                    curve.constant);
}

int Growth::levelForExp(std::string_view rate, int exp, int cap, const Value& curves) {
  int level = 1;
  while (level < cap && exp >= expForLevel(rate, level + 1, curves)) ++level;
  return level;
}

}  // namespace creatures
