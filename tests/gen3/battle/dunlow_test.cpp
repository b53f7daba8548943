// The steps that the older pair takes in an order of its own: the same moves by its rules and by the ordinary ones.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/battle_text_fixture.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/secondary.hpp"

using namespace gen3;
using base::table;
using base::Value;
using tests::BattleTextFixture;
using Site = DamageAdjustment::Site;

namespace {
// Bound during static initialisation, so BattleProfile::of has to work before any test runs. The
// fixtures name the same edition, so both follow one set of rules.
const BattleRules& RULES = *BattleProfile::of("garrith").rules;
}

// Each case adjusts once in a fresh fixture and must use up its draws. At Site::Normal a draw of
// 15 turns 100 into 85; 1 stays 1 instead of falling to 0, and 0 stays 0 but still takes a draw.
// Site::Set has no such draw.
TEST(OlderPair, ChanceAndMercyComeAfterTheFormula) {
  struct Case {
    Site site;
    int hp, damage;
    std::initializer_list<int> draws;
    std::function<void(BattleTextFixture&)> before;
    int result;
    std::string_view mark;
  };
  // The band draws after the damage does: with 50 HP against 100, a 9 makes it hold, and 49 leaves
  // 1 HP; a 10 does not.
  const auto band = [](BattleTextFixture& r) { r.at(1).item = 196; };
  const auto endures = [](BattleTextFixture& r) { r.at(1).expEnduring = true; };
  const Case CASES[] = {
      {Site::Normal, 200, 100, {15}, {}, 85, ""},
      {Site::Normal, 200, 1, {15}, {}, 1, ""},
      {Site::Normal, 200, 0, {7}, {}, 0, ""},
      {Site::Set, 200, 100, {}, {}, 100, ""},
      {Site::Normal, 50, 100, {0, 10}, band, 100, ""},
      {Site::Normal, 50, 100, {0, 9}, band, 49, "hung"},
      {Site::Set,
       50,
       100,
       {9},
       [&](BattleTextFixture& r) {
         // With both at work enduring gives the mark, yet the band's draw is used up all the same.
         band(r);
         endures(r);
       },
       49,
       "endured"},
      {Site::Set, 50, 49, {}, endures, 49, ""},
      {Site::Set,
       50,
       100,
       {},
       [&](BattleTextFixture& r) {
         endures(r);
         // A substitute, even with 1 HP, switches enduring off: the full 100 comes back unmarked.
         r.at(1).substituteHP = 1;
       },
       100,
       ""},
  };
  for (const Case& c : CASES) {
    BattleTextFixture fixture("garrith");
    fixture.at(1).dez->maxHp = 200;
    fixture.at(1).dez->hp = c.hp;
    if (c.before) c.before(fixture);
    fixture.draws.add(c.draws);
    MoveUse use = fixture.use(0, 1, 33);
    const auto adjusted = RULES.damageAdjustment->adjust(use, fixture.at(1), c.damage, c.site);
    EXPECT_TRUE(adjusted.damage == c.result && adjusted.mark == c.mark) << adjusted.damage << adjusted.mark;
    EXPECT_EQ(fixture.draws.left(), 0u);
  }
  BattleTextFixture fixture("garrith");
  MoveUse kind = fixture.use(0, 1, fixture.moveWith(Effect::FALSE_SWIPE));
  fixture.at(1).dez->hp = 5;
  // A draw of 0 takes nothing off the 9. Site::Normal then stops at 4 to leave 1 of the 5 HP,
  // while Site::Normal2 lets the whole 9 through.
  fixture.draws.add({0, 0});
  EXPECT_EQ(RULES.damageAdjustment->adjust(kind, fixture.at(1), 9, Site::Normal).damage, 4);
  EXPECT_EQ(RULES.damageAdjustment->adjust(kind, fixture.at(1), 9, Site::Normal2).damage, 9);
}

// A draw equal to the chance counts: at 10, a 10 burns and an 11 does not. FAKE_OUT flinches
// without a draw but takes one when noEffect is set, and since only finish is told that, the draw
// must happen there. For ABSORB finish returns false and nothing is drawn.
TEST(OlderPair, OneDrawForWhatStaysBehind) {
  struct Case {
    int effect, chance;
    std::initializer_list<int> draws;
    bool noEffect;
    std::string_view status;
    bool flinched;
  };
  const Case CASES[] = {{Effect::BURN_HIT, 10, {10}, false, "BRN", false}, {Effect::BURN_HIT, 10, {11}, false, "", false},
                        {Effect::BURN_HIT, 100, {0}, true, "", false},     {Effect::HIT, 0, {0}, false, "", false},
                        {Effect::FAKE_OUT, 0, {}, false, "", true},        {Effect::FAKE_OUT, 0, {50}, true, "", false},
                        {Effect::ABSORB, 100, {}, false, "", false}};
  for (const Case& c : CASES) {
    BattleTextFixture fixture("garrith");
    MoveRow row = fixture.move(33);
    row.effect = c.effect;
    row.secondaryChance = c.chance;
    MoveUse use{.adapter = fixture.adapter, .st = *fixture.st, .user = &fixture.at(0), .target = &fixture.at(1), .move = row};
    fixture.draws.add(c.draws);
    const auto what = RULES.effectChance->prepare(use);
    // Finishing again has to give the same answer without another draw, since no case scripts more
    // than one.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(RULES.effectChance->finish(use, what.get(), c.noEffect), c.effect != Effect::ABSORB);
    EXPECT_TRUE(fixture.at(1).status == c.status && fixture.at(1).flinched == c.flinched) << c.effect;
    EXPECT_EQ(fixture.draws.left(), 0u) << c.effect;
  }
}

// "Rough skin" against a move that hits twice: in the older pair it acts after each hit, elsewhere once at the end.
TEST(OlderPair, EachHitEndsByItself) {
  struct Case {
    const char* edition;
    std::string_view told;
  };
  const Case CASES[] = {{"brakken", "AttackerUsedX HITXTIMES KVVTHURTSWITH"},
                        {"garrith", "AttackerUsedX KVVTHURTSWITH KVVTHURTSWITH HITXTIMES"}};
  for (const Case& c : CASES) {
    BattleTextFixture fixture(c.edition);
    fixture.with(1, ROUGH_SKIN);
    fixture.at(1).dez->maxHp = 900;
    fixture.at(1).dez->hp = 900;
    MoveRow row = fixture.move(33);
    row.effect = Effect::DOUBLE_HIT;
    row.accuracy = 100;
    row.flags |= MoveRow::CONTACT;
    fixture.moves.setOverride(33, row);
    // Needs no script, so the editions may draw differently often: 1 to 100 gives 1, which passes
    // a percentage check such as accuracy, and every other range gives its highest value.
    struct Low final : Random {
      int draw(int low, int high) override { return high == 100 && low == 1 ? 1 : high; }
      std::string state() const override { return {}; }
      bool restore(std::string_view) override { return false; }
    } chance;
    fixture.st->rng = &chance;
    resolveMove(fixture.at(0), &fixture.at(1), 33, 2, fixture.adapter);
    EXPECT_EQ(fixture.told(), c.told) << c.edition;
  }
}

// Level 20 against 50, a gap of 30, costs 5 friendship; against 49 it costs 1, and against an
// equal level nothing. The script decides who is compared: at 20 and 50, {0, 1, 1} and {1, 0, 0}
// cost 5, but {0, 1, 0} costs nothing. Announcing the same faint twice takes the loss once.
TEST(OlderPair, WithWhomAFaintIsCompared) {
  struct Case {
    int level, other;
    FaintScript script;
    int loss;
  };
  const Case CASES[] = {
      {20, 50, {0, 1, 1}, 5}, {20, 49, {0, 1, 1}, 1}, {20, 20, {0, 1, 1}, 0}, {20, 50, {0, 1, 0}, 0}, {20, 50, {1, 0, 0}, 5}};
  for (const Case& c : CASES) {
    BattleTextFixture fixture("garrith");
    Gen3Battler& who = fixture.at(0);
    who.dez->level = c.level;
    fixture.at(1).dez->level = c.other;
    who.dez->friendship = 70;
    who.dez->hp = 0;
    fixture.adapter.emitFaint(who, &c.script);
    fixture.adapter.emitFaint(who, &c.script);
    EXPECT_EQ(who.dez->friendship, 70 - c.loss);
  }
  // A battler that faints by weather is compared with itself, by "leech seed" with the battler that planted it.
  for (const auto& [phase, loss] : {std::pair("weather_continue", 0), std::pair("leech_seed", 5)}) {
    BattleTextFixture fixture("garrith");
    Gen3Battler& who = fixture.at(0);
    fixture.at(1).dez->level = 90;
    who.dez->friendship = 70;
    who.expSeeded = true;
    who.expSeedSource = &fixture.at(1);
    fixture.adapter.prepareFaintStep(&who, phase);
    fixture.adapter.applyHpLoss(who, 999);
    fixture.adapter.emitFaint(who);
    EXPECT_EQ(who.dez->friendship, 70 - loss) << phase;
    who.drop();
  }
  // One that faints by a delayed attack is compared with the attacker.
  BattleTextFixture fixture("garrith");
  base::ScriptedRandom draws{0, 1, 0};  // the speed tie, the hit, its damage
  fixture.st->rng = &draws;
  Creature& dez = *fixture.at(0).dez;
  fixture.at(1).dez->level = 90;
  dez.friendship = 70;
  dez.hp = 1;
  // With one turn left the attack lands in this pass. The token names only the attacker's side,
  // which is enough to find the battler of level 90.
  fixture.st->playerSide->tokens->append(table({{"id", "EXP_FUTURE_SIGHT"}, {"turns", 1}, {"damage", 50}, {"attackerSide", "enemy"}}));
  collectResiduals(fixture.adapter);
  EXPECT_EQ(dez.friendship, 65);
}

TEST(OlderPair, SpikesAndSeedsAreToldInTurn) {
  for (const auto& [reason, line] :
       {std::pair("roar", "TARGETFAINTED"), std::pair("switch", "ATTACKERFAINTED"), std::pair("replace", "")}) {
    BattleTextFixture fixture("garrith");
    RULES.sequencing->prepareSwitch(fixture.adapter, fixture.at(0), reason);
    fixture.at(0).dez->hp = 0;
    // *line is zero just for the empty text, so a replacement tells nothing. The second call
    // returns false for every reason, because the line is told once per switch.
    EXPECT_EQ(RULES.sequencing->spikesFaint(fixture.adapter, fixture.at(0)), *line != 0);
    EXPECT_FALSE(RULES.sequencing->spikesFaint(fixture.adapter, fixture.at(0)));
    EXPECT_EQ(fixture.told(), line);
  }
  BattleTextFixture fixture("garrith");
  fixture.adapter.faintRoles.target = 1;
  Gen3Battler *own = &fixture.at(0), *foe = &fixture.at(1);
  // Both calls are given own before foe: leech seed puts foe in front, curse keeps the order as it
  // came.
  EXPECT_EQ(RULES.sequencing->residualOrder(fixture.adapter, foe, "leech_seed", {own, foe}), (std::vector{foe, own}));
  EXPECT_EQ(RULES.sequencing->residualOrder(fixture.adapter, foe, "curse", {own, foe}), (std::vector{own, foe}));
}

TEST(OlderPair, TheDeafKeepWhatTheyHave) {
  constexpr int BELL = 215, SCENT = 312;
  struct Case {
    int move;
    std::string_view told, status;
  };
  for (const Case& c : {Case{BELL, "BELLCHIMED KVVTSXBLOCKSY", "PAR"}, Case{SCENT, "SOOTHINGAROMA", ""}}) {
    BattleTextFixture fixture("garrith");
    Gen3Battler& who = fixture.with(0, SOUNDPROOF);
    who.status = who.dez->status = "PAR";
    // Copied after the status is set, so the creature on the bench is paralysed too; without an
    // ability nothing keeps it from being cured.
    const Ref<Creature> bench = who.dez->copy();
    bench->ability.reset();
    bench->abilityNum = 0;
    fixture.st->playerParty->append(bench);
    MoveUse use = fixture.use(0, 0, 33);
    // Both cases use move 33, so the flag alone separates them: with it the deaf battler is passed
    // over, without it that battler is cured too.
    RULES.partyStatusHeal->healBell(use, c.move == BELL);
    EXPECT_EQ(fixture.told(), c.told);
    EXPECT_EQ(who.status, c.status);
    EXPECT_EQ(bench->status, "");
  }
}

TEST(OlderPair, WhatTelevisionTells) {
  BattleTextFixture fixture("garrith");
  const ResultsPolicy& policy = *fixture.words.profile.results;
  auto told = [&](const char* name) { return fixture.st->battleResults->get(name); };
  fixture.adapter.applyHpLoss(fixture.at(0), 0);
  EXPECT_EQ(told("playerDezWasDamaged"), false);
  fixture.adapter.applyHpLoss(fixture.at(0), 3);
  EXPECT_EQ(told("playerDezWasDamaged"), true);
  // At 255 the counter has reached its limit: another faint must neither raise it nor wrap it to
  // 0.
  fixture.st->battleResults->set("opponentFaintCounter", 255);
  fixture.at(1).ensureBattleMoves().species = 9;
  fixture.adapter.applyHpLoss(fixture.at(1), 999);
  fixture.adapter.emitFaint(fixture.at(1));
  EXPECT_TRUE(told("opponentFaintCounter") == 255 && told("lastOpponentSpecies") == 9) << "as whom he was seen to fall";

  fixture.at(0).dez->nickname = "ABCDEFGHIJ";
  EXPECT_TRUE(policy.captureFinishState(*fixture.st, "win"));
  // The state is captured once; another call returns false until reset opens it again.
  EXPECT_FALSE(policy.captureFinishState(*fixture.st, "win"));
  EXPECT_TRUE(told("playerDez1Species") == 7 && told("opponentSpecies") == 0 && told("playerDez1Name") == "ABCDEFGHIJ");
  // Positions count from 1: ten letters fill 1 to 10, and the closing 255 follows at 11.
  EXPECT_TRUE(told("playerDez1NameBytes")[10].whole() != 255 && told("playerDez1NameBytes")[11] == 255);
  policy.reset(fixture.st->battleResults);
  fixture.st->kinds->set("link", true);
  EXPECT_TRUE(policy.captureFinishState(*fixture.st, "win"));
  EXPECT_EQ(told("playerDez1Species"), 0) << "that is nobody's business";
}

TEST(OlderPair, WhoseCreaturesNeverShine) {
  BattleTextFixture fixture("garrith");
  const TrainerPartyPolicy& policy = *fixture.words.profile.trainerParty;
  const Value trainer = table({{"name", "AB"}, {"gender", 1}, {"party", base::list({table({{"species", 7}}), table({{"species", 7}})})}});
  const auto births = policy.personalities(trainer, fixture.kivvet);
  ASSERT_EQ(births.size(), 2u);
  // Both entries share trainer and species, so each adds the same amount S to a sum that runs on
  // through the party: 0x78 + S for the first, 0x78 + 2S for the second.
  EXPECT_TRUE((births[0] & 255) == 0x78 && births[1] - 0x78 == 2 * (births[0] - 0x78));
  for (int i = 0; i < 20; ++i) {
    // With the next numbers of the game's random source the creature would be shiny.
    GbaRandom ahead(fixture.game->rng.main.seed);
    const int id = ahead.next(), secret = ahead.next();
    // Shininess combines id, secret and the two halves of the personality by XOR, and a result
    // near 0 is shiny. With id 5 and secret 3 the personality is 6, and 5 ^ 3 ^ 6 is 0, so keeping
    // these two numbers would fail the check below.
    const auto row = table({{"personality", double(uint32_t(id ^ secret))}, {"heldItem", 5}});
    const Ref<base::Table> made = policy.prepareDez(*fixture.game, *row);
    EXPECT_FALSE(Kivvet::isShiny(uint32_t(id ^ secret), made->get("otId").whole(), made->get("otSecretId").whole()));
    EXPECT_EQ(made->get("item"), 5);
    EXPECT_FALSE(row->has("otId"));
  }
}
