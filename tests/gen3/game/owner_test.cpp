// An edition from its first picture to a saved game and back into it, as a player sees it.
#include "base/save_serializer.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/map.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/session/recording_field_port.hpp"
#include "tests/save/older/older.hpp"

namespace gen3 {

// Follows games from the title to a save and back, with button presses where the way matters and
// with direct calls such as newGame, saveGame and continueGame where only the result does. A game
// ends either by a second boot(), which makes a new owner over the same stored files, or by
// returnToTitle(), which keeps the owner and its loaded edition. Tests that look for leftovers of
// the last player need the second way. The frames between the steps give fades, pages and scripts
// time to finish.
TEST_F(OwnerTest, ContinuesWhereThePlayerSaved) {
  for (const char* edition : {"brakken", "torvane"}) {
    boot(edition);
    pressThroughTitle();
    // In the second pass the save of brakken is already stored, so this also shows that torvane
    // does not offer it.
    EXPECT_FALSE(game->boot->continueInfo);
    press("a");
    readUntil([&] { return game->stack->top() && game->stack->top()->screenId == "naming"; });
    readUntil([&] { return game->phase == "field"; });
    const std::string name = game->session->name;
    EXPECT_FALSE(name.empty());
    // On the isles a new game begins in the truck, in the dark between boxes, and the player is then led upstairs.
    const std::string home = game->catalog.newGameStart()->map;
    const bool rides = std::string_view(edition) == "torvane";
    EXPECT_EQ(game->session->map, rides ? "TN_TRUCK" : home);
    frames(100);
    EXPECT_EQ(game->fade->cover().a, rides ? 1 : 0);
    // The right map is not enough: the field must be unlocked and the fade over, or the start
    // button of saveByMenu would come too early.
    readUntil([&] { return game->session->map == home && !game->field->isLocked() && !game->fade->isActive(); });
    EXPECT_TRUE(game->unsaved());
    const uint32_t id = uint32_t(game->session->trainerId);
    saveByMenu();
    EXPECT_TRUE(game->stack->states.empty());
    frames(200);
    EXPECT_FALSE(game->unsaved()) << "nothing has happened but time";
    game->session->money = 1;  // after the save
    EXPECT_TRUE(game->unsaved());

    boot(edition);
    pressThroughTitle();
    ASSERT_TRUE(game->boot->continueInfo);
    EXPECT_EQ(game->boot->continueInfo->name, name);
    press("a");
    ASSERT_EQ(game->phase, "field");
    // The 3000 is what he had when he saved. The 1 was written later and must not come back.
    EXPECT_EQ(game->session->money, 3000);
    EXPECT_EQ(uint32_t(game->session->trainerId), id);
    frames(100);
    EXPECT_FALSE(game->unsaved()) << "he only looked in";

    // The four buttons have to be down together over several frames, so press() will not do, as it
    // releases before the update.
    for (const char* button : {"a", "b", "start", "select"}) input->sourcePress(button, "test");
    frames(20);
    for (const char* button : {"a", "b", "start", "select"}) input->sourceRelease(button, "test");
    ASSERT_TRUE(game->boot);
    EXPECT_EQ(game->boot->phase, Boot::Phase::TITLE);
    EXPECT_FALSE(game->session);
  }
}

// A save with an entry in the quest log continues by way of the quest_log phase. Neither that
// phase nor the arrival on the map may make the game differ from its file.
TEST_F(OwnerTest, NothingIsUnsavedRightAfterContinuing) {
  tests::putOlderSave(persistence, "save_brakken.tdat");
  boot("brakken");
  game->continueGame();
  frames(60);
  game->field->request("BK_ROUTE_1", 4, 12, "down", {});
  frames(200);
  ASSERT_EQ(game->session->map, "BK_ROUTE_1");
  const Value words[] = {"DEZ", "ROUTE 1"};
  // This entry is what the next continue has to show; the phase is checked below.
  game->small.questLog->event(*game->session, "UsedCut", words);
  ASSERT_TRUE(game->saveGame());

  boot("brakken");
  game->continueGame();
  EXPECT_EQ(game->phase, "quest_log");
  // Asked while the quest log is still showing, before any button is pressed.
  EXPECT_FALSE(saves->previousFileDiffers(*game->save));
  resume();
  frames(100);
  EXPECT_FALSE(game->unsaved());
}

TEST_F(OwnerTest, WhatWasNotSavedBeforeAReloadIsNotSavedByIt) {
  tests::putOlderSave(persistence, "save_brakken.tdat");
  boot("brakken");
  game->continueGame();
  frames(100);
  // The running game as text, taken without a save. The file in the persistence stays as it was.
  const auto carried = game->carry();
  ASSERT_TRUE(carried) << carried.error();
  boot("brakken");
  game->carryOn(SaveSerializer::decode(*carried).value());
  // Without a digest of the last save to compare with, the carried game must still count as
  // unsaved.
  game->lastSavedDigest.clear();
  frames(100);
  EXPECT_TRUE(game->unsaved());
}

TEST_F(OwnerTest, AnOlderSaveGoesOnAsItWas) {
  tests::putOlderSave(persistence, "save_brakken.tdat");
  boot("brakken");
  game->continueGame();
  frames(60);
  ASSERT_EQ(game->phase, "field");
  EXPECT_EQ(game->session->map, "BK_PLAYERS_HOUSE_2F");
  EXPECT_EQ(game->session->name, "ABC");
  EXPECT_EQ(Value(game->session->bag)["pockets"]["KIV_BALLS"][1]["qty"], 20);
  // Places in the party count from one, so this is the third creature.
  const Ref<Creature> third = Party::at(*game->session, 3, game->kivvet);
  ASSERT_TRUE(third);
  EXPECT_EQ(third->species, 14);
  EXPECT_EQ(third->level, 50);
  // Reading the old file is half of it; the game must also be able to write itself again.
  EXPECT_TRUE(game->saveGame());
}

TEST_F(OwnerTest, ADamagedSaveIsLeftAlone) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  ASSERT_TRUE(game->saveGame());
  const std::string file = saves->saveFilename();
  // A reference into the stored files, so the change below damages the file itself.
  std::string& stored = persistence.files.at(file);
  const size_t party = stored.find("party");
  ASSERT_NE(party, stored.npos);
  // Two characters replace two, so the file keeps its length, but a 5 now stands where the first
  // brace after the word party was.
  stored.replace(stored.find('{', party), 2, "5 ");
  // This has to be a copy: a reference would change along with the file and the last check could
  // not fail.
  const std::string before = stored;
  boot("brakken");
  pressThroughTitle();
  press("a");
  EXPECT_NE(game->phase, "field");
  EXPECT_EQ(persistence.files.at(file), before);
}

// A trade, a fight among friends and the hall of fame save without a question; the menu has asked.
TEST_F(OwnerTest, ANewGameLeavesTheOlderOneAlone) {
  boot("brakken");
  // 101 is the first game. 102 is saved without a question and gets a slot of its own. 103
  // announces that it replaces the previous game, so it takes the place of 102, and two slots
  // remain: 101 and 103.
  for (const int id : {101, 102, 103}) {
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    game->session->trainerId = id;
    if (id == 103) saves->replacePreviousGame(*SaveSchema::toSaveTable(*game->session));
    ASSERT_TRUE(game->saveGame());
  }
  const auto slots = saves->listSlots(saves->edition());
  ASSERT_EQ(slots.size(), 2u);
  EXPECT_EQ(saves->load().record->get("trainerId"), 103);
  // The first slot is made active again to show that 101 can still be read after two other games
  // were saved.
  saves->setActiveSlot(saves->edition(), slots[0].id);
  EXPECT_EQ(saves->load().record->get("trainerId"), 101);
}

// F1 in a second game, and a full disk has no room for it beside the first: nobody may believe that it was kept.
TEST_F(OwnerTest, AQuickSaveTellsWhatBecameOfIt) {
  boot("brakken");
  const std::string file = saves->saveFilename();
  std::string first;
  for (const bool full : {false, true}) {
    game->newGame({.action = BootAction::NewGame, .name = full ? "BEA" : "ANA"});
    game->session->trainerId = 100 + full;
    // The record gets the same id as the session, so both speak of the same player.
    game->save->set("trainerId", 100 + full);
    frames(60);
    persistence.fault = tests::MemoryFs::Fault::CutShort;
    if (full) {
      // Counted from the operations made so far, so the work of the first save does not shift the
      // point of failure.
      persistence.failFrom = persistence.operations + 1;
      persistence.failCount = 1000;
    }
    game->press("f1");
    // The exchange empties the notice, so the second pass cannot read the message of the first.
    EXPECT_EQ(std::exchange(game->notice, {}), full ? "" : "Game saved");
    // A save that worked shows a passing notice. A failed one opens a message that the player has
    // to answer.
    EXPECT_EQ(game->messageBox->takesButtons(), full);
    if (!full) first = persistence.files.at(file);
  }
  // The first game must be whole, byte for byte, after the failed save of the second.
  EXPECT_EQ(persistence.files.at(file), first);
}

// The player cancels, or says yes to everything; or the game takes the screen away in the middle.
TEST_F(OwnerTest, EveryScreenAnswersOnceOrNever) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  frames(40);
  struct Way {
    std::string_view screen;
    std::vector<std::string_view> presses;  // repeated; none: the screen is taken away
  };
  // The same screen appears with different presses because each way out has its own path. With two
  // buttons they alternate: start, a, start, a.
  const Way ways[] = {{"start_menu", {"b"}}, {"start_menu", {"start"}}, {"start_menu", {}},         {"save_menu", {"a"}},
                      {"save_menu", {"b"}},  {"save_menu", {}},         {"naming", {"start", "a"}}, {"naming", {"a"}},
                      {"naming", {}},        {"option_menu", {"b"}},    {"trainer_card", {"b"}},    {"bag_menu", {"b"}},
                      {"region_map", {"b"}}};
  for (const Way& way : ways) {
    int answers = 0;
    // Both callbacks count in the same number, so a screen that calls onDone and then onClose
    // gives 2 and fails.
    const Value done = function([&](Args) { ++answers; });
    // The weak reference does not keep the screen alive, so the last check can tell whether
    // something else does.
    const Weak<core::ScreenState> opened = game->screens.push(*game, way.screen, table({{"onDone", done}, {"onClose", done}}));
    ASSERT_TRUE(opened.get());
    frames(60);
    // A screen that is taken away has no answer to give, so 0 calls are expected here and 1
    // everywhere else.
    if (way.presses.empty()) {
      game->stack->clear();
      game->hud->reset();
    }
    // At most 80 presses, so a screen that does not close fails the check below instead of hanging
    // the test.
    for (size_t i = 0; i < 80 && !game->stack->states.empty(); ++i) {
      press(way.presses[i % way.presses.size()]);
      frames(40);
    }
    frames(40);
    EXPECT_TRUE(game->stack->states.empty()) << way.screen;
    EXPECT_EQ(answers, way.presses.empty() ? 0 : 1) << way.screen;
    EXPECT_FALSE(game->hud->busy()) << way.screen;
    EXPECT_FALSE(opened.get()) << way.screen << " never goes: hours of play would pile it up";
  }
}

// The edition stays loaded, with its maps, colours and pages; none of them may remember the last player.
TEST_F(OwnerTest, TheNextGameFindsNothingOfTheLast) {
  boot("brakken");
  const BootAction player{.action = BootAction::NewGame, .name = "ANA"};
  game->newGame(player);
  frames(40);
  // The cells belong to the loaded map and stay there when the game ends, so returnToTitle has to
  // undo the changes of the player.
  const Ref<LayoutNative> cells(game->map.def->midLayout.get());
  game->field->setMetatile(3, 3, 5, true);
  ASSERT_TRUE(cells->changed());
  ASSERT_TRUE(game->screens.push(*game, "bag_menu", table()));
  bool left = false;  // the player left with a rope a moment ago
  // Left pending on purpose. If it ran in the next game, left would be true at the end.
  ASSERT_TRUE(game->itemUse->setUpOnFieldCallback([&] { left = true; }));
  *game->ui->remembered<int>("start_menu") = 4;
  game->space->ensureBundle();
  const Ref<Table> walk = list({list({"move", 255, list({"WALK_SLOW_DOWN"})}), list({"wait_move", 255}), list({"end"})});
  game->space->bundle->child("scripts").set("walk", walk);
  // Stops whatever script the new game may be running, so that the walk can start.
  game->space->vm.halt(true);
  ASSERT_TRUE(game->space->startScript("walk"));
  // Five frames are too few for the slow step, so the title comes while the script is still
  // waiting for the walker.
  frames(5);
  ASSERT_TRUE(game->space->vm.isRunning());

  game->returnToTitle();
  EXPECT_FALSE(cells->changed());
  game->newGame(player);
  frames(40);
  // The same script again, now in a fresh game. It can end only if the interrupted step of the
  // last game has been forgotten.
  ASSERT_TRUE(game->space->startScript("walk"));
  frames(60);
  EXPECT_FALSE(game->space->vm.isRunning()) << "it waits for somebody who walked in another game";
  press("start");
  // The last player left 4 here.
  EXPECT_EQ(*game->ui->remembered<int>("start_menu"), 0);
  frames(40);
  press("b");
  frames(40);
  EXPECT_TRUE(game->stack->states.empty());
  EXPECT_FALSE(left);
}

TEST_F(OwnerTest, ASaveInALinkRoomContinuesAtTheDesk) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  frames(60);
  tests::RecordingLinkPlayers others;
  // With link players present the game counts as being in a link room, and the save must hold the
  // place of dynamicWarp instead of the room.
  game->linkPlayers = &others;
  game->session->dynamicWarp = table({{"map", "BK_HOME_TOWN"}, {"warpId", 0xFF}, {"x", 10}, {"y", 6}});
  ASSERT_TRUE(game->saveGame());
  EXPECT_FALSE(game->unsaved());
  // Taken away before the game continues, and also because the game lives longer than this local
  // object.
  game->linkPlayers = nullptr;
  game->returnToTitle();
  game->continueGame();
  EXPECT_EQ(game->map.current, "BK_HOME_TOWN");
  EXPECT_EQ(game->player->cellX, 10);
}

TEST_F(OwnerTest, TheWorldWaitsForWhoeverReadsHelp) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  frames(200);
  press("l");
  frames(5);
  ASSERT_TRUE(game->shows("help"));
  // The seed moves while the map is running, so a seed that stays the same for 60 frames means
  // that the world stands still. The second half, where it moves again, proves that this measure
  // works.
  const uint32_t luck = game->rng.main.seed;
  frames(60);
  EXPECT_EQ(game->rng.main.seed, luck);
  press("b");
  frames(60);
  EXPECT_NE(game->rng.main.seed, luck);
}

// An overlay that draws nothing and takes no touches. It only keeps the handler that init
// receives, so a test can press a skin button by calling hotkey; before init that function is
// empty and must not be called.
struct SkinButton final : core::TouchOverlay {
  std::function<void(std::string_view, bool)> hotkey;
  void init(core::Game*, std::function<void(std::string_view, bool)> handler, std::function<bool()>) override { hotkey = handler; }
  void applyOptions(const Value&) override {}
  bool touchpressed(int, double, double) override { return false; }
  void touchmoved(int, double, double) override {}
  void touchreleased(int, double, double) override {}
  void reset() override {}
  void noteGamepad() override {}
  void joystickremoved() override {}
  void draw() override {}
};

struct SkinnedTest : OwnerTest {
  SkinButton skin;
  // The skin is destroyed before the destructor of OwnerTest runs, and the game holds a pointer to
  // it. So the game has to go here already.
  ~SkinnedTest() override { game = nullptr; }
};

// A skin may have a button for the options. In a battle each press would also choose a move.
TEST_F(SkinnedTest, OpensTheOptionsOnlyOnTheMap) {
  // Set before boot(), which copies the pointer into the services.
  touch = &skin;
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  // The wild battle below needs somebody to fight.
  Party::giveDez(*game, *game->session, 7, 30);
  frames(200);
  skin.hotkey("menu", true);
  EXPECT_TRUE(game->shows("option_menu"));
  frames(60);
  press("b");
  frames(60);
  ASSERT_TRUE(game->stack->states.empty());

  ASSERT_TRUE(game->field->startWild(table({{"species", 19}, {"level", 3}}), table()));
  // True when the battle waits for a command and neither a message nor a page is in front of it.
  auto asked = [&] {
    return game->battle->isActive() && game->battle->phase() == BattlePhase::Command && !game->messageBox->isOpen() &&
           game->stack->states.empty();
  };
  // B on every twentieth frame turns the pages of the opening messages. The limit only keeps a
  // battle that gets stuck from running forever.
  for (int i = 0; i < 20000 && !asked(); ++i)
    if (i % 20)
      frames(1);
    else
      press("b");
  ASSERT_TRUE(asked());
  skin.hotkey("menu", true);
  EXPECT_FALSE(game->shows("option_menu"));
}

TEST_F(OwnerTest, SelectUsesTheRegisteredItemWhileWalking) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  constexpr int BICYCLE = 360;
  Bag::add(*game->itemsData, *game->session->bag, BICYCLE, 1);
  game->session->registeredItem = BICYCLE;
  ASSERT_TRUE(Field::of(*game)->map->load("BK_HOME_TOWN", {.x = 10, .y = 6}));
  frames(200);
  // Something may stand in the way on one side, so the four directions are tried until he moves.
  for (const char* way : {"left", "right", "up", "down"}) {
    input->sourcePress(way, "test");
    for (int i = 0; i < 40 && !game->player->moving; ++i) frames(1);
    // The item is used in the middle of a step, with the direction still held. A player who stands
    // still would not test this.
    if (game->player->moving) press("select");
    input->sourceRelease(way, "test");
    frames(20);
    if (game->player->biking) return;
  }
  FAIL() << "he walks on";
}

TEST_F(OwnerTest, TelevisionIsSeenInTheDark) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  Bag::add(*game->itemsData, *game->session->bag, ItemUse::ITEM_DEMO_TV, 1);
  game->session->registeredItem = ItemUse::ITEM_DEMO_TV;
  frames(200);
  press("select");
  // One frame after the press the fade has begun and no page is open yet; a page at this moment
  // would be seen without the dark before it.
  EXPECT_TRUE(game->fade->isActive() && game->stack->states.empty());
  frames(60);
  EXPECT_TRUE(game->shows("demo_tv"));
}

TEST_F(OwnerTest, MapScriptsRunWhenAGameContinues) {
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  frames(60);
  ASSERT_TRUE(game->saveGame());
  constexpr int SEEN = 0x3E0;
  game->space->ensureBundle();
  // Written into the loaded scripts after the save. They survive returnToTitle, whereas a second
  // boot() would make a new owner without them.
  game->space->bundle->child("scripts").set("back", list({list({"set_flag", SEEN}), list({"end"})}));
  game->space->bundle->child("mapScripts").child(game->map.current).set("onReturnToField", "back");
  game->returnToTitle();
  game->continueGame();
  // No frame runs after continueGame, so the script must have finished within that call.
  EXPECT_TRUE(game->flags.getFlag(Value(game->session), SEEN));
}

}  // namespace gen3
