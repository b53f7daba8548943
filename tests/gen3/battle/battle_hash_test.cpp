// Numbers that every machine must come to.
#include "gen3/battle/battle_hash.hpp"

#include "gen3/battle/ring.hpp"

using namespace gen3;

TEST(BattleHash, IsTheSameFromBothSides) {
  EXPECT_EQ(fnv("a"), "e40c292c");
  CountedRandom chance(0);
  for (int draw : {0, 59774, 21105, 12720, 36418}) EXPECT_EQ(chance.draw(0, 65535), draw);
  EXPECT_EQ(chance.drawn, 5u);

  tests::Ring ring("brakken");
  const BattleHash fresh = BattleHash::of(*ring.st, chance.drawn);
  EXPECT_EQ(fresh.parts[1], "8bb31d74") << fresh.raw[1];
  EXPECT_EQ(fresh.parts[4], "5");

  ring.enter(0, 5, 30, {33}), ring.enter(1, 8, 40, {47});
  ring.st->playerSide->expReflectTurns = 3, ring.st->playerSide->expFollowMeId = 2;
  ring.at(1).expSeeded = true;
  const std::string here = BattleHash::of(*ring.st, 1).value();
  std::swap(ring.st->battlers.player, ring.st->battlers.enemy);
  std::swap(ring.st->playerParty, ring.st->foeParty);
  std::swap(ring.st->playerSide, ring.st->enemySide);
  EXPECT_NE(BattleHash::of(*ring.st, 1).value(), here);
  ring.st->linkMaster = false;
  ring.st->enemySide->expFollowMeId = 3;
  EXPECT_EQ(BattleHash::of(*ring.st, 1).value(), here);
}
