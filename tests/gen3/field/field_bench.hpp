// A practice edition's field in plain memory: windows, scripts, creatures and items, without a picture or a sound.
#pragma once

#include <gtest/gtest.h>

#include "gen3/creatures/party.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/runtime.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/bench.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Owns all that the game only points to, so these members must outlive the running world. `enter`
// has to come before `field`, since there is no world until then.
struct FieldBench : tests::PracticeGame {
  struct Windows final : Hud {
    explicit Windows(Ui& ui) : ui(ui) {}
    Ui& ui;
    void update() override {}
    // Only messages and choices can hold the player up here; menus count as closed.
    bool busy() override { return ui.message.takesButtons() || ui.choice.takesButtons(); }
    bool isMenuOpen() override { return false; }
    bool startButtonAllowed() override { return true; }
    bool closeMenus() override { return false; }
    void openMessage(std::string_view text) override { ui.message.show(text); }
    void clearWaitButton() override {}
    void reset() override {}
    void show(std::string_view, int, int, const Value&) override {}
    void hide(std::string_view) override {}
    void showMapName(std::string_view) override {}
    bool besideShop() override { return false; }
  };

  Kivvet kivvet;
  ItemsData items{Profile::of(game->version())};
  Ui ui{*game, nullptr};
  Windows windows{ui};
  Space space{*game};
  std::unique_ptr<Runtime> world;

  explicit FieldBench(const std::string& edition) : PracticeGame(edition) {
    game->kivvet = &kivvet;
    game->itemsData = &items;
    game->hud = &windows;
    // The maps must be loaded before events can be attached to them.
    hydrate();
    space.attachEventsToMaps(*game->data->get("maps").table());
    space.interactions.load(*game);
    EXPECT_TRUE(kivvet.install(game->cache));
    EXPECT_TRUE(items.load(game->cache));
    game->options->set("game3", table({{"textSpeed", 2}}));
    Gen3Session& session = *game->session;
    session.name = "ANNA";
    session.trainerId = 7;
    session.bag = Bag::make();
  }
  // Ends the world while the windows, scripts and items it uses still exist.
  virtual ~FieldBench() { world = nullptr; }

  Field& field() { return world->field; }
  PlayerState& avatar() { return *game->player; }

  // Starts the field as a saved game would, from the place noted in the session. The old world
  // must end first, or it would write its own place over the new one. A failed start leaves only
  // this function, not the test that called it.
  void enter(std::string_view map, int x, int y, std::string_view facing = "down") {
    world = nullptr;  // it notes the player's place until it ends
    Gen3Session& session = *game->session;
    // The edition's prefix goes in front, so with "brakken" HOME_TOWN becomes BK_HOME_TOWN.
    session.map = game->profile().map.enginePrefix;
    session.map += map;
    session.x = x;
    session.y = y;
    session.facing = facing;
    world = std::make_unique<Runtime>(*game);
    const auto begun = world->start("continue");
    ASSERT_TRUE(begun) << begun.error();
    game->map.mapSetup = false;
    steps(2);
    field().unlock();
  }
  // One frame at 60 a second, in a fixed order: input first, so that tasks, windows and the world
  // see the buttons of this frame. Without a world only the rest moves on.
  void step() {
    ++game->logicStep;
    game->input->step();
    game->tasks.tick();
    ui.fade.tick();
    ui.choice.tick();
    ui.message.tick();
    if (world) world->update(1 / 60.0);
  }
  void steps(int count) {
    for (int i = 0; i < count; ++i) step();
  }
  // Press and release both come before the single step, so the button is down for one frame at
  // most and doesn't repeat.
  void press(std::string_view button) {
    input->sourcePress(button, "test");
    input->sourceRelease(button, "test");
    step();
  }
  bool flag(int id) const { return game->flags.getFlag(Value(game->session), id); }
  // Writes to the session, where `flag` reads too.
  void setFlag(int id, bool on = true) { game->flags.setFlag(Value(game->session), id, on); }
  // Species 7 and the name are fixed, so a test chooses only moves and level.
  Ref<Creature> give(std::initializer_list<int> moves, int level = 20) {
    return Party::giveDez(*game, *game->session, 7, level, "PIP", {.moves = moves}).dez;
  }
};

}  // namespace gen3
