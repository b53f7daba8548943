/*
 * Checks the notes kept on sixteen persons, numbered 0 to 15: a picture state and a set of text
 * bits for each. Unlocking a text also brings out the picture, states only rise, and the list of
 * unlocked persons follows from them. The notes live in the session and are shared with its mod
 * data.
 */
#include "gen3/field/fame_checker.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"

namespace gen3 {

TEST(FameChecker, PicturesAreUnlockedAndNeverLockedAgain) {
  tests::Gen3Bench bench;
  Gen3Session& session = *bench.game->session;
  EXPECT_EQ(FameChecker::unlockedPersons(*bench.game), std::vector{0});
  EXPECT_TRUE(FameChecker::setFlavorText(session, 5, 2));
  EXPECT_EQ(FameChecker::pickState(session, 5), FameChecker::SILHOUETTE);
  EXPECT_TRUE(FameChecker::updatePickState(session, 5, 2));
  EXPECT_TRUE(FameChecker::setFlavorText(session, 5, 0));
  EXPECT_EQ(FameChecker::pickState(session, 5), FameChecker::COLORED);
  // Texts 0 and 2 set bits 1 and 4, together 5. The second text left the coloured picture as it
  // was.
  EXPECT_EQ(FameChecker::flavorTextFlags(session, 5), 5);
  struct Refused {
    int person, state;
  };
  // Refused are state 0, a state above 2, persons outside 0 to 15, and a step back from coloured.
  for (const Refused& row : {Refused{3, 0}, {3, 3}, {16, 1}, {5, 1}, {-1, 1}})
    EXPECT_FALSE(FameChecker::updatePickState(session, row.person, row.state));
  EXPECT_FALSE(FameChecker::hasUnlockedAllFlavorTexts(session, 5));
}

TEST(FameChecker, TheBossMovesUpInTheListOnceBeaten) {
  tests::Gen3Bench bench;
  Gen3Session& session = *bench.game->session;
  bench.game->flags.setFlag(Value(bench.game->session), Flags::trainerFlagId(350), true);
  FameChecker::updatePickState(session, 15, 1);
  EXPECT_EQ(FameChecker::unlockedPersons(*bench.game), (std::vector{0, 15}));
  FameChecker::fullyUnlock(session);
  EXPECT_EQ(FameChecker::unlockedPersons(*bench.game), (std::vector{0, 1, 2, 3, 4, 5, 6, 7, 8, 15, 9, 10, 11, 12, 13, 14}));
}

TEST(FameChecker, MendsWhatModsAndOldSavesLeave) {
  tests::Gen3Bench bench;
  Gen3Session& session = *bench.game->session;
  // Entry 1 belongs to person 0. Its "?" can't be read and becomes no picture, while the text "2"
  // counts as the number.
  auto kept = list({"?", table({{"pickState", "2"}, {"flavorTextFlags", true}})});
  session.modData = table({{"fameChecker", kept}});
  EXPECT_EQ(FameChecker::pickState(session, 0), FameChecker::NO_DRAW);
  EXPECT_EQ(FameChecker::pickState(session, 1), FameChecker::COLORED);
  EXPECT_EQ(FameChecker::flavorTextFlags(session, 1), 0);
  EXPECT_EQ(session.fameChecker, kept);
  FameChecker::reset(session);
  EXPECT_EQ(FameChecker::pickState(session, 0), FameChecker::COLORED);
  EXPECT_EQ(session.modData->get("fameChecker"), Value(session.fameChecker));
}

}  // namespace gen3
