// How battles open in the running game. PICTURES=folder saves moments of each.
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/game/screens_fixture.hpp"

namespace gen3 {

// Opens a wild, a trainer and a double battle in two editions and requires that each reaches the
// Command phase within 1600 frames. Presses are given only while a message waits, so the opening
// otherwise runs by itself. Each battle is aborted before the next one starts.
TEST_F(ScreensTest, EachKindOfBattleOpens) {
  constexpr int EVERY = 8, LONGEST = 1600, TRAINER = 410;
  open();
  for (const std::string edition : {"brakken", "torvane"}) {
    boot(edition);
    furnish();
    for (const std::string kind : {"wild", "trainer", "double"}) {
      SCOPED_TRACE(edition + " " + kind);
      BattleStartOptions options{.playerParty = list(), .wild = kind == "wild", .isDouble = kind == "double"};
      for (int place = 1; place <= 3; ++place) options.playerParty->append(Party::at(*game->session, place, game->kivvet)->copy());
      // Only the wild battle gets a species and a level; the double one meets the same trainer as
      // the single one.
      options.foe = options.wild ? Value(table({{"species", 5}, {"level", 9}})) : Value(game->trainers->foeFromId(TRAINER));
      ASSERT_TRUE(game->battle->start(options));
      for (int frame = 0; frame < LONGEST && game->battle->phase() != BattlePhase::Command; ++frame) {
        frames(1);
        if (frame % EVERY == 0) keep(edition + "-" + kind + "-" + std::to_string(10000 + frame));
        if (frame % 60 == 59 && game->messageBox->isWaiting()) press("a");
      }
      EXPECT_EQ(game->battle->phase(), BattlePhase::Command);
      game->battle->abort();
    }
  }
}

}  // namespace gen3
