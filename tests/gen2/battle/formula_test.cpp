// The formulas of a battle against numbers computed by hand: damage, speed, accuracy, confusion, experience.
#include <gtest/gtest.h>

#include "core/ids/gen2_items.hpp"
#include "gen2/battle/small_rules.hpp"

namespace gen2 {
namespace {

// The two attack values are equal, and so are the two defences, so the move type decides only
// which stages and boosts count. Types stay unset until a test assigns them, so there is no
// same-type bonus or matchup by default.
struct Formula {
  DamageRequest r;
  Value own = list({"FIRE"}), others = list({"WATER"});
  Formula(int level, int power, int attack, int defense) {
    r.level = level;
    r.power = power;
    r.moveType = "FIRE";  // a special type
    for (const Ref<DamageSide>& side : {r.attacker, r.defender}) {
      side->stages = make<Stages>();
      side->badgeStatBoosts = make<StatBoosts>();
    }
    r.attacker->attack = r.attacker->specialAttack = attack;
    r.defender->defense = r.defender->specialDefense = defense;
    // Multipliers are in tenths: 5 halves the damage and 20 doubles it.
    r.matchups = list({table({{"attacker", "FIRE"}, {"defender", "WATER"}, {"multiplier", 5}}),
                       table({{"attacker", "FIRE"}, {"defender", "GRASS"}, {"multiplier", 20}})});
    // Damage is scaled by variation / 255, so 255 leaves it whole.
    r.variation = 255;
  }
  int damage(std::string_view edition = "ostrel") { return Damage::calc(r, *core::GameVersion::find(edition)).amount; }
};

}  // namespace

TEST(Damage, GoesStepByStepAsOnTheHandheld) {
  // Stage +1 makes 91 into 136, and 16 * 65 * 136 / 83 / 50 is 34. The item makes it 37, the
  // constant 2 gives 39, weather 58, the badge 65, the shared type 97 and the matchup 48. Each
  // step rounds down, so their order matters. Variation 217 then leaves 40.
  Formula a(37, 65, 91, 83);
  a.r.attacker->stages->specialAttack = 1;
  a.r.itemBoostPercent = 10;
  a.r.weatherPercent = 15;
  a.r.badgeTypeBoost = true;
  a.r.attacker->types = a.own;
  a.r.defender->types = a.others;
  EXPECT_EQ(a.damage(), 48);
  a.r.variation = 217;
  EXPECT_EQ(a.damage(), 40);

  // Attack goes 150, 99 by stage, 111 by badge, 55 by penalty. The screen makes the defence 260,
  // so both are quartered to 13 and 65: 22 * 80 * 13 / 65 / 50 + 2 = 9. The critical hit drops the
  // badge boost as well: 22 * 80 * 150 / 130 / 50 is 40, doubled plus 2 is 82.
  Formula b(50, 80, 150, 130);
  b.r.moveType = "NORMAL";
  b.r.attacker->stages->attack = -1;
  b.r.attacker->badgeStatBoosts->attack = true;
  b.r.attacker->attackPenalty = {1, 2};
  b.r.screen = true;
  EXPECT_EQ(b.damage(), 9);
  b.r.critical = true;  // ignores the lowered stage, the burn and the screen
  EXPECT_EQ(b.damage(), 82);

  // Quartering gives 25 and 270. On ostrel 270 wraps to 14, which raises the damage; nevrin
  // quarters again to 6 and 67.
  Formula c(60, 100, 100, 540);
  c.r.attacker->types = c.own;
  c.r.screen = true;
  EXPECT_EQ(c.damage(), 141);  // 1080 does not fit a byte
  EXPECT_EQ(c.damage("nevrin"), 9);

  Formula d(30, 95, 140, 100);
  d.r.attacker->types = d.own;
  d.r.attackDoubled = d.r.critical = true;
  EXPECT_EQ(d.damage(), 225);

  // The multiplier acts after the constant 2 and before the same-type bonus: (3 + 2) * 3 = 15,
  // then 22.
  Formula kick(30, 10, 60, 50);
  kick.r.attacker->types = kick.own;
  kick.r.damageMultiplier = 3;
  EXPECT_EQ(kick.damage(), 22);
  Formula rage(30, 20, 60, 50);
  rage.r.attacker->types = rage.own;
  rage.r.rageMultiplier = 4;
  rage.r.variation = 217;
  EXPECT_EQ(rage.damage(), 40);
}

TEST(Damage, BoundsAndBytes) {
  EXPECT_EQ(Damage::applyStage(150, -1), 99);
  EXPECT_EQ(Damage::applyStage(3, -6), 1);
  // 1100 / 4 is 275, which wraps to 19. With the flag set, both numbers are quartered once more,
  // to 68 and 6.
  EXPECT_EQ(Damage::truncateStats(1100, 100, false), (Damage::Pair{19, 25}));
  EXPECT_EQ(Damage::truncateStats(1100, 100, true), (Damage::Pair{68, 6}));
  EXPECT_EQ(Damage::truncateStats(300, 1030, false), (Damage::Pair{75, 1}));
  EXPECT_EQ(Damage::truncateStats(300, 1030, true), (Damage::Pair{18, 64}));

  // Doubled to 1024 and quartered to 256, the attack wraps to 0, so only the constant 2 is left.
  Formula wrapped(50, 80, 512, 100);  // an attack of 0 still hurts
  wrapped.r.attackDoubled = true;
  EXPECT_EQ(wrapped.damage(), 2);
  Formula weak(5, 10, 5, 200);
  weak.r.defender->types = list({"WATER"});
  weak.r.random = nullptr;
  EXPECT_EQ(weak.damage(), 1);
  // The product is capped at 997 before the constant 2 is added.
  Formula strong(100, 150, 999, 5);
  strong.r.critical = true;
  EXPECT_EQ(strong.damage(), 999);
  // The values stand on both sides of 231, 487 and 743, borders that lie 256 apart.
  for (int v : {1, 230, 487, 742}) EXPECT_FALSE(badgeBoostsSpDef(v)) << v;
  for (int v : {231, 486, 743, 999}) EXPECT_TRUE(badgeBoostsSpDef(v)) << v;
}

TEST(BattleSums, HiddenPowerLiesInTheBlood) {
  struct Row {
    int attack, defense, speed, special, power;
    const char* type;
  };
  // For the last row, the low two bits of 12 and 10 give type 0 * 4 + 2. The top bits of the four
  // values give 8 + 4 = 12, and (12 * 5 + 7 % 4) / 2 + 31 = 62.
  for (const Row& row : {Row{15, 15, 15, 15, 70, "DARK"}, {0, 0, 0, 0, 31, "FIGHTING"}, {12, 10, 3, 7, 62, "POISON"}}) {
    Dez dez;
    dez.dvs = make<Dvs>();
    std::tie(dez.dvs->attack, dez.dvs->defense, dez.dvs->speed, dez.dvs->special) =
        std::tuple(row.attack, row.defense, row.speed, row.special);
    EXPECT_EQ(hiddenPower(dez)->power, row.power);
    EXPECT_EQ(hiddenPower(dez)->type, row.type);
  }
}

TEST(BattleSums, PresentReadsTheWrongNumbers) {
  SmallRules f;
  auto b = f.battle({f.creature("DEZ_025", 50)}, {f.creature("MOSS", 50)});
  b->player->volatiles = make<Volatile>();
  b->enemy->volatiles = make<Volatile>();
  b->player->volatiles->types = list({"NORMAL", "FIRE"});  // type index 20
  b->enemy->volatiles->types = list({"NORMAL", "GRASS"});  // type index 22
  Value def = table({{"id", "PRESENT"}, {"effect", "EFFECT_PRESENT"}, {"type", "GHOST"}, {"power", 40}});
  // Each call queues its own two draws, because a hit uses them up.
  auto damage = [&] {
    f.chance.add({255, 38});  // no critical hit, the highest variation
    return hitOnce(*b, *b->player, *b->enemy, def, {.calculateOnly = true}).amount;
  };
  // The defender's type index 22 serves as the level and the attacker's 20 as the defence, with an
  // attack of 10: 10 * 40 * 10 / 20 / 50 + 2 = 6.
  EXPECT_EQ(damage(), 6);
  b->player->volatiles->types = list({"GHOST", "FIRE"});
  b->moveRuleLastDamage = 37;
  EXPECT_EQ(damage(), 9);
  // A type without an index would mean dividing by 0. The expected 82 is the same sum with a
  // divisor of 1.
  b->player->volatiles->types = list({"OF_A_MOD"});
  EXPECT_EQ(damage(), 82);
}

TEST(BattleSums, SpeedAccuracyConfusionAndFlight) {
  SmallRules f;
  auto b = f.battle({f.creature("GULL", 40)}, {f.creature("GULL", 40)}, true);
  Dez &own = *b->player, &other = *b->enemy;
  f.game->save->get("player").table()->set("badges", table({{"R2_BADGE_3", true}}));

  // Stage +1 gives 199, and the badge adds an eighth, 24, for 223. Paralysis then leaves a
  // quarter, 55.
  own.stats->speed = 133;
  b->stages->player->speed = 1;
  EXPECT_EQ(effectiveSpeed(*b, own), 223);
  own.status = "paralyze";
  EXPECT_EQ(effectiveSpeed(*b, own), 55);

  // 178 * 60 / 100 is 106, * 75 / 100 is 79, and the item takes off 20. A roll must be below 59 to
  // hit.
  b->stages->player->accuracy = -2;
  b->stages->enemy->evasion = 1;
  other.item = "BRIGHTPOWDER";
  Value def = table({{"accuracyRaw", 178}});
  for (int roll : {58, 59}) {
    f.chance.add({roll});
    EXPECT_EQ(accuracyRoll(*b, def, own, other), roll == 58);
  }

  own.stats->attack = 110;
  own.stats->defense = 95;
  own.status.reset();
  EXPECT_EQ(confusionSelfHit(*b, own, "TACKLE"), 18);
  own.status = "burn";
  EXPECT_EQ(confusionSelfHit(*b, own, "TACKLE"), 10);

  own.status.reset();
  b->stages->player->speed = 0;
  // Without the badges the speed stays 61: 61 * 32 / (150 / 4) is 52, and two times 30 make 112,
  // which the roll must stay below.
  f.game->save->get("player").table()->set("badges", table());
  own.stats->speed = 61;
  other.stats->speed = 150;
  for (int roll : {112, 111}) {
    // Reset for both rolls, so that they face the same odds.
    b->runAttempts = 1;
    f.chance.add({roll});
    EXPECT_EQ(tryRun(*b), roll == 111);
  }
  EXPECT_EQ(b->outcome, "run");
}

TEST(BattleSums, ExperienceIsShared) {
  struct Row {
    bool holder, egg;
    std::vector<int> gains;
    int speed;  // stat experience of the first fighter
  };
  // A holder takes half of the 1140, and the two fighters share the other half. Egg and trade each
  // add half, rounded down: 285, 427, 640.
  for (const Row& row : {Row{true, false, {285, 285, 570}, 16}, {true, true, {640, 285, 570}, 16}, {false, false, {570, 570}, 32}}) {
    SmallRules f;
    auto b = f.battle({f.creature("GULL", 50), f.creature("GULL", 50), f.creature("GULL", 50)}, {f.creature("EMBER", 37)});
    // The second creature counts as a fighter too; the third can gain only through its item.
    b->participants->set(2, true);
    if (row.holder) Dez::at(*b->party, 3)->item = items::EXP_SHARE;
    if (row.egg) {
      b->player->item = items::LUCKY_EGG;
      b->player->traded = true;
    }
    awardExperience(*b, *b->enemy);
    std::vector<int> gains;
    for (const auto& event : takeEvents(*b))
      if (event->kind == "experience") gains.push_back(*event->amount);
    EXPECT_EQ(gains, row.gains);
    EXPECT_EQ(b->player->statExp->speed, row.speed);
  }
}

}  // namespace gen2
