#include "gen3/field/heal_locations.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto HealLocations::get(int id) -> const HealLocation* { return {}; }
auto HealLocations::model() -> std::string_view { return {}; }
auto HealLocations::applyToSession(Gen3Session& session, int id) -> bool { return {}; }
void HealLocations::normalizeSession(Gen3Session& session) {}
auto HealLocations::install(const Value& pack) -> int { return {}; }
void HealLocations::invalidate() {}

}  // namespace gen3
