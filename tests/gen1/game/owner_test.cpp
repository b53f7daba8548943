// An edition from its boot to its end, as a player without a screen would play it.
#include "gen1/game/owner_fixture.hpp"

namespace gen1 {
namespace {

using events::Event;
using events::Hook;
using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(OwnerTest, BootsInOrder) {
  std::vector<std::string> order;
  // Notes each event together with the height of the stack, so "ready0" also says that no screen
  // was there yet. Both events come during the boot, which is why the listeners are set before it.
  auto note = [&](Event event, const char* name) {
    bench.runtime.listen(
        event, [&order, this, name](const Value&) { order.push_back(name + std::to_string(game->stack->states.size())); }, 0, "mod");
  };
  note(Event::SaveCreated, "created");
  note(Event::GameReady, "ready");
  boot();
  EXPECT_THAT(order, ElementsAre("created0", "ready0"));
  EXPECT_EQ(top(), "IntroMovie");
  // The game and its save share one options table, so a change made through either is seen by
  // both.
  EXPECT_EQ(game->options, game->save->get("options").table());
  frames(2);
  EXPECT_EQ(top(), "TitleState");

  // A missing table has to stop the boot with an error instead of leaving a game that lacks its
  // moves.
  bench.cache.files.erase("data/generated/moves.tdat");
  EXPECT_THROW(boot(), std::runtime_error);
}

// Title, speech, names, walking, saving; then the program restarts and continues the game.
TEST_F(OwnerTest, ContinuesWhereOneSaved) {
  pressThroughTitle();
  EXPECT_EQ(game->stack->states[1]->screenId, "IntroSpeech");
  // Two rounds, first for the player's name and then for the rival's, which are found again below
  // as MIRA and TOM.
  for (int i = 0; i < 2; ++i) {
    read();
    press("da");  // the name below "NEW NAME"
  }
  read();
  ASSERT_EQ(game->stack->top(), game->overworld);
  EXPECT_EQ(world().player->facing, "left");
  hold("right", 20);
  frames(8);
  press("s");
  press("dda");  // SAVE
  read();
  press("a");
  read();
  press("b");
  ASSERT_EQ(game->stack->top(), game->overworld);
  const std::string saved = SaveSerializer::encode(game->save).value();
  const int x = world().player->cellX;
  EXPECT_GT(x, 2);
  hold("right", 8);  // these steps are not saved

  // The same presses now lead to the map without a speech, because there is a save to continue.
  pressThroughTitle();
  ASSERT_EQ(game->stack->top(), game->overworld) << top();
  EXPECT_EQ(world().player->cellX, x);
  // He looked to the right when he saved, but continuing from the title turns him down.
  EXPECT_EQ(world().player->facing, "down");
  EXPECT_EQ(game->save->get("player")["name"], "MIRA");
  EXPECT_EQ(game->save->get("player")["rival"], "TOM");
  // Play time has run on since the save was continued, so it is set back before the whole records
  // are compared.
  game->save->set("playTime", (*SaveSerializer::decode(saved))->get("playTime"));
  EXPECT_EQ(SaveSerializer::encode(game->save).value(), saved);

  EXPECT_FALSE(game->unsaved()) << "he only looked in";

  key("f2");
  EXPECT_EQ(world().player->facing, "right");  // a quick load keeps the player's direction
}

// The same presses in the same logic steps, whatever the speed: the same game.
TEST_F(OwnerTest, SpeedChangesNothing) {
  auto play = [&](int speed) {
    // Both runs need the same start: no files left by the other one and a generator with the same
    // seed.
    bench.persistence.files.clear();
    chance = SeededRandom(7);
    boot();
    game->speedOverride = speed;
    int walked = 0, naming = 0;
    // The buttons are pressed from inside the logic step and timed by its number, not by the
    // frame. At speed 200 one frame holds many steps, and presses made between frames would fall
    // on other steps than at speed 1.
    bench.runtime.wrap(
        Hook::InputStep,
        [&](events::Next, Args) {
          auto tap = [&](const char* button) {
            bench.input->sourcePress(button, "test");
            bench.input->sourceRelease(button, "test");
          };
          // Away from the map, a comes at every 24th step and start halfway between two of them,
          // which gets through any text, menu or name on the way.
          if (game->stack->top() != game->overworld) {
            if (game->logicStep % 24 == 0) tap("a");
            // Counts the steps spent on the naming screen. As a comes every 24 steps, more than 30
            // of them hold at least one, so start is pressed only after a letter was entered.
            naming = top() == "NamingScreen" ? naming + 1 : 0;
            if (game->logicStep % 24 == 12 && (naming == 0 || naming > 30)) tap("start");  // a name needs at least one letter
          } else if (++walked < 300) {
            // Walks 35 steps to the right and then 35 to the left, over and over; the button of
            // the other direction is released in the same step.
            if (walked % 70 < 35)
              bench.input->sourcePress("right", "test");
            else
              bench.input->sourceRelease("right", "test");
            if (walked % 70 >= 35)
              bench.input->sourcePress("left", "test");
            else
              bench.input->sourceRelease("left", "test");
          } else {
            // From step 300 on nothing is held, so that a movement under way can end before the
            // capture, which is refused while the player moves.
            bench.input->reset();
          }
          return Results();
        },
        "script");
    // A fast frame can carry the count well past 310, but nothing is pressed by then, so the extra
    // steps leave only play time behind.
    for (int frame = 0; walked < 310; ++frame) {
      // Ends a run whose presses get stuck on some screen, and names that screen.
      if (frame > 20000) throw std::runtime_error("the presses lead nowhere: " + top());
      game->update(1 / 60.0);
    }
    // Play time and the playthrough's id are blanked before encoding, because they may differ
    // between two runs that were played alike.
    auto record = Checkpoint::capture(*game);
    EXPECT_TRUE(record) << record.error().message;
    (*record)->child("save").set("playTime", {});
    (*record)->child("save").child("meta").set("playthroughId", "");
    (*record)->child("identity").set("playthroughId", "");
    return SaveSerializer::encode(*record).value();
  };
  const std::string slow = play(1);
  EXPECT_THAT(slow, HasSubstr("luck"));
  EXPECT_EQ(play(200), slow);
}

TEST_F(OwnerTest, TheLadderOfSpeeds) {
  newGame();
  auto speed = [&] { return game->logicSpeed(); };
  // The level is the number of logic steps in one frame, so at level 4 an update of a sixtieth of
  // a second takes logicStep on by 4.
  for (int level : core::GameSpeed::LEVELS) {
    game->options->set("speedOverworld", level);
    EXPECT_EQ(speed(), level);
    int before = game->logicStep;
    game->update(1 / 60.0);
    EXPECT_EQ(game->logicStep - before, level);
  }
  Value answer;
  bench.runtime.wrap(
      Hook::CoreLogicSpeed, [&](events::Next, Args) { return Results(answer); }, "mod");
  // What a mod answers is brought onto the ladder: 7 comes down to 4, while 0, nothing and a text
  // all become 1. 50 is a level itself and stays.
  const std::pair<Value, int> answers[] = {{7, 4}, {0, 1}, {Value(), 1}, {"fast", 1}, {50, 50}};
  for (const auto& [said, taken] : answers) {
    answer = said;
    EXPECT_EQ(speed(), taken) << toText(said);
  }
  // The mod still answers 50 here, so the override goes before the hook.
  game->speedOverride = 10;
  EXPECT_EQ(speed(), 10);
  // A link session goes before the override as well, since both sides have to run at the same
  // pace.
  game->linkSession = true;
  EXPECT_EQ(speed(), 1);
  game->linkSession = {};

  // A minigame that begins in a fast frame ends that frame.
  auto minigame = make<core::ScreenState>();
  minigame->isMinigame = true;
  // The override of 10 still holds, so the frame would take ten steps. The minigame arrives in the
  // third, and the count must stop there.
  int begun = game->logicStep + 3;
  bench.runtime.wrap(
      Hook::InputStep,
      [&](events::Next, Args) {
        if (game->logicStep == begun) game->stack->push(minigame);
        return Results();
      },
      "mod");
  game->update(1 / 60.0);
  EXPECT_EQ(game->logicStep, begun);
  // While the minigame is on top even the override of 10 does not count.
  EXPECT_EQ(speed(), 1);
}

TEST_F(OwnerTest, TheChordLeadsBackToTheTitle) {
  newGame();
  hold("right", 10);
  game->screens.push(*game, "TrainerCard");
  // All four buttons of the chord go down together and stay down for the rest of the test.
  for (const char* button : {"a", "b", "start", "select"}) bench.input->sourcePress(button, "test");
  frames(1);
  // A screen that opens while the chord is held does not start the count again: 1 + 14 frames are
  // not enough, and the next one, the sixteenth, leads to the title.
  game->screens.push(*game, "TrainerCard");
  frames(14);
  EXPECT_NE(top(), "TitleState");
  frames(1);
  EXPECT_EQ(top(), "TitleState");
  EXPECT_EQ(game->stack->states.size(), 1u);
  // The buttons were not let go, so the return itself must have cleared them; otherwise the held a
  // would act on the title.
  EXPECT_FALSE(bench.input->isDown("a"));
}

TEST_F(OwnerTest, SavesOnlyWhatWasPlayed) {
  newGame();
  hold("right", 20);
  frames(8);
  key("f1");
  // Reads from storage every time, so it shows what was really written and not what the game
  // holds.
  auto stored = [&] { return saves->load().record; };
  ASSERT_TRUE(stored());
  const double x = stored()->get("player")["x"].number();
  EXPECT_EQ(x, world().player->cellX);

  // Takes the player away from the saved place, so that a save that should have been refused would
  // show as another x.
  hold("left", 20);
  game->screens.push(*game, "TrainerCard");
  key("f1");  // refused: a screen is open
  game->stack->pop();
  bench.input->sourcePress("left", "test");
  frames(3);
  key("f1");  // refused: the player is walking
  bench.input->sourceRelease("left", "test");
  EXPECT_EQ(stored()->get("player")["x"], x);
  game->returnToTitle();
  key("f1");  // refused: there is no running game at the title
  EXPECT_EQ(stored()->get("player")["x"], x);
  // Loading works from the title, though saving there does not.
  key("f2");
  EXPECT_EQ(world().player->cellX, x);
}

TEST_F(OwnerTest, ANewGameLeavesTheOlderOneAlone) {
  // Both games are saved in this scope, so its list of slots shows whether the second has
  // overwritten the first.
  const save::Scope scope = saves->edition();
  newGame();
  const Value older = game->save->get("player")["id"];
  key("f1");
  game->startNewGame({.intro = false});
  const Value newer = game->save->get("player")["id"];
  ASSERT_FALSE(newer == older);
  // Saving three times must fill one new slot, not three, and leave the older game's slot as it
  // is.
  for (int i = 0; i < 3; ++i) key("f1");
  EXPECT_EQ(saves->load().record->get("player")["id"], newer);
  auto slots = saves->listSlots(scope);
  ASSERT_EQ(slots.size(), 2u);
  saves->setActiveSlot(scope, slots[0].id);
  EXPECT_EQ(saves->load().record->get("player")["id"], older);
}

TEST_F(OwnerTest, WhatWasPlayedIsNotLostWithoutAQuestion) {
  int restarts = 0;
  // A restart is only counted, so the test can go on after it.
  lend = [&](core::Services& s) { s.restart = [&] { ++restarts; }; };
  newGame();
  std::string asked;
  std::function<void()> agree;
  // Stands in for the question to the player: it notes the label of the answer and keeps the
  // action. Nothing is lost until agree() is called, which is what the checks before and after it
  // compare.
  game->askFirst = [&](const core::ServiceOwner::Loss& loss, std::function<void()> then) {
    asked += loss.answer;
    agree = std::move(then);
  };
  key("f2");  // nothing has changed since the last save
  EXPECT_EQ(asked, "");
  EXPECT_TRUE(game->unsaved());
  key("f1");
  // 200 frames add play time and nothing else, and that alone is not worth a question.
  frames(200);
  EXPECT_FALSE(game->unsaved()) << "nothing has happened but time";
  const int x = world().player->cellX;
  hold("right", 8);
  frames(8);
  ASSERT_NE(world().player->cellX, x);
  EXPECT_TRUE(game->unsaved());
  key("f2");
  EXPECT_EQ(asked, "Go back");
  EXPECT_NE(world().player->cellX, x);
  agree();
  EXPECT_EQ(world().player->cellX, x);

  // The first f10 opens the manager, a changes the safe mode, and the second f10 closes it. Such a
  // change needs a restart, so leaving asks first.
  key("f10");
  press("a");  // safe mode
  key("f10");
  EXPECT_EQ(game->stack->top(), game->overworld);
  // The labels are added up, so this says that there was one question for each of the two losses
  // and no third.
  EXPECT_EQ(asked, "Go backRestart");
  EXPECT_EQ(restarts, 0);
  agree();
  EXPECT_EQ(restarts, 1);

  game->returnToTitle();  // no game is running
  // The same presses now restart without a question, as no game is running that could be lost.
  key("f10");
  press("a");
  key("f10");
  EXPECT_EQ(restarts, 2);
}

TEST_F(OwnerTest, NothingIsCalledSavedThatWasNot) {
  newGame();
  int captured = 0;
  bool allowed = false;
  // While not allowed, the hook answers false and does not call next, so the write itself is not
  // reached.
  bench.runtime.wrap(
      Hook::SaveWrite, [&](events::Next next, Args a) { return allowed ? next(a) : Results(false); }, "mod");
  bench.runtime.listen(
      Event::SaveWriting,
      [&](const Value& payload) {
        ++captured;
        // The change is made in the record that is about to be written, and it must be found in
        // storage afterwards.
        payload["save"]["modData"].table()->set("mod", table({{"kept", 1}}));
      },
      0, "mod");
  EXPECT_FALSE(game->writeSave());
  // A refused write must not be announced either, or mods would prepare for a save that does not
  // come.
  EXPECT_EQ(captured, 0);
  EXPECT_FALSE(saves->load().record);
  allowed = true;
  EXPECT_TRUE(game->writeSave());
  EXPECT_EQ(saves->load().record->get("modData")["mod"]["kept"], 1);

  bench.persistence.fault = tests::MemoryFs::Fault::Refused;
  // Storage fails from its next operation on, and for so many that trying again cannot help.
  // writeSave then has to report the failure.
  bench.persistence.failFrom = bench.persistence.operations + 1;
  bench.persistence.failCount = 1000;
  EXPECT_FALSE(game->writeSave());
}

TEST_F(OwnerTest, ModStorageFollowsTheSave) {
  bench.runtime.listen(
      Event::SaveCreated,
      [](const Value& payload) {
        // Adds one to whatever the new save already holds. If storage were carried over from one
        // game to the next, the second would count 2.
        Table& data = *payload["save"]["modData"].table();
        data.set("count", data.get("count").number() + 1);
      },
      0, "mod");
  boot();
  // Both have to be the same table: what a mod writes into its storage is then in the save without
  // any copying.
  EXPECT_EQ(game->loader->modSave, game->save->get("modData").table());
  EXPECT_EQ(game->loader->modSave->get("count"), 1);
  game->startNewGame({.intro = false});
  EXPECT_EQ(game->loader->modSave->get("count"), 1);  // nothing is left of the session before
  EXPECT_EQ(game->loader->modSave, game->save->get("modData").table());
}

TEST_F(OwnerTest, KeysHaveTheirOrder) {
  newGame();
  // Joins the level for the map and the one for menus, so "22" means 2 and 2, not twenty-two.
  auto levels = [&] { return toText(game->options->get("speedOverworld")) + toText(game->options->get("speedMenu")); };
  key("0");
  EXPECT_EQ(levels(), "11");
  key("1");
  EXPECT_EQ(levels(), "22");
  EXPECT_EQ(saves->loadOptions()->get("speedBattle"), 2);
  // 200 is the top of the ladder, and from there the key goes round to 1.
  game->options->set("speedOverworld", 200);
  key("1");
  EXPECT_EQ(levels(), "11");
  // A link session runs at speed 1, so the key must leave the stored levels alone.
  game->linkSession = true;
  key("1");
  EXPECT_EQ(levels(), "11");
  game->linkSession = {};

  // Returns true for every key, by which a screen claims it. Such a screen comes before the
  // owner's own keys, so neither the speed nor the manager reacts.
  struct Greedy : core::ScreenState {
    bool onKeyPressed(std::string_view key) override {
      taken += key;
      return true;
    }
    std::string taken;
  };
  auto greedy = make<Greedy>();
  game->stack->push(greedy);
  key("1");
  key("f10");
  EXPECT_EQ(greedy->taken, "1f10");
  EXPECT_EQ(levels(), "11");
  game->stack->pop();

  key("f10");
  EXPECT_EQ(top(), "ManagerState");
  key("f10");
  EXPECT_EQ(game->stack->top(), game->overworld);

  // The hook answers for the key 1 without calling next, so the owner does not get to see it.
  bench.runtime.wrap(
      Hook::InputKey, [&](events::Next next, Args a) { return argument(a, 1)["key"] == "1" ? Results() : next(a); }, "mod");
  key("1");
  EXPECT_EQ(levels(), "11");
  // f1 would save the game, but once bound to a it acts as that button. The arrow keys below still
  // work, so a binding adds to the usual keys.
  game->options->set("bindings", table({{"a", table({{"key", "f1"}})}}));
  game->applyOptions();
  game->handle(host::Event::key("f1"));
  EXPECT_TRUE(bench.input->isDown("a")) << "the player's own choice comes first";
  game->handle(host::Event::key("right"));
  EXPECT_TRUE(bench.input->isDown("right"));
  // The release of a held key does not reach a window without focus, so losing it has to let go of
  // every button.
  game->handle(host::Event::focus(false));
  EXPECT_FALSE(bench.input->isDown("right"));
}

// A tool may replace the object from which buttons are read; it needs only `step`.
TEST_F(OwnerTest, ToolsTakeTheSeatOfTheButtons) {
  newGame();
  EXPECT_EQ(game->get("input").object(), bench.input.get());
  int asked = 0;
  // The table has nothing but step. It is asked once for each frame, as each of these frames has
  // one logic step.
  game->set("input", table({{"step", function([&](Args) { ++asked; })}}));
  frames(3);
  EXPECT_EQ(asked, 3);
  // The owner keeps its own input beside the one a tool has put in the seat.
  EXPECT_TRUE(game->input);
}

// On-screen controls that keep every touch that begins on their left half.
struct HalfOverlay : core::TouchOverlay {
  std::string log;
  void init(core::Game*, std::function<void(std::string_view, bool)> handler, std::function<bool()>) override {
    // Keeps the owner's handler, so that the test can act as a button on the screen.
    hotkey = std::move(handler);
  }
  void applyOptions(const Value&) override {}
  // Returning true claims the touch for the overlay, here with x below 80; the game is not told of
  // it.
  bool touchpressed(int, double x, double) override { return x < 80; }
  void touchmoved(int, double, double) override {}
  void touchreleased(int, double, double) override {}
  void reset() override { log += "r"; }
  void noteGamepad() override { log += "g"; }
  void joystickremoved() override { log += "-"; }
  void draw() override {}
  std::function<void(std::string_view, bool)> hotkey;
};

TEST_F(OwnerTest, PadsAndPointers) {
  HalfOverlay overlay;
  lend = [&](core::Services& s) { s.touch = &overlay; };
  newGame();
  auto press = [&](const char* button, bool down = true) { game->handle(host::Event::pad(button, down)); };
  auto push = [&](const char* axis, double value) { game->handle(host::Event::padAxis(axis, value)); };
  using Kind = host::Event::Kind;
  auto speed = [&] { return game->options->get("speedOverworld").whole(1); };
  press("rightshoulder");
  EXPECT_EQ(speed(), 2);
  // A pull that wavers must not count again each time it passes the same point. Falling from 0.9
  // to 0.3 and rising to 0.5 is still one pull, so the speed ends at 4 and not higher.
  for (double pull : {0.3, 0.5, 0.9, 0.3, 0.5, 0.1, 0.5}) push("triggerright", pull);
  EXPECT_EQ(speed(), 4);
  // With back held the shoulder belongs to a chord and does not change the speed, which stays at 4
  // until back is released.
  press("back");
  press("rightshoulder");
  EXPECT_EQ(speed(), 4);
  press("back", false);
  std::string heard;
  bench.runtime.wrap(
      Hook::InputGamepad,
      [&](events::Next next, Args a) {
        heard += toText(argument(a, 1)["phase"]) + " ";
        return next(a);
      },
      "mod");
  push("leftx", -0.9);
  EXPECT_TRUE(bench.input->isDown("left"));
  EXPECT_EQ(heard, "axis ") << "a mod that moves the stick itself hears of it once";
  // The overlay heard of the pad and of resets, but not that a pad was removed.
  EXPECT_EQ(overlay.log.find_first_not_of("gr"), std::string::npos);

  // Holding fast forward replaces the override of 30 for as long as it lasts, and letting go must
  // bring the 30 back, not clear it.
  game->speedOverride = 30;
  overlay.hotkey("fast_forward_hold", true);
  EXPECT_EQ(game->logicSpeed(), 4);
  overlay.hotkey("fast_forward_hold", false);
  EXPECT_EQ(game->speedOverride, 30);

  std::string told;
  bench.runtime.wrap(
      Hook::InputPointer,
      [&](events::Next, Args a) {
        Value p = argument(a, 1);
        told += toText(p["phase"]) + ":" + toText(p["id"]) + "@" + toText(p["x"]) + " ";
        // Answers without calling next, so the pointers are only written down and do not reach the
        // screens.
        return Results(false);
      },
      "mod");
  // Who gets a touch is settled where it begins. Touch 1 starts at 10 and stays with the overlay
  // even at 200; touch 2 starts at 90 and stays with the game even at 20.
  game->handle(host::Event::touch(Kind::TouchPressed, 1, 10, 0));
  game->handle(host::Event::touch(Kind::TouchPressed, 2, 90, 0));
  game->handle(host::Event::touch(Kind::TouchMoved, 1, 200, 0));
  game->handle(host::Event::touch(Kind::TouchMoved, 2, 20, 0));
  game->handle(host::Event::mouse(Kind::MousePressed, 5, 0, 1));
  game->handle(host::Event::mouse(Kind::MousePressed, 5, 0, 2, true));
  game->handle(host::Event::touch(Kind::TouchReleased, 2, 21, 0));
  // Hiding the window cancels what is still down. That is the mouse alone, as touch 2 was released
  // and touch 1 was not the game's.
  game->handle(host::Event::visible(false));
  EXPECT_EQ(told, "pressed:2@90 moved:2@20 pressed:mouse@5 released:2@21 cancelled:mouse@5 ");
  game = nullptr;  // destroyed before its overlay
}

TEST_F(OwnerTest, ABrokenLinkEndsOnTheMap) {
  newGame();
  struct Failing : core::ScreenState {
    void update(double) override { throw std::runtime_error("no such battler"); }
  };
  // Ten failing screens, so that taking off just the topmost would only lead to the next failure.
  for (int i = 0; i < 10; ++i) game->stack->push(make<Failing>());
  // Without a link the error goes on to the caller; only a game that is linked may turn it into
  // the end of the link.
  EXPECT_THROW(game->update(1 / 60.0), std::runtime_error);
  game->linkNet = std::make_shared<core::LinkNet>();
  bool closed = false;
  game->linkNet->close = [&] { closed = true; };
  double played = game->save->get("playTime").number();
  game->update(1 / 60.0);
  EXPECT_TRUE(closed);
  EXPECT_FALSE(game->linkNet);
  // The map is at the bottom again with one screen above it; all ten failing ones are gone.
  EXPECT_EQ(game->stack->states.size(), 2u);
  EXPECT_EQ(game->stack->states[0], game->overworld);
  // The frame that failed adds no play time.
  EXPECT_EQ(game->save->get("playTime").number(), played);
}

TEST_F(OwnerTest, AReloadTakesNothingBecauseAModFailed) {
  newGame();
  // A species the edition does not know, as if the mod that brings it were missing.
  game->save->child("party").append(table({{"species", "OF_A_MOD"}, {"level", 5}}));
  press("s");
  EXPECT_FALSE(game->carry()) << "a menu is open";
  game->stack->pop();
  hold("right", 8);
  frames(8);
  const int x = world().player->cellX;
  const auto carried = game->carry();
  ASSERT_TRUE(carried) << carried.error();
  // Decodes the text anew on each call, so the attempt that fails cannot change what the second
  // one is given.
  auto record = [&] { return *SaveSerializer::decode(*carried); };

  boot();
  // An error is entered as if a mod had failed to load. The creature may belong to that mod, so
  // carrying on has to stop before it takes the creature out.
  game->loader->status->get("errors").table()->append(table({{"mod", "m"}, {"message", "m/main.lua:1: failed"}}));
  EXPECT_THROW(game->carryOn(record()), std::runtime_error);
  EXPECT_EQ(game->currentMapId(), "") << "until the mod is mended";
  boot();
  // This time no mod has failed, so the unknown species can be judged: the game goes on at the
  // same place and reports the loss.
  game->carryOn(record());
  EXPECT_EQ(world().player->cellX, x);
  EXPECT_EQ(top(), "QuarantineReport") << "the creature is really gone";
  EXPECT_FALSE(saves->load().record) << "no save was written";
}

TEST_F(OwnerTest, WhatASaveLostIsShown) {
  newGame();
  // The save is written with the unknown species in it; the creature is taken out and reported
  // only when the save is continued.
  game->save->child("party").append(table({{"species", "GONE"}, {"level", 5}}));
  ASSERT_TRUE(game->writeSave());
  pressThroughTitle();
  EXPECT_EQ(top(), "QuarantineReport");
  EXPECT_EQ(game->saveReport["lostMons"].table()->length(), 1u);
}

TEST_F(OwnerTest, NothingOutlivesTheGame) {
  pressThroughTitle();
  read();
  // Weak references do not keep their objects alive, so they show whether anything else still
  // does.
  Weak<core::ScreenState> map = game->overworld, speech = game->stack->states.back();
  Weak<Owner> owner = game;
  int popped = 0;
  bench.runtime.listen(
      Event::ScreenPopped, [&](const Value&) { ++popped; }, 0, "mod");
  bool runs = false;
  // A write that is still waiting must be carried out by the reset, or the options changed last
  // would be lost.
  bench.pacing.writes.schedule("options", [&] { runs = true; });
  game->reset();
  EXPECT_GT(popped, 1);
  EXPECT_TRUE(runs);
  EXPECT_FALSE(map);
  EXPECT_FALSE(speech);
  // The mod's listener has to go with the session, though the bench and its runtime live on.
  EXPECT_FALSE(bench.runtime.wants(Event::ScreenPopped));
  EXPECT_EQ(game->data->size(), 0u);
  game = nullptr;
  // This was the last reference the test held. If the owner were still alive, something it owns
  // would be holding on to it.
  EXPECT_FALSE(owner);
  // The clock belongs to the bench and outlives the game; running it now must not call into the
  // game that is gone.
  bench.pacing.fixedStep.update(1, 1);
}

}  // namespace
}  // namespace gen1
