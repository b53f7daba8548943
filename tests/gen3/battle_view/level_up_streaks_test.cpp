// How long the light of a new level rises from a creature.
#include "gen3/battle_view/level_up_streaks.hpp"

#include "gen3/battle/battle_fixture.hpp"

namespace gen3 {

TEST(LevelUpStreaks, RiseAsLongAsOnTheHandheld) {
  tests::BattleFixture fixture("brakken");
  Ui ui{*fixture.game, nullptr};
  AnimNames names;
  SeededRandom luck{1};
  AnimVm vm{names, luck};
  AnimHost host{vm, fixture.game->tasks, fixture.kivvet};
  BattleScene scene{ui, host};
  BattleScreen screen{*fixture.game, host, scene};
  Adapter adapter{*fixture.st};
  screen.reset(false);
  screen.bind(&adapter);
  AnimPack pack(table({{"levelUpVertical", table({{"version", 1}, {"tag", "LIGHT"}})}}), [](const std::string&) { return std::nullopt; });
  vm.pack = &pack;
  bool shows = true;
  // The callback reads `shows` anew at each call, so the test can make the creature vanish in the
  // middle of a run.
  LevelUpStreaks streaks(*fixture.game, screen, vm, [&](int) {
    return shows ? std::optional(BattlerSprites::Middle{72, 80}) : std::nullopt;
  });

  int frames = 0, last = 0;
  auto run = [&](bool onField) {
    EXPECT_TRUE(streaks.begin(0, onField));
    // `update` answers true in the frame that ends it, and that one is counted: 69 frames in all,
    // with the last streak seen in the 64th. The limit of 200 stops a run that never ends.
    for (frames = 1; !streaks.update() && frames < 200; ++frames)
      if (streaks.count()) last = frames;
  };
  run(true);
  EXPECT_EQ(last, 64);
  EXPECT_EQ(frames, 69);
  run(false);
  EXPECT_EQ(frames, 9);
  EXPECT_TRUE(streaks.begin(0, true));
  EXPECT_FALSE(streaks.update());
  // A creature that goes away ends a running effect at once and keeps a new one from starting.
  shows = false;
  EXPECT_TRUE(streaks.update()) << "nobody is there any more";
  EXPECT_FALSE(streaks.begin(0, true));
}

}  // namespace gen3
