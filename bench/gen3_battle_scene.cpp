// A drawn frame of a battle with its menu open: one against one, two against two.
#include <benchmark/benchmark.h>

#include "../tests/gen3/battle_view/scene_bench.hpp"

namespace gen3 {
namespace {

// The second number: 0 is without the driver's work, 1 with it; here the driver draws in software.
void battleFrame(benchmark::State& state) {
  auto window = std::move(*host::Window::open("bench", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& g = *window->graphics();
  SceneBench s("brakken", g);
  const int fighters = int(state.range(0));
  for (int position = 0; position < fighters; ++position) s.enter(position, 1 + 3 * position, 12);
  s.shown.menu.mode = BattleUi::Mode::Moves;
  s.draw();
  g.present();
  g.setSubmitting(state.range(1));
  int calls = 0;
  for (auto _ : state) {
    s.draw();
    calls = g.stats().drawCalls;
    g.present();
  }
  state.counters["draw calls"] = calls;
}
BENCHMARK(battleFrame)->ArgsProduct({{2, 4}, {0, 1}})->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
