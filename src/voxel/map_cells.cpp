/*
 * Answers what lies at a cell by finding the map that holds it and translating that map's raw
 * codes into a CellInfo. locate tries the own map, then its neighbours, and otherwise reports the
 * border; cell combines the layout with remembered map types, and behave adds what the running
 * field knows. Nothing is cached here, so each call sees the layout as it is at that moment.
 */
#include "voxel/map_cells.hpp"

#include <algorithm>

#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/session/mb.hpp"

namespace voxel {

// Unlisted codes count as walkable ground. 0xFF must stay solid, since `cell` uses it for
// everything outside the maps.
static CellKind kindOf(int code) {
  switch (code) {
    case 0x07:
    case 0xFF:
    case 0x82:
    case 0x90:
    case 0x93:
      return CellKind::Solid;
    case 0x29:
      return CellKind::Water;
    case 0x18:
    case 0x14:
      return CellKind::Grass;
    case 0xA0:
    case 0xA1:
    case 0xA2:
    case 0xA3:
      return CellKind::Ledge;
    case 0x71:
    case 0x72:
      return CellKind::Door;
    default:
      return CellKind::Ground;
  }
}

// Among the tiles that all outdoor maps of the first family share.
static constexpr int SHARED = 640;
// The range from 0x0A to 0x0E leaves out 0x0D.
static bool isTreeTile(int mid) {
  return mid == 0x0F || mid == 0x13 || (mid >= 0x0A && mid <= 0x0E && mid != 0x0D) || (mid >= 0x14 && mid <= 0x1F) ||
         (mid >= 0x24 && mid <= 0x27);
}
static bool isCliffTile(int mid) {
  // Must stay sorted, as it is searched by halving.
  constexpr int CLIFFS[] = {0x70, 0x71, 0x72, 0x73, 0x75, 0x7A, 0x7B, 0x7C, 0x7D, 0xB2, 0xB3, 0xB4, 0xB5};
  return std::ranges::binary_search(CLIFFS, mid);
}

std::optional<MapCells> MapCells::current(gen3::Game& game, MapMemory& memory) {
  const gen3::MapState& map = game.map;
  if (map.def && map.def->mapType && !map.current.empty()) {
    // A new entry starts at 0, which differs from any type that gets here, so a map's first visit
    // marks the types for saving.
    int& known = memory.types[map.current];
    if (known != map.def->mapType) {
      known = map.def->mapType;
      memory.typesDirty = true;
    }
  }
  return of(game, memory, map.current, map.def, map.world);
}

std::optional<MapCells> MapCells::of(gen3::Game& game, MapMemory& memory, std::string_view id, const Ref<gen3::MapDef>& def, World world) {
  gen3::LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  if (!layout || !layout->width) return {};
  MapCells made;
  made.def = def;
  made.layout = Ref(layout);
  made.id = id;
  // A copy of the number, so that users of this object can tell results from before and after a
  // layout change.
  made.revision = layout->revision;
  made.kestmar = !game.profile().dunmere();
  made.memory_ = &memory;
  made.world_ = std::move(world);
  made.indoor_ = def->kind == "indoor" || def->mapType == 8 || def->mapType == 9;
  return made;
}

// The own map wins where maps overlap. A neighbour placed at ox = 20, oy = 0 answers for cell (23,
// 4) with its own cell (3, 4).
MapCells::Place MapCells::locate(int cx, int cy) const {
  auto inside = [](const gen3::LayoutNative& cells, int x, int y) {
    return x >= 0 && y >= 0 && x < cells.trueWidth && y < cells.trueHeight;
  };
  if (inside(*layout, cx, cy)) return {def.get(), id, cx, cy};
  if (world_)
    for (const gen3::MapState::Placed& other : *world_) {
      const gen3::LayoutNative* cells = other.def && other.def != def ? other.def->midLayout.get() : nullptr;
      if (cells && inside(*cells, cx - other.ox, cy - other.oy)) return {other.def.get(), other.id, cx - other.ox, cy - other.oy};
    }
  return {nullptr, id, cx, cy};
}

CellInfo MapCells::cell(int cx, int cy) const {
  const Place place = locate(cx, cy);
  // Outside all maps the own map stands in, and its layout is asked with coordinates beyond its
  // size.
  const gen3::MapDef& holder = place.def ? *place.def : *def;
  const gen3::LayoutNative& cells = *holder.midLayout.get();
  CellInfo cell;
  const gen3::LayoutCell laid = cells.cellAt(place.x, place.y);  // outside all maps: the border
  cell.mid = cells.midAt(place.x, place.y);
  cell.coll = place.def ? laid.coll : 0xFF;
  cell.border = !place.def;
  cell.kind = kindOf(cell.coll);
  int type = holder.mapType;
  // A map without a type of its own uses the one noted when the player was there.
  if (!type)
    if (const auto known = memory_->types.find(place.map); known != memory_->types.end()) type = known->second;
  cell.town = type == 1 || type == 2;
  cell.map = memory_->names.number(place.map);
  cell.pair = memory_->names.number(cells.pair.empty() ? holder.pair : cells.pair);
  if (place.def) {
    cell.elev = laid.elev;
    behave(cell, place);
  }
  if (kestmar && holder.kind != "indoor" && cell.mid < SHARED) {
    const bool solid = cell.kind == CellKind::Solid;
    cell.cliff = solid && isCliffTile(cell.mid);
    // The same tiles serve as tree where they block the way and as canopy where one can walk under
    // them.
    if (isTreeTile(cell.mid)) (solid ? cell.tree : cell.canopy) = true;
  }
  return cell;
}

// Needs cell.kind to be set already. Without a running field or a known behaviour, the cell keeps
// its defaults.
void MapCells::behave(CellInfo& cell, const Place& place) const {
  static const auto CAVE_DOOR = gen3::MB::id("CAVE_DOOR"), GYM_DOOR = gen3::MB::id("GYM_DOOR");
  const gen3::Field* field = gen3::Field::of(memory_->game);  // not stored, as a build may still run when the player leaves the game
  const gen3::Behaviors::Id does = field ? field->collision->behaviorOn(place.def, place.x, place.y) : std::nullopt;
  if (!does) return;
  const bool solid = cell.kind == CellKind::Solid, door = gen3::Behaviors::isWarpDoor(does) || does == GYM_DOOR;
  cell.waterfall = gen3::Behaviors::isWaterfall(does);
  // Indoors, a solid door is not a warp door; it can still become a warp tile below.
  cell.warpDoor = door && !(solid && indoor_);
  if (solid) {
    cell.warpTile = indoor_ && *does >= 0x62 && *does <= 0x6F;  // stairs and mats that are entered by walking against them
  } else {
    cell.behKnown = true;
    cell.beh = does;
    cell.caveDoor = does == CAVE_DOOR;
  }
}

// The cell function returns a pointer into one shared CellInfo that the next call overwrites, even
// through a copy of the source. Callers that compare two cells must copy the first.
CellSource MapCells::source() const {
  auto last = std::make_shared<CellInfo>();
  return {.cell = [this, last](int cx, int cy) { return &(*last = cell(cx, cy)); },
          .shape = [this](const CellInfo& cell) { return memory_->tiles.shape(cell.pair, cell.mid); },
          .over = [this](const CellInfo& cell) { return memory_->tiles.over(cell.pair, cell.mid); },
          .kestmar = kestmar};
}

}  // namespace voxel
