// `Connections`: how maps join at their edges. Pure functions on map definitions; all positions are in cells.
#pragma once

#include <functional>

#include "gen3/session/cells.hpp"
#include "gen3/session/map_state.hpp"

namespace gen3 {

struct Connection {
  std::string_view dir;  // "north" "south" "west" "east": the edge of the map that has it
  std::string map;
  int offset = 0;  // of the neighbour along that edge, in cells
};

struct Connections {
  using Lookup = std::function<Ref<MapDef>(std::string_view map)>;  // null: no such map

  static std::string_view cardinal(std::string_view direction);  // also "up" …; empty for any other word
  static std::vector<Connection> of(const MapDef* def);
  static Cell sizeOf(const MapDef& def);
  struct Incoming {
    Connection connection;
    Ref<MapDef> def;
  };
  static std::optional<Incoming> incoming(const MapDef& source, std::string_view dir, int x, int y, const Lookup& lookup);
  static std::optional<Cell> localPos(const MapState::Neighbour& neighbour, int x, int y, Cell source);  // `source`: its size
  struct NeighbourCell {
    const MapState::Neighbour* neighbour;
    Cell cell;
  };
  static std::optional<NeighbourCell> atPos(const std::vector<MapState::Neighbour>& neighbours, int x, int y, Cell source);
};

}  // namespace gen3
