// From map to map as a player goes, with the buttons alone; and the same without a picture.
#include "base/format.hpp"
#include "base/save_serializer.hpp"
#include "gen3/game/owner_fixture.hpp"

namespace gen3 {
namespace {

// Plays an edition with held buttons and writes the player's place after each leg into trace,
// together with the frames it took and the state of the random numbers. start(), put() and hold()
// all end in settle(), which waits until the player can act and adds the line. The main test plays
// the same legs with and without a window and compares the two traces, so drawing must not change
// the course of the game.
struct JourneyTest : OwnerTest {
  std::string trace;  // the player's place after each leg, and how long it took

  // The seed is set after the new game has begun and before the first line of the trace, so every
  // run starts with the same luck.
  void start(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    game->rng.main.seed = 99;
    settle("begin");
  }
  bool free() { return !game->field->isLocked() && !game->field->warpBusy() && !game->fade->isActive() && !game->player->moving; }
  // Goes on frame by frame and gives up after 900. The seed in the trace gives away a single extra
  // random number, even where the player ends up in the right place.
  void settle(std::string_view leg) {
    int steps = 0;
    while (!free() && steps < 900) {
      frames(1);
      ++steps;
    }
    ASSERT_LT(steps, 900) << leg << ": he cannot go on";
    trace += *base::format("%s: %s %d %d %s, %d steps, luck %d\n", leg, game->session->map, game->player->cellX, game->player->cellY,
                           game->player->facing, steps, game->rng.main.seed);
  }
  void put(std::string_view map, int x, int y, std::string_view facing) {
    game->field->request(std::string(game->profile().map.enginePrefix) + std::string(map), x, y, facing, {});
    settle("put");
  }
  // One more frame after the release lets the game see the button go up before settle() starts to
  // count.
  void hold(std::string_view button, int steps, std::string_view leg) {
    input->sourcePress(button, "test");
    frames(steps);
    input->sourceRelease(button, "test");
    frames(1);
    settle(leg);
  }
  bool at(std::string_view map) { return game->session->map == std::string(game->profile().map.enginePrefix) + std::string(map); }
};

// For a leg with its own start, the button is also the way the player faces there. With an empty
// from, x and y are not used: the second leg of each journey walks back out of the house entered
// by the first.
struct Leg {
  std::string_view from;  // empty: from where the last leg ended
  int x, y;
  std::string_view button, to;
  int atX, atY;  // where the player ends up
  std::string_view facing;
};
struct Journey {
  const char* edition;
  std::vector<Leg> legs;
};
// Places are given without the edition's prefix, which put() and at() add. Several ways are walked
// in both directions: up from HOME_TOWN at 10, 0 leads to ROUTE_1 at 10, 27, and down from there
// leads back.
const Journey JOURNEYS[] = {
    {"brakken",
     {{"HOME_TOWN", 5, 6, "up", "PLAYERS_HOUSE_1F", 4, 7, "up"},
      {"", 0, 0, "down", "HOME_TOWN", 5, 6, "down"},
      {"HOME_TOWN", 10, 0, "up", "ROUTE_1", 10, 27, "up"},
      {"ROUTE_1", 10, 27, "down", "HOME_TOWN", 10, 0, "down"},
      {"PLAYERS_HOUSE_1F", 8, 1, "right", "PLAYERS_HOUSE_2F", 8, 1, "left"},
      {"SECOND_TOWN_KIVVET_CENTER_1F", 1, 8, "left", "SECOND_TOWN_KIVVET_CENTER_2F", 0, 7, "left"},
      {"SECOND_TOWN_KIVVET_CENTER_2F", 1, 7, "left", "SECOND_TOWN_KIVVET_CENTER_1F", 0, 8, "left"},
      {"SECOND_TOWN", 32, 8, "up", "CRAG_1F", 11, 15, "up"},
      {"CRAG_1F", 2, 2, "left", "CRAG_1F", 1, 13, "down"},        // a pad
      {"CRAG_1F", 17, 12, "right", "CRAG_B1F", 8, 4, "right"},    // a hole
      {"CRAG_B1F", 12, 2, "right", "CRAG_1F", 21, 2, "right"}}},  // a ladder
    {"torvane",
     {{"HOME_TOWN", 5, 6, "up", "HOME_HOUSE_1F", 4, 7, "up"},
      {"", 0, 0, "down", "HOME_TOWN", 5, 6, "down"},
      {"HOME_TOWN", 10, 0, "up", "MEADOW", 10, 79, "up"},
      {"HOME_HOUSE_1F", 8, 2, "up", "HOME_HOUSE_2F", 8, 1, "down"}}},
};

TEST_F(JourneyTest, EveryWayOfThePracticeWorlds) {
  for (const Journey& journey : JOURNEYS) {
    std::string seen;
    // The run with pictures comes first, because its trace is what the other one is compared with.
    for (bool pictures : {true, false}) {
      trace.clear();
      // What the last run left is dropped first, so that the run without pictures really has no
      // window.
      game = nullptr;
      viewport = nullptr;
      window = nullptr;
      if (pictures) open();
      start(journey.edition);
      for (const Leg& leg : journey.legs) {
        if (!leg.from.empty()) put(leg.from, leg.x, leg.y, leg.button);
        hold(leg.button, 10, leg.to);
        EXPECT_TRUE(at(leg.to)) << trace;
        EXPECT_EQ(std::tuple(game->player->cellX, game->player->cellY, game->player->facing), std::tuple(leg.atX, leg.atY, leg.facing))
            << trace;
      }
      // Losing leads to the ground floor of the player's home, whose map has a different name in
      // the two families.
      game->field->respawnAtHeal({});
      settle("lost");
      EXPECT_TRUE(at(game->profile().dunmere() ? "HOME_HOUSE_1F" : "PLAYERS_HOUSE_1F")) << trace;
      EXPECT_EQ(game->fade->cover().a, 0);
      if (pictures)
        seen = trace;
      else
        EXPECT_EQ(trace, seen);

      const std::string town = std::string(game->profile().map.enginePrefix) + "HOME_TOWN";
      ASSERT_TRUE(game->field->flyTo(*game->catalog.mapSection(town), 4, {}));
      settle("flown");
      EXPECT_TRUE(at("HOME_TOWN") && game->player->visible) << trace;
    }
  }
}

// The name of a place is shown once, or its picture where it has one.
TEST_F(JourneyTest, PlacesSayWhatTheyAreCalled) {
  start("brakken");
  auto title = [&] { return dynamic_cast<GameHud&>(*game->hud).mapName.title; };
  auto page = [&] { return game->stack->top() ? game->stack->top()->screenId : std::string(); };
  const std::string town = "BK_SECOND_TOWN", section = std::to_string(*game->catalog.mapSection(town));
  // The manifest is keyed by the number of the map section, written as text. It has to be in the
  // cache before the town is entered; ROUTE_1 is not in it and so shows its name.
  const Value pictures = table({{std::string_view(section), table({{"file", "none.rgba"}, {"w", 240}, {"h", 160}})}});
  ASSERT_TRUE(game->cache.write(game->cache.paths.CACHE_ROOT + "/ui/map_preview/manifest.tdat", *base::SaveSerializer::encode(pictures)));

  put("ROUTE_1", 10, 10, "down");
  EXPECT_EQ(title(), "ROUTE 1");
  frames(200);
  EXPECT_EQ(title(), "");
  // The same place again, so its name must not come up a second time.
  put("ROUTE_1", 10, 12, "down");
  EXPECT_EQ(title(), "");

  // Requested directly and not with put(), since settle() would run on past the picture. The check
  // has to fall in the middle of the way, while the session is still on ROUTE_1.
  game->field->request(town, 18, 12, "down", {});
  for (int i = 0; i < 200 && page() != "map_preview_screen"; ++i) frames(1);
  ASSERT_EQ(page(), "map_preview_screen");
  EXPECT_EQ(game->session->map, "BK_ROUTE_1");  // the player is still behind it
  settle("town");
  EXPECT_TRUE(at("SECOND_TOWN"));
  EXPECT_EQ(game->fade->cover().a, 0);
}

}  // namespace
}  // namespace gen3
