// A practice edition that boots in plain memory, with a window or without one.
#pragma once

#include <gtest/gtest.h>

#include "core/frame_fakes.hpp"
#include "display/display.hpp"
#include "gen3/game/owner.hpp"
#include "host/host.hpp"
#include "import/importer.hpp"
#include "practice/imported.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace gen3 {

// Runs a whole game on in-memory files, a fixed random seed and a fake window and system, and
// drives it by button names. A test calls boot() with an edition, after open() if it wants a
// viewport, and then moves time on with frames() and press(); the longer helpers are built from
// these two. The stored files and SaveData outlive a boot, so a second boot() is how a test leaves
// the game and comes back to it.
struct OwnerTest : testing::Test, tests::Bench {
  import::MemoryFiles files;
  import::Importer importer{files, versions, clock};
  std::unique_ptr<import::Importer> reader;  // knows the constants of the running cartridge
  SeededRandom luck{7};
  std::unique_ptr<save::SaveData> saves;
  tests::FakeWindow frameWindow;
  tests::FakeSystem system;
  display::Display display{frameWindow, clock, system, pacing};
  render::Playfield playfield{frameWindow, &display};
  core::TouchOverlay* touch = nullptr;
  host::Host* machine = nullptr;  // for tests that need real files: mods
  const mods::NativeMods* natives = nullptr;
  std::unique_ptr<host::Window> window;
  std::unique_ptr<render::GameViewport> viewport;
  Ref<Owner> game;

  // Lets the game go while all it was lent is still alive, whatever the order of the members.
  ~OwnerTest() override { game = nullptr; }

  // Must come before boot(), which lends the viewport and the display only if a viewport exists by
  // then.
  void open() {
    frameWindow.now = {.width = 240, .height = 160};
    playfield.measure();
    window = std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport = std::make_unique<render::GameViewport>(playfield, runtime, window->graphics());
  }
  void boot(const std::string& edition) {
    // The old game goes first, because it was made with the importer that is replaced below.
    game = nullptr;
    versions.set(edition);
    files.files = practice::importedFiles(edition).files;
    reader = std::make_unique<import::Importer>(files, versions, clock);
    core::Services lent{runtime, versions, version, cache, persistence, caches, clock, luck, pacing, *input};
    // Made on the first boot only. Later boots share it, so its state carries over from one game
    // to the next.
    if (!saves) saves = std::make_unique<save::SaveData>(lent);
    lent.saves = saves.get();
    lent.system = &system;
    lent.touch = touch;
    lent.host = machine;
    lent.nativeMods = natives;
    lent.viewport = viewport.get();
    if (viewport) lent.display = &display;
    game = make<Owner>(lent, *reader);
    game->load({});
  }
  void frames(int count) {
    for (int i = 0; i < count; ++i) game->update(1 / 60.0);
  }
  // Press and release both arrive before the one update, so this is a tap. To hold a button, a
  // test calls sourcePress itself and runs frames before the release.
  void press(std::string_view button) {
    input->sourcePress(button, "test");
    input->sourceRelease(button, "test");
    frames(1);
  }
  // Continues the saved game and skips the quest log.
  void resume() {
    // Gives up after four presses without failing, so the caller has to check the phase.
    game->continueGame();
    for (int i = 0; i < 4 && game->phase == "quest_log"; ++i) press("b");
  }
  // Presses A whenever it is awaited, until `met`.
  void readUntil(FunctionRef<bool()> met) {
    // Each round is 12 frames and a press of one more, so 400 rounds are 5200 frames, about 87
    // seconds of play. The condition is asked again after the wait, so that no A lands on a state
    // already reached.
    for (int i = 0; i < 400 && !met(); ++i) {
      frames(12);
      if (!met()) press("a");
    }
    // A failed ASSERT leaves only this helper; the test that called it goes on.
    ASSERT_TRUE(met());
  }
  void pressThroughTitle() {
    frames(2);
    press("a");  // skips the intro
    EXPECT_EQ(game->boot->phase, Boot::Phase::TITLE);
    frames(2);
    press("start");
    // The menu phase alone is not enough: the fade has to be over as well before the next button
    // is pressed.
    for (int i = 0; i < 200 && (game->boot->phase != Boot::Phase::MENU || game->fade->isActive()); ++i) frames(1);
    ASSERT_EQ(game->boot->phase, Boot::Phase::MENU);
    frames(1);
  }
  void saveByMenu() {
    frames(60);
    press("start");
    ASSERT_EQ(game->stack->top()->screenId, "start_menu");
    for (int row = 0; row < 12 && game->stack->top()->screenId != "save_menu"; ++row) {  // tries the rows one by one
      if (row) press("down");
      press("a");
      // With fewer than two screens, A opened nothing above the start menu, and a B would close
      // the start menu itself. Any other page is left again with B before the next row is tried.
      if (game->stack->states.size() < 2 || game->stack->top()->screenId == "save_menu") continue;
      frames(90);
      press("b");
      frames(90);
    }
    ASSERT_EQ(game->stack->top()->screenId, "save_menu");
    readUntil([&] { return game->stack->top()->screenId == "start_menu"; });
    frames(2);
    press("b");
  }
};

}  // namespace gen3
