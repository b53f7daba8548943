#include "creatures/creature.hpp"

#include <gtest/gtest.h>

#include "creatures/growth.hpp"
#include "events/runtime.hpp"

namespace creatures {
namespace {

Value five(int n) { return table({{"hp", n}, {"attack", n}, {"defense", n}, {"speed", n}, {"special", n}}); }
Value species(int base) { return table({{"baseStats", five(base)}}); }

}  // namespace

TEST(Stats, FollowFromSpeciesLevelAndTraining) {
  auto best = Stats::calc(species(100), 100, five(15), five(65535));
  EXPECT_EQ(best->hp, 403);
  EXPECT_EQ(best->special, 298);
  auto fresh = Stats::calc(species(50), 5, five(8));
  EXPECT_EQ(fresh->hp, 20);
  EXPECT_EQ(fresh->attack, 10);
  // 12 = 8 + 4: attack and defence are odd.
  auto born = make<Dvs>();
  born->attack = 15;
  born->defense = 7;
  born->speed = 8;
  EXPECT_EQ(Stats::calc(species(50), 50, born)->hp, (50 + 12) * 2 * 50 / 100 + 60);
  EXPECT_GT(Stats::calc(species(2'000'000'000), 2'000'000'000, five(-5), five(1 << 30))->attack,
            0);  // absurd numbers of a mod must not overflow

  for (auto [stage, value] : {std::pair(-6, 25), {-1, 66}, {0, 100}, {1, 150}, {6, 400}, {9, 400}})
    EXPECT_EQ(Stats::applyStage(100, stage), value) << stage;
  EXPECT_EQ(Stats::applyStage(1, -6), 1);
  EXPECT_EQ(Stats::applyStage(300, 6), 999);
  EXPECT_EQ(Stats::applyStage(1200, 0), 1200);
}

TEST(Stats, EnsureMendsOnlyWhatIsIncomplete) {
  auto creature = table({{"level", 5}, {"dvs", five(8)}, {"stats", table({{"hp", 99}})}});
  Stats::ensure(species(50), *creature);
  EXPECT_TRUE(deepEqual(creature->get("stats"), table({{"hp", 20}, {"attack", 10}, {"defense", 10}, {"speed", 10}, {"special", 10}})));
  EXPECT_EQ(creature->get("hp"), 20);
  Value before = deepCopy(creature);
  Stats::ensure(species(90), *creature);
  EXPECT_TRUE(deepEqual(creature, before));
}

TEST(Growth, CurvesOfTheGameAndOfMods) {
  struct Case {
    const char* rate;
    int level, exp;
  };
  for (const Case& c : std::initializer_list<Case>{{"GROWTH_MEDIUM_FAST", 100, 1000000},
                                                   {"GROWTH_SLIGHTLY_FAST", 10, 1720},
                                                   {"GROWTH_MEDIUM_SLOW", 1, 0},
                                                   {"GROWTH_MEDIUM_SLOW", 5, 135},
                                                   {"GROWTH_MEDIUM_SLOW", 100, 1059860},
                                                   {"GROWTH_FAST", 3, 21},
                                                   {"GROWTH_SLOW", 100, 1250000},
                                                   {"?", 7, 343}})
    EXPECT_EQ(Growth::expForLevel(c.rate, c.level), c.exp) << c.rate << c.level;
  EXPECT_EQ(Growth::levelForExp("GROWTH_MEDIUM_SLOW", 134), 4);
  EXPECT_EQ(Growth::levelForExp("GROWTH_MEDIUM_SLOW", 135), 5);
  EXPECT_EQ(Growth::levelForExp("GROWTH_FAST", 2000000), 100);
  EXPECT_EQ(Growth::levelForExp("GROWTH_FAST", 2000000, 50), 50);

  auto curve = [](auto body) { return table({{"expForLevel", function(body)}}); };
  Value curves = table({{"EASY", curve([](Args a) { return Results(argument(a, 0).number() * 10.5); })},
                        {"GROWTH_FAST", curve([](Args) -> Results { throw std::runtime_error("mod"); })},
                        {"GROWTH_SLOW", table({{"numerator", 1}, {"denominator", 2}, {"constant", 3}})}});
  EXPECT_EQ(Growth::expForLevel("EASY", 5, curves), 52);
  EXPECT_EQ(Growth::levelForExp("EASY", 52, 100, curves), 5);
  EXPECT_EQ(Growth::expForLevel("GROWTH_FAST", 10, curves), 800);
  EXPECT_EQ(Growth::expForLevel("GROWTH_SLOW", 3, curves), 10);
}

TEST(Growth, ACurveWithoutEndIsAskedOnce) {
  struct Endless : events::ModFunction {
    int calls = 0;
    Results call(Args) override {
      ++calls;
      throw events::OutOfTime("took too long");
      return Results();
    }
  };
  events::Runtime mods;
  std::string errors;
  mods.setErrorSink([&](std::string_view owner, std::string_view text) { errors += std::string(owner) + ": " + std::string(text); });
  Ref<Endless> curve(new Endless);
  curve->runtime = &mods;
  curve->handler.owner = "slow";
  Value curves = table({{"GROWTH_FAST", table({{"expForLevel", Ref<Function>(curve.get())}})}});
  EXPECT_EQ(Growth::levelForExp("GROWTH_FAST", 800, 100, curves), 10);
  EXPECT_EQ(curve->calls, 1);
  EXPECT_EQ(errors, "slow: took too long");
}

TEST(Creature, PlainDataBecomesARecordInItsPlace) {
  Value data = table({{"kivvet", table({{"FIRE_PUP", species(50)}})}, {"moves", table({{"TACKLE", table({{"pp", 35}})}})}});
  auto party = list({table({{"species", "FIRE_PUP"},
                            {"level", 5},
                            {"dvs", five(8)},
                            {"moves", list({"TACKLE", table({{"id", "GROWL"}, {"pp", 3}, {"ppUps", 1}})})},
                            {"catchRate", 45},
                            {"cartRaw", "00FF"}})});
  Ref<Creature> creature = Creature::at(*party, 1, data);
  ASSERT_TRUE(creature);
  EXPECT_EQ(Creature::at(*party, 1, data), creature);  // the table was replaced by the record
  EXPECT_EQ(Creature::at(*party, 2, data), nullptr);
  EXPECT_EQ(creature->hp, 20);
  EXPECT_EQ(creature->stats->attack, 10);
  EXPECT_EQ(creature->move(1)->pp, 35);
  EXPECT_EQ(creature->move(2)->pp, 3);
  EXPECT_EQ(creature->move(3), nullptr);

  // By name, as mods and files see it.
  Value seen = party->get(1);
  EXPECT_EQ(seen["moves"][1]["id"], "TACKLE");
  EXPECT_EQ(seen["catchRate"], 45);
  EXPECT_TRUE(seen["status"].isNone());
  EXPECT_EQ(creature->toTable()->get("cartRaw"), "00FF");
}

}  // namespace creatures
