/*
 * Finds the evolution row a creature qualifies for after a level, an item or a trade, and carries
 * it out. The three questions share one search, differ only in their condition and change nothing.
 * The row they return is later given to `apply`, which doesn't test the condition again.
 */
#include "gen2/creatures/evolution.hpp"

#include "core/ids/gen2_items.hpp"

namespace gen2 {

static constexpr int HAPPY = 220;

// The order of the rows decides between several that are due. A row whose target species isn't in
// the data is passed over, so a later one can still match.
template <class F>
static Value firstRow(const Value& data, const Dez& dez, F due) {
  const Table* rows = data["kivvet"][Dez::ownSpecies(dez)]["evolutions"].table();
  if (!rows || dez.isEgg.value_or(false)) return {};
  for (size_t i = 1; i <= rows->length(); ++i)
    if (const Value& row = rows->get(double(i)); due(row) && data["kivvet"][row["species"].text()].isTable()) return row;
  return {};
}

static bool hasEverstone(const Dez& dez) { return dez.item == items::EVERSTONE; }

// No wanted time fits always, "NITE" needs night, and any other value needs day. "DARK" counts as
// night.
static bool rightTime(const Value& wanted, std::string_view timeOfDay) {
  const bool night = timeOfDay == "NITE" || timeOfDay == "DARK";
  return wanted.isNone() || (wanted == "NITE") == night;
}

static bool statsFit(const Dez& dez, const Value& row) {
  if (dez.level < row["level"].whole() || !dez.stats) return false;
  // `compare` holds the sign of attack minus defense: 50 against 45 needs a row with 1.
  const int more = dez.stats->attack - dez.stats->defense;
  return row["compare"] == (more > 0) - (more < 0);
}

Value Evolution::checkDez(const Value& data, const Dez& dez, std::string_view timeOfDay) {
  if (hasEverstone(dez)) return {};
  return firstRow(data, dez, [&](const Value& row) {
    const std::string_view method = row["method"].text();
    if (method == "EVOLVE_LEVEL") return dez.level >= row["level"].whole();
    if (method == "EVOLVE_HAPPINESS") return dez.happiness >= HAPPY && rightTime(row["time"], timeOfDay);
    return method == "EVOLVE_STAT" && statsFit(dez, row);
  });
}

Value Evolution::byItem(const Value& data, const Dez& dez, std::string_view item) {
  return firstRow(data, dez, [&](const Value& row) { return row["method"] == "EVOLVE_ITEM" && row["item"] == item; });
}

Value Evolution::byTrade(const Value& data, const Dez& dez) {
  if (hasEverstone(dez)) return {};
  return firstRow(data, dez, [&](const Value& row) {
    return row["method"] == "EVOLVE_TRADE" && (row["item"].isNone() || (dez.item && row["item"] == *dez.item));
  });
}

void Evolution::apply(Game& game, Dez& dez, const Value& entry) {
  if (!game.dataset["kivvet"][entry["species"].text()].isTable()) return;
  // Read before the refresh, which works from the new species and replaces the maximum. 30 of 40
  // HP becomes 50 of 60; a fainted creature stays fainted.
  const int before = dez.maxHp, left = dez.hpLeft();
  dez.species = entry["species"].text();
  Dez::refreshStats(game, dez);
  if (left > 0) dez.hp = std::clamp(left + dez.maxHp - before, 1, dez.maxHp);
  if (entry["method"] == "EVOLVE_TRADE" && entry["item"].isText()) dez.item.reset();  // the item is used up
  markCaught(*game.save, dez);
}

}  // namespace gen2
