#include "gen3/items/bag.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Bag::make() -> Ref<Table> { return {}; }
auto Bag::migrate(const Value& bag) -> Ref<Table> { return {}; }
void Bag::clear(Table& bag) {}
auto Bag::get(const ItemsData& items, const Table& bag, const Value& item) -> int { return {}; }
auto Bag::canAdd(const ItemsData& items, const Table& bag, const Value& item, int count) -> bool { return {}; }
auto Bag::add(const ItemsData& items, Table& bag, const Value& item, int count, Game* game) -> Added { return {}; }
auto Bag::remove(const ItemsData& items, Table& bag, const Value& item, int count) -> bool { return {}; }
auto Bag::removeSlot(const ItemsData& items, Table& bag, std::string_view pocket, int slot, int count) -> bool { return {}; }
auto Bag::set(const ItemsData& items, Table& bag, const Value& item, int count) -> int { return {}; }
auto Bag::listPocket(const ItemsData& items, const Table& bag, std::string_view pocket) -> const std::vector<Row>& {
  static const std::vector<Row> NONE;
  return NONE;
}
auto Coins::get(const Gen3Session& session) -> int { return {}; }
auto Coins::set(Gen3Session& session, int amount) -> int { return {}; }
auto Coins::add(Gen3Session& session, int amount) -> bool { return {}; }
auto Coins::remove(Gen3Session& session, int amount) -> bool { return {}; }

}  // namespace gen3
