/*
 * Keeps the bag as tables: `pockets` holds the slots, and `stacks` holds totals per item derived
 * from them. `add` and `remove` find the item's home, copy the pocket into `Slots`, alter the
 * copy, write it back as a new list and rebuild `stacks`. `cleanUp` runs ahead of this and repairs
 * bags of another shape, so even reads can change the bag. In the pyramid a lent bag takes the
 * place of the session's own. Coins are a plain number in the session.
 */
#include "gen3/items/bag.hpp"

#include "gen3/session/battle_facilities.hpp"

namespace gen3 {
namespace {

using Pocket = Profile::Bag::Pocket;

struct Slot {
  Value id;
  int qty = 0;
};
using Slots = std::vector<Slot>;

int countOr(const Value& value, int otherwise) {
  const auto number = ItemsData::asNumber(value);
  return number ? int(std::floor(std::clamp(*number, -1e6, 1e6))) : otherwise;
}

// True where the pocket has its own limit per slot and `fillSlots` does the counting; otherwise an
// item has one slot, up to GAME3_MAX_QTY.
bool capped(const Pocket& pocket) { return pocket.slotMax < Bag::GAME3_MAX_QTY || pocket.splitSlots; }

// Numbers decide if both ids have one, so a name and a number can mean the same item; otherwise
// the bag keys are compared. Two missing ids are not equal.
bool same(const ItemsData& items, const Value& a, const Value& b) {
  if (a.isNone() || b.isNone()) return false;
  const auto left = items.toNumericId(a), right = items.toNumericId(b);
  return left && right ? *left == *right : items.bagKey(a) == items.bagKey(b);
}
int numberOf(const ItemsData& items, const Slot& slot) { return items.toNumericId(slot.id).value_or(0); }

Table& pocketsOf(Table& bag) { return bag.child("pockets"); }

// Gives a copy: changes reach the bag only through `write`. Entries without an id or with a count
// of 0 or less are left out.
Slots readSlots(const Value& list) {
  Slots slots;
  if (const Table* table = list.table())
    for (const auto& [place, entry] : *table)
      if (place.isNumber() && !entry["id"].isNone())
        if (const int qty = countOr(entry["qty"], 0); qty > 0) slots.push_back({entry["id"], qty});
  return slots;
}

void write(Table& bag, std::string_view pocket, const Slots& slots) {
  Ref<Table> list = base::list();
  for (const Slot& slot : slots) list->append(table({{"id", slot.id}, {"qty", slot.qty}}));
  pocketsOf(bag).set(pocket, list);
}

// The bag lent to the player in the pyramid while he is there; null: `bag` itself counts.
Table* pyramidBagFor(const ItemsData& items, const Table& bag) {
  // Only the session's own bag is swapped, judged by its address; a fresh bag, as in `migrate`, is
  // filled directly. The lent bag and its list are created on first use, so even a read can add
  // them to the session.
  const Game* game = items.running;
  if (!game || !game->session || game->session->bag.get() != &bag || battleFacility(*game) != "pyramid") return nullptr;
  Ref<Table>& frontier = game->session->frontier;
  if (!frontier) frontier = table();
  Table& lent = frontier->child("pyramidBag");
  if (!pocketsOf(lent).get(Bag::PYRAMID).isTable()) write(lent, Bag::PYRAMID, {});
  return &lent;
}

// What a pocket is sorted by; the same for all where the player decides.
std::pair<bool, int> sortKeyOf(const ItemsData& items, const Pocket& pocket, const Slot& slot) {
  if (!pocket.sortHmsFirst && !pocket.sortById) return {};
  // False sorts before true, so HMs come first and numbers decide within each group: an HM with
  // number 8 gives (false, 8) and precedes another item's (true, 3).
  return {pocket.sortHmsFirst && !items.isHm(slot.id), numberOf(items, slot)};
}

// The exchange order is the handheld's: it decides where equal items end up.
void sort(const ItemsData& items, const Pocket& pocket, Slots& slots) {
  if (pocket.sortHmsFirst) {
    std::ranges::stable_sort(slots, {}, [&](const Slot& slot) { return sortKeyOf(items, pocket, slot); });
  } else if (pocket.sortById) {
    // Not stable: with the numbers 3a, 3b, 1 the swap of 3a and 1 gives 1, 3b, 3a. A library sort
    // could leave equal items in another order.
    for (size_t i = 0; i + 1 < slots.size(); ++i)
      for (size_t j = i + 1; j < slots.size(); ++j)
        if (numberOf(items, slots[i]) > numberOf(items, slots[j])) std::swap(slots[i], slots[j]);
  }
}

bool hasContainer(const ItemsData& items, const Slots& keyItems, const Pocket& pocket) {
  return std::ranges::any_of(keyItems, [&](const Slot& slot) { return same(items, slot.id, pocket.container); });
}

// The case that holds a pocket comes with its first item.
bool grantContainer(const ItemsData& items, Table& bag, const Pocket& pocket) {
  // Returns false only if a case is needed, is absent and the key items are full. It writes
  // KEY_ITEMS but does not renew `stacks`.
  if (!pocket.container) return true;
  Slots keyItems = readSlots(pocketsOf(bag).get("KEY_ITEMS"));
  if (hasContainer(items, keyItems, pocket)) return true;
  if (int(keyItems.size()) >= items.pocket("KEY_ITEMS")->capacity) return false;
  keyItems.push_back({pocket.container, 1});
  write(bag, "KEY_ITEMS", keyItems);
  return true;
}

void rebuildStacks(const ItemsData& items, Table& bag) {
  auto stacks = table();
  for (std::string_view pocket : Bag::POCKETS)
    for (const Slot& slot : readSlots(pocketsOf(bag).get(pocket))) {
      const std::string key = items.bagKey(slot.id);
      // An item may fill several slots, so the total grows from slot to slot: 99 and 5 store 99,
      // then 104. The same total is stored again under the host id, if there is one.
      const int total = stacks->get(std::string_view(key)).whole() + slot.qty;
      stacks->set(std::string_view(key), total);
      if (const auto number = items.toNumericId(slot.id))
        if (const std::string host = Bag::resolveHostId(*number); !host.empty()) stacks->set(std::string_view(host), total);
    }
  bag.set("stacks", stacks);
}

// Whether every slot is in order: the usual case, found out without writing anything.
bool isTidy(const ItemsData& items, const Table& pockets) {
  for (std::string_view name : Bag::POCKETS) {
    const Table* list = pockets.get(name).table();
    if (!list || !list->plainList()) return false;
    const Pocket* sorted = name == "TM_CASE" || name == "BERRY_POUCH" ? items.pocket(name) : nullptr;
    std::pair last(false, 0);
    for (const auto& [place, slot] : *list) {
      const Value id = slot["id"];
      const bool named = id.isText() && !items.toNumericId(id);  // an item of a mod
      if ((!id.isNumber() && !named) || id == 0 || !slot["qty"].isNumber() || slot["qty"].whole() <= 0 || items.pocketOf(id) != name)
        return false;
      const std::pair key = sorted ? sortKeyOf(items, *sorted, {id}) : std::pair(false, 0);
      if (key < last) return false;
      last = key;
    }
  }
  return true;
}

void cleanUp(const ItemsData& items, Table& bag) {
  // `migrate` fills this same table, so its result is not needed. It adds to a fresh bag that
  // already has `pockets`, so the two do not call each other endlessly.
  if (!bag.get("pockets").isTable()) {
    (void)Bag::migrate(items, Ref<Table>(&bag));
    return;
  }
  Table& pockets = pocketsOf(bag);
  if (!items.items()) {  // without the pack no item has a known pocket: everything stays where it is
    for (std::string_view name : Bag::POCKETS) pockets.child(name);
  } else if (!isTidy(items, pockets)) {
    struct Misplaced {
      Slot slot;
      std::string_view pocket;
    };
    // Strays are set aside until each pocket has been rewritten with its own items, so they can
    // join a stack that is already there. A stray without a count is taken as 1, while an item in
    // its right place without one is dropped. An item whose pocket is unknown is not moved.
    std::vector<Misplaced> misplaced;
    for (std::string_view name : Bag::POCKETS) {
      Slots stay;
      if (const Table* list = pockets.get(name).table())
        for (const auto& [place, entry] : *list) {
          const Value id = entry["id"];
          if (!place.isNumber() || id.isNone() || items.toNumericId(id) == 0) continue;
          const std::string_view own = items.pocketOf(id);
          if (own != name && items.pocket(own))
            misplaced.push_back({{id, countOr(entry["qty"], 1)}, own});
          else if (const int qty = countOr(entry["qty"], 0); qty > 0)
            stay.push_back({id, qty});
        }
      write(bag, name, stay);
    }
    for (const Misplaced& lost : misplaced) {
      Slots slots = readSlots(pockets.get(lost.pocket));
      const int qty = std::clamp(lost.slot.qty, 0, Bag::GAME3_MAX_QTY);
      const auto own = std::ranges::find_if(slots, [&](const Slot& slot) { return same(items, slot.id, lost.slot.id); });
      if (own != slots.end())
        own->qty = std::min(own->qty + qty, Bag::GAME3_MAX_QTY);
      else if (qty > 0 && int(slots.size()) < items.pocket(lost.pocket)->capacity)
        slots.push_back({lost.slot.id, qty});
      write(bag, lost.pocket, slots);
    }
    for (std::string_view name : {"TM_CASE", "BERRY_POUCH"}) {
      Slots slots = readSlots(pockets.get(name));
      if (slots.empty()) continue;
      sort(items, *items.pocket(name), slots);
      write(bag, name, slots);
    }
  }
  // Runs for tidy bags as well, so a filled case pocket gets its case back if there is room. The
  // branches above must have left a list under both names, as the pointer is not checked.
  for (std::string_view name : {"TM_CASE", "BERRY_POUCH"})
    if (pockets.get(name).table()->length()) grantContainer(items, bag, *items.pocket(name));
  if (!bag.get("stacks").isTable()) bag.set("stacks", table());
}

// --- what fits, and where it goes

// Adds slot by slot, as the handheld does; false: not all of it fits, and the slots must be thrown away.
bool fillSlots(const ItemsData& items, const Pocket& pocket, Slots& slots, const Value& item, int left) {
  // Example with a slotMax of 99 and split slots: 95 are held and 10 come, so 4 fill the slot and
  // 6 open a new one. Without split slots the same request fails.
  for (Slot& slot : slots) {
    if (!same(items, slot.id, item)) continue;
    if (slot.qty + left <= pocket.slotMax) {
      slot.qty += left;
      return true;
    }
    if (!pocket.splitSlots) return false;
    // A slot may already hold more than slotMax; the two max calls keep it as it is and stop
    // `left` from growing.
    left -= std::max(0, pocket.slotMax - slot.qty);
    slot.qty = std::max(slot.qty, pocket.slotMax);
  }
  while (left > 0) {
    if (int(slots.size()) >= pocket.capacity || (left > pocket.slotMax && !pocket.splitSlots)) return false;
    slots.push_back({item, std::min(left, pocket.slotMax)});
    left -= slots.back().qty;
  }
  return true;
}

const Pocket* pocketFor(const ItemsData& items, const Value& item) {
  return item.isNone() || items.toNumericId(item) == 0 ? nullptr : items.pocket(items.pocketOf(item));
}

// Where an item belongs.
struct Home {
  Table& bag;
  const Pocket* pocket;  // null: nowhere
};
Home homeOf(const ItemsData& items, Table& bag, const Value& item) {
  static constexpr Pocket LENT{.name = Bag::PYRAMID, .capacity = 10, .slotMax = 99, .splitSlots = true};
  // In the pyramid the lent pocket takes any item with an id other than 0, up to 10 slots of 99.
  // Otherwise the bag is tidied first, so callers read slots only after this call.
  if (Table* lent = pyramidBagFor(items, bag)) return {*lent, item.isNone() || items.toNumericId(item) == 0 ? nullptr : &LENT};
  cleanUp(items, bag);
  return {bag, pocketFor(items, item)};
}

Value storedId(const ItemsData& items, const Value& item) {
  const auto number = items.toNumericId(item);
  return number ? Value(*number) : item;
}

int total(const ItemsData& items, const Slots& slots, const Value& item) {
  int sum = 0;
  for (const Slot& slot : slots)
    if (same(items, slot.id, item)) sum += slot.qty;
  return sum;
}

}  // namespace

// --- a whole bag

Ref<Table> Bag::make() {
  auto pockets = table();
  for (std::string_view pocket : POCKETS) pockets->set(pocket, list());
  return table({{"pockets", pockets}, {"stacks", table()}});
}

void Bag::clear(const ItemsData&, Table& bag) {
  bag.set("pockets", make()->get("pockets"));
  bag.set("stacks", table());
}

Ref<Table> Bag::migrate(const ItemsData& items, const Value& value) {
  Ref<Table> bag(value.table());
  if (!bag) return make();
  if (bag->get("pockets").isTable()) {
    cleanUp(items, *bag);
    rebuildStacks(items, *bag);
    return bag;
  }
  const Ref<Table> fresh = make();
  // Goes through `add`, so limits, order and cases apply as for any other gain; what does not fit
  // is left out.
  auto addToPocket = [&](const Value& item, int qty) {
    if (qty > 0) add(items, *fresh, item, qty);
  };
  // An item listed under its own key and an alias counts once: the alias is skipped if the own key
  // exists, so 5 and 5 give 5, not 10.
  if (const Table* stacks = bag->get("stacks").table())  // which may hold an item under two names
    for (const auto& [item, qty] : *stacks)
      if (const std::string own = items.bagKey(item); item == own || !stacks->has(own)) addToPocket(item, countOr(qty, 0));
  for (const char* field : {"items", "keyItems", "kivballs", "berries", "tmsHms"}) {
    const Table* old = bag->get(field).table();
    if (!old) continue;
    // A plain list names one item per entry; otherwise the key is the item and the entry its
    // count. Records may give id and count by name or at places 1 and 2, and a missing count means
    // 1.
    const bool rows = old->plainList();
    for (const auto& [key, entry] : *old) {
      if (!entry.isTable()) {
        if (rows)
          addToPocket(entry, 1);
        else
          addToPocket(key, countOr(entry, 0));
        continue;
      }
      auto first = [&entry = entry](std::initializer_list<const char*> names, int place) {
        for (const char* name : names)
          if (Value found = entry[name]; !found.isNone()) return found;
        return entry[place];
      };
      addToPocket(first({"id", "itemId"}, 1), countOr(first({"qty", "quantity"}, 2), 1));
    }
  }
  bag->set("pockets", fresh->get("pockets"));
  bag->set("stacks", fresh->get("stacks"));
  return bag;
}

// --- one item

int Bag::get(const ItemsData& items, Table& bag, const Value& item) {
  if (item.isNone()) return 0;
  if (Table* lent = pyramidBagFor(items, bag)) return total(items, readSlots(pocketsOf(*lent).get(PYRAMID)), item);
  cleanUp(items, bag);
  if (const Pocket* pocket = items.pocket(items.pocketOf(item))) {
    const Slots slots = readSlots(pocketsOf(bag).get(pocket->name));
    if (capped(*pocket)) {
      if (const int held = total(items, slots, item)) return held;
    } else if (auto slot = std::ranges::find_if(slots, [&](const Slot& s) { return same(items, s.id, item); }); slot != slots.end()) {
      return slot->qty;
    }
  }
  // Reached if the pockets do not show the item. `stacks` may still know it, for instance while no
  // item data tells its pocket.
  const Value stacks = bag.get("stacks");
  const Value held = stacks[items.bagKey(item)];
  return std::max(0, held.isNone() ? stacks[toText(item)].whole() : held.whole());
}

bool Bag::canAdd(const ItemsData& items, Table& carried, const Value& item, int n) {
  const auto [bag, pocket] = homeOf(items, carried, item);
  if (!pocket) return false;
  n = std::max(1, n);
  Slots slots = readSlots(pocketsOf(bag).get(pocket->name));
  if (capped(*pocket)) return fillSlots(items, *pocket, slots, item, n);
  const auto own = std::ranges::find_if(slots, [&](const Slot& slot) { return same(items, slot.id, item); });
  if (own != slots.end()) return own->qty + n <= GAME3_MAX_QTY;
  if (int(slots.size()) >= pocket->capacity) return false;
  // A first item needs its case as well: either it is there, or the key items have a free slot for
  // it.
  const Slots keyItems = readSlots(pocketsOf(bag).get("KEY_ITEMS"));
  return !pocket->container || hasContainer(items, keyItems, *pocket) || int(keyItems.size()) < items.pocket("KEY_ITEMS")->capacity;
}

// The flag is set both when something enters the pocket and when the case itself is added. Flags
// unknown to the edition are skipped.
static void noteContainerFlags(const ItemsData& items, Game& game, const Pocket& pocket, const Value& item) {
  for (const Pocket& other : items.model().pockets)
    if (!other.containerFlag.empty() && (other.name == pocket.name || items.toNumericId(item) == other.container) && game.session)
      if (const auto flag = game.constantSet().flag(other.containerFlag)) game.flags.setFlag(game.session->store, int(*flag), true);
}

Bag::Added Bag::add(const ItemsData& items, Table& carried, const Value& given, int n, Game* game) {
  const auto [bag, pocket] = homeOf(items, carried, given);
  const Value item = storedId(items, given);
  // Order matters: `canAdd` would test 0 as 1, and `grantContainer` comes last since it writes.
  // `canAdd` gets `carried` because it looks up the home itself.
  if (n <= 0 || !pocket || !canAdd(items, carried, item, n) || !grantContainer(items, bag, *pocket)) return {};
  if (game) noteContainerFlags(items, *game, *pocket, item);
  Slots slots = readSlots(pocketsOf(bag).get(pocket->name));
  Added added{true, n};
  if (capped(*pocket)) {
    fillSlots(items, *pocket, slots, item, n);
    sort(items, *pocket, slots);
  } else if (auto own = std::ranges::find_if(slots, [&](const Slot& slot) { return same(items, slot.id, item); }); own != slots.end()) {
    own->qty += n;
  } else {
    // Only a new slot can be asked for more than GAME3_MAX_QTY here: it is cut to that, `placed`
    // tells the real number and the first value is false.
    added = {n <= GAME3_MAX_QTY, std::min(n, GAME3_MAX_QTY)};
    slots.push_back({item, added.placed});
    sort(items, *pocket, slots);
  }
  write(bag, pocket->name, slots);
  rebuildStacks(items, bag);
  return added;
}

bool Bag::remove(const ItemsData& items, Table& carried, const Value& given, int n) {
  const auto [bag, pocket] = homeOf(items, carried, given);
  if (!pocket) return false;
  const Value item = storedId(items, given);
  n = std::max(1, n);
  Slots slots = readSlots(pocketsOf(bag).get(pocket->name));
  const auto first = std::ranges::find_if(slots, [&](const Slot& slot) { return same(items, slot.id, item); });
  // The whole amount is checked first, so the loop below never ends with only part of it taken.
  // From slots of 99 and 6, taking 100 empties the first and leaves 5 in the second.
  if (first == slots.end() || (capped(*pocket) ? total(items, slots, item) : first->qty) < n) return false;
  for (Slot& slot : slots) {
    if (!same(items, slot.id, item)) continue;
    const int taken = std::min(n, slot.qty);
    slot.qty -= taken;
    n -= taken;
  }
  std::erase_if(slots, [](const Slot& slot) { return slot.qty <= 0; });
  if (!capped(*pocket)) sort(items, *pocket, slots);
  write(bag, pocket->name, slots);
  // Without this, `get` would fall back on `stacks` and still find an item that is gone.
  rebuildStacks(items, bag);
  return true;
}

bool Bag::removeSlot(const ItemsData& items, Table& bag, std::string_view name, int place, int n) {
  // Tidying may move slots, so `place` counts from 1 in the tidied order, the one `listPocket`
  // shows.
  cleanUp(items, bag);
  const Pocket* pocket = items.pocket(name);
  if (!pocket) return false;
  n = std::max(1, n);
  Slots slots = readSlots(pocketsOf(bag).get(name));
  if (place < 1 || place > int(slots.size()) || slots[size_t(place - 1)].qty < n) return false;
  if (!(slots[size_t(place - 1)].qty -= n)) slots.erase(slots.begin() + (place - 1));
  sort(items, *pocket, slots);
  write(bag, name, slots);
  rebuildStacks(items, bag);
  return true;
}

int Bag::set(const ItemsData& items, Table& bag, const Value& item, int n) {
  const int target = std::clamp(n, 0, GAME3_MAX_QTY), held = get(items, bag, item);
  if (held > target) remove(items, bag, item, held - target);
  if (held < target) add(items, bag, item, target - held);
  // `add` can refuse for lack of room, so the count is read again instead of returning the target.
  return target ? get(items, bag, item) : 0;
}

const std::vector<BagRow>& Bag::listPocket(const ItemsData& items, Table& carried, std::string_view name) {
  static const std::vector<BagRow> NONE;
  Table* lent = name == PYRAMID ? pyramidBagFor(items, carried) : nullptr;
  if (!lent && std::ranges::find(POCKETS, name) == std::end(POCKETS)) return NONE;
  Table& bag = lent ? *lent : carried;
  const Table* list = bag.get("pockets")[name].table();
  auto shown = items.shown.find(name);
  if (shown == items.shown.end()) shown = items.shown.emplace(name, ItemsData::ShownPocket()).first;
  ItemsData::ShownPocket& last = shown->second;
  // The rows are reused while the item data, ids and counts are the same; this is tested before
  // any tidying and so costs no writes. The returned reference points into this store, so its
  // content changes with the next rebuild of the same pocket.
  auto unchanged = [&] {
    if (!list || !items.items() || last.items != items.items().get() || list->size() != last.slots.size()) return false;
    size_t at = 0;
    for (const auto& [place, slot] : *list) {
      const auto& [id, qty] = last.slots[at++];
      if (!(slot["id"] == id) || !(slot["qty"] == qty)) return false;
    }
    return true;
  };
  if (unchanged()) return last.rows;
  if (!lent) cleanUp(items, bag);
  last = {.items = items.items().get(), .slots = {}, .rows = {}};
  for (const auto& [place, slot] : *pocketsOf(bag).get(name).table()) {
    last.slots.emplace_back(slot["id"], slot["qty"]);
    last.rows.push_back(
        {slot["id"], slot["qty"].whole(), items.displayName(slot["id"]), items.description(slot["id"]), items.info(slot["id"])});
  }
  return last.rows;
}

// --- coins

bool Coins::add(Gen3Session& session, int amount) {
  const int held = get(session);
  if (held >= MAX_COINS) return false;
  // A negative amount counts as 0. A sum below `held` means that the 16 bits ran over: 100 + 65500
  // gives 64, so the result becomes MAX_COINS. A partial gain also returns true; only a full purse
  // is refused.
  const int sum = (held + (std::max(0, amount) & 0xFFFF)) & 0xFFFF;  // 16 bits, as the handheld counts
  session.coins = sum < held ? MAX_COINS : std::min(sum, MAX_COINS);
  return true;
}

bool Coins::remove(Gen3Session& session, int amount) {
  const int held = get(session);
  // All or nothing; a negative amount counts as 0, so it cannot add coins.
  if (held < std::max(0, amount)) return false;
  session.coins = held - std::max(0, amount);
  return true;
}

}  // namespace gen3
