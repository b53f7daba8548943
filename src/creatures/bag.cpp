/*
 * Changes the item counts of a save and keeps the list of visible ids in step with them. Adding
 * and removing pick the count table and the order list by place, change the count, then call
 * order(), which rebuilds the list. Counts decide what is listed; the old list gives just the
 * sequence, and ids new to it go to the end.
 */
#include "creatures/bag.hpp"

#include <climits>

namespace creatures {

static constexpr int MOST_OF_ONE = 99, STORED_KINDS = 50;

namespace {
struct Lists {
  const char *items, *order;
};
struct Pocket {  // of generation 2; generation 1 has none
  std::string_view name;
  int kinds;
};
}  // namespace

static constexpr Lists LISTS[] = {{"inventory", "bagOrder"}, {"pcItems", "pcOrder"}};
static constexpr Pocket POCKETS[] = {{"BALL", 12}, {"KEY_ITEM", 25}, {"TM_HM", INT_MAX}};

static bool isBadge(std::string_view id) { return id.find("BADGE") != id.npos; }

// Scripts mark key items with a flag, too.
static int amount(const Value& count) { return std::max(count.isNumber() ? count.whole() : int(count.truthy()), 0); }

// Kinds are counted per pocket. In storage every item yields an empty pocket, so they all share
// the 50 kinds; a carried item whose pocket is not in POCKETS gets the dataset's bagSize, or 20.
static bool hasRoomForAnother(const Table& items, std::string_view id, const Value& data, Bag::Place place) {
  auto pocketOf = [&](std::string_view item) { return place == Bag::CARRIED ? data["items"][item]["pocket"] : Value(); };
  const Value pocket = pocketOf(id);
  int kinds = place == Bag::CARRIED ? data["constants"]["bagSize"].whole(20) : STORED_KINDS;
  for (const Pocket& known : POCKETS)
    if (pocket == known.name) kinds = known.kinds;
  int held = 0;
  for (const auto& [item, count] : items) held += amount(count) > 0 && !isBadge(item.text()) && pocketOf(item.text()) == pocket;
  return held < kinds;
}

bool Bag::add(Table& save, std::string_view id, int count, const Value& data, Place place) {
  if (id.empty() || count < 1) return false;
  Table& items = save.child(LISTS[place].items);
  int held = amount(items.get(id));
  // Subtracting from 99 avoids an overflow with a huge count: with 95 held, 4 more fit and 5 are
  // refused. Room matters just for a new kind, and badges skip both limits.
  if (!isBadge(id) && (count > MOST_OF_ONE - held || (held == 0 && !hasRoomForAnother(items, id, data, place)))) return false;
  items.set(id, double(held) + count);
  order(save, place);
  return true;
}

bool Bag::remove(Table& save, std::string_view id, int count, Place place) {
  Table& items = save.child(LISTS[place].items);
  int held = amount(items.get(id));
  if (count < 1 || held < count) return false;
  items.set(id, held == count ? Value() : Value(held - count));
  order(save, place);
  return true;
}

Ref<Table> Bag::order(Table& save, Place place) {
  const Table& items = save.child(LISTS[place].items);
  Table& order = save.child(LISTS[place].order);
  std::vector<Value> ids;
  auto take = [&](const Value& id) {
    if (amount(items.get(id)) > 0 && !isBadge(id.text()) && std::find(ids.begin(), ids.end(), id) == ids.end()) ids.push_back(id);
  };
  size_t length = order.length();
  for (size_t i = 1; i <= length; ++i) take(order.get(double(i)));
  for (const auto& [id, count] : items) take(id);
  for (size_t i = 0; i < ids.size(); ++i) order.set(double(i + 1), ids[i]);
  // The length was read before the writes, so a list that shrank from 5 ids to 3 has places 5 and
  // 4 cleared.
  for (size_t i = length; i > ids.size(); --i) order.set(double(i), {});
  return &order;
}

}  // namespace creatures
