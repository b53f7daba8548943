// Fishing, and wild creatures lured by a scent.
#include "gen3/field/encounters.hpp"
#include "gen3/field/fight_bench.hpp"

namespace gen3 {

struct FieldMovesFishing : testing::Test {
  FightBench in{"brakken"};
  int steps = 0;
  void SetUp() override {
    in.enter("HOME_TOWN", 4, 14);
    in.give({33});
  }
  // Fishes until the line that gives the result. → random draws meanwhile
  int fish(uint32_t seed) {
    // A second generator starts from the same seed. It is advanced until its state equals that of
    // the game, and the number of advances is the number of draws the game made. The count stops
    // at 9, so a result of 9 can also mean that the states never met.
    GbaRandom expected(seed);
    in.game->rng.main.seed = seed;
    EXPECT_TRUE(in.field().startFishing("old"));
    EXPECT_FALSE(in.field().startFishing("old"));
    steps = 0;
    do {
      in.step();
      ++steps;
    } while (steps < 400 && (!in.ui.message.isOpen() || in.ui.message.stay()));
    int draws = 0;
    while (expected.seed != in.game->rng.main.seed && draws < 9) {
      expected.next();
      ++draws;
    }
    return draws;
  }
  void readOn() {
    // A battle counts as unread text here: it is aborted as soon as it is active, and the loop
    // goes on until neither a message nor a battle is left.
    const auto isOn = [this] { return in.ui.message.isOpen() || in.field().battles->isActive(); };
    for (int i = 0; i < 80 && isOn(); ++i) {
      in.steps(10);
      in.press("a");
      if (in.battle.isActive()) in.battle.abort("run");
    }
  }
};

TEST_F(FieldMovesFishing, BitesAfterItsDots) {
  for (uint32_t seed : {1u, 77u, 4321u}) {
    GbaRandom chance(seed);
    // The remainder gives 4 to 13 dots, cut off at 10. A remainder of 2 makes 6 dots, so the
    // result comes after 60 + 20 * 7 + 1 = 201 steps.
    const int dots = std::min(10, chance.next() % 10 + 4);
    EXPECT_EQ(fish(seed), 1) << "where nobody lives there is no second draw";
    EXPECT_EQ(steps, 60 + 20 * (dots + 1) + 1);
    readOn();
    EXPECT_FALSE(in.field().isFishing());
    EXPECT_FALSE(in.field().isLocked());
    EXPECT_FALSE(in.avatar().fishing);
  }
}

TEST_F(FieldMovesFishing, AHookedFishStartsABattle) {
  in.enter("BAY", 4, 4);
  ASSERT_TRUE(in.field().encounters->hasFishingMons("BK_BAY"));
  bool nibble = false, hooked = false;
  for (uint32_t seed = 1; seed < 40 && !(nibble && hooked); ++seed) {
    GbaRandom chance(seed);
    // The first draw sets the number of dots and is passed over. The second decides the bite,
    // where an even number hooks the fish. Seeds are tried until both results have occurred.
    chance.next();
    const bool bites = chance.next() % 2 == 0;
    (bites ? hooked : nibble) = true;
    EXPECT_GE(fish(seed), 2);
    // Emptied first, so that an outcome found after readOn() can only come from the battle of this
    // round.
    in.game->session->battleOutcome = {};
    readOn();
    EXPECT_EQ(in.game->session->battleOutcome.isNone(), !bites);
    EXPECT_FALSE(in.field().isLocked());
  }
}

}  // namespace gen3
