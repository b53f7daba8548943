// Experience, money, pickup, catching, and items used in battle.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/ai_items.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/exp_awards.hpp"
#include "gen3/battle/held_enigma.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/prize.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/storage.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/items/item_use.hpp"

using namespace gen3;
using base::Args;
using base::list;
using base::Results;
using base::table;
using base::Value;
using tests::BattleFixture;

namespace {

constexpr int EXP_SHARE = 182, LUCKY_EGG = 197, POTION = 13, GREAT_BALL = 3, X_ATTACK = 75;

// The base fixture is built first, so the initialisers here can already use its game, versions and
// names; the constructor then gives the game the addresses of trainers and dex. The experience
// yield and catch rate of species 7 are set to 64 and 45, so that the sums in the tests do not
// hang on the cartridge's own values.
struct Purse : BattleFixture {
  Trainers trainers{*game};
  Dex dex{{.versions = versions, .constants = game->constants, .running = &game->cache, .names = &kivvet}};
  Adapter adapter{*st};

  explicit Purse(std::string_view edition = "brakken") : BattleFixture(edition) {
    game->trainers = &trainers;
    game->dex = &dex;
    trainers.load();
    game->session->bag = Bag::make();
    meta()->set("expYield", 64);
    meta()->set("catchRate", 45);
    env.registries = game->data.get();
  }
  base::Ref<base::Table> meta() { return kivvet.speciesMeta(7).table(); }
  // The member is a copy of the lead as he stands at the time of the call, with his level and HP,
  // so a test has to change the lead before or after on purpose.
  void member(int slot, int held = 0) {  // not on the field
    auto dez = at(0).dez->copy();
    dez->heldItem = held;
    st->playerParty->set(slot, dez);
  }
  Gen3Battler& foe(int level) {
    Gen3Battler& foe = enter(1, 7, level, {33});
    // Participants are bits, the lowest for party slot 1, so 1 means that the lead alone has
    // fought this foe.
    foe.participants = 1;
    return foe;
  }
  // Whoever gets no award is missing from the map instead of standing there with 0, so comparing
  // whole maps also proves who went without.
  std::map<int, int> gains(Gen3Battler& foe) {
    std::map<int, int> gained;
    for (const ExpAward& award : awardFoe(*game, *st, foe)) gained[award.partyIndex] = award.amount;
    return gained;
  }
};
using Gains = std::map<int, int>;

}  // namespace

TEST(BattleRewards, ExperienceIsShared) {
  Purse battle;
  battle.st->wild = true;
  // Yield times level over seven: 64 × 10 / 7 is 91 with the fraction dropped.
  EXPECT_EQ(battle.gains(battle.foe(10)), (Gains{{1, 91}}));
  battle.st->wild = false;
  // A trainer's creature is worth half as much again, 91 × 1.5 = 136, and the egg below adds
  // another half to that, 204. The fraction is dropped at each step.
  EXPECT_EQ(battle.gains(battle.foe(10)), (Gains{{1, 136}}));
  battle.at(0).dez->heldItem = LUCKY_EGG;
  EXPECT_EQ(battle.gains(battle.foe(10)), (Gains{{1, 204}}));

  // Two have fought, the third holds an "exp share", the fourth has fainted, the fifth has the highest level.
  battle.st->wild = true;
  battle.at(0).dez->heldItem = 0;
  battle.member(2);
  battle.member(3, EXP_SHARE);
  battle.member(4, EXP_SHARE);
  battle.member(5);
  partyDez(*battle.st, Side::Player, 4)->hp = 0;
  Gen3Battler& foe = battle.foe(10);
  foe.participants = 0b1011;
  // The 91 points are halved to 45 because a living member holds the share. Bits 1, 2 and 4 are
  // set, but the fourth has fainted, so two fighters split 45 and get 22 each. The third gets the
  // other 45 alone, since the fainted holder does not count, and the fifth neither fought nor
  // holds anything.
  EXPECT_EQ(battle.gains(foe), (Gains{{1, 22}, {2, 22}, {3, 45}}));
  partyDez(*battle.st, Side::Player, 5)->level = 100;
  foe.participants = 0b10011;
  // Now slots 1, 2 and 5 have fought. The fifth, at level 100, gains nothing but still counts when
  // the half is divided: 45 / 3 = 15, not 22.
  EXPECT_EQ(battle.gains(foe), (Gains{{1, 15}, {2, 15}, {3, 45}}));

  constexpr int OF_A_MOD = 500;
  // The item has another number than EXP_SHARE, so the award below can come only from its hold
  // effect.
  battle.items.items()->set(OF_A_MOD, table({{"holdEffect", int(held::EXP_SHARE)}}));
  partyDez(*battle.st, Side::Player, 3)->heldItem = OF_A_MOD;
  EXPECT_EQ(battle.gains(foe).at(3), 45);
}

TEST(BattleRewards, ModsShareItOutThemselves) {
  Purse battle;
  battle.st->wild = true;
  Value kept;
  // This handler never calls next, so the usual sharing does not run, and the one award is the one
  // it makes itself through applyShare. The function is also kept outside the handler, to be
  // called again after the award is over.
  battle.runtime.wrap(
      events::Hook::BattleExpAward,
      [&](events::Next, Args a) {
        kept = a[0]["applyShare"];
        // Lists count from 1 here, so this is the first living member; the false comes back as the
        // award's announce flag.
        const Value arguments[] = {a[0]["alive"][1], 3, false};
        return kept.function()->call(arguments);
      },
      "mod");
  battle.runtime.wrap(
      events::Hook::ExpGain, [](events::Next next, Args a) { return Results(next(a)[0].whole() * 10); }, "mod");
  const auto awards = awardFoe(*battle.game, *battle.st, battle.foe(10));
  ASSERT_EQ(awards.size(), 1u);
  EXPECT_EQ(awards[0].amount, 300);
  EXPECT_FALSE(awards[0].announce);
  // Read after the award, so the comparison below covers nothing but the late call, which has to
  // leave the experience alone.
  const int exp = battle.at(0).dez->exp;
  const Value late[] = {battle.at(0).dez, 1};
  kept.function()->call(late);
  EXPECT_EQ(battle.at(0).dez->exp, exp) << "the battle is long over";
}

TEST(BattleRewards, TrainersPayByTheirLast) {
  Purse battle;
  const auto row = table({{"class", 84}, {"party", list({table({{"level", 5}}), table({{"level", 30}})})}});
  battle.trainers.pack().child("trainers").set(900, row);
  battle.trainers.pack().child("money").set(84, 10);
  battle.trainers.pack().set("moneyDefault", 5);
  battle.st->trainerId = 900;
  EXPECT_EQ(prize::trainerPrize(*battle.game, *battle.st), 3000);
  battle.st->moneyMultiplier = 2;
  EXPECT_EQ(prize::trainerPrize(*battle.game, *battle.st), 6000);
  battle.st->hostRules = "torvane";
  battle.st->isDouble = true;
  battle.st->moneyMultiplier = 1;
  EXPECT_EQ(prize::trainerPrize(*battle.game, *battle.st), 2400);
  // The same row serves as both opponents. Each pays 1200, which makes 2400 again, so the doubling
  // for a double battle must not be applied on top of the sum.
  battle.st->kinds->set("twoOpponents", true);
  battle.st->trainerIdB = 900;
  EXPECT_EQ(prize::trainerPrize(*battle.game, *battle.st), 2400) << "one from each";
  // In a secret base the trainer's row no longer matters: the level of the foe on the field
  // counts, 40 × 20 = 800, and not the 30 of the last one in the row.
  battle.st->secretBase = true;
  battle.enter(1, 7, 40, {33});
  EXPECT_EQ(prize::trainerPrize(*battle.game, *battle.st), 800);

  Gen3Session& session = *battle.game->session;
  // There is room for 999 more. addMoney returns what was really added, so 3000 is cut to 999 and
  // the next call gives 0.
  session.money = prize::MAX_MONEY - 999;
  EXPECT_EQ(prize::addMoney(session, 3000), 999);
  EXPECT_EQ(prize::addMoney(session, 3000), 0);
  battle.st->payDayCoins = 200;
  battle.st->moneyMultiplier = 2;
  EXPECT_EQ(prize::payDay(*battle.st), 400);
}

TEST(BattleRewards, WhoHoldsNothingMayFindSomething) {
  Purse battle;
  // The draws are used up in slot order: 0 and 99 for the first, 0 and 95 for the fourth, 1 for
  // the fifth. The second holds something and the third is an egg, so neither may draw, or the
  // later numbers would fall to the wrong member.
  base::ScriptedRandom chance{0, 99, 0, 95, 1};  // the first and the fourth find something, the fifth does not
  battle.st->rng = &chance;
  battle.member(2, POTION);
  battle.member(3);
  battle.member(4);
  battle.member(5);
  for (int slot = 1; slot <= 5; ++slot) partyDez(*battle.st, Side::Player, slot)->ability = PICKUP;
  partyDez(*battle.st, Side::Player, 3)->isEgg = true;
  const auto picks = prize::pickup(*battle.game, *battle.st);
  ASSERT_EQ(picks.size(), 2u);
  EXPECT_TRUE(picks[0].partySlot == 1 && picks[0].item == 167 && picks[1].partySlot == 4 && picks[1].item == 163);
  EXPECT_EQ(partyDez(*battle.st, Side::Player, 4)->heldItem, 163);
}

TEST(BattleRewards, BallsHoldByWhatTheyAre) {
  Purse battle;
  Gen3Battler& foe = battle.foe(10);
  foe.dez->maxHp = 300;
  foe.dez->hp = 1;
  // With 1 of 300 HP left the health factor is (900 - 2) / 900, so 45 × 1.5 × 898 / 900 is about
  // 67.35, cut to 67.
  EXPECT_EQ(catching::catchOdds(battle.adapter, GREAT_BALL, foe), 67);
  // A shake holds while the draw is below a limit that follows from the odds. For 67 the first
  // draw lies just below it and the second right on it, so the ball shakes once and then opens.
  base::ScriptedRandom chance{46918, 46919};
  battle.st->rng = &chance;
  const catching::Throw thrown = catching::tryCatch(battle.adapter, GREAT_BALL, foe);
  EXPECT_TRUE(!thrown.caught && thrown.shakes == 1);
  EXPECT_EQ(battle.st->battleResults->get("catchAttempts")[2], 1);

  // At full HP a third of the rate is left, 3 / 3 = 1. Sleep doubles that to 2, while poison makes
  // it 1.5, which is cut back to 1.
  battle.meta()->set("catchRate", 3);
  foe.dez->hp = 300;
  const std::pair<const char*, int> AILING[] = {{"", 1}, {"SLP", 2}, {"PSN", 1}};
  for (const auto& [status, odds] : AILING) {
    foe.status = status;
    foe.dez->status = status;
    EXPECT_EQ(catching::catchOdds(battle.adapter, 4, foe), odds) << status;
  }
  struct Row {
    // The multiplier is in tenths, so 35 means three and a half times.
    int ball, turn, level, terrain, tenths;
  };
  // Ball 8 gives 40 less the level, 35 at level 5, but never under 10, as level 35 shows. Ball 10
  // gives 10 plus the turn, 11 on the first, and stops at 40 where turn 45 would make 55. Ball 7
  // depends on the terrain.
  constexpr Row ROWS[] = {{8, 1, 5, 0, 35}, {8, 1, 35, 0, 10}, {10, 1, 9, 0, 11}, {10, 45, 9, 0, 40}, {7, 1, 9, 4, 35}, {7, 1, 9, 7, 10}};
  for (const Row& row : ROWS) {
    battle.st->turn = row.turn;
    battle.st->terrain = row.terrain;
    foe.dez->level = row.level;
    EXPECT_EQ(catching::ballMultiplier(battle.adapter, row.ball, foe), row.tenths) << row.ball;
  }
  // Entries in the game's own data go before the built-in rules for a ball. With autoCatch the
  // odds no longer matter, though the rate is still 3 and the foe has all his HP.
  base::Table& own = battle.game->data->child("balls");
  own.set(6, table({{"multiplier", 25}}));
  own.set(7, table({{"autoCatch", true}}));
  EXPECT_EQ(catching::ballMultiplier(battle.adapter, 6, foe), 25);
  EXPECT_TRUE(catching::tryCatch(battle.adapter, 7, foe).caught);
  battle.game->runtime.wrap(
      events::Hook::CatchRate, [](events::Next next, base::Args a) { return next(a); }, "mod");
  EXPECT_TRUE(catching::tryCatch(battle.adapter, 7, foe).caught) << "who only looks on changes nothing";
}

TEST(BattleRewards, WhoeverIsCaughtFindsAPlace) {
  Purse battle;
  Gen3Session& session = *battle.game->session;
  session.name = "ANNA";
  session.trainerId = 77;
  session.party = list();
  // Five members leave one place free, so the first catch fills the party and the second has to go
  // to the boxes.
  for (int slot = 1; slot <= 5; ++slot) session.party->append(battle.at(0).dez->copy());
  Gen3Battler& foe = battle.foe(12);
  const catching::Stored first = catching::storeCaught(*battle.game, *battle.st, foe, 4, true);
  EXPECT_TRUE(first.location == "party" && first.partySlot == 6 && first.firstTime && first.dez != foe.dez);
  EXPECT_TRUE(first.dez->otName == "ANNA" && first.dez->metLevel == 12 && first.dez->kivball == 4);

  // A pending catch has no box yet; givePending chooses it. Calling that again succeeds without
  // storing a second copy, which is why the next place in box 1 must still be empty.
  catching::Stored second = catching::storeCaught(*battle.game, *battle.st, foe, 4, true);
  EXPECT_TRUE(second.location == "pc" && second.pending && !second.box && !second.firstTime);
  EXPECT_TRUE(catching::givePending(*battle.game, second) && second.box == 1 && second.place == 1);
  EXPECT_TRUE(catching::givePending(*battle.game, second)) << "once is enough";
  EXPECT_FALSE(Storage::at(session, {1, 2}, battle.kivvet));

  // Without room in party and boxes no ball is thrown.
  while (Storage::deposit(session, foe.dez->copy(), battle.kivvet)) continue;
  EXPECT_TRUE(catching::storeCaught(*battle.game, *battle.st, foe, 4).location.empty());
  battle.st->wild = true;
  Bag::add(battle.items, *session.bag, 4);
  const auto used = battle_items::use(*battle.game, battle.adapter, 4, {});
  EXPECT_TRUE(used.result == "error" && !used.endsTurn);
  EXPECT_EQ(used.texts, std::vector<std::string>{"STRINGID_BOXISFULL"});
  EXPECT_TRUE(Bag::has(battle.items, *session.bag, 4));
}

TEST(BattleRewards, ThingsOutOfTheBag) {
  Purse battle;
  base::Table& bag = *battle.game->session->bag;
  // One of each, so a use that succeeds empties the stock, and a use that fails must leave the
  // item there for the next try.
  for (int item : {POTION, X_ATTACK, 39, 45, 141, 80}) Bag::add(battle.items, bag, item);
  auto use = [&](int item, std::optional<int> slot = {}, int position = 0) {
    return battle_items::use(*battle.game, battle.adapter, item, slot, position).result;
  };
  Gen3Battler& who = battle.at(0);
  EXPECT_EQ(use(POTION), "need_slot");
  EXPECT_EQ(use(POTION, 1), "error") << "he has all his HP";
  EXPECT_TRUE(battle_items::whyNotUse(*battle.game, battle.adapter, POTION, 1));
  who.dez->hp = 1;
  EXPECT_FALSE(battle_items::whyNotUse(*battle.game, battle.adapter, POTION, 1));
  EXPECT_EQ(use(POTION, 1), "heal");
  // The potion restores 20, from 1 to 21.
  EXPECT_EQ(who.dez->hp, 21);
  EXPECT_EQ(use(POTION, 1), "error") << "there was one";

  // Confusion belongs to the battler on the field and not to the creature in the party, so the
  // item has to reach both.
  who.confusionTurns = 3;
  EXPECT_EQ(use(141, 1), "heal") << "it clears his head, though nothing else ails him";
  EXPECT_FALSE(who.confusionTurns);

  // Six is the highest stage. The refused use must not take the item, because the use at stage 5
  // needs it.
  who.stages->attack = 6;
  EXPECT_EQ(use(X_ATTACK), "error");
  who.stages->attack = 5;
  EXPECT_EQ(use(X_ATTACK), "xitem");
  EXPECT_EQ(who.stages->attack, 6);

  battle.member(2);
  battle.member(3);
  // Nobody has fainted yet, so there is nothing to revive. Afterwards slot 2 is named, but slot 3
  // has to rise too: the item works on the whole party.
  EXPECT_EQ(use(45, 2), "error");
  for (int slot : {2, 3}) partyDez(*battle.st, Side::Player, slot)->hp = 0;
  EXPECT_EQ(use(45, 2), "heal");
  EXPECT_GT(partyDez(*battle.st, Side::Player, 3)->hpLeft(), 1);

  EXPECT_EQ(use(80), "error") << "a trainer is not distracted";
  battle.st->wild = true;
  EXPECT_EQ(use(80), "doll");
}

TEST(BattleRewards, TheBerryOfACardInAFight) {
  constexpr int BERRY = 175;
  Purse battle("garrith");
  Game& game = *battle.game;
  game.session->version = "garrith";
  const CardBerry berry(game);
  game.small.enigma = std::make_unique<CardBerry>(game);
  battle.env.enigma = &berry;
  Gen3Battler& who = battle.at(0);
  // Replaces the berry's effect and puts the count back to one, since a successful use eats it.
  auto bring = [&](std::initializer_list<Value> bytes) {
    game.session->set("enigmaBerry", table({{"holdEffect", 0}, {"itemEffect", list(bytes)}}));
    Bag::set(battle.items, *game.session->bag, BERRY, 1);
  };
  auto use = [&](std::optional<int> slot) { return battle_items::use(game, battle.adapter, BERRY, slot).result; };
  auto refused = [&](std::optional<int> slot) { return battle_items::whyNotUse(game, battle.adapter, BERRY, slot).has_value(); };

  bring({0, 0, 0, 0x21, 4, 0, 9});  // cures sleep and confusion, and restores 9 HP
  EXPECT_TRUE(battle_items::isBattleUsable(game, *battle.st, BERRY) && battle_items::needsPartySelect(game, *battle.st, BERRY));
  EXPECT_TRUE(refused(1)) << "nothing ails him";
  EXPECT_EQ(use({}), "need_slot");
  EXPECT_EQ(use(1), "error");
  // Sleep is noted on both the creature and the battler, and the nightmare lasts no longer than
  // the sleep, so one use has to clear them all.
  who.dez->hp = 1;
  who.dez->status = "SLP";
  who.status = "SLP";
  who.sleepTurns = 3;
  who.expNightmare = true;
  who.confusionTurns = 2;
  EXPECT_FALSE(refused(1));
  EXPECT_TRUE(who.dez->hp == 1 && who.confusionTurns) << "only looked at";
  EXPECT_EQ(use(1), "heal");
  EXPECT_TRUE(who.dez->hp == 10 && who.status.empty() && !who.expNightmare && !who.confusionTurns);
  EXPECT_FALSE(Bag::has(battle.items, *game.session->bag, BERRY));

  bring({2, 0, 0, 0, 0, 0});  // two stages of attack
  EXPECT_FALSE(battle_items::needsPartySelect(game, *battle.st, BERRY) || refused({}));
  EXPECT_EQ(use({}), "xitem");
  EXPECT_EQ(who.stages->attack, 2);
  // At the top stage the berry has no effect, so it is refused both when asked about and when
  // used.
  who.stages->attack = 6;
  bring({2, 0, 0, 0, 0, 0});
  EXPECT_TRUE(refused({}));
  EXPECT_EQ(use({}), "error");

  bring({0, 0, 0, 0, 1, 0, 10});  // a vitamin
  EXPECT_FALSE(battle_items::isBattleUsable(game, *battle.st, BERRY));
  EXPECT_EQ(use(1), "error");
}

TEST(BattleRewards, ATrainerHasThingsToo) {
  Purse battle;
  battle.st->trainerItems = {19, 21, 0, 0};
  aiBattleStart(*battle.st);
  Gen3Battler& foe = battle.foe(30);
  // With these two the trainer has three who can still fight, and that number decides when the
  // second item is released.
  battle.st->foeParty->set(2, foe.dez->copy());
  battle.st->foeParty->set(3, foe.dez->copy());
  foe.dez->maxHp = 100;
  // A quarter of 100 is 25, and the HP must be below it: 25 is not low enough, 24 is.
  foe.dez->hp = 25;
  foe.status = "BRN";
  foe.dez->status = "BRN";
  EXPECT_FALSE(aiTakeItem(*battle.st, 1));
  foe.dez->hp = 24;
  const auto action = aiTakeItem(*battle.st, 1);
  ASSERT_TRUE(action && action->kind == "item" && action->item == 19);
  EXPECT_FALSE(aiTakeItem(*battle.st, 1)) << "the second is for when fewer are left";
  EXPECT_TRUE(battle_items::enemyUse(battle.adapter, *action));
  EXPECT_TRUE(foe.dez->hp == 100 && foe.status.empty());
  std::string said;
  // An event without an id adds just a space, so the expected text fixes the order of the two
  // messages and also the events around them: one before, two between and one after.
  for (const BattleEvent& event : battle.adapter.events) said += event.id + " ";
  EXPECT_EQ(said, " STRINGID_TRAINER1USEDITEM   STRINGID_KVVTSITEMRESTOREDHEALTH  ");
  foe.dez->hp = 10;
  // Two are left who can fight, so the second item is released. Taking it removes it from the
  // stock, as the last check shows.
  partyDez(*battle.st, Side::Enemy, 3)->hp = 0;
  EXPECT_EQ(aiTakeItem(*battle.st, 1)->item, 21);
  EXPECT_FALSE(aiTakeStocked(*battle.st, 1, 21)) << "it has gone";
}
