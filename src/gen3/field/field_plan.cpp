/*
 * Keeps, for each map id, a record of a prepared window of cells that a worker makes from a
 * snapshot. `prefetch` picks the current map and the nearest others, keeps the records that still
 * fit and has `requestCells` submit work for the rest. `snapshot` copies the inputs and stamps the
 * layouts they came from; the function that the work returns hands the cells to `storeResult`.
 * `get` gives the cells out after comparing the stamps, the world and the window with the present
 * state, so an outdated record reads as a miss.
 */
#include "gen3/field/field_plan.hpp"

#include "base/logger.hpp"
#include "gen3/field/connections.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/video/tileset_native.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

FieldPlan::FieldPlan(Field& field) : field_(field), stream_(field.game.streams, "cells") {}

// The stream is cleared along with the records because `storeResult` looks its id up with `at`,
// which throws when the record is gone.
void FieldPlan::invalidate() {
  records_.clear();
  stream_.clear();
}

// --- what a plan was made from: if it has changed, the plan is out of date

static std::array<int, 6> sizeOf(const LayoutNative& l) {
  return {l.width, l.height, l.trueWidth, l.trueHeight, l.borderWidth, l.borderHeight};
}

// The map must have a layout, since the initialisers read through it; `snapshot` returns early for
// maps without one. Members are initialised in the order of their declaration, so `layout` has to
// stay declared before the fields that are copied from it.
FieldPlan::Stamp::Stamp(const Ref<MapDef>& def)
    : def(def),
      layout(def->midLayout.get()),
      pair(layout->pair),
      defPair(def->pair),
      revision(layout->revision),
      size(sizeOf(*layout)),
      borderMids(layout->borderMids) {}

// Sizes, pairs and border are compared besides the revision, so a change to them counts even when
// the revision stays the same.
bool FieldPlan::Stamp::isCurrent() const {
  const LayoutNative& now = *layout;
  return def->midLayout.get() == &now && now.revision == revision && now.pair == pair && def->pair == defPair && sizeOf(now) == size &&
         now.borderMids == borderMids;
}

bool FieldPlan::Record::isCurrent(std::string_view now) const {
  return mode == now && std::ranges::all_of(stamps, [](const Stamp& stamp) { return stamp.isCurrent(); });
}

// The right and bottom ends are exclusive. A record with origin x -4 and 28 columns ends at 24, so
// a window 22 wide fits at x 2 (2 + 22 = 24) but not at x 3.
bool FieldPlan::Record::contains(Cell at, int w, int h) const {
  return at.x >= origin.x && at.y >= origin.y && at.x + w <= origin.x + cols && at.y + h <= origin.y + rows;
}

// Compares contents and not pointers, so a world that was rebuilt with equal entries still
// matches. Length and order count too, because the entries are compared pairwise.
bool FieldPlan::isWorldUnchanged(const Record& record) const {
  const MapState& now = field_.game.map;
  auto samePlace = [](const MapState::Placed& a, const MapState::Placed& b) {
    return a.def == b.def && a.ox == b.ox && a.oy == b.oy && a.id == b.id;
  };
  auto sameEdge = [](const MapState::Neighbour& a, const MapState::Neighbour& b) {
    return a.def == b.def && a.offset == b.offset && a.dir == b.dir;
  };
  return std::ranges::equal(record.world, *now.world, samePlace) && std::ranges::equal(record.neighbours, now.neighborList, sameEdge);
}

// --- looking ahead

void FieldPlan::prefetch(const Window& seen) {
  Stream* streams = field_.game.streams;
  if (!streams || !streams->hasWorker()) return;
  const MapState& state = field_.game.map;
  const PlayerState& avatar = *field_.game.player;
  struct Candidate {
    const std::string* id = nullptr;
    const Ref<MapDef>* def = nullptr;
    Cell corner;
    int distance = 0;
  };
  std::array<Candidate, MAX_MAPS> nearest;
  // The distance -1 is below any real distance, so the current map keeps the first slot.
  // `requestCells` is also told by it which map is the current one.
  nearest[0] = {&state.current, &state.def, {}, -1};
  const auto near = field_.map->warmRect();
  for (const MapState::Placed& map : *state.world) {
    if (!near || !field_.map->warmNear(map, *near)) continue;
    const Cell size = Connections::sizeOf(*map.def);
    // The gap along one axis, 0 when inside. For a map from 20 with length 10, position 15 gives
    // 5, 33 gives 3 and 25 gives 0. The two axes are added up.
    auto apart = [](int at, int from, int length) { return std::max({from - at, at - (from + length), 0}); };
    Candidate next{&map.id, &map.def, {map.ox, map.oy}, apart(avatar.cellX, map.ox, size.x) + apart(avatar.cellY, map.oy, size.y)};
    // Keeps the slots sorted: the swap puts the nearer map in and carries the displaced one on to
    // the next slot. With -1, 4 and 9 taken, a map at 6 replaces the 9, which then drops out.
    for (Candidate& taken : nearest)
      if (!taken.id || next.distance < taken.distance) std::swap(taken, next);
  }
  // Records that `requestCells` neither keeps nor makes anew stay unwanted and are erased below.
  for (auto& [id, record] : records_) record.wanted = false;
  for (const Candidate& next : nearest)
    if (next.id) requestCells(*next.id, *next.def, seen, next.corner, next.distance < 0);
  std::erase_if(records_, [](const auto& record) { return !record.second.wanted; });
  // Has to come before `poll`, as a result for an erased record would make `storeResult` throw.
  stream_.retain([&](const std::string& id) { return records_.contains(id); });
  streams->poll();
}

void FieldPlan::requestCells(const std::string& id, const Ref<MapDef>& def, const Window& seen, Cell corner, bool current) {
  // The same window in the coordinates of the other map: with the window at (18, 5) and the map's
  // corner at (20, 0), it starts at (-2, 5).
  const Cell origin = seen.origin - corner;
  const auto known = records_.find(id);
  if (known != records_.end()) {
    Record& record = known->second;
    // One spare cell is asked for on each side. With a MARGIN of 4, a record made for window x 10
    // starts at 6 and is kept for x 7 to 13. Pending and failed records may stay as well, so their
    // work is not submitted again each frame.
    const bool stays = record.def == def && record.isCurrent(seen.mode) && (!current || isWorldUnchanged(record)) &&
                       record.contains(origin - Cell{1, 1}, seen.cols + 2, seen.rows + 2);
    if (stays) {
      record.wanted = true;
      return;
    }
  }
  Record record{.def = def,
                .mode = std::string(seen.mode),
                .origin = origin - Cell{MARGIN, MARGIN},
                .cols = seen.cols + 2 * MARGIN,
                .rows = seen.rows + 2 * MARGIN,
                .wanted = true};
  if (current) {
    record.world = *field_.game.map.world;
    record.neighbours = field_.game.map.neighborList;
  } else {
    // For another map the world is computed as seen from there. The 3 taken off is what
    // `FieldTiles::updateWindow` adds around the visible cells.
    record.world = field_.map->computeWorld(id, Map::WORLD_HOPS, seen.cols - 3, seen.rows - 3);
    for (Connection& edge : Connections::of(def.get()))
      if (Ref<MapDef> next = field_.map->defOf(edge.map))
        record.neighbours.push_back(
            {.dir = std::string(edge.dir), .map = std::move(edge.map), .def = std::move(next), .offset = edge.offset});
  }
  const auto read = snapshot(record, seen, current);
  if (!read) {
    records_.erase(id);
    return;
  }
  // The work reads just the shared snapshot; `records_` is touched in the function it returns.
  auto work = [this, id, read](const Stream::Cancelled& cancelled) -> Result<Stream::Upload> {
    auto made = FieldCellPrepare::cells(*read, cancelled);
    return [this, id, made = std::move(made)]() mutable { storeResult(id, std::move(made)); };
  };
  stream_.submit(id, work, current ? 0 : 1);
  // The new record has no data yet, so `get` answers "pending" until `storeResult` has filled it.
  records_.insert_or_assign(id, std::move(record));
}

// Also fills `record.stamps`, one for each layout that is read. Null means that there is no plan
// for this map, and the caller then erases its record.
std::shared_ptr<const FieldSnapshot> FieldPlan::snapshot(Record& record, const Window& seen, bool current) const {
  const Game& game = field_.game;
  const LayoutNative* root = record.def->midLayout.get();
  if (!root) return nullptr;
  auto made = std::make_shared<FieldSnapshot>();
  FieldSnapshot& s = *made;
  s.x0 = record.origin.x;
  s.y0 = record.origin.y;
  s.cols = record.cols;
  s.rows = record.rows;
  s.mode = record.mode;
  const bool replaced = game.ui && !game.ui->assets.overrides().empty();

  struct Added {
    const LayoutNative* layout;
    Cell corner;
  };
  std::vector<Added> added;
  // Returns the index into `s.layouts`, which grows in step with `added`. A map that is both a
  // neighbour and part of the world at the same corner is stored once.
  auto add = [&](const Ref<MapDef>& def, Cell corner) -> std::optional<size_t> {
    const LayoutNative* layout = def->midLayout.get();
    if (!layout) return {};
    for (size_t i = 0; i < added.size(); ++i)
      if (added[i].layout == layout && added[i].corner == corner) return i;
    FieldSnapshot::Layout part{
        .x0 = s.x0 - corner.x, .y0 = s.y0 - corner.y, .w = s.cols, .h = s.rows, .width = layout->width, .height = layout->height};
    part.pair = layout->pair.empty() ? root->pair : layout->pair;
    part.packed = layout->workerPacked(replaced);
    if (!added.empty()) {  // of the other maps only the part inside their bounds
      // A window from x 30 with 28 columns and a map 24 wide at x 40 give x0 -10; clipped, that is
      // x0 0 and w 18. A map outside the window gets size 0.
      const int right = std::min(part.x0 + part.w, layout->width), bottom = std::min(part.y0 + part.h, layout->height);
      part.x0 = std::max(part.x0, 0);
      part.y0 = std::max(part.y0, 0);
      part.w = std::max(right - part.x0, 0);
      part.h = std::max(bottom - part.y0, 0);
    }
    for (int y = part.y0; !part.packed && y < part.y0 + part.h; ++y)
      for (int x = part.x0; x < part.x0 + part.w; ++x) {
        const int mid = layout->midAt(x, y);
        // Mids are stored in 16 bits; one that does not fit leaves the whole layout out.
        if (mid < 0 || mid > 0xFFFF) return {};
        part.mids.push_back(uint16_t(mid));
      }
    s.layouts.push_back(std::move(part));
    added.push_back({layout, corner});
    record.stamps.emplace_back(def);
    return added.size() - 1;
  };
  // The map itself must be added first: the clipping above and `s.layouts[0]` below rely on it.
  if (!add(record.def, {})) return nullptr;
  const Cell size{root->width, root->height};
  for (const MapState::Neighbour& next : record.neighbours) {
    const LayoutNative* layout = next.def->midLayout.get();
    if (!layout) continue;
    // A neighbour 20 cells high to the north with offset 5 has its corner at (5, -20). Any
    // direction other than the three named counts as east.
    const Cell corner = next.dir == "north"   ? Cell{next.offset, -layout->height}
                        : next.dir == "south" ? Cell{next.offset, size.y}
                        : next.dir == "west"  ? Cell{-layout->width, next.offset}
                                              : Cell{size.x, next.offset};
    if (const auto at = add(next.def, corner)) s.neighbours.push_back({next.dir, next.offset, *at});
  }
  for (const MapState::Placed& map : record.world)
    if (const auto at = add(map.def, {map.ox, map.oy})) s.world.push_back({*at, map.ox, map.oy});

  if (s.mode == "map" || s.mode == "black") return made;
  // The pattern in `seen` belongs to the current map's pair, so other maps need one of their own.
  if (current) {
    s.fill = seen.pattern;
    return made;
  }
  if (!game.tilesets || !game.tilesets->resident(s.layouts[0].pair)) return nullptr;  // planning ahead must not load a tileset
  s.fill = VoidPattern::of(game, s.mode, s.layouts[0].pair);
  return made;
}

void FieldPlan::storeResult(const std::string& id, Result<PreparedCellWindow> made) {
  Record& record = records_.at(id);
  record.failed = !made;
  if (made)
    record.data = std::move(*made);
  else
    Logger::info("[game3/field-plan] %s: %s", id, made.error());
}

// Polls first, so that results that are ready can be used at once. The pointer leads into the
// record and must not be kept after that is replaced or erased. The reasons are string literals,
// which is why a view of them can be stored.
const PreparedCellWindow* FieldPlan::get(const MapDef& def, const Window& seen) {
  if (field_.game.streams) field_.game.streams->poll();
  const auto known = records_.find(field_.game.map.current);
  auto miss = [&](std::string_view why) {
    lastMiss_ = why;
    return nullptr;
  };
  if (known == records_.end()) return miss("not_queued");
  const Record& record = known->second;
  if (record.def != &def) return miss("map_identity");
  if (record.failed) return miss("worker_error");
  if (!record.data) return miss("pending");
  if (!record.isCurrent(seen.mode)) return miss("layout_revision");
  if (!isWorldUnchanged(record)) return miss("connections");
  if (!record.data->contains(seen.origin.x, seen.origin.y, seen.cols, seen.rows)) return miss("window");
  lastMiss_ = {};
  return &*record.data;
}

}  // namespace gen3
