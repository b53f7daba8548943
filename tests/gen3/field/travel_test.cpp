/*
 * Covers changed map cells, flying, waking up after a defeat, the table of heal locations and the
 * pulsing light of league rooms. Each test builds its own Journey, so sessions, flags and
 * installed tables do not carry over to the next one. A test changes the state, steps frames or
 * waits with until, and then reads the result from the field or the session. Results of until are
 * checked against 0, below which the wait has failed.
 */
#include "gen3/field/travel.hpp"

#include "gen3/field/heal_locations.hpp"
#include "gen3/field/league_lighting.hpp"
#include "tests/gen3/field/journey_fixture.hpp"

namespace gen3 {
namespace {

TEST(Travel, ChangedCellsLieOverTheMap) {
  constexpr int WALL = 0x07;
  tests::Journey way;
  way.begin("HOME_TOWN", 10, 5);
  Travel& travel = *way.field().travel;
  const std::string town = way.id("HOME_TOWN");
  // This reference is read to the end of the test, also after another map is loaded and the town
  // is begun again.
  LayoutNative& cells = *way.field().map->ensureMidLayout(town);
  const LayoutCell before = cells.cellAt(10, 6), grass = cells.cellAt(3, 9);
  // Two changes to one cell: the later one counts. It restores the old metatile but makes it
  // impassable, so only the collision differs from before.
  travel.setMetatile(10, 6, 5, false);
  travel.setMetatile(10, 6, before.mid, true);
  ASSERT_TRUE(travel.metatileOverrideAt(town, 10, 6));
  EXPECT_TRUE(travel.metatileOverrideAt(town, 10, 6)->impassable);
  EXPECT_EQ(cells.cellAt(10, 6), (LayoutCell{before.mid, WALL, before.elev}));
  EXPECT_FALSE(way.field().collision->canEnter(10, 6, {.from = Cell{10, 5}, .dir = "down", .elevation = before.elev}));
  travel.setMetatile(10, 6, grass.mid, false);
  EXPECT_EQ(cells.collAt(10, 6), grass.coll);  // the cell behaves like its new metatile

  ASSERT_TRUE(way.field().map->load(way.id("ROUTE_1"), {.x = 10, .y = 5}));
  EXPECT_TRUE(cells.changed());  // as the player left it
  // Loading another map kept the change, but a continued game starts with the cell as it was,
  // override gone.
  way.begin("HOME_TOWN", 10, 5, "down", "continue");
  EXPECT_FALSE(way.field().travel->metatileOverrideAt(town, 10, 6));
  EXPECT_EQ(cells.cellAt(10, 6), before);
}

TEST(Travel, FlyingKnowsItsPlacesByNumberAndName) {
  tests::Journey way;
  way.begin("PLAYERS_HOUSE_1F", 5, 5);
  Travel& travel = *way.field().travel;
  EXPECT_TRUE(travel.flyDestinationsMounted());
  way.game->player->biking = true;
  EXPECT_TRUE(travel.flyTo(way.game->catalog.mapSection(way.id("SECOND_TOWN")).value(), {}));
  EXPECT_EQ(way.session().map, way.id("SECOND_TOWN"));
  EXPECT_FALSE(way.game->player->biking);
  EXPECT_GE(way.until([&] { return way.free(); }), 0);
  // An unknown section throws before anything has begun, so the player is still free afterwards.
  EXPECT_THROW(travel.flyTo(999, {}), std::runtime_error);
  EXPECT_TRUE(way.free());

  // Coordinates may be text or numbers. The place is found by its key, as text or number, and also
  // by its mapsec 905.
  const Value here = table({{"map", way.id("HOME_TOWN")}, {"x", "5"}, {"y", 6}, {"mapsec", 905}});
  travel.installFlyDestinations(table({{"fly_destinations", table({{"12", here}, {"MAPSEC_SOMEWHERE", here}})}}));
  for (const Value& section : {Value("12"), Value(12), Value("MAPSEC_SOMEWHERE"), Value(905)})
    EXPECT_TRUE(travel.flyDestination(section)) << toText(section);
  EXPECT_FALSE(travel.flyDestination(13));
  const Value damaged = table({{"fly_destinations", table({{"12", table({{"map", "A"}, {"x", "far"}, {"y", 1}})}})}});
  EXPECT_THROW(travel.installFlyDestinations(damaged), std::runtime_error);
  EXPECT_TRUE(travel.flyDestination(12));  // the valid ones stay
}

TEST(Travel, WhoeverLosesWakesUpAtTheHealers) {
  struct {
    const char* edition;
    std::string_view home, facing;
  } const EDITIONS[] = {{"brakken", "PLAYERS_HOUSE_1F", "up"}, {"torvane", "HOME_HOUSE_1F", "down"}};
  for (const auto& edition : EDITIONS) {
    tests::Journey way(edition.edition);
    way.begin("MEADOW", 10, 10);
    way.until([&] { return way.free(); });
    // Waking up clears this trainer's flag in brakken and leaves it set in torvane.
    const int champion = Flags::trainerFlagId(438);
    const Value store(way.game->session);
    way.game->flags.setFlag(store, champion, true);
    ASSERT_TRUE(way.field().travel->setRespawn(1));
    // A refused number leaves the earlier choice alone: he still wakes up at location 1.
    EXPECT_FALSE(way.field().travel->setRespawn(77));
    way.game->player->surfing = true;
    // Surfing, a fall under way and a black screen are all left for respawnAtHeal to clear up.
    way.field().warp->startFall(way.id("HOME_TOWN"), 5, 6, {10, 10});
    way.steps(5);
    way.ui->fade.clear();
    way.ui->fade.begin(Fade::TO_BLACK);  // as a battle leaves it
    way.steps(40);
    way.field().travel->respawnAtHeal({});
    EXPECT_EQ(way.session().map, way.id(edition.home));
    EXPECT_EQ(way.cell(), (Cell{8, 5}));
    EXPECT_EQ(way.game->player->facing, edition.facing);
    EXPECT_FALSE(way.game->player->surfing);
    EXPECT_EQ(way.game->flags.getFlag(store, champion), edition.edition == std::string("torvane"));
    // Being free is not enough: the black cover must have faded out as well.
    EXPECT_GE(way.until([&] { return way.free() && way.ui->fade.cover().a == 0; }), 0);

    way.field().travel->respawnAtHeal({.fieldMove = true, .map = "BK_NOWHERE"});  // where a new game begins, if all else fails
    EXPECT_EQ(way.session().map, way.game->catalog.newGameStart()->map);
    EXPECT_GE(way.until([&] { return way.free(); }), 0);
  }
}

TEST(HealLocations, ComeFromTheCacheOrTheBuiltInTable) {
  tests::Journey way;
  HealLocations& heals = *way.field().healLocations;
  ASSERT_TRUE(heals.get(2));
  EXPECT_EQ(heals.get("2"), heals.get(2));
  EXPECT_FALSE(heals.get("two"));
  // The id field beats the row's key, so row 3 is found as 5. Text "4" is read as 4, and "low"
  // becomes 0. Row 4 names no map and is not counted, hence the result 1.
  const Value rows = table({{"3", table({{"id", 5}, {"map", "A"}, {"x", "4"}, {"y", "low"}})}, {"4", table({{"map", ""}})}});
  EXPECT_EQ(heals.install(table({{"whiteout", rows}})), 1);
  ASSERT_TRUE(heals.get(5));
  EXPECT_EQ(heals.get(5)->x, 4);
  EXPECT_EQ(heals.get(5)->y, 0);
  EXPECT_FALSE(heals.get(5)->healerLocalId);
  const HealLocation* home = heals.get(1);  // missing in the file
  ASSERT_TRUE(home);
  EXPECT_EQ(home->map, "BK_PLAYERS_HOUSE_1F");
  EXPECT_EQ(home->healerLocalId, 1);
  way.session().healMap = way.game->catalog.newGameStart()->map;
  heals.normalizeSession(way.session());
  EXPECT_EQ(way.session().healMap, way.game->catalog.newGameStart()->healMap ? "BK_PLAYERS_HOUSE_1F" : way.id("PLAYERS_HOUSE_2F"));

  tests::Journey other("torvane");
  // Here an empty table leaves location 1 unknown, while above a missing row was still found.
  other.field().healLocations->install(table());
  EXPECT_FALSE(other.field().healLocations->get(1));
  EXPECT_EQ(other.field().healLocations->model(), "");
}

TEST(LeagueLighting, PulsesAsTheRoomsFlagsSay) {
  using Phase = LeagueLighting::Phase;
  // The values are the flag numbers passed to setFlag, so they must not be renumbered.
  enum { PULSES = 2, DARK_AT_FIRST = 3, LIT_FOR_GOOD = 4, STANDS_STILL = 5 };
  tests::Journey way;
  way.begin("HOME_TOWN", 10, 5);
  way.until([&] { return way.free(); });
  LeagueLighting& light = *way.field().leagueLighting;
  auto set = [&](int flag, bool on) { way.game->flags.setFlag(way.game->session, flag, on); };
  ASSERT_TRUE(light.start(way.id("HOME_TOWN")));
  way.steps(30);
  EXPECT_EQ(light.frame()->index, 0);
  set(PULSES, true);
  way.steps(12);
  EXPECT_EQ(light.frame()->index, 1);
  set(STANDS_STILL, true);
  way.steps(40);
  EXPECT_EQ(light.frame()->index, 1);
  set(STANDS_STILL, false);
  // A picture lasts 12 frames. Seven more after index 1 make 8, which wraps round to 0.
  way.steps(12 * 7);
  EXPECT_EQ(light.frame()->index, 0);  // round again

  set(DARK_AT_FIRST, true);
  // The light is started again so that it begins with the new flag set.
  light.start(way.id("HOME_TOWN"));
  way.steps(20);
  EXPECT_EQ(light.frame()->phase, Phase::Cancel);
  set(LIT_FOR_GOOD, true);
  way.steps(1);
  EXPECT_EQ(light.frame()->phase, Phase::Held);
  way.field().map->load(way.id("ROUTE_1"), {.x = 10, .y = 5});
  way.steps(1);
  EXPECT_FALSE(light.frame());
}

}  // namespace
}  // namespace gen3
