/*
 * Checks how maps are laid out next to each other and what a change of map keeps or clears. Each
 * test starts a Journey at a chosen place, with the reason "new_game" or "continue" deciding how
 * the start is treated, and then reads the session, the flags and the field. Loading a map locks
 * the field, so tests wait with until() before they look at what is settled only after the
 * arrival.
 */
#include "gen3/field/map.hpp"

#include "gen3/field/doors.hpp"
#include "tests/gen3/field/journey_fixture.hpp"

namespace gen3 {
namespace {

TEST(Map, NeighbouringMapsArePlacedAroundTheCurrentOne) {
  tests::Journey way;
  way.begin("HOME_TOWN", 10, 3);
  Map& map = *way.field().map;
  const MapDef& town = *map.currentDef();
  const LayoutNative& route = *map.ensureMidLayout(way.id("ROUTE_1"));
  ASSERT_EQ(way.game->map.neighborList.size(), 1u);
  const auto& world = *way.game->map.world;
  ASSERT_GE(world.size(), 1u);
  EXPECT_EQ(world[0].id, way.id("ROUTE_1"));
  // The route lies to the north, so its origin is its own height above the town's. Row -1 of the
  // town is the route's last row, and row -2 is route.height - 2.
  EXPECT_EQ(world[0].oy, -route.height);
  for (int x : {0, 9, 17}) {
    const auto beyond = map.worldMidAt(x, -2, town);
    EXPECT_EQ(beyond.mid, route.midAt(x, route.height - 2));
    EXPECT_FALSE(beyond.outside);
  }
  // No map joins on the west side, so the cell counts as outside and takes what the town's own
  // layout gives beyond its edge.
  EXPECT_TRUE(map.worldMidAt(-1, 5, town).outside);
  EXPECT_EQ(map.worldMidAt(-1, 5, town).mid, town.midLayout->midAt(-1, 5));

  // Maps two edges away, as far as the view reaches.
  const auto far = map.computeWorld(way.id("HOME_TOWN"), 2, 15, route.height + 1);
  // A reach of one row more than the route's height crosses the whole route and touches the town
  // behind it. With 10 rows, below, only the route is left.
  ASSERT_EQ(far.size(), 2u);
  EXPECT_EQ(far[1].id, way.id("SECOND_TOWN"));
  EXPECT_EQ(far[1].ox, -10);
  EXPECT_EQ(map.computeWorld(way.id("HOME_TOWN"), 2, 15, 10).size(), 1u);
  const auto before = way.game->map.world;
  map.refreshWorld(10, 10, way.id("HOME_TOWN"));
  // The first steps let the refreshed list settle; only then is it compared with a later one.
  way.steps(3);
  const auto settled = way.game->map.world;
  way.steps(3);
  EXPECT_EQ(settled, way.game->map.world);  // the list is unchanged, so callers that compare it have nothing to do
}

TEST(Map, ASaveFromTheHallOfFameContinuesAtTheHealer) {
  tests::Journey way;
  Gen3Session& session = way.session();
  // While this is set, continuing ignores the saved cell (32, 8) and goes to the heal place. It is
  // cleared on the way, so the next continue is an ordinary one.
  session.continueWarpDeferred = true;
  session.healMap = way.id("PLAYERS_HOUSE_1F");
  session.healX = 6;
  session.healY = 5;
  way.begin("SECOND_TOWN", 32, 8, "up", "continue");
  ASSERT_GE(way.until([&] { return way.free(); }), 0);
  EXPECT_EQ(session.map, *session.healMap);
  EXPECT_EQ(way.cell(), (Cell{6, 5}));
  EXPECT_FALSE(session.continueWarpDeferred);
}

TEST(Map, TemporaryFlagsAreClearedOnTheNextMap) {
  constexpr int PASSING = 2, LASTING = 0x2E3, TEMP_VAR = 0x4003, STRENGTH = 0x805;
  tests::Journey way;
  const Flags& flags = way.game->flags;
  const Value store(way.game->session);
  auto mark = [&] {
    for (int flag : {PASSING, LASTING, STRENGTH}) flags.setFlag(store, flag, true);
    flags.setVar(store, TEMP_VAR, 5);
    way.session().diveWarp = table({{"map", "X"}, {"x", 1}, {"y", 1}});
  };
  mark();
  // Continuing a save is not entering a new map, so even the temporary flags and the dive warp
  // must survive it.
  way.begin("HOME_TOWN", 10, 3, "down", "continue");
  way.steps(2);
  EXPECT_TRUE(flags.getFlag(store, PASSING) && flags.getFlag(store, STRENGTH) && way.session().diveWarp);

  // A load that fails must change nothing: neither the session's map nor the flags that a real
  // change would clear.
  EXPECT_FALSE(way.field().map->load("BK_NOWHERE", {}));
  EXPECT_EQ(way.session().map, way.id("HOME_TOWN"));
  EXPECT_TRUE(flags.getFlag(store, PASSING));

  way.field().openDoor(5, 5);  // by a script that forgot to close it
  way.steps(20);
  ASSERT_TRUE(way.field().map->load(way.id("ROUTE_1"), {.x = 10, .y = 5}));
  // The door belongs to the map left behind, so its animation must not live on in the next one.
  EXPECT_FALSE(way.field().doors->getActiveAnim());
  EXPECT_FALSE(flags.getFlag(store, PASSING));
  EXPECT_TRUE(flags.getFlag(store, LASTING));
  EXPECT_EQ(flags.getVar(store, TEMP_VAR), 0);
  EXPECT_FALSE(way.session().diveWarp);
  EXPECT_TRUE(way.field().isLocked());
  EXPECT_GE(way.until([&] { return way.free(); }), 0);
  // This flag is read only after the arrival is over, unlike the others, which are checked
  // straight after load().
  EXPECT_FALSE(flags.getFlag(store, STRENGTH));
}

}  // namespace
}  // namespace gen3
