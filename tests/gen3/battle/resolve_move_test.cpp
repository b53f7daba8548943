// A move from its announcement to its end: what is said and shown, in this order and with these draws.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/types.hpp"

using namespace gen3;
using tests::BattleFixture;
using tests::BUMP;

namespace {

// Turns events into the words that the tests below expect, in their order. The number after a word
// is the battler it happens to, and "move33>1" is move 33 aimed at position 1. Kinds without a
// word show as "?", which is how a switch appears in a later test.
std::string trace(const std::vector<BattleEvent>& events) {
  std::string all;
  for (const BattleEvent& event : events) {
    using Kind = BattleEvent::Kind;
    const std::string who = event.battler ? std::to_string(*event.battler) : "";
    if (!all.empty()) all += ' ';
    if (event.kind == Kind::Msg)
      all += event.id.starts_with("STRINGID_") ? event.id.substr(9) : event.id;
    else if (event.kind == Kind::Move)
      all += "move" + std::to_string(event.moveId) + ">" + std::to_string(*event.targetId);
    else if (event.kind == Kind::Anim)
      all += event.name;
    else
      all += (event.kind == Kind::Hit           ? "hit"
              : event.kind == Kind::Hp          ? "hp"
              : event.kind == Kind::Faint       ? "faint"
              : event.kind == Kind::StatusApply ? "ill"
              : event.kind == Kind::StatusClear ? "well"
                                                : "?") +
             who;
  }
  return all;
}

struct Bout : BattleFixture {
  explicit Bout(std::string_view edition = "brakken") : BattleFixture(edition) {
    st->rng = &draws;
    // Without abilities, neither the events nor the number of draws depends on which creatures the
    // fixture brings.
    for (int position : {0, 1}) at(position).ability = NO_ABILITY;
  }
  // Plays one move and returns its trace. Without a target it goes to the position opposite.
  // `drawn` is added behind whatever a test has already queued, so a test may queue the early
  // draws itself and pass only the last ones.
  std::string use(int position, int slot, std::initializer_list<int> drawn, std::optional<int> target = {}) {
    draws.add(drawn);
    const MoveResolution made =
        resolveMove(at(position), &at(target.value_or(oppositeOf(position))), at(position).move(slot), slot, adapter);
    // A script must fit exactly: a leftover number means that a step was skipped or drew less than
    // expected.
    EXPECT_EQ(draws.left(), 0u);
    return trace(made.events);
  }
  // Writes the row into the move table and gives the battler that move with 20 PP, so the tests
  // count down from 20. The override also holds for moves that are called and not known.
  void knows(int position, int slot, const MoveRow& row) {
    moves.setOverride(row.id, row);
    at(position).moves()->set(slot, row.id);
    at(position).pp()->set(slot, 20);
  }
  base::ScriptedRandom draws;
  Adapter adapter{*st};
};

}  // namespace

TEST(ResolveMove, ABump) {
  Bout bout;
  const int pp = bout.at(0).pp()->get(2).whole();
  // The three draws are accuracy, critical hit and damage, in that order.
  EXPECT_EQ(bout.use(0, 2, {1, 1, 100}), "USEDMOVE move33>1 hit1") << "it hits, not critically, as hard as it can";
  EXPECT_EQ(bout.at(0).pp()->get(2), pp - 1);
  // The target remembers the move twice, as aimed at him and as landed.
  EXPECT_TRUE(bout.at(0).lastMoveId == BUMP && bout.at(1).expLastTakenMove == BUMP && bout.at(1).expLastLandedMove == BUMP);
  EXPECT_EQ(bout.use(0, 2, {100}), "USEDMOVE ATTACKMISSED");
  EXPECT_EQ(bout.at(0).pp()->get(2), pp - 2);
  bout.at(1).dez->hp = 1;
  EXPECT_EQ(bout.use(0, 2, {1, 1, 100}), "USEDMOVE move33>1 hit1 faint1 TARGETFAINTED well1");
  bout.at(0).pp()->set(2, 0);
  // The empty script proves that PP is checked before anything is drawn.
  EXPECT_EQ(bout.use(0, 2, {}), "USEDMOVE BUTNOPPLEFT");
}

TEST(ResolveMove, WhatKeepsHimFromActing) {
  // One hindrance for each row: `before` sets it up on fresh battlers, `draws` is the whole
  // script, and `expected` the whole trace. A lone 100 at the end of a script is the accuracy draw
  // of a bump that goes ahead and misses, which shows that he was free to act.
  struct Case {
    const char* what;
    void (*before)(Gen3Battler& who, Gen3Battler& foe);
    int slot;
    std::vector<int> draws;
    const char* expected;
  };
  const Case CASES[] = {
      {"asleep",
       [](auto& who, auto&) {
         who.status = "SLP";
         who.sleepTurns = 2;
       },
       2,
       {},
       "KVVTFASTASLEEP SLEEP"},
      {"an early bird wakes at once",
       [](auto& who, auto&) {
         who.status = "SLP";
         who.sleepTurns = 2;
         // The same two turns of sleep as in the row before, but with this ability they are over
         // at once and he still acts in this turn.
         who.ability = EARLY_BIRD;
       },
       2,
       {100},
       "well0 KVVTWOKEUP USEDMOVE ATTACKMISSED"},
      {"frozen", [](auto& who, auto&) { who.status = "FRZ"; }, 2, {4}, "KVVTISFROZEN FREEZE"},
      {"thawed", [](auto& who, auto&) { who.status = "FRZ"; }, 2, {0, 100}, "well0 KVVTWASDEFROSTED2 USEDMOVE ATTACKMISSED"},
      {"recharging", [](auto& who, auto&) { who.expMustRecharge = who.flinched = true; }, 2, {}, "KVVTMUSTRECHARGE"},
      {"flinched",
       [](auto& who, auto&) {
         who.flinched = true;
         // Confusion is set as well but neither spoken of nor drawn for: flinching is checked
         // first. The recharging row shows in the same way that recharging comes before flinching.
         who.confusionTurns = 3;
       },
       2,
       {},
       "KVVTFLINCHED"},
      {"disabled", [](auto& who, auto&) { who.expDisabledMove = BUMP; }, 2, {}, "KVVTMOVEISDISABLED"},
      {"taunted", [](auto& who, auto&) { who.expTauntedTurns = 1; }, 1, {}, "KVVTCANTUSEMOVETAUNT"},
      {"sealed", [](auto&, auto& foe) { foe.expImprison = true; }, 2, {}, "KVVTCANTUSEMOVESEALED"},
      {"hurts himself",
       [](auto& who, auto&) {
         who.confusionTurns = 2;
         // The blow he deals himself shows as "hp0", his own hp, although a substitute stands
         // before him. The draws are 0 for hurting himself and 100 for the damage.
         who.substituteHP = 9;
       },
       2,
       {0, 100},
       "KVVTISCONFUSED CONFUSION ITHURTCONFUSION hp0"},
      {"no longer confused", [](auto& who, auto&) { who.confusionTurns = 1; }, 2, {100}, "KVVTHEALEDCONFUSION USEDMOVE ATTACKMISSED"},
      {"paralysed", [](auto& who, auto&) { who.status = "PAR"; }, 2, {0}, "KVVTISPARALYZED PARALYSIS"},
      {"in love",
       [](auto& who, auto& foe) {
         who.expInfatuated = true;
         who.expInfatuatedWith = &foe;
       },
       2,
       {0},
       "KVVTINLOVE INFATUATION KVVTIMMOBILIZEDBYLOVE"},
      {"whom he loved has gone",
       [](auto& who, auto&) {
         who.expInfatuated = true;
         // A battler who stands at no position. The love ends without a word or a draw, and the
         // one number left is for accuracy.
         who.expInfatuatedWith = base::make<Gen3Battler>();
       },
       2,
       {100},
       "USEDMOVE ATTACKMISSED"},
      {"stores energy",
       [](auto& who, auto&) {
         // At 2 he goes on storing; the rows below start at 1, where it is let go.
         who.bideTurns = 2;
         who.expLockedMove = BUMP;
         who.expLockedSlot = 2;
       },
       2,
       {},
       "KVVTSTORINGENERGY"},
      {"lets it go",
       [](auto& who, auto& foe) {
         who.bideTurns = 1;
         who.expLockedMove = BUMP;
         // The damage comes from what was stored, so accuracy is the one draw, with none for a
         // critical hit or for damage.
         who.expBideDamage = 5;
         who.expBideTarget = &foe;
       },
       2,
       {1},
       "KVVTUNLEASHEDENERGY move33>1 hit1"},
      {"in vain",
       [](auto& who, auto&) {
         who.bideTurns = 1;
         // Nothing was stored and there is nobody to pay back, so it fails before any draw.
         who.expLockedMove = BUMP;
       },
       2,
       {},
       "KVVTUNLEASHEDENERGY BUTITFAILED"},
  };
  Bout bout;
  for (const Case& row : CASES) {
    SCOPED_TRACE(row.what);
    // Both battlers are made anew for each row, as the bout is shared and a status or lock would
    // carry over.
    for (int position : {0, 1}) bout.enter(position, 7, 20, {47, BUMP}).ability = NO_ABILITY;
    row.before(bout.at(0), bout.at(1));
    // Queued here because `use` takes an initializer list, which cannot be made from the row's
    // vector. Its check for leftovers covers these, too.
    for (int draw : row.draws) bout.draws.add({draw});
    EXPECT_EQ(bout.use(0, row.slot, {}), row.expected);
    bout.at(0).drop();
  }
}

TEST(ResolveMove, ATradedOneMayHaveOtherPlans) {
  Bout bout;
  Gen3Battler& who = bout.enter(0, 7, 31, {BUMP, BUMP});
  who.ability = NO_ABILITY;
  // Flipping the lowest bit is enough to make the owner another trainer, which is what lets the
  // creature disobey.
  who.dez->otId = (bout.game->session->trainerId & 0xFFFF) ^ 1;
  // This badge gives obedience up to level 30, one less than the creature has.
  bout.st->badges = 0b10;
  int obeyed = 0;
  for (int draw = 0; draw < 256; ++draw) {
    // He obeys 126 times in this loop, and 20 PP would run out long before.
    who.pp()->set(2, 20);
    bout.draws.add({draw});
    // 61 is the level 31 plus the limit 30. A draw of 125 gives 7625 / 256 = 29 and he obeys; 126
    // gives 7686 / 256 = 30 and he does not. So 0 to 125 obey, which makes the 126 below.
    const bool obeys = 61 * draw / 256 < 30;
    if (!obeys) bout.draws.add({255, 255, 2});  // it uses no other move, does not fall asleep, and turns away
    const std::string all = bout.use(0, 2, obeys ? std::initializer_list<int>{100} : std::initializer_list<int>{});
    EXPECT_EQ(all, obeys ? "USEDMOVE ATTACKMISSED" : "KVVTTURNEDAWAY");
    obeyed += obeys;
  }
  EXPECT_EQ(obeyed, 126);
  // The first 255 disobeys, the first 0 makes him use another move, the second 0 picks which, and
  // 100 is the accuracy of that move.
  EXPECT_EQ(bout.use(0, 2, {255, 0, 0, 100}), "KVVTIGNOREDORDERS USEDMOVE ATTACKMISSED") << "he takes his first move";
  EXPECT_EQ(who.lastMoveId, BUMP);
  // With this badge the question is not even drawn: the script holds accuracy alone.
  bout.st->badges = 0x80;
  EXPECT_EQ(bout.use(0, 2, {100}), "USEDMOVE ATTACKMISSED");
}

TEST(ResolveMove, HowSurelyAndHowFast) {
  Bout bout;
  Gen3Battler &own = bout.at(0), &foe = bout.at(1);
  bout.knows(0, 1, {.id = 400, .power = 40, .flags = MoveRow::MIRROR_MOVE_AFFECTED});
  own.stages->accuracy = -1;
  foe.stages->evasion = 6;
  // Whoever is identified gets nothing from his evasion. That leaves the accuracy stage of -1, or
  // 75 of 100, so 75 still hits and 76 misses. With the evasion counted, 75 would miss as well.
  foe.expIdentified = true;
  EXPECT_EQ(bout.use(0, 1, {76}), "USEDMOVE ATTACKMISSED");
  EXPECT_EQ(bout.use(0, 1, {75, 1, 100}), "USEDMOVE move400>1 hit1");

  own.dez->speed = 100;
  own.status = "PAR";
  bout.st->badges = 0b100;
  // The badge adds a tenth, 100 to 110, and paralysis leaves a quarter, 27 when rounded down.
  // Without the badge it would be 25.
  EXPECT_EQ(speedOf(own, bout.adapter), 27);
  own.item = 183;
  // The bound itself does not count: 13107 leaves the speed at 27, and 13106, one less, lifts it
  // above anything a stat can reach.
  bout.st->randomTurnNumber = 13107;
  EXPECT_EQ(speedOf(own, bout.adapter), 27);
  bout.st->randomTurnNumber = 13106;
  EXPECT_GT(speedOf(own, bout.adapter), 100'000);
}

TEST(ResolveMove, OneFliesUpAndComesDown) {
  Bout bout;
  bout.knows(0, 1, {.id = 19, .power = 70, .type = Type::FLYING, .accuracy = 95, .effect = Effect::SEMI_INVULNERABLE});
  // The first turn neither draws nor says that a move was used; the accuracy draw waits for the
  // second.
  EXPECT_EQ(bout.use(0, 1, {}), "move19>1 KVVTFLEWHIGH");
  EXPECT_EQ(bout.use(1, 2, {}), "USEDMOVE ATTACKMISSED") << "out of reach: nothing is drawn";
  // Slot 2 is chosen, but the lock from the turn before brings move 19 again.
  EXPECT_EQ(bout.use(0, 2, {1, 1, 100}), "USEDMOVE move19>1 hit1") << "whatever else was chosen";
  // Two turns cost one PP, 20 to 19.
  EXPECT_EQ(bout.at(0).pp()->get(1), 19);
  // Lock and flight must both end with the blow, or he would stay out of reach and could choose
  // nothing else.
  EXPECT_FALSE(bout.at(0).expLockedMove || bout.at(0).semiInvulnerable);
}

TEST(ResolveMove, OneMoveCallsAnother) {
  Bout bout;
  const MoveRow poke{.id = 129, .power = 20, .accuracy = 95};
  // Only the table gets this row. Nobody knows the move, so it can be reached only through
  // another.
  bout.moves.setOverride(129, poke);
  bout.knows(0, 1, {.id = 267, .effect = Effect::NATURE_POWER});
  EXPECT_EQ(bout.use(0, 1, {1, 1, 100}), "USEDMOVE NATUREPOWERTURNEDINTO USEDMOVE move129>1 hit1");
  EXPECT_EQ(bout.at(0).pp()->get(1), 19) << "once";
  // The chosen move and the one that came of it are remembered apart.
  EXPECT_TRUE(bout.at(0).lastMoveId == 267 && bout.at(0).expLastResulting == 129);
  bout.knows(0, 1, {.id = 118, .effect = Effect::METRONOME});
  // 118 and 400 are drawn and thrown away, 129 is taken, and 100 is its accuracy. Move 400 must
  // therefore have no row in this bout.
  EXPECT_EQ(bout.use(0, 1, {118, 400, 129, 100}), "USEDMOVE move118>1 USEDMOVE ATTACKMISSED") << "not itself, and no move that isn't one";
  bout.st->moveMax = 34;
  bout.st->moveExcluded = {34};
  bout.knows(0, 1, {.id = 119, .effect = Effect::MIRROR_MOVE});
  // Position 1 has not used a move in this bout, so there is nothing to mirror.
  EXPECT_EQ(bout.use(0, 1, {}), "USEDMOVE MIRRORMOVEFAILED");
}

TEST(ResolveMove, SomebodyElseTakesIt) {
  Bout bout;
  bout.knows(0, 1, {.id = 401, .flags = MoveRow::MAGIC_COAT_AFFECTED | MoveRow::SNATCH_AFFECTED});
  bout.at(1).expSnatch = true;
  // Only the beginning is compared, since what the move itself then does is not the point here.
  const std::string taken = bout.use(0, 1, {});
  EXPECT_TRUE(taken.starts_with("USEDMOVE SNATCH_MOVE KVVTSNATCHEDMOVE move401>0")) << taken;
  bout.at(1).expMagicCoat = true;
  const std::string bounced = bout.use(0, 1, {});
  EXPECT_TRUE(bounced.starts_with("USEDMOVE KVVTMOVEBOUNCED move401>0")) << bounced;
  // The user pays both times, 20 to 18, although another took the move or threw it back.
  EXPECT_EQ(bout.at(0).pp()->get(1), 18);
}

TEST(ResolveMove, OfFour) {
  Bout bout;
  for (int position : {2, 3}) bout.enter(position, 7, 20, {47, BUMP}).ability = NO_ABILITY;
  bout.knows(0, 1, {.id = 402, .power = 10, .target = MoveRow::BOTH});
  bout.at(1).ability = bout.at(3).ability = PRESSURE;
  // Three draws for each target, position 1 before position 3.
  EXPECT_EQ(bout.use(0, 1, {1, 1, 100, 1, 1, 100}), "USEDMOVE move402>1 hit1 hit3") << "it is shown once";
  // One PP for the move and one more for each of the two foes with PRESSURE: 20 - 3 = 17.
  EXPECT_EQ(bout.at(0).pp()->get(1), 17);

  bout.knows(0, 1, {.id = 403, .power = 10, .type = Type::ELECTRIC});
  bout.at(1).ability = NO_ABILITY;
  bout.at(3).ability = LIGHTNING_ROD;
  // Aimed at position 1, but the ability at position 3 draws it there, so one target is hit and
  // three numbers are enough.
  EXPECT_EQ(bout.use(0, 1, {1, 1, 100}), "USEDMOVE KVVTSXTOOKATTACK move403>3 hit3 SUPEREFFECTIVE");
  bout.at(3).ability = NO_ABILITY;
  bout.st->enemySide->expFollowMeId = 3;
  EXPECT_EQ(bout.use(0, 2, {100}), "USEDMOVE ATTACKMISSED");
  // The recorded target still names position 1, although expFollowMeId pointed at 3.
  EXPECT_EQ(bout.st->moveTarget[0], 1);
  // Taken back so that the next move goes to position 3 only because position 1 is absent.
  bout.st->enemySide->expFollowMeId.reset();
  bout.st->absent[1] = true;
  EXPECT_EQ(bout.use(0, 2, {1, 1, 100}), "USEDMOVE move33>3 hit3") << "whoever still stands beside him";
  // Position 1 is absent, so his own move yields no events, not even the announcement.
  EXPECT_EQ(bout.use(1, 2, {}), "") << "nobody is there";
}

// A move that needs a choice stops half way: `resolveMove` returns what has happened so far with a
// pendingChoice, and `resumeChoice` plays the rest. The pass is called by another move, so the
// pause has to hold through a nested move. The second round drops the state while it waits.
TEST(ResolveMove, OneWaitsForThePlayer) {
  for (const bool dropped : {false, true}) {
    Bout bout;
    const int pass = bout.moveWith(Effect::BATON_PASS);
    bout.knows(0, 1, {.id = 118, .effect = Effect::METRONOME});
    // Two copies on the bench, as a choice needs candidates; these are the slots 2 and 3 expected
    // below.
    for (int slot : {2, 3}) bout.st->playerParty->set(slot, bout.at(0).dez->copy());
    // Makes the engine stop and ask.
    bout.st->interactiveChoices = true;
    bout.at(0).stages->attack = 2;
    bout.adapter.sink = [](const std::string&) { ADD_FAILURE() << "lines of a move are its own"; };

    bout.draws.add({pass});
    // Called directly and not through `use`, which would return the trace alone and lose the
    // pending choice.
    const MoveResolution first = resolveMove(bout.at(0), &bout.at(1), 118, 1, bout.adapter);
    const std::string shown = "move" + std::to_string(pass) + ">1";
    EXPECT_EQ(trace(first.events), "USEDMOVE move118>1 USEDMOVE " + shown);
    ASSERT_TRUE(first.pendingChoice);
    EXPECT_EQ(first.pendingChoice->candidates, (std::vector{2, 3}));
    if (dropped) {
      bout.st->drop();  // the waiting move must be freed, too
      continue;
    }
    const MoveResolution second = resumeChoice(bout.adapter, 3);
    // "?0" is an event at position 0 whose kind has no word in `trace`. The second part holds only
    // what is new, not the lines already shown.
    EXPECT_EQ(trace(second.events), "?0 SWITCHINMON");
    EXPECT_FALSE(second.pendingChoice || bout.st->pendingChoice);
    EXPECT_EQ(second.anim, first.anim);
    // The stage of 2 outlives the change of creature, which is the point of passing.
    EXPECT_TRUE(bout.at(0).partyIndex == 3 && bout.at(0).stages->attack == 2);
  }
}

// As on the handheld, a trainer sends out the creature that suffers most from the foe's types, if it has a super effective move.
TEST(ResolveMove, WhomATrainerSends) {
  Bout bout;
  // Finds a species whose two types are both the given one, so a second type cannot shift the
  // reckoning.
  auto born = [&](int type) {
    for (int species = 1; species < 400; ++species)
      if (bout.kivvet.name(species) && bout.kivvet.types(species) == std::array{type, type}) return species;
    ADD_FAILURE() << "nobody is of type " << type;
    return 0;
  };
  bout.moves.setOverride(404, {.id = 404, .power = 40, .type = Type::WATER});
  bout.at(0).type1 = Type::FIRE;
  bout.at(0).type2.reset();
  const int PARTY[][2] = {{Type::NORMAL, BUMP}, {Type::WATER, 404}, {Type::GRASS, BUMP}, {Type::NORMAL, 404}};
  for (int slot = 2; const auto& [type, move] : PARTY) {
    const Ref<Creature> dez = bout.at(1).dez->copy();
    dez->species = born(type);
    dez->moves->set(1, move);
    // The copy brings a second move along, which must not count.
    dez->moves->set(2, 0);
    bout.st->foeParty->set(slot++, dez);
  }
  // Against fire the units are 80 for grass, 40 for normal and 20 for water. Slot 4 suffers most
  // but has no super effective move. Slots 3 and 5 have one, and of these normal suffers more, so
  // it is slot 5.
  EXPECT_EQ(mostSuitableDez(bout.adapter, 1), 5) << "not the one who burns best and can do nothing, and not the one who minds least";
  // With slots 5 and 3 empty nobody is left who has a super effective move, so the choice falls to
  // another measure, in which the two bumps are equal.
  bout.st->foeParty->set(5, 0);
  bout.st->foeParty->set(3, 0);
  EXPECT_EQ(mostSuitableDez(bout.adapter, 1), 2) << "the first of equals";
  // A slot that is already set comes before any reckoning, which would have given 2.
  bout.st->dezToSwitchInto[1] = 4;
  EXPECT_EQ(mostSuitableDez(bout.adapter, 1), 4);
}
