// The pure rules: timing, damage, critical hits, accuracy, types, statuses, and the trainers' decisions.
#include <gtest/gtest.h>

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/trainer_ai.hpp"
#include "gen1/battle/type_chart.hpp"
#include "gen1/bench.hpp"
#include "gen1/creatures/kivvet.hpp"

namespace gen1 {
namespace {

// Multipliers in type_chart are tenths: 5 halves, 20 doubles, 0 means no effect, and a pair
// without a row is neutral. MOSS has twice the base speed of the others, which the critical hit
// and turn order tests depend on.
constexpr const char* RULES_DATA = R"(return {
  kivvet = {
    MOSS = { name = "MOSS", dex = 1, types = {"GRASS"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 100, special = 50 }, catchRate = 45, growthRate = "GROWTH_MEDIUM_FAST", learnset = { {level=1,move="TACKLE"} } },
    SPARK = { name = "SPARK", dex = 2, types = {"FIRE"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, growthRate = "GROWTH_MEDIUM_FAST", learnset = { {level=1,move="TACKLE"}, {level=1,move="DRIZZLE"} } },
    GLOOM = { name = "GLOOM", dex = 3, types = {"FIRE", "GRASS"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, growthRate = "GROWTH_MEDIUM_FAST", learnset = { {level=1,move="TACKLE"} } },
  },
  moves = {
    TACKLE = { id = "TACKLE", name = "TACKLE", type = "NORMAL", power = 80, accuracy = 100, pp = 35, effect = "NO_ADDITIONAL_EFFECT" },
    DRIZZLE = { id = "DRIZZLE", name = "DRIZZLE", type = "WATER", power = 0, accuracy = 75, pp = 5, effect = "SLEEP_EFFECT" },
    SLASH = { id = "SLASH", name = "SLASH", type = "NORMAL", power = 70, accuracy = 100, pp = 20 },
    SPROUT = { id = "SPROUT", name = "SPROUT", type = "GRASS", power = 80, accuracy = 100, pp = 20 },
    QUICK_ATTACK = { id = "QUICK_ATTACK", type = "NORMAL", power = 40, accuracy = 100, pp = 30 },
  },
  type_chart = { types = {}, matchups = { {attacker="GRASS",defender="FIRE",multiplier=5}, {attacker="GRASS",defender="GRASS",multiplier=5}, {attacker="WATER",defender="FIRE",multiplier=20}, {attacker="NORMAL",defender="GHOST",multiplier=0} } },
  items = { POTION = { name = "POTION" }, X_ATTACK = { name = "X ATTACK" }, FULL_HEAL = { name = "FULL HEAL" } },
  trainers = {
    OPP_BOY = { id = "OPP_BOY", name = "BOY", baseMoney = 10, aiMods = {1, 3}, parties = { { {species="SPARK",level=5}, {species="MOSS",level=6,moves={"SLASH"}} } } },
    OPP_LEADER1 = { id = "OPP_LEADER1", name = "ROCCO", parties = { { {species="SPARK",level=5}, {species="MOSS",level=6} } } },
    OPP_RIVAL1 = { id = "OPP_RIVAL1", name = "RIVAL", parties = { { {species="SPARK",level=5} } } },
  },
})";

// A level 50 MOSS against a wild level 50 SPARK, with scripted random numbers. The eight draws
// queued first are used up while the creatures and the battle are made, so a test starts with an
// empty queue and adds exactly the draws its own calls take.
struct RulesFight : tests::Gen1Bench {
  Ref<BattleState> battle;
  RulesFight() : Gen1Bench(RULES_DATA) {
    chance.add({8, 8, 8, 8, 8, 8, 8, 8});
    game->save->child("party").append(Kivvet::make(game->data, "MOSS", 50, chance));
    battle = newWild(*game, "SPARK", 50);
  }
  Gen1Battler& player() { return *battle->player; }
  Gen1Battler& enemy() { return *battle->enemy; }
  // Puts a new Stats object in place, so the creature's own stats stay as they were. Special
  // equals attack, which lets physical and special moves be worked out with the same numbers.
  void stats(Gen1Battler& battler, int attack, int defense) {
    battler.curStats = make<Stats>();
    battler.curStats->attack = battler.curStats->special = attack;
    battler.curStats->defense = defense;
    battler.curStats->speed = 50;
  }
  // The draws are taken in order, first the critical hit roll and then the damage roll. Since none
  // may be left afterwards, the length of the list also checks how many random numbers a hit uses.
  Damage hit(const char* move, std::initializer_list<int> draws, DamageRules::Options options = {}) {
    chance.add(draws);
    Damage damage = DamageRules::compute(*battle, player(), enemy(), battle->moveData(move), options);
    EXPECT_EQ(chance.left(), 0u);
    return damage;
  }
};

}  // namespace

TEST(Timing, MovesBarsAsTheHandheldDoes) {
  // The bar is 48 pixels long, so 50 of 100 gives 24, and 1 of 300 is raised from 0 to 1. Above a
  // maximum of 255 the product and the maximum are both quartered first: 700 * 48 / 4 = 8400, 703
  // / 4 = 175, and 8400 / 175 = 48, where a plain division would give 47.
  static_assert(Timing::hpBarLength(50, 100) == 24 && Timing::hpBarLength(1, 300) == 1 && Timing::hpBarLength(699, 703) == 47 &&
                Timing::hpBarLength(700, 703) == 48 && Timing::hpBarLength(128, 256) == 24);
  // The length is at least 1 even with no hit points, while the pixel count really reaches 0.
  static_assert(Timing::hpBarLength(0, 100) == 1 && Timing::hpBarPixels(0, 100) == 0);
  // The last argument tells whose bar it is. The same loss takes longer on the player's side, here
  // 200 frames against 103.
  static_assert(Timing::hpDrainFrames(100, 0, 100, true) == 200 && Timing::hpDrainFrames(100, 0, 100, false) == 103);
  static_assert(Timing::hpDrainFrames(240, 0, 240, false) == 171);
  static_assert(Timing::hpDrainFrames(10, 5, 20, true) == 35 && Timing::hpDrainFrames(10, 5, 20, false) == 29);
  // One hit point of 255 moves the bar by no whole pixel (47 to 47), while one of 20 moves it by
  // three (48 to 45), and on the player's side that takes 13 frames instead of 7.
  static_assert(Timing::hpDrainFrames(254, 253, 255, true) == 7 && Timing::hpDrainFrames(20, 19, 20, true) == 13 &&
                Timing::hpDrainFrames(20, 19, 20, false) == 11);
}

TEST(BattleQueue, ADrainHoldsExactlyItsFrames) {
  for (bool isPlayer : {true, false}) {
    // The last row goes up from 5 to 15, so healing is held to the same frame count as damage.
    for (auto [from, to, most] : {std::array{100, 0, 100}, {10, 5, 20}, {240, 0, 240}, {20, 19, 20}, {5, 15, 20}}) {
      RulesFight f;
      Gen1Battler& battler = isPlayer ? f.player() : f.enemy();
      battler.dez->stats = make<Stats>();
      battler.dez->stats->hp = most;
      // The shown values hold the start and the creature's hp holds the target; the drain moves
      // the first towards the second.
      battler.shownHP = from;
      battler.shownPx = Timing::hpBarPixels(from, most);
      battler.dez->hp = to;
      f.battle->drainNext(Ref<Gen1Battler>(&battler));
      // This first update is left out of the count; only the updates after it are compared with
      // the predicted frames.
      f.battle->updateQueue();
      int steps = 0;
      while (f.battle->updateQueue() && steps < 1000) ++steps;
      EXPECT_EQ(steps, Timing::hpDrainFrames(from, to, most, isPlayer)) << isPlayer << " " << from << "→" << to;
    }
  }
}

// Rows added from inside a running row go before those already waiting, yet keep their own order:
// b and c come before d, and c does not overtake b.
TEST(BattleQueue, RowsRunInTheOrderTheyWereInserted) {
  RulesFight f;
  std::string log;
  auto note = [&log](const char* word) { return [&log, word] { log += word; }; };
  f.battle->act([&] {
    f.battle->actNext(note("b"));
    f.battle->waitNext(0);
    f.battle->waitNext(3);
    f.battle->actNext(note("c"));
    log += "a";
  });
  f.battle->act(note("d"));
  int steps = 0;
  while (f.battle->updateQueue()) ++steps;
  EXPECT_EQ(log, "abcd");
  // Each of the four actions (the outer one, b, c and d) takes one step, a wait of 0 still takes
  // one, and the wait of 3 takes three. The call that finds the queue empty is not counted.
  EXPECT_EQ(steps, 4 + 1 + 3);
}

TEST(Damage, TheArithmeticOfAHit) {
  RulesFight f;
  f.stats(f.player(), 120, 100);
  f.stats(f.enemy(), 100, 100);
  // Level 50 gives a factor of 2 * 50 / 5 + 2 = 22. Then 22 * 80 * 120 / 100 / 50 is 42, plus 2
  // makes 44, and the roll scales it: 44 * 217 / 255 = 37. A roll of 255 keeps the full 44.
  EXPECT_EQ(f.hit("TACKLE", {255, 217}).amount, 37);
  EXPECT_EQ(f.hit("TACKLE", {255, 255}).amount, 44);
  // A first draw of 0 is a critical hit, which doubles the level: the factor becomes 42, and 42 *
  // 80 * 120 / 100 / 50 + 2 = 82.
  EXPECT_EQ(f.hit("TACKLE", {0, 255}).amount, 82);
  f.enemy().reflect = true;
  // Reflect doubles the defense to 200, so 22 * 80 * 120 / 200 / 50 = 21, plus 2.
  EXPECT_EQ(f.hit("TACKLE", {255, 255}).amount, 23);
  f.enemy().reflect.reset();
  // With the critical hit decided beforehand and no type, the hit takes no draw at all and deals
  // the unscaled 44.
  EXPECT_EQ(f.hit("TACKLE", {}, {.forceCrit = false, .typeless = true}).amount, 44);
  // A grass type's own move against two types that each halve it: 66, 33, 16.
  f.enemy().curTypes = list({"FIRE", "GRASS"});
  auto weak = f.hit("SPROUT", {255, 255});
  EXPECT_EQ(weak.amount, 16);
  // The multiplier is kept in whole tenths and cut after each type: 10, then 5, then 2.
  EXPECT_EQ(weak.info.typeMult, 2);
  f.enemy().curTypes = list({"GHOST"});
  // A target that is immune ends the calculation after the critical hit roll, so only one draw is
  // queued.
  EXPECT_EQ(f.hit("TACKLE", {0}).info.typeMult, 0);
  f.player().dez->level = 100;
  f.enemy().curTypes = list({"NORMAL"});
  f.stats(f.player(), 300, 100);
  f.stats(f.enemy(), 100, 200);
  // A stat above 255 makes both stats be quartered, 300 and 200 to 75 and 50, and the expected
  // value is written with these. At level 100 the factor is 42, and the result is 102.
  EXPECT_EQ(f.hit("TACKLE", {255, 255}).amount, 42 * 80 * 75 / 50 / 50 + 2);
}

TEST(Damage, CriticalsAndAccuracyOfBothRulesets) {
  RulesFight f;
  auto clean = Ruleset{Ref<Table>(Ruleset::builtIns()->get("modern_clean").table())}, faithful = f.battle->ruleset;
  // Queues the one draw that critRoll takes. A draw below the threshold is a critical hit, so each
  // pair of calls below pins the threshold from both sides.
  auto crit = [&](const Ruleset& rules, const char* move, int draw) {
    f.chance.add({draw});
    return DamageRules::critRoll(rules, f.player(), move, f.chance, {});
  };
  // The threshold is half the base speed: 100 / 2 = 50.
  EXPECT_TRUE(crit(faithful, "TACKLE", 49) && !crit(faithful, "TACKLE", 50));
  // SLASH multiplies the threshold by eight; 400 is capped at 255, so a draw of 255 still fails.
  EXPECT_TRUE(crit(faithful, "SLASH", 254) && !crit(faithful, "SLASH", 255));
  f.player().focusEnergy = true;
  // Under the faithful rules focusEnergy quarters the threshold, 50 / 4 = 12, instead of raising
  // it. The clean rules raise it to 127.
  EXPECT_TRUE(crit(faithful, "TACKLE", 11) && !crit(faithful, "TACKLE", 12));
  EXPECT_TRUE(crit(clean, "TACKLE", 126) && !crit(clean, "TACKLE", 127));
  Value tackle = f.battle->moveData("TACKLE");
  // Even a move of full accuracy misses on one of 256 draws: 255 / 256 is 99.609375 percent. The
  // clean rules drop that miss.
  EXPECT_DOUBLE_EQ(DamageRules::accuracyChance(faithful, tackle, f.player(), f.enemy()), 99.609375);
  EXPECT_DOUBLE_EQ(DamageRules::accuracyChance(clean, tackle, f.player(), f.enemy()), 100);
  f.enemy().stages->set("evasion", 1);
  EXPECT_LT(DamageRules::accuracyThreshold(clean, tackle, f.player(), f.enemy()), 255);
}

TEST(TurnOrder, PriorityThenSpeedThenACoin) {
  RulesFight f;
  Value tackle = f.battle->moveData("TACKLE"), quick = f.battle->moveData("QUICK_ATTACK");
  EXPECT_TRUE(TurnOrder::firstMover(f.player(), tackle, f.enemy(), tackle, f.chance));
  EXPECT_FALSE(TurnOrder::firstMover(f.player(), tackle, f.enemy(), quick, f.chance));
  f.player().dez->status = "PAR";
  // Paralysis quarters the speed, which puts the faster MOSS behind SPARK.
  EXPECT_FALSE(TurnOrder::firstMover(f.player(), tackle, f.enemy(), tackle, f.chance));
  // Sharing one stats object makes the speeds equal, and with both sides paralysed the quartering
  // keeps them so. Only such a tie takes a draw.
  f.enemy().curStats = f.player().curStats;
  f.enemy().dez->status = "PAR";
  f.chance.add({0, 0});
  EXPECT_TRUE(TurnOrder::firstMover(f.player(), {}, f.enemy(), {}, f.chance));
  // The last argument turns the coin round: the same draw of 0 now puts the other side first.
  EXPECT_FALSE(TurnOrder::firstMover(f.player(), {}, f.enemy(), {}, f.chance, true));
}

TEST(Status, LandsWhereItMay) {
  RulesFight f;
  EXPECT_TRUE(Status::inflict(*f.battle, f.enemy(), "BRN").empty());  // a fire type cannot be burned
  f.enemy().substituteHP = 5;
  // An empty result means that nothing was inflicted. The substitute stops poison here, but not
  // the sleep that follows.
  EXPECT_TRUE(Status::inflict(*f.battle, f.enemy(), "PSN").empty());
  f.chance.add({3});
  EXPECT_FALSE(Status::inflict(*f.battle, f.enemy(), "SLP").empty());
  EXPECT_EQ(f.enemy().sleepTurns, 3);
  EXPECT_TRUE(Status::inflict(*f.battle, f.enemy(), "PAR").empty());  // it has a status already
  int turns = 0;
  // beforeMove counts the sleep down and clears the status itself, which ends this loop. The turn
  // of waking is lost as well, so a draw of 3 costs three turns, and the next one is free.
  for (; f.enemy().dez->status; ++turns) EXPECT_FALSE(Status::beforeMove(*f.battle, f.enemy(), "TACKLE").canMove);
  EXPECT_EQ(turns, 3);
  EXPECT_TRUE(Status::beforeMove(*f.battle, f.enemy(), "TACKLE").canMove);
}

TEST(Status, PoisonWorsensAndSeedsDrain) {
  RulesFight f;
  f.enemy().substituteHP.reset();
  f.enemy().dez->stats->hp = f.enemy().dez->hp = 160;
  Status::inflict(*f.battle, f.enemy(), "PSN", {.toxic = true});
  int hp = 160;
  for (int i = 1; i <= 3; ++i) {
    Status::residualStatus(*f.battle, f.enemy());
    // A sixteenth of 160 is 10, and toxic poison takes one more such share each turn: 160, 150,
    // 130, 100.
    EXPECT_EQ(f.enemy().dez->hp, hp -= 10 * i);
  }
  f.enemy().leechSeeded = true;
  f.enemy().dez->hp = 5;
  f.player().dez->hp = 1;
  Status::residualSeed(*f.battle, f.enemy());
  // The seed can take no more than the 5 hit points left, and the other side gains just what was
  // lost, 1 + 5 = 6. A target at 0 is then skipped without a message.
  EXPECT_EQ(f.enemy().dez->hp, 0);
  EXPECT_EQ(f.player().dez->hp, 6);
  EXPECT_TRUE(Status::residualSeed(*f.battle, f.enemy()).empty());
  EXPECT_THROW(Status::builtIns()->get("BRN")["canInflict"].function()->call({}), std::invalid_argument);  // mods call it, too
}

TEST(Status, CutsStackUnderTheOldRulesOnly) {
  for (bool faithful : {true, false}) {
    RulesFight f;
    if (!faithful) f.battle->ruleset.record = Ref<Table>(Ruleset::builtIns()->get("modern_clean").table());
    Status::inflict(*f.battle, f.player(), "PAR");
    EXPECT_EQ(Status::applyPenalty(f.player(), "speed", 320), 80);
    // Each change of the enemy's stat applies the paralysis cut to the player once more under the
    // faithful rules: 80, 20, 5. The clean rules leave it at 80.
    for (int i = 0; i < 2; ++i) Status::afterStatChange(*f.battle, f.enemy(), "attack", &f.player());
    EXPECT_EQ(Status::applyPenalty(f.player(), "speed", 320), faithful ? 5 : 80);
    // This must run while the status is still set. Under the faithful rules the cuts then outlive
    // the cure, while the clean rules return to the full 320.
    Status::keepPenaltyOnCure(*f.battle, f.player());
    f.player().dez->status.reset();
    EXPECT_EQ(Status::applyPenalty(f.player(), "speed", 320), faithful ? 5 : 320);
  }
}

TEST(TrainerAI, ScoresMovesAndUsesItems) {
  RulesFight f;
  f.chance.add({8, 8, 8, 8, 8, 8, 8, 8});
  auto battle = newTrainer(*f.game, "OPP_BOY");
  // Moves given in the party row replace those the creature would have learned.
  EXPECT_EQ(battle->enemyParty->get(2).as<Creature>()->move(1)->id, "SLASH");
  EXPECT_EQ(battle->enemyParty->get(1)["dvs"], battle->enemyParty->get(2)["dvs"]);
  battle->player->dez->status = "SLP";
  battle->player->curTypes = list({"NORMAL"});
  EXPECT_EQ(TrainerAI::chooseMove(*battle, *battle->enemy)->id, "TACKLE");  // sleep is useless against a sleeping target
  EXPECT_FALSE(TrainerAI::classAction(*battle));

  f.chance.add({8, 8, 8, 8, 8, 8, 8, 8});
  auto leader = newTrainer(*f.game, "OPP_LEADER1");
  EXPECT_EQ(leader->aiUses, 5);
  f.chance.add({200, 200});
  EXPECT_FALSE(TrainerAI::classAction(*leader));
  leader->enemy->dez->status = "PSN";
  // The leader had no use for its item while healthy; the poison alone changes the answer.
  EXPECT_EQ(TrainerAI::classAction(*leader)->item, "FULL_HEAL");
  TrainerAI::useItem(*leader, "FULL_HEAL");
  EXPECT_FALSE(leader->enemy->dez->status);
  EXPECT_EQ(TrainerAI::useItem(*leader, "X_ATTACK").size(), 3u);
  leader->enemy->stages->set("attack", 6);
  // Attack already stands at its limit of 6, so the item is used up without a rise and one row
  // fewer comes back.
  EXPECT_EQ(TrainerAI::useItem(*leader, "X_ATTACK").size(), 2u);
}

TEST(BattleSetup, TheChampionsLastOneKnowsWhatItsStarterLearns) {
  for (auto [starter, move] : {std::pair("STARTER_GRASS", "MEGA_DRAIN"), {"STARTER_FIRE", "FIRE_BLAST"}, {"STARTER_WATER", "BLIZZARD"}}) {
    RulesFight f;
    Table& species = *f.game->data->get("kivvet").table();
    // Adds a copy of MOSS under another id, with next as its evolution. The copy must be deep, or
    // the new evolutions could end up in the row it was taken from. TACKLE is its only learned
    // move, so a second move must come from the battle setup.
    auto form = [&](const char* id, const char* next) {
      Ref<Table> row(deepCopy(species.get("MOSS")).table());
      if (next) row->set("evolutions", list({table({{"species", next}})}));
      species.set(id, row);
    };
    form(starter, "MIDDLE");
    form("MIDDLE", "LAST");
    form("LAST", nullptr);
    auto party = list();
    for (const char* member : {"MOSS", "MOSS", "MOSS", "MOSS", "MIDDLE", "LAST"}) party->append(table({{"species", member}, {"level", 5}}));
    f.game->data->get("trainers").table()->set("OPP_RIVAL3", table({{"id", "OPP_RIVAL3"}, {"parties", list({party})}}));
    // Four draws for each of the six creatures.
    for (int i = 0; i < 24; ++i) f.chance.add({8});
    auto battle = newTrainer(*f.game, "OPP_RIVAL3");
    EXPECT_EQ(battle->enemyParty->get(6).as<Creature>()->move(2)->id, move);
    // The fifth member belongs to the same family but gets nothing: only the last place is given
    // the extra move.
    EXPECT_FALSE(battle->enemyParty->get(5).as<Creature>()->move(2));
  }
}

TEST(Catching, WhatABallWasLentEndsWithItsBattle) {
  RulesFight f;
  Value kept;
  auto attempt = function([&](Args a) {
    kept = a[0]["vanillaAttempt"];
    // The lent function must work without the table it came in, so taking the battle out of that
    // table does not disturb it.
    a[0].table()->set("battle", {});
    return kept.function()->call({});
  });
  f.game->data->child("balls").set("TRICK_BALL", table({{"attempt", attempt}, {"autoCatch", true}}));
  EXPECT_TRUE(Catching::attempt(*f.battle, "TRICK_BALL", {}).caught);
  // Dropping this reference ends the battle. The kept function does not hold it alive, and throws
  // instead of reaching into it.
  f.battle = nullptr;
  EXPECT_THROW(kept.function()->call({}), std::runtime_error);
}

TEST(BattleSetup, PartyScopesAndNames) {
  RulesFight f;
  f.chance.add({8, 8, 8, 8});
  auto rival = newTrainer(*f.game, "OPP_RIVAL1", 1, list({1}));
  EXPECT_EQ(rival->trainer["name"], "SEMMET");
  // The rival's name goes into the battle's own copy of the trainer; the shared row keeps the old
  // one.
  EXPECT_EQ(f.game->dataset["trainers"]["OPP_RIVAL1"]["name"], "RIVAL");
  EXPECT_EQ(rival->playerParty->length(), 1u);
  // A scope is a list of distinct places in the party. One out of range, a repeated one, an empty
  // list or something that is no list leaves playerParty unset.
  for (const Value& bad : {Value(list({2})), Value(list({1, 1})), Value(list()), Value(5)}) {
    f.chance.add({8, 8, 8, 8});
    EXPECT_FALSE(newTrainer(*f.game, "OPP_RIVAL1", 1, bad)->playerParty);
  }
  EXPECT_ANY_THROW(newTrainer(*f.game, "OPP_NOBODY"));
  f.game->save->get("party")[1].as<Creature>()->hp = 0;
  f.chance.add({8, 8, 8, 8, 8, 8, 8, 8});
  auto dead = newWild(*f.game, "MOSS", 3);
  // With no creature able to fight, the battle is marked dead and has no player battler. The demo
  // supplies one and lifts the mark.
  EXPECT_TRUE(dead->dead.value_or(false) && !dead->player);
  makeOldManDemo(*dead, true, false);
  EXPECT_TRUE(dead->player && !dead->dead);
}

}  // namespace gen1
