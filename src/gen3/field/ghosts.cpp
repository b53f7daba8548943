/*
 * Keeps a pool of people for each map placed around the player and exchanges pools with `objects`
 * when an edge is crossed. `sync` creates and drops pools to match the world, `update` moves those
 * near the view, and `forDraw` and `blocksOn` read them. At an edge, `capture` has to run while
 * `objects` still holds the old map; `adopt` then takes the new map's pool out of `pools_`.
 * `changed_` makes the next `sync` compare pools and world again.
 */
#include "gen3/field/ghosts.hpp"

#include "core/coll_permissions.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"

namespace gen3 {

bool Ghosts::placed(std::string_view mapId) const {
  return std::ranges::find(*field_.game.map.world, mapId, &MapState::Placed::id) != field_.game.map.world->end();
}

// --- a pool for each map

void Ghosts::sync() {
  if (!upToDate()) rebuild();
  if (previousMap_.empty() || placed(previousMap_)) {
    previousMapGrace_ = 0;
    return;
  }
  constexpr int GRACE = 2;
  // Calls one and two without a place in the world keep the pool, the third erases it. Being
  // placed again in between resets the count.
  if (++previousMapGrace_ <= GRACE) return;
  pools_.erase(previousMap_);
  forgetPreviousMap();
}

bool Ghosts::upToDate() const {
  const MapState::World& world = *field_.game.map.world;
  // Comparing pointers is enough to notice another world: `synced_` keeps the old one alive, so
  // its address cannot be reused.
  if (synced_ != field_.game.map.world || changed_) return false;
  // A map whose people were put off has no pool yet, so each `sync` tries again until it has one.
  for (const MapState::Placed& map : world)
    if (!has(map.id)) return false;
  return true;
}

void Ghosts::rebuild() {
  const std::shared_ptr<const MapState::World> world = field_.game.map.world;
  for (const MapState::Placed& map : *world) {
    if (has(map.id) || canSpawnLater(map)) continue;
    const Entry* entry = spawn(map.id, *map.def);
    if (entry && fadeWindow_ > 0) fadeIn(*entry->pool, {map.ox, map.oy});
  }
  // The captured map is spared here, as its removal is left to the grace count in `sync`.
  std::erase_if(pools_, [&](const auto& pool) { return pool.first != previousMap_ && !placed(pool.first); });
  synced_ = world;
  // Has to come last, because `spawn` sets it again.
  changed_ = false;
}

// People out of sight are created once their sprites are prepared. The wait depends on the number of steps alone, so that they move alike
// with graphics and without.
bool Ghosts::canSpawnLater(const MapState::Placed& map) const {
  // A map near the view itself is never put off, one beyond the wider area always is, and one in
  // between waits for its sprites. Without either area nothing is put off.
  const auto seen = field_.map->warmRect(0), near = field_.map->warmRect();
  if (!seen || !near || field_.map->warmNear(map, *seen)) return false;
  if (!field_.map->warmNear(map, *near)) return true;
  return field_.objects->prefetchMap(map.id, *map.def, 1) && !field_.objects->preparationReady(map.id, *map.def);
}

void Ghosts::fadeIn(const ObjectEventPool& pool, Cell corner) const {
  const PlayerState& player = *field_.game.player;
  for (const Ref<ObjectEvent>& object : pool.order) {
    // People count in cells of their own map, so its corner is added first: cell 3 of a map at 20
    // lies 8 to the right of a player at 15 and is within the limit of 10.
    const Cell way = Cell{object->cellX, object->cellY} + corner - Cell{player.cellX, player.cellY};
    if (object->visible && !object->hidden && !object->invisible && way.x >= -9 && way.x <= 10 && way.y >= -7 && way.y <= 9)
      object->fadeIn = 0;
  }
}

Ghosts::Entry* Ghosts::spawn(std::string_view mapId, const MapDef& def) {
  const Table* rows = field_.objects->definitions(mapId, def);
  // Without definitions no pool is made, so `has` stays false for this map.
  if (!rows) return nullptr;
  changed_ = true;
  Entry& entry = pools_[std::string(mapId)];
  entry.pool = field_.objects->spawnFromDefs(*rows, def, mapId);
  return &entry;
}

void Ghosts::forgetPreviousMap() {
  previousMap_.clear();
  previousMapGrace_ = 0;
}

void Ghosts::clear() {
  pools_.clear();
  synced_ = nullptr;
  forgetPreviousMap();
}

// --- movement

void Ghosts::update() {
  if (fadeWindow_ > 0) --fadeWindow_;
  const PlayerState& player = *field_.game.player;
  // Half the view, rounded up, plus one cell and a margin of whole screens: a view 15 cells wide
  // reaches 8 + 1 + 15 = 24 cells to each side.
  auto reach = [](int px) {
    const int cells = (px + CELL - 1) / CELL;
    return (cells + 1) / 2 + 1 + cells * TICK_MARGIN_SCREENS;
  };
  const int mx = reach(field_.view->viewW()), my = reach(field_.view->viewH());
  const int x0 = player.cellX - mx, x1 = player.cellX + mx, y0 = player.cellY - my, y1 = player.cellY + my;
  for (const MapState::Placed& map : *field_.game.map.world) {
    const auto found = pools_.find(map.id);
    if (found == pools_.end()) continue;
    const Cell size = found->second.pool->bounds;
    // Tests the map as a whole: if it touches the area, its entire pool moves, including people
    // far from the view.
    if (map.ox + size.x <= x0 || map.ox > x1 || map.oy + size.y <= y0 || map.oy > y1) continue;
    field_.objects->tickPool(*found->second.pool, contextFor(map, found->second));
  }
}

const MovementContext& Ghosts::contextFor(const MapState::Placed& map, Entry& entry) const {
  const LayoutNative* layout = map.def->midLayout.get();
  MovementContext& context = entry.context;
  // An empty `canEnter` marks a context that was not built yet. The functions below hold layout
  // and offset by value, so a change in either needs new ones.
  if (context.canEnter && entry.layout == layout && entry.def == map.def.get() && context.ox == map.ox && context.oy == map.oy)
    return context;
  entry.layout = layout;
  entry.def = map.def.get();
  context.ox = map.ox;
  context.oy = map.oy;
  context.canEnter = [this, layout, def = map.def](int tx, int ty, Cell from, std::string_view dir) {
    // The map's border is a wall to its people; they do not walk over into a neighbour.
    if (!layout || tx < 0 || ty < 0 || tx >= layout->width || ty >= layout->height) return false;
    if (!dir.empty() && field_.collision->directionallyImpassableOn(def.get(), from, tx, ty, dir)) return false;
    const int code = layout->collAt(tx, ty);
    return core::CollPermissions::isWalkable(code) && !core::CollPermissions::isLedge(code);
  };
  context.blocks = [this, pool = entry.pool.get(), ox = map.ox, oy = map.oy](int tx, int ty, const Value& exceptId) {
    // The pool counts in the map's own cells, so the offset is added before asking about the
    // player.
    return pool->occupying(tx, ty, exceptId) || field_.objects->playerBlocks(tx + ox, ty + oy);
  };
  return context;
}

// The list belongs to the entry and is filled anew by each call, so the pointer must not outlive
// the pool.
const std::vector<Ref<ObjectEvent>>* Ghosts::forDraw(std::string_view mapId) const {
  const auto found = pools_.find(mapId);
  if (found == pools_.end()) return nullptr;
  field_.objects->poolForDraw(*found->second.pool, found->second.drawn);
  return &found->second.drawn;
}

// Creates a missing pool at once, so people who were put off still block the cell.
bool Ghosts::blocksOn(std::string_view mapId, const MapDef& def, int tx, int ty) {
  const auto found = pools_.find(mapId);
  const Entry* entry = found != pools_.end() ? &found->second : spawn(mapId, def);
  return entry && entry->pool->occupying(tx, ty);
}

// --- crossing an edge

void Ghosts::capture(std::string_view mapId) {
  if (field_.objects->mapId() != mapId) return;
  auto pool = std::make_shared<ObjectEventPool>(field_.objects->snapshotPool());
  std::erase_if(pool->order, [](const Ref<ObjectEvent>& object) { return !object->foreignMap.isNone(); });
  // A pause from a script on the old map must not hold these people still in their new pool.
  for (const Ref<ObjectEvent>& object : pool->order) object->scriptBusy = object->frozen = false;
  // Replacing the whole entry also drops the old context, whose `blocks` points to the former
  // pool.
  pools_[std::string(mapId)] = Entry{.pool = std::move(pool)};
  changed_ = true;
  previousMap_ = mapId;
  previousMapGrace_ = 0;
}

bool Ghosts::adopt(std::string_view mapId) {
  const auto found = pools_.find(mapId);
  if (found == pools_.end()) return false;
  // This copy keeps the pool alive after its entry is erased.
  const std::shared_ptr<ObjectEventPool> pool = found->second.pool;
  pools_.erase(found);
  changed_ = true;
  if (previousMap_ == mapId) forgetPreviousMap();
  field_.objects->adoptPool(std::move(*pool));
  field_.objects->applyChangedFlags();
  return true;
}

// Only people go, the pools stay, so no rebuild is needed.
void Ghosts::hide(int flag) {
  for (auto& [map, entry] : pools_)
    std::erase_if(entry.pool->order, [&](const Ref<ObjectEvent>& object) { return object->def["flag"] == flag; });
}

}  // namespace gen3
