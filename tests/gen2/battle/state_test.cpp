// What a battle's screen shows, and when: the creatures' records are always ahead of it. No graphics, no sound, and a clock that the test
// advances.
#include <gtest/gtest.h>

#include "gen2/battle/battle_state.hpp"
#include "small_rules.hpp"

namespace gen2 {
namespace {

// Returns prepared events instead of playing a turn.
struct Recorded final : BattleDriver {
  // Filled by the test before the turn begins. The first take() hands over the whole list and
  // leaves it empty, so a further turn has no events.
  BattleEvents events;
  // Ignores the action, so it doesn't matter what a test chooses to start the turn. `done` runs
  // before take() returns, not in a later step.
  void take(const Ref<Gen2BattleAction>&, std::function<void(BattleEvents)> done) override { done(std::exchange(events, {})); }
  // Doesn't call `done`, so a screen that waits for a replacement gets no answer from this driver.
  void replace(int, std::function<void(BattleEvents)>) override {}
};

// Forgets the first of four moves.
struct FirstMove final : core::ScreenState {
  Value options;
  explicit FirstMove(Value given) : options(std::move(given)) {}
  // Answers without a button. It doesn't close itself and would answer again in each further
  // update, so it relies on the callback to take it off the stack.
  void update(double) override {
    // Slots are counted from 1.
    const Value answer[] = {1};
    options["onChoose"].function()->call(answer);
  }
};

// A bench with a running battle screen. begin() puts the screen on the game's stack and waits for
// its menu; then a test makes a choice, lets time pass with step() or until(), and compares
// `state->shown`, which is what the player sees, with the creatures' records.
struct Watched : SmallRules {
  // Held besides the stack's own reference, so a test can still read the screen after it has left
  // the stack.
  Ref<BattleState> state;
  // One entry for each call of `onDone`: empty means that the battle never reported an end, two
  // entries that it did so twice.
  std::vector<std::string> ends;

  void begin(const Ref<Battle>& battle, std::shared_ptr<BattleDriver> driver = {}) {
    BattleOptions options;
    options.driver = std::move(driver);
    // Captures `this`, so the bench must stay where it is as long as the screen can report. The
    // outcome is copied, since a view needn't outlast the call.
    options.onDone = [this](std::string_view outcome, Battle&) { ends.emplace_back(outcome); };
    game->stack->push(state = make<BattleState>(*game, battle, std::move(options)));
    until([this] { return state->phase == "menu"; });
  }
  // Press and release both come before the input's step, so no button stays held into the next
  // one, and repeated calls count as separate presses.
  void step(std::string_view button = {}) {
    if (!button.empty()) {
      input->sourcePress(button, "player");
      input->sourceRelease(button, "player");
    }
    // The input goes first, so the screens see the button in the same step.
    input->step();
    game->stack->update(1 / 60.);
  }
  // Checks before it steps, so no time passes if the condition already holds. `met` is called once
  // per step and may therefore collect things, as the test of levels does.
  template <class Met>
  void until(Met met, std::string_view button = {}) {
    for (int steps = 0; !met(); ++steps) {
      // 9000 steps of 1/60 second are 150 seconds of game time. A failed ASSERT leaves only this
      // function; the calling test goes on with its next line.
      ASSERT_LT(steps, 9000) << state->phase << ": " << state->message.value_or("");
      step(button);
    }
  }
};

// Puts what a status box shows into one line, such as "EMBER L20 12/40 burn away", so that a row
// of expectations is one comparison. `inside` outweighs the rest: then the other fields don't
// matter.
std::string looks(const ShownBattler& s) {
  if (s.inside) return "nobody";
  return s.species + " L" + std::to_string(s.level) + " " + std::to_string(s.hp) + "/" + std::to_string(s.maxHp) +
         (s.status.empty() ? "" : " " + s.status) + (s.substitute ? " doll" : "") + (s.vanished ? " away" : "");
}

Ref<Gen2BattleEvent> event(std::string_view kind, std::string_view side, const std::function<void(Gen2BattleEvent&)>& fill = {}) {
  auto made = make<Gen2BattleEvent>();
  made->kind = kind;
  made->side = side;
  if (fill) fill(*made);
  return made;
}

}  // namespace

// Puts a numbered message behind each event. While "#3" is on the screen, events 0 to 3 have been
// shown and event 4 hasn't, so the boxes can be checked at exactly that point.
TEST(BattleState, ShowsOneEventAfterTheOther) {
  Watched w;
  const Ref<Dez> moss = w.creature("MOSS", 20), gull = w.creature("GULL", 9), ember = w.creature("EMBER", 20);
  const Ref<Battle> battle = w.battle({moss, gull}, {ember}, true);
  // Round numbers instead of the computed ones. They must be set before begin(), because the
  // screen takes its first values from the records.
  for (const Ref<Dez>& dez : {moss, gull, ember}) {
    dez->maxHp = 40;
    dez->hp = 30;
  }
  const auto player = sides::PLAYER, enemy = sides::ENEMY;
  // The rows build on each other: each expects what the earlier ones left. The doll of the first
  // row, for instance, survives the send after "baton-pass" but not the next send, which has none
  // before it.
  const struct {
    Ref<Gen2BattleEvent> event;
    std::string own, other;  // both status boxes after the event
  } rows[] = {
      {event("move", player, [](auto& e) { e.move = "SUBSTITUTE"; }), "MOSS L20 30/40 doll", "EMBER L20 30/40"},
      {event("damage", enemy,
             [](auto& e) {
               e.hp = 12;
               e.anim = false;
             }),
       "MOSS L20 30/40 doll", "EMBER L20 12/40"},
      {event("status", enemy, [](auto& e) { e.status = "burn"; }), "MOSS L20 30/40 doll", "EMBER L20 12/40 burn"},
      {event("baton-pass", player), "MOSS L20 30/40 doll", "EMBER L20 12/40 burn"},
      {event("send", player,
             [&](auto& e) {
               // The numbers differ on purpose from gull's record, which has level 9 and 30/40:
               // the box must follow the event.
               e.dez = gull;
               e.hp = 7;
               e.maxHp = 50;
               e.level = 8;
               e.status = "poison";
             }),
       "GULL L8 7/50 poison doll", "EMBER L20 12/40 burn"},
      {event("send", player,
             [&](auto& e) {
               e.dez = moss;
               e.hp = 30;
               e.maxHp = 40;
               e.level = 20;
               // False stands for no status.
               e.status = false;
             }),
       "MOSS L20 30/40", "EMBER L20 12/40 burn"},
      {event("move", enemy,
             [](auto& e) {
               e.move = "FLY";
               e.animParam = 1;
             }),
       "MOSS L20 30/40", "EMBER L20 12/40 burn away"},
      {event("move", enemy,
             [](auto& e) {
               e.move = "FLY";
               e.wasVanished = true;
             }),
       "MOSS L20 30/40", "EMBER L20 12/40 burn"},
      {event("transform", enemy, [](auto& e) { e.species = "PUDDLE"; }), "MOSS L20 30/40", "PUDDLE L20 12/40 burn"},
      {event("level", player,
             [](auto& e) {
               // The party's second creature isn't the one in battle, so its new level must leave
               // the box alone. Index 1, in the next row, is moss, who is.
               e.index = 2;
               e.level = 10;
               e.maxHp = 60;
             }),
       "MOSS L20 30/40", "PUDDLE L20 12/40 burn"},
      {event("level", player,
             [](auto& e) {
               e.index = 1;
               e.level = 21;
               e.maxHp = 44;
               e.hp = 34;
             }),
       "MOSS L21 34/44", "PUDDLE L20 12/40 burn"},
      {event("heal", player, [](auto& e) { e.hp = 44; }), "MOSS L21 44/44", "PUDDLE L20 12/40 burn"},
      {event("of a mod", enemy), "MOSS L21 44/44", "PUDDLE L20 12/40 burn"},
      {event("status", enemy), "MOSS L21 44/44", "PUDDLE L20 12/40"},
      {event("faint", enemy), "MOSS L21 44/44", "nobody"},
  };
  auto driver = std::make_shared<Recorded>();
  for (size_t i = 0; i < std::size(rows); ++i) {
    driver->events.push_back(rows[i].event);
    driver->events.push_back(event("message", player, [i](auto& e) { e.text = "#" + std::to_string(i); }));
  }
  w.begin(battle, driver);
  // Changes that no event reports.
  moss->level = 22;
  // With the new level and status these differ from each expected row, so a box that read the
  // record too early would fail the comparison.
  moss->hp = 3;
  moss->status = "sleep";
  ember->hp = 0;
  w.state->chooseMenu("run");
  for (size_t i = 0; i < std::size(rows); ++i) {
    // No button is pressed, so the clock alone carries the messages on.
    w.until([&] { return w.state->message == "#" + std::to_string(i); });
    EXPECT_EQ(looks(*w.state->shown->player), rows[i].own) << rows[i].event->kind;
    EXPECT_EQ(looks(*w.state->shown->enemy), rows[i].other) << rows[i].event->kind;
  }
  w.until([&] { return w.state->phase == "menu"; });
  // Back in the menu the box follows the record again: the maximum is its 40, not the 44 that the
  // level event had reported.
  EXPECT_EQ(looks(*w.state->shown->player), "MOSS L22 3/40 sleep");
}

// The numbers can be checked by hand: 144 base experience * level 30 / 7 gives 617. Level 5 on the
// CUBE curve is 125 points, and 125 + 617 = 742 lies between 9³ = 729 and 10³ = 1000, so moss
// jumps to level 9 and still learns the move of level 6 on the way.
TEST(BattleState, TellsALevelAndAForgottenMoveInTheirTurn) {
  Watched w;
  SeededRandom random(3);
  w.random = &random;
  w.game->data->get("kivvet")["MOSS"].table()->set("levelMoves", list({table({{"level", 6}, {"move", "MIST"}})}));
  w.game->screens.builtIn("Gen2MoveDeleter", {.make = [](core::Game&, Args a) { return make<FirstMove>(argument(a, 0)); }});
  // Four moves leave no room for MIST, so one has to be forgotten.
  const Ref<Dez> moss = w.creature("MOSS", 5, {"PRIORITY_HIT", "SPLASH", "TACKLE", "REST"}), ember = w.creature("EMBER", 30, {"SPLASH"});
  w.begin(w.battle({moss}, {ember}, true));
  // Set after begin(), so the box still shows full HP while a single hit is enough to win.
  ember->hp = 1;
  const int full = w.state->shown->enemy->hp;
  EXPECT_EQ(w.state->chooseMenu("fight"), "");
  w.until([&] { return w.state->phase == "moves"; });
  EXPECT_EQ(w.state->chooseMove(1), "");

  std::vector<std::string> told;  // each text, with both status boxes at that moment
  w.until(
      [&] {
        const ShownBattler &own = *w.state->shown->player, &other = *w.state->shown->enemy;
        const std::string line = w.state->message.value_or("");
        // Skips a text that is still standing, so each line keeps the boxes as they were when it
        // first appeared. The end, an empty stack, is tested only when there is nothing new to
        // note.
        if (line.empty() || (!told.empty() && told.back().starts_with(line + " |"))) return w.game->stack->states.empty();
        told.push_back(line + " | L" + std::to_string(own.level) + (other.hp == full ? " unhurt" : other.inside ? " gone" : " hurt"));
        return false;
      },
      "a");
  const std::vector<std::string> expected = {
      "Moss\nused PRIORITY_HIT! | L5 unhurt",      "It's not very\neffective… | L5 hurt", "Enemy Ember fainted! | L5 gone",
      "Moss gained 617 EXP. Points! | L5 gone",    "Moss grew to level 9! | L9 gone",     "1, 2 and… | L9 gone",
      "Poof! Moss forgot PRIORITY_HIT! | L9 gone", "Moss learned MIST! | L9 gone"};
  EXPECT_EQ(told, expected);
  EXPECT_EQ(moss->move(1)->id, "MIST");
  // Goes on pressing after the end, to show that the outcome is reported just once.
  for (int i = 0; i < 100; ++i) w.step("a");
  EXPECT_EQ(w.ends, std::vector<std::string>{"win"});
}

TEST(BattleState, GoesOnWhenAScreenIsClosedWithoutAnAnswer) {
  Watched w;
  // A plain screen that does nothing takes the place of the party menu, so closing it from outside
  // is the only way on.
  w.game->screens.builtIn("Gen2PartyMenu", {.make = [](core::Game&, Args) { return make<core::ScreenState>(); }});
  w.begin(w.battle({w.creature("MOSS", 20)}, {w.creature("EMBER", 20)}, true));
  w.state->chooseMenu("party");
  w.until([&] { return w.state->phase == "ask"; });
  w.game->stack->pop();
  w.until([&] { return w.state->phase == "menu"; });
}

TEST(BattleState, ACursorThatAModLostStaysInTheMenu) {
  Watched w;
  w.begin(w.battle({w.creature("MOSS", 20)}, {w.creature("EMBER", 20)}, true), std::make_shared<Recorded>());
  // Far beyond the menu's last entry, 4, where the cursor must end up after the next button.
  ASSERT_TRUE(w.state->set("menuIndex", 1000));
  w.step("a");
  EXPECT_EQ(w.state->menuIndex, 4);
}

TEST(BattleState, NoMoveIsLostBecauseAModLostTheCursor) {
  Watched w;
  const Ref<Dez> moss = w.creature("MOSS", 20, {"TACKLE", "REST"});
  w.begin(w.battle({moss}, {w.creature("EMBER", 20)}, true));
  w.state->chooseMenu("fight");
  w.until([&] { return w.state->phase == "moves"; });
  w.step("select");
  // Moves the cursor far past the two moves between the two presses of select. The second press
  // must neither lose a move nor add an empty slot.
  ASSERT_TRUE(w.state->set("moveIndex", 1000));
  w.step("select");
  EXPECT_TRUE(moss->move(1) && moss->move(1)->id == "TACKLE");
  EXPECT_EQ(moss->moveCount(), 2);
}

TEST(BattleState, LeavesNothingBehindWhenItIsCutShort) {
  Watched w;
  const Ref<Dez> moss = w.creature("MOSS", 20);
  auto driver = std::make_shared<Recorded>();
  driver->events = {event("message", sides::PLAYER, [](auto& e) { e.text = "A long story."; })};
  w.begin(w.battle({moss}, {w.creature("EMBER", 20)}, true), driver);
  volatileOf(*moss).focusEnergy = true;
  w.state->chooseMenu("run");
  w.until([&] { return w.state->message == "A long story."; });
  // Removes the screen in the middle of a turn, while its message still stands. What the battle
  // had attached to the creature must go with it, though no end was reached.
  w.game->stack->clear();
  EXPECT_FALSE(moss->volatiles && moss->volatiles->focusEnergy);
  // Gives up the test's own reference before the check, so that a report made while the screen is
  // destroyed would be noticed too.
  w.state = nullptr;
  EXPECT_TRUE(w.ends.empty());
}

}  // namespace gen2
