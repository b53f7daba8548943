// The maps around the current one, as one world.
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/map.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

// The neighbour's corner relative to that of the map that has the connection.
static Cell cornerOf(const Connection& edge, Cell size, Cell next) {
  // `offset` slides the neighbour along the shared edge; the other coordinate sets the two maps
  // flush. A map 40 cells high to the north at offset -2 gets the corner (-2, -40). A direction
  // that is none of the three tested counts as east.
  if (edge.dir == "north") return {edge.offset, -next.y};
  if (edge.dir == "south") return {edge.offset, size.y};
  if (edge.dir == "west") return {-next.x, edge.offset};
  return {size.x, edge.offset};
}

// Searches outwards from `root` in rings, and a map keeps the place where it is first found. The
// root leads the list meanwhile, so that connections back to it do not place it again, and is
// dropped at the end.
MapState::World Map::computeWorld(std::string_view root, int hops, int w, int h) const {
  MapState::World placed;
  const Ref<MapDef> rootDef = defOf(root);
  if (!rootDef) return placed;
  const Cell rootSize = Connections::sizeOf(*rootDef);
  placed.push_back({.id = std::string(root), .def = rootDef});
  // Index of the next map to expand. `ring` fixes the length at the start of a hop, so maps found
  // during it wait for the next one.
  size_t at = 0;
  for (int hop = 0; hop < hops; ++hop)
    for (const size_t ring = placed.size(); at < ring; ++at) {
      // A copy, because `push_back` below may move the elements and leave a reference dangling.
      const MapState::Placed from = placed[at];
      const Cell size = Connections::sizeOf(*from.def);
      for (Connection& edge : Connections::of(from.def.get())) {
        if (std::ranges::any_of(placed, [&](const MapState::Placed& known) { return known.id == edge.map; })) continue;
        Ref<MapDef> def = defOf(edge.map);
        if (!def) continue;
        const Cell next = Connections::sizeOf(*def), corner = Cell{from.ox, from.oy} + cornerOf(edge, size, next);
        // Drops a map that lies a whole view or more beyond the root. With a root 20 cells wide
        // and `w` 15, a corner at x 34 stays and one at 35 goes. A dropped map is not expanded
        // either.
        if (corner.x >= rootSize.x + w || corner.y >= rootSize.y + h || corner.x + next.x <= -w || corner.y + next.y <= -h) continue;
        placed.push_back({.id = std::move(edge.map), .def = std::move(def), .ox = corner.x, .oy = corner.y});
      }
    }
  placed.erase(placed.begin());
  return placed;
}

Cell Map::viewCells() const {
  auto cells = [](int px) { return (px + CELL - 1) / CELL; };
  return {cells(field_.view ? field_.view->viewW() : 240), cells(field_.view ? field_.view->viewH() : 160)};
}

void Map::placeWorld(const std::string& id, int hops, Cell reach) {
  reach_ = reach;
  hops_ = hops;
  warmed_ = 0;
  state.world = std::make_shared<const MapState::World>(computeWorld(id, hops, reach.x, reach.y));
  state.worldRoot = id;
}

// Computes the world anew only for a larger view or a greater depth.
void Map::refreshWorld(int cols, int rows, std::string_view id) {
  if (id != state.current || (cols <= reach_.x && rows <= reach_.y && hops_ == WORLD_HOPS)) return;
  placeWorld(state.current, WORLD_HOPS, {std::max(cols, reach_.x), std::max(rows, reach_.y)});
}

auto Map::warmRect(std::optional<int> margin) const -> std::optional<Rect> {
  constexpr int NEAR = 8;
  if (state.current.empty()) return {};
  const PlayerState& avatar = *field_.game.player;
  const Cell view = viewCells();
  const int m = margin.value_or(NEAR);
  // The avatar's centre minus half a view; `floor` because a cast would round negative values
  // towards zero. On cell 10 with a view of 15, x is 10.5 - 7.5 = 3, and margin 8 gives -5 to 27.
  // That includes one extra cell, as the view may start inside a cell.
  const int x = int(std::floor((avatar.px + CELL / 2.0) / CELL - view.x / 2.0)),
            y = int(std::floor((avatar.py + CELL / 2.0) / CELL - view.y / 2.0));
  return Rect{x - m, y - m, x + view.x + 1 + m, y + view.y + 1 + m};
}

bool Map::warmNear(const MapState::Placed& map, const Rect& rect) const {
  const Cell size = Connections::sizeOf(*map.def);
  return map.ox < rect.x1 && map.oy < rect.y1 && map.ox + size.x > rect.x0 && map.oy + size.y > rect.y0;
}

// Prepares one map per step: its layout and, if it is near, its tileset.
void Map::stepWarm() {
  if (state.current.empty()) return;
  // With an unchanged size this acts only if the world was placed with another depth than
  // `WORLD_HOPS`; `warmed_` then starts over as well.
  refreshWorld(reach_.x, reach_.y, state.current);
  if (warmed_ >= state.world->size()) return;
  // Counted even when the map is not near, so its tileset is not prefetched from here until the
  // world is placed anew.
  const MapState::Placed& next = (*state.world)[warmed_++];
  next.def->midLayout.get();
  NativeTileset* tilesets = field_.game.tilesets;
  if (const auto near = warmRect(); tilesets && near && warmNear(next, *near)) tilesets->prefetch(next.def->pair);
}

auto Map::worldMidAt(int x, int y, const MapDef& def) const -> WorldMid {
  const LayoutNative* own = def.midLayout.get();
  if (!own) return {.outside = true};
  auto covers = [](const LayoutNative& layout, int cx, int cy) { return cx >= 0 && cy >= 0 && cx < layout.width && cy < layout.height; };
  auto pairOf = [&](const LayoutNative& layout) -> std::string_view { return layout.pair.empty() ? own->pair : layout.pair; };
  if (covers(*own, x, y)) return {own->midAt(x, y), own->pair};

  auto beyond = [&](std::string_view side, auto place) -> std::optional<WorldMid> {
    // Backwards: where two connections of one side cover the cell, the later one wins.
    for (size_t i = state.neighborList.size(); i-- > 0;) {
      const MapState::Neighbour& next = state.neighborList[i];
      const LayoutNative* layout = next.dir == side ? next.def->midLayout.get() : nullptr;
      if (!layout) continue;
      const Cell at = place(next, *layout);
      if (covers(*layout, at.x, at.y)) return WorldMid{layout->midAt(at.x, at.y), pairOf(*layout)};
    }
    return {};
  };
  using Next = const MapState::Neighbour&;
  using Layout = const LayoutNative&;
  std::optional<WorldMid> found;
  // The lambdas turn the cell into the neighbour's own coordinates: y -1 is row 39 of a northern
  // map 40 cells high. Past a corner, north and south are asked before west and east.
  if (y < 0) found = beyond("north", [&](Next n, Layout l) { return Cell{x - n.offset, l.height + y}; });
  if (y >= own->height) found = beyond("south", [&](Next n, Layout) { return Cell{x - n.offset, y - own->height}; });
  if (!found && x < 0) found = beyond("west", [&](Next n, Layout l) { return Cell{l.width + x, y - n.offset}; });
  if (!found && x >= own->width) found = beyond("east", [&](Next n, Layout) { return Cell{x - own->width, y - n.offset}; });
  if (found) return *found;

  // Reaches what the direct neighbours do not cover, such as maps two hops away.
  for (const MapState::Placed& map : *state.world)
    if (const LayoutNative* layout = map.def->midLayout.get(); layout && covers(*layout, x - map.ox, y - map.oy))
      return {layout->midAt(x - map.ox, y - map.oy), pairOf(*layout)};
  return {own->midAt(x, y), own->pair, true};
}

}  // namespace gen3
