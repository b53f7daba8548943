// How trainers choose their moves, switches and items.
#include "gen2/battle/ai.hpp"

#include <gtest/gtest.h>

#include "gen2/battle/small_rules.hpp"
#include "gen2/battle/trainer_record.hpp"
#include "practice/imported.hpp"

namespace gen2 {
namespace {

using events::Hook;

// Sets facts of the view by name: "playerHp=10 enemyFaster stages.accuracy=-3".
void tell(Gen2AiView& view, std::string_view facts) {
  // One fact is cut off in each round. The last has no space after it, so the cut is limited to
  // what is left; an empty string sets nothing.
  while (!facts.empty()) {
    const std::string_view fact = facts.substr(0, facts.find(' '));
    facts.remove_prefix(std::min(facts.size(), fact.size() + 1));
    // A missing sign gives npos, the largest value, so the smaller of the two positions ends the
    // name in each form. "stages.accuracy=-3" gives the name stages, the part accuracy and the
    // number -3; "playerToxic" is all name and means true.
    const size_t equals = fact.find('='), dot = fact.find('.');
    const std::string_view name = fact.substr(0, std::min(equals, dot)), text = equals == fact.npos ? "true" : fact.substr(equals + 1);
    const bool number = text[0] == '-' || (text[0] >= '0' && text[0] <= '9');
    const Value value = text == "true"    ? Value(true)
                        : text == "false" ? Value(false)
                        : number          ? Value(std::stoi(std::string(text)))
                                          : Value(text);
    // A fact without a dot is a field of the view itself. If the view refuses the name, the test
    // fails, so a misspelt fact cannot pass unnoticed.
    if (dot == fact.npos) {
      EXPECT_TRUE(view.set(name, value)) << fact;
      continue;
    }
    // The part runs from the dot to the equals sign, or to the end when there is none, as in
    // "playerUsedEffects.EFFECT_PROTECT".
    const std::string_view part = fact.substr(dot + 1, equals == fact.npos ? fact.npos : equals - dot - 1);
    Value holder = view.get(name);
    // The holder is either a table, such as the types and the sets of moves, or an object, such as
    // the stages. It has to exist already, which is why smart() creates them all before the facts
    // are told.
    if (Table* set = holder.table()) {
      // A leading 1 or 2 means a place in a list and must become a number as key:
      // "playerTypes.2=GHOST" sets the second type. Just the first character is looked at.
      if (part[0] == '1' || part[0] == '2')
        set->set(part[0] - '0', value);
      else
        set->set(part, value);
    } else {
      holder.object()->set(part, value);
    }
  }
}

// Runs the rule for a single effect on a view made by hand, without a battle around it.
struct Mind : SmallRules {
  int smart(std::string_view effect, std::string_view facts, std::initializer_list<int> draws, int damage = 0,
            std::string_view moveId = "?") {
    // The draws are fixed in advance, and all of them must be gone in the end. That tests not only
    // the result of a rule but also how often it rolls.
    base::ScriptedRandom dice(draws);
    auto view = make<AiLayerView>();
    view->random = &dice;
    view->context = make<AiContext>();
    view->context->typeChart = game->data->get("type_chart");
    view->context->smart = make<Gen2AiView>();
    Gen2AiView& seen = *view->context->smart;
    seen.stages = make<Stages>();
    seen.playerStages = make<Stages>();
    seen.enemyTypes = list();
    seen.playerTypes = list();
    for (Ref<Table>* set : {&seen.knownEffects, &seen.enemyMoveIds, &seen.playerUsedEffects}) *set = table();
    // With 100 as the maximum, the HP in the facts can be read as percentages.
    seen.enemyHp = seen.enemyMaxHp = seen.playerHp = seen.playerMaxHp = 100;
    tell(seen, facts);
    view->defender = make<AiSide>();
    view->defender->types = list({"WATER"});
    view->damage = damage;
    auto entry = make<MoveEntry>();
    entry->id = moveId;
    view->move = entry;
    view->context->playerLastPower = 60;
    // The score starts at 0, so the result is the change the rule makes. Lower is better: a
    // negative number makes the move more likely to be chosen.
    const int score = Ai::smart(*view, table({{"effect", "EFFECT_" + std::string(effect)}, {"type", "GRASS"}}), 0);
    EXPECT_EQ(dice.left(), 0u) << effect << " " << facts;
    return score;
  }
};

// A real battle of one EMBER against the given enemies, with the trainer's mind, readiness to
// switch and items set by the test.
struct Duel : SmallRules {
  Ref<Battle> b;
  void start(std::initializer_list<Ref<Dez>> enemies, int mind = 0, int switches = 0, std::initializer_list<Value> items = {}) {
    b = battle({creature("EMBER", 20, {"TACKLE", "FIRE_BLOW"})}, enemies);
    // The flags of the mind are split into a low byte in the fourth place and a high byte in the
    // fifth. The sixth holds the switching habit that shouldSwitch reads.
    b->trainer.table()->set("attributes", list({0, 0, 25, mind & 255, mind >> 8, switches, 0, 0}));
    b->trainer.table()->set("items", list(items));
    // Throws away the events of the battle's start, so that kinds() reports only what a test
    // causes itself.
    takeEvents(*b);
  }
  // Taking the events also removes them, so each call tells what happened since the one before.
  // Every kind is followed by a space, the last one too.
  std::string kinds() {
    std::string all;
    for (const auto& event : takeEvents(*b)) all += event->kind + " ";
    return all;
  }
};

}  // namespace

TEST(Ai, TheLowestScoreWins) {
  Mind m;
  Table& moves = m.game->data->child("moves");
  moves.set("WAVE", table({{"type", "NORMAL"}, {"power", 40}}));
  moves.set("SPLASHER", table({{"type", "WATER"}, {"power", 40}}));
  moves.set("LULLABY", table({{"type", "NORMAL"}, {"power", 0}, {"effect", "EFFECT_SLEEP"}}));
  auto context = make<AiContext>();
  for (const char* id : {"WAVE", "SPLASHER", "LULLABY"}) {
    context->moves.push_back(make<MoveEntry>());
    context->moves.back()->id = id;
    context->moves.back()->pp = 1;
  }
  // Both sides get the same 50 in all four stats, so differences between the scores have to come
  // from the moves, the types and the status.
  for (auto side : {&AiContext::attacker, &AiContext::defender}) {
    (*context).*side = make<AiSide>();
    ((*context).*side)->stats = make<Stats>();
    for (const char* stat : {"attack", "defense", "specialAttack", "specialDefense"}) ((*context).*side)->stats->set(stat, 50);
  }
  context->attacker->types = list({"GHOST"});
  context->defender->types = list({"FIRE"});
  context->defender->status = "poison";
  context->defender->hp = 200;
  context->data = m.game->data;
  context->typeChart = m.game->data->get("type_chart");
  base::ScriptedRandom dice{0};
  context->random = &dice;
  context->flags = Ai::BASIC | Ai::TYPES | Ai::AGGRESSIVE | Ai::STATUS;
  Ai::Choice choice = Ai::choose(*m.game, context);
  // SPLASHER has the lowest score, 18, and is taken. The one draw is used up even though no other
  // move ties with it.
  EXPECT_EQ(choice.scores, (std::vector<int>{21, 18, 25}));
  EXPECT_EQ(choice.move, "SPLASHER");
  EXPECT_EQ(dice.left(), 0u);

  // The same through the registry, with a mod's layer and one that fails.
  auto merged = table();
  // Collects the built-in layers in a table of the test's own, to which the mod's layers are then
  // added.
  Ai::registerInto([&](std::string_view id, const Value& record) { merged->set(id, record); });
  // This layer adds 3 * 4 = 12 to damaging moves and nothing to others: 21 becomes 33, 18 becomes
  // 30, and LULLABY keeps its 25.
  merged->set(
      "shy",
      table({{"score", function([](Args a) { return Results(argument(a, 2).whole() + 3 * argument(a, 0)["damaging"].truthy() * 4); })}}));
  merged->set("broken", table({{"score", function([](Args) -> Results { throw std::runtime_error("no"); })}}));
  // The layer belongs to a flag that this trainer lacks. If it ran, its 0 would replace the
  // scores; the expected numbers show that it does not, and that the layer which throws changes
  // nothing either.
  merged->set("elsewhere", table({{"flag", "RISKY"}, {"score", function([](Args) { return Results(0); })}}));
  m.game->data->set("gen2AiClasses", merged);
  dice.add({0});
  EXPECT_EQ(Ai::choose(*m.game, context).scores, (std::vector<int>{33, 30, 25}));

  context->flags = 0;
  dice.add({2});
  EXPECT_EQ(Ai::choose(*m.game, context).move, "LULLABY");
  // The fourth number is the low byte and the fifth the high one: 17 + 1 * 256 = 273, which is the
  // three flags together.
  EXPECT_EQ(Ai::flagsOf(list({0, 0, 0, 17, 1})), Ai::BASIC | Ai::SMART | Ai::STATUS);
}

TEST(Ai, ARuleForEachEffect) {
  Mind m;
  // One situation for one rule. The list of draws must be exactly what the rule uses up; an empty
  // one means that it decides without chance.
  struct Row {
    const char *effect, *facts;
    std::initializer_list<int> draws;
    int change;
  };
  // Many rows stand in pairs on the two sides of a condition. HYPER_BEAM stops after a 34 with no
  // change, but a 35 leads to a second draw and 2 points more. SNORE gets -3 at 0 turns of sleep
  // left and 3 at 1 turn.
  for (const Row& r : {
           Row{"THIEF", "", {}, 30},
           {"SNORE", "enemySleepTurns=0", {}, -3},
           {"SNORE", "enemySleepTurns=1", {}, 3},
           {"DREAM_EATER", "", {10}, -3},
           {"SLEEP", "", {}, 0},
           {"SLEEP", "knownEffects.EFFECT_NIGHTMARE", {49}, -2},
           {"LEECH_HIT", "enemyHp=90", {20}, -1},
           {"EVASION_UP", "stages.evasion=6", {}, 10},
           {"EVASION_UP", "playerToxic", {}, -2},
           {"EVASION_UP", "enemyHp=20", {}, 3},
           {"CONFUSE", "playerHp=20", {10}, 2},
           {"HYPER_BEAM", "", {35, 50}, 2},
           {"HYPER_BEAM", "", {34}, 0},
           {"PRIORITY_HIT", "playerFlying", {}, 10},
           {"FURY_CUTTER", "enemyFuryCutterCount=2 enemyConfused", {20}, -2},
           {"RAGE", "enemyRage enemyRageCount=9", {50}, -4},
           {"ENCORE", "enemyFaster", {}, 10},
           {"ENCORE", "enemyFaster playerLastMove=TACKLE", {}, 0},
           {"MIRROR_MOVE", "enemyFaster playerLastMove=SURF", {50, 10}, -2},
           {"ACCURACY_DOWN", "playerToxic", {}, -2},
           {"ACCURACY_DOWN", "", {70}, 1},
           {"ACCURACY_DOWN", "playerHp=20 playerToxic", {31}, 0},
           {"ACCURACY_DOWN", "playerHp=40 playerRollout", {4, 50}, 0},
           {"ACCURACY_DOWN", "playerHp=60 playerLeechSeed", {4, 20, 50}, -1},
           {"RESET_STATS", "stages.speed=-3", {16}, -1},
           {"RAZOR_WIND", "playerUsedEffects.EFFECT_PROTECT", {}, 6},
           {"TRAP_TARGET", "playerTurns=2", {50}, 1},
           {"TRAP_TARGET", "playerTurns=2 playerToxic", {50}, -2},
           {"MIMIC", "playerLastMove=SURF playerLastMoveMatchup=20", {50, 50}, -2},
           {"DISABLE", "enemyFaster playerLastMove=SURF", {39}, -1},
           {"DISABLE", "playerLastMove=SURF", {8}, 1},
           {"LOCK_ON", "enemyInaccurateEffectiveMove=false", {}, 1},
           {"LOCK_ON", "playerStages.evasion=3", {50}, -2},
           {"SPITE", "playerLastMove=SURF playerLastMovePp=5", {39}, -2},
           {"SPITE", "playerLastMove=SURF playerLastMovePp=10", {38}, 1},
           {"HEAL_BELL", "enemyPartyStatus=false", {}, 10},
           {"HEAL_BELL", "enemyPartyStatus enemyStatus=sleep", {50}, -3},
           {"MEAN_LOOK", "playerToxic", {}, 1},
           {"MEAN_LOOK", "enemyToxic", {20}, -3},
           {"CURSE", "playerTypes.1=GHOST", {}, 2},
           {"CURSE", "playerTypes.2=GHOST", {20}, -2},
           {"CURSE", "enemyTypes.2=GHOST playerCursed", {}, 10},
           {"PERISH_SONG", "enemyHasBench=false", {}, 5},
           {"EARTHQUAKE", "playerLastMove=DIG playerUnderground enemyFaster", {}, -2},
           {"HIDDEN_POWER", "hiddenPowerPower=69 hiddenPowerMatchup=10", {}, 0},
           {"HIDDEN_POWER", "hiddenPowerPower=40 hiddenPowerMatchup=20", {}, 1},
           {"RAIN_DANCE", "playerTypes.1=FIRE playerTypes.2=WATER", {}, -2},
           {"RAIN_DANCE", "playerTypes.1=WATER playerTypes.2=FIRE", {}, 3},
           {"SUNNY_DAY", "enemyMoveIds.SOLARBEAM", {}, 3},
           {"SUNNY_DAY", "enemyMoveIds.EMBER", {50}, -1},
           {"PSYCH_UP", "", {}, 1},
           {"MIRROR_COAT", "playerSpecialMoves=1 playerLastMove=SURF playerLastMoveSpecial", {39}, -1},
           {"CONVERSION2", "", {}, 0},
           {"NORMAL_HIT", "", {}, 0},
       })
    EXPECT_EQ(m.smart(r.effect, r.facts, r.draws), r.change) << r.effect << " " << r.facts;
  // Two moves with the same effect are told apart by their name: BUBBLE is left alone without a
  // draw, ICY_WIND is favoured after a 12.
  EXPECT_EQ(m.smart("SPEED_DOWN_HIT", "", {}, 0, "BUBBLE"), 0);
  EXPECT_EQ(m.smart("SPEED_DOWN_HIT", "", {12}, 0, "ICY_WIND"), -2);
  // The damage of 10 equals the 10 HP left, and the score falls by 1 with no draw.
  EXPECT_EQ(m.smart("PRIORITY_HIT", "playerHp=10", {}, 10), -1);

  // The later pass over all four moves favours what locking on would help: the move with accuracy
  // 179 falls from 20 to 16. The lock-on moves themselves and the empty place keep their 20.
  std::vector<int> scores{20, 20, 20, 20};
  Value aim = table({{"effect", "EFFECT_LOCK_ON"}, {"accuracyRaw", 255}});
  Ai::lockOnPostPass(scores, {aim, table({{"accuracyRaw", 179}}), aim, Value()});
  EXPECT_EQ(scores, (std::vector<int>{20, 16, 20, 20}));
}

TEST(Ai, WhomToSendAndWhatToUse) {
  // The first number is the place in the party, which switchScore hands back as its index.
  const Ai::BenchEntry weak{2, true, false}, strong{3, true, true}, other{4, false, true};
  auto score = [](std::initializer_list<Ai::BenchEntry> bench, std::optional<int> perish, int matchup) {
    auto found = Ai::switchScore(std::vector(bench), perish, matchup);
    return std::pair(found.weight, found.index);
  };
  // A matchup of 9 makes the trainer look for someone else, a 10 does not. The entry with both
  // flags is preferred to the one with just the first, and gives the weight 0x20 instead of 0x10.
  EXPECT_EQ(score({weak, strong}, {}, 9), std::pair(0x20, 3));
  EXPECT_EQ(score({other, weak}, {}, 9), std::pair(0x10, 2));
  EXPECT_EQ(score({weak, strong}, {}, 10), std::pair(0, 0));
  // With one perish turn left the matchup no longer matters: even the entry without the first flag
  // is sent, with the weight 0x30. An empty bench still gives 0.
  EXPECT_EQ(score({other}, 1, 10), std::pair(0x30, 4));
  EXPECT_EQ(score({}, 1, 10), std::pair(0, 0));
  // The sixth attribute and the weight together set the limit for the roll. For habit 1 and weight
  // 0x30 a 95 still switches and a 96 does not.
  for (auto [word, weight, roll, yes] : {std::tuple{1, 0x30, 95, true}, {1, 0x30, 96, false}, {4, 0x10, 19, true}, {2, 0x20, 12, false}}) {
    base::ScriptedRandom dice{roll};
    EXPECT_EQ(Ai::shouldSwitch(list({0, 0, 0, 0, 0, word, 0}), weight, dice), yes) << word << " " << weight;
  }
  base::ScriptedRandom none;
  // A trainer without a switching habit must refuse before rolling, since these dice have no draw
  // to give.
  EXPECT_FALSE(Ai::shouldSwitch(list({0, 0, 0, 0, 0, 0, 0}), 0x30, none));

  struct Row {
    Value items;
    int hp;
    const char* status;
    int turns;
    const char* item;
  };
  // Each row pairs a bag with a state. At 50 of 100 HP a healing item is used, at 51 the potion
  // stays in the bag; the X items are for turn 0 and are no longer wanted at turn 1.
  for (const Row& r : {Row{list({"POTION", "FULL_RESTORE"}), 50, "", 3, "FULL_RESTORE"},
                       {list({"POTION"}), 51, "", 3, ""},
                       {list({"FULL_RESTORE", "FULL_HEAL"}), 90, "poison", 3, "FULL_HEAL"},
                       {list({"FULL_HEAL", "X_ACCURACY"}), 90, "poison", 0, "X_ACCURACY"},
                       {list({"X_ATTACK"}), 90, "", 1, ""}}) {
    Ai::ItemState state{r.items, true, r.hp, 100, {}, r.turns};
    // An empty text leaves the status unset, which is not the same as a status with an empty name.
    if (*r.status) state.status = r.status;
    EXPECT_EQ(Ai::chooseItem(state).value_or(""), r.item);
    // With the same bag and the same needs, a dez that is not the highest in level gets nothing.
    state.isHighestLevel = false;
    EXPECT_FALSE(Ai::chooseItem(state));
  }
}

TEST(EnemyDecision, ItemsActAndAreUsedUp) {
  Duel d;
  d.start({d.creature("MOSS", 20)}, 0, 0, {"FULL_HEAL", "X_ATTACK", "POTION"});
  Dez& enemy = *d.b->enemy;
  EXPECT_TRUE(enemyTrySwitchOrItem(*d.b));  // an X item on its first turn
  EXPECT_EQ(d.b->stages->enemy->attack, 1);
  d.kinds();
  // From the second turn on the X item is out of the question, and a healthy enemy has no use for
  // the other two.
  volatileOf(enemy).turnsTaken = 1;
  EXPECT_FALSE(enemyTrySwitchOrItem(*d.b));
  enemy.status = "poison";
  // FULL_HEAL has to end the confusion together with the poison.
  volatileOf(enemy).confuseCount = 2;
  EXPECT_TRUE(enemyTrySwitchOrItem(*d.b));
  EXPECT_FALSE(enemy.status);
  EXPECT_FALSE(volatileOf(enemy).confuseCount);
  EXPECT_EQ(d.kinds(), "message status ");
  enemy.hp = 1;
  volatileOf(enemy).wrapCount = 3;  // it is trapped, and can still use an item
  EXPECT_TRUE(enemyTrySwitchOrItem(*d.b));
  // The potion restores 20: 1 + 20 = 21.
  EXPECT_EQ(enemy.hp, 21);
  EXPECT_EQ(d.kinds(), "heal message ");
  enemy.hp = 1;
  // The need is the same as before, but all three items are used up, so the trainer has to fight
  // on.
  EXPECT_FALSE(enemyTrySwitchOrItem(*d.b));
}

TEST(EnemyDecision, FleesWhatItCannotBear) {
  Duel d;
  // FIRE_BLOW is given a type and power here, so that the matchup can be judged by it.
  d.game->data->get("moves").table()->set("FIRE_BLOW", table({{"type", "FIRE"}, {"power", 60}}));
  d.start({d.creature("MOSS", 20), d.creature("PUDDLE", 20)}, 0, 1);
  // A trainer judges by the moves it has seen. Before the player has used any, the score is 10 and
  // there is no reason to switch; once FIRE_BLOW is known it drops to 9.
  EXPECT_EQ(playerMatchupScore(*d.b), 10);
  volatileOf(*d.b->player).usedMoves = {"FIRE_BLOW", "TACKLE"};
  EXPECT_EQ(playerMatchupScore(*d.b), 9);
  d.chance.add({49});
  EXPECT_TRUE(enemyTrySwitchOrItem(*d.b));
  EXPECT_EQ(d.b->enemyIndex, 2);
  EXPECT_EQ(d.kinds(), "message send ");
  // The change is refused for the one already out and for a place where the party has nobody.
  EXPECT_FALSE(switchEnemy(*d.b, 2));
  EXPECT_FALSE(switchEnemy(*d.b, 7));

  // The hook answers without calling next, so the usual decision is skipped. Its index is a text
  // on purpose of the check: "1" must work like the number 1.
  d.runtime.wrap(
      Hook::BattleEnemySwitchOrItem,
      [](events::Next, Args) {
        return Results(table({{"kind", "switch"}, {"index", "1"}}));
      },
      "m");
  EXPECT_TRUE(enemyTrySwitchOrItem(*d.b));
  EXPECT_EQ(d.b->enemyIndex, 1);
}

TEST(EnemyDecision, ChoosesAMove) {
  Duel d;
  d.start({d.creature("MOSS", 20, {"TACKLE", "SLEEP", "SPLASH"})});
  // Without a mind the draw alone decides. It counts from 0, so 2 means the third move.
  d.chance.add({2});
  EXPECT_EQ(enemyMove(*d.b), "SPLASH");
  // Tables count from 1, so place 4 is the low byte of the flags, as in Duel::start.
  d.b->trainer["attributes"].table()->set(4, int(Ai::BASIC | Ai::OFFENSIVE | Ai::SMART));
  d.chance.add({0});
  EXPECT_EQ(enemyMove(*d.b), "TACKLE");
  // A charged move has to be carried out. It comes before any scoring, and no draw is added for
  // it.
  volatileOf(*d.b->enemy).chargeMove = "FLY";
  EXPECT_EQ(enemyMove(*d.b), "FLY");
  // Here the hook lets the usual choice happen first and then replaces it, which shows that even a
  // forced FLY passes through it.
  d.runtime.wrap(
      Hook::BattleEnemyAction,
      [](events::Next next, Args a) {
        return next(a)[0] == "FLY" ? Results(table({{"move", "SLEEP"}})) : Results();
      },
      "m");
  EXPECT_EQ(enemyMove(*d.b), "SLEEP");
}

TEST(EnemyDecision, WhatATrainerSees) {
  Duel d;
  d.start({d.creature("MOSS", 20, {"TACKLE", "SLEEP"}), d.creature("GULL", 5)});
  Volatile& player = volatileOf(*d.b->player);
  player.usedMoves = {"TACKLE"};
  player.lastMove = "TACKLE";
  // Being out of sight says nothing about where: the move being charged decides. With FLY the view
  // must report the air and not the ground.
  player.vanished = true;
  player.chargeMove = "FLY";
  // A sleeper without a count of turns is seen with 0 turns left. It also counts towards the
  // status of the party, although it is not on the bench.
  d.b->enemy->status = "sleep";
  Ref<Gen2AiView> view = smartAiState(*d.b);
  EXPECT_EQ(view->enemySleepTurns, 0);
  EXPECT_EQ(view->playerPhysicalMoves, 1);
  EXPECT_EQ(view->playerSpecialMoves, 0);
  EXPECT_EQ(view->playerLastMovePp, d.b->player->move(1)->pp);
  EXPECT_TRUE(view->playerFlyingUp.value_or(false));
  EXPECT_FALSE(view->playerUnderground);
  EXPECT_EQ(view->playerLastDez, true);
  EXPECT_EQ(view->enemyHasBench, true);
  EXPECT_EQ(view->enemyPartyStatus, true);
  EXPECT_TRUE(view->hiddenPowerPower);
}

// With the tables that the importer makes, and trainers with every kind of AI.
TEST(EnemyDecision, AllTrainersOfThePracticeEditionFightToTheEnd) {
  // Plays a whole battle against each party of each trainer and counts what the AI did in them.
  // The seed is fixed, so a failure can be repeated.
  practice::Imported practice("ostrel");
  tests::Gen2Bench bench("{}");
  Game& game = *bench.game;
  const Ref<Table> tables = practice.gen2Dataset();
  // The imported tables take the place of those from the bench that bear the same name.
  for (const auto& [name, table] : *tables) game.data->set(name, table);
  SeededRandom chance(7);
  Dez::Options born;
  born.random = &chance;
  int fights = 0, switches = 0, items = 0;
  for (const auto& [id, trainer] : *tables->get("gen2Trainers").table())
    for (int party = 1; trainer["parties"][party].isTable(); ++party, ++fights) {
      const Value record = TrainerRecord::build(game, id.text(), party);
      const int members = int(trainer["parties"][party]["party"].table()->length());
      // The record must have as many members as the table; one dropped while building would go
      // unnoticed otherwise.
      ASSERT_TRUE(record.isTable() && int(record["party"].table()->length()) == members) << id.text() << party;
      record["attributes"].table()->set(6, 1);  // all of them switch often
      // This is the party of the save itself, emptied and filled anew for each fight. Its members
      // get the level of the trainer's first one, so the sides stay comparable.
      Table& own = game.save->child("party");
      own.clear();
      for (const char* species : {"DEZ_006", "DEZ_009", "DEZ_003"})
        if (Ref<Dez> dez = Dez::make(game, species, record["party"][1].as<Dez>()->level, born)) own.append(dez);
      ASSERT_GT(own.length(), 0u);
      Battle::Options options;
      options.party = Ref<Table>(&own);
      options.save = game.save;
      options.trainer = record;
      options.random = &chance;
      Ref<Battle> b = Battle::make(game, options);
      // The limit of 500 turns keeps a fight that cannot end from hanging the test; it is then
      // reported by the check after the loop.
      while (!b->over && b->turn < 500) {
        // An open replacement has to be settled before the next turn. The loop then starts over,
        // so that its condition is tested again first.
        if (b->pendingSwitch) {
          forcedReplacement(*b, sides::PLAYER, firstHealthy(*b->party));
          continue;
        }
        auto action = make<Gen2BattleAction>();
        auto usable = usableMoves(*b->player);
        if (!usable.empty()) action->move = usable[size_t(chance.draw(0, int(usable.size()) - 1))]->id;
        const int before = b->enemyIndex, held = record["items"].isTable() ? int(record["items"].table()->length()) : 0;
        // Counts a switch only when the enemy stood before the turn and still has HP after it. A
        // replacement for one that fainted also changes the index, but says nothing about the AI.
        const bool stood = b->enemy->hpLeft() > 0;
        takeTurn(*b, action);
        switches += stood && b->enemyIndex != before && Dez::at(*b->enemyParty, before)->hpLeft() > 0;
        items += held > int(record["items"].table()->length());
      }
      EXPECT_TRUE(b->over) << id.text() << party;
      clearAllVolatiles(*b);
    }
  // These totals keep the test honest: fights that end without a single switch or item would prove
  // little about the AI.
  EXPECT_GT(fights, 20);
  EXPECT_GT(switches, 0);
  EXPECT_GT(items, 0);
}

}  // namespace gen2
