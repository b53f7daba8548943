#include "gen3/field/warp.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

void Warp::clear() {}
void Warp::update() {}
void Warp::request(std::string_view map, int x, int y, std::string_view facing, const WarpOptions& options) {}
auto Warp::startTeleport(std::string_view map, int x, int y, Cell from) -> bool { return {}; }
auto Warp::startFall(std::string_view map, int x, int y, Cell from) -> bool { return {}; }
void Warp::startEscapeRope(std::string_view map, int x, int y, Arrival done) {}
void Warp::startDive(std::string_view map, int x, int y) {}
auto Warp::fadeModes(std::string_view destMap) const -> FadeModes { return {}; }
void Warp::mapTransition(std::string_view destMap, std::function<void()> onSetUp) {}
void Warp::releaseField() {}

}  // namespace gen3
