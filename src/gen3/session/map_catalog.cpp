/*
 * Wraps the registry table and answers questions about maps from it. `load` also builds an index
 * from group and number to map id, which only `mapIdFor` uses; the other lookups read the registry
 * directly.
 */
#include "gen3/session/map_catalog.hpp"

namespace gen3 {

void MapCatalog::load(Ref<Table> registry) {
  registry_ = registry ? registry : table();
  bySlot_.clear();
  // Rows without both numbers are left out of the index. If two maps share a slot, the first one
  // visited stays, since `emplace` does not overwrite.
  for (const auto& [id, row] : maps())
    if (row["group"].isNumber() && row["num"].isNumber()) bySlot_.emplace(std::pair(row["group"].whole(), row["num"].whole()), id.text());
}

// None unless the registry names a map as text; the heal map stays absent if it is not text.
std::optional<MapCatalog::Start> MapCatalog::newGameStart() const {
  const Value start = registry_->get("newGameStart");
  if (!start["map"].isText()) return {};
  Start found{std::string(start["map"].text()), start["x"].whole(), start["y"].whole()};
  if (start["healMap"].isText()) found.healMap = start["healMap"].text();
  found.healX = start["healX"].whole();
  found.healY = start["healY"].whole();
  return found;
}

std::string MapCatalog::forConst(std::string_view constant) const { return std::string(registry_->get("aliases")[constant].text()); }

// Follows one alias only; the result is not looked up again.
std::string MapCatalog::resolve(std::string_view name) const {
  std::string alias = forConst(name);
  return alias.empty() ? std::string(name) : alias;
}

std::string MapCatalog::mapIdFor(int group, int num) const {
  auto at = bySlot_.find({group, num});
  return at == bySlot_.end() ? std::string() : at->second;
}

std::string MapCatalog::slotKeyFor(std::string_view id) const {
  const Value row = rowOf(id);
  if (!row["group"].isNumber() || !row["num"].isNumber()) return {};
  return std::to_string(row["group"].whole()) + "_" + std::to_string(row["num"].whole());
}

std::optional<int> MapCatalog::mapSection(std::string_view id) const {
  const Value section = rowOf(id)["regionMapSectionId"];
  return section.isNumber() ? std::optional(section.whole()) : std::nullopt;
}

}  // namespace gen3
