// The bag inside another generation's game: which items its inventory may take, and which are kept aside until the way back.
#include "gen3/items/bag.hpp"

namespace gen3 {
namespace {

struct Counterpart {
  int item;
  std::string_view host;
};
// Numbers are looked up in the left column and names in the right, and the first match counts, so
// a repeated number would hide the later row.
constexpr Counterpart KESTMAR_TO_HOST[] = {
    {1, "MASTER_BALL"},   {2, "ULTRA_BALL"},    {3, "GREAT_BALL"},   {4, "KIV_BALL"},     {13, "POTION"},       {14, "ANTIDOTE"},
    {15, "BURN_HEAL"},    {16, "ICE_HEAL"},     {17, "AWAKENING"},   {18, "PARLYZ_HEAL"}, {19, "FULL_RESTORE"}, {20, "MAX_POTION"},
    {21, "HYPER_POTION"}, {22, "SUPER_POTION"}, {23, "FULL_HEAL"},   {24, "REVIVE"},      {25, "MAX_REVIVE"},   {26, "FRESH_WATER"},
    {27, "SODA_POP"},     {28, "LEMONADE"},     {75, "X_ATTACK"},    {76, "X_DEFEND"},    {77, "X_SPEED"},      {78, "X_ACCURACY"},
    {79, "X_SPECIAL"},    {80, "KIV_DOLL"},     {83, "SUPER_REPEL"}, {84, "MAX_REPEL"},   {85, "ESCAPE_ROPE"},  {86, "REPEL"},
    {110, "NUGGET"},      {261, "ITEMFINDER"},  {280, "METEORITE"},  {360, "BICYCLE"},    {361, "TOWN_MAP"},    {367, "TRI_PASS"},
    {368, "RAINBOW_PASS"}};
constexpr std::string_view QUARANTINED = "METEORITE";  // the other game knows the name, but has no such item in its bag

// Sums under one key, since several slots can hold the same item. Zero or less creates no entry.
void addCount(Table& into, std::string_view key, int n) {
  if (n > 0) into.set(key, into.get(key).whole() + n);
}

}  // namespace

// A text id comes back as it is, even if the table lacks it, so only isHostSafe tells whether the
// name may cross over.
std::string Bag::resolveHostId(const Value& item) {
  const auto number = ItemsData::asNumber(item);
  if (!number) return std::string(item.text());
  const auto row = std::ranges::find(KESTMAR_TO_HOST, int(*number), &Counterpart::item);
  return row == std::end(KESTMAR_TO_HOST) ? std::string() : std::string(row->host);
}

bool Bag::isHostSafe(const Value& item) {
  const std::string host = resolveHostId(item);
  return host != QUARANTINED && std::ranges::find(KESTMAR_TO_HOST, host, &Counterpart::host) != std::end(KESTMAR_TO_HOST);
}

Ref<Table> Bag::mergeFromHost(const ItemsData& items, Table& bag, const Value& hostInventory) {
  Ref<Table> taken = table();
  const Table* inventory = hostInventory.table();
  if (!inventory) return taken;
  for (const auto& [id, qty] : *inventory) {
    const int n = int(ItemsData::asNumber(qty).value_or(0));
    // Badges are passed over, as are keys that are not text and amounts that are not positive.
    if (!id.isText() || id.text().find("BADGE") != std::string_view::npos || n <= 0) continue;
    const auto number = items.toNumericId(id);
    // An id without a number is added only if the table lists its name. Refused items stay out of
    // the answer.
    if ((number || isHostSafe(id)) && add(items, bag, number ? Value(*number) : id, n)) taken->set(id, true);
  }
  return taken;
}

Ref<Table> Bag::restoreSidecar(const ItemsData& items, Table& bag, const Value& sidecar) {
  Ref<Table> left = table();
  // Each part is tried in this order. If 10 are stored and add places 4, the other 6 go into the
  // answer.
  for (const char* part : {"quarantine", "overflow", "bag", "stacks"})
    if (const Table* things = sidecar[part].table())
      for (const auto& [item, qty] : *things)
        if (const int n = int(ItemsData::asNumber(qty).value_or(0)); n > 0)
          addCount(*left, toText(item), n - add(items, bag, item, n).placed);
  return left;
}

Bag::Split Bag::splitForHost(const ItemsData& items, Table& bag) {
  Split split{table(), table(), table()};
  for (std::string_view pocket : POCKETS)
    for (const BagRow& row : listPocket(items, bag, pocket)) {
      const int qty = std::clamp(row.qty, 0, GAME3_MAX_QTY);
      const auto number = items.toNumericId(row.id);
      std::string host = number ? resolveHostId(*number) : std::string();
      // A named item without a counterpart keeps its own name, and isHostSafe then sends it to
      // quarantine.
      if (host.empty() && row.id.isText() && !ItemsData::asNumber(row.id)) host = row.id.text();
      if (host.empty()) {
        // The table has no row for 45, so a slot with that number is set aside as KESTMAR_45.
        addCount(*split.quarantine, number ? "KESTMAR_" + std::to_string(*number) : toText(row.id), qty);
      } else if (!isHostSafe(host)) {
        addCount(*split.quarantine, host, qty);
      } else {
        // The limit holds for the sum of all slots. Slots of 60 and 50 give 60 first, then room
        // for 39, and 11 go to overflow.
        const int room = HOST_MAX_QTY - split.host->get(std::string_view(host)).whole();
        addCount(*split.host, host, std::min(qty, room));
        addCount(*split.overflow, host, qty - std::min(qty, room));
      }
    }
  return split;
}

}  // namespace gen3
