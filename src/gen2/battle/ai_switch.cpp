// Whether a trainer switches, and which item he uses.
#include "core/ids/gen2_items.hpp"
#include "gen2/battle/ai.hpp"

namespace gen2 {

namespace {
// One row of SWITCH_CHANCES: a bit of the class's switch flags, with the percentages for the
// weights 0x10, 0x20 and 0x30 in that order.
struct Eager {
  int flag;
  int percent[3];  // by weight
};
// Full Restore and Max Potion leave amount at 0, so healAmount gives 0 for them and an empty
// result for what does not heal.
struct Item {
  std::string_view id;
  enum { Heals, Cures, First } use;
  int amount = 0;
};
}  // namespace

// Even steps of 0x10, because shouldSwitch divides a weight by RESISTS to get its column: 0x20
// gives column 1.
static constexpr int RESISTS = 0x10, HITS_BACK = 0x20, LAST_TURN = 0x30;
static constexpr Eager SWITCH_CHANCES[] = {
    {0x0001, {50, 79, 96}}, {0x0004, {20, 50, 80}}, {0x0002, {8, 12, 21}}};  // the class switches often, sometimes, rarely

// In the order in which they are considered.
static constexpr Item ITEMS[] = {
    {items::FULL_RESTORE, Item::Heals},     {items::MAX_POTION, Item::Heals}, {items::HYPER_POTION, Item::Heals, 200},
    {items::SUPER_POTION, Item::Heals, 50}, {items::POTION, Item::Heals, 20}, {items::X_ACCURACY, Item::First},
    {items::FULL_HEAL, Item::Cures},        {items::GUARD_SPEC, Item::First}, {items::DIRE_HIT, Item::First},
    {items::X_ATTACK, Item::First},         {items::X_DEFEND, Item::First},   {items::X_SPEED, Item::First},
    {items::X_SPECIAL, Item::First},
};

Ai::Switch Ai::switchScore(std::span<const BenchEntry> bench, std::optional<int> perishCount, int matchupScore) {
  if (bench.empty()) return {};
  // Tested before the matchup, so a good score does not keep him in on the last count. It takes
  // the first on the bench, resisting or not.
  if (perishCount == 1) return {LAST_TURN, bench[0].index};
  if (matchupScore >= BASE_SWITCH_SCORE) return {};
  Switch found;
  for (const BenchEntry& entry : bench) {
    if (!entry.resists) continue;
    if (entry.superEffective) return {HITS_BACK, entry.index};
    // Index 0 means none found yet. The first that resists is kept, while the search goes on for
    // one that also hits back.
    if (found.index == 0) found = {RESISTS, entry.index};
  }
  return found;
}

bool Ai::shouldSwitch(const Value& attributes, int weight, Random& random) {
  const int word = switchFlagsOf(attributes);
  // Keeps the column within 0 to 2: weights such as 0 or 0x18 never switch.
  if (weight < RESISTS || weight > LAST_TURN || weight % RESISTS != 0) return false;
  // The first row whose bit is set decides, even if others match too.
  for (const Eager& row : SWITCH_CHANCES)
    if (word & row.flag) return random.draw(0, 99) < row.percent[weight / RESISTS - 1];
  return false;
}

std::optional<std::string> Ai::chooseItem(const ItemState& state) {
  if (!state.isHighestLevel) return {};
  for (const Item& item : ITEMS) {
    // Half counts as low: 50 of 100 HP is enough, 51 is not.
    const bool wanted = item.use == Item::Heals   ? state.hp * 2 <= state.maxHp
                        : item.use == Item::Cures ? state.status.has_value()
                                                  : state.enemyTurns == 0;
    if (wanted && lists(state.items, item.id)) return std::string(item.id);
  }
  return {};
}

std::optional<int> Ai::healAmount(std::string_view id) {
  for (const Item& item : ITEMS)
    if (item.id == id && item.use == Item::Heals) return item.amount;
  return {};
}

}  // namespace gen2
