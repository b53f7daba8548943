// The sealed chambers of the third region. No practice edition has them: the town's map stands in, under their numbers.
#include "gen3/field/braille.hpp"

#include "gen3/field/field_bench.hpp"

namespace gen3 {

struct BrailleTest : testing::Test {
  FieldBench in{"torvane"};
  Braille& braille() { return *in.field().braille; }
  int id(std::string_view kind, std::string_view name) { return int(in.game->constantSet().require(kind, name)); }
};

// Rock smash in the one, strength in the other edition; here only the first.
TEST_F(BrailleTest, OpensOnItsSpot) {
  in.enter("HOME_TOWN", 8, 8);
  // Only the name in the session changes. The town's map stays loaded, and the avatar is set down
  // by its coordinates.
  in.game->session->map = "TN_ROCK_GOLEM_CHAMBER";
  const int solved = id("flags", "FLAG_SYS_ROCK_GOLEM_PUZZLE_COMPLETED");
  // On row 23 the spot reaches from 5 to 7; its neighbours 4 and 8 must give no move.
  for (const auto& [x, due] : {std::pair(4, false), {5, true}, {7, true}, {8, false}, {10, false}}) {
    in.avatar().cellX = x;
    in.avatar().cellY = 23;
    EXPECT_EQ(braille().chamberMove(), due ? "ROCK_SMASH" : "") << x;
  }
  in.avatar().cellX = 6;
  EXPECT_FALSE(braille().open("FLASH"));
  EXPECT_TRUE(braille().open("ROCK_SMASH"));
  EXPECT_TRUE(in.flag(solved));
  // The flag set by the first opening makes a second one fail.
  EXPECT_FALSE(braille().open("ROCK_SMASH"));
}

TEST_F(BrailleTest, OneWalksAllRoundTheRoom) {
  in.enter("HOME_TOWN", 8, 8);
  in.game->session->map = "TN_ICE_GOLEM_CHAMBER";
  const int started = id("flags", "FLAG_TEMP_ICE_GOLEM_PUZZLE_STARTED"), failed = id("flags", "FLAG_TEMP_ICE_GOLEM_PUZZLE_FAILED");
  // Sets the avatar down without walking and asks after each cell, as the puzzle keeps account of
  // the cells visited.
  auto walk = [&](const Cell& to) {
    in.avatar().cellX = to.x;
    in.avatar().cellY = to.y;
    return braille().shouldDoIceGolemPuzzle();
  };
  // Without the started flag, standing on the right cell means nothing.
  EXPECT_FALSE(walk({8, 21}));
  in.setFlag(started);
  for (const Cell& cell : Braille::ICE_GOLEM_PATH) EXPECT_FALSE(walk(cell));
  EXPECT_TRUE(walk({8, 21}));
  // A step onto this cell spoils the attempt. The failed flag then refuses even the cell that
  // succeeded just before.
  EXPECT_FALSE(walk({8, 22}));
  EXPECT_TRUE(in.flag(failed));
  EXPECT_FALSE(walk({8, 21}));
}

TEST_F(BrailleTest, ChecksFirstAndLastPartyMember) {
  in.enter("HOME_TOWN", 8, 8);
  // The egg is a marker for the rows, turned below into an unhatched creature of species 7.
  const int lead = id("species", "SPECIES_CHAMBER_LEAD"), tail = id("species", "SPECIES_CHAMBER_TAIL"), egg = -1;
  struct Row {
    std::vector<int> party;
    bool passes;
  };
  // Only the two ends matter: an egg in the middle does no harm, an egg at the end does. An empty
  // party fails too.
  for (const Row& row : {Row{{lead, egg, tail}, true}, {{lead, tail, egg}, false}, {{tail}, false}, {{}, false}}) {
    auto party = list();
    for (int species : row.party) {
      auto dez = make<Creature>();
      dez->species = species == egg ? 7 : species;
      dez->isEgg = species == egg;
      party->append(dez);
    }
    in.game->session->party = party;
    EXPECT_EQ(braille().checkChamberPartyOrder(), row.passes);
  }
}

TEST_F(BrailleTest, TheRoomShakes) {
  in.enter("HOME_TOWN", 8, 8);
  ScriptContext run;
  in.space.specials.at("DoBrailleChamberShakingEffect_Short")(run);
  int steps = 0;
  // The script waits until stateWait returns true, which is the end of the shaking. The limit of
  // 300 lies above the longer effect's 250 steps.
  while (!run.stateWait() && steps < 300) {
    in.step();
    ++steps;
  }
  EXPECT_EQ(steps, 10);
  in.space.specials.at("DoBrailleChamberShakingEffect_Long")(run);
  for (steps = 0; !run.stateWait() && steps < 300; ++steps) in.step();
  EXPECT_EQ(steps, 250);
}

}  // namespace gen3
