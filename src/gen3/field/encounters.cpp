#include "gen3/field/encounters.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

Encounters::Encounters(Field& field) : field_(field) {}
Encounters::~Encounters() = default;

auto Encounters::tableFor(std::string_view map) -> Value { return {}; }
auto Encounters::terrainAt(int cx, int cy) -> std::string_view { return {}; }
void Encounters::noteGrass(int cx, int cy) {}
auto Encounters::onStep(int cx, int cy) -> std::optional<WildEncounter> { return {}; }
auto Encounters::rollSweetScent(std::string_view map, std::string_view terrain) -> std::optional<WildEncounter> { return {}; }
auto Encounters::rollRocks(std::string_view map) -> std::optional<WildEncounter> { return {}; }
auto Encounters::hasFishingMons(std::string_view map) -> bool { return {}; }
auto Encounters::rollFishing(std::string_view map, int rod, int spotX, int spotY) -> std::optional<WildEncounter> { return {}; }
auto Encounters::sweetScentFacility(std::string_view map) -> std::optional<bool> { return {}; }
void Encounters::setWildBattle(int species, int level, int item) {}
auto Encounters::takePendingWild() -> std::optional<WildEncounter> { return {}; }
void Encounters::resetRateModifiers() {}

}  // namespace gen3
