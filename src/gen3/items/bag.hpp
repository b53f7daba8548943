// `Bag`: the player's items, in five pockets. A bag is an open record: `pockets`, each a list of slots {`id`, `qty`}, and `stacks`, the
// totals under every name that older screens and other generations use. Each call first repairs what mods and old saves left behind.
#pragma once

#include "gen3/items/items_data.hpp"

namespace gen3 {

struct Bag {
  static constexpr std::string_view POCKETS[] = {"ITEMS", "KEY_ITEMS", "KIV_BALLS", "TM_CASE", "BERRY_POUCH"};
  // In the battle pyramid the player's own bag stays outside: counts, adds and removals then act on the bag that is lent there, a single
  // list.
  static constexpr std::string_view PYRAMID = "PYRAMID";
  static constexpr int GAME3_MAX_QTY = 999, HOST_MAX_QTY = 99;

  static Ref<Table> make();
  static Ref<Table> migrate(const ItemsData& items, const Value& bag);  // any older shape; the same record
  static void clear(const ItemsData& items, Table& bag);

  static int get(const ItemsData& items, Table& bag, const Value& item);
  static bool has(const ItemsData& items, Table& bag, const Value& item, int count = 1) {
    return get(items, bag, item) >= std::max(1, count);
  }
  static bool canAdd(const ItemsData& items, Table& bag, const Value& item, int count = 1);
  struct Added {
    bool ok = false;
    int placed = 0;
    explicit operator bool() const { return ok; }
  };
  // `game`: where the flag of a case is set that comes with the item; null: the bag is not that of a running game.
  static Added add(const ItemsData& items, Table& bag, const Value& item, int count = 1, Game* game = nullptr);
  static bool remove(const ItemsData& items, Table& bag, const Value& item, int count = 1);
  static bool removeSlot(const ItemsData& items, Table& bag, std::string_view pocket, int slot, int count = 1);  // from 1
  static int set(const ItemsData& items, Table& bag, const Value& item, int count);
  static const std::vector<BagRow>& listPocket(const ItemsData& items, Table& bag, std::string_view pocket = "ITEMS");

  // --- inside another generation's game (bag_host.cpp)
  static std::string resolveHostId(const Value& item);  // empty: the other game has no such item
  static bool isHostSafe(const Value& item);            // may enter the other game's inventory
  // Answers the ids that are in the bag now, each true. An id that is missing on the way back was used up here, and must leave the other
  // game's inventory, too.
  static Ref<Table> mergeFromHost(const ItemsData& items, Table& bag, const Value& hostInventory);
  // Answers the items that found no room, with their number: they stay aside once more.
  static Ref<Table> restoreSidecar(const ItemsData& items, Table& bag, const Value& sidecar);
  struct Split {
    Ref<Table> host, quarantine, overflow;  // items that fit there; that must not go there; that are too many
  };
  static Split splitForHost(const ItemsData& items, Table& bag);
};

struct Coins {
  static constexpr int MAX_COINS = 9999;
  static int get(const Gen3Session& session) { return std::clamp(session.coins, 0, MAX_COINS); }
  static int set(Gen3Session& session, int amount) { return session.coins = std::clamp(amount, 0, MAX_COINS); }
  static bool add(Gen3Session& session, int amount);  // false: not one more fits
  static bool remove(Gen3Session& session, int amount);
};

}  // namespace gen3
