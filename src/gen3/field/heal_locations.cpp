/*
 * Resolves a heal location's number to a map, a cell and a healer, and copies the result into the
 * session. The first lookup loads the cartridge's table, whose rows win; only a profile with the
 * `healTable` "brakken" falls back on places derived from constants' names. Lookups return
 * pointers into the object's own maps, so another `install` invalidates those to table rows.
 */
#include "gen3/field/heal_locations.hpp"

#include "core/option_values.hpp"
#include "gen3/field/field.hpp"

namespace gen3 {

static std::optional<int> wholeNumberIn(const Value& value) {
  const auto read = core::readNumber(value);
  return read ? std::optional(Value(*read).whole()) : std::nullopt;
}

int HealLocations::install(const Value& pack) {
  rows_.clear();
  // Set even if the pack turns out to have no rows, so that the next lookup does not load the
  // cache's file over an installed pack.
  loaded_ = true;
  model_ = pack["model"].text();
  const Table* rows = pack["whiteout"].table();
  if (!rows) return 0;
  int count = 0;
  for (const auto& [key, row] : *rows) {
    // A row without an `id` goes by its key. Without a readable number or a map's name it is
    // skipped and not counted.
    const auto id = wholeNumberIn(row["id"].isNone() ? Value(key) : row["id"]);
    if (!id || row["map"].text().empty()) continue;
    rows_[*id] = {.map = std::string(row["map"].text()),
                  .x = wholeNumberIn(row["x"]).value_or(0),
                  .y = wholeNumberIn(row["y"]).value_or(0),
                  .healerLocalId = wholeNumberIn(row["healerLocalId"])};
    ++count;
  }
  return count;
}

void HealLocations::load() {
  Game& game = field_.game;
  if (const Ref<Table> pack = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/region_map/heal_locations.tdat")) install(pack);
}

std::string_view HealLocations::model() {
  if (!loaded_) load();
  return model_;
}

// Fallback without the cartridge's table: the cell in front of the healer. The map's name follows from the name of the cartridge's
// constant.
const HealLocation* HealLocations::builtIn(int id) {
  struct Row {
    int x = 7, y = 4, healer = 1;
  };
  static constexpr int FIRST = 1, LAST = 20, HOME = 1, FIRST_ISLAND = 14;
  // Only the places that differ from the defaults of `Row`: id 3 has healer 3 at (7, 4), while id
  // 2 gets healer 1 there.
  static constexpr std::pair<int, Row> OTHERS[] = {{HOME, {8, 5}}, {3, {7, 4, 3}}, {10, {13, 12, 2}}, {FIRST_ISLAND, {5, 4}}};
  if (id < FIRST || id > LAST) return nullptr;
  if (const auto known = builtIn_.find(id); known != builtIn_.end()) return &known->second;
  std::string_view place = field_.game.constantSet().name("heal_locations", id, "HEAL_LOCATION_");
  if (place.empty() && id != HOME) return nullptr;
  if (!place.empty()) place.remove_prefix(std::string_view("HEAL_LOCATION_").size());
  // Id 1 has a fixed map and so needs no constant. For the others, HEAL_LOCATION_X gives
  // BK_X_KIVVET_CENTER_1F, HEAL_LOCATION_X_1F gives BK_X_1F, and id 14 gives X_KIVVET_CENTER.
  std::string map = "BK_PLAYERS_HOUSE_1F";
  if (id == FIRST_ISLAND)
    map = std::string(place) + "_KIVVET_CENTER";
  else if (id != HOME)
    map = "BK_" + std::string(place) + (place.ends_with("_1F") ? "" : "_KIVVET_CENTER_1F");
  Row row;
  for (const auto& [other, own] : OTHERS)
    if (other == id) row = own;
  // A std::map never moves its entries, so pointers returned earlier survive this insertion.
  return &builtIn_.emplace(id, HealLocation{std::move(map), row.x, row.y, row.healer}).first->second;
}

const HealLocation* HealLocations::get(const Value& id) {
  if (!loaded_) load();
  const int number = wholeNumberIn(id).value_or(0);
  if (const auto row = rows_.find(number); row != rows_.end()) return &row->second;
  return field_.game.profile().healTable == "brakken" ? builtIn(number) : nullptr;
}

bool HealLocations::applyToSession(Gen3Session& session, const Value& id) {
  const HealLocation* row = get(id);
  if (!row) return false;
  session.healMap = row->map;
  session.healX = row->x;
  session.healY = row->y;
  session.healHealerLocalId = row->healerLocalId;
  return true;
}

// Acts only while the healing map is still the map on which a new game starts; a place set since
// then stays.
void HealLocations::normalizeSession(Gen3Session& session) {
  const auto start = field_.game.catalog.newGameStart();
  if (start && start->healMap && session.healMap == start->map) applyToSession(session, 1);
}

}  // namespace gen3
