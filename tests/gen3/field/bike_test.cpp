// The two bicycles of the second family.
#include "gen3/field/bike.hpp"

#include "gen3/field/walker.hpp"

namespace gen3 {

struct BikeTest : Walker {
  BikeTest() : Walker("torvane") {}
  Bike& bike() { return *in->field().bike; }
  // The same call gets on and off, so this relies on entering the map on foot. A failed assertion
  // leaves only this helper, not the test that called it.
  void mount(std::string_view kind, std::string_view map, int x, int y, std::string_view facing) {
    in->enter(map, x, y, facing);
    ASSERT_TRUE(bike().getOnOff(kind));
  }
  // Lengths of the steps while a direction is held for so many cells, and of those that follow by themselves.
  std::vector<int> ride(std::string_view dir, int cells) {
    std::vector<int> lengths;
    in->input->sourcePress(dir, "test");
    // Twelve passes in a row without a new cell mean that the bicycle has come to rest.
    for (int idle = 0; idle < 12;) {
      // Released before the next pass, so the steps recorded from here on are those the bicycle
      // rolls by itself.
      if (int(lengths.size()) == cells) in->input->sourceRelease(dir, "test");
      const Cell before = cell();
      int length = 0;
      // Steps at least once, since the avatar isn't moving yet when the key has just gone down.
      // The limit of 100 ends a movement that would not finish.
      do {
        in->step();
        ++length;
      } while (in->avatar().moving && length < 100);
      // Turning on the spot or pushing against something leaves the cell unchanged and is not
      // recorded as a step.
      if (cell() == before) {
        ++idle;
      } else {
        lengths.push_back(length);
        idle = 0;
      }
    }
    return lengths;
  }
};

TEST_F(BikeTest, TheSpeedBicycleGathersPaceAndRollsOut) {
  mount("mach", "HOME_TOWN", 4, 6, "right");
  EXPECT_EQ(bike().playerSpeed(), Bike::NORMAL);
  // Five cells under the key take 16, 8, 4, 4 and 4 frames. After the release it rolls on for 4, 8
  // and 16, slowing down again.
  EXPECT_EQ(ride("right", 5), (std::vector{16, 8, 4, 4, 4, 4, 8, 16}));
  EXPECT_EQ(ride("left", 2), (std::vector{16, 8, 16}));
  // After a single cell there is no pace to lose, so it stops at once.
  EXPECT_EQ(ride("right", 1), (std::vector{16}));

  ASSERT_FALSE(bike().getOnOff("mach"));
  EXPECT_FALSE(in->avatar().bikeType);
  EXPECT_FALSE(in->game->session->biking);
}

TEST_F(BikeTest, IsLeftOutsideOfHouses) {
  mount("mach", "HOME_TOWN", 5, 7, "up");
  hold({"up"}, 30);
  ASSERT_GE(until([&] { return free() && map() == "TN_HOME_HOUSE_1F"; }), 0);
  // Both places have to agree: a flag left in the session would contradict the avatar on foot.
  EXPECT_FALSE(in->avatar().biking);
  EXPECT_FALSE(in->game->session->biking);
}

TEST_F(BikeTest, CollisionsCountOnTheCyclingRoad) {
  mount("mach", "HOME_TOWN", 9, 8, "up");
  struct Row {
    const char* what;
    Cell at;
    std::string_view dir;
    Bike::Collision kind;
    bool counts;
  };
  // The collisions below are counted as part of this challenge.
  bike().beginCyclingRoadChallenge();
  for (const Row& row : {Row{"a free cell", {9, 8}, "up", Bike::NONE, false},
                         {"a wall", {9, 6}, "left", Bike::NONE, false},
                         {"a sign", {5, 7}, "left", Bike::IMPASSABLE, true},
                         {"nowhere", {9, 8}, "away", Bike::IMPASSABLE, false}}) {
    // Each row starts from its own cell, so an earlier one can't move the next. A wall is reported
    // as NONE and costs nothing, while a sign counts. An unknown direction is impassable but isn't
    // counted.
    in->field().player->place(row.at);
    const int before = bike().state.collisions;
    EXPECT_EQ(bike().collision(row.dir), row.kind) << row.what;
    EXPECT_EQ(bike().state.collisions - before, row.counts) << row.what;
  }
  in->field().player->place({5, 7});
  // Far more hits than the counter takes: it stops at 100.
  for (int i = 0; i < 200; ++i) bike().collision("left");
  EXPECT_EQ(bike().finishCyclingRoadChallenge().collisions, 100);
}

TEST_F(BikeTest, ScoresTheCyclingRoadAndKeepsTheRecord) {
  in->enter("HOME_TOWN", 9, 8);
  struct Row {
    Bike::Run run;
    int score;
    std::string_view time;
  };
  // Times are frames divided by 60 and cut, not rounded: 754 gives 12.56. Ten seconds without a
  // collision score 10, and eleven seconds cost a point. From 3600 frames on the text speaks of a
  // minute instead of showing a number.
  for (const Row& row : {Row{{754, 3}, 8, "12.56"},
                         {{600, 0}, 10, "10.00"},
                         {{660, 0}, 9, "11.00"},
                         {{59, 100}, 5, " 0.98"},
                         {{3599, 99}, 2, "59.98"},
                         {{3600, 100}, 0, "minute"}}) {
    const Bike::Results results = bike().cyclingRoadResults(row.run);
    EXPECT_EQ(results.score, row.score) << row.run.frames;
    EXPECT_TRUE(results.time.find(row.time) != std::string::npos) << results.time;
  }
  auto record = [&] {
    const auto var = [&](std::string_view name) {
      return in->game->flags.getVar(Value(in->game->session), int(in->game->constantSet().require("vars", name)));
    };
    return std::tuple(var("VAR_CYCLING_ROAD_RECORD_TIME_L"), var("VAR_CYCLING_ROAD_RECORD_TIME_H"),
                      var("VAR_CYCLING_ROAD_RECORD_COLLISIONS"));
  };
  // The time is stored in two halves of 16 bits: 65536 becomes low 0 and high 1.
  bike().recordCyclingRoadResults({65536, 7});
  EXPECT_EQ(record(), std::tuple(0, 1, 7));
  bike().recordCyclingRoadResults({65536, 1});
  EXPECT_EQ(record(), std::tuple(0, 1, 7)) << "as fast is not faster";
  // One frame faster, but the low half grows from 0 to 65535, so the halves must be joined before
  // comparing. Time alone decides; nine collisions replace seven.
  bike().recordCyclingRoadResults({65535, 9});
  EXPECT_EQ(record(), std::tuple(65535, 0, 9));
}

// The tricks of the second bicycle, step by step of the clock.
TEST_F(BikeTest, TricksFollowThePresses) {
  using Held = Bike::Held;
  mount("acro", "HOME_TOWN", 9, 8, "up");
  // Clearing the state and standing still keeps the timers and histories of one trick from leaking
  // into the next.
  auto fresh = [&] {
    bike().clearState();
    bike().state.running = Bike::NOT_MOVING;
  };
  // The first six calls leave the facing alone, which gives time for a jump to be recognised; the
  // seventh turns.
  for (int i = 0; i < 6; ++i) EXPECT_EQ(bike().acroInput("left", {}), (Bike::Transition{"face", "up"}));
  EXPECT_EQ(bike().acroInput("left", {}), (Bike::Transition{"turnDirection", "left"}));

  for (auto [dir, name, number] : {std::tuple("left", "sideJump", 3u), {"down", "turnJump", 1u}}) {
    fresh();
    bike().state.dirHistory = number;
    bike().state.abHistory = 2;
    // A direction timer of 5 is just too long and 4 just short enough, with the other timer at 4
    // both times.
    bike().state.dirTimers[0] = 5;
    bike().state.abTimers[0] = 4;
    EXPECT_EQ(bike().acroInput(dir, {}).name, "face") << "held too long";
    bike().state.dirTimers[0] = 4;
    EXPECT_EQ(bike().acroInput(dir, {}), (Bike::Transition{name, dir}));
  }

  fresh();
  EXPECT_EQ(bike().acroInput("", Held{true, true}).name, "normalToWheelie");
  // After the first call, 39 more keep the wheelie idle and the one after them starts to hop.
  for (int i = 1; i < 40; ++i) EXPECT_EQ(bike().acroInput("", Held{true, false}).name, "wheelieIdle");
  EXPECT_EQ(bike().acroInput("", Held{true, false}).name, "wheelieHoppingStanding");
  EXPECT_EQ(bike().acroInput("up", Held{true, false}).name, "wheelieHoppingMoving");
  EXPECT_EQ(bike().acroInput("", Held{}).name, "wheelieToNormal");
  EXPECT_EQ(bike().state.acroState, Bike::RIDING);
}

TEST_F(BikeTest, ASideJumpKeepsTheFacing) {
  mount("acro", "HOME_TOWN", 9, 8, "up");
  in->steps(6);
  in->input->sourcePress("right", "test");
  in->input->sourcePress("b", "test");
  in->steps(2);
  EXPECT_TRUE(in->avatar().jumping);
  // The jump goes to the right, but the facing is locked until landing, so the avatar still looks
  // up.
  EXPECT_EQ(in->avatar().facing, "up");
  in->input->sourceRelease("right", "test");
  in->input->sourceRelease("b", "test");
  in->steps(7);
  // Nine steps after the presses the sprite is eight pixels above its cell.
  EXPECT_EQ(in->field().player->jumpSpriteY(), -8);
  in->steps(10);
  EXPECT_EQ(cell(), (Cell{10, 8}));
  EXPECT_FALSE(in->avatar().facingLocked);
}

}  // namespace gen3
