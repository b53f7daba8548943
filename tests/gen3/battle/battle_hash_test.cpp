// Digests that must be the same on every machine.
#include "gen3/battle/battle_hash.hpp"

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/secondary.hpp"

using namespace gen3;

TEST(BattleHash, IsTheSameFromBothSides) {
  EXPECT_EQ(fnv("a"), "e40c292c");
  CountedRandom chance(0);
  // The numbers are fixed, so a change to the generator shows here before it shows as two machines
  // that disagree.
  for (int draw : {0, 59774, 21105, 12720, 36418}) EXPECT_EQ(chance.draw(0, 65535), draw);
  EXPECT_EQ(chance.drawn, 5u);

  tests::BattleFixture fixture("brakken");
  const BattleHash fresh = BattleHash::of(*fixture.st, chance.drawn);
  EXPECT_EQ(fresh.parts[1], "8bb31d74") << fresh.raw[1];
  // The last part is no digest but the count of draws itself, here the five made above.
  EXPECT_EQ(fresh.parts[4], "5");

  fixture.enter(0, 5, 30, {33});
  fixture.enter(1, 8, 40, {47});
  fixture.st->playerSide->expReflectTurns = 3;
  fixture.st->playerSide->expFollowMeId = 2;
  fixture.at(1).expSeeded = true;
  const std::string here = BattleHash::of(*fixture.st, 1).value();
  // Everything that belongs to a seat changes places. That alone must change the digest, since the
  // state still claims to be the first seat's.
  std::swap(fixture.st->battlers.player, fixture.st->battlers.enemy);
  std::swap(fixture.st->playerParty, fixture.st->foeParty);
  std::swap(fixture.st->playerSide, fixture.st->enemySide);
  EXPECT_NE(BattleHash::of(*fixture.st, 1).value(), here);
  fixture.st->linkMaster = false;
  // The identifier is a position and must be turned as well: 2 on one machine is 3 on the other.
  fixture.st->enemySide->expFollowMeId = 3;
  EXPECT_EQ(BattleHash::of(*fixture.st, 1).value(), here);
}

// The state as the machine of the second seat has it.
TEST(BattleHash, IsWrittenAsTheFirstSeatSeesIt) {
  tests::BattleFixture fixture("brakken");
  Gen3BattleState& st = *fixture.st;
  st.linkMaster = false;
  st.weather = "RAINY";
  st.weatherTurns = 3;
  st.playerSide->expFollowMe = st.battlers.player;
  st.playerSide->expFollowMeId = 0;
  st.playerSide->expReflectTurns = 0;
  setSpikes(*st.playerSide, 2);
  st.enemySide->expMistTurns = 4;
  const Value fallen = table({{"species", 25}, {"level", 9}, {"hp", 0}, {"item", 13}, {"moves", list({33, 47})}, {"pp", list({10, 0})}});
  st.playerParty->set(2, Creature::from(fallen, &fixture.kivvet));
  const BattleHash hash = BattleHash::of(st, 0);
  // The raw text is printed on failure, because a digest alone does not tell which field differs.
  EXPECT_EQ(hash.parts[2], "9eea2b79") << hash.raw[2];
  EXPECT_EQ(hash.parts[3], "7cf4d4ea") << hash.raw[3];
  // The side lets go of the battler before the fixture is torn down.
  st.playerSide->expFollowMe = nullptr;
}
