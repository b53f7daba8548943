// A frame of generation 1 as the program draws it: a map of blocks, thirty people, a text box. Draw calls are recorded, none is sent: only
// the program's own work counts.
#include <benchmark/benchmark.h>

#include "../tests/tests_support.hpp"
#include "render/renderer.hpp"

namespace render {

namespace {

// Draws a made-up but full frame through the real renderer and counts its draw calls. The adapter
// here passes an offscreen window to the playfield, on which the viewport and then the renderer
// are built, each leaning on the one before. Every frame goes through a fixed order: begin the
// viewport and the frame, draw tiles and people in the world pass, draw text under a clip, then
// end the frame with its palette zones and present.
struct RealWindow : core::FrameWindow {
  explicit RealWindow(host::Window& window) : window(window) {}
  std::optional<host::WindowMode> mode() override { return window.mode(); }
  std::pair<int, int> pixelSize() override { return window.pixelSize(); }
  host::Window& window;
};

void fullFrame(benchmark::State& state) {
  auto opened = host::Window::open("bench", {.width = 1280, .height = 1152, .swapInterval = 0}, host::Window::Driver::Offscreen);
  if (!opened || !(*opened)->graphics()) return state.SkipWithError("no graphics");
  host::Graphics& g = *(*opened)->graphics();
  RealWindow window(**opened);
  tests::Bench bench;
  Playfield playfield(window);
  GameViewport viewport(playfield, bench.runtime, &g);
  Renderer renderer(bench.services(), viewport);
  renderer.palettes.setMode(PaletteFX::MODES[size_t(state.range(0))].id);
  auto tiles = g.newImage(host::ImageData(128, 128, {170, 170, 170, 255})), people = g.newImage(host::ImageData(16, 96, {85, 85, 85, 255}));
  auto font = g.newImage(host::ImageData(128, 128, {0, 0, 0, 255}));
  // The order 0, 2, 1, 3 keeps the outer shades and swaps the two in the middle, which gives the
  // second world zone a palette unlike the first.
  Palette other = PaletteFX::permute(PaletteFX::GRAYS, {0, 2, 1, 3});
  Zones zones = {{PaletteFX::GRAYS}}, worldZones = {{PaletteFX::GRAYS, {0, 0, 400, 400}}, {other, {80, 0, 400, 400}}};
  g.setSubmitting(false);
  int calls = 0;
  for (auto _ : state) {
    viewport.begin(1);
    renderer.beginFrame(true);
    renderer.beginWorldPass();
    Size view = renderer.worldViewSize();
    for (int y = 0; y < view.h; y += 8)
      for (int x = 0; x < view.w; x += 8) g.draw(tiles, {float(x % 128), float(y % 128), 8, 8}, float(x), float(y));
    // The factors 37 and 53 scatter the people over the view: in one 160 wide, person 5 stands at
    // 185 % 160 = 25. `i % 6 * 16` picks one of the six pictures in the 96 pixel strip.
    for (int i = 0; i < 30; ++i) g.draw(people, {0, float(i % 6 * 16), 16, 16}, float(i * 37 % view.w), float(i * 53 % view.h));
    renderer.endWorldPass();
    renderer.clip({0, 96, 160, 48});
    // Six rows of twenty letters. The last row starts at 96 + 5 * 8 = 136 and ends at 144, just
    // inside the clip.
    for (int i = 0; i < 120; ++i) g.draw(font, {float(i % 16 * 8), 0, 8, 8}, float(i % 20 * 8), float(96 + i / 20 * 8));
    renderer.endFrame(zones, worldZones);
    viewport.finish({});
    calls = g.stats().drawCalls;
    g.present();
  }
  state.counters["drawCalls"] = calls;
}
BENCHMARK(fullFrame)->ArgName("mode")->Arg(0)->Arg(4)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace render
