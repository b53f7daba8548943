// What all battle rules build on: records with fields by name, moves that wait for an answer, a battle without a screen.
#include <gtest/gtest.h>

#include <sstream>

#include "gen3/battle/battle.hpp"
#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/session/bench.hpp"

using namespace gen3;
using base::make;
using base::Value;

// Turns one field into a mark, so that a whole battler fits into one string and a mismatch shows
// its place: "-" for a field without a value, "T" or "F" for a flag, the decimal digits of a
// number, and "t" for anything else, such as text or a table.
static std::string scalar(const Value& value) {
  return value.isNone() ? "-" : value.isFlag() ? value.truthy() ? "T" : "F" : value.isNumber() ? std::to_string(value.whole()) : "t";
}

// Linked machines compare these fields after every turn: a flag that is off must be absent.
TEST(BattleBasics, WhoeverComesInHasNothing) {
  std::istringstream compared(R"(
    confusion substitute toxicCounter focusEnergy perishSong seeded trapped attracted disabled encore taunt bide rage endure
    protect destinyBond transformed isFirstTurn expCharged expCursed expDisableTurns expDisabledMove expEncoreMove
    expEncoreSlot expEncoreTurns expFocusEnergy expFuryCutter expInfatuated expIngrain expLockedMove expLockedSlot
    expMustRecharge expNightmare expPerishTurns expRampageTurns expRechargeTurns expRolloutTimer expSeeded expTauntedTurns
    expTormented expTransform expTrapTurns expTrapped expTruantCounter expUproarTurns expYawnTurns expWeatherFormForm)");
  auto dez = make<Gen3Battler>();
  std::string row;
  for (std::string name; compared >> name;) row += scalar(dez->get(name));
  // The row follows the order of the 47 names above. The eighteenth, isFirstTurn, starts at 2; the
  // 17 before it and the 29 after it have no value. A name added to the list shifts these counts.
  EXPECT_EQ(row, std::string(17, '-') + "2" + std::string(29, '-'));
}

TEST(BattleBasics, ModsReachAFieldByAnyOfItsNames) {
  auto state = make<Gen3BattleState>();
  state->battlers[1] = make<Gen3Battler>();
  Gen3Battler& foe = *state->battlers[1];
  EXPECT_TRUE(foe.set("cursed", true) && foe.expCursed);
  // A flag that was switched off reads as no value, not as false.
  EXPECT_TRUE(foe.set("cursed", false) && foe.get("expCursed").isNone());
  // Text from a mod is translated on the way in: the long name becomes the short one that the
  // rules compare with.
  EXPECT_TRUE(foe.set("status", "poison") && foe.status == "PSN");
  EXPECT_TRUE(foe.set("expHurtBy", "enemy") && foe.expHurtBy == Side::Enemy);
  // A value that does not fit the type of the field is refused, and `set` says so with false.
  EXPECT_FALSE(foe.set("expYawnTurns", "soon"));
  EXPECT_FALSE(foe.set("id", 1000)) << "tables are looked up by it";
  foe.set("humming", 3);  // a field that a mod adds
  EXPECT_EQ(foe.get("humming"), Value(3));
  // The name of the side and the index lead to the same battler, not to a copy.
  EXPECT_EQ(state->get("enemy"), Value(state->battlers[1]));
  EXPECT_EQ(state->get("battlers")[1], Value(state->battlers[1]));
  EXPECT_EQ(state->get("double"), Value(false));
  foe.expSeedSource = &foe;  // it refers to itself, which only `drop` ends
  state->drop();
}

// Its destructor reports that the function holding it was really left, so that a paused move can't
// keep its locals alive unnoticed.
struct Witness {
  bool& gone;
  ~Witness() { gone = true; }
};

TEST(BattleBasics, AMoveWaitsWhereItAsks) {
  auto state = make<Gen3BattleState>();
  std::vector<int> came;
  bool gone = false;
  auto begin = [&] {
    auto paused = std::make_unique<PausedMove>([&came, &gone](PausedMove& pause) {
      Witness witness{gone};
      // Two questions in one run: the loop variable and the witness must survive the pause between
      // them.
      for (int turn = 0; turn < 2; ++turn) came.push_back(pause.ask({"baton_pass", Side::Player, 0, {2, 5}}));
    });
    // False means that the move is not finished: it stands at its first question.
    EXPECT_FALSE(paused->run());
    state->pendingChoice = std::move(paused);
    ASSERT_TRUE(state->pendingChoice->request());
    // This answer leads straight to the second question, so the move is still not finished. The
    // next one completes it: 4 is neither 2 nor 5, so 2 is taken, and `came` holds 5, 2.
    EXPECT_FALSE(state->pendingChoice->answer(5));
    EXPECT_TRUE(state->pendingChoice->answer(4)) << "who is no candidate counts as the first";
    EXPECT_FALSE(state->pendingChoice->request());
  };
  begin();
  EXPECT_EQ(came, (std::vector{5, 2}));
  EXPECT_TRUE(gone);

  gone = false;
  state->pendingChoice = std::make_unique<PausedMove>([&](PausedMove& pause) {
    Witness witness{gone};
    pause.ask({"baton_pass", Side::Player, 0, {1}});
    // Reached only if `ask` came back without an answer. Dropping the state must end the move
    // inside `ask` and still destroy the witness.
    ADD_FAILURE() << "nobody answered";
  });
  EXPECT_FALSE(state->pendingChoice->run());
  state->drop();
  EXPECT_TRUE(gone);
}

TEST(BattleBasics, NobodyWatchesAndAllOfItHappens) {
  tests::PracticeGame bench("brakken");
  Kivvet kivvet;
  ASSERT_TRUE(kivvet.install(bench.game->cache));
  bench.game->kivvet = &kivvet;
  MoveTable moves;
  moves.load(kivvet);
  EXPECT_TRUE(moves.find(BattleAction::STRUGGLE));
  EXPECT_FALSE(moves.find(0) || moves.find(9999));

  QuietPresentation quiet(*bench.game);
  const Presentation show = quiet.faces();
  std::string order;
  show.ui.push("first", [&] {
    order += "1";
    show.ui.pushTimed("second", 64, [&] { order += "2"; });
  });
  // The question gets its "no" before the callback of the line pushed earlier has run, hence
  // "no12" below. The question itself does not appear in the log.
  show.ui.askYesNo("Go on?", [&](bool yes) { order += yes ? "yes" : "no"; });
  EXPECT_TRUE(show.ui.pump());
  // The hit carries no text and adds nothing to the log; the message reaches it through the
  // function given here.
  show.events.beginEvents({{.kind = BattleEvent::Kind::Hit, .from = 9, .to = 3}, {.kind = BattleEvent::Kind::Msg, .text = "It hurt."}},
                          [&](const std::string& text, const SayOptions&) { show.ui.push(text); });
  EXPECT_TRUE(show.events.update());
  EXPECT_EQ(order, "no12");
  EXPECT_EQ(show.ui.log, (std::vector<std::string>{"first", "second", "It hurt."}));
}

TEST(BattleBasics, ADrawThatOnlyOneMachineHasIsRefused) {
  base::ScriptedRandom own{7};
  LocalRandom local(own);
  EXPECT_EQ(local.draw(0, 9), 7);
  // Once armed, a draw throws instead of giving a number, and `tripped` keeps the name of the
  // source that was asked.
  local.armed = true;
  EXPECT_THROW(local.draw(0, 9), std::runtime_error);
  EXPECT_EQ(local.tripped, "state.rng");
}
