/*
 * Checks creatures, items, evolution and the follower against a dataset of two species. Each test
 * builds its own Fixture, which boots the bench from ROWS and puts one level 5 MOSS into the
 * party; use() aims an item at it unless the test names another creature. The random values are
 * queued before the creature is made, so its stats can be expected exactly. An item only reports a
 * move to learn or an evolution to come, and the evolution test carries one out with screens that
 * close at once.
 */
#include <gtest/gtest.h>

#include "gen1/bench.hpp"
#include "gen1/creatures/evolution.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/items/item_effects.hpp"

namespace gen1 {
namespace {

// MOSS has five moves up to level 5, one more than fit, and the next at level 6, where it also
// evolves. It can be taught CUT and GLOW but not SING.
constexpr const char* ROWS = R"(return {
  kivvet = {
    MOSS = { name = "MOSS", dex = 1, types = {"LEAF"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 },
      catchRate = 45, baseExp = 64, growthRate = "GROWTH_MEDIUM_FAST", tmhm = {"CUT", "GLOW"},
      learnset = { {level=1,move="TACKLE"}, {level=1,move="GROWL"}, {level=3,move="LEAF"}, {level=5,move="GLOW"}, {level=5,move="SING"}, {level=6,move="LASH"} },
      evolutions = { {method="EVOLVE_LEVEL",level=6,species="FERN"}, {method="EVOLVE_ITEM",item="LEAF_STONE",species="FERN"} } },
    FERN = { name = "FERN", dex = 2, types = {"LEAF"}, baseStats = { hp = 90, attack = 50, defense = 50, speed = 50, special = 50 },
      growthRate = "GROWTH_MEDIUM_FAST", learnset = { {level=6,move="WHIRL"} } },
  },
  moves = { TACKLE = {name="TACKLE",pp=35}, GROWL = {name="GROWL",pp=40}, LEAF = {name="LEAF",pp=25}, GLOW = {name="GLOW",pp=5}, SING = {name="SING",pp=15}, LASH = {name="LASH",pp=10}, WHIRL = {name="WHIRL",pp=20} },
  items = { TM_GLOW = { name = "TM01", teaches = "GLOW" }, HM_CUT = { name = "HM01", teaches = "CUT" }, TM_SING = { name = "TM02", teaches = "SING" } },
})";

struct Fixture : tests::Gen1Bench {
  Ref<Creature> creature;
  Fixture() : Gen1Bench(ROWS) {
    // One value for each of the four draws of a new creature; they have to be queued before
    // make().
    chance.add({8, 8, 8, 8});
    creature = Kivvet::make(game->data, "MOSS", 5, chance);
    game->save->child("party").append(creature);
  }
  ItemResult use(std::string_view id, ItemUse on = {}) {
    // on is a copy, so the caller's ItemUse stays as it was.
    if (!on.creature) on.creature = creature;
    return ItemEffects::use(*game, id, on);
  }
};

}  // namespace

TEST(Kivvet, ANewCreatureKnowsTheLastFourMovesOfItsLevel) {
  Fixture f;
  std::string moves;
  // Moves count from 1, and the null after the last one ends the loop.
  for (int i = 1; MoveSlot* move = f.creature->move(i); ++i) moves += move->id + " ";
  EXPECT_EQ(moves, "GROWL LEAF GLOW SING ");
  // With base 50 and a draw of 8 at level 5, (50 + 8) * 2 * 5 / 100 gives 5, and 5 more make 10.
  // The 125 below is 5 * 5 * 5.
  EXPECT_EQ(f.creature->stats->attack, 10);
  EXPECT_EQ(f.creature->hp, 20);
  EXPECT_EQ(f.creature->exp, 125);
  EXPECT_EQ(f.creature->get("catchRate"), 45);
  EXPECT_FALSE(Kivvet::make(f.game->data, "NOBODY", 5, f.chance));
  // A fifth of 40 would be 8, but each raise gives 7 at most: 40 + 3 * 7 = 61.
  EXPECT_EQ(Kivvet::maxPP(40, 3), 61);
}

TEST(ItemEffects, SpendNothingWhereNothingChanges) {
  Fixture f;
  // The creature is healthy, with full hp and pp, so the medicines find nothing to do; the stone
  // is not the one it evolves by.
  for (const char* id : {"POTION", "FULL_RESTORE", "ANTIDOTE", "REVIVE", "ETHER", "MAX_ELIXIR", "FIRE_STONE", "X_ATTACK", "KIV_BALL",
                         "BICYCLE", "NOTHING", "HM_CUT", "TM_SING"}) {
    // MOSS can learn CUT, so this one would be used.
    if (std::string_view(id) == "HM_CUT") continue;
    std::string before = SaveSerializer::encode(f.creature).value();
    auto result = f.use(id);
    // Besides being unused, each item has to give the player a reason, and the encoded creature
    // shows a change in any field.
    EXPECT_FALSE(result.used) << id;
    EXPECT_FALSE(result.text.empty()) << id;
    EXPECT_EQ(SaveSerializer::encode(f.creature).value(), before) << id;
  }
}

TEST(ItemEffects, AModsBallIsThrownLikeAnyOther) {
  Fixture f;
  // A handle to the same tables: the ball added below is seen through it.
  const Value data = f.game->data;
  EXPECT_FALSE(ItemEffects::usable(data, "MOSS_BALL", true));
  f.game->data->child("balls").set("MOSS_BALL", table({{"randMax", 100}}));
  EXPECT_TRUE(ItemEffects::usable(data, "MOSS_BALL", true));
  EXPECT_FALSE(ItemEffects::usable(data, "MOSS_BALL", false));
}

TEST(ItemEffects, HealCureAndTeach) {
  Fixture f;
  f.creature->hp = 3;
  auto healed = f.use("POTION");
  EXPECT_TRUE(healed.used && healed.barShown);
  // Healing stops at the maximum of 20.
  EXPECT_EQ(f.creature->hp, 20);
  f.creature->status = "PSN";
  EXPECT_FALSE(f.use("BURN_HEAL").used);
  EXPECT_TRUE(f.use("ANTIDOTE").used);
  EXPECT_FALSE(f.creature->status);
  f.creature->hp = 0;
  EXPECT_FALSE(f.use("POTION").used);
  EXPECT_TRUE(f.use("REVIVE").used);
  // Half of 20.
  EXPECT_EQ(f.creature->hp, 10);
  // GLOW is third of the four moves. Its 5 pp are the limit for ETHER, and PP_UP adds a fifth, 1,
  // to the limit and to what is left.
  MoveSlot* glow = f.creature->move(3);
  glow->pp = 0;
  EXPECT_TRUE(f.use("ETHER", {.move = glow}).used);
  EXPECT_EQ(glow->pp, 5);
  EXPECT_TRUE(f.use("PP_UP", {.move = glow}).used);
  EXPECT_EQ(glow->pp, 6);
  EXPECT_EQ(f.use("PROTEIN").text, "MOSS's ATTACK\nrose.");
  EXPECT_EQ(f.creature->statExp->attack, 2560);
  auto machine = f.use("HM_CUT");
  // keep says that the machine is not used up. The move is only named here and not yet learned.
  EXPECT_TRUE(machine.used && machine.keep);
  EXPECT_EQ(machine.teaches, "CUT");
  EXPECT_EQ(f.use("TM_GLOW").text, "MOSS already knows\nGLOW!");
}

TEST(ItemEffects, CandyRaisesTheLevelAndSaysWhatFollows) {
  Fixture f;
  f.creature->hp = 5;
  auto result = f.use("RARE_CANDY");
  EXPECT_TRUE(result.used);
  EXPECT_EQ(f.creature->level, 6);
  // 6 * 6 * 6, the least for level 6.
  EXPECT_EQ(f.creature->exp, 216);
  // The creature lacked 15 of 20 before; the rise in the maximum is added to its hp as well, so it
  // still lacks 15.
  EXPECT_EQ(f.creature->stats->hp - f.creature->hp, 15);
  EXPECT_EQ(result.learned, std::vector<std::string>{"LASH"});
  EXPECT_EQ(result.evolution, "FERN");
  // The candy only announced the evolution, so the creature is still a MOSS and the stone works
  // too.
  EXPECT_EQ(f.use("LEAF_STONE").evolution, "FERN");
}

TEST(Evolution, RunsItsScreensOneAfterTheOtherAndGoesOnOnce) {
  Fixture f;
  f.creature->level = 6;
  f.creature->nickname = "Fritz";
  std::vector<std::string> log;
  for (const char* id : {"EvolutionScreen", "MoveLearn"}) {
    // id is captured by value, since the loop variable changes before the screen is made.
    f.game->screens.builtIn(id, {.make = [&log, id](core::Game& game, Args arguments) -> Ref<core::ScreenState> {
                              struct Closing : core::ScreenState {
                                core::Game& game;
                                Value done;
                                Closing(core::Game& game, Value done) : game(game), done(std::move(done)) {}
                                void update(double) override {
                                  // Popping drops the reference of the stack, so self keeps the
                                  // screen alive until done has been called.
                                  Ref<core::ScreenState> self = game.stack->pop();
                                  const Value yes[] = {true};
                                  done.function()->call(yes);
                                }
                              };
                              log.push_back(std::string(id) + " " + toText(argument(arguments, 1)));
                              return make<Closing>(game, argument(arguments, 2));
                            }});
  }
  int ended = 0;
  std::set<const Creature*> grown{f.creature.get()};
  Evolution::checkParty(
      *f.game, [&] { ++ended; }, &grown);
  // Each screen closes in its first update, so five are more than enough for two.
  for (int i = 0; i < 5; ++i) f.game->stack->update(1 / 60.0);
  EXPECT_EQ(log, (std::vector<std::string>{"EvolutionScreen FERN", "MoveLearn WHIRL"}));
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(f.creature->species, "FERN");
  EXPECT_EQ(Kivvet::displayName(f.game->data, *f.creature), "Fritz");
  // A FERN has no evolution, so the callback comes at once, without a screen or an update.
  Evolution::checkParty(
      *f.game, [&] { ++ended; }, nullptr);
  EXPECT_EQ(ended, 2);
}

TEST(FollowerCreature, CaresOnlyInItsEdition) {
  Fixture f;
  FollowerCreature follower(*f.game);
  follower.modifyHappiness("GYMLEADER");
  EXPECT_EQ(follower.happiness(), 90);
  // The edition is asked at each call, so the same follower now reacts: 90 becomes 93. The call
  // for MOSS, which is not the follower, takes nothing away.
  f.versions.set("vessik");
  follower.modifyHappiness("GYMLEADER");
  follower.modifyHappiness("CARELESSTRAINER", f.creature.get());
  EXPECT_EQ(follower.happiness(), 93);
}

}  // namespace gen1
