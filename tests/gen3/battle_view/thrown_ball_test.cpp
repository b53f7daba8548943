// The way of a thrown ball, frame by frame.
#include "gen3/battle_view/thrown_ball.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"

namespace gen3 {

struct Thrown : tests::Gen3Bench {
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  Kivvet kivvet;
  AnimHost host{vm, game->tasks, kivvet};
  BattlerPresent& dez = vm.present[1];

  // What happened in each frame.
  struct Seen {
    // Frames count from 1, so 0 means that it never happened.
    int decided = 0, gone = 0, lands = 0, hidden = 0;
    std::vector<int> jumps, shakes;
  };
  Seen watch(ThrownBall::Ending ending) {
    host.reset(false, false);
    dez.visible = true;
    const BattleStage::Ball& shown = vm.stage.ball;
    Seen seen;
    ThrownBall ball(host, {.item = 4, .ending = ending, .middle = 40});
    // `below` begins as true, so that a ball that starts low does not count as having come down.
    bool rolled = false, below = true;
    for (int frame = 1; frame < 900; ++frame) {
      if (!ball.step()) {
        seen.gone = frame;
        break;
      }
      host.balls.tick();
      // Keeps the first frame in which something held and ignores later ones.
      auto first = [&](int& when, bool now) {
        if (now && !when) when = frame;
      };
      first(seen.decided, ball.decided);
      first(seen.lands, shown.x == 175 && shown.y == 24);
      first(seen.hidden, !dez.visible);
      // y grows downwards, so this is the frame in which the ball comes down to 64, not the one in
      // which it leaves the ground.
      if (shown.y >= 64 && !below) seen.jumps.push_back(frame);
      below = shown.y >= 64;
      const bool rolls = shown.rot != 0;
      // A ball that rocks passes through upright on its way to the other side; without the gap of
      // 28 frames that would count as another shake. The shakes themselves lie 59 frames apart:
      // 203, 262, 321.
      if (rolls && !rolled && (seen.shakes.empty() || frame > seen.shakes.back() + 28)) seen.shakes.push_back(frame);
      rolled = rolls;
    }
    return seen;
  }
};

TEST(ThrownBall, TakesItsTime) {
  struct Case {
    ThrownBall::Ending ending;
    int decided;
    std::vector<int> shakes;
  };
  const Case cases[] = {{ThrownBall::AtOnce, 218, {}},
                        {ThrownBall::AfterOne, 277, {203}},
                        {ThrownBall::AfterThree, 395, {203, 262, 321}},
                        {ThrownBall::Holds, 445, {203, 262, 321}}};
  Thrown t;
  for (const auto& [ending, decided, shakes] : cases) {
    SCOPED_TRACE(int(ending));
    const Thrown::Seen seen = t.watch(ending);
    EXPECT_EQ(seen.lands, 35);
    EXPECT_EQ(seen.hidden, 76);
    EXPECT_EQ(seen.jumps, (std::vector{105, 131, 153, 172}));
    EXPECT_EQ(seen.shakes, shakes);
    EXPECT_EQ(seen.decided, decided);
    EXPECT_NE(seen.gone, 0);
    const bool holds = ending == ThrownBall::Holds;
    EXPECT_EQ(t.dez.visible, !holds);
    EXPECT_EQ(t.dez.scale, 1);
    // Only a ball that holds is still there more than 200 frames after the decision; the others
    // must be gone by then.
    EXPECT_EQ(seen.gone > decided + 200, holds) << "one that holds stays while it is spoken of";
  }
  const Thrown::Seen dodged = t.watch(ThrownBall::Dodged);
  EXPECT_EQ(dodged.decided, 49);
  EXPECT_EQ(dodged.hidden, 0);
}

}  // namespace gen3
