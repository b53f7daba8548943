// A frame of the on-screen pad with everything on it. Draw calls are recorded, none is sent: only the program's own work counts.
#include <benchmark/benchmark.h>

#include "../tests/tests_support.hpp"
#include "core/frame_window.hpp"
#include "display/screen_position.hpp"
#include "host/host.hpp"
#include "touch/touch_controls.hpp"

namespace touch {
namespace {

// Starts an offscreen host, builds a touch pad for a generation 3 game on it, and times drawing
// that pad. The argument decides whether a finger rests on the hotbar during the run.
void touchPadFrame(benchmark::State& state) {
  setenv("VASTREL_TOUCH", "1", 1);
  host::HostOptions options;
  options.window = {.width = 1024, .height = 768, .swapInterval = 0};
  options.display = host::HostOptions::Display::Offscreen;
  options.audio = false;
  auto started = host::Host::start(options);
  if (!started || !(*started)->graphics()) return state.SkipWithError("no graphics");
  host::Host& host = **started;
  host::Graphics& graphics = *host.graphics();
  tests::Bench bench;
  core::HostFrameWindow window(host);
  display::SafeArea safeArea(window);
  TouchSkin skins(host.files(), window, &graphics);
  TouchControls pad({*bench.input, bench.versions, window, safeArea, host::system(), host.files(), skins, &host.events(), &graphics});
  Ref<core::Game> game = make<core::Game>(bench.services());
  pad.init(game.get());
  pad.applyOptions(table({{"generation", 3}}));
  // Asked for after init() and applyOptions(), so that the touch lands where the hotbar lies under
  // these options.
  const PadZone hotbar = pad.layout()[HOTBAR];
  // The touch is never released, so all timed frames show the pad as it looks while held.
  if (state.range(0)) pad.touchpressed(1, hotbar.cx, hotbar.cy);
  // One frame is drawn ahead, so that work done only on first use stays out of the timing.
  pad.draw();
  graphics.setSubmitting(false);
  int calls = 0;
  for (auto _ : state) {
    pad.draw();
    calls = graphics.stats().drawCalls;
    graphics.present();
  }
  state.counters["drawCalls"] = calls;
  // The environment belongs to the whole process, so the variable would otherwise still be set for
  // benchmarks that run later.
  unsetenv("VASTREL_TOUCH");
}
BENCHMARK(touchPadFrame)->ArgName("quickActions")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace touch
