#include "gen3/items/items_data.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto ItemsData::load(DatasetCache& cache) -> Result<> { return {}; }
void ItemsData::installPack(const Value& pack) {}
auto ItemsData::info(const Value& item) const -> std::optional<ItemInfo> { return {}; }
auto ItemsData::pocketOf(const Value& item) const -> std::string_view { return {}; }
auto ItemsData::displayName(const Value& item) const -> std::string { return {}; }
auto ItemsData::description(const Value& item) const -> std::string { return {}; }
auto ItemsData::toNumericId(const Value& item) const -> std::optional<int> { return {}; }
auto ItemsData::bagKey(const Value& item) const -> std::string { return {}; }
auto ItemsData::tmNumber(const Value& item) const -> std::optional<int> { return {}; }
auto ItemsData::medicineKind(const Value& item) const -> std::string { return {}; }
auto ItemsData::fieldUseKind(const Value& item) const -> std::string { return {}; }

}  // namespace gen3
