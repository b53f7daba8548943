// `Bag`: the player's things, in five pockets. A bag is an open record: `pockets`, each a list of slots, and a mirror for other
// generations.
#pragma once

#include "gen3/items/items_data.hpp"

namespace gen3 {

struct Bag {
  static constexpr std::string_view POCKETS[] = {"ITEMS", "KEY_ITEMS", "KIV_BALLS", "TM_CASE", "BERRY_POUCH"};

  static Ref<Table> make();
  static Ref<Table> migrate(const Value& bag);  // any older shape; the same record
  static void clear(Table& bag);

  static int get(const ItemsData& items, const Table& bag, const Value& item);
  static bool has(const ItemsData& items, const Table& bag, const Value& item, int count = 1) {
    return get(items, bag, item) >= std::max(1, count);
  }
  static bool canAdd(const ItemsData& items, const Table& bag, const Value& item, int count = 1);
  struct Added {
    bool ok = false;
    int placed = 0;
    explicit operator bool() const { return ok; }
  };
  // `session`: whose flags hear of a case that the item brings along; null: a bag that nobody carries.
  static Added add(const ItemsData& items, Table& bag, const Value& item, int count = 1, Game* game = nullptr);
  static bool remove(const ItemsData& items, Table& bag, const Value& item, int count = 1);
  static bool removeSlot(const ItemsData& items, Table& bag, std::string_view pocket, int slot, int count = 1);  // from 1
  static int set(const ItemsData& items, Table& bag, const Value& item, int count);
  struct Row {
    int id = 0, qty = 0;
    std::string name;
  };
  static const std::vector<Row>& listPocket(const ItemsData& items, const Table& bag, std::string_view pocket = "ITEMS");
};

struct Coins {
  static constexpr int MAX = 9999;
  static int get(const Gen3Session& session);
  static int set(Gen3Session& session, int amount);
  static bool add(Gen3Session& session, int amount);  // false: not one more fits
  static bool remove(Gen3Session& session, int amount);
};

}  // namespace gen3
