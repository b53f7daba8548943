/*
 * Gives the tests the small edition to run on and, for those that look at the picture, a window: a
 * fake one for the measurements and a real one, drawn offscreen, for the pixels. A test calls
 * open() before it starts a game, since lend passes the display, the system and the current
 * viewport on to the game's services.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/frame_fakes.hpp"
#include "display/display.hpp"
#include "gen1/game/small_edition.hpp"
#include "host/window.hpp"

namespace gen1 {

struct OwnerTest : testing::Test, SmallEdition {};

// With a window, visible or hidden.
struct ScreenTest : OwnerTest {
  tests::FakeWindow frameWindow;
  tests::FakeSystem system;
  display::Display display{frameWindow, bench.clock, system, bench.pacing};
  render::Playfield playfield{frameWindow, &display};
  std::unique_ptr<host::Window> screen;
  std::unique_ptr<render::GameViewport> viewport;

  ScreenTest() {
    lend = [this](core::Services& s) {
      s.display = &display;
      s.system = &system;
      s.viewport = viewport.get();
    };
  }
  // The game lives in the base and would otherwise outlast the display, the window and the
  // viewport, which it uses.
  ~ScreenTest() override { game = nullptr; }
  void open(int width, int height, bool seen = true) {
    game = nullptr;  // it belonged to the old window
    frameWindow.now = {.width = width, .height = height};
    playfield.measure();
    // If the window is not to be seen, screen stays as it was, null unless an earlier open has set
    // it.
    if (seen)
      screen =
          std::move(*host::Window::open("tests", {.width = width, .height = height, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport = std::make_unique<render::GameViewport>(playfield, bench.runtime, screen ? screen->graphics() : nullptr);
  }
  // Draws anew on every call, so it shows the stack as it is now. It needs a window that was
  // opened to be seen.
  host::Pixel at(int x, int y) {
    game->draw();
    return screen->graphics()->capture().at(x, y);
  }
};

}  // namespace gen1
