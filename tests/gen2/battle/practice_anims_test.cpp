/*
 * Plays each move animation of the practice edition once from either side, with hooks that stand
 * in for ball and sound, and expects each to stop by itself within the frame limit.
 */
#include <gtest/gtest.h>

#include "gen2/battle/anim_runner.hpp"
#include "practice/imported.hpp"

namespace gen2 {
namespace {

// Runs all objects and background effects: none asks for missing data, and none goes on for ever.
TEST(AnimRunner, PlaysAllOfThePracticeEdition) {
  constexpr int LONGEST = 600;
  practice::Imported practice("ostrel");
  const Value data = practice.gen2Dataset(), anims = data["gen2BattleAnims"];
  for (const auto& [id, script] : *anims["moves"].table()) {
    for (uint8_t side : {0, 1}) {
      AnimOptions options{.data = anims, .constants = data["gen2Constants"], .sfxOrder = data["audio"]["sfxOrder"]};
      options.env = {.battleTurn = side, .animId = std::string(id.text())};
      int wobbles = 0;
      // Answers 0 three times and 1 from the fourth call on, so a script that waits for the ball
      // to finish can go on.
      options.hooks.kivballWobble = [&] { return int(++wobbles > 3); };
      options.hooks.sound = [&](const AnimSound& sound) { EXPECT_FALSE(sound.label.empty()) << id.text(); };
      AnimRunner runner(std::move(options));
      runner.start(script);
      while (runner.step() && runner.frames < LONGEST) {
      }
      EXPECT_TRUE(runner.stopped) << id.text();
    }
  }
}

}  // namespace
}  // namespace gen2
