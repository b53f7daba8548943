// The practice edition as the player gets it: imported from its cartridge, then run by its owner, with or without a screen.
#pragma once

#include <gtest/gtest.h>

#include "core/frame_fakes.hpp"
#include "display/display.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/screens/screens.hpp"
#include "host/window.hpp"
#include "import/importer.hpp"
#include "practice/memory_files.hpp"
#include "practice/practice.hpp"
#include "render/text_box.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace gen2 {

// Imports the practice edition once, then gives each test its own bench, saves and owner to run it
// with. A test that wants pictures calls open() first, because boot() lends the owner a viewport
// and display only if open() has made them. play() boots and goes straight to the map, and from
// there press(), key(), walk() and stand() act as the player. Time passes only through frames(),
// so a test decides exactly how many steps the game takes.
struct EditionTest : testing::Test {
  static const std::map<std::string, std::string>& imported() {
    // Being static, this runs on the first call only; later tests copy the finished result instead
    // of importing again.
    static const auto CACHE = [] {
      tests::Bench machine;
      import::MemoryFiles files;
      auto made = practice::practiceImage("ostrel");
      files.files["assets/practice/x.bin"] = made.image;
      files.files[core::GameVersion::find("ostrel")->manifest()] = made.manifest;
      import::Importer importer(files, machine.versions, machine.clock);
      auto job = importer.newImportJob([](const std::string&, const std::string& wrong) { EXPECT_EQ(wrong, ""); });
      job->start("assets/practice/x.bin");
      while (job->busy) job->update();
      std::map<std::string, std::string> cache;
      // Keeps just what the import wrote under "ostrel/" and cuts off those seven characters, so
      // "ostrel/a" is stored as "a".
      for (auto& [path, bytes] : files.files)
        if (path.starts_with("ostrel/")) cache[path.substr(7)] = std::move(bytes);
      return cache;
    }();
    return CACHE;
  }

  tests::Bench bench;
  tests::FakeSystem system;
  SeededRandom chance{7};
  std::unique_ptr<save::SaveData> saves;
  tests::FakeWindow frame;
  display::Display display{frame, bench.clock, system, bench.pacing};
  render::Playfield playfield{frame, &display};
  std::unique_ptr<host::Window> window;
  std::unique_ptr<render::GameViewport> viewport;
  core::TouchOverlay* touch = nullptr;
  Ref<Owner> game;

  EditionTest() {
    bench.cache.files = imported();
    bench.versions.set("ostrel");
    saves = std::make_unique<save::SaveData>(services());
  }
  ~EditionTest() override { game = nullptr; }

  core::Services services() {
    return {bench.runtime, bench.versions, bench.version, bench.cache,  bench.persistence,
            bench.caches,  bench.clock,    chance,        bench.pacing, *bench.input};
  }
  void open(int width = 160, int height = 144) {  // call before it boots
    frame.now = {.width = width, .height = height};
    playfield.measure();
    window =
        std::move(*host::Window::open("tests", {.width = width, .height = height, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport = std::make_unique<render::GameViewport>(playfield, bench.runtime, window->graphics());
  }
  void boot() {
    // The former owner goes before the next is made. The bench and the saves stay, so a second
    // boot() finds what the first game wrote.
    game = nullptr;
    core::Services lent = services();
    lent.saves = saves.get();
    lent.system = &system;
    lent.viewport = viewport.get();
    lent.touch = touch;
    if (viewport) lent.display = &display;
    game = make<Owner>(lent, OwnerParts{makeWorld, registerScreens});
    game->load({.onExit = [] {}});
  }
  World& world() { return *game->overworld(); }
  std::string top() { return game->stack->top() ? game->stack->top()->screenId : ""; }
  bool free() { return game->phase == "play" && world().acceptsMenuInput(); }

  void frames(int count) {
    for (int i = 0; i < count; ++i) game->update(1 / 60.0);
  }
  void press(std::string_view button, int after = 1) {
    // Press and release both come before the first frame, so the button is no longer held while
    // the frames run.
    bench.input->sourcePress(button, "test");
    bench.input->sourceRelease(button, "test");
    frames(after);
  }
  void key(std::string_view name) {
    game->handle(host::Event::key(name));
    game->handle(host::Event::key(name, false));
  }
  // Puts the player on the first map of a new game.
  void play() {
    boot();
    // Drops the title screens that boot() has brought up, so that nothing lies over the map.
    game->stack->clear();
    ASSERT_TRUE(game->startWorld());
    frames(2);
  }
  void stand(std::string_view map, int x, int y, std::string_view facing = "down") {
    world().warpToMapId(map, x, y, facing);
    rest();
    ASSERT_EQ(world().map->id, map);
  }
  void rest() {
    for (int i = 0; i < 400 && !free(); ++i) frames(1);
    ASSERT_TRUE(free()) << top();
  }
  void walk(std::string_view way) {
    bench.input->sourcePress(way, "test");
    // Holds the direction only until free() turns false, which makes it one step; if nothing
    // begins, it lets go after 40 frames.
    for (int i = 0; i < 40 && free(); ++i) frames(1);
    bench.input->sourceRelease(way, "test");
    rest();
  }
};

}  // namespace gen2
