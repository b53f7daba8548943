/*
 * Tests two small games of the field that keep their state in script variables: a rock that moves
 * on when touched after few enough steps, and a creature that hides in tall grass and runs from
 * the player. The tests write the variables directly, make one call and read back the variable and
 * the object, so no long walks are needed. Meadow makes an ordinary practice map pass for the
 * island, with grass on every cell.
 */
#include "gen3/field/puzzles.hpp"

#include "gen3/field/collision.hpp"
#include "gen3/field/field_bench.hpp"
#include "gen3/field/player.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

TEST(RockPuzzle, MovesOnIfTouchedWithinTheStepLimit) {
  FieldBench in("brakken");
  in.enter("HOME_TOWN", 10, 10);
  RockPuzzle& puzzle = *in.field().rockPuzzle;
  const Value store(in.game->session);
  // Puts the puzzle at a given place with a given number of steps since the last touch, so that
  // each case stands alone.
  auto set = [&](int place, int steps) {
    in.game->flags.setVar(store, RockPuzzle::VAR_ALTFORM_INTERACTION_NUM, place);
    in.game->flags.setVar(store, RockPuzzle::VAR_ALTFORM_INTERACTION_STEP_COUNTER, steps);
  };
  ObjectEvent* rock =
      in.field().objects->spawn(Value(table({{"localId", 70}, {"x", 15}, {"y", 12}, {"graphicsId", RockPuzzle::OBJ_EVENT_GFX_METEORITE}})));
  struct Case {
    int place, steps, answer, next;
  };
  // At place 0 the steps do not count, so 90 are fine. From place 1 the limit is 4: four steps
  // move the rock on to place 2, and five send it back to 0. Place 9 is stricter and refuses 4.
  for (const Case& c : {Case{0, 90, RockPuzzle::Moved, 1},
                        {1, 4, RockPuzzle::Moved, 2},
                        {1, 5, RockPuzzle::TooManySteps, 0},
                        {8, 6, RockPuzzle::Moved, 9},
                        {9, 4, RockPuzzle::TooManySteps, 0},
                        {10, 4, RockPuzzle::TooManySteps, 0},
                        {12, 50, RockPuzzle::Moved, 13}}) {
    set(c.place, c.steps);
    EXPECT_EQ(puzzle.interact(), c.answer) << c.place;
    EXPECT_EQ(in.game->flags.getVar(store, RockPuzzle::VAR_ALTFORM_INTERACTION_NUM), c.next) << c.place;
    // The rock itself has to follow the variable, also on its way back to the start.
    EXPECT_EQ((Cell{rock->cellX, rock->cellY}), RockPuzzle::coords(c.next)) << c.place;
  }
  set(10, 3);
  EXPECT_EQ(puzzle.interact(), RockPuzzle::Solved);
  // Nothing is set in between, so the second touch meets a puzzle that remembers it was solved.
  EXPECT_EQ(puzzle.interact(), RockPuzzle::SolvedBefore);

  set(9, 0);
  // The variable is written before the map is entered, because the rock takes its place from it on
  // arrival.
  in.enter("PUZZLE_ISLAND_EXTERIOR", 5, 5);
  const ObjectEvent& own = *in.field().objects->find(RockPuzzle::LOCALID_ROCK);
  EXPECT_EQ((Cell{own.cellX, own.cellY}), RockPuzzle::coords(9)) << "where he left it";
  for (int i = 0; i < 100; ++i) EXPECT_TRUE(in.field().rockPuzzle->incrementStepCount());
  // A hundred steps counted from 0 end at 0 again, so the number never grows without limit.
  EXPECT_EQ(in.game->flags.getVar(store, RockPuzzle::VAR_ALTFORM_INTERACTION_STEP_COUNTER), 0);
}

// A meadow of tall grass with the four rocks of the island on it.
struct Meadow : FieldBench {
  Ref<ObjectEvent> hider;
  int counter = int(*game->constantSet().var("VAR_HIDE_AND_SEEK_ISLAND_STEP_COUNTER"));

  Meadow() : FieldBench("torvane") {
    enter("MEADOW", 8, 8);
    // Only the name in the session changes; the loaded map stays the meadow. This is enough for
    // the island's code to take part.
    game->session->map = HideAndSeekIsland::MAP;
    hider = Ref<ObjectEvent>(
        field().objects->spawn(Value(table({{"localId", 70}, {"x", 5}, {"y", 5}, {"graphicsId", "OBJ_EVENT_GFX_HIDER"}}))));
    int grass = -1;  // a metatile of tall grass
    const LayoutNative& layout = *game->map.def->midLayout.get();
    for (int y = 0; y < layout.height; ++y)
      for (int x = 0; x < layout.width; ++x)
        if (field().collision->behavior(x, y) == MB::id("TALL_GRASS")) grass = layout.midAt(x, y);
    // Without grass the tests would say nothing about hiding, so the bench stops here rather than
    // fill the map with an invalid metatile.
    if (grass < 0) throw std::runtime_error("no grass grows here");
    for (int y = 0; y < layout.height; ++y)
      for (int x = 0; x < layout.width; ++x) game->map.def->midLayout->applyOverride(x, y, {uint16_t(grass), 0, 3});
  }
  // Sets up one moment of the chase and asks for the way the hider takes; an empty answer means it
  // stays. The counter matters as much as the cells.
  std::string_view asked(Cell me, Cell before, Cell now, int steps) {
    hider->cellX = me.x;
    hider->cellY = me.y;
    field().player->place(now);
    // The previous cell is written after place(), so it stands whatever place() does with it.
    // Equal cells before and now mean that the player did not walk.
    avatar().prevCellX = before.x;
    avatar().prevCellY = before.y;
    game->flags.setVar(Value(game->session), counter, steps);
    return field().hideAndSeek->hiderDirection(*hider);
  }
};

TEST(HideAndSeek, RunsAwayAroundTheRocks) {
  Meadow in;
  struct Case {
    Cell me, before, now;
    int steps;
    std::string_view way;
    bool seen;
  };
  // When the player is off to one side, the counter picks the axis. From {5, 5} with the player at
  // {7, 7}, an even 10 gives "up" and an odd 11 gives "left", both away from the player.
  for (const Case& c : {Case{{5, 5}, {5, 8}, {5, 8}, 8, "", false},  // the player turned on the spot
                        Case{{5, 5}, {5, 8}, {5, 7}, 72, "", true},  // seen, and too frightened to move
                        Case{{5, 5}, {5, 8}, {5, 7}, 8, "up", true}, Case{{5, 5}, {7, 8}, {7, 7}, 10, "up", false},
                        Case{{5, 5}, {7, 8}, {7, 7}, 11, "left", false}, Case{{5, 5}, {3, 2}, {3, 3}, 13, "right", false},
                        Case{{5, 5}, {7, 5}, {6, 5}, 10, "left", false},
                        Case{{14, 11}, {14, 7}, {14, 6}, 10, "down", false},  // behind a rock, but in line with the player
                        Case{{13, 11}, {14, 7}, {14, 6}, 10, "right", false}}) {
    // Being seen makes the hider visible, and this would carry over to the next case if it were
    // not hidden again.
    in.hider->invisible = true;
    EXPECT_EQ(in.asked(c.me, c.before, c.now, c.steps), c.way) << c.me.x << ' ' << c.me.y << ' ' << c.steps;
    EXPECT_EQ(!in.hider->invisible, c.seen) << c.steps;
  }
}

TEST(HideAndSeek, CountsStepsAndShowsItself) {
  Meadow in;
  HideAndSeekIsland& island = *in.field().hideAndSeek;
  // Starts the counter at a given number, counts one step and returns the result.
  auto counted = [&](int from) {
    in.game->flags.setVar(Value(in.game->session), in.counter, from);
    island.updateStepCounter();
    return in.game->flags.getVar(Value(in.game->session), in.counter);
  };
  // The count starts again at 0 when it reaches 9999; below that it goes up by one.
  EXPECT_EQ(counted(9998), 0);
  EXPECT_EQ(counted(3), 4);
  EXPECT_TRUE(island.shouldShakeGrass());
  in.hider->invisible = true;
  in.space.specials["SetHiderAboveGrass"](in.space.vm.ctx);
  EXPECT_FALSE(in.hider->invisible);
  EXPECT_FALSE(island.shouldShakeGrass());
  // ABOVE_GRASS is a mark rather than a number of steps: one step from it restarts the count at 0
  // instead of adding one.
  EXPECT_EQ(counted(HideAndSeekIsland::ABOVE_GRASS), 0);
  in.game->session->map = "TN_MEADOW";
  EXPECT_FALSE(island.isHider(*in.hider));
  // Away from the island the counter stands still, and the same object is no longer taken for the
  // hider.
  EXPECT_EQ(counted(3), 3);
}

}  // namespace gen3
