/*
 * Builds battles against parties 1 to 4 of thirteen trainer classes and checks that each is marked
 * as a gym leader's battle exactly when Victories::find promises a badge for it.
 */
#include "gen1/scripts/victories.hpp"

#include "core/ids/gen1_trainers.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

// Battles cannot ask this module for what is at stake, so they keep a list of their own.
TEST(Victories, BattlesKnowWhereABadgeIsWon) {
  Stage stage;
  stage.join("MOSS");
  int badges = 0;
  for (std::string_view trainer : {classes::OPP_LEADER1, classes::OPP_LEADER2, classes::OPP_LT_LEADER3, classes::OPP_LEADER4,
                                   classes::OPP_LEADER5, classes::OPP_LEADER6, classes::OPP_LEADER7, classes::OPP_BOSS, classes::OPP_ELITE1,
                                   classes::OPP_ELITE2, classes::OPP_ELITE3, classes::OPP_ELITE4, classes::OPP_BLACKBELT}) {
    stage.addTrainer(trainer, 4);
    for (int party = 1; party <= 4; ++party) {
      const Victory* victory = Victories::find(trainer, party);
      // A victory may be missing, or be there without a badge; neither may count.
      const bool badge = victory && !victory->badge.empty();
      Ref<BattleState> battle = newTrainer(*stage.game, trainer, party);
      computeMusicKind(*battle);
      EXPECT_EQ(battle->isGymLeader, badge) << trainer << " " << party;
      badges += badge;
    }
  }
  // Without this total the test would also pass if both sides knew of no badge at all.
  EXPECT_EQ(badges, 8);
}

}  // namespace
}  // namespace gen1
