/*
 * Runs warps from the request to the arrival and looks at what they leave behind. Each test builds
 * a Journey, waits until the player is free, and then starts warps through the field's Warp. Where
 * one should arrive, the test steps on until the player is free again and reads the session, the
 * player and the fade, which have to agree that it is over. Requests for unknown maps and warps
 * that are cleared on the way must leave the player free as well.
 */
#include "gen3/field/warp.hpp"

#include "gen3/field/doors.hpp"
#include "tests/gen3/field/journey_fixture.hpp"

namespace gen3 {
namespace {

// Every kind of warp arrives, releases the player, and leaves him visible.
TEST(Warp, EveryWayEnds) {
  struct {
    std::string_view name;
    std::function<void(tests::Journey&, const std::string& map)> go;
  } const WAYS[] = {
      {"cell", [](auto& way, const auto& map) { way.field().warp->request(map, 3, 4, "left", {}); }},
      {"door", [](auto& way, const auto& map) { way.field().warp->request(map, 3, 4, "left", {.door = true, .doorX = 5, .doorY = 5}); }},
      {"without a fade", [](auto& way, const auto& map) { way.field().warp->request(map, 3, 4, "left", {.fade = false}); }},
      {"pad",
       [](auto& way, const auto& map) {
         EXPECT_TRUE(way.field().warp->startTeleport(map, 3, 4, {5, 6}));
       }},
      {"hole",
       [](auto& way, const auto& map) {
         EXPECT_TRUE(way.field().warp->startFall(map, 3, 4, {5, 6}));
       }},
      {"sea", [](auto& way, const auto& map) { way.field().warp->startDive(map, 3, 4); }},
      {"rope",
       [](auto& way, const auto& map) {
         // The rope leaves the loading to its caller. The callback must come when the cover is
         // fully opaque, or the change of maps would be seen.
         way.field().warp->startEscapeRope(map, 3, 4, [&](std::string_view there, int x, int y) {
           EXPECT_EQ(way.ui->fade.cover().a, 1);
           EXPECT_TRUE(way.field().map->load(there, {.x = x, .y = y}));
         });
       }},
  };
  for (const auto& kind : WAYS) {
    // A new journey for each way, so that no lock, fade or sprite offset is carried over from the
    // one before.
    tests::Journey way;
    way.begin("HOME_TOWN", 5, 6, "up");
    ASSERT_GE(way.until([&] { return way.free(); }), 0);
    const std::string map = way.id("PLAYERS_HOUSE_1F");
    kind.go(way, map);
    EXPECT_TRUE(way.field().isLocked()) << kind.name;
    // More than 0, because the player must still be held when the waiting begins; 0 would mean
    // that no step was needed.
    EXPECT_GT(way.until([&] { return way.free(); }), 0) << kind.name;
    EXPECT_EQ(way.session().map, map) << kind.name;
    EXPECT_EQ(way.cell(), (Cell{3, 4})) << kind.name;
    EXPECT_TRUE(way.game->player->visible) << kind.name;
    // An offset left over from the way would draw him beside the cell on which he stands.
    EXPECT_EQ(way.game->player->spriteYOffset, 0) << kind.name;
    EXPECT_EQ(way.ui->fade.cover().a, 0) << kind.name;
  }
}

TEST(Warp, WarpsToUnknownMapsDoNothing) {
  tests::Journey way;
  way.begin("HOME_TOWN", 5, 6, "up");
  way.until([&] { return way.free(); });
  Warp& warp = *way.field().warp;
  for (const char* map : {"", "BK_NOWHERE"}) {
    // An unknown map has to be noticed before anything is locked or faded, since the checks below
    // come without a single step.
    warp.request(map, 1, 1, "up", {});
    EXPECT_FALSE(warp.startTeleport(map, 1, 1, {5, 6}));
    EXPECT_FALSE(warp.startFall(map, 1, 1, {5, 6}));
    warp.startDive(map, 1, 1);
    EXPECT_TRUE(way.free());
    EXPECT_FALSE(way.ui->fade.isActive());
  }
  // Interrupted on the way by a script that ends the game, or by a lost battle.
  for (int steps : {1, 20, 40}) {
    // 1, 20 and 40 steps stop the fall at different points of its course. The fade belongs to the
    // UI, so it is cleared apart from the warp.
    warp.startFall(way.id("CRAG_1F"), 5, 5, {5, 6});
    way.steps(steps);
    warp.clear();
    way.ui->fade.clear();
    EXPECT_GE(way.until([&] { return way.free(); }), 0) << steps;
    EXPECT_TRUE(way.game->player->visible);
  }
}

TEST(Warp, AnEscapeRopeLeadsToTheEntrance) {
  tests::Journey way;
  way.begin("SECOND_TOWN", 32, 8, "up");
  way.until([&] { return way.free(); });
  // A previous cell other than the one he stands on: the y of 8 expected below is his own row,
  // just under the door at 7, and not this 9.
  way.game->player->prevCellY = 9;
  way.field().warp->request(way.id("CRAG_1F"), 4, 4, "up", {.doorX = 32, .doorY = 7});
  way.until([&] { return way.free(); });
  ASSERT_TRUE(way.session().escapeWarp);
  EXPECT_EQ(way.session().escapeWarp->get("map"), way.id("SECOND_TOWN"));
  EXPECT_EQ(way.session().escapeWarp->get("y"), 8);
  EXPECT_EQ(way.session().lastUsedWarp->get("warpId"), 2);
  way.field().warp->request(way.id("CRAG_B1F"), 4, 4, "up", {});  // one floor further down the same map counts
  way.until([&] { return way.free(); });
  // From cave to cave the way out is kept, so a rope used on the lower floor still leads to the
  // town.
  EXPECT_EQ(way.session().escapeWarp->get("map"), way.id("SECOND_TOWN"));
}

}  // namespace
}  // namespace gen3
