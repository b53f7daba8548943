// The damage formula against numbers that were worked out by hand.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/battle_stats.hpp"
#include "gen3/battle/damage.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/safari_rules.hpp"
#include "gen3/battle/secondary.hpp"

using namespace gen3;
using tests::BattleFixture;

TEST(BattleFormulas, RowsOfTypesApplyInTheirOrder) {
  BattleFixture fixture("brakken");
  const TypeResult burnt = typeCalc(fixture.env, Type::FIRE, Type::GRASS, Type::WATER, 11, false);
  // Water's row comes before grass's: 11 * 5 / 10 is cut to 5, then doubled to 10. The other way
  // round it would be 22, then 11, so the order of the rows can be seen in the result.
  EXPECT_EQ(burnt.damage, 10) << "11, 5, 10";
  // One doubling and one halving cancel each other, so neither flag may stay set.
  EXPECT_FALSE(burnt.flags.super || burnt.flags.notVery);
  const TypeResult grounded = typeCalc(fixture.env, Type::ELECTRIC, Type::GROUND, Type::FLYING, 80, false);
  // Damage never falls below 1 here, even where nothing gets through. Whoever wants to know about
  // immunity must look at the flag or the product, not at the damage.
  EXPECT_TRUE(grounded.damage == 1 && grounded.flags.immune && grounded.product == 0);
  EXPECT_TRUE(typeCalc(fixture.env, Type::NORMAL, Type::GHOST, {}, 9, false).flags.immune);
  EXPECT_EQ(typeCalc(fixture.env, Type::NORMAL, Type::GHOST, {}, 9, true).damage, 9) << "who is known can be hit";
  const std::pair<int, int> UNITS[] = {{Type::NORMAL, 40}, {Type::FIRE, 20}, {Type::GRASS, 80}};
  // 40 units stand for a plain hit, 20 for half and 80 for double.
  for (const auto& [type, units] : UNITS) EXPECT_EQ(aiTypeCalcUnits(fixture.env, type, Type::WATER, {}, false), units);
  // The last argument adds half again: 40 becomes 60. Below, 40 doubled twice is 160, and there
  // the extra half does not show.
  EXPECT_EQ(aiTypeCalcUnits(fixture.env, Type::NORMAL, Type::WATER, {}, true), 60);
  EXPECT_EQ(aiTypeCalcUnits(fixture.env, Type::GRASS, Type::WATER, Type::GROUND, true), 160);
}

TEST(BattleFormulas, StagesAndPowers) {
  // Two thirds of 100, cut down. Accuracy has steps of its own: one stage down leaves three
  // quarters.
  EXPECT_EQ(applyStage(100, -1), 66);
  EXPECT_EQ(accuracyAt(100, -1), 75);
  SixStats best;
  for (int* stat : best.all()) *stat = 31;
  // With 31 everywhere all six bits are set, which makes 63: 63 * 40 / 63 + 30 is 70. Without any
  // values the result is the lowest power, 30.
  EXPECT_TRUE(Damage::hiddenPower(&best).power == 70 && Damage::hiddenPower(&best).type == Type::DARK);
  EXPECT_TRUE(Damage::hiddenPower(nullptr).power == 30 && Damage::hiddenPower(nullptr).type == Type::FIGHTING);
  // The pair is the power, then the magnitude.
  EXPECT_EQ(Damage::magnitude(4), std::pair(10, 4));
  EXPECT_EQ(Damage::magnitude(95), std::pair(150, 10));
  EXPECT_EQ(Damage::flailPower(1, 100), 200);
  EXPECT_EQ(Damage::flailPower(100, 100), 20);
}

TEST(BattleFormulas, WhoeverIsBurnedHitsHalfAsHard) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  Gen3Battler &own = fixture.enter(0, 7, 50, {33}), &foe = fixture.enter(1, 7, 50, {33});
  own.dez->attack = 100;
  foe.dez->defense = 100;
  own.ability = foe.ability = NO_ABILITY;
  // 2 * 50 / 5 + 2 is 22; 22 * 40 * 100 / 100 / 50 is cut to 17, and 2 are added. The burn halves
  // the 17 to 8 before the 2 are added, so 10 follows and not 9.
  EXPECT_EQ(Damage::base(adapter, own, foe, {40, Type::NORMAL}, {}), 19);
  own.status = "BRN";
  EXPECT_EQ(Damage::base(adapter, own, foe, {40, Type::NORMAL}, {}), 10);
  foe.stages->defense = 6;
  EXPECT_EQ(Damage::base(adapter, own, foe, {40, Type::NORMAL, true}, {}), 10) << "a critical hit passes what protects";
}

TEST(BattleFormulas, ASubstituteTakesNoMoreThanItHas) {
  for (const char* edition : {"brakken", "garrith"}) {
    BattleFixture fixture(edition);
    Adapter adapter(*fixture.st);
    MoveUse use{.adapter = adapter, .st = *fixture.st, .user = &fixture.at(0), .target = &fixture.at(1), .move = fixture.move(33)};
    fixture.at(1).substituteHP = 10;
    const int hp = Adapter::hp(&fixture.at(1));
    // 25 points meet a substitute with 10: 10 are dealt and the battler behind it loses nothing.
    // Which of the two numbers is remembered as the first damage depends on the edition's rule.
    EXPECT_EQ(dealDamage(use, 25), 10);
    EXPECT_EQ(Adapter::hp(&fixture.at(1)), hp);
    EXPECT_EQ(use.now.firstDmg, BattleProfile::of(edition).rules->multiHitMoveEnd ? 10 : 25);
  }
}

TEST(BattleFormulas, Safari) {
  auto state = SafariRules::newState(45, 25);
  SafariRules rules{*state};
  EXPECT_EQ(state->get("catchFactor"), 3);
  EXPECT_EQ(rules.fleeRate(), 10);
  base::ScriptedRandom draws{0, 0};
  // Half of 5 would be 2, but the factor stops at 3; 12 doubled would be 24, but it stops at 20.
  state->set("catchFactor", 5);
  rules.throwBait(draws);
  EXPECT_EQ(state->get("catchFactor"), 3);
  state->set("catchFactor", 12);
  rules.throwRock(draws);
  EXPECT_EQ(state->get("catchFactor"), 20);
}

TEST(BattleFormulas, WhatAMoveLeavesBehind) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  Gen3Battler& foe = fixture.at(1);
  foe.ability = NO_ABILITY;
  foe.type1 = Type::NORMAL;
  foe.type2.reset();
  MoveUse use{.adapter = adapter, .st = *fixture.st, .user = &fixture.at(0), .target = &foe, .move = fixture.move(33)};
  EXPECT_TRUE(applySideEffect(use, MoveSideEffect::Burn, {}));
  EXPECT_EQ(foe.dez->status, "BRN");
  EXPECT_FALSE(applySideEffect(use, MoveSideEffect::Poison, {})) << "one is enough";
  EXPECT_EQ(changeStat(adapter, foe, Stat::Attack, -2, {}), StageChange::Worked);
  EXPECT_EQ(adapter.events.back().id, "STRINGID_DEFENDERSSTATFELL");
  // The mist belongs to the side, not to the battler. The drop is blocked and the stage stays
  // where the first one left it.
  adapter.ownSide(foe).expMistTurns = 5;
  EXPECT_EQ(changeStat(adapter, foe, Stat::Attack, -1, {}), StageChange::Blocked);
  EXPECT_EQ(foe.stages->attack, -2);
}
