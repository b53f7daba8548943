// The light and sparks when balls open, frame by frame.
#include "gen3/battle_view/ball_open.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"

namespace gen3 {

// The light and the tints are written into the vm's stage and battlers, where the tests read them;
// no script runs.
struct Balls : tests::PracticeGame {
  Balls() : PracticeGame("brakken") { balls.cache = &game->cache; }
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  BallOpen balls{vm};

  // No tint and a tint of strength 0 both read as 0.
  int tint(size_t position) { return vm.present[position].ballTint ? vm.present[position].ballTint->coeff : 0; }
};

TEST(BallOpen, LightsUpAndFadesAsOnTheHandheld) {
  Balls b;
  EXPECT_EQ(b.balls.open(1, {176, 40}, 4, BallOpen::Way::Out), 0);
  b.balls.open(3, {152, 32}, 2, BallOpen::Way::Out);  // two at once share one light
  std::string levels;
  for (int frame = 1; frame < 23; ++frame) {
    EXPECT_TRUE(b.balls.isFading());
    b.balls.tick();
    // The light grows by 2 every second frame, from 0 in frame 1 to 16 in frame 17, while the
    // first tint stays at its full 16.
    if (frame % 2 && frame < 18) levels += std::to_string(b.vm.stage.bgFlash) + " ";
    EXPECT_EQ(b.tint(1), 16);
  }
  EXPECT_EQ(levels, "0 2 4 6 8 10 12 14 16 ");
  // With the 22 above these are 40 frames: the first creature is clear again, the other still
  // fully tinted.
  for (int frame = 0; frame < 18; ++frame) b.balls.tick();
  EXPECT_EQ(b.tint(1), 0);
  EXPECT_EQ(b.tint(3), 16) << "waits for a light of its own";
  for (int frame = 0; frame < 60; ++frame) b.balls.tick();
  EXPECT_EQ(b.tint(3), 0);
  EXPECT_EQ(b.vm.stage.bgFlash, 0);

  b.balls.open(1, {176, 40}, 4, BallOpen::Way::In);
  // The way in runs the other way round: the tint starts at 0 and stays at 16 when all is over.
  EXPECT_EQ(b.tint(1), 0);
  for (int frame = 0; frame < 90; ++frame) b.balls.tick();
  EXPECT_EQ(b.tint(1), 16) << "he is in there now";
  EXPECT_EQ(b.vm.stage.bgFlash, 0);
  EXPECT_EQ(b.balls.sparks(), 0u);
}

TEST(BallOpen, EachKindHasItsSparks) {
  // Item; how many sparks fly after 1, 10 and 40 frames; the last frame with any.
  for (auto [item, first, tenth, fortieth, last] :
       {std::array{4, 1, 10, 2, 41}, {3, 8, 16, 16, 60}, {1, 16, 16, 16, 51}, {9, 12, 12, 12, 51}}) {
    Balls b;
    b.balls.open(0, {72, 80}, item, BallOpen::Way::Out);
    std::array<size_t, 100> flying{};
    for (size_t& count : flying) {
      b.balls.tick();
      count = b.balls.sparks();
    }
    EXPECT_EQ(int(flying[0]), first) << item;
    EXPECT_EQ(int(flying[9]), tenth) << item;
    EXPECT_EQ(int(flying[39]), fortieth) << item;
    // Index 0 is frame 1, so the index of the first empty frame is the number of the last frame
    // with sparks: for item 4, index 41 is empty and frame 41 was not.
    EXPECT_EQ(std::ranges::find(flying, 0u) - flying.begin(), last) << item;
  }
}

}  // namespace gen3
