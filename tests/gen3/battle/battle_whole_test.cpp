// Whole battles, from their first line to their result.
#include "gen3/battle/lawn.hpp"

using namespace gen3;
using base::table;

static BattleStartOptions wild(tests::Lawn& lawn, int level) {
  return {.playerParty = lawn.party({lawn.creature(7, 30, {33})}), .foe = table({{"species", 7}, {"level", level}}), .wild = true};
}

TEST(WholeBattle, AWildOneIsWonAndTeaches) {
  tests::Lawn lawn;
  BattleStartOptions options = wild(lawn, 5);
  const base::Ref<Creature> own = Creature::at(*options.playerParty, 1, &lawn.kivvet);
  const int before = own->exp;
  EXPECT_EQ(lawn.fight(options), "win");
  EXPECT_EQ(lawn.ends, std::vector<std::string>{"win"});
  EXPECT_EQ(lawn.log()[0], "STRINGID_INTROMSG");
  EXPECT_EQ(lawn.log()[1], "STRINGID_INTROSENDOUT");
  EXPECT_TRUE(lawn.said("STRINGID_KVVTGAINEDEXP"));
  EXPECT_GT(own->exp, before);
}
