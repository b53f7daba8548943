/*
 * Reads the connections of a map definition and translates cells across map edges. `of` turns the
 * different forms of connection tables into one list with compass directions, which `incoming`
 * searches for the neighbour at a given place on an edge. `atPos` works on neighbours already
 * loaded: it picks one whose edge the position has crossed and lets `localPos` convert the
 * position into that map's cells. Nothing here keeps state.
 */
#include "gen3/field/connections.hpp"

namespace gen3 {

std::string_view Connections::cardinal(std::string_view direction) {
  // The result is the table's own compass word, not a view of the argument, so a Connection does
  // not depend on the text it was read from.
  for (const Direction& known : DIRECTIONS)
    if (direction == known.name || direction == known.compass) return known.compass;
  return {};
}

// A list of rows, entries by direction, or both in one table: the list comes first, then the entries in the order of their keys.
std::vector<Connection> Connections::of(const MapDef* def) {
  std::vector<Connection> found;
  if (!def || !def->connections) return found;
  const Table& table = *def->connections;
  auto take = [&](std::string_view direction, const Value& row) {
    const std::string_view dir = cardinal(direction);
    const Value map = row.isText() ? row : row["map"].isText() ? row["map"] : row["mapId"];
    if (dir.empty() || !map.isText()) return;
    found.push_back({dir, std::string(map.text()), row.isText() ? 0 : row["offset"].whole()});
  };
  for (int i = 1; i <= int(table.length()); ++i) {
    const Value row = table.get(i);
    // A plain text in the list names a map but no direction, so it is skipped; under a direction
    // key it is accepted, with offset 0.
    if (!row.isText()) take(row["dir"].isText() ? row["dir"].text() : row["direction"].text(), row);
  }
  static constexpr std::string_view KEYS[] = {"down", "east", "left", "north", "right", "south", "up", "west"};
  for (std::string_view key : KEYS)
    if (const Value row = table.get(key); !row.isNone()) take(key, row);
  return found;
}

Cell Connections::sizeOf(const MapDef& def) {
  if (const LayoutNative* layout = def.midLayout.get()) return {layout->width, layout->height};
  // Without a layout the defined size is doubled to get cells: 10 by 8 becomes 20 by 16.
  return {def.width * 2, def.height * 2};
}

// Both ends of the span count; the caller then finds that the last one lies outside of the neighbour.
auto Connections::incoming(const MapDef& source, std::string_view dir, int x, int y, const Lookup& lookup) -> std::optional<Incoming> {
  const std::string_view edge = cardinal(dir);
  if (edge.empty()) return {};
  const Cell size = sizeOf(source);
  const bool across = edge == "north" || edge == "south";
  const int at = across ? x : y, span = across ? size.x : size.y;
  for (Connection& connection : of(&source)) {
    if (connection.dir != edge) continue;
    Ref<MapDef> def = lookup(connection.map);
    if (!def) continue;
    const Cell next = sizeOf(*def);
    // With offset 4, a neighbour 20 cells long and a span of 30, positions 4 to 24 pass.
    if (at < std::max(connection.offset, 0) || at > std::min(span, (across ? next.x : next.y) + connection.offset)) continue;
    return Incoming{std::move(connection), std::move(def)};
  }
  return {};
}

std::optional<Cell> Connections::localPos(const MapState::Neighbour& neighbour, int x, int y, Cell source) {
  // The offset is taken off along the shared edge, and the other coordinate continues from the
  // neighbour's near side. Going north into a map 20 cells high, y = -1 becomes 19.
  const Cell size = sizeOf(*neighbour.def);
  const int offset = neighbour.offset;
  Cell at;
  if (neighbour.dir == "north")
    at = {x - offset, size.y + y};
  else if (neighbour.dir == "south")
    at = {x - offset, y - source.y};
  else if (neighbour.dir == "west")
    at = {size.x + x, y - offset};
  else if (neighbour.dir == "east")
    at = {x - source.x, y - offset};
  else
    return {};
  const bool across = neighbour.dir == "north" || neighbour.dir == "south";
  const int along = across ? at.x : at.y;
  if (along < 0 || along >= (across ? size.x : size.y)) return {};
  return at;
}

auto Connections::atPos(const std::vector<MapState::Neighbour>& neighbours, int x, int y, Cell source) -> std::optional<NeighbourCell> {
  for (const MapState::Neighbour& next : neighbours) {
    const bool beyond = next.dir == "north"   ? y < 0
                        : next.dir == "south" ? y >= source.y
                        : next.dir == "west"  ? x < 0
                        : next.dir == "east"  ? x >= source.x
                                              : false;
    if (!beyond || !next.def) continue;
    // Past a corner two edges are crossed, so a neighbour that does not reach the position gives
    // way to the next. The result points into `neighbours` and is valid only as long as that list
    // is unchanged.
    if (const auto at = localPos(next, x, y, source)) return NeighbourCell{&next, *at};
  }
  return {};
}

}  // namespace gen3
