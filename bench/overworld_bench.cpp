// The busiest map of the practice edition: what a step of the clock costs while the player walks about, and what a frame costs. Draw calls
// are recorded, none is sent.
#include <benchmark/benchmark.h>

#include "../tests/gen1/overworld/practice_world.hpp"
#include "render/renderer.hpp"

namespace gen1 {
namespace {

// Measures the walking game in three ways: logic steps on one crowded map, walks back and forth
// between two maps, and whole frames through the real renderer. Each benchmark builds its own
// PracticeWorld, enters a map and then drives it by pressed keys and step(), or by drawing the
// game's stack. The frame benchmark lends the game a renderer that lives on the stack, so it must
// take it back before it returns.
constexpr std::string_view BUSIEST = "TOWN2_CITY";

void mapStep(benchmark::State& state) {
  PracticeWorld practice;
  practice.enter(BUSIEST, 18, 11);
  const std::string_view ways[] = {"left", "right"};
  for (int i = 0; auto _ : state) {
    // Turns the player round every 128 steps. At i = 128 "right" is released and "left" pressed,
    // at 256 the other way about; before step 128 no key is held.
    if (++i % 128 == 0) {
      practice.game->input->sourceRelease(ways[i / 128 % 2], "bench");
      practice.game->input->sourcePress(ways[(i / 128 + 1) % 2], "bench");
    }
    practice.step();
  }
  state.counters["people"] = double(practice.walker.world().npcs.size());
  state.SetLabel(practice.walker.where());
}
BENCHMARK(mapStep);

void crossing(benchmark::State& state) {  // from one map to the next, with the steps that lead there
  PracticeWorld practice;
  practice.enter("HOME_TOWN", 10, 3);
  practice.game->save->child("flags").set("EVENT_GOT_STARTER", true);
  Overworld& world = practice.walker.world();
  for (auto _ : state) {
    // `way` is set first, since `from` is chosen by it. `from` views a literal and not the map's
    // own id, so it still names the old map when world.map changes.
    const std::string_view way = world.map->id == "HOME_TOWN" ? "up" : "down", from = way == "up" ? "HOME_TOWN" : "ROUTE_1";
    practice.game->input->sourcePress(way, "bench");
    while (world.map->id == from) practice.step();
    // Let go only once the map has changed; the next iteration then walks back the opposite way.
    practice.game->input->sourceRelease(way, "bench");
  }
}
BENCHMARK(crossing)->Unit(benchmark::kMicrosecond);

// Lets a host::Window serve where a core::FrameWindow is asked for. It keeps only a reference, so
// the window must outlive it.
struct RealWindow : core::FrameWindow {
  explicit RealWindow(host::Window& window) : window(window) {}
  std::optional<host::WindowMode> mode() override { return window.mode(); }
  std::pair<int, int> pixelSize() override { return window.pixelSize(); }
  host::Window& window;
};

void mapFrame(benchmark::State& state) {
  auto opened = host::Window::open("bench", {.width = 1280, .height = 1152, .swapInterval = 0}, host::Window::Driver::Offscreen);
  if (!opened || !(*opened)->graphics()) return state.SkipWithError("no graphics");
  host::Graphics& g = *(*opened)->graphics();
  RealWindow window(**opened);
  PracticeWorld practice;
  render::Playfield playfield(window);
  render::GameViewport viewport(playfield, practice.bench.runtime, &g);
  render::Renderer renderer(practice.bench.services(), viewport);
  renderer.zoom.offset = int(state.range(0));
  practice.game->renderer = &renderer;
  practice.enter(BUSIEST, 18, 11);
  auto& world = static_cast<OverworldController&>(*practice.game->overworld);
  g.setSubmitting(false);
  int calls = 0;
  for (int i = 0; auto _ : state) {
    // Moves between 288 and 351 and then starts again, so the view keeps scrolling without leaving
    // this stretch of the map.
    world.player->px = 288 + i++ % 64;  // the picture moves on with every frame
    viewport.begin(1);
    renderer.beginFrame(true);
    practice.game->stack->draw();
    renderer.endFrame({}, world.sgbWorldZones());
    viewport.finish({});
    calls = g.stats().drawCalls;
    g.present();
  }
  state.counters["drawCalls"] = calls;
  state.SetLabel(practice.walker.where());
  practice.game->stack->clear();
  practice.game->set("theme", {});
  // The renderer was declared after `practice` and is destroyed before it, so the game must not
  // keep the pointer.
  practice.game->renderer = nullptr;
}
BENCHMARK(mapFrame)->ArgName("zoom")->Arg(0)->Arg(-7)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen1
