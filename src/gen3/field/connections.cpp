#include "gen3/field/connections.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Connections::cardinal(std::string_view direction) -> std::string_view { return {}; }
auto Connections::each(const MapDef* def) -> std::vector<Connection> { return {}; }
auto Connections::sizeOf(const MapDef& def) -> Cell { return {}; }
auto Connections::incoming(const MapDef& source, std::string_view dir, int x, int y, const Lookup& lookup) -> std::optional<Incoming> {
  return {};
}
auto Connections::localPos(const MapState::Neighbour& neighbour, int x, int y, Cell source) -> std::optional<Cell> { return {}; }
auto Connections::atPos(const std::vector<MapState::Neighbour>& neighbours, int x, int y, Cell source) -> std::optional<At> { return {}; }

}  // namespace gen3
