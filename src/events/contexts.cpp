/*
 * Converts between the battle's own types and the values that mods handle. It names the fields of
 * the records, wraps the random source as a function, makes plain copies of tables and turns a
 * mod's answer into typed rows. Nothing is kept between calls.
 */
#include "events/contexts.hpp"

#include <cmath>

namespace events {

FIELDS(BattleAccuracy, battle, move, user, target, ruleset, moveId, accuracy, accuracyRaw, moveNum, rng)
FIELDS(BattleCrit, attacker, target, battle, ruleset, moveId, highCrit, moveNum, criticalLevel, stage, rng)
FIELDS(BattleDamage, battle, user, target, move, moveId, opts, moveNum, rng)
FIELDS(BattleChargeRequired, battle, user, target, move, charge, isCalled)
FIELDS(HeldItemTrigger, battle, dez, item, def, effect, parameter, trigger)
FIELDS(BattleRun, battle, battler, pSpd, eSpd, attempts, rng)
FIELDS(ExpGain, defeatedDef, dez, battle, loser, level, participants, isTrainer, traded, halved, luckyEgg, expShare, index)

Value rngValue(Random& random) {
  // Holds a reference, so `random` must outlive the function value.
  return function([&random](Args a) {
    // A call with ':' passes the object first; it is skipped.
    if (argument(a, 0).isObject()) a = a.subspan(1);
    const int first = argument(a, 0).whole();
    // rng(6) draws 0 to 5; rng(0) and negative limits draw from 0 to 0.
    if (argument(a, 1).isNone()) return Results(random.draw(0, std::max(1, first) - 1));
    const int last = argument(a, 1).whole();
    return Results(random.draw(std::min(first, last), std::max(first, last)));
  });
}

static constexpr size_t DEPTH = 100;

static Value copyOf(const Value& value, std::vector<const Table*>& way) {
  if (value.isText() || value.isFlag() || (value.isNumber() && std::isfinite(value.number()))) return value;
  const Table* from = value.table();
  // `way` holds just the tables from the root down to here, so a table used by two siblings is
  // copied twice, while one inside itself is cut off.
  if (!from || way.size() == DEPTH || std::find(way.begin(), way.end(), from) != way.end()) return {};
  way.push_back(from);
  auto made = table();
  for (const auto& [key, item] : *from) made->set(key, copyOf(item, way));
  way.pop_back();
  return made;
}

Value dataOnly(const Value& value) {
  std::vector<const Table*> way;
  return copyOf(value, way);
}

static std::optional<FieldResidual> residualFrom(const Value& row) {
  const Value message = row["message"], battler = row["battlerId"].isNone() ? row["battler"] : row["battlerId"];
  const double amount = row["amount"].number();
  if (!(row["side"] == "player") && !(row["side"] == "enemy")) return {};
  // The negated test also turns away NaN; 2.5 fails on its fraction.
  if (!(amount > 0) || std::floor(amount) != amount || std::isinf(amount)) return {};
  if (!message.isNone() && !message.isText()) return {};
  if (!battler.isNone() && !(battler == battler.whole(-1) && battler.whole() >= 0 && battler.whole() <= 3)) return {};
  // The limit comes before the conversion, because 3e9 would not fit an int.
  return FieldResidual{std::string(row["side"].text()), int(std::min(amount, 1e9)), std::string(message.text()),
                       battler.isNone() ? std::nullopt : std::optional(battler.whole())};
}

std::vector<FieldResidual> fieldResiduals(const Value& answer) {
  std::vector<FieldResidual> rows;
  // Rows count from 1. A bad row is skipped without losing the others.
  for (size_t i = 1; answer.isTable() && i <= answer.table()->length(); ++i)
    if (auto row = residualFrom(answer.table()->get(double(i)))) rows.push_back(std::move(*row));
  return rows;
}

}  // namespace events
