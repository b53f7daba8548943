/*
 * Checks how the backdrop of a battle is chosen and which picture stands in when the wanted one is
 * absent. The first test goes in two steps: the ground is found from the facts about the place,
 * then the opponent, the scene or a special battle may replace it. Each row gets a bench of its
 * own, because the same place can give different results in different editions. The second test
 * hands over a predicate that tells which pictures exist and looks at the name that comes back.
 */
#include "gen3/battle/terrain.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// From the player's cell, the map's kind and type, and the opponent to the backdrop.
TEST(Terrain, IsThatOfThePlace) {
  static constexpr int ROUTE = 3, UNDERGROUND = 4, OCEAN_ROUTE = 6, INDOOR = 8;
  struct Case {
    std::string_view edition, cell;
    Value type;
    std::string_view kind, backdrop;
    bool surfing = false;
    int scene = 0;
    std::optional<int> trainerClass = {};
    std::string_view battle = {};
  };
  // Neighbouring rows often differ in one thing, so that a failure points at the rule:
  // SHALLOW_WATER is sand in brakken but plain in torvane, and the ocean bridge gives water only
  // to someone surfing.
  const Case cases[] = {
      {"brakken", "CYCLING_ROAD_PULL_DOWN_GRASS", INDOOR, "indoor", "grass"},
      {"brakken", "SHALLOW_WATER", ROUTE, "route", "sand"},
      {"torvane", "SHALLOW_WATER", ROUTE, "route", "plain"},
      {"brakken", "NORMAL", OCEAN_ROUTE, "route", "plain"},
      {"brakken", "POND_WATER", ROUTE, "route", "pond"},
      {"brakken", "POND_WATER", {}, "cave", "pond"},  // the type follows from the kind
      {"brakken", "NORMAL", {}, "cave", "cave"},
      {"brakken", "", UNDERGROUND, "", "grass"},  // without a cell the type does not count
      {"garrith", "", UNDERGROUND, "", "building"},
      {"brakken", "", {}, "", "building"},
      {"torvane", "BRIDGE_OVER_POND_MED_EDGE_1", ROUTE, "route", "pond", true},
      {"garrith", "BRIDGE_OVER_POND_MED_EDGE_1", ROUTE, "route", "plain", true},
      {"torvane", "BRIDGE_OVER_OCEAN", ROUTE, "route", "water", true},
      {"torvane", "BRIDGE_OVER_OCEAN", ROUTE, "route", "plain"},
      // Places with a backdrop of their own.
      {"brakken", "NORMAL", ROUTE, "route", "leader", false, 0, 84},
      {"garrith", "NORMAL", ROUTE, "route", "champion", false, 0, 32},
      {"brakken", "NORMAL", ROUTE, "route", "indoor_2", false, 3, 1},
      {"brakken", "NORMAL", UNDERGROUND, "cave", "plain", false, 9},
      {"torvane", "NORMAL", UNDERGROUND, "cave", "cave", false, 9},
      {"torvane", "NORMAL", ROUTE, "route", "frontier", false, 1, {}, "frontier"},
      {"velmar", "NORMAL", ROUTE, "route", "sea_titan", false, 0, {}, "landTitan"},
      {"garrith", "NORMAL", ROUTE, "route", "land_titan", false, 0, {}, "landTitan"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(std::string(c.edition) + " " + std::string(c.cell) + " " + std::string(c.backdrop));
    tests::Gen3Bench bench(c.edition);
    bench.game->player->surfing = c.surfing;
    auto facts = table({{"mapType", c.type}});
    // Empty fields are left out of the facts altogether, so that the rows without a cell or a kind
    // test a missing entry and not an empty one.
    if (!c.cell.empty()) facts->set("mapBehavior", MB::strictId(c.cell));
    if (!c.kind.empty()) facts->set("mapKind", c.kind);
    Gen3BattleState st;
    // A row without a trainer class is a wild battle, so the class decides both values and they
    // cannot disagree.
    st.wild = !c.trainerClass;
    st.trainerClass = c.trainerClass;
    if (!c.battle.empty()) st.kinds->set(c.battle, true);
    const int backdrop = Terrain::backdrop(*bench.game, st, Terrain::ground(*bench.game, facts), c.scene);
    EXPECT_EQ(Terrain::nameOf(bench.game->profile(), backdrop), c.backdrop);
  }
}

TEST(Terrain, ShowsWhatTheCartridgeHas) {
  const Profile& brakken = Profile::of("brakken");
  // The number of elite_four_1 in this edition, and the backdrop wanted unless a check names
  // another.
  enum { FIRST_OF_FOUR = 15 };
  auto nearestBackdrop = [&](std::initializer_list<std::string_view> there, int backdrop = FIRST_OF_FOUR) {
    // The search asks for one name at a time, so the order of the list has no weight: indoor_2
    // wins below although building comes first.
    auto has = [&](std::string_view name) { return std::ranges::find(there, name) != there.end(); };
    return Terrain::nearestBackdrop(brakken, backdrop, has);
  };
  EXPECT_EQ(nearestBackdrop({"building", "indoor_2"}), "indoor_2");
  EXPECT_EQ(nearestBackdrop({"grass"}), "grass");
  // When no substitute exists either, the wanted name itself comes back, although it is not in the
  // list.
  EXPECT_EQ(nearestBackdrop({"cave"}), "elite_four_1");  // no picture would do: the code that draws it has a plain field
  EXPECT_EQ(nearestBackdrop({"cave"}, Terrain::MOUNTAIN), "cave");
  EXPECT_EQ(nearestBackdrop({"grass"}, 25), "building");  // no backdrop has this number
}

}  // namespace gen3
