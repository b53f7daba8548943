// Moves without power, each from its announcement to its end: animations, messages, and what has changed.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/battle/types.hpp"

using namespace gen3;
using base::Results;
using base::table;
using base::Value;
using tests::BattleFixture;
using tests::BUMP;

namespace {

// One battle between a user at position 0 and a foe at position 1 in a borrowed fixture: making it
// replaces the fixture's state, use() plays a move into it, and the end drops it. Only one may
// live at a time on a fixture, since the next would put another state under this one's references.
struct Fight {  // all of them use the same ring, since making one takes the longest
  explicit Fight(BattleFixture& given) : fixture(cleared(given)) {
    st.rng = &draws;
    user.expTurnOrder = 1;
    // Gives the moves that look back at the foe's last move, such as ENCORE, SPITE, MIMIC and
    // SKETCH, something to work with.
    foe.lastMoveId = foe.expLastPrinted = BUMP;
  }
  // Static because it runs in the initialiser of the first member, before the others exist. The
  // state is new, but overrides made in the fixture's move table stay.
  static BattleFixture& cleared(BattleFixture& fixture) {
    fixture.st = base::make<Gen3BattleState>();
    fixture.st->env = &fixture.env;
    fixture.st->session = fixture.game->session;
    for (int position : {0, 1}) {
      Gen3Battler& who = fixture.enter(position, 7, 20, {47, BUMP});
      who.ability = NO_ABILITY;
      who.type1 = Type::NORMAL;
      who.type2.reset();
      who.dez->maxHp = who.dez->hp.emplace(100);
    }
    return fixture;
  }
  ~Fight() { st.drop(); }

  // Everything after "… used …", in its order.
  std::string use(int effect, std::initializer_list<int> drawn = {}, int move = 0) {
    draws.add(drawn);
    // Slot 1 takes the move under test and slot 2 keeps BUMP. A move of 0 means whichever one has
    // the effect.
    user.moves()->set(1, move ? move : fixture.moveWith(effect));
    std::string all;
    for (const BattleEvent& event : resolveMove(user, &foe, user.move(1), 1, adapter).events) {
      // Messages go by their id, the move's animation is always "move", and anything else goes by
      // its name; an event without a name is left out and does not show in the result.
      std::string word = event.kind == BattleEvent::Kind::Msg ? event.id : event.kind == BattleEvent::Kind::Move ? "move" : event.name;
      if (word.starts_with("STRINGID_")) word.erase(0, 9);
      if (!word.empty() && word != "USEDMOVE") all += (all.empty() ? "" : " ") + word;
    }
    EXPECT_EQ(draws.left(), 0u) << all;
    return all;
  }

  // The order of these members matters: fixture comes first because its initialiser puts the new
  // state in place, and st, adapter, user and foe are then bound to that state. Moved up, they
  // would refer to the one before.
  BattleFixture& fixture;
  base::ScriptedRandom draws;
  Gen3BattleState& st = *fixture.st;
  Adapter adapter{st};
  Gen3Battler &user = fixture.at(0), &foe = fixture.at(1);
};

struct Scene {
  int effect;
  // A plain function pointer, so the lambdas given here may not capture; all they need comes
  // through the Fight.
  void (*before)(Fight& f);
  std::vector<int> draws;
  std::string_view told;
  bool (*after)(Fight& f) = [](Fight&) { return true; };
};

}  // namespace

TEST(MoveEffects, WhatIsToldAndWhatChanges) {
  auto nothing = [](Fight&) {};
  auto four = [](Fight& f) {
    f.fixture.enter(2, 7, 20, {BUMP});
    f.fixture.enter(3, 7, 20, {BUMP});
  };
  // Where a move rolls to hit, the first draw is a 1 for the hit and the next is its own: for
  // SLEEP a 2 becomes 4 turns, for ENCORE a 3 becomes 6, for SWAGGER a 0 becomes 2. PROTECT,
  // ENDURE and CONVERSION have just their own draw.
  const Scene scenes[] = {
      // Statuses, and the order in which each move checks why it fails.
      {Effect::SLEEP, nothing, {1, 2}, "move SLEEP KVVTFELLASLEEP", [](Fight& f) { return f.foe.sleepTurns == 4; }},
      {Effect::POISON,
       [](Fight& f) {
         // Two reasons to fail at once, so the message shows which is checked first: here the
         // type, before the status.
         f.foe.type1 = Type::POISON;
         f.foe.status = "PAR";
       },
       {},
       "ITDOESNTAFFECT"},
      {Effect::TOXIC,
       [](Fight& f) {
         // The same two reasons as for POISON, but TOXIC looks at the status first.
         f.foe.type1 = Type::POISON;
         f.foe.status = "PAR";
       },
       {},
       "BUTITFAILED"},
      {Effect::WILL_O_WISP,
       [](Fight& f) {
         // The substitute is noticed before the ability, so the ability is not named. PARALYZE and
         // YAWN, with a like setup, answer with the ability.
         f.foe.substituteHP = 1;
         f.foe.ability = WATER_VEIL;
       },
       {},
       "BUTITFAILED"},
      {Effect::PARALYZE,
       [](Fight& f) {
         f.foe.substituteHP = 1;
         f.foe.ability = LIMBER;
       },
       {},
       "KVVTPREVENTSPARALYSISWITH"},
      {Effect::SLEEP, [](Fight& f) { f.adapter.ownSide(f.foe).expSafeguardTurns = 1; }, {1}, "KVVTUSEDSAFEGUARD"},
      {Effect::YAWN,
       [](Fight& f) {
         f.foe.substituteHP = 1;
         f.foe.ability = INSOMNIA;
       },
       {},
       "KVVTSXMADEITINEFFECTIVE"},

      // "Leech seed" is shown even if the target evades it.
      {Effect::LEECH_SEED, [](Fight& f) { f.foe.expProtected = true; }, {}, "move KVVTEVADEDATTACK"},
      {Effect::LEECH_SEED, nothing, {1}, "move KVVTSEEDED", [](Fight& f) { return f.foe.expSeedSource == &f.user; }},

      // Protection: a draw when it is used again, none when the user acts last.
      {Effect::PROTECT,
       [](Fight& f) {
         // After one use the draw of 1 is too high; ENDURE below shows that 0 succeeds even at a
         // streak of 4.
         f.user.expLastResulting = 182;
         f.user.expProtectStreak = 1;
       },
       {1},
       "BUTITFAILED"},
      {Effect::ENDURE,
       [](Fight& f) {
         f.user.expLastResulting = 203;
         f.user.expProtectStreak = 4;
       },
       {0},
       "move KVVTBRACEDITSELF"},
      {Effect::PROTECT, [](Fight& f) { f.user.expTurnOrder = 2; }, {}, "BUTITFAILED"},

      // Restrictions, and for how many turns.
      {Effect::ENCORE,
       nothing,
       {1, 3},
       "move KVVTGOTENCORE",
       [](Fight& f) { return f.foe.expEncoreTurns == 6 && f.foe.expEncoreSlot == 2; }},
      {Effect::DISABLE, [](Fight& f) { f.foe.pp()->set(2, 0); }, {1}, "BUTITFAILED"},
      {Effect::SPITE,
       [](Fight& f) { f.foe.pp()->set(2, 3); },
       {1, 3},
       "move KVVTREDUCEDPP",
       [](Fight& f) { return f.foe.pp()->get(2) == 0; }},
      {Effect::PERISH_SONG,
       [](Fight& f) { f.foe.ability = SOUNDPROOF; },
       {},
       "move FAINTINTHREE KVVTSXBLOCKSY2",
       [](Fight& f) { return f.user.expPerishTurns == 3 && !f.foe.expPerishTurns; }},

      // Stages.
      {Effect::ATTACK_DOWN, [](Fight& f) { f.adapter.ownSide(f.foe).expMistTurns = 1; }, {1}, "KVVTPROTECTEDBYMIST"},
      {Effect::ATTACK_UP_2, nothing, {}, "move STATS_CHANGE ATTACKERSSTATROSE", [](Fight& f) { return f.user.stages->attack == 2; }},
      {Effect::MINIMIZE,
       [](Fight& f) { f.user.stages->evasion = 6; },
       {},
       "STATSWONTINCREASE",
       [](Fight& f) { return bool(f.user.minimized); }},
      {Effect::CALM_MIND,
       [](Fight& f) {
         // One stat at its limit of 6 does not make the move fail: only the other rises, from 5 to
         // 6, and a single line tells of it.
         f.user.stages->spAtk = 6;
         f.user.stages->spDef = 5;
       },
       {},
       "move STATS_CHANGE ATTACKERSSTATROSE",
       [](Fight& f) { return f.user.stages->spDef == 6; }},
      {Effect::TICKLE, [](Fight& f) { f.foe.stages->attack = -6; }, {1}, "move STATS_CHANGE DEFENDERSSTATFELL"},
      {Effect::SWAGGER,
       [](Fight& f) { f.foe.stages->attack = 6; },
       {1, 0},
       "move CONFUSION KVVTWASCONFUSED",
       [](Fight& f) { return f.foe.confusionTurns == 2; }},
      {Effect::CURSE,
       [](Fight& f) {
         // Speed is at its lowest and cannot fall, but attack goes from 5 to 6 and defense from 0
         // to 1, so two rises are told and no fall.
         f.user.stages->speed = -6;
         f.user.stages->attack = 5;
       },
       {},
       "move ATTACKERSSTATROSE ATTACKERSSTATROSE",
       [](Fight& f) { return f.user.stages->attack == 6 && f.user.stages->defense == 1; }},
      {Effect::MEMENTO,
       [](Fight& f) { f.foe.expProtected = true; },
       {},
       "KVVTPROTECTEDITSELF TARGETFAINTED",
       [](Fight& f) { return f.user.fainted && !f.foe.stages->attack; }},

      // HP gained and paid.
      {Effect::CURSE,
       [](Fight& f) { f.user.type1 = Type::GHOST; },
       {},
       "move KVVTLAIDCURSE",
       [](Fight& f) { return f.foe.expCursed && Adapter::hp(&f.user) == 50; }},
      {Effect::SUBSTITUTE, [](Fight& f) { f.user.dez->hp = 25; }, {}, "TOOWEAKFORSUBSTITUTE"},
      {Effect::SUBSTITUTE,
       [](Fight& f) {
         // The price is a quarter of 100, and something must remain: 25 HP are too few, 26 leave 1
         // and a substitute of 25. Making it also ends the trap.
         f.user.dez->hp = 26;
         f.user.expTrapTurns = 3;
       },
       {},
       "SUBSTITUTE_TO_DEZ move DEZ_TO_SUBSTITUTE KVVTMADESUBSTITUTE",
       [](Fight& f) { return Adapter::hp(&f.user) == 1 && f.user.substituteHP == 25 && !f.user.expTrapTurns; }},
      {Effect::BELLY_DRUM, [](Fight& f) { f.user.dez->hp = 50; }, {}, "BUTITFAILED"},
      {Effect::REST, [](Fight& f) { f.user.status = "PSN"; }, {}, "KVVTHPFULL", [](Fight& f) { return f.user.status == "PSN"; }},
      {Effect::REST,
       [](Fight& f) {
         // The poison gives way to 3 turns of sleep, told before the animation, and HP goes from 9
         // to 100. At full HP, in the row above, REST fails and the poison stays.
         f.user.status = "PSN";
         f.user.dez->hp = 9;
       },
       {},
       "KVVTSLEPTHEALTHY move KVVTREGAINEDHEALTH",
       [](Fight& f) { return f.user.sleepTurns == 3 && Adapter::hp(&f.user) == 100; }},
      {Effect::SWALLOW,
       [](Fight& f) {
         // Two stockpiled give back half of the maximum: 1 + 50 is 51, and the count returns to 0.
         f.user.expStockpile = 2;
         f.user.dez->hp = 1;
       },
       {},
       "move KVVTREGAINEDHEALTH",
       [](Fight& f) { return Adapter::hp(&f.user) == 51 && f.user.expStockpile == 0; }},
      {Effect::PAIN_SPLIT,
       [](Fight& f) {
         // 10 + 101 is 111, and half of it rounds down to 55 for both, so one point is lost.
         f.user.dez->hp = 10;
         f.foe.dez->hp = f.foe.dez->maxHp = 101;
       },
       {},
       "move SHAREDPAIN",
       [](Fight& f) { return Adapter::hp(&f.user) == 55 && Adapter::hp(&f.foe) == 55; }},

      // Sides and weather.
      {Effect::SPIKES, [](Fight& f) { setSpikes(f.adapter.ownSide(f.foe), 3); }, {}, "BUTITFAILED"},
      {Effect::SUNNY_DAY, [](Fight& f) { f.adapter.setWeather("SUN", 0); }, {}, "BUTITFAILED"},
      {Effect::WISH, nothing, {}, "move", [](Fight& f) { return f.st.playerSide->tokens->get(1)["turns"] == 2; }},
      {Effect::FUTURE_SIGHT,
       nothing,
       {},
       "move KVVTFORESAWATTACK",
       [](Fight& f) { return f.st.enemySide->tokens->get(1)["damage"].whole() > 2 && f.use(Effect::FUTURE_SIGHT) == "BUTITFAILED"; }},

      // With a partner.
      {Effect::REFLECT, four, {}, "move KVVTRAISEDDEFALITTLE"},
      {Effect::HELPING_HAND, four, {}, "move KVVTREADYTOHELP", [](Fight& f) { return bool(f.fixture.at(2).expHelpingHand); }},
      {Effect::HELPING_HAND, nothing, {}, "BUTITFAILED"},
      {Effect::FUTURE_SIGHT,
       [](Fight& f) {
         f.fixture.enter(2, 7, 20, {BUMP});
         f.fixture.enter(3, 7, 20, {BUMP});
         // This attack waits for position 3, so another may still be aimed at position 1; a second
         // one for the same target fails, as the earlier FUTURE_SIGHT row shows.
         f.st.enemySide->tokens->append(table({{"id", "EXP_FUTURE_SIGHT"}, {"targetId", 3}}));
       },
       {},
       "move KVVTFORESAWATTACK"},

      // Changed types, abilities, moves and items.
      {Effect::CONVERSION,
       [](Fight& f) {
         f.user.moves()->set(2, f.fixture.moveWith(Effect::RAIN_DANCE));
         f.user.moves()->set(3, 0);
         f.user.type1 = Type::GHOST;
       },
       {2},
       "move KVVTCHANGEDTYPE",
       [](Fight& f) { return f.user.type1 == f.fixture.move(f.user.move(2)).type; }},
      {Effect::SKILL_SWAP,
       [](Fight& f) { f.user.ability = LEVITATE; },
       {},
       "move KVVTSWAPPEDABILITIES",
       [](Fight& f) { return f.adapter.abilityOf(f.foe) == LEVITATE && f.adapter.abilityOf(f.user) == LEVITATE; }},
      {Effect::TRANSFORM,
       [](Fight& f) {
         // A value the user does not have itself: the 77 must show in its battle stats while its
         // own creature keeps the old one. A copied move gets 5 PP.
         f.foe.dez->attack = 77;
         f.foe.stages->speed = -2;
         f.foe.type1 = Type::ICE;
       },
       {},
       "move KVVTTRANSFORMEDINTO",
       [](Fight& f) {
         return f.user.stat(Stat::Attack) == 77 && f.user.dez->attack != 77 && f.user.move(2) == BUMP && f.user.pp()->get(2) == 5 &&
                f.user.stages->speed == -2 && Types(f.user).has(Type::ICE);
       }},
      {Effect::MIMIC,
       [](Fight& f) { f.user.moves()->set(2, 0); },
       {},
       "move KVVTLEARNEDMOVE2",
       [](Fight& f) { return f.user.move(1) == BUMP && f.user.dez->move(1) != BUMP; }},
      {Effect::SKETCH,
       [](Fight& f) { f.user.moves()->set(2, 0); },
       {},
       "move KVVTSKETCHEDMOVE",
       [](Fight& f) { return f.user.dez->move(1) == BUMP; }},
      {Effect::TRICK,
       [](Fight& f) {
         f.user.item = 13;
         f.foe.item = 0;
       },
       {1},
       "move KVVTSWITCHEDITEMS KVVTOBTAINEDX2",
       [](Fight& f) { return f.foe.dez->heldItem == 13 && !f.user.dez->heldItem; }},
      {Effect::RECYCLE,
       [](Fight& f) { f.st.playerSide->expUsedHeldItem = 13; },
       {},
       "move XFOUNDONEY",
       [](Fight& f) { return f.user.item == 13 && !f.st.playerSide->expUsedHeldItem; }},

      // Switches and escapes.
      {Effect::ROAR, [](Fight& f) { f.foe.ability = SUCTION_CUPS; }, {}, "KVVTANCHORSITSELFWITH"},
      {Effect::ROAR,
       [](Fight& f) {
         // Against a higher level a wild ROAR draws once more after the hit. At 10 against 40 the
         // limit lies between 51, which fails, and 52 in the next row, which ends the battle.
         f.st.wild = true;
         f.user.dez->level = 10;
         f.foe.dez->level = 40;
       },
       {1, 51},
       "BUTITFAILED"},
      {Effect::ROAR,
       [](Fight& f) {
         f.st.wild = true;
         f.user.dez->level = 10;
         f.foe.dez->level = 40;
       },
       {1, 52},
       "move",
       [](Fight& f) { return f.st.over && f.st.endReason == "roar"; }},
      {Effect::TELEPORT,
       [](Fight& f) {
         // SHADOW_TAG holds even TELEPORT back; the next row gives the user RUN_AWAY, which
         // overrides it.
         f.st.wild = true;
         f.foe.ability = SHADOW_TAG;
       },
       {},
       "KVVTSXMADEITINEFFECTIVE"},
      {Effect::TELEPORT,
       [](Fight& f) {
         f.st.wild = true;
         f.foe.ability = SHADOW_TAG;
         f.user.ability = RUN_AWAY;
       },
       {},
       "move KVVTFLEDFROMBATTLE",
       [](Fight& f) { return f.st.result == "run"; }},
  };
  BattleFixture fixture("brakken");
  for (const Scene& scene : scenes) {
    Fight fight(fixture);
    scene.before(fight);
    // One at a time, because add takes a braced list and the row holds a vector.
    for (int draw : scene.draws) fight.draws.add({draw});
    EXPECT_EQ(fight.use(scene.effect), scene.told) << "effect " << scene.effect;
    EXPECT_TRUE(scene.after(fight)) << "effect " << scene.effect;
  }
}

TEST(MoveEffects, TheSunHealsMostWhenItShines) {
  // Of 100 HP a half, two thirds rounded down, or a quarter. Starting from 1 leaves room for all
  // of them: 51, 67 and 26.
  const std::pair<std::string_view, int> SKIES[] = {{"", 50}, {"SUNNY", 66}, {"RAIN", 25}};
  BattleFixture fixture("brakken");
  for (const auto& [sky, gained] : SKIES) {
    Fight fight(fixture);
    fight.adapter.setWeather(sky);
    fight.user.dez->hp = 1;
    fight.use(Effect::MORNING_SUN);
    EXPECT_EQ(Adapter::hp(&fight.user), 1 + gained);
  }
}

TEST(MoveEffects, ABellIsHeardByThePartyToo) {
  BattleFixture fixture("brakken");
  Fight fight(fixture);
  const Ref<Creature> third = fight.user.dez->copy();
  third->status = "PAR";
  fight.st.playerParty->append(third);
  fight.user.ability = SOUNDPROOF;
  fight.user.status = "BRN";
  // Names the move itself instead of taking whichever moveWith finds for the effect, since the
  // line about the bell depends on the move.
  EXPECT_EQ(fight.use(Effect::HEAL_BELL, {}, 215), "move BELLCHIMED KVVTSXBLOCKSY");
  EXPECT_TRUE(third->status.empty() && fight.user.status == "BRN");
}

TEST(MoveEffects, ABatonWaitsForWhoeverTakesIt) {
  BattleFixture fixture("brakken");
  Fight fight(fixture);
  for (int more = 0; more < 2; ++more) fight.st.playerParty->append(fight.user.dez->copy());
  fight.user.stages->speed = 3;
  // With this set the move stops at a pending choice, so use() ends with the animation and the
  // switch waits for resumeChoice.
  fight.st.interactiveChoices = true;
  EXPECT_EQ(fight.use(Effect::BATON_PASS), "move");
  ASSERT_TRUE(fight.st.pendingChoice && fight.st.pendingChoice->request());
  EXPECT_EQ(fight.st.pendingChoice->request()->candidates, (std::vector{2, 3}));
  const MoveResolution rest = resumeChoice(fight.adapter, 3);
  EXPECT_TRUE(fixture.at(0).partyIndex == 3 && fixture.at(0).stages->speed == 3);
  ASSERT_GE(rest.events.size(), 2u);
  EXPECT_TRUE(rest.events[0].kind == BattleEvent::Kind::Switch && rest.events[1].wait == 0) << "its line stands right behind it";
}

TEST(MoveEffects, AModMayHandOnTheBaton) {
  BattleFixture fixture("brakken");
  for (int wanted : {3, 9}) {
    Fight fight(fixture);
    for (int more = 0; more < 2; ++more) fight.st.playerParty->append(fight.user.dez->copy());
    // Arguments count from 0 but the list in them from 1, so a[1][2] is the second candidate. If
    // that is not 3, the 0 returned is no candidate either, and the pass falls to place 2.
    fight.st.set("batonPassChooser", base::function([&](Args a) { return Results(a[1][2] == 3 ? wanted : 0); }));
    fight.use(Effect::BATON_PASS);
    EXPECT_EQ(fixture.at(0).partyIndex, wanted == 3 ? 3 : 2) << "who is no candidate counts as the first";
  }
}

TEST(MoveEffects, AModsMoveThatCallsItselfEnds) {
  BattleFixture fixture("brakken");
  MoveRow echo = fixture.move(BUMP);
  echo.effect = echo.power = 0;
  echo.modEffect = "echo";
  fixture.moves.setOverride(BUMP, echo);
  int deepest = 0;
  auto run = base::function([&](Args a) {
    ++deepest;
    // Calls the same move by number with the context it was given, so nothing in the handler
    // itself ends the chain.
    const Value again[] = {a[0], BUMP};
    return a[0]["callMove"].function()->call(again);
  });
  const auto data = table({{"gen3MoveEffects", table({{"echo", table({{"kind", "primary"}, {"run", run}})}})}});
  // The environment gets a plain pointer, so data has to outlive the move.
  fixture.env.registries = data.get();
  Fight fight(fixture);
  resolveMove(fight.user, &fight.foe, BUMP, 2, fight.adapter);
  // The engine cuts the chain: the handler is entered eight times, and the call it makes at the
  // eighth leads no further.
  EXPECT_EQ(deepest, 8);
}
