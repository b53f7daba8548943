/*
 * Picks the ground on which a battle takes place and the picture behind it. `ground` turns facts
 * about the map and the player's cell into a ground; `backdrop` keeps that ground or replaces it
 * by a special place, depending on the kind of battle, the trainer and the map's scene. Both share
 * one numbering: the grounds come first and the edition's own places follow. `nameOf` turns such a
 * number back into a name, and `nearestBackdrop` swaps it for a similar one if there is no
 * picture. A number is therefore only good with the profile that made it.
 */
#include "gen3/battle/terrain.hpp"

#include "gen3/battle/kinds.hpp"
#include "gen3/session/behaviors.hpp"
#include "gen3/session/field_port.hpp"
#include "import/cell_codes.hpp"

namespace gen3 {
namespace {

// The values are compared with the numeric `mapType` of the facts, so they must keep their
// numbers. 7 has no name here and is treated like an open map.
enum MapType : int { TOWN = 1, CITY, ROUTE, UNDERGROUND, SEA_FLOOR, OCEAN_ROUTE, INDOOR = 8, SECRET_BASE };

struct MapKind {
  std::string_view name;
  MapType type;
  Terrain::Ground ground;
};
// `type` is used when a cell is known and goes through groundOf; `ground` is the direct answer
// when there is no cell.
constexpr MapKind KINDS[] = {{"town", TOWN, Terrain::GRASS},
                             {"city", CITY, Terrain::GRASS},
                             {"route", ROUTE, Terrain::GRASS},
                             {"cave", UNDERGROUND, Terrain::CAVE},
                             {"underground", UNDERGROUND, Terrain::CAVE},
                             {"water", OCEAN_ROUTE, Terrain::WATER},
                             {"ocean", OCEAN_ROUTE, Terrain::WATER},
                             {"indoor", INDOOR, Terrain::BUILDING},
                             {"building", INDOOR, Terrain::BUILDING},
                             {"secret_base", SECRET_BASE, Terrain::BUILDING}};

const MapKind* kindNamed(std::string_view name) {
  const auto found = std::ranges::find(KINDS, name, &MapKind::name);
  return found == std::end(KINDS) ? nullptr : found;
}

// In the order of the ground numbers, because nameOf uses a ground directly as the index.
constexpr std::string_view GROUNDS[] = {"grass", "long_grass", "sand", "underwater", "water",
                                        "pond",  "mountain",   "cave", "building",   "plain"};
constexpr int FIRST_PLACE = int(std::size(GROUNDS));

struct Backdrops {  // backdrops besides those of the grounds
  // A place's number is FIRST_PLACE plus its index here, so the order matters and a gap is held
  // open by an empty name. "gym" is 10 + 1 = 11 for KESTMAR but 10 + 6 = 16 for DUNMERE.
  std::array<std::string_view, 13> places;
  // A name used here must also stand in `places`, where `backdrop` looks up its number.
  std::array<std::string_view, 9> ofScenes;  // by a map's `battleType`; empty: the ground's
};
constexpr Backdrops KESTMAR{
    {"link", "gym", "leader", "indoor_2", "indoor_1", "elite_four_1", "elite_four_2", "elite_four_3", "elite_four_4", "champion"},
    {"", "gym", "indoor_1", "indoor_2", "elite_four_1", "elite_four_2", "elite_four_3", "elite_four_4", "link"}},
    DUNMERE{{"frontier", "land_titan", "sea_titan", "sky_titan", "leader", "champion", "gym", "land_team", "sea_team", "elite_four_1",
             "elite_four_2", "elite_four_3", "elite_four_4"},
            {"", "gym", "land_team", "sea_team", "elite_four_1", "elite_four_2", "elite_four_3", "elite_four_4", "frontier"}},
    DUNLOW{{"tower", "land_titan", "sea_titan", "", "leader", "champion", "gym", "land_team", "sea_team", "elite_four_1", "elite_four_2",
            "elite_four_3", "elite_four_4"},
           {"", "gym", "land_team", "sea_team", "elite_four_1", "elite_four_2", "elite_four_3", "elite_four_4", "tower"}};

// dunlow() is asked first, since a profile may answer to dunmere() as well.
const Backdrops& backdropsOf(const Profile& profile) { return profile.dunlow() ? DUNLOW : profile.dunmere() ? DUNMERE : KESTMAR; }

// A surfing player on a bridge's cell is on the water below it.
std::optional<int> belowBridge(const Profile& profile, int cell) {
  if (import::isOneOf(cell, {"BRIDGE_OVER_OCEAN"})) return Terrain::WATER;
  if (import::isOneOf(cell, {"BRIDGE_OVER_POND_LOW", "BRIDGE_OVER_POND_MED", "BRIDGE_OVER_POND_HIGH"})) return Terrain::POND;
  // The edge cells and the two bridges below do not count for this edition.
  if (profile.dunlow()) return {};
  if (import::isOneOf(cell, {"BRIDGE_OVER_POND_MED_EDGE_1", "BRIDGE_OVER_POND_MED_EDGE_2", "BRIDGE_OVER_POND_HIGH_EDGE_1",
                             "BRIDGE_OVER_POND_HIGH_EDGE_2"}))
    return Terrain::POND;
  if (import::isOneOf(cell, {"UNUSED_BRIDGE", "BIKE_BRIDGE_OVER_BARRIER"})) return Terrain::WATER;
  return {};
}

// The cell's own grass or sand goes before the map's type, and the type before water and mountain.
// Only open maps get past the switch.
int groundOf(const Game& game, int cell, int mapType) {
  const Profile& profile = game.profile();
  const bool surfable = Behaviors::isSurfable(cell);
  auto is = [&](std::initializer_list<std::string_view> names) { return import::isOneOf(cell, names); };
  if (is({"TALL_GRASS", "CYCLING_ROAD_PULL_DOWN_GRASS"})) return Terrain::GRASS;
  if (is({"LONG_GRASS"})) return Terrain::LONG_GRASS;
  if (is({"SAND", "DEEP_SAND"}) || (!profile.dunmere() && is({"SHALLOW_WATER"}))) return Terrain::SAND;
  switch (mapType) {
    case UNDERGROUND:
      return is({"INDOOR_ENCOUNTER"}) ? Terrain::BUILDING : surfable ? Terrain::POND : Terrain::CAVE;
    case INDOOR:
    case SECRET_BASE:
      return Terrain::BUILDING;
    case SEA_FLOOR:
      return Terrain::UNDERWATER;
    case OCEAN_ROUTE:
      return surfable ? Terrain::WATER : Terrain::PLAIN;
    default:
      break;
  }
  // Has to come before the general test for surfable cells, which would make a pond of them.
  if (is({"FAST_WATER", "DEEP_WATER", "INTERIOR_DEEP_WATER", "OCEAN_WATER"})) return Terrain::WATER;
  if (surfable) return Terrain::POND;
  if (is({"MOUNTAIN_TOP"})) return Terrain::MOUNTAIN;
  // Bridges, the desert and sandstorms matter only to the editions that remain after this line.
  if (!profile.dunmere()) return Terrain::PLAIN;

  constexpr int SANDSTORM = 8;
  // On foot the bridge itself is the ground, so its cell falls through to the tests below.
  if (game.player->surfing)
    if (const auto below = belowBridge(profile, cell)) return *below;
  const std::string desert = game.catalog.forConst("MAP_SAND_ROUTE");
  if (!desert.empty() && game.map.current == desert) return Terrain::SAND;
  // The weather comes from the field where there is one, otherwise from the session, and is 0
  // without either. One edition always uses the session's.
  const int weather = !profile.dunlow() && game.field ? game.field->weather() : game.session ? game.session->weather : 0;
  return weather == SANDSTORM ? Terrain::SAND : Terrain::PLAIN;
}

}  // namespace

// The most exact fact wins: a given number, then the cell, then the kind of map. With none of them
// the battle is indoors.
int Terrain::ground(const Game& game, const Value& facts) {
  const Value given = facts["terrain"], cell = facts["mapBehavior"], type = facts["mapType"], kind = facts["mapKind"];
  if (given.isNumber()) return given.whole();
  if (cell.isNone() && type.isNone() && kind.isNone()) return BUILDING;
  // A missing kind is read as "town", while an unknown name gives null. The two end differently
  // below: grass for the first, a building for the second.
  const MapKind* known = kindNamed(kind.text("town"));
  // A cell with the kind "cave" but no type is judged as UNDERGROUND, so it becomes a cave or a
  // pond. Without a usable type or kind the map counts as a town.
  if (cell.isNumber()) return groundOf(game, cell.whole(), type.isNumber() ? type.whole() : known ? known->type : TOWN);
  if (kind.isNone() && game.profile().dunlow()) return BUILDING;
  return known ? known->ground : BUILDING;
}

// The tests run from the most special battle to the most ordinary, and the first match decides:
// linked and facility battles, scripted opponents, a leader's or champion's class, then the map's
// scene.
int Terrain::backdrop(const Game& game, const Gen3BattleState& st, int ground, int mapScene) {
  const Profile& profile = game.profile();
  const Backdrops& all = backdropsOf(profile);
  // A name that is not in the list gives 10 + 13 = 23, one past the last place, for which nameOf
  // has no name.
  auto named = [&](std::string_view name) { return FIRST_PLACE + int(std::ranges::find(all.places, name) - all.places.begin()); };
  auto is = [&](std::string_view kind) { return hasKind(st, kind); };

  if (st.link || st.battleTower || st.eReader || (!profile.dunmere() && st.trainerTower) ||
      (profile.dunmere() && !profile.dunlow() && (is("frontier") || is("recordedLink"))))
    return FIRST_PLACE;  // "link", "frontier" or "tower"
  if (!profile.dunmere() && st.kivdude) return GRASS;
  if (profile.dunlow() && (is("seaLandTitan") || is("landTitan") || is("seaTitan")))
    return named(profile.id == "velmar" ? "sea_titan" : "land_titan");
  if (profile.dunmere() && !profile.dunlow())
    for (const auto& [kind, name] : {std::pair("landTitan", "land_titan"), {"seaTitan", "sea_titan"}, {"skyTitan", "sky_titan"}})
      if (is(kind)) return named(name);
  // The classes are looked up by constant, because `trainerClass` holds the edition's own number.
  if (!st.wild && st.trainerClass)
    for (const auto& [constant, name] : {std::pair("TRAINER_CLASS_LEADER", "leader"), {"TRAINER_CLASS_CHAMPION", "champion"}})
      if (game.constantSet().id("trainer_classes", constant) == *st.trainerClass) return named(name);
  // A scene outside the table, such as -1, keeps the ground in some editions and gives the plain
  // in the others.
  if (mapScene < 0 || mapScene >= int(all.ofScenes.size())) return profile.dunmere() ? ground : int(PLAIN);
  const std::string_view scene = all.ofScenes[size_t(mapScene)];
  // Scene 0 has an empty name in all three tables, so an ordinary map shows its ground.
  return scene.empty() ? ground : named(scene);
}

std::string_view Terrain::nameOf(const Profile& profile, int backdrop) {
  const auto& places = backdropsOf(profile).places;
  // The result is also empty for a number inside the range whose place has no name.
  if (backdrop < 0 || backdrop >= FIRST_PLACE + int(places.size())) return {};
  return backdrop < FIRST_PLACE ? GROUNDS[backdrop] : places[size_t(backdrop - FIRST_PLACE)];
}

std::string_view Terrain::nearestBackdrop(const Profile& profile, int backdrop, FunctionRef<bool(std::string_view)> has) {
  struct Like {
    std::string_view name;
    std::array<std::string_view, 3> others;
  };
  // Substitutes in order of preference. Entries left out are empty strings, which the loop below
  // skips.
  static constexpr Like LIKE[] = {{"grass", {"plain"}},
                                  {"long_grass", {"grass", "plain"}},
                                  {"sand", {"grass", "plain"}},
                                  {"underwater", {"water", "pond"}},
                                  {"water", {"pond", "grass"}},
                                  {"pond", {"water", "grass"}},
                                  {"mountain", {"cave", "plain"}},
                                  {"cave", {"mountain", "plain"}},
                                  {"building", {"plain"}},
                                  {"plain", {"building"}},
                                  {"link", {"building", "plain"}},
                                  {"gym", {"building", "plain"}},
                                  {"leader", {"gym", "building"}},
                                  {"indoor_1", {"indoor_2", "building"}},
                                  {"indoor_2", {"indoor_1", "building"}},
                                  {"champion", {"leader", "indoor_1", "building"}}};
  const std::string_view own = nameOf(profile, backdrop);
  // Without a name there is nothing to compare, so `has` is not asked about this answer.
  if (own.empty()) return "building";
  if (has(own)) return own;
  const auto like = std::ranges::find(LIKE, own, &Like::name);
  // For places that LIKE does not list: "elite_four_2" tries "indoor_1", "indoor_2" and then
  // "building".
  const std::array<std::string_view, 3> hall{"indoor_1", "indoor_2", "building"};
  for (std::string_view other : like == std::end(LIKE) ? hall : like->others)
    if (!other.empty() && has(other)) return other;
  for (std::string_view last : {"building", "grass"})
    if (has(last)) return last;
  // Reached only if `has` refused everything, so a caller can get back a name for which there is
  // no picture.
  return own;
}

}  // namespace gen3
