// `Items`: the box's item locker. Items are stored by name, so that a potion fits every game of its family: generations 1 and 2 are one
// family, generation 3 the other. TMs and HMs are kept apart for generations 1 and 2, and key items cannot be stored. Arguments are never
// changed.
#pragma once

#include "box/catalog.hpp"
#include "box/store.hpp"

namespace gen3 {
class ItemsData;
}

namespace box {

struct Items {
  static constexpr int MAX = 999;

  static std::string_view family(int generation) { return generation == 3 ? "gen3" : "gen12"; }
  static std::string key(int generation, const Value& row, const Value& id);
  static bool isMail(const Value& row, const Value& id);
  static gen3::ItemsData rulesOf(const CatalogData& data);  // the rules for bags of generation 3, whichever game runs
  static bool depositable(const CatalogData& data, const Value& id);

  struct BagRow {
    Value id;
    int count = 0;
    std::string name;
  };
  static std::vector<BagRow> bag(const CatalogData& data, const Value& save);  // the storable items of a bag, by name
  struct LockerRow {
    std::string key, name;
    int count = 0;
  };
  static std::vector<LockerRow> locker(const Table& state, std::string_view family);
  static std::vector<LockerRow> balls(const Table& state);
  static Value find(const CatalogData& data, std::string_view key);  // that edition's item for a locker key; none: it has no such item

  struct Moved {
    Store::State state;
    Ref<Table> save;
  };
  static Result<Moved> deposit(const Table& state, const Value& save, const CatalogData& data, const Value& id, int count);
  static Result<Moved> withdraw(const Table& state, const Value& save, const CatalogData& data, std::string_view key, int count);

  // --- items of creatures in the warehouse
  static Result<Store::State> give(const Table& state, Catalog& catalog, BoxRef ref, std::string_view key);
  static Result<Store::State> takeHeld(const Table& state, Catalog& catalog, BoxRef ref);
  static Result<Store::State> swapBall(const Table& state, Catalog& catalog, BoxRef ref, std::string_view key);
};

}  // namespace box
