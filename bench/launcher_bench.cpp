// The home screen on a real disk: from its construction to the first frame, a moving frame, and one in which nothing happens.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <filesystem>

#include "../tests/tests_support.hpp"
#include "core/frame_window.hpp"
#include "core/launch_options.hpp"
#include "core/option_rows.hpp"
#include "display/display.hpp"
#include "host/host.hpp"
#include "import/importer.hpp"
#include "launcher/launcher.hpp"
#include "save/cart_store.hpp"

namespace launcher {
namespace {

// Sets up a whole launcher on a temporary folder with imported editions and filled save slots,
// then times it. The constructor starts the host, writes the files and only then builds the
// window, the display and the importer on top of it. open() makes a launcher from these parts and
// frame() runs it once through update, draw and present. One benchmark times a launcher's
// construction with its first frame, the other a launcher that has been running for a while.
struct Machine {
  Machine() {
    host::HostOptions options;
    options.window = {.width = 1024, .height = 768, .swapInterval = 0};
    options.display = host::HostOptions::Display::Offscreen;
    options.audio = false;
    options.files.saveFolder = folder;
    auto started = host::Host::start(options);
    // Leaves host null, which the benchmarks check before they use anything else here.
    if (!started || !(*started)->graphics()) return;
    host = std::move(*started);
    // Each edition gets a folder and a cache marker, so that the launcher finds something for all
    // of them.
    for (const core::Edition& edition : core::GameVersion::editions()) {
      host->files().createFolder(std::string(edition.id));
      (void)import::CacheMarker{"1.0", std::string(40, 'a'), ""}.write(host->files(), edition.id);
    }
    save::Scope scope = saves.edition("tobrin");
    // Three slots of 240 creatures each, so that reading the saves has a realistic weight.
    for (int i = 0; i < 3; ++i) {
      auto boxes = list();  // as large as a finished game
      for (int k = 0; k < 240; ++k)
        boxes->append(table({{"species", "LEAFLET"}, {"level", k % 100}, {"moves", list({"A", "B", "C", "D"})}}));
      (void)saves.writeSlot(scope, saves.createSlot(scope), *table({{"player", table({{"name", "Ana"}})}, {"boxes", boxes}}));
    }
    window.emplace(*host);
    display.emplace(*window, bench.clock, host::system(), bench.pacing);
    importer.emplace(host->files(), bench.versions, host::systemClock());
  }
  // The importer refers to the host's files and therefore goes before the host. The folder is
  // removed last, when the host no longer has it in use.
  ~Machine() {
    importer.reset();
    host.reset();
    std::filesystem::remove_all(folder);
  }
  Ref<Launcher> open() {
    core::Services core = bench.services();
    core.display = &*display;
    LauncherServices services{core,  *window,   host->files(), host::system(), host->platform(), saves,
                              carts, *importer, launch,        rows,           host->graphics()};
    return make<Launcher>(services, LauncherLinks(), [](const auto&...) {});
  }
  void frame(Launcher& launcher) {
    launcher.update(1 / 60.0);
    launcher.draw();
    host->graphics()->present();
  }

  // The process number keeps two runs at the same time out of each other's files.
  std::string folder = std::filesystem::temp_directory_path() / ("tarnwick-bench-" + std::to_string(getpid()));
  std::unique_ptr<host::Host> host;
  tests::Bench bench;
  save::SaveData saves{bench.services()};
  save::CartStore carts{saves, bench.persistence};
  core::LaunchOptions launch{{}};
  core::OptionRows rows;
  std::optional<core::HostFrameWindow> window;
  std::optional<display::Display> display;
  std::optional<import::Importer> importer;
};

void launcherFirstFrame(benchmark::State& state) {
  Machine machine;
  if (!machine.host) return state.SkipWithError("no graphics");
  for (auto _ : state) {
    auto launcher = machine.open();
    machine.frame(*launcher);
    // Taking the launcher down is not part of what is measured.
    state.PauseTiming();
    launcher = nullptr;
    state.ResumeTiming();
  }
}
BENCHMARK(launcherFirstFrame)->Unit(benchmark::kMillisecond);

// Draw calls are recorded, none is sent: only the program's own work counts.
void launcherFrame(benchmark::State& state) {
  Machine machine;
  if (!machine.host) return state.SkipWithError("no graphics");
  auto launcher = machine.open();
  // A second of frames, so that the work of the first ones is done before the timing.
  for (int i = 0; i < 60; ++i) machine.frame(*launcher);
  machine.host->graphics()->setSubmitting(false);
  bool moving = state.range(0);
  int calls = 0, frame = 0;
  for (auto _ : state) {
    // Another card is pressed every tenth frame. The test raises frame before the choice reads it,
    // so the presses see 1, 11, 21 and so on: 1 % 20 is 1 and picks semmet, 11 % 20 is 11 and
    // picks tobrin. At rest frame stays 0.
    if (moving && frame++ % 10 == 0) launcher->press(frame % 20 == 1 ? "card:semmet" : "card:tobrin");
    launcher->update(1 / 60.0);
    launcher->draw();
    calls = machine.host->graphics()->stats().drawCalls;
    machine.host->graphics()->present();
  }
  state.counters["drawCalls"] = calls;
}
BENCHMARK(launcherFrame)->ArgName("moving")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace launcher
