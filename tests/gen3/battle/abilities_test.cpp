// Each ability at its moment: what happens, what is said, and which random numbers are drawn.
#include "gen3/battle/abilities.hpp"

#include "gen3/battle/rules.hpp"
#include "gen3/battle/spoken_ring.hpp"

using namespace gen3;
using tests::SpokenRing;

TEST(Abilities, WhoComesInBringsIt) {
  struct Case {
    int ability;
    std::function<void(SpokenRing&)> before;
    std::string_view told;
    std::function<bool(SpokenRing&)> after;
  };
  const Case CASES[] = {
      {DRIZZLE, {}, "KVVTMADEITRAIN", [](SpokenRing& r) { return r.st->weather == "RAIN" && !r.st->weatherTurns; }},
      {DROUGHT, [](SpokenRing& r) { r.adapter.setWeather("SUNNY", 0); }, "", {}},
      {DROUGHT, [](SpokenRing& r) { r.adapter.setWeather("SUN", 3); }, "KVVTSXINTENSIFIEDSUN",
       [](SpokenRing& r) { return !r.st->weatherTurns; }},
      {SAND_STREAM, {}, "KVVTSXWHIPPEDUPSANDSTORM", {}},
      {INTIMIDATE, {}, "KVVTCUTSATTACKWITH", [](SpokenRing& r) { return r.at(1).stages->attack == -1; }},
      {INTIMIDATE, [](SpokenRing& r) { r.with(1, HYPER_CUTTER); }, "PREVENTEDFROMWORKING",
       [](SpokenRing& r) { return !r.at(1).stages->attack; }},
      {INTIMIDATE, [](SpokenRing& r) { r.st->enemySide->expMistTurns = 1; }, "KVVTPROTECTEDBYMIST", {}},
      {INTIMIDATE, [](SpokenRing& r) { r.at(1).stages->attack = -6; }, "", {}},
      {INTIMIDATE, [](SpokenRing& r) { r.at(1).substituteHP = 1; }, "", {}},
      {INTIMIDATE, [](SpokenRing& r) { r.st->ghostBattle = true; }, "", {}},
      {TRACE, [](SpokenRing& r) { r.with(1, LEVITATE); }, "KVVTTRACED",
       [](SpokenRing& r) { return r.adapter.abilityOf(r.at(0)) == LEVITATE; }},
      {TRACE, {}, "", [](SpokenRing& r) { return bool(r.at(0).expTracePending); }},
  };
  for (const Case& c : CASES) {
    SpokenRing ring;
    ring.with(0, c.ability);
    if (c.before) c.before(ring);
    abilities::switchIn(ring.adapter, ring.at(0));
    for (int i = 0; i < 4; ++i)
      if (!abilities::runIntimidate(ring.adapter)) abilities::runTrace(ring.adapter);
    EXPECT_EQ(ring.told(), c.told) << c.ability;
    EXPECT_TRUE(!c.after || c.after(ring)) << c.ability;
  }
}

TEST(Abilities, WhoeverLooksLikeTheWeather) {
  SpokenRing ring;
  Gen3Battler& who = ring.with(0, FORECAST);
  who.species = 385, who.substituteHP = 9;
  ring.adapter.setWeather("SUN");
  EXPECT_TRUE(abilities::forecast(ring.adapter));
  EXPECT_EQ(ring.adapter.events[0].arg, 1 + 128);
  EXPECT_TRUE(who.is(Type::FIRE) && who.expWeatherFormForm == 1);
  EXPECT_FALSE(abilities::forecast(ring.adapter));
  ring.with(1, CLOUD_NINE);
  EXPECT_TRUE(abilities::switchIn(ring.adapter, ring.at(1))) << "it takes the sun's effect away";
  EXPECT_TRUE(who.is(Type::NORMAL) && who.expWeatherFormForm == 0);
}

TEST(Abilities, WhatTheyDoToAMove) {
  constexpr int BUMP = 33, GROWL = 45;
  struct Case {
    int ability, move, type;
    std::initializer_list<int> draws;
    std::function<void(SpokenRing&)> before;
    std::string_view told;
    std::function<bool(SpokenRing&)> after;
  };
  const auto hurt = [](SpokenRing& r) { r.at(1).dez->hp = 1; };
  const Case CASES[] = {
      {SOUNDPROOF, GROWL, Type::NORMAL, {}, {}, "AttackerUsedX KVVTSXBLOCKSY", {}},
      {VOLT_ABSORB, BUMP, Type::ELECTRIC, {}, {}, "AttackerUsedX KVVTSXMADEYUSELESS", {}},
      {WATER_ABSORB,
       BUMP,
       Type::WATER,
       {},
       hurt,
       "AttackerUsedX KVVTRESTOREDHPUSING",
       [](SpokenRing& r) { return r.at(1).dez->hp == 1 + r.at(1).dez->maxHp / 4; }},
      {FLASH_FIRE,
       GROWL,
       Type::FIRE,
       {},
       {},
       "AttackerUsedX KVVTRAISEDFIREPOWERWITH",
       [](SpokenRing& r) { return bool(r.at(1).expFlashFire); }},
      {FLASH_FIRE, BUMP, Type::FIRE, {}, [](SpokenRing& r) { r.at(1).expFlashFire = true; }, "AttackerUsedX KVVTSXMADEYINEFFECTIVE", {}},
      {FLASH_FIRE, BUMP, Type::FIRE, {}, [](SpokenRing& r) { r.at(1).status = "FRZ"; }, "", {}},
      {COLOR_CHANGE, BUMP, Type::DARK, {}, {}, "KVVTCHANGEDTYPEWITH", [](SpokenRing& r) { return r.at(1).is(Type::DARK); }},
      {ROUGH_SKIN,
       BUMP,
       Type::NORMAL,
       {},
       {},
       "KVVTHURTSWITH",
       [](SpokenRing& r) { return r.at(0).dez->hp == r.at(0).dez->maxHp - chipAmount(r.at(0).dez->maxHp); }},
      {EFFECT_SPORE,
       BUMP,
       Type::NORMAL,
       {0, 0, 3},
       {},
       "KVVTWASPARALYZEDBY",
       [](SpokenRing& r) { return r.at(0).status == "PAR" && r.adapter.syncEffect == "PAR"; }},
      {EFFECT_SPORE,
       BUMP,
       Type::NORMAL,
       {0, 1, 2},
       {},
       "KVVTMADESLEEP",
       [](SpokenRing& r) { return r.at(0).sleepTurns == 4 && r.adapter.syncEffect.empty(); }},
      {EFFECT_SPORE, BUMP, Type::NORMAL, {4}, {}, "", {}},
      {POISON_POINT, BUMP, Type::NORMAL, {0}, {}, "KVVTPOISONEDBY", {}},
      {POISON_POINT, BUMP, Type::NORMAL, {0}, [](SpokenRing& r) { r.at(0).type1 = Type::STEEL; }, "", {}},
      {STATIC, BUMP, Type::NORMAL, {0}, [](SpokenRing& r) { r.with(0, LIMBER); }, "", {}},
      {FLAME_BODY, BUMP, Type::NORMAL, {0}, {}, "KVVTBURNEDBY", {}},
      {FLAME_BODY, GROWL, Type::NORMAL, {}, {}, "", {}},
      {CUTE_CHARM,
       BUMP,
       Type::NORMAL,
       {0},
       {},
       "KVVTSXINFATUATEDY",
       [](SpokenRing& r) { return r.at(0).expInfatuatedWith.get() == &r.at(1); }},
      {CUTE_CHARM, BUMP, Type::NORMAL, {0}, [](SpokenRing& r) { r.with(0, OBLIVIOUS); }, "", {}},
  };
  for (const Case& c : CASES) {
    SpokenRing ring;
    ring.with(1, c.ability);
    ring.at(0).dez->gender = "M", ring.at(1).dez->gender = "F";
    if (c.before) c.before(ring);
    ring.draws.add(c.draws);
    MoveUse use = ring.use(0, 1, c.move);
    use.moveType = c.type, use.now.targetDamaged = true;
    if (!abilities::soundproofBlocks(use) && !abilities::absorb(use)) abilities::onDamage(use);
    EXPECT_EQ(ring.told(), c.told) << c.ability;
    EXPECT_TRUE(!c.after || c.after(ring)) << c.ability;
    EXPECT_EQ(ring.draws.left(), 0u) << c.ability;
  }
}

TEST(Abilities, AStatusPassesBack) {
  struct Case {
    std::string_view status;
    std::function<void(SpokenRing&)> before;
    std::string_view told, then;
  };
  const Case CASES[] = {{"TOX", {}, "KVVTPOISONEDBY", "PSN"},
                        {"BRN", [](SpokenRing& r) { r.with(0, WATER_VEIL); }, "KVVTSXPREVENTSYSZ", ""},
                        {"PSN", [](SpokenRing& r) { r.at(0).type1 = Type::POISON; }, "KVVTSXHADNOEFFECTONY", ""},
                        {"PAR", [](SpokenRing& r) { r.at(0).status = "BRN"; }, "", "BRN"}};
  for (const Case& c : CASES) {
    SpokenRing ring;
    ring.with(1, SYNCHRONIZE);
    if (c.before) c.before(ring);
    ring.adapter.syncEffect = c.status;
    MoveUse use = ring.use(0, 1, 33);
    EXPECT_TRUE(abilities::synchronize(use, ring.at(1), ring.at(0)));
    EXPECT_EQ(ring.adapter.syncEffect, c.status == "TOX" ? "PSN" : "") << "what has taken may pass on once more";
    EXPECT_EQ(ring.told(), c.told);
    EXPECT_EQ(ring.at(0).status, c.then);
  }
}

TEST(Abilities, WhatAilsNobodyForLong) {
  SpokenRing ring;
  Gen3Battler &own = ring.with(0, VITAL_SPIRIT), &foe = ring.with(1, OBLIVIOUS);
  own.status = "SLP", own.expNightmare = true, foe.expInfatuated = true, foe.expInfatuatedWith = &own;
  EXPECT_TRUE(abilities::immunityCure(ring.adapter));
  EXPECT_EQ(ring.told(), "KVVTSXCUREDYPROBLEM KVVTSXCUREDYPROBLEM");
  EXPECT_TRUE(own.status.empty() && !own.expNightmare && !foe.expInfatuated && !foe.expInfatuatedWith);
  EXPECT_FALSE(abilities::immunityCure(ring.adapter));

  struct Case {
    int ability;
    std::initializer_list<int> draws;
    std::string_view told;
  };
  const Case CASES[] = {{SHED_SKIN, {1}, ""},
                        {SHED_SKIN, {0}, "KVVTSXCUREDYPROBLEM"},
                        {SHED_SKIN, {}, ""},
                        {RAIN_DISH, {}, "KVVTSXRESTOREDHPALITTLE2"},
                        {SPEED_BOOST, {}, "KVVTRAISEDSPEED"},
                        {TRUANT, {}, ""}};
  own.status = "BRN", own.dez->hp = 3;
  ring.adapter.setWeather("RAIN");
  for (const Case& c : CASES) {
    ring.with(0, c.ability);
    ring.draws.add(c.draws);
    EXPECT_EQ(abilities::endTurn(ring.adapter, own), !c.told.empty());
    EXPECT_EQ(ring.told(), c.told);
    EXPECT_EQ(ring.draws.left(), 0u);
  }
  EXPECT_TRUE(abilities::truantLoafs(ring.adapter, own));
  own.isFirstTurn = 2;
  ring.with(0, SPEED_BOOST);
  EXPECT_FALSE(abilities::endTurn(ring.adapter, own)) << "he has only just come";
}

TEST(Abilities, WhoMayNotGo) {
  SpokenRing ring;
  ring.with(1, ARENA_TRAP);
  EXPECT_EQ(abilities::escapeBlocker(ring.adapter, ring.at(0))->ability, ARENA_TRAP);
  ring.at(0).type2 = Type::FLYING;
  EXPECT_FALSE(abilities::escapeBlocker(ring.adapter, ring.at(0)));
  ring.at(0).type2 = Type::STEEL;
  ring.plain(1);
  ring.enter(2, 7, 20, {33}), ring.enter(3, 7, 20, {33});
  ring.plain(3), ring.plain(2);
  ring.with(2, MAGNET_PULL);
  EXPECT_EQ(abilities::escapeBlocker(ring.adapter, ring.at(0))->who, &ring.at(2)) << "his own partner";
}
