// Builds neighbouring maps ahead of time. After an arrival some are built behind a waiting screen.
#include "voxel/diorama.hpp"

namespace voxel {

using Placed = gen3::MapState::Placed;

// A map without a definition or a loaded layout gets the size 0×0, and callers skip any map whose
// width is not positive.
struct MapSize {
  int w = 0, h = 0;
};
static MapSize sizeOf(const Placed& map) {
  const gen3::LayoutNative* cells = map.def ? map.def->midLayout.get() : nullptr;
  return cells ? MapSize{cells->trueWidth, cells->trueHeight} : MapSize{};
}

// Rounds down rather than towards zero, so a focus just west or north of the map's origin falls in
// cell -1 and not in cell 0.
static gen3::Cell playerCell(const Frame& frame) { return {int(std::floor(frame.focus.x / CELL)), int(std::floor(frame.focus.y / CELL))}; }

// Picks the map with the smallest gap to the player, counted as the larger of the two axis
// distances. A gap of exactly 40 cells still qualifies, and on a tie the map listed first wins.
// Null means that no map qualifies.
static const Placed* nearest(Diorama& b, const MapCells& map, gen3::Cell player) {
  constexpr int REACH = 40;     // cells
  constexpr double AGAIN = 10;  // seconds
  const Placed* found = nullptr;
  int closest = REACH + 1;
  for (const Placed& other : *map.world()) {
    const MapSize size = sizeOf(other);
    if (size.w <= 0 || other.id == map.id) continue;
    // `startNeighbour` notes the time of each attempt, so a map that was refused or is already
    // built steps aside for ten seconds and the next nearest gets its turn.
    if (const auto tried = b.wholes.nearTried.find(other.id); tried != b.wholes.nearTried.end() && b.now() - tried->second < AGAIN)
      continue;
    // The distance is 0 while the player is level with the map. For a map at ox 20 that is 10
    // cells wide, a player at x 15 is 5 away and one at x 32 is 3 away, as its last column is 29.
    const int dx = std::max({0, other.ox - player.x, player.x - (other.ox + size.w - 1)});
    const int dy = std::max({0, other.oy - player.y, player.y - (other.oy + size.h - 1)});
    if (std::max(dx, dy) < closest) {
      closest = std::max(dx, dy);
      found = &other;
    }
  }
  return found;
}

// The maps around, with positions relative to `chosen`.
static MapCells::World worldFrom(Diorama& b, const MapCells& map, const Placed& chosen) {
  // The list is reused only while both the chosen map and the current map's world are the same as
  // when it was made.
  WholeMaps::NearWorld& near = b.wholes.near;
  if (near.map == chosen.id && near.from == map.world()) return near.list;
  auto list = std::make_shared<gen3::MapState::World>();
  // The chosen map becomes the origin, so the current map gets its negated offset: if the chosen
  // one lies at (20, -5), the current one lies at (-20, 5). The chosen map itself is left out.
  list->push_back({map.id, map.def, -chosen.ox, -chosen.oy});
  for (const Placed& other : *map.world())
    if (other.id != chosen.id) list->push_back({other.id, other.def, other.ox - chosen.ox, other.oy - chosen.oy});
  near = {chosen.id, map.world(), list};
  return list;
}

// An empty answer means that nothing speaks against building. The last test samples one pixel from
// the middle of the map, because the layout can be there before the tileset is.
static std::string whyNotNeighbour(Diorama& b, const MapCells& cells, const CellRect& view, gen3::Cell player) {
  if (std::string why = whyNotWhole(b, cells, view, player); !why.empty()) return why;
  if (!cells.kestmar || !b.outdoors(cells.def.get())) return {};
  const CellInfo middle = cells.cell(cells.layout->width / 2, cells.layout->height / 2);
  return cells.tilePixel(middle, 8, 8) ? "" : "tileset not loaded";
}

// Answers "started", "built" or the reason for a refusal. `stepNeighbours` compares these exact
// words, so they must change together. Without a target, the nearest map is taken.
std::string startNeighbour(Diorama& b, const Frame& frame, const Placed* target) {
  WholeMaps& wholes = b.wholes;
  const gen3::Cell player = playerCell(frame);
  wholes.nearNote.clear();
  const Placed* chosen = target ? target : nearest(b, frame.map, player);
  if (!chosen) return "none near";
  const Placed map = *chosen;
  // Noted before the outcome is known. If only successful starts counted, `nearest` would return
  // the same refused map again and again.
  wholes.nearTried[map.id] = b.now();
  const auto cells = MapCells::of(b.game, b.maps, map.id, map.def, worldFrom(b, frame.map, map));
  if (!cells) return "no data";
  // A kept build counts only if its key still matches; one made under other conditions is built
  // again.
  if (const auto kept = wholes.kept.find(map.id); kept != wholes.kept.end() && kept->second->built.key() == wholeKeyOf(b, *cells))
    return "built";
  // View and player are moved into the chosen map's own cells: with the map at ox 20, a player at
  // x 15 becomes x -5. Both must be shifted alike, since the checks and the bounds below use them
  // together.
  const CellRect view = frame.cells.moved(-map.ox, -map.oy);
  const gen3::Cell from = player - gen3::Cell{map.ox, map.oy};
  std::string why = whyNotNeighbour(b, *cells, view, from);
  if (why.empty() && !target && !hasRoomFor(b, map.id)) why = "no room";  // otherwise two neighbours would keep replacing each other
  if (!why.empty()) {
    wholes.nearNote = map.id + ": " + why;
    return why;
  }
  startWhole(b, *cells, {}, wholeBounds(*cells, view, from), true);
  return "started";
}

// --- building behind a waiting screen

static std::vector<Placed> neighboursOf(Diorama& b, const MapCells& map) {
  constexpr size_t MOST = 4;
  std::vector<Placed> list;
  for (const Placed& other : *map.world()) {
    const MapSize size = sizeOf(other);
    // The current map is the origin here. If it is 24 wide, a map at ox 24 has no gap, and neither
    // has a 10 wide one at ox -10. Maps that touch only at a corner also pass, as both gaps are
    // then 0.
    const int gapX = std::max({0, other.ox - map.layout->trueWidth, -other.ox - size.w});
    const int gapY = std::max({0, other.oy - map.layout->trueHeight, -other.oy - size.h});
    if (size.w > 0 && other.id != map.id && gapX == 0 && gapY == 0 && b.outdoors(other.def.get()) && !b.wholes.kept.contains(other.id) &&
        list.size() < MOST)
      list.push_back(other);
  }
  return list;
}

// Only the first call of a session collects neighbours, because `sessionBegins` is cleared in
// passing; later calls cover just the map arrived on.
void startPrebuild(Diorama& b, const MapCells& map) {
  PreBuild pre{
      .first = std::exchange(b.wholes.sessionBegins, false), .begun = b.now(), .seen = b.now(), .progress = b.now(), .map = map.id};
  if (pre.first && !b.preset().minimal) pre.list = neighboursOf(b, map);
  pre.total += int(pre.list.size());
  // Cleared so that `stepCurrent` cannot take a reason left from an earlier map for a refusal of
  // this one.
  b.wholes.why.clear();
  b.wholes.pre = std::move(pre);
}

// Restarts the quality measurement, which long frames would distort.
static void settleLater(Diorama& b) { b.quality.settledAt = b.now() + 1.5; }

// Does nothing if no prebuild is under way. Otherwise the state is taken out of `pre` first, so
// references into it are invalid afterwards and callers must return without touching them.
void endPrebuild(Diorama& b, std::string_view why) {
  if (!b.wholes.pre) return;
  const PreBuild pre = *std::exchange(b.wholes.pre, std::nullopt);
  std::string& last = b.wholes.preLast;
  last = *format("%s %d/%d in %.1f s, %s", pre.first ? "start" : "warp", pre.done, pre.total, b.now() - pre.begun, why);
  if (!pre.note.empty()) last += " (" + pre.note + ")";
  for (size_t i = 0; i < pre.skipped.size(); ++i) last += (i ? ", " : " (skipped ") + pre.skipped[i];
  if (!pre.skipped.empty()) last += ")";
  settleLater(b);
  // Forgets the long frames of the build. Until `watchPace` has measured a new frame, the missing
  // pace makes `hasTimeToSpare` answer no.
  b.quality.pace.reset();
  b.quality.slowAt = Quality::LONG_AGO;
}

static void leaveCurrent(PreBuild& pre, double now) {
  pre.current = false;
  pre.progress = now;
}

// Waits for the current map's build, which is started elsewhere. It leaves this phase when a build
// with the current key is kept, or when the request was refused after this prebuild began and the
// first view has had its 1.5 seconds.
static void stepCurrent(Diorama& b, PreBuild& pre, const Frame& frame) {
  constexpr double CHANCE = 1.5;  // seconds for the first view to learn how tiles look
  const WholeMaps& wholes = b.wholes;
  const auto kept = wholes.kept.find(pre.map);
  if (kept != wholes.kept.end() && kept->second->built.key() == wholeKeyOf(b, frame.map)) {
    ++pre.done;
    leaveCurrent(pre, b.now());
  } else if (!wholes.job && wholes.askedAt >= pre.begun && !wholes.why.empty() && b.now() - pre.begun > CHANCE) {
    // A map that will not be built leaves the total instead of counting as done, so that done can
    // still reach the total.
    --pre.total;
    pre.note = "this map: " + wholes.why;
    leaveCurrent(pre, b.now());
  } else if (wholes.job && wholes.job->map() == pre.map) {
    // Set only once a job for this map really runs, so `isPrebuilding` does not report a wait that
    // has nothing to show.
    pre.shown = true;
  }
}

// Builds one neighbour at a time and returns at once while a job runs. A later call finds the job
// gone and looks among the kept maps to learn whether it succeeded.
static void stepNeighbours(Diorama& b, PreBuild& pre, const Frame& frame) {
  if (b.wholes.job) return;
  if (const std::string last = std::exchange(pre.building, {}); !last.empty()) {
    const bool kept = b.wholes.kept.contains(last);
    if (kept)
      ++pre.done;
    else
      --pre.total;
    if (!kept) pre.skipped.push_back(last + ": build did not finish");
    pre.progress = b.now();
  }
  // Maps that are already built or refused are dealt with in the same frame; only a started build
  // interrupts the loop.
  while (!pre.list.empty()) {
    const Placed next = pre.list.front();
    pre.list.erase(pre.list.begin());
    const std::string answer = startNeighbour(b, frame, &next);
    if (answer == "started") {
      pre.building = next.id;
      pre.shown = true;
      return;
    }
    if (answer == "built") {
      ++pre.done;
    } else {
      --pre.total;
      pre.skipped.push_back(next.id + ": " + answer);
    }
  }
  endPrebuild(b, "done");
}

// Must run in each frame: `seen` is the sign of life that `isPrebuilding` checks. The stall limit
// counts from the last map that was finished or given up, not from the beginning.
void stepPrebuild(Diorama& b, const Frame& frame) {
  constexpr double STALL = 30;
  if (!b.wholes.pre) return;
  PreBuild& pre = *b.wholes.pre;
  pre.seen = b.now();
  if (frame.map.id != pre.map) return endPrebuild(b, "map changed");
  if (!b.settings.prebuild || !b.settings.wholeMaps) return endPrebuild(b, "off");
  if (b.now() - pre.progress > STALL) return endPrebuild(b, "stalled");
  settleLater(b);
  if (pre.current) stepCurrent(b, pre, frame);
  // Tested again rather than with an else, so the first neighbour can start in the same frame in
  // which the current map is settled.
  if (!pre.current) stepNeighbours(b, pre, frame);
}

// Not a pure query: if the view is off, or has not been stepped for more than a second, it ends
// the prebuild, so that a waiting screen cannot outlast the frames that drive it.
bool isPrebuilding(Diorama& b) {
  constexpr double GONE = 1;
  if (!b.wholes.pre) return false;
  const PreBuild& pre = *b.wholes.pre;
  if (b.settings.level > 0 && !b.health.stopped && b.now() - pre.seen <= GONE) return pre.shown;
  endPrebuild(b, "view stopped");
  return false;
}

}  // namespace voxel
