// Which landscape is drawn, and what is built in this frame.
#include "voxel/bridge.hpp"

namespace voxel {

// Over an edge the old land goes on, moved by as much as the maps lie apart.
static void crossEdge(Bridge& b, const MapCells& map) {
  Land& land = b.land;
  if (!land.built || land.built->map == map.id) return;
  const Look look = lookOf(b, map.def.get());
  if (land.built->look.heightScale != look.heightScale || land.built->look.relief != look.relief) return;
  const auto& around = *map.world();
  const auto last = std::ranges::find(around, land.built->map, &gen3::MapState::Placed::id);
  if (last == around.end()) return;
  b.job = nullptr;  // it lies where the last map did
  land.shiftX += last->ox * CELL, land.shiftY += last->oy * CELL;
  Built& built = *land.built;
  built.cells = built.cells.moved(last->ox, last->oy);
  built.map = map.id, built.def = map.def;
  built.world = nullptr;  // so that it is built anew soon
}

bool keepLand(Bridge& b, Frame& frame) {
  constexpr int SOON = 3, SLACK = 5;
  constexpr double SLICE = .003, HOLE = .009;  // seconds
  const MapCells& map = frame.map;
  crossEdge(b, map);
  const Land& land = b.land;
  const Look look = lookOf(b, map.def.get());
  const bool hard = !land.built || !land.grid || land.built->map != map.id || land.built->def != map.def ||
                    land.built->look.heightScale != look.heightScale || land.built->look.relief != look.relief;
  if (hard) {
    if (frame.late) return false;
    b.job = nullptr;
    buildNow(b, {map, Probe(b, frame.shot), frame.cells.grown(2)});
    return land.built && land.built->map == map.id;
  }
  if (!b.job && frame.settled && needsRebuild(b, map, frame.cells.grown(SOON)))
    start(b, b.job, {map, Probe(b, frame.shot), frame.cells.grown(SLACK)});
  if (b.job) step(b, b.job, needsRebuild(b, map, frame.cells) ? HOLE : SLICE);
  return true;
}

}  // namespace voxel
