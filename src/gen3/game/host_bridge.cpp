/*
 * Turns the host's save and its side record into a session, and writes a session back into both.
 * enter starts from the stored visit record, then overrides it with the host's values and with the
 * parts that have their own keys in the side record. write runs the other way, with one writer
 * each for party, bag and index. The side record links the two: a write with Aside leaves a
 * snapshot of the items there, from which the next enter continues, and one with Home settles the
 * inventory and removes the snapshot.
 */
#include "gen3/game/host_bridge.hpp"

#include "base/guard.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

// The result is the table inside the save itself, not a copy, so whatever is set on it is part of
// the save at once.
Ref<Table> HostBridge::getSidecar(Table& save) { return &save.child("modData").child(SAVE_KEY); }

// Only none counts as absent; a 0 or an empty text is taken and ends the search.
static Value firstPresent(std::initializer_list<Value> values) {
  for (const Value& value : values)
    if (!value.isNone()) return value;
  return {};
}

// Fields that are stored elsewhere; the visit record keeps all others, such as daycare, mail and statistics.
static constexpr std::string_view ELSEWHERE[] = {
    "party",  "bag",       "dex",  "storage", "options", "money",   "coins",  "name",    "rivalName", "map",   "x",           "y",
    "facing", "elevation", "meta", "flags",   "vars",    "surfing", "biking", "healMap", "healX",     "healY", "move_overlay"};

Ref<Gen3Session> HostBridge::enter(const Value& place) const {
  const Ref<Table> side = getSidecar(*save);
  Ref<Gen3Session> session;
  // The copy keeps the session from sharing tables with the stored record. If the record is
  // missing or cannot be read, a new session takes its place.
  if (side->get("visit").isTable()) session = schema.fromSaveTable(deepCopy(side->get("visit"))).value_or(nullptr);
  if (!session) session = make<Gen3Session>();
  session->version = game.services.versions.get();

  const Value own = save->get("player");  // generation 1 has name and id there
  session->name = firstPresent({save->get("name"), save->get("playerName"), own["name"]}).text();
  session->rivalName = firstPresent({save->get("rivalName"), own["rival"]}).text();
  session->gender = firstPresent({save->get("gender"), own["gender"], 0});
  // Without a number in the host's save the id from the visit record stays.
  if (own["id"].isNumber()) session->trainerId = own["id"].whole();
  session->money = save->get("money").whole();
  session->coins = save->get("coins").whole();

  // Each default applies by itself: a place with only a map still puts the player at 6, 6 facing
  // down.
  session->map = place["map"].text("BK_PLAYERS_HOUSE_2F");
  session->x = place["x"].whole(6);
  session->y = place["y"].whole(6);
  session->facing = place["facing"].text("down");
  session->healMap = side->get("healMap").text("BK_PLAYERS_HOUSE_1F");
  session->healX = side->get("healX").whole(8);
  session->healY = side->get("healY").whole(5);

  session->party = Party::takeOpaque(game, save->get("party"), data["kivvet"]);
  // Companions are added behind the creatures from home. They are copied, so changes during the
  // visit do not reach the side record before writeParty.
  if (const Table* friends = side->get("companions").table())
    for (const auto& [n, dez] : *friends)
      if (dez.isTable()) session->party->append(Creature::from(deepCopy(dez), game.kivvet));
  // Shared with the side record, unlike options, flags and vars, which are copied.
  session->move_overlay = Ref<Table>(&side->child("move_overlay"));
  if (side->get("options").isTable()) session->options = deepCopy(side->get("options")).table();
  session->storage = Storage::restore(side->get("storage"), side->get("pc"),
                                      firstPresent({side->get("pcItems"), save->get("pcItems"), save->get("pc_items")}));
  for (auto [key, marks] : {std::pair("flags", &session->flags), {"vars", &session->vars}})
    if (side->get(key).isTable()) *marks = deepCopy(side->get(key)).table();
  // Must follow the loading of flags and vars, so that the store is opened on the tables that the
  // session now has.
  session->store = nullptr;
  session->openStore();
  session->enteredAt = game.services.clock.wall();

  enterBag(*session, side);
  enterDex(*session, side);
  // A second conversion of the party from home, separate from session->party and without the
  // companions.
  session->partyProof = Party::takeOpaque(game, save->get("party"), data["kivvet"]);
  return session;
}

// Party and money go into the host's save with either kind of write; only writeBag and writeDex
// look at `how`.
void HostBridge::write(Gen3Session& session, Write how) const {
  const Ref<Table> side = getSidecar(*save);
  // Must run before storageToSidecar, since it may move a creature from a box to the party. If the
  // boxes were stored first, that creature would exist twice.
  writeParty(session, *side);
  writeBag(session, *side, how);
  writeDex(session, *side, how);
  if (!session.move_overlay.isNone()) side->set("move_overlay", session.move_overlay);
  side->set("healMap", session.healMap ? Value(*session.healMap) : Value());
  side->set("healX", session.healX);
  side->set("healY", session.healY);
  if (session.options) side->set("options", deepCopy(session.options));
  storageToSidecar(*side, session);
  save->set("money", session.money);

  persistFlags(*save, table({{"flags", session.flags}, {"vars", session.vars}}));
  const Ref<Table> visit = SaveSchema::toSaveTable(session);
  // enter fills these fields from other places, so they are cleared here and the visit record
  // holds no second copy.
  for (std::string_view field : ELSEWHERE) visit->set(field, {});
  side->set("visit", deepCopy(visit));
}

void HostBridge::storageToSidecar(Table& side, const Gen3Session& session) {
  if (!session.storage) return;
  side.set("storage", Storage::serialize(session.storage));
  side.set("pc", {});
}

void HostBridge::persistFlags(Table& save, const Value& store) {
  const Ref<Table> side = getSidecar(save);
  // These keys are written by writeBag, writeDex and write. Skipping them keeps a store that
  // happens to contain the same names from overwriting them.
  static constexpr std::string_view OWN[] = {"quarantine", "overflow", "national_dex", "move_overlay"};
  if (const Table* given = store.table())
    for (const auto& [key, value] : *given)
      if (std::ranges::find(OWN, key.text()) == std::end(OWN)) side->set(key, deepCopy(value));
}

// Coordinates count only together with a map: a request with just x = 3 still lands at the fixed
// cell for its generation, while a requested facing is kept. A map without coordinates gets 7, 12.
auto HostBridge::landing(int generation, const Value& asked) -> Landing {
  const std::string facing(asked["facing"].text("down"));
  if (asked["map"].isText()) return {std::string(asked["map"].text()), asked["x"].whole(7), asked["y"].whole(12), facing};
  if (generation == 2) return {"R1_PORT", 7, 12, facing};
  return {"TOWN5_CITY", 18, 29, facing};
}

// --- creatures

void HostBridge::writeParty(Gen3Session& session, Table& side) const {
  // writeBack fills the host's party in place and returns the creatures that cannot go there. The
  // list of companions is replaced as a whole, so one that left the party does not come back on
  // the next visit.
  Table& party = save->child("party");
  auto companions = list();  // creatures that joined on the islands wait here, since the other game does not know them
  for (const Ref<Creature>& dez : Party::writeBack(game, *session.party, party, data["moves"])) companions->append(dez->toTable());
  side.set("companions", deepCopy(companions));
  if (party.length()) return;
  // All creatures from home are in boxes here. The first one returns to the party, so that it is not empty.
  Table& boxes = *Storage::ensure(session).get("boxes").table();
  for (const auto& [box, row] : boxes)
    for (int slot = 1; slot <= Storage::SLOTS; ++slot) {
      const Value dez = row["mons"][slot];
      // Only a creature that carries its host form can go home. If no box holds one, the party
      // stays empty.
      if (!dez["host"].isTable()) continue;
      // Taken out of the box before it joins the party, so that it is never in both.
      row["mons"].table()->set(slot, {});
      party.append(deepCopy(dez["host"]));
      return;
    }
}

// --- items

// Keys of the side record: items that the bag took from home, items that did not fit, and the inventory as it would be written now.
static constexpr const char *BROUGHT = "_brought", *NO_ROOM = "_noRoom", *SNAPSHOT = "_hostWriteSnapshot";

// Zero and negative quantities are ignored, so no empty entries arise.
static void addQuantity(Table& things, const Value& id, int quantity) {
  if (quantity > 0) things.set(id, things.get(id).whole() + quantity);
}

// After a write with Aside the host's inventory still shows the items as they were before the
// visit. With 5 of a brought item at home and 3 in the snapshot, the 5 are cleared and the 3
// added, which gives 3 and not 8. Items that were not brought keep their count, and finds of the
// same kind are added to it.
void HostBridge::enterBag(Gen3Session& session, const Value& side) const {
  Value inventory = deepCopy(save->get("inventory")), before;
  if (const Value left = side[SNAPSHOT];
      left.isTable() && inventory.isTable()) {  // the last visit did not end with a return home: continue with the items as they were then
    before = side[BROUGHT];
    if (before.isTable())
      for (const auto& [id, mark] : *before.table()) inventory.table()->set(id, {});
    for (const auto& [id, quantity] : *left.table()) addQuantity(*inventory.table(), id, quantity.whole());
  }
  session.bag = Bag::make();
  const Ref<Table> brought = Bag::mergeFromHost(*game.itemsData, *session.bag, inventory);
  // The earlier marks must survive. An item that was used up is missing from the snapshot and so
  // gets no new mark; without the old one, writeBag would leave its former stack in the host's
  // inventory.
  if (before.isTable())
    for (const auto& [id, mark] : *before.table()) brought->set(id, mark);
  side.table()->set(BROUGHT, brought);
  side.table()->set(NO_ROOM, Bag::restoreSidecar(*game.itemsData, *session.bag, side));
}

// A quantity of zero removes the item, and larger ones are cut at HOST_MAX_QTY, so callers must
// store any excess first. If the save keeps a bag order, the item moves to its end: A, B, C
// becomes B, C, A after A is set.
static void setStack(Table& save, std::string_view id, int quantity) {
  save.child("inventory").set(id, quantity > 0 ? Value(std::min(quantity, Bag::HOST_MAX_QTY)) : Value());
  if (!save.get("bagOrder").isTable()) return;
  auto order = list();
  for (const auto& [n, item] : *save.get("bagOrder").table())
    if (!(item == id)) order->append(item);
  if (quantity > 0) order->append(id);
  save.set("bagOrder", order);
}

void HostBridge::writeBag(Gen3Session& session, Table& side, Write how) const {
  const ItemsData& items = *game.itemsData;
  Bag::Split split = Bag::splitForHost(items, *session.bag);
  if (how == Write::Aside) {
    side.set(SNAPSHOT, split.host);
  } else {
    const Ref<Table> brought(&side.child(BROUGHT));
    for (const auto& [id, kept] : save->child("inventory")) {  // items of a kind that was left at home are added to it
      // With 3 found and 5 left at home, 8 are written. What exceeds HOST_MAX_QTY goes to the
      // overflow, and a negative stored count is taken as 0.
      const int found = split.host->get(id).whole(), all = found + std::max(0, kept.whole());
      if (!found || brought->has(id)) continue;
      split.host->set(id, std::min(all, Bag::HOST_MAX_QTY));
      addQuantity(*split.overflow, id, all - Bag::HOST_MAX_QTY);
    }
    // Stacks that were brought along are replaced by what is left of them, so that used items do not return and none are doubled.
    for (const auto& [id, mark] : *brought) {
      // A used-up item has no entry in the split. The 0 makes setStack delete its old stack; this
      // relies on insert leaving an existing quantity alone.
      if (Bag::isHostSafe(id)) {
        split.host->insert(id, 0);
        continue;
      }
      const std::string other = Bag::resolveHostId(*items.toNumericId(id));
      const std::string key = other.empty() ? "KESTMAR_" + std::to_string(*items.toNumericId(id)) : other;
      // The remainder returns to the id it had at home. If 4 more are left than HOST_MAX_QTY
      // allows, the full stack goes home and 4 stay in quarantine.
      const int left = split.quarantine->get(std::string_view(key)).whole(), home = std::min(left, Bag::HOST_MAX_QTY);
      split.host->set(id, home);
      split.quarantine->set(std::string_view(key), left > home ? Value(left - home) : Value());
    }
    for (const auto& [id, quantity] : *split.host) setStack(*save, id.text(), quantity.whole());
    // The inventory is up to date now. A snapshot left behind would make the next enterBag add
    // these items again.
    side.set(SNAPSHOT, {});
  }
  // Items without room in the bag are kept with the quarantined ones for either kind of write. As
  // the split is made anew on each call, repeated writes do not count them twice.
  for (const auto& [id, quantity] : side.child(NO_ROOM)) addQuantity(*split.quarantine, id, quantity.whole());
  side.set("quarantine", split.quarantine);
  side.set("overflow", split.overflow);
  for (const char* older : {"bag", "stacks"}) side.set(older, {});  // older fields, whose items are in the bag now
}

// --- the index

int HostBridge::numberOf(const Value& species) const { return Party::hostSpeciesNumber(species, data["kivvet"]); }

// Starts from an empty record. The host's species keys become numbers, and its "owned" and
// "caught" marks both end up as caught. The national part comes from the side record.
void HostBridge::enterDex(Gen3Session& session, const Value& side) const {
  session.dex = Dex::record();
  auto marks = table();
  for (auto [there, here] : {std::pair("seen", "seen"), {"caught", "caught"}, {"owned", "caught"}})
    if (const Table* known = save->get("kivdex")[there].table())
      for (const auto& [species, mark] : *known)
        if (mark.truthy()) marks->child(here).set(numberOf(species), true);
  Dex::mergeFromHost(session.dex.get(), table({{"kivdex", marks}}));
  Dex::restoreNational(session.dex.get(), side);
}

// The national part is stored with either kind of write. Marks are only added to the host's index,
// never removed, and only for species in the host's own dataset.
void HostBridge::writeDex(const Gen3Session& session, Table& side, Write how) const {
  const Dex::Split split = Dex::splitForHost(session.dex.get());
  side.set("national_dex", split.national);
  const Table* known = data["kivvet"].table();
  if (how == Write::Aside || !known) return;
  Table& index = save->child("kivdex");
  const bool owned = index.get("owned").isTable();  // generation 1's name for "caught"
  for (const auto& [species, row] : *known)
    for (const char* set : {"seen", "caught"})
      if (split.host->get(set)[numberOf(species)].truthy()) index.child(owned && *set == 'c' ? "owned" : set).set(species, true);
}

}  // namespace gen3
