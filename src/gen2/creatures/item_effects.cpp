/*
 * Decides what an item is for and carries out its use on a creature. An item id is first resolved
 * to a kind, an amount and a word, from a fixed table or else from the item's held effect; the
 * menu questions and the uses both rest on that lookup. Each use changes the creature directly and
 * reports back text, sound and what the caller still has to handle, such as moves to learn or an
 * evolution. A refused use leaves the creature as it was. PP items have a path of their own, since
 * they may need a chosen move.
 */
#include "gen2/creatures/item_effects.hpp"

#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "core/ids/gen2_sounds.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/happiness.hpp"

namespace gen2 {

using Kind = ItemEffects::Kind;
using Used = ItemEffects::Used;

namespace {

// ANY heals every status and confusion as well; CONFUSION heals confusion alone.
constexpr std::string_view NO_EFFECT = "It won't have\nany effect.", ANY = "any", CONFUSION = "confusion";
// From zero, ten vitamins of 2560 reach the limit of 25600, and the eleventh is refused.
constexpr int VITAMIN = 2560, VITAMIN_LIMIT = 25600;

// What an item does, by its id or by its held effect. `amount` 0: everything; for berries their parameter.
struct Medicine {
  std::string_view id;
  Kind kind;
  // For `Kind::Revive` this is a divisor of the maximum HP instead, so it must not be 0 there.
  int amount = 0;
  std::string_view word = {};  // the class of statuses it heals, a stat
  bool each = false;           // for every move, not only one
};
// Searched before the held effects, so an item listed here ignores its held effect when it is used
// from a menu.
constexpr Medicine ITEMS[] = {
    {items::POTION, Kind::Heal, 20},
    {items::SUPER_POTION, Kind::Heal, 50},
    {items::HYPER_POTION, Kind::Heal, 200},
    {items::MAX_POTION, Kind::Heal},
    {items::FULL_RESTORE, Kind::Heal, 0, ANY},
    {items::FRESH_WATER, Kind::Heal, 50},
    {items::SODA_POP, Kind::Heal, 60},
    {items::LEMONADE, Kind::Heal, 80},
    {items::ANTIDOTE, Kind::Status, 0, "psn"},
    {items::BURN_HEAL, Kind::Status, 0, "brn"},
    {items::ICE_HEAL, Kind::Status, 0, "frz"},
    {items::AWAKENING, Kind::Status, 0, "slp"},
    {items::PARLYZ_HEAL, Kind::Status, 0, "par"},
    {items::FULL_HEAL, Kind::Status, 0, ANY},
    {items::REVIVE, Kind::Revive, 2},  // revives with a half of its HP
    {items::MAX_REVIVE, Kind::Revive, 1},
    {items::ETHER, Kind::Pp, 10},
    {items::MAX_ETHER, Kind::Pp},
    {items::ELIXIR, Kind::Pp, 10, {}, true},
    {items::MAX_ELIXIR, Kind::Pp, 0, {}, true},
    {items::PP_UP, Kind::Pp},
    {items::HP_UP, Kind::Vitamin, 0, "hp"},
    {items::PROTEIN, Kind::Vitamin, 0, "attack"},
    {items::IRON, Kind::Vitamin, 0, "defense"},
    {items::CARBOS, Kind::Vitamin, 0, "speed"},
    {items::CALCIUM, Kind::Vitamin, 0, "special"},
    {items::RARE_CANDY, Kind::Candy},
    {items::COIN_CASE, Kind::Field},
};
// Used for items missing from ITEMS. The amounts are left out because they come from the item's
// own record.
constexpr Medicine HELD[] = {
    {held::HELD_BERRY, Kind::Heal},
    {held::HELD_RESTORE_PP, Kind::Pp},
    {held::HELD_HEAL_POISON, Kind::Status, 0, "psn"},
    {held::HELD_HEAL_SLEEP, Kind::Status, 0, "slp"},
    {held::HELD_HEAL_BURN, Kind::Status, 0, "brn"},
    {held::HELD_HEAL_FREEZE, Kind::Status, 0, "frz"},
    {held::HELD_HEAL_PARALYZE, Kind::Status, 0, "par"},
    {held::HELD_HEAL_STATUS, Kind::Status, 0, ANY},
    {held::HELD_HEAL_CONFUSION, Kind::Status, 0, CONFUSION},
};

struct HealClass {
  std::string_view status, word;
};
// The fallback for a status without a record in the dataset. Poison and toxic share a class, so
// one antidote heals both.
constexpr HealClass HEAL_CLASSES[] = {{statuses::SLEEP, "slp"},    {statuses::POISON, "psn"}, {statuses::TOXIC, "psn"},
                                      {statuses::PARALYZE, "par"}, {statuses::BURN, "brn"},   {statuses::FREEZE, "frz"}};

constexpr std::string_view ON_THE_MAP[] = {items::BICYCLE,     items::OLD_ROD, items::GOOD_ROD,    items::SUPER_ROD, items::ITEMFINDER,
                                           items::ESCAPE_ROPE, items::REPEL,   items::SUPER_REPEL, items::MAX_REPEL, items::TOWN_MAP};
constexpr std::string_view ON_ITSELF[] = {items::X_ATTACK,   items::X_DEFEND,   items::X_SPEED, items::X_SPECIAL,
                                          items::X_ACCURACY, items::GUARD_SPEC, items::DIRE_HIT};

template <size_t N>
bool among(const std::string_view (&ids)[N], std::string_view id) {
  return std::find(std::begin(ids), std::end(ids), id) != std::end(ids);
}

std::optional<Medicine> medicineOf(std::string_view item, const Value& data) {
  for (const Medicine& row : ITEMS)
    if (row.id == item) return row;
  const Value record = data["items"][item];
  // Each row is copied, since the amount is filled in for this one item.
  for (Medicine row : HELD)
    if (record["heldEffect"] == row.id) {
      // At least 1, because an amount of 0 would mean everything: a berry without a parameter
      // heals 1 HP, not all.
      row.amount = std::max(1, record["heldParameter"].whole());
      return row;
    }
  return {};
}

// There is no list of stones: an item is one if some species evolves by it. This walks all
// species, so it suits a menu better than a tight loop.
bool isStone(std::string_view item, const Value& data) {
  const Table* species = data["kivvet"].table();
  if (!species) return false;
  for (const auto& [id, row] : *species)
    if (const Table* ways = row["evolutions"].table())
      for (const auto& [place, way] : *ways)
        if (way["method"] == "EVOLVE_ITEM" && way["item"] == item) return true;
  return false;
}

// Holds references only, so it must not outlive the call for which it is built.
struct Use {
  Game& game;
  const Medicine& item;
  Dez& dez;
  template <class... V>
  Used done(std::string_view text, std::string_view sfx, const V&... values) const {
    return {.used = true, .text = game.strings(text, values...), .sfx = std::string(sfx)};
  }
  Used refused() const { return {.text = game.strings(NO_EFFECT)}; }
  std::string name() const { return Dez::displayName(&dez); }
};

// Only tests; `cure` does the change. A status record in the dataset has the last word, even if
// its `healClass` is missing. A status known to neither the dataset nor the table is healed only
// by ANY.
bool cures(const Use& use) {
  const Dez& dez = use.dez;
  if (!dez.status || use.item.word.empty()) return false;
  if (use.item.word == ANY) return true;
  if (const Value merged = use.game.dataset["gen2Statuses"][*dez.status]; merged.isTable()) return merged["healClass"] == use.item.word;
  for (const HealClass& row : HEAL_CLASSES)
    if (row.status == *dez.status) return row.word == use.item.word;
  return false;
}

// Confusion is kept in the volatiles, so a creature that isn't on the field has none to heal.
bool curesConfusion(const Use& use) {
  return use.dez.volatiles && use.dez.volatiles->confuseCount && (use.item.word == ANY || use.item.word == CONFUSION);
}

bool cure(const Use& use) {
  // Both are tested up front, so one item can lift a status and confusion together.
  const bool status = cures(use), confused = curesConfusion(use);
  if (status) {
    use.dez.status.reset();
    // The counters and the nightmare go with the status; left behind, they would carry over to the
    // next one.
    use.dez.statusTurns.reset();
    use.dez.toxicCounter.reset();
    if (use.dez.volatiles) use.dez.volatiles->nightmare.reset();
  }
  if (confused) use.dez.volatiles->confuseCount.reset();
  return status || confused;
}

Used heal(const Use& use) {
  Dez& dez = use.dez;
  const int left = dez.hpLeft();
  // A fainted creature must not be cured, and `cure` changes it at once, so the HP are tested
  // first. For plain potions the word is empty and nothing is cured.
  const bool cured = left > 0 && cure(use);
  // At full HP the item still counts as used if it cured something, as a Full Restore can.
  if (left <= 0 || (left >= dez.maxHp && !cured)) return use.refused();
  dez.hp = use.item.amount ? std::min(dez.maxHp, left + use.item.amount) : dez.maxHp;
  if (left >= dez.maxHp) return use.done("%s is well\nagain!", sounds::Sfx_Potion, use.name());
  // Reports what was really gained: 45 of 50 with a potion of 20 ends at 50 and shows 5.
  return use.done("%s\nrecovered %d HP!", sounds::Sfx_Potion, use.name(), *dez.hp - left);
}

Used healStatus(const Use& use) {
  // The order matters here too: `cure` would already have changed a fainted creature.
  if (use.dez.hpLeft() <= 0 || !cure(use)) return use.refused();
  return use.done("%s is well\nagain!", sounds::Sfx_Potion, use.name());
}

Used revive(const Use& use) {
  if (use.dez.hpLeft() > 0) return use.refused();
  // 35 HP halved give 17. The lower bound matters for a maximum of 1, whose half rounds to 0 and
  // would leave it fainted.
  use.dez.hp = std::max(1, use.dez.maxHp / use.item.amount);
  return use.done("%s is back\non its feet!", sounds::Sfx_Potion, use.name());
}

// HP grow with their maximum.
void recalculateStats(Game& game, Dez& dez) {
  // Both are read before the refresh replaces the maximum. 30 of 40 becomes 33 of 43, and a
  // fainted creature is not revived.
  const int most = dez.maxHp, left = dez.hpLeft();
  Dez::refreshStats(game, dez);
  if (left > 0) dez.hp = std::clamp(left + dez.maxHp - most, 1, dez.maxHp);
}

struct StatLabel {
  std::string_view stat, label;
};
constexpr StatLabel STAT_LABELS[] = {
    {"hp", "HEALTH"}, {"attack", "ATTACK"}, {"defense", "DEFENSE"}, {"speed", "SPEED"}, {"special", "SPECIAL"}};

Used raiseStatExp(const Use& use) {
  Dez& dez = use.dez;
  if (!dez.statExp) dez.statExp = make<StatExp>();
  const int earned = dez.statExp->get(use.item.word).whole();
  // The limit is tested before the dose is added, so the result may pass it: 25000 is accepted and
  // becomes 27560.
  if (earned >= VITAMIN_LIMIT) return use.refused();
  dez.statExp->set(use.item.word, std::min(earned + VITAMIN, StatExp::MAX));
  recalculateStats(use.game, dez);
  std::string_view label;
  for (const StatLabel& row : STAT_LABELS)
    if (row.stat == use.item.word) label = row.label;
  return use.done("%s's %s\nrose.", {}, use.name(), use.game.strings(label));
}

Used raiseLevel(const Use& use) {
  Dez& dez = use.dez;
  if (dez.level >= Dez::MAX_LEVEL) return use.refused();
  const Value curve = Dez::growthFor(use.game.data, use.game.dataset["kivvet"][Dez::ownSpecies(dez)]["growthRate"].text());
  // Gives just the experience missing to the next level: if that starts at 1331 and the creature
  // has 1050, it gains 281. Going through `gainExperience` also renews the stats and tells the
  // listeners.
  Dez::Growth growth = Dez::gainExperience(use.game, dez, Dez::experienceForLevel(curve, dez.level + 1) - dez.experience);
  if (growth.levels == 0) return use.refused();
  Happiness::change(dez, Happiness::GAINLEVEL);
  Used result = use.done("%s grew to\nlevel %d!", sounds::Sfx_DexFanfare5079, use.name(), dez.level);
  // The moves are only offered; teaching them is left to the caller.
  result.learned = std::move(growth.learned);
  return result;
}

// False if the move is already full, so that the item isn't spent. With a maximum of 15 and an
// amount of 10, 3 PP become 13 and 8 become 15.
bool fill(const Value& data, MoveEntry& move, int amount) {
  const int most = Dez::maxPpOf(move, data);
  if (move.pp >= most) return false;
  move.pp = amount ? std::min(most, move.pp + amount) : most;
  return true;
}

// At most three per move. The count is written before the maximum is asked for again, and the PP
// left grow by the same difference: if 15 becomes 18, then 4 left become 7.
bool raisePp(const Value& data, MoveEntry& move) {
  const int ups = Dez::ppUpsOf(move, data), most = Dez::maxPpOf(move, data);
  if (ups >= 3) return false;
  move.ppUps = ups + 1;
  move.maxPp = Dez::maxPpOf(move, data);
  move.pp += move.maxPp - most;
  if (move.maxPp > most) return true;
  move.ppUps = ups;  // its base PP is too low to gain any
  return false;
}

using Effect = Used (*)(const Use&);
// Kinds without a row, such as Pp and Field, are refused by `useOnDez`; they go through
// `usePpItem` and `useWithoutTarget`.
constexpr std::pair<Kind, Effect> EFFECTS[] = {
    {Kind::Heal, heal}, {Kind::Status, healStatus}, {Kind::Revive, revive}, {Kind::Vitamin, raiseStatExp}, {Kind::Candy, raiseLevel}};

}  // namespace

// --- held effects

Ref<Table> ItemEffects::heldItemsFrom(const Value& items) {
  // Collects the two held fields of each item that has at least one of them, in a table apart from
  // the item records.
  auto held = table();
  if (const Table* records = items.table())
    for (const auto& [id, record] : *records)
      if (record.isTable() && !(record["heldEffect"].isNone() && record["heldParameter"].isNone()))
        held->set(id, table({{"heldEffect", record["heldEffect"]}, {"heldParameter", record["heldParameter"]}}));
  return held;
}

// A deep copy, because later edits to the rows must not reach the snapshot: `applyHeldItems` finds
// changes by comparing with it.
Ref<Table> ItemEffects::heldSnapshot(const Value& held) { return held.isTable() ? deepCopy(held).table() : table(); }

void ItemEffects::applyHeldItems(Table& data, const Value& snapshot) {
  const Table* held = data.get("gen2HeldItems").table();
  if (!held) return;
  for (const auto& [id, row] : *held) {
    Table* item = data.get("items")[id.text()].table();
    // Only rows that differ from the snapshot are copied back. An untouched row would otherwise
    // overwrite a change made directly to the item.
    if (!item || !row.isTable() || deepEqual(row, snapshot[id.text()])) continue;
    // Both fields are written, so one that is absent from the row is cleared in the item too.
    for (const char* field : {"heldEffect", "heldParameter"}) item->set(field, row[field]);
  }
}

// --- what an item is for

Kind ItemEffects::partyAction(std::string_view item, const Value& data) {
  // Medicines come first; the walk through all species is needed only for the rest.
  if (auto medicine = medicineOf(item, data)) return medicine->kind;
  return isStone(item, data) ? Kind::Stone : Kind::None;
}

bool ItemEffects::needsTarget(std::string_view item, const Value& data) {
  const Kind kind = partyAction(item, data);
  return kind != Kind::None && kind != Kind::Field;
}

// True also for a PP Up and for berries that restore PP; elixirs fill every move and need no
// choice.
bool ItemEffects::needsMove(std::string_view item, const Value& data) {
  auto medicine = medicineOf(item, data);
  return medicine && medicine->kind == Kind::Pp && !medicine->each;
}

bool ItemEffects::worldUse(std::string_view item, const Value& data) {
  const Value record = data["items"][item];
  return among(ON_THE_MAP, item) || !record["trophy"].isNone() || !record["script"].isNone();
}

ItemEffects::InBattle ItemEffects::battleUse(std::string_view item, const Value& data) {
  // Balls are recognised by their pocket or by an entry of their own in `gen2Balls`, so an item in
  // another pocket can be one.
  if (data["items"][item]["pocket"] == pockets::BALL || data["gen2Balls"][item].isTable()) return InBattle::Ball;
  if (among(ON_ITSELF, item)) return InBattle::Self;
  auto medicine = medicineOf(item, data);
  // A PP Up has the same kind as an ether, so it must be ruled out by its id before the kinds are
  // compared.
  if (!medicine || item == items::PP_UP) return InBattle::None;
  const Kind kind = medicine->kind;
  return kind == Kind::Heal || kind == Kind::Status || kind == Kind::Revive || kind == Kind::Pp ? InBattle::Party : InBattle::None;
}

// --- using it

Used ItemEffects::useOnDez(Game& game, std::string_view item, Dez& dez) {
  Used refused{.text = game.strings(NO_EFFECT)};
  if (dez.isEgg.value_or(false)) return refused;
  if (auto medicine = medicineOf(item, game.data)) {
    for (const auto& [kind, effect] : EFFECTS)
      if (kind == medicine->kind) return effect(Use{game, *medicine, dez});
    return refused;
  }
  // The evolution is only reported. The caller has to pass the row to `Evolution::apply`.
  const Value row = Evolution::byItem(game.data, dez, item);
  return row.isNone() ? refused : Used{.used = true, .evolution = row};
}

Used ItemEffects::usePpItem(Game& game, std::string_view item, Dez& dez, std::optional<int> slot) {
  Used refused{.text = game.strings(NO_EFFECT)};
  auto medicine = medicineOf(item, game.data);
  if (!medicine || medicine->kind != Kind::Pp || dez.isEgg.value_or(false)) return refused;
  const Value data = game.data;
  if (item == items::PP_UP) {
    // Places count from 1. Without a chosen one a PP Up is refused.
    MoveEntry* move = slot ? dez.move(*slot) : nullptr;
    if (!move || !raisePp(data, *move)) return refused;
    return {.used = true, .text = game.strings("%s's PP\nincreased.", data["moves"][move->id]["name"].text(move->id))};
  }
  bool filled = false;
  const Ref<Table> own = Dez::ownMoves(dez);  // the moves with which it fights may only be copied ones
  // An absent slot equals no place, so without one only items for every move have an effect. One
  // move that gained PP is enough for the item to count as used.
  for (int place = 1; MoveEntry* move = own->get(place).as<MoveEntry>(); ++place)
    if (medicine->each || place == slot) filled |= fill(data, *move, medicine->amount);
  if (!filled) return refused;
  return {.used = true, .text = game.strings("PP was restored."), .sfx = std::string(sounds::Sfx_Potion)};
}

Used ItemEffects::useWithoutTarget(Game& game, std::string_view item) {
  if (item != items::COIN_CASE) return {.text = game.strings(NO_EFFECT)};
  return {.used = true, .keep = true, .text = game.strings("Coins:\n%d", game.save->get("player")["coins"].whole())};
}

}  // namespace gen2
