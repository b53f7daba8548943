/*
 * Moves items between a save's bag, the locker in the box's state and the creatures stored there.
 * Locker rows are keyed by item name, so a key has to be turned back into the id that the edition
 * at hand uses. A move changes a deep copy of the save, a Draft of the state, or both, and hands
 * them back only when every step succeeded; otherwise they are dropped, so an item is neither lost
 * nor doubled. Changes to a stored creature end by renewing what was derived from its data.
 */
#include "box/items.hpp"

#include <algorithm>

#include "creatures/bag.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/items/bag.hpp"

namespace box {
namespace {

constexpr const char *NOT_HERE = "Choose a Kivvet in Box storage.", *NO_ROM = "Import this game's ROM first.";

std::string upper(std::string text) {
  for (char& c : text) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
  return text;
}

// A row may be a table with a name or the bare name itself; without either, the id's text serves
// as the name.
std::string nameOf(const Value& row, const Value& id) {
  const Value name = row.isTable() ? row["name"] : row;
  return name.isText() ? std::string(name.text()) : toText(id);
}

// A digit must follow the two letters, with blanks allowed between: TM01 and HM 05 pass, while a
// name that merely begins with TM does not.
bool isMachine(std::string_view name) {  // `name` in capitals
  if (!name.starts_with("TM") && !name.starts_with("HM")) return false;
  const size_t number = name.find_first_not_of(" \t", 2);
  return number != name.npos && name[number] >= '0' && name[number] <= '9';
}

// --- the locker of the next state

Result<> addToLocker(Draft& next, std::string_view family, const std::string& key, const std::string& name, int count) {
  const Value row = next.root().get("items")[family][key];
  const int held = row["count"].whole();
  // The limit is on the sum: 990 held and 9 more make 999 and fit, 10 more are refused. Nothing
  // has been written at this point.
  if (held + count > Items::MAX) return fail("The locker holds at most " + std::to_string(Items::MAX) + " of each item.");
  // A row that exists keeps its first name, even if another edition spells the item differently.
  next.items(family).set(std::string_view(key), table({{"name", row.isNone() ? Value(name) : row["name"]}, {"count", held + count}}));
  return {};
}

Result<> takeFromLocker(Draft& next, std::string_view family, std::string_view key, int count) {
  const Value row = next.root().get("items")[family][key];
  const int left = row["count"].whole() - count;
  if (left < 0) return fail("The locker does not have enough of that item.");
  // The last one taken leaves none in place of the row, not a row with count 0.
  next.items(family).set(key, left ? Value(table({{"name", row["name"]}, {"count", left}})) : Value());
  return {};
}

// --- the bag of the changed save

bool removeFromBag(Table& save, const CatalogData& data, const Value& id, int count) {
  if (data.generation != 3) return creatures::Bag::remove(save, id.text(), count);
  const gen3::ItemsData items = Items::rulesOf(data);
  Table* bag = save.get("bag").table();
  // Asking `has` first makes this all or nothing: remove runs only if the bag holds the full
  // count.
  return bag && gen3::Bag::has(items, *bag, id, count) && gen3::Bag::remove(items, *bag, id, count);
}

bool addToBag(Table& save, const CatalogData& data, const Value& id, int count) {
  if (data.generation != 3) return creatures::Bag::add(save, id.text(), count, table({{"items", data.items}}));
  const gen3::ItemsData items = Items::rulesOf(data);
  if (!save.get("bag").isTable()) save.set("bag", gen3::Bag::make());
  Table& bag = *save.get("bag").table();
  if (!gen3::Bag::canAdd(items, bag, id, count)) return false;
  const auto added = gen3::Bag::add(items, bag, id, count);
  // Placing fewer than asked counts as failure. The bag may then be partly filled, so the caller
  // must drop this save.
  return added.ok && added.placed == count;
}

}  // namespace

gen3::ItemsData Items::rulesOf(const CatalogData& data) {
  gen3::ItemsData items(gen3::Profile::of(data.version));
  items.installPack(table({{"items", data.items}}));
  return items;
}

// --- names

std::string Items::key(int generation, const Value& row, const Value& id) {
  const std::string name = nameOf(row, id), plain = CatalogData::normalized(name);
  // Generations 1 and 2 share a locker family, but the same TM number can teach different moves in
  // them. The prefix keeps such machines in separate rows, G1: and G2:, while a potion gets the
  // same key from both.
  return generation < 3 && isMachine(upper(name)) ? "G" + std::to_string(generation) + ":" + plain : plain;
}

// Some editions have mail items that neither list knows, so the name is checked too.
bool Items::isMail(const Value& row, const Value& id) {
  return gen2::Mail::isMail(id.text()) || gen3::Mail::isMailItem(id.whole()) || upper(nameOf(row, id)).find("MAIL") != std::string::npos;
}

// Decides what may enter the locker, and through find also what may leave it. Each generation
// marks its key items differently: generation 1 by `keyItem`, with badges told by their id,
// generation 2 by pocket and `canToss`, generation 3 by pocket and `importance`, which must be 0.
bool Items::depositable(const CatalogData& data, const Value& id) {
  const Value row = data.items->get(id);
  if (!row.isTable() || id == 0 || !Catalog::knownItem(data, id)) return false;
  if (data.generation == 1) return !row["keyItem"].truthy() && id.text().find("BADGE") == std::string_view::npos;
  if (data.generation == 2) return !(row["pocket"] == "KEY_ITEM") && !row["canToss"].is(false);
  return !(row["pocket"] == "KEY_ITEMS") && row["importance"].number() == 0;
}

// Builds the key of each storable item until one matches, so the same key can lead to different
// ids in different editions.
Value Items::find(const CatalogData& data, std::string_view wanted) {
  for (const auto& [id, row] : *data.items)
    if (depositable(data, id) && key(data.generation, row, id) == wanted) return id;
  return {};
}

// --- listing

auto Items::bag(const CatalogData& data, const Value& save) -> std::vector<BagRow> {
  // Counts are summed by id before rows are made, so slots of 99 and 5 of one item become a single
  // row of 104.
  const Ref<Table> counts = table();
  auto count = [&](const Value& id, int more) {
    // Empty slots add no row, and the cap of 1e9 keeps the sum within an int.
    if (more > 0) counts->set(id, std::min(counts->get(id).number() + more, 1e9));
  };
  if (data.generation == 3) {
    if (const Table* pockets = save["bag"]["pockets"].table())
      for (const auto& [name, slots] : *pockets)
        for (int i = 1; slots[i].isTable(); ++i) {
          const Value id = slots[i]["id"];
          // Ids are brought to their number where they have one, so that two forms of the same id
          // are not counted apart.
          const auto number = gen3::ItemsData::asNumber(id);
          count(number ? Value(*number) : id, slots[i]["qty"].whole());
        }
  } else if (const Table* inventory = save["inventory"].table()) {
    for (const auto& [id, held] : *inventory) count(id, held.whole());
  }
  std::vector<BagRow> rows;
  for (const auto& [id, held] : *counts)
    if (depositable(data, id)) rows.push_back({id, held.whole(), nameOf(data.items->get(id), id)});
  std::ranges::stable_sort(rows, {}, &BagRow::name);
  return rows;
}

auto Items::locker(const Table& state, std::string_view family) -> std::vector<LockerRow> {
  std::vector<LockerRow> rows;
  if (const Table* kept = state.get("items")[family].table())
    for (const auto& [key, row] : *kept) rows.push_back({std::string(key.text()), std::string(row["name"].text()), row["count"].whole()});
  std::ranges::stable_sort(rows, {}, &LockerRow::name);
  return rows;
}

auto Items::balls(const Table& state) -> std::vector<LockerRow> {
  std::vector<LockerRow> rows = locker(state, "gen3");
  // Locker rows carry no pocket, so the name decides here; swapBall checks the item's pocket
  // before using one.
  std::erase_if(rows, [](const LockerRow& row) { return upper(row.name).find("BALL") == std::string::npos; });
  return rows;
}

// --- moving between bag and locker

auto Items::deposit(const Table& state, const Value& save, const CatalogData& data, const Value& id, int count) -> Result<Moved> {
  if (count < 1) return fail("Choose how many to deposit.");
  if (!data.ready) return fail(NO_ROM);
  if (!depositable(data, id)) return fail("Key items and badges stay in the game.");
  // The bag is emptied on a copy before the locker is tried; if the locker is full, both the copy
  // and the draft are dropped.
  const Ref<Table> left = deepCopy(save).table();
  if (!removeFromBag(*left, data, id, count)) return fail("The bag does not have that many.");
  Draft next(state);
  const Value row = data.items->get(id);
  const auto kept = addToLocker(next, family(data.generation), key(data.generation, row, id), nameOf(row, id), count);
  return kept ? Result<Moved>(Moved{next.done(), left}) : fail(kept.error());
}

auto Items::withdraw(const Table& state, const Value& save, const CatalogData& data, std::string_view key, int count) -> Result<Moved> {
  if (count < 1) return fail("Choose how many to withdraw.");
  if (!data.ready) return fail(NO_ROM);
  const Value id = find(data, key);
  if (id.isNone()) return fail("This game has no item by that name.");
  Draft next(state);
  // Taken from the draft first; if the bag then has no room, the draft is never returned and the
  // locker keeps its count.
  if (auto taken = takeFromLocker(next, family(data.generation), key, count); !taken) return fail(taken.error());
  const Ref<Table> filled = deepCopy(save).table();
  if (!addToBag(*filled, data, id, count)) return fail("That bag pocket is full.");
  return Moved{next.done(), filled};
}

// --- held items and balls

namespace {

// `heldItem` goes before `item`, and a 0 in it means empty hands without a look at `item`.
Value heldBy(const Value& dez) {
  const Value item = dez["heldItem"].isNone() ? dez["item"] : dez["heldItem"];
  return item == 0 ? Value() : item;
}

Result<> mayHold(const Value& entry) {
  if (entry.isNone()) return fail(NOT_HERE);
  if (entry["generation"] == 1) return fail("Gen 1 Kivvet cannot hold items.");
  return entry["dez"]["isEgg"].truthy() ? fail("Eggs cannot hold items.") : Result<>();
}

// Empty hands are a success that changes nothing, so give can call this without asking first. On
// success both fields are cleared, with 0 in `heldItem` for generation 3 and none for the others.
Result<> moveHeldToLocker(Draft& next, const CatalogData& data, BoxRef ref) {
  const Value held = heldBy(next.at(ref)["dez"]), row = data.items->get(held);
  if (held.isNone()) return {};
  if (Items::isMail(row, held)) return fail("Mail stays with its Kivvet. Take it off in the game.");
  if (!Catalog::knownItem(data, held)) return fail("The held item is unknown.");
  auto kept = addToLocker(next, Items::family(data.generation), Items::key(data.generation, row, held), nameOf(row, held), 1);
  if (kept) {
    next.entry(ref, "dez").set("item", {});
    next.entry(ref, "dez").set("heldItem", data.generation == 3 ? Value(0) : Value());
  }
  return kept;
}

// To be called after the creature's data has changed, since the display is computed from it.
// Clearing the two gci fields keeps an export from reusing the bytes of the creature as it was
// imported.
Store::State changed(Draft& next, Catalog& catalog, BoxRef ref) {
  Table& entry = next.entry(ref);
  entry.set("display", catalog.describe(entry.get("version").text(), entry.get("dez")));
  // Must be encoded anew for a memory card.
  entry.set("gciRaw", {});
  entry.set("gciOriginal", {});
  return next.done();
}

}  // namespace

Result<Store::State> Items::give(const Table& state, Catalog& catalog, BoxRef ref, std::string_view key) {
  const Value entry = Store::at(state, ref);
  if (auto may = mayHold(entry); !may) return fail(may.error());
  const CatalogData& data = catalog.get(entry["version"].text());
  const Value id = find(data, key);
  if (id.isNone()) return fail("This Kivvet's game has no item by that name.");
  if (isMail(data.items->get(id), id)) return fail("Mail needs a message. Give it in the game.");
  Draft next(state);
  // The old item goes in before the new one comes out. Giving an item that is already held thus
  // takes the locker from 5 to 6 and back to 5, but at 999 the first step is refused.
  if (auto kept = moveHeldToLocker(next, data, ref); !kept) return fail(kept.error());
  if (auto taken = takeFromLocker(next, family(data.generation), key, 1); !taken) return fail(taken.error());
  next.entry(ref, "dez").set(data.generation == 3 ? "heldItem" : "item", id);
  return changed(next, catalog, ref);
}

Result<Store::State> Items::takeHeld(const Table& state, Catalog& catalog, BoxRef ref) {
  const Value entry = Store::at(state, ref);
  if (auto may = mayHold(entry); !may) return fail(may.error());
  // Refused here because moveHeldToLocker would report success for empty hands.
  if (heldBy(entry["dez"]).isNone()) return fail("This Kivvet is not holding anything.");
  Draft next(state);
  const auto kept = moveHeldToLocker(next, catalog.get(entry["version"].text()), ref);
  return kept ? Result<Store::State>(changed(next, catalog, ref)) : fail(kept.error());
}

Result<Store::State> Items::swapBall(const Table& state, Catalog& catalog, BoxRef ref, std::string_view key) {
  const Value entry = Store::at(state, ref), dez = entry["dez"];
  if (entry.isNone()) return fail(NOT_HERE);
  if (!(entry["generation"] == 3)) return fail("Only Gen 3 Kivvet remember their ball.");
  if (dez["isEgg"].truthy()) return fail("Eggs have no ball yet.");
  const CatalogData& data = catalog.get(entry["version"].text());
  const Value ball = find(data, key);
  // The key may name any storable item, so the pocket has to be checked as well.
  if (ball.isNone() || !(data.items->get(ball)["pocket"] == "KIV_BALLS")) return fail("Choose a ball.");
  if (dez["kivball"] == ball) return fail("It is already in that ball.");
  Draft next(state);
  if (auto taken = takeFromLocker(next, "gen3", key, 1); !taken) return fail(taken.error());
  // Overwrites the old ball, which does not go back to the locker.
  next.entry(ref, "dez").set("kivball", ball);
  return changed(next, catalog, ref);
}

}  // namespace box
