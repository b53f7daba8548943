// A whole edition of a few rows, booted by its owner, on a map where the player can only walk to and fro.
#pragma once

#include "base/save_serializer.hpp"
#include "creatures/creature.hpp"
#include "gen1/game/checkpoint.hpp"
#include "render/text_box.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace gen1 {

// Eight steps a cell; START opens the menu. Every step draws once, as encounters would.
struct SmallWorld final : Overworld {
  using Overworld::Overworld;

  // Takes map id, x, y, direction and one more value that is only kept for the tests to look at.
  // The map has to be in the dataset, because the result of load is used at once.
  void enter(Args a) override {
    map = make<Map>(std::make_unique<core::MapGrid>(*core::MapGrid::load(game.dataset["maps"], game.dataset["tilesets"], a[0].text())));
    player = make<Actor>();
    player->place(a[1].whole(), a[2].whole());
    player->facing = a[3].text("down");
    game.save->set("poisonSteps", 0);
    entry = a[4];
    ++entries;
  }
  // A step begins in one update and ends in the eighth after it: left from x = 2 puts the player
  // on x = 1 then. The same update goes on to read the buttons, so a held direction walks on
  // without a pause.
  void update(double) override {
    if (player->moving && ++phase == 8) {
      phase = 0;
      // The target is read here, so it may be cleared only afterwards.
      player->place(*player->targetX, player->cellY);
      player->moving = false;
      player->targetX = {};
      // The number goes into the save, where a test can see whether random draws were repeated.
      game.save->set("luck", game.services.chance.draw(0, 255));
    }
    if (player->moving) return;
    // The menu comes before walking, and the return keeps a step from starting beneath it.
    if (game.input->wasPressed("start")) {
      game.screens.push(game, "StartMenu");
      return;
    }
    // There is no break: with both held, right is handled last and wins where it has room.
    for (const char* way : {"left", "right"}) {
      if (!game.input->isDown(way)) continue;
      player->facing = way;
      int x = player->cellX + (way[0] == 'l' ? -1 : 1);
      // The player has already turned, so at x = 0 holding left changes the direction but not the
      // cell.
      if (!map->inBounds(x, player->cellY)) continue;
      player->targetX = x;
      player->moving = true;
    }
  }
  // cellX changes only on arrival, so a save in the middle of a step holds the cell where the step
  // began.
  void captureSave(Table& save) override {
    Table& at = save.child("player");
    at.set("map", map->id);
    at.set("x", player->cellX);
    at.set("y", player->cellY);
    at.set("facing", player->facing);
    at.set("surfing", player->surfing);
  }

  // phase counts the updates of the current step and is 0 between steps; entries tells a test how
  // often a map was entered.
  int phase = 0, entries = 0;
  Value entry;

  // From here on nothing happens. A Done that is handed in is not called either, so whatever waits
  // for one does not go on in this world.
  void objectToggled(std::string_view, bool) override {}
  void queueScript(Script, RunOptions) override {}
  void scriptMove(const Ref<Actor>&, std::string_view, int, Done, bool) override {}
  void marchInPlace(const Ref<Actor>&) override {}
  bool checkLedgeHop(std::string_view) override { return false; }
  void startWarpTo(std::string_view, int, int, std::string_view, Done, bool) override {}
  void takeWarp(const Value&) override {}
  void refreshStandingOnWarp() override {}
  void warpToHealPoint() override {}
  void fallThroughHole(std::string_view, int, int, std::string_view) override {}
  void replaceBlock(int, int, int) override {}
  bool trainerDefeated(const Actor&) override { return false; }
  void engageTrainer(const Ref<Actor>&, Done, Engagement) override {}
  void offerGymTm(const Victory&, Done) override {}
  void pushBattle(const Ref<BattleState>&, const Ref<Actor>&) override {}
  void afterBattle(const std::string&, BattleState&) override {}
  void playTrainerMusic(std::string_view) override {}
  void showMapText(std::string_view, const Ref<Actor>&, Done) override {}
  void badgeGuardCheck(std::string_view, std::string_view, Done) override {}
  void interact() override {}
  void talkTo(const Ref<Actor>&) override {}
  void useFieldItem(std::string_view) override {}
  void fieldMove(std::string_view, const Ref<creatures::Creature>&) override {}
  // False tells the caller that no continuation was attached to the battle.
  bool restoreBattleContinuation(const Ref<BattleState>&, const Value&) override { return false; }
};

// Owns everything that the game borrows. Set lend and parts before boot(), which is where they are
// read.
struct SmallEdition {
  // Name and rows of each table; the constructor turns a pair into a file that returns the rows.
  // HOME needs 5 x 2 = 10 blocks.
  static constexpr const char* TABLES[][2] = {
      {"constants", "{}"},
      {"maps", "{ HOME = { id = \"HOME\", width = 5, height = 2, tileset = \"GRASS\", blocks = {1,1,1,1,1,1,1,1,1,1} } }"},
      {"tilesets", "{ GRASS = { blocks = {}, walkable = {} } }"},
      {"text", "{}"},
      {"text_pointers", "{}"},
      {"trainer_headers", "{}"},
      {"font", "{}"},
      {"sprites", "{}"},
      {"kivvet",
       "{ MOSS = { name = \"MOSS\", dex = 1, types = {\"LEAF\"}, growthRate = \"MEDIUM\", learnset = {}, "
       "baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 } } }"},
      {"moves", "{}"},
      {"items", "{ POTION = { name = \"POTION\" } }"},
      {"type_chart", "{ types = {}, matchups = {} }"},
      {"trainers", "{}"},
      {"encounters", "{}"},
      {"field",
       "{ boot = { startMap = \"HOME\", startX = 2, startY = 1, startFacing = \"left\", playerName = \"ANA\", rivalName = \"BEN\", "
       "namePresets = { player = {\"MIRA\"}, rival = {\"TOM\"} } } }"},
      {"battle_anims", "{}"},
  };

  tests::Bench bench;
  // A fixed seed, so every run draws the same numbers.
  SeededRandom chance{7};
  // Lives outside the game and so outlasts each boot().
  std::unique_ptr<save::SaveData> saves;
  std::function<void(core::Services&)> lend = [](core::Services&) {};  // services beyond those of a bare run
  OwnerParts parts{.overworld = [](Game& owner) -> Ref<Overworld> { return make<SmallWorld>(owner); }};
  Ref<Owner> game;

  SmallEdition() {
    for (const auto& [name, rows] : TABLES)
      bench.cache.files["data/generated/" + std::string(name) + ".tdat"] = "return " + std::string(rows) + "\n";
    saves = std::make_unique<save::SaveData>(services());
  }
  // The game goes first, while the services it was lent still exist.
  ~SmallEdition() { game = nullptr; }

  core::Services services() {
    return {bench.runtime, bench.versions, bench.version, bench.cache,  bench.persistence,
            bench.caches,  bench.clock,    chance,        bench.pacing, *bench.input};
  }
  // Like switching off and on: the old game is gone before the new one is made, while the files of
  // the bench remain. lend comes after saves is set and can therefore replace it too.
  void boot() {
    game = nullptr;
    core::Services lent = services();
    lent.saves = saves.get();
    lend(lent);
    game = make<Owner>(lent, parts);
    game->load({});
  }
  // Valid only while parts makes a SmallWorld.
  SmallWorld& world() { return static_cast<SmallWorld&>(*game->overworld); }
  std::string top() { return game->stack->top() ? game->stack->top()->screenId : ""; }

  void frames(int count) {
    for (int i = 0; i < count; ++i) game->update(1 / 60.0);
  }
  // Letters a b s(tart) l r u d, one after the other.
  void press(std::string_view buttons) {
    // An empty string presses nothing, which the default row of pressThroughTitle() relies on. A
    // letter that is not listed counts as b.
    for (char c : buttons) {
      std::string_view name = c == 's'   ? "start"
                              : c == 'l' ? "left"
                              : c == 'r' ? "right"
                              : c == 'u' ? "up"
                              : c == 'd' ? "down"
                              : c == 'a' ? "a"
                                         : "b";
      bench.input->sourcePress(name, "test");
      bench.input->sourceRelease(name, "test");
      frames(1);
    }
  }
  // Reads every text until another screen is on top.
  void read() {
    // 200 frames let a text run out before a turns the page. A finished question is left open for
    // the test to answer. After 60 rounds it gives up silently, so check the top afterwards.
    for (int i = 0; i < 60; ++i) {
      frames(200);
      auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get());
      if (!box || (box->choice && box->done)) return;
      press("a");
    }
  }
  // From the first picture through the title's first row.
  void pressThroughTitle(std::string_view row = "") {
    // The first a leaves the picture, row moves the cursor, and the second a takes the row: "d"
    // would take the second one.
    boot();
    frames(3);
    press("a");
    press(row);
    press("a");
  }
  void hold(std::string_view button, int count) {
    // No frame follows the release, so the game notices it only in the next update.
    bench.input->sourcePress(button, "test");
    frames(count);
    bench.input->sourceRelease(button, "test");
  }
  void newGame() {
    boot();
    game->startNewGame({.intro = false});
  }
  void key(std::string_view name) {
    // Both events arrive without an update between or after them.
    game->handle(host::Event::key(name));
    game->handle(host::Event::key(name, false));
  }
};

}  // namespace gen1
