#include "gen1/scripts/route.hpp"

#include <charconv>

namespace gen1 {

using core::Cell;

static constexpr std::string_view DIRECTIONS[] = {"up", "down", "left", "right"};
static constexpr size_t LONGEST = 1000;  // of what a mod may write

static std::string_view known(std::string_view direction) {
  auto found = std::find(std::begin(DIRECTIONS), std::end(DIRECTIONS), direction);
  return found == std::end(DIRECTIONS) ? std::string_view() : *found;
}

Route routeFrom(const Value& written) {
  Route route;
  auto add = [&](std::string_view direction, size_t count) {
    if (std::string_view way = known(direction); !way.empty()) route.insert(route.end(), std::min(count, LONGEST), way);
  };
  if (const Table* cells = written.table())
    for (size_t i = 1; i <= std::min(cells->length(), LONGEST); ++i) add(cells->get(double(i)).text(), 1);

  std::string_view text = written.text(), pending;
  while (!text.empty()) {
    std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(word.size() + 1, text.size()));
    size_t count = 0;
    if (std::from_chars(word.data(), word.data() + word.size(), count).ec == std::errc()) {
      add(std::exchange(pending, {}), count);
    } else {
      add(std::exchange(pending, word), 1);
    }
  }
  add(pending, 1);
  return route;
}

Route straightRoute(Cell from, Cell to) {
  int across = std::abs(to.x - from.x), along = std::abs(to.y - from.y);
  Route route;
  while (across + along > 0) {
    bool horizontal = across > 0 && across >= along;
    route.push_back(horizontal ? (to.x > from.x ? "right" : "left") : (to.y > from.y ? "down" : "up"));
    --(horizontal ? across : along);
  }
  return route;
}

Route routeAround(const Overworld& ow, const Actor& walker, Cell to) {
  const Cell from{walker.cellX, walker.cellY};
  if (!ow.map || !ow.map->inBounds(from.x, from.y) || !ow.map->inBounds(to.x, to.y)) return straightRoute(from, to);
  auto place = [&](Cell cell) { return size_t(cell.y) * size_t(ow.map->widthCells) + size_t(cell.x); };
  std::vector<int8_t> cameBy(place({ow.map->widthCells - 1, ow.map->grid->heightCells() - 1}) + 1, -1);
  std::vector<Cell> reached{from};
  auto free = [&](Cell cell) {
    bool player = ow.player && ow.player->cellX == cell.x && ow.player->cellY == cell.y;
    return ow.map->isWalkableCell(cell.x, cell.y) && !player && !ow.npcAtCell(cell.x, cell.y);
  };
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
  Route rest(route.begin() + long(same), route.end());
  ow.scriptMove(actor, route[0], int(same),
                [&ow, actor, rest = std::move(rest), done = std::move(done)] { walkRoute(ow, actor, rest, done); });
}

}  // namespace gen1
