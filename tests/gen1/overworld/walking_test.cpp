/*
 * Lays out small maps from strings and checks how the player and other actors get from cell to
 * cell, whether buttons, scripts or their own wandering move them. A test describes its map,
 * enters it, drives the stage with hold(), press() and steps(), and then reads the place back from
 * where(), cell() or an actor's own fields. Sixteen steps and sixteen pixels to a cell are the
 * measure behind many of the numbers. Each test, and each case in the table of obstacles, builds
 * its own Stage, so no position or held button carries over.
 */
#include "core/frame_allocations.hpp"
#include "gen1/overworld/stage.hpp"

namespace gen1 {
namespace {

using base::list;
using base::table;

TEST(Walking, ACellTakesSixteenStepsAndATurnFour) {
  Stage s;
  s.map("YARD", "...... ......");
  s.enter("YARD", 1, 0, "down");
  s.hold("right", 4);
  s.steps(1);
  EXPECT_EQ(s.where(), "YARD 1,0 right") << "a short press only turns";
  s.hold("right", 16);
  EXPECT_EQ(s.where(), "YARD 2,0 right");
  s.hold("right", 32);
  EXPECT_EQ(s.where(), "YARD 4,0 right") << "cell after cell without a pause";
  s.hold("down", 16);
  EXPECT_EQ(s.where(), "YARD 4,1 down") << "whoever walks on does not stop to turn";
  // The pause ends the walk. Without it the next press would count as walking on and would not be
  // spent on a turn.
  s.steps(5);
  s.press("left");
  s.steps(5);
  EXPECT_EQ(s.where(), "YARD 4,1 left") << "a tap turns";
  s.press("left");
  s.steps(16);
  EXPECT_EQ(s.where(), "YARD 3,1 left") << "and a second one takes a step";
}

TEST(Walking, StartCountsInTheMidstOfAStep) {
  Stage s;
  s.game->screens.builtIn("StartMenu", {.make = [](core::Game&, base::Args) { return base::make<core::ScreenState>(); }});
  s.map("YARD", "...... ......");
  s.enter("YARD", 1, 0, "right");
  // Fifteen of the sixteen steps are done when START goes down. The press has to survive until the
  // cell is reached, one step later.
  s.hold("right", 15);
  s.press("start");
  s.steps(1);
  EXPECT_EQ(s.where(), "YARD 2,0 right");
  EXPECT_EQ(s.game->stack->top()->screenId, "StartMenu");
  s.game->stack->pop();
  s.steps(5);
  EXPECT_EQ(s.game->stack->top(), s.world) << "once";
}

TEST(Walking, WhatStandsInTheWay) {
  struct Case {
    const char *plan, *way;
    int x, y;  // where the player ends up
    const char* what;
  };
  const Case cases[] = {
      {"...... .#....", "down", 1, 0, "a wall"},
      {"...... .~....", "down", 1, 0, "water"},
      {"...... .t....", "down", 1, 0, "a tree"},
      {"...... .v.... ...... .#....", "down", 1, 2, "a ledge is hopped down"},
      {"...... .v.... .#.... ......", "down", 1, 0, "unless something is below it"},
      {".v.... ......", "up", 1, 0, "nobody hops up"},
      {"...... ......", "up", 1, 0, "the end of the world"},
      {"...... ......", "right", 2, 0, "somebody stands at 3,0"},
  };
  for (const Case& c : cases) {
    Stage s;
    s.map("YARD", c.plan, {{"objects", list({table({{"name", "BOY"}, {"x", 3}, {"y", 0}, {"facing", "down"}, {"move", "stay"}})})}});
    s.enter("YARD", 1, 0, "down");
    // For this plan the player starts below the ledge, and the row he starts in is what is
    // expected, not the y of the case.
    if (c.plan[1] == 'v') s.enter("YARD", 1, 1, "up");
    const int from = s.cell().second;
    s.hold(c.way, 60);
    // Lets a step or a hop that was still under way at the release come to its end before the cell
    // is read.
    s.steps(20);
    EXPECT_EQ(s.cell(), std::pair(c.x, c.plan[1] == 'v' ? from : c.y)) << c.what;
  }
}

TEST(Walking, SomebodyOnTheWayKeepsHisPlace) {
  Stage s;
  s.map("YARD", "...... ......", {{"objects", list({table({{"name", "BOY"}, {"x", 3}, {"y", 0}})})}});
  s.enter("YARD", 1, 0, "right");
  // The person stands at 3,0 but still claims 2,0, so the player cannot leave 1,0.
  s.world->npcs[0]->targetX = 2;  // left over from a script that stopped the person by hand
  s.world->npcs[0]->targetY = 0;
  s.hold("right", 30);
  EXPECT_EQ(s.cell(), std::pair(1, 0));
  // Placing somebody has to drop the old claim too, or 2,0 would stay closed and the player could
  // not get to 3,0.
  s.world->npcs[0]->place(3, 1);
  s.hold("right", 32);
  EXPECT_EQ(s.cell(), std::pair(3, 0));
}

// As in the story's escort: pair after pair of walks, each started when the player's step ends.
TEST(Walking, ActorsThatStartTogetherStayLevel) {
  Stage s;
  s.map("YARD", "........ ........", {{"objects", list({table({{"name", "GUIDE"}, {"x", 2}, {"y", 0}})})}});
  s.enter("YARD", 1, 0, "right");
  Ref<Actor> guide = s.world->npcs[0], player = s.world->player;
  guide->stepFrames = 16;
  int pairs = 0;
  std::function<void()> next = [&] {
    // Four pairs of sixteen steps fill the 64 steps below. The fifth call, at the end of the last
    // walk, just counts, hence the 5.
    if (++pairs > 4) return;
    s.world->scriptMove(guide, "right", 1);
    s.world->scriptMove(player, "right", 1, next);
  };
  next();
  for (int i = 0; i < 64; ++i) {
    s.steps(1);
    ASSERT_EQ(guide->px - player->px, 16) << i;
    // The player starts at pixel 16 and gains one a step, 17 after the first and 80 after the
    // last. An idle step between two walks would show here.
    ASSERT_EQ(player->px, 16 + i + 1) << i;
  }
  EXPECT_EQ(pairs, 5);
  EXPECT_TRUE(s.world->scriptMoves.empty());
}

TEST(Walking, AScriptedWalkGoesThroughEverythingUnlessItMustNot) {
  Stage s;
  s.map("YARD", "..#... ......");
  s.enter("YARD", 1, 0, "down");
  int done = 0;
  s.world->scriptMove(
      s.world->player, "right", 3, [&] { ++done; }, true);
  s.steps(2);
  EXPECT_EQ(done, 1) << "it ends early, and says so";
  EXPECT_EQ(s.where(), "YARD 1,0 right");
  // Without the last argument the wall at 2,0 is ignored. Three cells take 48 steps, so nothing is
  // reported after 47.
  s.world->scriptMove(s.world->player, "right", 3, [&] { ++done; });
  s.hold("down", 47);  // the buttons are locked
  EXPECT_EQ(done, 1);
  s.steps(1);
  EXPECT_EQ(done, 2);
  EXPECT_EQ(s.where(), "YARD 4,0 right");
}

TEST(Walking, StrollersStayNearHomeAndWaitForWhoeverTalks) {
  Stage s;
  s.map("YARD", "................ ................ ................ ................",
        {{"objects", list({table({{"name", "GIRL"}, {"x", 3}, {"y", 1}, {"move", "walk"}}),
                           table({{"name", "MAN"}, {"x", 15}, {"y", 3}, {"move", "stay"}})})}});
  s.enter("YARD", 0, 3);
  Ref<Actor> girl = s.world->npcs[0];
  int furthest = 0;
  bool moved = false;
  for (int i = 0; i < 20000; ++i) {
    s.steps(1);
    furthest = std::max(furthest, std::abs(girl->cellX - 3));
    moved |= girl->moving;
  }
  EXPECT_TRUE(moved);
  // The map ends three cells to her left, so a distance of 5 can come about only at x = 8.
  // Equality shows that she uses her range and keeps to it.
  EXPECT_EQ(furthest, 5);
  EXPECT_EQ(s.world->npcs[1]->px, 240);

  while (!girl->moving) s.steps(1);
  const int next = *girl->targetX;
  bool arrived = false;
  s.world->scriptMove(girl, "right", 2, [&] { arrived = true; });
  while (!arrived) s.steps(1);
  EXPECT_EQ(girl->cellX, next + 2) << "the step she was in does not count";

  // A thousand cells take far longer than the 3000 steps below, so the scene lasts throughout and
  // she must not stir.
  s.world->scriptMove(s.world->player, "up", 1000);  // a scene
  const double x = girl->px, y = girl->py;
  s.steps(3000);
  EXPECT_EQ(std::pair(girl->px, girl->py), std::pair(x, y));
}

TEST(Walking, AStepTakesNothingFromTheHeap) {
  Stage s(
      R"(return { encounters = { YARD = { grass = { rate = 0, slots = {} } } }, trainer_headers = { YARD = { [2] = { range = 4 } } } })");
  s.map("YARD", "\"\"\"\"\"\"\"\" \"\"\"\"\"\"\"\"",
        {{"objects", list({table({{"name", "GIRL"}, {"x", 7}, {"y", 1}, {"move", "walk"}}),
                           table({{"name", "BOY"}, {"x", 7}, {"y", 0}, {"facing", "up"}, {"trainerClass", "OPP_BOY"}})})}});
  auto creature = base::make<Creature>();
  creature->species = "MOSS";
  creature->hp = 9;
  s.game->save->child("party").append(creature);
  s.enter("YARD", 0, 0, "right");
  size_t taken = 0;
  for (std::string_view way : {"right", "left", "right", "left"}) {
    s.input->sourcePress(way, "test");
    s.steps(1);
    const size_t before = tests::allocations;
    s.steps(51);
    // Overwritten in each round, so the last one counts. What the earlier rounds take from the
    // heap is not held against the walk.
    taken = tests::allocations - before;
    s.input->sourceRelease(way, "test");
    s.steps(30);
  }
  EXPECT_EQ(taken, 0u);
}

}  // namespace
}  // namespace gen1
