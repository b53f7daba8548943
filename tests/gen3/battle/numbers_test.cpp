// The damage formula against numbers that were worked out by hand.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_stats.hpp"
#include "gen3/battle/damage.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/ring.hpp"
#include "gen3/battle/safari_rules.hpp"
#include "gen3/battle/secondary.hpp"

using namespace gen3;
using tests::Ring;

TEST(BattleNumbers, RowsOfTypesApplyInTheirOrder) {
  Ring ring("brakken");
  // The order shows in the rounding: 11 is halved to 5 and then doubled to 10. Doubling first
  // would give 22 and then 11.
  const TypeResult burnt = typeCalc(ring.env, Type::FIRE, Type::GRASS, Type::WATER, 11, false);
  EXPECT_EQ(burnt.damage, 10) << "11, 5, 10";
  // One doubling and one halving cancel each other, so neither flag stays set.
  EXPECT_FALSE(burnt.flags.super || burnt.flags.notVery);
  const TypeResult grounded = typeCalc(ring.env, Type::ELECTRIC, Type::GROUND, Type::FLYING, 80, false);
  // An immunity still leaves a damage of 1, so the flag or the product has to be asked, not the
  // damage.
  EXPECT_TRUE(grounded.damage == 1 && grounded.flags.immune && grounded.product == 0);
  EXPECT_TRUE(typeCalc(ring.env, Type::NORMAL, Type::GHOST, {}, 9, false).flags.immune);
  EXPECT_EQ(typeCalc(ring.env, Type::NORMAL, Type::GHOST, {}, 9, true).damage, 9) << "who is known can be hit";
  const std::pair<int, int> UNITS[] = {{Type::NORMAL, 40}, {Type::FIRE, 20}, {Type::GRASS, 80}};
  // 40 units stand for a plain hit, 20 for half and 80 for double.
  for (const auto& [type, units] : UNITS) EXPECT_EQ(aiTypeCalcUnits(ring.env, type, Type::WATER, {}, false), units);
  // With the last argument true the plain 40 becomes 60, yet a fourfold weakness in the next line
  // gives 160, which is 40 times 4 without that half more.
  EXPECT_EQ(aiTypeCalcUnits(ring.env, Type::NORMAL, Type::WATER, {}, true), 60);
  EXPECT_EQ(aiTypeCalcUnits(ring.env, Type::GRASS, Type::WATER, Type::GROUND, true), 160);
}

TEST(BattleNumbers, StagesAndPowers) {
  // Two thirds of 100, rounded down. Accuracy has steps of its own: one stage down leaves three
  // quarters, 75.
  EXPECT_EQ(applyStage(100, -1), 66);
  EXPECT_EQ(accuracyAt(100, -1), 75);
  SixStats best;
  for (int* stat : best.all()) *stat = 31;
  EXPECT_TRUE(Damage::hiddenPower(&best).power == 70 && Damage::hiddenPower(&best).type == Type::DARK);
  // Without stats the result is the lowest power and the first type, not a failure.
  EXPECT_TRUE(Damage::hiddenPower(nullptr).power == 30 && Damage::hiddenPower(nullptr).type == Type::FIGHTING);
  // The pair holds the power first and the magnitude second.
  EXPECT_EQ(Damage::magnitude(4), std::pair(10, 4));
  EXPECT_EQ(Damage::magnitude(95), std::pair(150, 10));
  EXPECT_EQ(Damage::flailPower(1, 100), 200);
  EXPECT_EQ(Damage::flailPower(100, 100), 20);
}

TEST(BattleNumbers, WhoeverIsBurnedHitsHalfAsHard) {
  Ring ring("brakken");
  Adapter adapter(*ring.st);
  Gen3Battler &own = ring.enter(0, 7, 50, {33}), &foe = ring.enter(1, 7, 50, {33});
  own.dez->attack = 100, foe.dez->defense = 100, own.ability = foe.ability = NO_ABILITY;
  // 100 * 40 * 22 / 100 / 50 is 17 when rounded down, and 2 is added: 19. The 22 is 2 * 50 / 5 + 2
  // at level 50.
  EXPECT_EQ(Damage::base(adapter, own, foe, {40, Type::NORMAL}, {}), 19);
  own.status = "BRN";
  // The 2 is added after the halving: 17 becomes 8, and 8 + 2 is 10.
  EXPECT_EQ(Damage::base(adapter, own, foe, {40, Type::NORMAL}, {}), 10);
  foe.stages->defense = 6;
  // Six stages make the defense 400, which would leave 4. The critical hit ignores them but not
  // the burn, so the 10 stays; doubling is not part of `base`.
  EXPECT_EQ(Damage::base(adapter, own, foe, {40, Type::NORMAL, true}, {}), 10) << "a critical hit passes what protects";
}

TEST(BattleNumbers, ASubstituteTakesNoMoreThanItHas) {
  for (const char* edition : {"brakken", "garrith"}) {
    Ring ring(edition);
    Adapter adapter(*ring.st);
    MoveUse use{.adapter = adapter, .st = *ring.st, .user = &ring.at(0), .target = &ring.at(1), .move = ring.move(33)};
    ring.at(1).substituteHP = 10;
    const int hp = Adapter::hp(&ring.at(1));
    EXPECT_EQ(dealDamage(use, 25), 10);
    EXPECT_EQ(Adapter::hp(&ring.at(1)), hp);
    // The 25 dealt is cut to 10 in the returned value, but firstDmg keeps the uncut number unless
    // the edition's rules have multiHitMoveEnd. The expectation asks the rules, so it holds for
    // either edition.
    EXPECT_EQ(use.now.firstDmg, BattleProfile::of(edition).rules->multiHitMoveEnd ? 10 : 25);
  }
}

TEST(BattleNumbers, Safari) {
  auto state = SafariRules::newState(45, 25);
  SafariRules rules{*state};
  EXPECT_EQ(state->get("catchFactor"), 3);
  EXPECT_EQ(rules.fleeRate(), 10);
  base::ScriptedRandom draws{0, 0};
  // Both throws start close to an end of the range. Half of 5 would be 2, but the factor stops at
  // 3; below, twice 12 would be 24, but it stops at 20.
  state->set("catchFactor", 5);
  rules.throwBait(draws);
  EXPECT_EQ(state->get("catchFactor"), 3);
  state->set("catchFactor", 12);
  rules.throwRock(draws);
  EXPECT_EQ(state->get("catchFactor"), 20);
}

TEST(BattleNumbers, WhatAMoveLeavesBehind) {
  Ring ring("brakken");
  Adapter adapter(*ring.st);
  Gen3Battler& foe = ring.at(1);
  // One plain type and no ability, so nothing about the target itself can refuse the burn.
  foe.ability = NO_ABILITY, foe.type1 = Type::NORMAL, foe.type2.reset();
  MoveUse use{.adapter = adapter, .st = *ring.st, .user = &ring.at(0), .target = &foe, .move = ring.move(33)};
  EXPECT_TRUE(leave(use, Leaves::Burn, {}));
  EXPECT_EQ(foe.dez->status, "BRN");
  EXPECT_FALSE(leave(use, Leaves::Poison, {})) << "one is enough";
  EXPECT_EQ(changeStat(adapter, foe, Stat::Attack, -2, {}), StageChange::Worked);
  EXPECT_EQ(adapter.events.back().id, "STRINGID_DEFENDERSSTATFELL");
  // The protection lies on the side of the one whose stat would fall, not on the user's.
  adapter.ownSide(foe).expMistTurns = 5;
  EXPECT_EQ(changeStat(adapter, foe, Stat::Attack, -1, {}), StageChange::Blocked);
  // Still the -2 from before: a blocked change leaves the stage as it was.
  EXPECT_EQ(foe.stages->attack, -2);
}
