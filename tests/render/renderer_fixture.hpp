// A game's renderer in a window of any size, seen or not, and the second calculation that its pictures are compared with:
// which pixel of which plane lies under each pixel of the window.
#pragma once

#include "core/frame_fakes.hpp"
#include "display/display.hpp"
#include "host/graphics_fixture.hpp"
#include "render/renderer.hpp"
#include "tests_support.hpp"

namespace render {

struct Stage {
  enum class Drawing { Seen, None };
  explicit Stage(int width, int height, Drawing drawing = Drawing::Seen) {
    frameWindow.now = {.width = width, .height = height};
    playfield.measure();
    if (drawing == Drawing::Seen)
      screen =
          std::move(*host::Window::open("tests", {.width = width, .height = height, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport.emplace(playfield, bench.runtime, screen ? screen->graphics() : nullptr);
    renderer.emplace(bench.services(), *viewport);
  }

  tests::Bench bench;
  tests::FakeWindow frameWindow;
  tests::FakeSystem system;
  display::Display display{frameWindow, bench.clock, system, bench.pacing};
  std::unique_ptr<host::Window> screen;
  Playfield playfield{frameWindow, &display};
  std::optional<GameViewport> viewport;
  std::optional<Renderer> renderer;

  host::Graphics& g() { return *screen->graphics(); }
};

inline host::Pixel pixelOf(Rgb c) { return {c.r, c.g, c.b, 255}; }

// An endless land of four greys, seen from its middle.
inline size_t shadeOfLand(int x, int y) { return size_t((x >> 3) * 3 ^ (y >> 2)) & 3; }
inline host::ImageData land(Size size) {
  host::ImageData image(size.w, size.h);
  for (int y = 0; y < size.h; ++y)
    for (int x = 0; x < size.w; ++x) image.set(x, y, pixelOf(PaletteFX::GRAYS[shadeOfLand(x - size.w / 2, y - size.h / 2)]));
  return image;
}

inline host::Pixel shown(host::Pixel grey, const Palette& colors) {
  for (size_t i = 0; i < 4; ++i)
    if (pixelOf(PaletteFX::GRAYS[i]) == grey) return pixelOf(colors[i]);
  return grey;
}

}  // namespace render
