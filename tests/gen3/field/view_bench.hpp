// A practice edition's field that draws into a window.
#pragma once

#include "core/frame_fakes.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/video/ow_sprites.hpp"
#include "gen3/video/tileset_native.hpp"
#include "host/window.hpp"
#include "tests/gen3/field/field_bench.hpp"

namespace gen3 {

struct ViewBench : FieldBench {
  tests::FakeWindow frameWindow;
  render::Playfield playfield{frameWindow, nullptr};
  // The offscreen driver needs no display, and a swap interval of 0 keeps present from waiting for
  // one.
  std::unique_ptr<host::Window> window =
      std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& graphics = *window->graphics();
  render::GameViewport viewport{playfield, runtime, &graphics};
  render::Renderer renderer{services(), viewport};
  OwSprites sprites{*game};
  NativeTileset tilesets{*game};

  explicit ViewBench(const std::string& edition) : FieldBench(edition) {
    // The game gets plain pointers to members of this bench and does not own them.
    game->renderer = &renderer;
    game->owSprites = &sprites;
    game->tilesets = &tilesets;
    renderer.voidFill.setMode("map");
  }
  // Members of this struct die before the base with its game, so the pointers are cleared here.
  // The world goes first, while the renderer and the pictures still exist.
  ~ViewBench() {
    world = nullptr;
    game->renderer = nullptr;
    game->owSprites = nullptr;
    game->tilesets = nullptr;
  }

  host::ImageData shot(int w, int h, FunctionRef<void()> draw) {
    graphics.reset();
    const Ref<host::Canvas> canvas = graphics.newCanvas({.width = w, .height = h});
    graphics.setTarget(canvas);
    draw();
    // The pixels are read while the canvas is still the target, before the frame is presented.
    host::ImageData taken = canvas->read();
    graphics.setTarget(nullptr);
    graphics.present();
    return taken;
  }
  host::ImageData view(int w = 240, int h = 160) {
    return shot(w, h, [&] { field().view->draw({.w = w, .h = h}); });
  }
};

}  // namespace gen3
