// How long a battle waits for its bars and pictures.
#include "gen3/battle_view/anim_host.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"

namespace gen3 {

struct Host : tests::Gen3Bench {
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  Kivvet kivvet;
  AnimHost host{vm, game->tasks, kivvet};

  // Tasks tick before the host looks at them. The cap of 1000 turns a wait without end into a
  // wrong number instead of a hanging test.
  int wait() {  // until the battle may go on
    int frames = 0;
    for (; host.busy() && frames < 1000; ++frames) {
      game->tasks.tick();
      host.update(1 / 60.);
    }
    return frames;
  }
};

TEST(AnimHost, LastsAsLongAsOnTheHandheld) {
  Host h;
  h.host.reset(false, false);
  // More HP hardly means more frames: 35 of 35 take 39 and 300 of 300 take 40. A bar with nowhere
  // to go, 5 to 5, still costs 4.
  for (auto [from, to, maxHp, frames] : {std::array{30, 20, 30, 14}, {96, 76, 96, 14}, {35, 0, 35, 39}, {300, 0, 300, 40}, {5, 5, 30, 4}}) {
    int ended = 0;
    h.host.tweenHp(1, from, to, maxHp, [&] { ++ended; });
    EXPECT_EQ(h.wait(), frames) << from << " to " << to << " of " << maxHp;
    EXPECT_EQ(h.vm.present[1].displayHp, float(to));
    EXPECT_EQ(ended, 1);
  }
  h.host.tweenExp(0, 0, 1, 5, {});
  EXPECT_EQ(h.wait(), 77);
  h.vm.present[0].visible = h.vm.present[1].visible = true;
  h.host.faintDez(1, {});
  // Eight frames move the picture 32 pixels, 4 in each on average; the eight waited for below make
  // it 16 frames in all.
  for (int i = 0; i < 8; ++i) h.game->tasks.tick();
  EXPECT_EQ(h.vm.present[1].oy, 32);
  EXPECT_EQ(h.wait(), 8);
  EXPECT_FALSE(h.vm.present[1].visible);
  h.host.faintDez(0, {});
  EXPECT_EQ(h.wait(), 25);

  h.host.tweenHp(1, 10, 0, 10, {});
  h.host.tweenHp(0, 30, 0, 30, {});  // the latest one makes the battle wait
  EXPECT_EQ(h.wait(), 34);
  // Fails if it is called at all: after the reset the 50 ticks below must not finish this old bar.
  h.host.tweenHp(1, 10, 0, 10, [] { FAIL() << "of a battle that is over"; });
  h.host.reset(true, false);
  EXPECT_FALSE(h.host.busy());
  for (int i = 0; i < 50; ++i) h.game->tasks.tick();
  // After reset(true, false) a bar jumps: 3 is shown without a tick in between.
  h.host.tweenHp(1, 10, 3, 10, {});
  EXPECT_EQ(h.vm.present[1].displayHp, 3);
}

}  // namespace gen3
