/*
 * Keeps one roaming creature as a table in the session and moves it from map to map. `release`
 * creates the table, `tryEncounter` builds a description for a battle from it, and `onBattleEnd`
 * writes HP and status back or makes it inactive. The hooks find it through `activeRoamer`, so
 * they do nothing once it is inactive.
 */
#include "gen3/field/roamer.hpp"

#include "gen3/creatures/party.hpp"

namespace gen3 {

static constexpr int LEVEL = 50, MET_ONE_IN = 4, ANYWHERE_ONE_IN = 16;

static Table* activeRoamer(const Gen3Session& session) {
  return session.roamer && session.roamer->get("active").truthy() ? session.roamer.get() : nullptr;
}

void WanderingDez::release(int species) {
  if (!game_.session || !game_.kivvet) return;
  // A whole creature is made, but the table takes just its personality, IVs and full HP.
  const Ref<Creature> dez = Party::make(*game_.kivvet, game_.rng, species, LEVEL, {});
  game_.session->roamer = table(
      {{"active", true}, {"species", species}, {"level", LEVEL}, {"personality", dez->personality}, {"ivs", dez->ivs}, {"hp", dez->maxHp}});
  moveToNextMap(*game_.session->roamer, true);
}

// `routes` lists for each map that the creature visits the maps it can reach from there.
void WanderingDez::moveToNextMap(Table& roamer, bool anywhere) {
  const Ref<Table> places = game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/roamer/locations.tdat");
  const Table* routes = places ? places->get("routes").table() : nullptr;
  if (!routes || !routes->size()) return;
  const Table* near = routes->get(roamer.get("map")).table();
  // The list counts from 1 and the draw from 0: with three neighbours, 0 to 2 become 1 to 3. A map
  // without neighbours falls through to the draw from all maps.
  if (!anywhere && near && near->length()) {
    roamer.set("map", near->get(draw(int(near->length())) + 1));
    return;
  }
  int left = draw(int(routes->size()));
  for (const auto& [map, next] : *routes)
    if (left-- == 0) roamer.set("map", map);
}

Value WanderingDez::tryEncounter(Gen3Session& session, std::string_view map, std::string_view) {
  const Table* own = activeRoamer(session);
  // The draw comes last, so no random number is used up on other maps.
  if (!own || !(own->get("map") == map) || draw(MET_ONE_IN) != 0) return {};
  auto met = table({{"roamer", true}, {"item", 0}});
  for (const char* field : {"species", "level", "personality", "hp", "status", "sleep"}) met->set(field, own->get(field));
  // The cartridge keeps only one byte of the six IVs: all of HP and the lowest three bits of attack. The rest are 0.
  const Value born = own->get("ivs");
  auto ivs = make<SixStats>();
  ivs->hp = born["hp"].whole() & 31;
  // An attack IV of 29 becomes 5 here; the session's table keeps the 29.
  ivs->atk = born["atk"].whole() & 7;
  met->set("ivs", ivs);
  return met;
}

void WanderingDez::onContinue(Gen3Session& session, std::string_view) {
  // The map is still none if the routes could not be read at the release.
  if (Table* own = activeRoamer(session); own && own->get("map").isNone()) moveToNextMap(*own, true);
}

void WanderingDez::onMapChange(Gen3Session& session, std::string_view) {
  if (Table* own = activeRoamer(session)) moveToNextMap(*own, draw(ANYWHERE_ONE_IN) == 0);
}

void WanderingDez::onBattleEnd(Gen3Session& session, const Value& dez, std::string_view result, const Value&, const Value&) {
  Table* own = activeRoamer(session);
  if (!own) return;
  const auto* met = dez.as<Creature>();
  if (result == "catch" || result == "caught" || (met && met->hpLeft() <= 0)) {
    own->set("active", false);
    return;
  }
  if (!met) return;
  own->set("hp", met->hpLeft());
  own->set("status", met->get("status"));
  own->set("sleep", met->get("sleep"));
  moveToNextMap(*own, true);
}

}  // namespace gen3
