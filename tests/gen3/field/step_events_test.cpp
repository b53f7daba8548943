// Events that depend on the number of steps, such as the end of a repellent.
#include "gen3/field/step_events.hpp"

#include "gen3/field/walker.hpp"

namespace gen3 {

// Each test begins on cell 6, 5, so one step to the right lands on 7, 5 and one back to the left
// returns.
struct StepEventsTest : Walker {
  StepEvents& steps() { return *in->field().stepEvents; }
  void SetUp() override { in->enter("PLAYERS_HOUSE_1F", 6, 5); }
  int counter(std::string_view name) { return in->game->sem.getVar(*in->game->session, name); }
};

TEST_F(StepEventsTest, RepellentsWearOff) {
  // The variable set by name here and the session field read below are one counter: 2 at first, 1
  // after the step right, 0 after the step left.
  in->game->sem.setVar(*in->game->session, "repelSteps", 2);
  go("right", 1);
  EXPECT_EQ(in->game->session->repelSteps, 1);
  EXPECT_FALSE(steps().isBusy());
  go("left", 1);
  EXPECT_EQ(counter("repelSteps"), 0);
  in->step();
  ASSERT_TRUE(in->ui.message.isOpen());
  // Left is held for ten frames while the message is open, and the cell must not change.
  hold({"left"}, 10);
  EXPECT_EQ(cell(), (Cell{6, 5})) << "he reads first";
  // The limit of 60 rounds lets a message that never closes fail the lock check instead of hanging
  // the test.
  for (int i = 0; i < 60 && steps().isBusy(); ++i) {
    in->press("a");
    in->steps(4);
  }
  EXPECT_FALSE(in->field().isLocked());
}

// A scene on this very cell must come first: the player might never step there again. The repellent's message waits.
TEST_F(StepEventsTest, MessagesWaitForEventsOfTheCell) {
  in->game->sem.setVar(*in->game->session, "repelSteps", 1);
  const Value scene = table({{"x", 7}, {"y", 5}, {"scriptKey", "BK_PLAYERS_HOUSE_1F.mother"}});
  in->game->map.def->coordEvents = list({scene});
  go("right", 1);
  ASSERT_EQ(cell(), (Cell{7, 5}));
  EXPECT_TRUE(in->field().scriptRunning());
  // The counter ran out on this same step, yet nothing of it may show while the scene's script
  // runs.
  EXPECT_FALSE(steps().isBusy());
  until([&] {
    in->press("a");
    return steps().isBusy();
  });
  EXPECT_TRUE(in->ui.message.isOpen());
  for (int i = 0; i < 60 && steps().isBusy(); ++i) {
    in->press("a");
    in->steps(4);
  }
  EXPECT_FALSE(in->field().isLocked());
}

TEST_F(StepEventsTest, PoisonBitesEveryFourthStep) {
  const Ref<Creature> ill = in->give({}), well = in->give({});
  ill->status = "PSN";
  ill->hp = 2;
  const int healthy = well->hpLeft();
  // Health is checked before each call, so it must still be 2 after three steps, and the fourth
  // takes it to 1.
  for (int step = 1; step <= 4; ++step) {
    EXPECT_EQ(ill->hp, 2);
    EXPECT_FALSE(steps().step());
  }
  EXPECT_EQ(ill->hp, 1);
  EXPECT_TRUE(steps().poisonEffectActive());
  std::string levels;
  // Each update moves the mosaic on by one level, and bgMosaic is empty once the effect is over.
  while (steps().bgMosaic()) {
    levels += char('0' + *steps().bgMosaic());
    steps().update();
  }
  EXPECT_EQ(levels, "12344321");

  const int friendship = ill->friendship;
  // The eighth step makes it faint, but step still returns false: the news waits until showPending
  // is called.
  for (int step = 1; step <= 4; ++step) EXPECT_FALSE(steps().step());
  EXPECT_TRUE(steps().showPending());
  EXPECT_EQ(ill->hp, 0);
  EXPECT_TRUE(ill->status.empty());
  EXPECT_LT(ill->friendship, friendship);
  EXPECT_EQ(well->hpLeft(), healthy);
  for (int i = 0; i < 60 && steps().isBusy(); ++i) {
    in->press("a");
    in->steps(4);
  }
  EXPECT_FALSE(in->field().isLocked()) << "the other one goes on";
}

TEST_F(StepEventsTest, FaintingByPoisonEndsAtTheHealer) {
  in->field().setHealPoint("BK_SECOND_TOWN_KIVVET_CENTER_1F", 7, 4);
  const Ref<Creature> ill = in->give({});
  ill->status = "TOX";
  // With one health point and nobody else in the party, the fourth step leaves no creature able to
  // go on.
  ill->hp = 1;
  go("right", 1);
  go("left", 1);
  go("right", 1);
  go("left", 1);
  EXPECT_TRUE(steps().isBusy());
  for (int i = 0; i < 200 && map() == "BK_PLAYERS_HOUSE_1F"; ++i) {
    in->press("a");
    in->steps(4);
  }
  EXPECT_EQ(map(), "BK_SECOND_TOWN_KIVVET_CENTER_1F");
  EXPECT_FALSE(steps().isBusy());
  EXPECT_GT(ill->hpLeft(), 0);
  ASSERT_GE(until([&] { return free(); }), 0) << "and nobody holds him";
}

TEST_F(StepEventsTest, WalkingRaisesFriendship) {
  const Ref<Creature> friendly = in->give({});
  const int before = friendly->friendship;
  // These 2048 steps are 16 rounds of 128, and a gain of 1 to 15 is accepted.
  for (int step = 0; step < 128 * 16; ++step) steps().step();
  EXPECT_GT(friendly->friendship, before);
  EXPECT_LT(friendly->friendship, before + 16) << "not every time";
  EXPECT_EQ(counter("massageSteps"), 500);
}

}  // namespace gen3
