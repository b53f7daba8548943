// What locks the field, and what runs in its steps.
#include "gen3/field/field_bench.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {

struct FieldLoopTest : testing::Test {
  FieldBench in{"brakken"};
  void SetUp() override { in.enter("PLAYERS_HOUSE_1F", 6, 6); }
};

// Locks form a set of tags, not a count: locking twice without a tag takes one unlock() to undo,
// and the field stays locked while another tag such as "battle 1" is still in it.
TEST_F(FieldLoopTest, LocksAreHeldByTag) {
  Field& field = in.field();
  field.lock();
  field.lock();
  field.lock("battle 1");
  field.unlock();
  EXPECT_TRUE(field.isLocked());
  field.unlock("battle 1");
  EXPECT_FALSE(field.isLocked());

  // The loop runs over pointers to three flags of the field. While one of them is set, unlock()
  // without a tag leaves the lock in place; a tag such as "page" is still taken out, which is why
  // one lock remains. Once the flag is cleared, the same call frees the field.
  for (bool Field::*arrival : {&Field::flyLanding, &Field::fallWarp, &Field::fieldCallback}) {
    field.lock();
    field.*arrival = true;
    field.unlock();
    EXPECT_TRUE(field.isLocked());
    field.lock("page");
    field.unlock("page");
    EXPECT_EQ(field.locks()->size(), 1u) << "a page that closes meanwhile holds nobody";
    field.*arrival = false;
    field.unlock();
    EXPECT_FALSE(field.isLocked());
  }
}

TEST_F(FieldLoopTest, TasksRunUntilTheyAreDone) {
  std::string ran;
  Field& field = in.field();
  // A task that returns true is finished, and one that returns false runs again in the next step.
  // The inner task is added while the tasks are running, so it goes behind the throwing one and
  // still gets its turn: "a", "x", "b".
  field.addFrameTask([&] {
    ran += 'a';
    field.addFrameTask([&] {
      ran += 'b';
      return false;
    });
    return true;
  });
  // The comma expression notes the 'x' before the exception is built. The step must catch the
  // exception and drop the task, or the second step would add another 'x'.
  field.addFrameTask([&]() -> bool { throw std::runtime_error((ran += 'x', "broken")); });
  in.step();
  EXPECT_EQ(ran, "axb") << "in the same step";
  in.step();
  EXPECT_EQ(ran, "axbb");
}

TEST_F(FieldLoopTest, TheLockEndsOnceTheMapsScriptsHaveRun) {
  in.field().lock();
  in.step();
  EXPECT_TRUE(in.field().isLocked());
  in.space.pendingOnFrame = in.space.deferOnFrameForFade = true;
  in.game->map.mapSetup = true;  // the fade still covers the map
  in.step();
  EXPECT_TRUE(in.space.pendingOnFrame);
  in.game->map.mapSetup = false;
  in.step();
  EXPECT_FALSE(in.space.pendingOnFrame);
  EXPECT_FALSE(in.field().isLocked());
}

// The map's own script may have begun before a player who flies has landed.
TEST_F(FieldLoopTest, ArrivingDoesNotUnlockARunningScript) {
  ASSERT_TRUE(in.space.startScript("BK_PLAYERS_HOUSE_1F.mother"));
  in.field().warp->releaseField();
  in.steps(3);
  EXPECT_TRUE(in.field().isLocked());
}

// The cut-in's own clock, by the kind of the map and with a pose before it.
TEST_F(FieldLoopTest, TheFieldMoveCutInTakesItsSteps) {
  struct Row {
    int mapType;
    bool pose;
    int over;
  };
  for (const Row& row : {Row{6, false, 82}, {4, false, 89}, {1, true, 105}}) {
    in.game->map.def->mapType = row.mapType;
    int steps = 0, arm = 0;
    bool over = false;
    in.field().moveShow->start(7, {.pose = row.pose}, [&] { over = true; });
    while (!over && steps < 200) {
      in.field().moveShow->step();
      in.field().player->update(nullptr);
      ++steps;
      // While no frame is given, value_or keeps the last one, so a gap between frames does not
      // count as lowering the arm. Without a pose the arm must stay at 0 throughout.
      const int frame = in.field().player->fieldMoveFrame().value_or(arm);
      EXPECT_GE(frame, arm) << "he lowers it at " << steps;
      arm = frame;
    }
    EXPECT_EQ(steps, row.over) << row.mapType;
    EXPECT_EQ(arm, row.pose ? 3 : 0);
    EXPECT_EQ(in.avatar().fieldMoveAnim, 0);
  }
}

}  // namespace gen3
