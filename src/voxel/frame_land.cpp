// Chooses the landscape to show, and builds a part of the next one in each frame.
#include "voxel/diorama.hpp"

namespace voxel {

static bool keepsShape(const Diorama& b, const BuildInfo& built) {
  return built.look.heightScale == b.settings.heightScale && built.look.relief == b.settings.relief;
}

// When the player crosses into a neighbouring map, the old landscape stays, moved by the distance between the maps.
static void moveLandToNewMap(Diorama& b, const MapCells& map) {
  Land& land = b.land;
  if (!land.built || land.built->map == map.id || !keepsShape(b, *land.built)) return;
  const auto last = std::ranges::find(*map.world(), land.built->map, &gen3::MapState::Placed::id);
  if (last == map.world()->end()) return;
  b.job = nullptr;  // it was started with the old map's coordinates
  land.shiftX += last->ox * CELL;
  land.shiftY += last->oy * CELL;
  BuildInfo& built = *land.built;
  built.cells = built.cells.moved(last->ox, last->oy);
  built.map = map.id;
  built.def = map.def;
  built.world = built.whole ? map.world() : nullptr;  // a partial landscape is soon rebuilt, and a whole one replaced by the new map's
  if (built.whole) built.revision = map.revision;
}

// --- whole maps

static std::shared_ptr<WholeMap> findWholeMap(Diorama& b, const MapCells& map, const WholeKey& key) {
  auto& kept = b.wholes.kept;
  const auto found = kept.find(map.id);
  if (found == kept.end()) return {};
  if (found->second->built.key() == key) return found->second;
  kept.erase(found);
  return {};
}

// Shows a finished whole map as soon as it covers the view.
static void showKept(Diorama& b, const Frame& frame, const std::shared_ptr<WholeMap>& kept) {
  if (!kept || !kept->built.cells.holds(frame.cells) || (b.land.built && b.land.built->whole == kept)) return;
  showWhole(b, kept, frame.map);
}

// Rebuilds it when more is known about its tiles' look or its neighbours.
static void renewWhole(Diorama& b, const Frame& frame, const WholeMap& kept, gen3::Cell player) {
  constexpr double ALL = .97, MORE = .08, LITTLE = .01;
  WholeMaps& wholes = b.wholes;
  const bool grown = frame.map.world()->size() > kept.around;
  if (!grown && kept.seen.value_or(1) >= ALL) return;
  wholes.askedAt = b.now();
  bool worth = grown;
  if (kept.seen) {
    const double seen = b.memories.seen(frame.map, kept.built.cells);
    wholes.seen = seen;
    worth |= seen >= *kept.seen + MORE || (seen >= ALL && seen > *kept.seen + LITTLE);
  }
  if (worth) startWhole(b, frame.map, GroundPicture(b, frame.captured), wholeBounds(frame.map, frame.cells, player).with(kept.built.cells));
}

static void planWhole(Diorama& b, const Frame& frame, const WholeKey& key, const std::shared_ptr<WholeMap>& kept, gen3::Cell player) {
  constexpr double ASK = .5, RENEW = 2;  // seconds
  WholeMaps& wholes = b.wholes;
  const MapCells& map = frame.map;
  const double now = b.now();
  if (wholes.job && wholes.job->neighbour()) {
    if (wholes.job->map() == map.id) {  // the player has arrived there: continue it as the current map
      wholes.job->request->wholeMap->neighbour = false;
      wholes.tried = key;
    } else if (!kept && wholes.tried != key && wholes.why.empty()) {  // the current map has priority
      wholes.nearTried.erase(wholes.job->map());
      wholes.job = nullptr;
    }
  }
  if (wholes.job) {
    const bool gone = wholes.job->map() != map.id &&
                      std::ranges::find(*map.world(), wholes.job->map(), &gen3::MapState::Placed::id) == map.world()->end();
    if (gone) wholes.job = nullptr;
    return;
  }
  if (kept) {
    if (frame.settled && !wholes.pre && now - wholes.askedAt > RENEW) renewWhole(b, frame, *kept, player);
    return;
  }
  if (wholes.tried == key || now - wholes.askedAt <= ASK) return;
  wholes.askedAt = now;
  wholes.why = whyNotWhole(b, map, frame.cells, player);
  if (!wholes.why.empty() || !frame.settled || b.view.leaning) return;  // the view reaches further once the camera has tilted back
  wholes.tried = key;
  startWhole(b, map, GroundPicture(b, frame.captured), wholeBounds(map, frame.cells, player));
}

static void stepWhole(Diorama& b) {
  constexpr double OWN = .003, NEIGHBOUR = .002, BEHIND_SCREEN = .03;  // seconds per frame
  WholeMaps& wholes = b.wholes;
  if (!wholes.job) return;
  if (wholes.pre && wholes.pre->shown) {
    wholes.nearPaused.clear();
    step(b, wholes.job, BEHIND_SCREEN);
  } else if (!wholes.job->neighbour()) {
    step(b, wholes.job, OWN);
  } else if (hasTimeToSpare(b) && !b.job) {
    wholes.nearPaused.clear();
    step(b, wholes.job, NEIGHBOUR);
  } else {
    wholes.nearPaused = b.job ? "view rebuilding" : *format("frame %.0f ms", b.quality.pace.value_or(0) * 1000);
  }
}

static void planNeighbour(Diorama& b, const Frame& frame) {
  constexpr double ARRIVED = 3, ASK = 1;
  WholeMaps& wholes = b.wholes;
  const bool decided = wholes.kept.contains(frame.map.id) || !wholes.why.empty();
  if (wholes.job || b.job || !frame.settled || wholes.pre || !decided || b.preset().minimal || !b.settings.nearMaps ||
      !b.settings.wholeMaps || !hasTimeToSpare(b) || b.now() - b.framing.switchedAt <= ARRIVED || b.now() - wholes.nearAskedAt <= ASK)
    return;
  wholes.nearAskedAt = b.now();
  startNeighbour(b, frame);
}

// --- the visible part

// Just after crossing into another map, the old whole map reaches far enough until the new one is finished.
static bool waitsForWhole(Diorama& b, const Frame& frame, gen3::Cell player) {
  constexpr double LONG = 5;
  const auto& whole = b.land.built->whole;
  if (!whole || whole->built.map == frame.map.id || b.now() - b.framing.switchedAt >= LONG / b.frameState.gameSpeed) return false;
  if (!b.wholes.soon) b.wholes.soon = whyNotWhole(b, frame.map, frame.cells, player).empty();
  return *b.wholes.soon;
}

static void updateView(Diorama& b, const Frame& frame, gen3::Cell player) {
  constexpr int SOON = 3, SLACK = 5;                         // cells
  constexpr double SLICE = .003, HOLE = .009, LONGEST = .1;  // seconds
  const MapCells& map = frame.map;
  if (!b.job && frame.settled && needsRebuild(b, map, frame.cells.grown(SOON)) && !waitsForWhole(b, frame, player))
    start(b, b.job, {map, GroundPicture(b, frame.captured), frame.cells.grown(SLACK)});
  if (b.job) step(b, b.job, std::min(LONGEST, b.frameState.gameSpeed * (needsRebuild(b, map, frame.cells) ? HOLE : SLICE)));
}

// Builds only what the view needs, as it happens during a door's fade. After leaving a house the camera still moves back, so it needs more.
static void buildArrival(Diorama& b, const Frame& frame, const WholeKey& key) {
  const MapCells& map = frame.map;
  const bool outdoors = b.outdoors(map.def.get()), arrived = !b.land.built || b.land.built->map != map.id;
  CellRect cells = frame.cells.grown(2);
  if (outdoors && b.land.built && !b.outdoors(b.land.built->def.get())) {
    const int aside = int(.6 * frame.cells.cols());
    cells = cells.with({cells.x0 - aside, cells.y0 - 8, cells.x1 + aside, cells.y1 + 2});
  }
  b.job = nullptr;
  b.quality.settledAt = b.now() + 1.5;
  buildNow(b, {map, GroundPicture(b, frame.captured), cells});
  if (!b.settings.prebuild || !b.settings.wholeMaps || !outdoors || !arrived || findWholeMap(b, map, key)) return;
  endPrebuild(b, "warped");
  startPrebuild(b, map);
}

// With neither a landscape for this map nor a recent picture, people stand on flat ground.
static bool showFlatGround(Diorama& b) {
  if (canHold(b)) return false;
  b.scene.setTerrain({});
  b.scene.setLight({});
  b.land = {};
  return true;
}

bool updateLand(Diorama& b, Frame& frame) {
  const MapCells& map = frame.map;
  const gen3::Cell player{int(std::floor(frame.focus.x / CELL)), int(std::floor(frame.focus.y / CELL))};
  moveLandToNewMap(b, map);
  const WholeKey key = wholeKeyOf(b, map);
  const auto kept = findWholeMap(b, map, key);
  showKept(b, frame, kept);
  planWhole(b, frame, key, kept, player);

  const std::optional<BuildInfo>& built = b.land.built;
  const bool hard = !built || built->map != map.id || built->def != map.def || !keepsShape(b, *built);
  if (hard && frame.late) return showFlatGround(b);
  if (!hard) updateView(b, frame, player);
  if (!b.wholes.pre) watchPace(b, hard);
  if (hard) {
    buildArrival(b, frame, key);
    return (built && built->map == map.id) || showFlatGround(b);
  }
  stepPrebuild(b, frame);
  stepWhole(b);
  planNeighbour(b, frame);
  if (std::exchange(b.wholes.finished, false)) showKept(b, frame, findWholeMap(b, map, key));
  return true;
}

}  // namespace voxel
