/*
 * Finds the shortest way between two cells by a breadth-first search, and walks a route as a chain
 * of scripted moves, each starting the next when it is over. Where the search cannot help, because
 * an end is off the map or the target is not reached, the straight route is the answer.
 */
#include "gen1/scripts/route.hpp"

namespace gen1 {

using core::Cell;

static constexpr std::string_view DIRECTIONS[] = {"up", "down", "left", "right"};

Route routeAround(const Overworld& ow, const Actor& walker, Cell to) {
  const Cell from{walker.cellX, walker.cellY};
  if (!ow.map || !ow.map->inBounds(from.x, from.y) || !ow.map->inBounds(to.x, to.y)) return straightRoute(from, to);
  auto place = [&](Cell cell) { return size_t(cell.y) * size_t(ow.map->widthCells) + size_t(cell.x); };
  // The place of the bottom right cell plus one is the number of cells; -1 marks a cell not
  // reached yet.
  std::vector<int8_t> cameBy(place({ow.map->widthCells - 1, ow.map->grid->heightCells() - 1}) + 1, -1);
  std::vector<Cell> reached{from};
  auto free = [&](Cell cell) {
    bool player = ow.player && ow.player->cellX == cell.x && ow.player->cellY == cell.y;
    return ow.map->isWalkableCell(cell.x, cell.y) && !player && !ow.npcAtCell(cell.x, cell.y);
  };
  // 4 is no direction: it only marks the start as reached, so that no step leads back into it. A
  // target equal to the start gives an empty route.
  cameBy[place(from)] = 4;
  for (size_t i = 0; i < reached.size() && cameBy[place(to)] < 0; ++i)
    for (int8_t way = 0; way < 4; ++way) {
      Cell next = reached[i] + core::towards(DIRECTIONS[way]);
      if (!ow.map->inBounds(next.x, next.y) || cameBy[place(next)] >= 0 || !free(next)) continue;
      cameBy[place(next)] = way;
      reached.push_back(next);
    }
  if (cameBy[place(to)] < 0) return straightRoute(from, to);
  Route route;
  for (Cell at = to; at != from;) {
    std::string_view way = DIRECTIONS[cameBy[place(at)]];
    route.push_back(way);
    at = at + core::towards(core::opposite(way));
  }
  std::reverse(route.begin(), route.end());
  return route;
}

void walkRoute(Overworld& ow, const Ref<Actor>& actor, const Route& route, std::function<void()> done) {
  if (route.empty()) {
    if (done) done();
    return;
  }
  size_t same = 1;
  while (same < route.size() && route[same] == route[0]) ++same;
  // Up, up, left becomes a walk of two up, with left as the rest for the next call.
  Route rest(route.begin() + long(same), route.end());
  ow.scriptMove(actor, route[0], int(same),
                [&ow, actor, rest = std::move(rest), done = std::move(done)] { walkRoute(ow, actor, rest, done); });
}

}  // namespace gen1
