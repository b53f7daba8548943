// Each ability at its moment: what happens, what is said, and which random numbers are drawn.
#include "gen3/battle/abilities.hpp"

#include "gen3/battle/battle_text_fixture.hpp"
#include "gen3/battle/rules.hpp"

using namespace gen3;
using tests::BattleTextFixture;

TEST(Abilities, WhoComesInBringsIt) {
  struct Case {
    int ability;
    std::function<void(BattleTextFixture&)> before;
    std::string_view told;
    std::function<bool(BattleTextFixture&)> after;
  };
  // Drought has nothing to say when the sun already shines with no turns to count, but a sun with
  // three turns left is announced and its count cleared. Intimidate stays silent where the foe's
  // attack is already at -6, behind a substitute and in a ghost battle; Hyper Cutter and mist are
  // told. Trace that finds nothing to copy keeps its pending flag.
  const Case CASES[] = {
      {DRIZZLE, {}, "KVVTMADEITRAIN", [](BattleTextFixture& r) { return r.st->weather == "RAIN" && !r.st->weatherTurns; }},
      {DROUGHT, [](BattleTextFixture& r) { r.adapter.setWeather("SUNNY", 0); }, "", {}},
      {DROUGHT, [](BattleTextFixture& r) { r.adapter.setWeather("SUN", 3); }, "KVVTSXINTENSIFIEDSUN",
       [](BattleTextFixture& r) { return !r.st->weatherTurns; }},
      {SAND_STREAM, {}, "KVVTSXWHIPPEDUPSANDSTORM", {}},
      {INTIMIDATE, {}, "KVVTCUTSATTACKWITH", [](BattleTextFixture& r) { return r.at(1).stages->attack == -1; }},
      {INTIMIDATE, [](BattleTextFixture& r) { r.with(1, HYPER_CUTTER); }, "PREVENTEDFROMWORKING",
       [](BattleTextFixture& r) { return !r.at(1).stages->attack; }},
      {INTIMIDATE, [](BattleTextFixture& r) { r.st->enemySide->expMistTurns = 1; }, "KVVTPROTECTEDBYMIST", {}},
      {INTIMIDATE, [](BattleTextFixture& r) { r.at(1).stages->attack = -6; }, "", {}},
      {INTIMIDATE, [](BattleTextFixture& r) { r.at(1).substituteHP = 1; }, "", {}},
      {INTIMIDATE, [](BattleTextFixture& r) { r.st->ghostBattle = true; }, "", {}},
      {TRACE, [](BattleTextFixture& r) { r.with(1, LEVITATE); }, "KVVTTRACED",
       [](BattleTextFixture& r) { return r.adapter.abilityOf(r.at(0)) == LEVITATE; }},
      {TRACE, {}, "", [](BattleTextFixture& r) { return bool(r.at(0).expTracePending); }},
  };
  for (const Case& c : CASES) {
    BattleTextFixture fixture;
    // The ability is given before the case's own preparation, which may still change either
    // battler.
    fixture.with(0, c.ability);
    if (c.before) c.before(fixture);
    abilities::switchIn(fixture.adapter, fixture.at(0));
    // switchIn alone does not finish Intimidate and Trace; they are run here, Trace only when no
    // Intimidate was due. Going round four times also shows that neither acts twice, since a
    // second message would spoil the comparison.
    for (int i = 0; i < 4; ++i)
      if (!abilities::runIntimidate(fixture.adapter)) abilities::runTrace(fixture.adapter);
    EXPECT_EQ(fixture.told(), c.told) << c.ability;
    // An empty std::function throws when called, so cases without a check are let through first.
    EXPECT_TRUE(!c.after || c.after(fixture)) << c.ability;
  }
}

TEST(Abilities, WhoeverLooksLikeTheWeather) {
  BattleTextFixture fixture;
  Gen3Battler& who = fixture.with(0, FORECAST);
  who.species = 385;
  who.substituteHP = 9;
  fixture.adapter.setWeather("SUN");
  EXPECT_TRUE(abilities::forecast(fixture.adapter));
  // The form travels in the same number as the 128: form 1 gives 129.
  EXPECT_EQ(fixture.adapter.events[0].arg, 1 + 128);
  EXPECT_TRUE(who.is(Type::FIRE) && who.expWeatherFormForm == 1);
  // The form already fits the weather, so a repeated call reports no change and is free of effect.
  EXPECT_FALSE(abilities::forecast(fixture.adapter));
  fixture.with(1, CLOUD_NINE);
  // The weather is not set again here. Cloud Nine's arrival alone must bring the form back from 1
  // to 0, and switchIn reports that change.
  EXPECT_TRUE(abilities::switchIn(fixture.adapter, fixture.at(1))) << "it takes the sun's effect away";
  EXPECT_TRUE(who.is(Type::NORMAL) && who.expWeatherFormForm == 0);
}

TEST(Abilities, WhatTheyDoToAMove) {
  constexpr int BUMP = 33, GROWL = 45;
  struct Case {
    int ability, move, type;
    std::initializer_list<int> draws;
    std::function<void(BattleTextFixture&)> before;
    std::string_view told;
    std::function<bool(BattleTextFixture&)> after;
  };
  // With 1 HP left there is room to heal. Water Absorb gives back a quarter of the maximum: of 40
  // HP that is 10, so he ends at 11.
  const auto hurt = [](BattleTextFixture& r) { r.at(1).dez->hp = 1; };
  // Where a contact ability has a chance, the draw comes before the attacker's immunity is looked
  // at: Steel, Limber and Oblivious prevent the effect, yet the 0 is used up. Effect Spore ends at
  // a first draw of 4; after a 0 it takes two more, where 0, 3 paralyses and 1, 2 brings sleep
  // with sleepTurns at 4. Only the paralysis is left in syncEffect, for Synchronize to pass back.
  const Case CASES[] = {
      {SOUNDPROOF, GROWL, Type::NORMAL, {}, {}, "AttackerUsedX KVVTSXBLOCKSY", {}},
      {VOLT_ABSORB, BUMP, Type::ELECTRIC, {}, {}, "AttackerUsedX KVVTSXMADEYUSELESS", {}},
      {WATER_ABSORB,
       BUMP,
       Type::WATER,
       {},
       hurt,
       "AttackerUsedX KVVTRESTOREDHPUSING",
       [](BattleTextFixture& r) { return r.at(1).dez->hp == 1 + r.at(1).dez->maxHp / 4; }},
      {FLASH_FIRE,
       GROWL,
       Type::FIRE,
       {},
       {},
       "AttackerUsedX KVVTRAISEDFIREPOWERWITH",
       [](BattleTextFixture& r) { return bool(r.at(1).expFlashFire); }},
      {FLASH_FIRE,
       BUMP,
       Type::FIRE,
       {},
       [](BattleTextFixture& r) { r.at(1).expFlashFire = true; },
       "AttackerUsedX KVVTSXMADEYINEFFECTIVE",
       {}},
      {FLASH_FIRE, BUMP, Type::FIRE, {}, [](BattleTextFixture& r) { r.at(1).status = "FRZ"; }, "", {}},
      {COLOR_CHANGE, BUMP, Type::DARK, {}, {}, "KVVTCHANGEDTYPEWITH", [](BattleTextFixture& r) { return r.at(1).is(Type::DARK); }},
      {ROUGH_SKIN,
       BUMP,
       Type::NORMAL,
       {},
       {},
       "KVVTHURTSWITH",
       [](BattleTextFixture& r) { return r.at(0).dez->hp == r.at(0).dez->maxHp - chipAmount(r.at(0).dez->maxHp); }},
      {EFFECT_SPORE,
       BUMP,
       Type::NORMAL,
       {0, 0, 3},
       {},
       "KVVTWASPARALYZEDBY",
       [](BattleTextFixture& r) { return r.at(0).status == "PAR" && r.adapter.syncEffect == "PAR"; }},
      {EFFECT_SPORE,
       BUMP,
       Type::NORMAL,
       {0, 1, 2},
       {},
       "KVVTMADESLEEP",
       [](BattleTextFixture& r) { return r.at(0).sleepTurns == 4 && r.adapter.syncEffect.empty(); }},
      {EFFECT_SPORE, BUMP, Type::NORMAL, {4}, {}, "", {}},
      {POISON_POINT, BUMP, Type::NORMAL, {0}, {}, "KVVTPOISONEDBY", {}},
      {POISON_POINT, BUMP, Type::NORMAL, {0}, [](BattleTextFixture& r) { r.at(0).type1 = Type::STEEL; }, "", {}},
      {STATIC, BUMP, Type::NORMAL, {0}, [](BattleTextFixture& r) { r.with(0, LIMBER); }, "", {}},
      {FLAME_BODY, BUMP, Type::NORMAL, {0}, {}, "KVVTBURNEDBY", {}},
      {FLAME_BODY, GROWL, Type::NORMAL, {}, {}, "", {}},
      {CUTE_CHARM,
       BUMP,
       Type::NORMAL,
       {0},
       {},
       "KVVTSXINFATUATEDY",
       [](BattleTextFixture& r) { return r.at(0).expInfatuatedWith.get() == &r.at(1); }},
      {CUTE_CHARM, BUMP, Type::NORMAL, {0}, [](BattleTextFixture& r) { r.with(0, OBLIVIOUS); }, "", {}},
  };
  for (const Case& c : CASES) {
    BattleTextFixture fixture;
    fixture.with(1, c.ability);
    // Cute Charm needs two different genders, so they are fixed here for the whole table.
    fixture.at(0).dez->gender = "M";
    fixture.at(1).dez->gender = "F";
    if (c.before) c.before(fixture);
    fixture.draws.add(c.draws);
    MoveUse use = fixture.use(0, 1, c.move);
    // The case's type replaces the move's own, which lets the one move BUMP serve as Electric,
    // Water, Fire or Dark.
    use.moveType = c.type;
    // No damage step runs in this test, so the hit must be marked by hand before onDamage is
    // asked.
    use.now.targetDamaged = true;
    // The first function that handles the move ends the chain: a move blocked or absorbed never
    // reaches the abilities that answer a hit.
    if (!abilities::soundproofBlocks(use) && !abilities::absorb(use)) abilities::onDamage(use);
    EXPECT_EQ(fixture.told(), c.told) << c.ability;
    EXPECT_TRUE(!c.after || c.after(fixture)) << c.ability;
    // A draw left over means that fewer numbers were taken than the case lists, even if the
    // message was right.
    EXPECT_EQ(fixture.draws.left(), 0u) << c.ability;
  }
}

TEST(Abilities, AStatusPassesBack) {
  struct Case {
    std::string_view status;
    std::function<void(BattleTextFixture&)> before;
    std::string_view told, then;
  };
  // Bad poison passes back as the ordinary kind. Water Veil and a Poison type each refuse with a
  // message of their own, while an attacker who already has a burn keeps it without a word.
  const Case CASES[] = {{"TOX", {}, "KVVTPOISONEDBY", "PSN"},
                        {"BRN", [](BattleTextFixture& r) { r.with(0, WATER_VEIL); }, "KVVTSXPREVENTSYSZ", ""},
                        {"PSN", [](BattleTextFixture& r) { r.at(0).type1 = Type::POISON; }, "KVVTSXHADNOEFFECTONY", ""},
                        {"PAR", [](BattleTextFixture& r) { r.at(0).status = "BRN"; }, "", "BRN"}};
  for (const Case& c : CASES) {
    BattleTextFixture fixture;
    fixture.with(1, SYNCHRONIZE);
    if (c.before) c.before(fixture);
    // synchronize works from the adapter's syncEffect; the holder's own status is never set in
    // this test.
    fixture.adapter.syncEffect = c.status;
    MoveUse use = fixture.use(0, 1, 33);
    // True comes back even when the status does not take, so the result says nothing about
    // success. That has to be read from the attacker's status.
    EXPECT_TRUE(abilities::synchronize(use, fixture.at(1), fixture.at(0)));
    EXPECT_EQ(fixture.adapter.syncEffect, c.status == "TOX" ? "PSN" : "") << "what has taken may pass on once more";
    EXPECT_EQ(fixture.told(), c.told);
    EXPECT_EQ(fixture.at(0).status, c.then);
  }
}

TEST(Abilities, WhatAilsNobodyForLong) {
  BattleTextFixture fixture;
  Gen3Battler &own = fixture.with(0, VITAL_SPIRIT), &foe = fixture.with(1, OBLIVIOUS);
  own.status = "SLP";
  own.expNightmare = true;
  foe.expInfatuated = true;
  foe.expInfatuatedWith = &own;
  // One call cures both sides, hence the same message twice. Each ailment has a companion that
  // must go with it: the nightmare with the sleep, the pointer with the infatuation flag.
  EXPECT_TRUE(abilities::immunityCure(fixture.adapter));
  EXPECT_EQ(fixture.told(), "KVVTSXCUREDYPROBLEM KVVTSXCUREDYPROBLEM");
  EXPECT_TRUE(own.status.empty() && !own.expNightmare && !foe.expInfatuated && !foe.expInfatuatedWith);
  EXPECT_FALSE(abilities::immunityCure(fixture.adapter));

  struct Case {
    int ability;
    std::initializer_list<int> draws;
    std::string_view told;
  };
  // The order matters, for the cases share one battler. Shed Skin fails on a 1 and cures the burn
  // on a 0; the third case then finds no status and must not draw. Rain Dish needs the HP lowered
  // to 3 and the rain set below.
  const Case CASES[] = {{SHED_SKIN, {1}, ""},
                        {SHED_SKIN, {0}, "KVVTSXCUREDYPROBLEM"},
                        {SHED_SKIN, {}, ""},
                        {RAIN_DISH, {}, "KVVTSXRESTOREDHPALITTLE2"},
                        {SPEED_BOOST, {}, "KVVTRAISEDSPEED"},
                        {TRUANT, {}, ""}};
  own.status = "BRN";
  own.dez->hp = 3;
  fixture.adapter.setWeather("RAIN");
  for (const Case& c : CASES) {
    fixture.with(0, c.ability);
    fixture.draws.add(c.draws);
    // The result and the message must agree: true exactly when something was told.
    EXPECT_EQ(abilities::endTurn(fixture.adapter, own), !c.told.empty());
    EXPECT_EQ(fixture.told(), c.told);
    EXPECT_EQ(fixture.draws.left(), 0u);
  }
  // This rests on Truant being the last case above: its endTurn said nothing and returned false,
  // but it did ready the loafing seen here.
  EXPECT_TRUE(abilities::truantLoafs(fixture.adapter, own));
  own.isFirstTurn = 2;
  fixture.with(0, SPEED_BOOST);
  EXPECT_FALSE(abilities::endTurn(fixture.adapter, own)) << "he has only just come";
}

TEST(Abilities, WhoMayNotGo) {
  BattleTextFixture fixture;
  fixture.with(1, ARENA_TRAP);
  EXPECT_EQ(abilities::escapeBlocker(fixture.adapter, fixture.at(0))->ability, ARENA_TRAP);
  fixture.at(0).type2 = Type::FLYING;
  EXPECT_FALSE(abilities::escapeBlocker(fixture.adapter, fixture.at(0)));
  // Steel is what Magnet Pull holds, so this both ends the freedom of Flying and prepares the last
  // check.
  fixture.at(0).type2 = Type::STEEL;
  fixture.plain(1);
  fixture.enter(2, 7, 20, {33});
  fixture.enter(3, 7, 20, {33});
  // Both newcomers lose whatever ability they came with, so that only the Magnet Pull given next
  // can block.
  fixture.plain(3);
  fixture.plain(2);
  fixture.with(2, MAGNET_PULL);
  EXPECT_EQ(abilities::escapeBlocker(fixture.adapter, fixture.at(0))->who, &fixture.at(2)) << "his own partner";
}
