// Battles open before the player's eyes. PICTURES=folder keeps a strip of moments of each.
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/game/screens_fixture.hpp"

namespace gen3 {

// Starts a wild, a trainer and a double battle in each of two editions and steps the frames until
// the phase becomes Command. The start options hold copies of three party members, so the battle
// does not work on the party's own creatures. Between two battles the current one is aborted and
// thirty frames pass.
struct BattleComings : ScreensTest {
  BattleStartOptions options(const std::string& kind) {
    auto party = list();
    for (int place = 1; place <= 3; ++place) party->append(Party::at(*game->session, place, game->kivvet)->copy());
    BattleStartOptions made{.playerParty = party, .foe = table({{"species", 5}, {"level", 9}}), .wild = kind == "wild"};
    made.isDouble = kind == "double";
    if (!made.wild) made.foe = game->trainers->foeFromId(410);
    return made;
  }
  void watch(const std::string& name, int every, int most) {
    for (int i = 0; i < most; ++i) {
      frames(1);
      if (i % every == 0) {
        keep(name + "-" + std::to_string(10000 + i));
      }
      // The first press can come at the sixtieth frame, i = 59, and later ones sixty frames apart.
      if (i % 60 == 59 && game->messageBox->isWaiting()) press("a");
      if (game->battle->phase() == BattlePhase::Command) return;
    }
  }
};

TEST_F(BattleComings, Pictures) {
  open();
  for (const char* edition : {"brakken", "torvane"}) {
    boot(edition);
    furnish();
    for (const char* kind : {"wild", "trainer", "double"}) {
      ASSERT_TRUE(game->battle->start(options(kind)));
      watch(std::string(edition) + "-" + kind, 8, 1600);
      EXPECT_EQ(game->battle->phase(), BattlePhase::Command) << edition << kind;
      game->battle->abort();
      frames(30);
    }
  }
}

}  // namespace gen3
