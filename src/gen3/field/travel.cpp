/*
 * Gives methods of `Travel` bodies that do nothing: those with a result return its zero value, so
 * 0, false or null, and the others leave the field as it is. A caller therefore sees no flight
 * destination, no forced movement and no change of map. The files for cells, flying, respawning
 * and water define the same methods in full, and a program can hold only one definition of each.
 */
#include "gen3/field/travel.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Travel::installFlyDestinations(const Value& pack) -> int { return {}; }
auto Travel::flyDestinationsMounted() -> bool { return {}; }
void Travel::invalidateFlyDestinations() {}
auto Travel::flyDestination(const Value& section) -> const FlyDestination* { return {}; }
auto Travel::flyTo(const Value& section, const Value& dez, const FlyDestination* dest) -> bool { return {}; }
void Travel::rideWaterfall(std::string_view dir, int delay) {}
void Travel::updateWaterfall() {}
auto Travel::forcedMovementPending() const -> bool { return {}; }
void Travel::setMetatile(int x, int y, int mid, bool impassable) {}
void Travel::clearMetatiles(LayoutNative* layout) {}
auto Travel::pollMapChange() -> bool { return {}; }
void Travel::clearTempFieldEventData(std::string_view map) {}
auto Travel::pollSafariBalls() -> bool { return {}; }
void Travel::respawnAtHeal(const Respawn& options) {}
void Travel::resetBikeRoadAfterTravel() {}
void Travel::resetEliteFour() {}
void Travel::setHealPoint(std::string_view map, int x, int y) {}
auto Travel::setRespawn(int healLocation) -> bool { return {}; }

}  // namespace gen3
