/*
 * Keeps the furniture of a room in the save and shows it on the map. "owned" holds the ids the
 * player has, and "placed" holds one id for each kind. own and set change only the save, so the
 * room looks the same until apply runs with that map loaded.
 */
#include "gen2/scripts/decorations.hpp"

#include <algorithm>

namespace gen2 {

void Decorations::own(Table& save, std::string_view id) { save.child("decorations").child("owned").set(id, true); }

// Ids that have no row in the event tables are skipped, so an old save with an unknown id does no
// harm to the list.
std::vector<std::string> Decorations::owned(const Value& data, const Table& save, std::string_view kind) {
  std::vector<std::string> ids;
  const Table* all = save.get("decorations")["owned"].table();
  if (!all) return ids;
  for (const auto& [id, has] : *all) {
    const Value row = data["gen2EventTables"]["decorations"][id.text()];
    if (has.truthy() && row.isTable() && (kind.empty() || row["kind"] == kind)) ids.emplace_back(id.text());
  }
  // Sorted, so that the list does not depend on the order of the table.
  std::sort(ids.begin(), ids.end());
  return ids;
}

void Decorations::set(Table& save, std::string_view kind, std::string_view id) {
  save.child("decorations").child("placed").set(kind, id.empty() ? Value() : Value(id));
}

// Takes away what still stands there since it was last set up.
static void clear(World& world, const Value& row) {
  // The fallback slot 8 has to match the one in apply, or a doll would be set in one slot and
  // cleared in another.
  const int slot = row["slot"].whole(8);
  // Cleared only while the slot still shows this very doll, since another one may have taken it.
  if (row["sprite"].isText() && world.variableSprites->get(slot) == row["sprite"]) world.variableSprite(slot, "");
  const Table* blocks = row["blocks"].table();
  // A fresh copy of the map from the game data shows which blocks lie under the furniture. It is
  // loaded only for rows that have blocks.
  const auto bare =
      blocks ? core::MapGrid::load(world.game.data->get("gen2Maps"), world.game.data->get("gen2Tilesets"), world.map->id) : nullptr;
  for (size_t i = 1; bare && i <= blocks->length(); ++i) {
    const int x = blocks->get(double(i))[1].whole(), y = blocks->get(double(i))[2].whole();
    if (world.map->grid->blockAt(x, y) != bare->blockAt(x, y)) world.replaceBlock(x, y, bare->blockAt(x, y));
  }
}

// A row places either a doll, into the variable sprite that its kind names, or blocks {x, y, id}.
void Decorations::apply(World& world) {
  const Value data = world.game.data;
  const Table* placed = world.game.save->get("decorations")["placed"].table();
  if (!placed) return;
  // This loop has to finish before the next one. The other way round, clearing an old piece would
  // put bare blocks over a new piece on the same spot.
  for (const std::string& id : owned(data, *world.game.save, ""))
    if (const Value row = data["gen2EventTables"]["decorations"][id]; placed->get(row["kind"].text()) != id) clear(world, row);
  for (const auto& [kind, id] : *placed) {
    const Value row = data["gen2EventTables"]["decorations"][id.text()];
    if (row["sprite"].isText()) world.variableSprite(row["slot"].whole(8), row["sprite"].text());
    const Table* blocks = row["blocks"].table();
    for (size_t i = 1; blocks && i <= blocks->length(); ++i) {
      const Value block = blocks->get(double(i));
      world.replaceBlock(block[1].whole(), block[2].whole(), block[3].whole());
    }
  }
}

}  // namespace gen2
