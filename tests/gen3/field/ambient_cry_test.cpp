/*
 * Tests which creature is picked to be heard on a map, and the timed task that then lets it call.
 * The fixture builds encounter tables with species 3 on land and species 7 in water, so the
 * species picked tells which table was used. Expected values come from drawing on a copy of the
 * game's generator just before the tested code draws from the real one, so a peek has to stay
 * ahead of the call it predicts.
 */
#include "gen3/field/ambient_cry.hpp"

#include <gtest/gtest.h>

#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/field.hpp"
#include "tests/gen3/session/bench.hpp"

namespace gen3 {
namespace {

struct CryBench : tests::Gen3Bench {
  Field field{*game};
  AmbientCry& cry = *field.ambientCry;

  explicit CryBench(std::string_view edition, bool land = true, bool water = true) : Gen3Bench(edition) {
    auto area = [](int species) { return Value(list({table({{"species", species}, {"level", 5}})})); };
    auto wild = table();
    if (land) wild->set("land", area(3));
    if (water) wild->set("water", area(7));
    game->data->set("gen3Encounters", table({{"MEADOW", wild}, {"XX_HIDDEN_ISLAND_ROUTE", wild}}));
  }
  // Replays a copy of the old generator until its seed matches the new one. The action may only
  // advance the generator; a reseed would make the count meaningless.
  int draws(FunctionRef<void()> action) {
    GbaRandom before = game->rng.main;
    action();
    int count = 0;
    for (; before.seed != game->rng.main.seed; before.next()) ++count;
    return count;
  }
};

TEST(AmbientCryTest, ChoosesAWildCreatureOfTheMap) {
  const struct {
    const char *edition, *map;
    bool land, water;
    int species, draws;  // −1: either, by the first draw
  } CASES[] = {{"brakken", "MEADOW", true, false, 3, 1},
               {"brakken", "MEADOW", false, true, 7, 1},
               {"brakken", "MEADOW", true, true, -1, 2},
               {"brakken", "NOWHERE", true, true, 0, 0},
               {"brakken", "XX_HIDDEN_ISLAND_ROUTE", true, true, -1, 2},
               {"torvane", "XX_HIDDEN_ISLAND_ROUTE", true, true, 7, 1}};
  for (const auto& c : CASES) {
    CryBench b(c.edition, c.land, c.water);
    for (int round = 0; round < 20; ++round) {
      // With both tables the first draw decides: 79 gives land, 80 gives water.
      const int expected = c.species >= 0 ? c.species : GbaRandom(b.game->rng.main).next() % 100 < 80 ? 3 : 7;
      EXPECT_EQ(b.draws([&] { b.cry.choose(c.map); }), c.draws) << c.edition << " " << c.map;
      EXPECT_EQ(b.cry.species(), expected) << c.edition << " " << c.map;
      EXPECT_EQ(b.cry.isWaterDez(), expected == 7);
    }
  }
}

TEST(AmbientCryTest, CallsNowAndThenWhileTheFieldIsFree) {
  CryBench b("torvane", true, false);
  b.cry.choose("MEADOW");
  // The first pause lies between 1200 and 3599 ticks.
  const int first = GbaRandom(b.game->rng.main).next() % 2400 + 1200;
  EXPECT_TRUE(b.cry.tick());
  EXPECT_TRUE(b.cry.tick());
  EXPECT_EQ(b.cry.delay(), first);
  b.field.lock();
  EXPECT_FALSE(b.cry.tick());
  b.field.unlock();
  EXPECT_EQ(b.draws([&] {
    for (int i = 0; i < first; ++i) b.cry.tick();
  }),
            2)
      << "where from, and how loud";
  EXPECT_EQ(b.cry.state(), AmbientCry::RESET);

  auto member = [](int ability, bool egg) {
    auto dez = make<Creature>();
    dez->species = 1;
    dez->ability = ability;
    dez->isEgg = egg;
    return Value(dez);
  };
  // In both rounds the lead is an egg with the ability. A hatched companion halves the pause, say
  // 1500 to 750; a party of eggs waits in full.
  const int swarm = int(b.game->constantSet().require("abilities", "ABILITY_SWARM"));
  for (bool company : {true, false}) {
    b.game->session->party = list({member(swarm, true), member(0, !company)});
    b.cry.resetTask();
    while (b.cry.state() != AmbientCry::RESET) b.cry.tick();
    // Peeked after the loop, since the call made on the way to RESET may draw numbers itself.
    const int pause = GbaRandom(b.game->rng.main).next() % 1200 + 1200;
    b.cry.tick();
    EXPECT_EQ(b.cry.delay(), company ? pause / 2 : pause);
  }
}

TEST(AmbientCryTest, SwimmersAreHeardOnlyOnWater) {
  CryBench b("brakken", false, true);
  b.cry.choose("MEADOW");
  b.cry.tick();
  b.cry.tick();
  // The task still runs through to RESET, but without the two draws that a call costs.
  EXPECT_EQ(b.draws([&] {
    while (b.cry.state() != AmbientCry::RESET) b.cry.tick();
  }),
            0);
}

}  // namespace
}  // namespace gen3
