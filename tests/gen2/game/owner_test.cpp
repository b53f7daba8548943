// An edition from its first notice to its end, as a player without a screen would play it.
#include <gmock/gmock.h>

#include "gen2/game/edition_fixture.hpp"
#include "gen2/session/clock.hpp"
#include "tests/save/older/older.hpp"

namespace gen2 {
namespace {

using events::Hook;

TEST_F(EditionTest, TheTitlesLeadRound) {
  boot();
  EXPECT_EQ(top(), "Gen2CopyrightSplash");
  frames(151);
  EXPECT_EQ(top(), "Gen2OrlenbyPresents");
  frames(121);
  EXPECT_EQ(top(), "Gen2PellanIntro");
  press("b");
  EXPECT_EQ(top(), "Gen2TitleState");
  frames(60 * 60 + 2);  // without any press
  EXPECT_EQ(top(), "Gen2CopyrightSplash");
  frames(151);
  press("a");  // on the splash: skips the movie
  ASSERT_EQ(top(), "Gen2TitleState");
  press("start");
  EXPECT_EQ(game->stack->states[0]->screenId, "Gen2MainMenu");
  press("down");
  press("a");
  EXPECT_EQ(top(), "Gen2OptionsMenu");
  press("b");
  EXPECT_EQ(game->stack->states[0]->screenId, "Gen2MainMenu");
  EXPECT_EQ(game->options, game->save->get("options").table());
}

TEST_F(EditionTest, NothingBeginsInSilence) {
  boot();
  const Value audio = game->data->get("audio");
  for (const char* scene : {"intro", "title", "speech"}) EXPECT_TRUE(audio["songs"][audio["special"][scene].text()].isTable()) << scene;
}

TEST_F(EditionTest, HowFastItRuns) {
  play();
  auto steps = [&](double dt) {
    const int before = game->logicStep;
    game->update(dt);
    return game->logicStep - before;
  };
  game->options->set("speed", 7);
  EXPECT_EQ(game->logicSpeed(), 7);  // a stored speed is used as it is
  EXPECT_EQ(steps(1 / 60.0), 7);
  Value answer = 7;
  bench.runtime.wrap(
      Hook::CoreLogicSpeed, [&](events::Next, Args) { return Results(answer); }, "mod");
  EXPECT_EQ(game->logicSpeed(), 4);  // a mod's speed must be one of the speed levels
  answer = 1;
  EXPECT_EQ(steps(1), 2);  // a long stall is not made up for
  game->speedOverride = 10;
  EXPECT_EQ(game->logicSpeed(), 10);
  game->linkSession = true;
  EXPECT_EQ(game->logicSpeed(), 1);
  game->linkSession = 4;  // a spectator who is late
  EXPECT_EQ(steps(1 / 60.0), 4);
  const Value before = game->options->get("speed");
  key("1");
  EXPECT_EQ(game->options->get("speed"), before);
  game->linkSession = {};
  key("1");
  EXPECT_NE(game->options->get("speed"), before);
}

TEST_F(EditionTest, AnOlderSaveGoesOnAsItWas) {
  tests::putOlderSave(bench.persistence, "save_ostrel.tdat");
  boot();
  game->continueGame(saves->load().record);
  rest();
  EXPECT_EQ(world().map->id, "LANE");
  EXPECT_EQ(game->save->get("player")["money"], 3600);
  EXPECT_EQ(game->save->get("inventory")["KIV_BALL"], 5);
  const Ref<Dez> first = Dez::at(game->save->child("party"), 1);
  ASSERT_TRUE(first);
  EXPECT_EQ(first->species, "DEZ_003");
  EXPECT_EQ(first->level, 7);
  EXPECT_TRUE(game->writeSave());
}

// The union room's map is built when the player first goes in: at the title there is none.
TEST_F(EditionTest, WhoeverSavedInTheUnionRoomGoesOnAtItsDesk) {
  play();
  game->save->set("unionOrigin", table({{"map", "YARD"}, {"x", 5}, {"y", 6}, {"facing", "down"}}));
  ASSERT_TRUE(game->writeSave());
  const Ref<Table> record = saves->load().record;
  record->child("position").set("map", "UNION_ROOM");
  ASSERT_TRUE(saves->save(*record));
  boot();
  frames(151);
  // Past the splash and the title.
  press("a");
  press("start");
  ASSERT_EQ(game->stack->states[0]->screenId, "Gen2MainMenu");
  press("a");
  rest();
  EXPECT_EQ(world().map->id, "YARD");
}

TEST_F(EditionTest, WhoeverHasJustSavedLosesNothing) {
  play();
  EXPECT_TRUE(game->unsaved());
  ASSERT_TRUE(game->writeSave());
  frames(300);
  EXPECT_FALSE(game->unsaved());
  const int before = world().player->cellX * 1000 + world().player->cellY;
  for (const char* way : {"left", "up", "right", "down"}) walk(way);
  walk("left");
  ASSERT_NE(world().player->cellX * 1000 + world().player->cellY, before);
  EXPECT_TRUE(game->unsaved());
}

TEST_F(EditionTest, KeysAreBoundAnew) {
  play();
  game->showOptions([this] { game->stack->pop(); });
  // Over CANCEL to the last row.
  press("up");
  press("up");
  press("a");
  ASSERT_EQ(top(), "Gen2ControlsMenu");
  for (int i = 0; i < 4; ++i) press("down");
  press("a", 3);
  key("k");
  frames(2);
  EXPECT_EQ(game->options->get("bindings")["a"]["key"], "k");
  press("b");
  press("b");
  EXPECT_EQ(top(), "");
  game->handle(host::Event::key("k"));
  EXPECT_TRUE(bench.input->isDown("a"));
}

// Controls of a skin that are not buttons.
struct Skin : core::TouchOverlay {
  void init(core::Game*, std::function<void(std::string_view, bool)> handler, std::function<bool()>) override { tell = std::move(handler); }
  void applyOptions(const Value&) override {}
  bool touchpressed(int, double, double) override { return false; }
  void touchmoved(int, double, double) override {}
  void touchreleased(int, double, double) override {}
  void reset() override {}
  void noteGamepad() override {}
  void joystickremoved() override {}
  void draw() override {}
  std::function<void(std::string_view, bool)> tell;
};

TEST_F(EditionTest, ASkinHasItsOwnControls) {
  Skin skin;
  touch = &skin;
  play();
  skin.tell("fast_forward_hold", true);
  EXPECT_EQ(game->logicSpeed(), 4);
  skin.tell("fast_forward_hold", false);
  EXPECT_EQ(game->logicSpeed(), 1);
  skin.tell("fast_forward_toggle", true);
  EXPECT_EQ(game->logicSpeed(), 2);
  for (int i = 0; i < 2; ++i) skin.tell("menu", true);
  EXPECT_EQ(game->stack->states.size(), 1u);
  EXPECT_EQ(top(), "Gen2OptionsMenu");
  press("b");
  EXPECT_EQ(top(), "");
  skin.tell("soft_reset", true);
  EXPECT_EQ(top(), "Gen2CopyrightSplash");
  game = nullptr;  // destroyed before its overlay
}

// A quick save works only on the map, and only while nothing is under way.
TEST_F(EditionTest, AQuickSaveIsNeverHalfOfSomething) {
  auto stored = [&] { return bench.persistence.files.contains("save_ostrel.tdat"); };
  boot();
  key("f1");
  EXPECT_FALSE(stored());
  play();
  game->say("A word.");
  key("f1");
  EXPECT_FALSE(stored());
  game->stack->clear();
  frames(1);
  key("f1");
  ASSERT_TRUE(stored());
  const int x = world().player->cellX;
  walk("right");
  ASSERT_EQ(world().player->cellX, x + 1);
  game->say("Another one.");
  key("f2");
  EXPECT_EQ(world().player->cellX, x + 1);
  game->stack->clear();
  frames(1);
  key("f2");
  EXPECT_EQ(world().player->cellX, x);
}

// The union room's desk, a trade and the hall of fame save without a question; the menu has asked.
TEST_F(EditionTest, ANewGameLeavesTheOlderOneAlone) {
  for (const int id : {1, 2, 3}) {
    play();
    game->save->set("player", table({{"name", "ANA"}, {"id", id}}));
    if (id == 3) saves->replacePreviousGame(*game->save);
    ASSERT_TRUE(game->writeSave());
  }
  const auto slots = saves->listSlots(saves->edition());
  ASSERT_EQ(slots.size(), 2u);
  EXPECT_EQ(saves->load().record->get("player")["id"], 3);
  saves->setActiveSlot(saves->edition(), slots[0].id);
  EXPECT_EQ(saves->load().record->get("player")["id"], 1);
}

// The new game's speech still waits for an answer: it must not go on over the game that was loaded.
TEST_F(EditionTest, ALoadedGameEndsTheSpeechOfANewOne) {
  play();
  key("f1");
  const Value offset = game->save->get("clock")["offset"], name = game->save->get("player")["name"];
  game->returnToTitle();
  game->newGame();
  for (int i = 0; i < 2000 && top() != "Gen2HourPicker"; ++i) press("a", 2);
  ASSERT_EQ(top(), "Gen2HourPicker");
  press("up");
  key("f2");
  const World* loaded = &world();
  frames(120);
  EXPECT_TRUE(free()) << top();
  EXPECT_EQ(&world(), loaded);
  EXPECT_EQ(game->save->get("clock")["offset"], offset);
  EXPECT_EQ(game->save->get("player")["name"], name);
}

TEST_F(EditionTest, AModsTornRowOfPeopleSpoilsNoSave) {
  play();
  world().map->def->get("objects").table()->append("torn");
  key("f1");
  EXPECT_TRUE(bench.persistence.files.contains("save_ostrel.tdat"));
  key("f2");
  rest();
}

TEST_F(EditionTest, OnlyAScreenWithAStepStopsTheWorld) {
  play();
  auto steps = [&] { return game->save->get("playTime")["frames"].whole(); };
  const Value nothing = function([](Args) { return Results(); });
  for (const char* operation : {"draw", "update"}) {
    game->stack->push(core::screenFrom(bench.runtime, table({{operation, nothing}})));
    const int before = steps();
    frames(3);
    const bool goesOn = operation == std::string("draw");
    EXPECT_EQ(steps() - before, goesOn ? 3 : 0) << operation;
    EXPECT_EQ(game->quickSaveAllowed(), goesOn) << operation;
    game->stack->pop();
  }
  for (const char* operation : {"update", "draw"}) game->stack->push(core::screenFrom(bench.runtime, table({{operation, nothing}})));
  EXPECT_FALSE(game->quickSaveAllowed()) << "a menu is open below the picture";
}

// The mod that brought the map has gone.
TEST_F(EditionTest, OneCanLeaveWithoutAWorld) {
  play();
  key("f1");
  game->data->get("gen2Maps").table()->set(Value(world().map->id), Value());
  bool left = false;
  game->onExit = [&] { left = true; };
  key("f2");
  ASSERT_EQ(game->phase, "error");
  key("escape");
  EXPECT_TRUE(left);
}

// Resets in the first step in which all four are held, whatever lies over the map.
TEST_F(EditionTest, FourButtonsBeginAgain) {
  play();
  press("start");
  ASSERT_EQ(top(), "Gen2StartMenu");
  for (const char* button : {"a", "b", "start"}) bench.input->sourcePress(button, "test");
  frames(1);
  EXPECT_NE(top(), "Gen2CopyrightSplash");
  bench.input->sourcePress("select", "test");
  frames(1);
  EXPECT_EQ(top(), "Gen2CopyrightSplash");
  EXPECT_EQ(game->stack->states.size(), 1u);
  EXPECT_EQ(game->overworld(), nullptr);
  EXPECT_FALSE(bench.input->isDown("a"));
}

// All healing centres share one upper floor.
TEST_F(EditionTest, ASaveUpstairsLeadsBackToTheSameCentre) {
  play();
  stand("CENTRE", 1, 3, "left");
  walk("left");
  ASSERT_EQ(world().map->id, "KIVCENTER_2F");
  walk("right");
  world().set("EVENT_OF_THE_TEST");
  const int hour = Clock::now(*game).hour;
  std::vector<std::string> people;
  for (const Ref<Actor>& npc : world().npcs) people.emplace_back(npc->name());
  ASSERT_TRUE(game->writeSave());

  boot();
  frames(151);
  press("a");
  press("start");
  press("a", 5);
  ASSERT_TRUE(free()) << top();
  EXPECT_EQ(world().map->id, "KIVCENTER_2F");
  EXPECT_EQ(world().player->cellX, 1);
  EXPECT_TRUE(world().has("EVENT_OF_THE_TEST"));
  EXPECT_EQ(Clock::now(*game).hour, hour);
  std::vector<std::string> found;
  for (const Ref<Actor>& npc : world().npcs) found.emplace_back(npc->name());
  EXPECT_EQ(found, people);
  walk("left");
  EXPECT_EQ(world().map->id, "CENTRE");
}

}  // namespace
}  // namespace gen2
