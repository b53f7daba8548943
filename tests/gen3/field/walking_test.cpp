// The avatar on the practice maps, moved by buttons.
#include "gen3/field/walker.hpp"

namespace gen3 {

struct WalkingTest : Walker {};

TEST_F(WalkingTest, TurnsThenWalksAPixelAStep) {
  in->enter("PLAYERS_HOUSE_1F", 6, 5, "down");
  PlayerState& avatar = in->avatar();
  hold({"right"}, 1);
  EXPECT_EQ(avatar.facing, "right");
  finish();
  EXPECT_EQ(cell(), (Cell{6, 5})) << "a tap only turns him";

  // He faces right by now, so this press makes him walk at once: 6 * 16 + 1 is 97.
  hold({"right"}, 1);
  EXPECT_TRUE(avatar.moving);
  EXPECT_EQ(avatar.px, 97);
  // That makes 15 steps. The cell changes with the 16th, when he arrives, and the session follows.
  in->steps(14);
  EXPECT_EQ(cell(), (Cell{6, 5}));
  in->step();
  EXPECT_EQ(cell(), (Cell{7, 5}));
  EXPECT_FALSE(avatar.moving);
  EXPECT_EQ(in->game->session->x, 7);

  hold({"left"}, 8 + 32);
  EXPECT_EQ(cell(), (Cell{5, 5})) << "8 steps to turn, 16 for each cell";
}

TEST_F(WalkingTest, WallsStopHim) {
  in->enter("PLAYERS_HOUSE_1F", 6, 2, "up");
  hold({"up"}, 20);
  EXPECT_EQ(cell(), (Cell{6, 2}));
  EXPECT_FALSE(in->avatar().moving);
  EXPECT_EQ(in->avatar().py, 32);
  hold({"right"}, 1);
  EXPECT_EQ(in->avatar().facing, "right") << "he need not wait for the bump to end";
}

// Down the stairs, out of the door, and over the edge of the map, as a player goes.
TEST_F(WalkingTest, FromBedToTheNextMap) {
  in->enter("PLAYERS_HOUSE_2F", 6, 6, "up");
  // From (6, 6) to (6, 1) and on to (8, 1), next to the stairs.
  go("up", 5);
  go("right", 2);
  EXPECT_EQ(cell(), (Cell{8, 1}));
  hold({"right"}, 10);
  // Both are asked for: the new map alone would not show that the warp has let him go.
  ASSERT_GE(until([&] { return free() && map() == "BK_PLAYERS_HOUSE_1F"; }), 0);
  EXPECT_EQ(cell(), (Cell{8, 1}));
  EXPECT_EQ(in->avatar().facing, "left");

  // By way of (8, 2) and (5, 2) to (5, 7), from where holding down leads out of the house.
  go("down", 1);
  go("left", 3);
  go("down", 5);
  EXPECT_EQ(cell(), (Cell{5, 7}));
  hold({"down"}, 4);
  ASSERT_GE(until([&] { return free() && map() == "BK_HOME_TOWN"; }), 0);
  EXPECT_EQ(cell(), (Cell{5, 6})) << "one step out of the door";

  go("right", 4);
  go("up", 3);
  go("right", 1);
  go("up", 3);
  EXPECT_EQ(cell(), (Cell{10, 0}));
  // In the town's top row py is 0. One pixel further up is 28 * 16 - 1 = 447 on a route of 28
  // rows.
  const double before = in->avatar().py;
  in->input->sourcePress("up", "test");
  in->step();
  EXPECT_EQ(map(), "BK_ROUTE_1");
  EXPECT_EQ(in->avatar().py, before + 28 * CELL - 1) << "not a pixel is lost between the maps";
  EXPECT_FALSE(in->field().isLocked());
  // 1 + 15 steps complete the cell that crosses the edge; the button is still held, so 16 more
  // bring the next one.
  in->steps(15);
  EXPECT_EQ(cell(), (Cell{10, 27}));
  in->steps(16);
  EXPECT_EQ(cell(), (Cell{10, 26})) << "and he goes on";
  in->input->sourceRelease("up", "test");

  // One cell on the route, from row 26 to 27, and one over the edge into row 0 of the town.
  go("down", 2);
  EXPECT_EQ(map(), "BK_HOME_TOWN");
  go("down", 5);
  go("left", 1);
  go("down", 1);
  go("left", 4);
  hold({"up"}, 12);
  ASSERT_GE(until([&] { return free() && map() == "BK_PLAYERS_HOUSE_1F"; }), 0);
  EXPECT_EQ(in->avatar().facing, "up") << "from the mat into the room";
}

TEST_F(WalkingTest, EscalatorsTakeWhoeverStepsOnThem) {
  in->enter("SECOND_TOWN_KIVVET_CENTER_1F", 2, 8, "left");
  hold({"left"}, 20);
  ASSERT_GE(until([&] { return free() && map() == "BK_SECOND_TOWN_KIVVET_CENTER_2F"; }), 0);
  EXPECT_EQ(cell(), (Cell{0, 7}));
  go("right", 2);
  EXPECT_EQ(cell(), (Cell{2, 7})) << "and let him go again";
  // 8 steps to turn, 32 for the two cells back to (0, 7), and 4 to spare.
  hold({"left"}, 44);
  ASSERT_GE(until([&] { return free() && map() == "BK_SECOND_TOWN_KIVVET_CENTER_1F"; }), 0);
}

// Each is reached by one step onto its cell; the player comes out at the other end and is taken only once.
TEST_F(WalkingTest, HolesPadsAndLadders) {
  struct Row {
    const char* what;
    Cell from;
    std::string_view dir;
  };
  for (const Row& row : {Row{"a pad", {2, 2}, "left"}, {"a ladder", {20, 2}, "right"}, {"a hole", {17, 12}, "right"}}) {
    in->enter("CRAG_1F", row.from.x, row.from.y, row.dir);
    // The goal is what the collision itself says about the cell ahead, so the table needs no
    // destinations.
    const Cell way = row.from + deltaOf(row.dir);
    const auto to = in->field().collision->resolveWarpDestination(in->field().collision->warpAt(way.x, way.y));
    ASSERT_TRUE(to) << row.what;
    hold({row.dir}, 1);
    ASSERT_GE(until([&] { return cell() == Cell{to->x, to->y} && map() == to->map && free(); }), 0) << row.what;
    // The cell where he comes out may be a warp as well; 60 idle steps show that he is not taken
    // back.
    in->steps(60);
    EXPECT_EQ(cell(), (Cell{to->x, to->y})) << row.what;
    EXPECT_FALSE(in->field().warp->isBusy());
  }
}

// The result of holding a button for a while, on each kind of ground of the practice maps.
TEST_F(WalkingTest, GroundsChangeHowThePlayerMoves) {
  struct Row {
    const char *what, *map;
    Cell from;
    std::string_view dir;
    int steps;
    Cell to;
  };
  // The button is held for a single step, so whatever comes after the first cell is the work of
  // the ground. The ledge carries him over (5, 14) to (5, 15), the ice from x = 3 to 8; the moving
  // floor brings him back to where he began.
  for (const Row& row : {Row{"a ledge, from above", "ROUTE_1", {5, 13}, "down", 1, {5, 15}},
                         {"a ledge, from below", "ROUTE_1", {5, 15}, "up", 1, {5, 15}},
                         {"ice carries him to its end", "CRAG_1F", {3, 3}, "right", 1, {8, 3}},
                         {"a moving floor turns him round", "CRAG_1F", {9, 3}, "right", 1, {9, 3}},
                         {"a slide is quicker", "CRAG_1F", {14, 2}, "right", 1, {18, 2}},
                         {"water", "BAY", {14, 6}, "left", 1, {14, 6}}}) {
    in->enter(row.map, row.from.x, row.from.y, row.dir);
    hold({row.dir}, row.steps);
    finish();
    EXPECT_EQ(cell(), row.to) << row.what << " " << cell().x << " " << cell().y;
  }
}

TEST_F(WalkingTest, RunningNeedsTheShoes) {
  for (bool shoes : {false, true}) {
    in->enter("ROUTE_1", 10, 24, "up");
    // Where the profile's flag is not known he runs without it, hence the !flag below.
    const auto flag = in->game->constantSet().flag(in->game->profile().field.runningFlag);
    if (flag) in->setFlag(int(*flag), shoes);
    // Running takes 8 steps for a cell and walking 16, so 16 steps from y = 24 lead to 22 or to
    // 23.
    hold({"up", "b"}, 16);
    EXPECT_EQ(cell(), (Cell{10, shoes || !flag ? 22 : 23}));
    finish();
  }
}

// Scripts can lead the player over an edge, too.
TEST_F(WalkingTest, ForcedOverTheEdge) {
  in->enter("HOME_TOWN", 10, 0, "up");
  // The lock is there to show that a forced step goes ahead in spite of it.
  in->field().lock("script");
  bool there = false;
  ASSERT_TRUE(in->field().player->forceStep("up", [&] { there = true; }));
  EXPECT_FALSE(in->field().player->forceStep("up")) << "one at a time";
  // The callback comes with the arrival, 16 steps on, and not when the step is ordered.
  EXPECT_EQ(until([&] { return there; }), 16);
  EXPECT_EQ(map(), "BK_ROUTE_1");
  EXPECT_EQ(cell(), (Cell{10, 27}));
}

TEST_F(WalkingTest, IntoTheWaterAndOutAgain) {
  in->enter("BAY", 14, 8, "left");
  bool afloat = false;
  in->field().startSurfing([&] { afloat = in->avatar().surfing; });
  // He is not afloat at once: the way to (13, 8) takes 16 steps, and the callback then finds him
  // surfing.
  EXPECT_FALSE(in->avatar().surfing);
  in->steps(16);
  EXPECT_TRUE(afloat);
  EXPECT_EQ(cell(), (Cell{13, 8}));
  EXPECT_TRUE(in->game->session->surfing);
  hold({"left"}, 8);
  EXPECT_EQ(cell(), (Cell{12, 8})) << "water is quick";
  // 8 steps to turn, 8 to swim back to (13, 8), and one that begins the landing on (14, 8).
  hold({"right"}, 8 + 8 + 1);
  EXPECT_TRUE(in->avatar().dismounting);
  finish();
  EXPECT_EQ(cell(), (Cell{14, 8}));
  EXPECT_FALSE(in->avatar().surfing);
  EXPECT_EQ(in->avatar().currentElevation, 3);
}

TEST_F(WalkingTest, BouldersGoWhereThereIsRoom) {
  in->enter("CRAG_1F", 14, 12, "right");
  hold({"right"}, 1);
  EXPECT_FALSE(in->avatar().boulderPush) << "nobody is strong enough";
  finish();
  in->setFlag(*FieldMoves::sysFlag(*in->game, "USE_STRENGTH"));
  const ObjectEvent& boulder = *in->field().objects->at(15, 12);
  // He faces the boulder, so one step of holding is enough to begin the push; the 33 steps after
  // it let both of them arrive.
  hold({"right"}, 1);
  EXPECT_TRUE(in->avatar().boulderPush);
  in->steps(33);
  EXPECT_EQ(cell(), (Cell{15, 12}));
  EXPECT_EQ((Cell{boulder.cellX, boulder.cellY}), (Cell{16, 12}));
  // The second push takes the boulder to (17, 12) and him to (16, 12). The third moves it onto the
  // hole at (18, 12), where it vanishes, and he follows to (17, 12).
  hold({"right"}, 2);
  EXPECT_TRUE(in->avatar().boulderPush);
  in->steps(33);
  hold({"right"}, 2);
  in->steps(40);
  EXPECT_FALSE(in->field().objects->at(18, 12)) << "and down the hole";
  EXPECT_EQ(cell(), (Cell{17, 12}));
}

}  // namespace gen3
