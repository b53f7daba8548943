// The same random numbers make the same foe, on every machine and when a battle is played again.
#include "gen3/battle/foe_builder.hpp"

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/creatures/party.hpp"

using namespace gen3;
using base::list;
using base::table;

TEST(FoeBuilder, DrawsWhatARecordLeavesOpen) {
  const tests::BattleFixture fixture("brakken");
  const BattleEnv& env = fixture.env;
  Rng rng, twin;
  const auto wild = makeFoe(table({{"species", 7}, {"level", 20}}), env, rng);
  ASSERT_TRUE(wild);
  EXPECT_EQ((*wild)->personality, twin.Random32());
  const auto ivs = Party::drawIvs(twin);
  EXPECT_EQ(std::pair((*wild)->ivs->hp, (*wild)->ivs->spd), std::pair(ivs->hp, ivs->spd));
  twin.Random();  // the draw for its held item
  EXPECT_EQ(rng.main.seed, twin.main.seed);
  EXPECT_GT((*wild)->maxHp, 20);
  EXPECT_TRUE((*wild)->move(1));

  const auto settled = table({{"species", 7}, {"level", 20}, {"personality", 5}, {"ivs", ivs}, {"item", 0}, {"moves", list({33})}});
  EXPECT_EQ((*makeFoe(settled, env, rng))->heldItem, 0);
  EXPECT_EQ((*makeFoe({}, env, rng))->level, 3);
  EXPECT_EQ(rng.main.seed, twin.main.seed) << "there was nothing to draw";
  settled->set("ivs", {});
  settled->set("item", {});
  EXPECT_EQ(makePeer(settled, fixture.kivvet).error(), "link battle: the peer's dez has no ivs");
}
