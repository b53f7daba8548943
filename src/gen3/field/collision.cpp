// The cells of the bound map: codes, elevations, and whether a person may enter.
#include "gen3/field/collision.hpp"

#include "base/logger.hpp"
#include "core/coll_permissions.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

using core::CollPermissions;

// `NO_CELL` fits the grid's bytes and serves for cells outside the grid as well as for blocks
// without a code.
static constexpr int NO_CELL = 0xFF, WATER_LEVEL = 1, LAND_LEVEL = 3, ANY_LEVEL = 15;

// --- the grid

void Collision::clear() {
  // An empty grid makes `cell` return `NO_CELL` and `refusal` answer `Bounds`. `firstMapLogged_`
  // is kept, so the log line about the first map is not repeated.
  mapId_.clear();
  mapDef_ = nullptr;
  width_ = height_ = 0;
  grid_.clear();
  warps_.clear();
}

// Takes the codes from the native layout if there is one, else from the tileset's blocks. After a
// failure the id and definition are already those of the new map, but the grid is empty, so no
// cell can be entered.
bool Collision::bindMap(std::string_view mapId, const Ref<MapDef>& def) {
  const std::string id(mapId);  // a copy: the argument may refer to `mapId_`
  clear();
  mapId_ = id;
  mapDef_ = def;
  const LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  if (layout) {
    // The grid has its own storage, so a later change to the layout gets here through `patchCell`
    // or a new bind.
    grid_ = layout->collArray();
    width_ = layout->width;
    height_ = layout->height;
  } else if (!def || !Map::isLaidFromBlocks(*def)) {
    Logger::warn("[game3/collision] bindMap failed — no blocks for %s", id);
    return false;
  } else if (!buildGridFromBlocks(*def)) {
    Logger::warn("[game3/collision] bindMap failed — no tileset.collision for %s", def->tileset);
    return false;
  }
  // Needs the finished grid, since it decides on the codes of warp cells.
  installWarps(*def);
  if (!std::exchange(firstMapLogged_, true))
    Logger::info("[game3/collision] grid ready %smap=%s cells=%dx%d warps=%d", layout ? "(native) " : "", id, width_, height_,
                 def->warps ? int(def->warps->length()) : 0);
  return true;
}

// A block is two cells wide and high; its row has their codes from the upper left one on.
bool Collision::buildGridFromBlocks(const MapDef& def) {
  const Value codes = field_.map->tilesetOf(def)["collision"];
  if (!codes.isTable()) return false;
  const Cell size = Connections::sizeOf(def);
  width_ = size.x;
  height_ = size.y;
  // Row by row, as `cell` expects, and onto the grid that `clear` emptied. Cell (5, 3) lies in
  // block (2, 1) and takes code 1 * 2 + 1 + 1 = 4, the lower right one. The tables count from 1,
  // hence each + 1.
  for (int y = 0; y < height_; ++y)
    for (int x = 0; x < width_; ++x)
      grid_.push_back(uint8_t(codes[Map::blockAt(def, x / 2, y / 2) + 1][y % 2 * 2 + x % 2 + 1].whole(NO_CELL)));
  return true;
}

bool Collision::patchCell(std::string_view mapId, const MapDef* def, int x, int y) {
  const LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  // The definition must be the bound one itself; the same id with another definition calls for a
  // new bind.
  if (!layout || grid_.empty() || mapId != mapId_ || def != mapDef_.get()) return false;
  if (layout->width != width_ || layout->height != height_ || !inBounds(x, y) || x >= layout->trueWidth || y >= layout->trueHeight)
    return false;
  if (def->warps)
    for (const auto& [place, warp] : *def->warps)
      if (warp["x"] == x && warp["y"] == y) return false;  // `installWarps` decides on its code
  grid_[size_t(y) * size_t(width_) + size_t(x)] = uint8_t(layout->collAt(x, y));
  return true;
}

int Collision::cell(int cx, int cy) const {
  if (grid_.empty() || !inBounds(cx, cy)) return NO_CELL;
  // In a map 20 cells wide, cell (3, 2) is at 2 * 20 + 3 = 43.
  return grid_[size_t(cy) * size_t(width_) + size_t(cx)];
}

// --- what a cell is

static const LayoutNative* layoutWith(const MapDef* def, int cx, int cy) {  // null: the map has no such cell
  const LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  return layout && cx >= 0 && cy >= 0 && cx < layout->width && cy < layout->height ? layout : nullptr;
}

Behaviors::Id Collision::behaviorOf(std::string_view pair, int mid) const {
  return field_.game.space ? field_.game.space->interactions.behaviorOf(pair, mid) : std::nullopt;
}

Behaviors::Id Collision::behaviorOn(const MapDef* def, int cx, int cy) const {
  const LayoutNative* layout = layoutWith(def, cx, cy);
  if (!layout) return {};
  // The map's own tileset pair takes precedence over that of its layout.
  return behaviorOf(def->pair.empty() ? layout->pair : def->pair, layout->midAt(cx, cy));
}

Behaviors::Id Collision::worldBehavior(int cx, int cy) const {
  if (!mapDef_ || !mapDef_->midLayout) return {};
  // The cell may belong to a neighbouring map, so the pair comes from the result and not from the
  // bound map.
  const Map::WorldMid found = field_.map->worldMidAt(cx, cy, *mapDef_);
  return behaviorOf(found.pair, found.mid);
}

// Ledges are ruled out separately: they are jumped over through `ledgeLanding`, not stepped on.
static bool walkableCode(int code) { return !CollPermissions::isLedge(code) && CollPermissions::isWalkable(code); }

bool Collision::isWalkable(int cx, int cy) const { return walkableCode(cell(cx, cy)); }
bool Collision::isGrass(int cx, int cy) const { return CollPermissions::isGrass(cell(cx, cy)); }
// Passes the code from the bound grid, which can differ from the layout's at a warp.
bool Collision::isWater(int cx, int cy) const { return isWaterOn(mapDef_.get(), cx, cy, cell(cx, cy)); }

bool Collision::isWaterOn(const MapDef* def, int cx, int cy, std::optional<int> code) const {
  const LayoutNative* layout = layoutWith(def, cx, cy);
  // A map without a native layout can be judged by the given code alone. If there is a layout but
  // the cell lies outside it, the answer is false.
  if (!layout) return code && def && !def->midLayout && CollPermissions::isWater(*code);
  if (CollPermissions::isWater(code ? *code : layout->collAt(cx, cy))) return true;
  if (layout->elevAt(cx, cy) != WATER_LEVEL) return false;
  const Behaviors::Id id = behaviorOn(def, cx, cy);
  return id == 0x16 || id == 0x17;  // puddles and shallows at the water's level
}

// --- heights

std::optional<int> Collision::elevationOn(const MapDef* def, int cx, int cy) const {
  const LayoutNative* layout = layoutWith(def, cx, cy);
  return layout ? std::optional(layout->elevAt(cx, cy)) : std::nullopt;
}

bool Collision::elevationMismatchOn(const MapDef* def, std::optional<int> elevation, int cx, int cy) const {
  // Height 0 on either side fits everything, as does a cell at 15. A person at 3 mismatches a cell
  // at 4, but not one at 0 or 15.
  if (!elevation || *elevation == 0) return false;
  const auto own = elevationOn(def, cx, cy);
  return own && *own != 0 && *own != ANY_LEVEL && *own != *elevation;
}

auto Collision::nextElevation(const MapDef* def, int current, Cell now, Cell before) const -> Elevations {
  const auto here = elevationOn(def, now.x, now.y);
  // Entering or leaving a cell at 15 keeps the current height. From 3, a step onto 15 gives 3 with
  // nothing to remember, a step onto 4 gives 4 and remembers it, and a step onto 0 gives 0 with
  // nothing to remember.
  if (!here || *here == ANY_LEVEL || elevationOn(def, before.x, before.y) == ANY_LEVEL) return {current, {}};
  return {*here, *here ? here : std::nullopt};
}

bool Collision::isSurfDismount(int cx, int cy, int elevation) const {
  // From height 1, a cell at 3 is a dismount; from 3 or 0 it is not, as the heights do not clash.
  return elevationAt(cx, cy) == LAND_LEVEL && elevationMismatchOn(mapDef_.get(), elevation, cx, cy);
}

// --- sides

struct BlockedSide {
  // `left` tests the cell being left and `entered` the one being entered, on the side where they
  // meet. Going up, that is the north side of the first and the south side of the second.
  std::string_view dir;
  bool (*left)(Behaviors::Id);
  bool (*entered)(Behaviors::Id);
};
static constexpr BlockedSide SIDES[] = {{"up", Behaviors::isNorthBlocked, Behaviors::isSouthBlocked},
                                        {"down", Behaviors::isSouthBlocked, Behaviors::isNorthBlocked},
                                        {"left", Behaviors::isWestBlocked, Behaviors::isEastBlocked},
                                        {"right", Behaviors::isEastBlocked, Behaviors::isWestBlocked}};

bool Collision::sidesBlock(std::string_view dir, Behaviors::Id left, Behaviors::Id entered) {
  for (const BlockedSide& side : SIDES)
    if (side.dir == dir) return side.left(left) || side.entered(entered);
  // An empty or unknown direction blocks nothing, so a query without a direction skips this test.
  return false;
}

bool Collision::directionallyImpassableOn(const MapDef* def, std::optional<Cell> from, int tx, int ty, std::string_view dir) const {
  return sidesBlock(dir, from ? behaviorOn(def, from->x, from->y) : std::nullopt, behaviorOn(def, tx, ty));
}

// Rotating gates are not supported yet.
bool Collision::rotatingGateCollision(std::string_view, int, int) const { return false; }

// --- entering a cell

auto Collision::refusal(int tx, int ty, const EnterOptions& options) const -> Refusal {
  // The first reason found is returned, so the order of the tests matters: a person standing on
  // water gives `Entity` to a walker, not `Water`.
  if (grid_.empty() || !inBounds(tx, ty)) return Refusal::Bounds;
  const bool surfing = options.surfing.value_or(field_.game.player->surfing);
  if (const auto* changed = field_.travel->metatileOverrideAt(mapId_, tx, ty); changed && changed->impassable) return Refusal::Tile;
  if (directionallyImpassable(options.from, tx, ty, options.dir)) return Refusal::Tile;

  std::optional<int> elevation = options.elevation;
  const bool water = isWater(tx, ty), walkable = isWalkable(tx, ty);
  if (elevationMismatchOn(mapDef_.get(), elevation, tx, ty)) {  // allowed only when a surfing player lands on the shore
    if (!surfing || water) return Refusal::Elevation;
    if (!walkable) return Refusal::Tile;
    if (elevationAt(tx, ty) != LAND_LEVEL) return Refusal::Elevation;
    // The people below are then tested at the shore's height. A surfer at 1 who lands on a cell at
    // 3 is stopped by someone standing at 3.
    elevation = LAND_LEVEL;
  }
  if (field_.objects->hasMap() && field_.objects->blocks(tx, ty, {}, elevation)) return Refusal::Entity;
  if (field_.game.linkPlayers && field_.game.linkPlayers->blocks(tx, ty)) return Refusal::Entity;
  // A surfer may enter water and floor alike; getting off is handled elsewhere, as in
  // `tryConnection`.
  if (surfing) return water || walkable ? Refusal::None : Refusal::Tile;
  if (water) return Refusal::Water;
  return walkable ? Refusal::None : Refusal::Tile;
}

}  // namespace gen3
