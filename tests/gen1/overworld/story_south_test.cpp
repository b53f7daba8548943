// The south and the islands: every barrier is tried while it is closed, then opened by the player.
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/overworld/journey.hpp"
#include "gen1/session/item_actions.hpp"
#include "render/list_menu.hpp"

namespace gen1 {
namespace {

// Tries the barriers of the southern towns, routes and islands, mostly twice: first without the
// badge, item, move or deed that opens them, then with it. Every test has its own Journey, whose
// begin puts the player on a map and cell, while pack and teach supply just what the test is
// about. A refusal shows in a cell that cannot be found, a walk that throws, or a player who
// stands where he stood or was sent back. The closed case has to come first, since what opens a
// barrier stays in the save. Maps are left and entered again where a barrier may depend on that.
TEST(StorySouth, GymsFourToSix) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin(maps::TOWN9_CITY, 28, 17);
  EXPECT_FALSE(walker.finds(29, 15)) << "one of the gang stands before the door";
  // Beating the boss is what clears the gym door in TOWN9_CITY: the last row of the table starts
  // from the same cell (28, 17) and has to get inside.
  journey.begin(maps::CORP_CO_11F, 2, 14);
  walker.to(4, 5);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_CORP_CO_BOSS));

  // One row for each gym: the flags and the badge that a victory must leave behind, and the cell
  // of the city from which the walk to the door begins.
  struct Gym {
    std::string_view city, gym, leader, beaten, gotMachine, badge;
    int x, y;
  };
  static constexpr Gym GYMS[] = {
      {maps::TOWN7_CITY, maps::TOWN7_GYM, "TOWN7GYM_LEADER4", flags::EVENT_BEAT_LEADER4, flags::EVENT_GOT_TM21, items::R1_BADGE_4, 20, 16},
      {"TOWN8_CITY", maps::TOWN8_GYM, "TOWN8GYM_LEADER5", flags::EVENT_BEAT_LEADER5, flags::EVENT_GOT_TM06, items::R1_BADGE_5, 20, 16},
      {maps::TOWN9_CITY, maps::TOWN9_GYM, "TOWN9GYM_LEADER6", flags::EVENT_BEAT_LEADER6, flags::EVENT_GOT_TM46, items::R1_BADGE_6, 28, 17}};
  for (const Gym& row : GYMS) {
    SCOPED_TRACE(row.gym);
    // The same creature fights in all three gyms, so without this the wounds of one would be
    // carried into the next.
    Kivvet::heal(journey.game->data, *journey.friendly);
    journey.begin(row.city, row.x, row.y);
    journey.along({row.gym});
    walker.talkTo(row.leader);
    EXPECT_TRUE(journey.has(row.beaten));
    EXPECT_TRUE(journey.has(row.gotMachine));
    EXPECT_EQ(journey.carries(row.badge), 1);
    journey.along({row.city});
  }
}

TEST(StorySouth, LiftToTheBoss) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin("GANG_HIDEOUT_B1F", 12, 2);
  journey.along({maps::GANG_HIDEOUT_ELEVATOR});
  walker.to(4, 2);
  journey.use("up");
  EXPECT_THROW(walker.into(maps::GANG_HIDEOUT_B4F), std::runtime_error) << "without its key the lift stays where it is";

  journey.pack(items::LIFT_KEY);
  walker.face("up");
  walker.press("a");
  render::ListMenu* floors = nullptr;
  // Presses A through whatever texts come first, until the topmost state is a list. The cast gives
  // null for other states, so the loop goes on; the limit keeps a missing menu from hanging the
  // test.
  for (int i = 0; i < 500 && !floors; ++i) {
    walker.press("a");
    floors = dynamic_cast<render::ListMenu*>(journey.game->stack->top().get());
  }
  ASSERT_TRUE(floors);
  // Only moves the cursor. The menu is still open when along takes over, with the chosen row
  // marked.
  for (int i = 0; i < 50 && floors->index != 3; ++i) walker.press("down");
  journey.along({maps::GANG_HIDEOUT_B4F});
  walker.talkTo(objects::GANGHIDEOUTB4F_BOSS);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_GANG_HIDEOUT_BOSS));
  walker.talkTo(objects::GANGHIDEOUTB4F_CORP_SCOPE);
  EXPECT_EQ(journey.carries(items::CORP_SCOPE), 1);
}

TEST(StorySouth, SleeperOnThePier) {
  Journey journey;
  Walker& walker = journey.walker;
  // playFlute gives back the reason for a refusal, so an empty text means that it worked. settle
  // comes before the return, so the fight is over when the caller looks at the flag.
  auto flute = [&] {
    std::string refused = journey.game->fieldItems->playFlute();
    walker.settle();
    return refused.empty();
  };
  journey.begin("ROUTE_11", 25, 6);
  journey.along({maps::ROUTE_12});
  EXPECT_FALSE(walker.finds(8, 20));
  EXPECT_FALSE(walker.finds(8, 12));
  walker.to(4, 16);
  EXPECT_FALSE(flute()) << "too far away";
  walker.to(7, 16);
  EXPECT_TRUE(flute());
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_ROUTE12_SLEEPER));
  // Crosses the pier in both directions, past the place where the sleeper lay.
  journey.along({"TOWN6_CITY", maps::ROUTE_12, "ROUTE_15", "TOWN8_CITY"});
}

TEST(StorySouth, BicycleRoad) {
  Journey journey;
  Walker& walker = journey.walker;
  const Ref<Actor>& player = walker.world().player;
  journey.begin(maps::TOWN7_CITY, 4, 16);
  journey.along({maps::ROUTE_16});
  EXPECT_FALSE(walker.finds(22, 7)) << "somebody sleeps on the road";
  walker.to(29, 8);
  EXPECT_TRUE(journey.game->fieldItems->playFlute().empty());
  walker.settle();
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_ROUTE16_SLEEPER));

  // The very cell that could not be found while the sleeper lay there.
  walker.to(22, 7);
  walker.to(5, 9);
  // Going left from (5, 9) has to end in being sent back to (5, 7), two rows higher.
  walker.hold("left", 8);
  walker.settle();
  EXPECT_EQ(std::pair(player->cellX, player->cellY), std::pair(5, 7)) << "nobody walks on the bicycle road";
  journey.pack(items::BICYCLE);
  walker.to(0, 8);
  // The function names the condition to stop at, not the one to go on: the player keeps left until
  // the map is ROUTE_16.
  journey.onward("left", [&] { return walker.world().map->id == maps::ROUTE_16; });
  walker.to(14, 9);
  walker.world().useFieldItem(items::BICYCLE);
  walker.settle();
  EXPECT_TRUE(journey.game->save->get("onBike").truthy());
  journey.along({"ROUTE_18"});
  walker.to(10, 7);
  // The bicycle is not used a second time, so walking in must itself end the ride.
  walker.to(9, 4);
  EXPECT_FALSE(journey.game->save->get("onBike").truthy()) << "not in the house";
  journey.onward("right", [&] { return walker.world().map->id == "ROUTE_18"; });
  journey.along({"TOWN8_CITY", "ROUTE_18"});

  // An empty value takes the bicycle out of the bag. The gate at the other end then has to turn
  // the player back in the same way, from row 5 to row 3.
  journey.game->save->child("inventory").set(items::BICYCLE, {});
  journey.along({maps::ROUTE_18_GATE_1F});
  walker.to(5, 5);
  walker.hold("left", 8);
  walker.settle();
  EXPECT_EQ(std::pair(player->cellX, player->cellY), std::pair(5, 3));
}

TEST(StorySouth, SafariGame) {
  Journey journey;
  Walker& walker = journey.walker;
  Table& save = *journey.game->save;
  // Ends the repel, because the loop in the grass further down waits for a wild creature.
  save.set("repelSteps", {});
  // One less than the fee of 500. With 1200 the same door opens, and 1200 - 500 = 700 are left.
  save.set("money", 499);
  journey.begin("TOWN8_CITY", 6, 16);
  journey.along({maps::WARDENS_HOUSE});
  walker.talkTo("WARDENSHOUSE_WARDEN");
  EXPECT_EQ(journey.carries(items::HM_STRENGTH), 0) << "he wants his teeth";
  journey.along({"TOWN8_CITY", maps::SAFARI_ZONE_GATE});
  walker.to(4, 3);
  walker.hold("up", 8);
  walker.settle();
  EXPECT_EQ(walker.world().player->cellY, 3) << "too poor";
  EXPECT_TRUE(save.get("safari").isNone());

  save.set("money", 1200);
  journey.along({maps::SAFARI_ZONE_CENTER});
  EXPECT_EQ(save.get("money"), 700);
  EXPECT_EQ(save.get("safari")["balls"], 30);
  EXPECT_EQ(save.get("safari")["steps"], 500);
  walker.talkTo("SAFARIZONECENTER_GOLD_TEETH");
  journey.along({maps::SAFARI_ZONE_SECRET_HOUSE});
  walker.talkTo("SAFARIZONESECRETHOUSE_FISHING_GURU");
  EXPECT_EQ(journey.carries(items::HM_SURF), 1);
  journey.along({maps::SAFARI_ZONE_CENTER});
  // Walks to and fro until the first battle. The second condition ends the loop too if the game
  // runs out of steps before one comes.
  while (walker.battles == 0 && save.get("safari").isTable()) {
    walker.to(20, 12);
    walker.to(24, 16);
  }
  EXPECT_LT(save.get("safari")["balls"].whole(30), 30);
  journey.along({maps::SAFARI_ZONE_GATE});
  EXPECT_TRUE(save.get("safari").isNone()) << "left early, and said so";

  // Pays for two visits: the first ends at once through the door behind the player, the second
  // leaves 1200 - 500 - 500 = 200.
  save.set("money", 1200);
  journey.along({maps::SAFARI_ZONE_CENTER});
  walker.hold("down", 8);
  walker.settle();
  EXPECT_EQ(walker.world().map->id, maps::SAFARI_ZONE_GATE) << "the way out lies behind whoever comes in";

  journey.along({maps::SAFARI_ZONE_CENTER});
  EXPECT_EQ(save.get("money"), 200);
  // Four steps are fewer than the walk needs, so the game ends on the way and the walk reports
  // false.
  save.child("safari").set("steps", 4);
  EXPECT_FALSE(walker.to(15, 10)) << "time is up";
  EXPECT_EQ(walker.world().map->id, maps::SAFARI_ZONE_GATE) << walker.where();
  EXPECT_TRUE(save.get("safari").isNone());
  journey.along({"TOWN8_CITY", maps::WARDENS_HOUSE});
  walker.talkTo("WARDENSHOUSE_WARDEN");
  EXPECT_EQ(journey.carries(items::HM_STRENGTH), 1);
  EXPECT_EQ(journey.carries(items::GOLD_TEETH), 0);
}

TEST(StorySouth, SaplingsGrowAgain) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.teach("CUT");
  journey.begin(maps::TOWN5_CITY, 14, 22);
  walker.to(13, 22);
  journey.use("left");
  EXPECT_FALSE(walker.finds(8, 21)) << "a badge is missing";
  journey.pack(items::R1_BADGE_2);
  // From (13, 22) this fells the sapling at (12, 22). The trip to the gym and back lets it grow
  // again, so (14, 22) is cut off from the west until it is felled from (11, 22).
  journey.use("left");
  journey.along({maps::TOWN5_GYM, maps::TOWN5_CITY});
  EXPECT_FALSE(walker.finds(14, 22));
  walker.to(11, 22);
  journey.use("right");
  EXPECT_TRUE(walker.to(14, 22));
}

TEST(StorySouth, OverTheSeaAndBack) {
  Journey journey;
  Walker& walker = journey.walker;
  const Ref<Actor>& player = walker.world().player;
  // Swims until the player is ashore, even across the border of a map. If use is refused, surfing
  // never begins, the condition holds from the start and he stays where he is.
  auto swim = [&](std::string_view way) {
    journey.use(way);
    journey.onward(way, [&] { return !player->surfing; });
  };
  journey.begin("TOWN8_CITY", 12, 18);
  walker.to(12, 20);
  swim("down");
  EXPECT_EQ(player->cellY, 20) << "a badge is missing";
  journey.pack(items::R1_BADGE_5);
  swim("down");
  EXPECT_EQ(walker.world().map->id, maps::ROUTE_20) << walker.where();
  walker.to(12, 11);
  swim("down");
  EXPECT_EQ(walker.world().map->id, maps::TOWN10_ISLAND) << walker.where();
  swim("up");
  walker.to(12, 9);
  swim("up");
  EXPECT_EQ(walker.world().map->id, "TOWN8_CITY") << walker.where();
}

TEST(StorySouth, BouldersCalmTheCurrent) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.teach("STRENGTH");
  journey.pack(items::R1_BADGE_4);
  journey.pack(items::R1_BADGE_5);
  // True only if the player lands in row 10. The swim ends wherever he leaves the water, so a
  // strong current shows in the row and not in an endless loop.
  auto swimSouth = [&] {
    walker.to(5, 5);
    journey.use("down");
    journey.onward("down", [&] { return !walker.world().player->surfing; });
    return walker.world().player->cellY == 10;
  };
  journey.begin(maps::RIPTIDE_ISLANDS_B3F, 4, 4);
  EXPECT_FALSE(swimSouth()) << "the current is too strong";

  journey.begin(maps::ROUTE_20, 16, 9);
  journey.along({maps::RIPTIDE_ISLANDS_1F});
  walker.to(13, 6);
  walker.hold("right", 20);
  walker.settle();
  EXPECT_EQ(walker.world().player->cellX, 13) << "nobody has been asked for help";
  struct Push {
    int x, y;  // where the player pushes from
    std::string_view way, boulder;
    int holeX;
  };
  // Handles the pushes in order. Each approach goes down to row 8 in the player's own column,
  // along that row and then up, since a straight walk in row 6 could cross a hole. For the first
  // boulder he goes through (13, 8) to (13, 6) and pushes right until column 17. A boulder that
  // has fallen is no longer found by name.
  auto down = [&](std::initializer_list<Push> pushes) {
    for (const Push& row : pushes) {
      walker.to(walker.world().player->cellX, 8);  // around the holes
      walker.to(row.x, 8);
      walker.to(row.x, row.y);
      journey.use(row.way);
      journey.push(row.boulder, row.way, row.holeX, row.y);
      EXPECT_FALSE(walker.world().npcByName(row.boulder)) << row.boulder;
    }
  };
  down({{13, 6, "right", objects::RIPTIDEISLANDS1F_BOULDER1, 17}, {20, 6, "right", objects::RIPTIDEISLANDS1F_BOULDER2, 24}});
  journey.along({maps::RIPTIDE_ISLANDS_B1F});
  // down keeps the player's column on its first leg, so he is taken to row 8 here by a way of the
  // walker's own.
  walker.to(26, 8);
  down({{20, 6, "right", objects::RIPTIDEISLANDSB1F_BOULDER2, 23}, {15, 6, "right", objects::RIPTIDEISLANDSB1F_BOULDER1, 18}});
  journey.along({maps::RIPTIDE_ISLANDS_B2F});
  down({{16, 6, "right", objects::RIPTIDEISLANDSB2F_BOULDER1, 19}, {25, 6, "left", objects::RIPTIDEISLANDSB2F_BOULDER2, 22}});
  journey.along({maps::RIPTIDE_ISLANDS_B3F});
  // The same swim as at the start of the test; only the boulders dropped on the three floors above
  // have changed.
  EXPECT_TRUE(swimSouth()) << walker.where();
}

TEST(StorySouth, UpperFloorsOfTheLeagueRoad) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.teach("STRENGTH");
  journey.pack(items::R1_BADGE_4);
  journey.begin(maps::LEAGUE_ROAD_2F, 2, 4);
  EXPECT_FALSE(walker.finds(9, 8)) << "a barrier";
  walker.to(4, 16);
  journey.use("left");
  journey.push("LEAGUEROAD2F_BOULDER1", "left", 1, 16);
  journey.along({maps::LEAGUE_ROAD_3F});

  EXPECT_FALSE(walker.finds(10, 14)) << "another one";
  walker.to(6, 5);
  journey.use("left");
  journey.push("LEAGUEROAD3F_BOULDER1", "left", 3, 5);
  walker.to(19, 15);
  // STRENGTH is not used again for the second boulder on this floor, but it is after the fall to
  // the floor below.
  journey.push("LEAGUEROAD3F_BOULDER4", "right", 23, 15);
  journey.onward("right", [&] { return walker.world().map->id == maps::LEAGUE_ROAD_2F; });  // down the hole, after the boulder

  EXPECT_FALSE(walker.finds(21, 3)) << "the last one";
  walker.to(22, 16);
  journey.use("left");
  journey.push(objects::LEAGUEROAD2F_BOULDER3, "left", 9, 16);
  journey.along({"SUMMIT_PLATEAU"});
}

}  // namespace
}  // namespace gen1
