// The map's picture in generation 3: a frame at rest, while the player walks, when the whole map is laid out anew, and zoomed out. Draw
// calls are recorded, none is sent.
#include <benchmark/benchmark.h>

#include <ctime>

#include "../tests/gen3/session/bench.hpp"
#include "../tests/gen3/video/disk_game.hpp"
#include "core/frame_fakes.hpp"
#include "core/session_lifecycle.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/runtime.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/ow_sprites.hpp"
#include "gen3/video/tileset_native.hpp"
#include "host/window.hpp"

namespace gen3 {
namespace {

// Brings a practice game up to a running field and times what its picture costs. Shown wires the
// renderer, the sprites and the tilesets into the game and starts the field, which gen3ViewFrame
// then draws in six situations. The other two time a tileset pair alone: gen3PairLoad loads it on
// the spot, while gen3PairAhead has it prefetched and counts what this thread still spends until
// the pair is resident.
struct Shown : tests::PracticeGame {
  std::unique_ptr<host::Window> window =
      std::move(*host::Window::open("bench", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  tests::FakeWindow frameWindow;
  render::Playfield playfield{frameWindow, nullptr};
  render::GameViewport viewport{playfield, runtime, window->graphics()};
  render::Renderer renderer{services(), viewport};
  core::SessionLifecycle lifecycle;
  std::unique_ptr<Stream> streams;
  OwSprites sprites{*game};
  NativeTileset tilesets{*game};
  Space space{*game};
  std::unique_ptr<Runtime> world;

  // The services must hold the lifecycle before the Stream is built from them. The game's
  // pointers, the events and the player's place are set before start(), so that the field comes up
  // with all of them.
  Shown(const std::string& edition, bool threads) : PracticeGame(edition) {
    if (threads) game->services.lifecycle = &lifecycle;
    streams = std::make_unique<Stream>(game->services);
    game->streams = streams.get();
    game->renderer = &renderer;
    game->owSprites = &sprites;
    game->tilesets = &tilesets;
    hydrate();
    space.attachEventsToMaps(*game->data->get("maps").table());
    Gen3Session& session = *game->session;
    session.map = std::string(game->profile().map.enginePrefix) + "HOME_TOWN";
    session.x = session.y = 8;
    world = std::make_unique<Runtime>(*game);
    if (!world->start("continue")) throw std::runtime_error("no field");
  }
  // The game is a member of the base class and so outlives the members here. The world goes first,
  // while everything it was built on still exists; then the game's plain pointers are cleared
  // before their targets are destroyed.
  ~Shown() {
    world = nullptr;
    game->renderer = nullptr;
    game->owSprites = nullptr;
    game->tilesets = nullptr;
    game->streams = nullptr;
  }
  void frame(int w = 240, int h = 160) { world->field.view->draw({.w = w, .h = h}); }
};

// The order counts: from FAR on the view is large, from FAR_REBUILD on the layer is laid out anew
// for each frame, and the benchmark runs from the first value to the last.
enum Case { REST, WALK, REBUILD, FAR, FAR_REBUILD, FAR_AHEAD };  // the last: a worker has looked up the cells

void gen3ViewFrame(benchmark::State& state) {
  const int what = int(state.range(0)), w = what >= FAR ? 960 : 240, h = what >= FAR ? 640 : 160;
  Shown shown("brakken", what == FAR_AHEAD);
  host::Graphics& graphics = *shown.window->graphics();
  shown.frame(w, h);
  graphics.setSubmitting(false);
  PlayerState& avatar = *shown.game->player;
  int calls = 0;
  for (int i = 0; auto _ : state) {
    // The avatar goes to and fro between 64 and 192, one pixel a frame: i = 1 gives 64 + 127 =
    // 191, i = 128 gives 64, i = 256 gives 192.
    if (what == WALK) avatar.px = 64 + std::abs(++i % 256 - 128);
    if (what == REBUILD || what >= FAR_REBUILD) shown.world->field.view->invalidateLayer();
    shown.frame(w, h);
    calls = graphics.stats().drawCalls;
    // Handing the frame over is kept out of the time, so only the drawing counts.
    state.PauseTiming();
    graphics.present();
    state.ResumeTiming();
  }
  state.counters["calls"] = calls;
}
BENCHMARK(gen3ViewFrame)->DenseRange(REST, FAR_AHEAD)->Unit(benchmark::kMicrosecond);

void gen3PairLoad(benchmark::State& state) {  // a map comes near whose metatiles were never shown
  Shown shown("brakken", false);
  const std::string pair = shown.game->map.def->pair;
  for (auto _ : state) {
    // Forgets the pair, so that each pass has to load it again.
    shown.tilesets.invalidate();
    benchmark::DoNotOptimize(shown.tilesets.get(pair));
  }
  state.counters["metatiles"] = double(shown.tilesets.get(pair)->midToSlot.size());
}
BENCHMARK(gen3PairLoad)->Unit(benchmark::kMicrosecond);

// Processor time of the calling thread, in seconds. A worker's time is not in it, nor the time
// this thread sleeps.
double spent() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

void gen3PairAhead(benchmark::State& state) {  // the same, prepared by the worker: what is left for the frames
  DiskGame disk;
  const auto window =
      std::move(*host::Window::open("bench", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  tests::FakeWindow frameWindow;
  render::Playfield playfield{frameWindow, nullptr};
  render::GameViewport viewport{playfield, disk.runtime, window->graphics()};
  render::Renderer renderer{disk.services(), viewport};
  disk.game->renderer = &renderer;
  double slowest = 0;
  {
    NativeTileset tilesets(*disk.game);
    const std::string pair = disk.files.list("brakken/" + disk.game->cache.paths.NATIVE_ROOT + "/pairs").at(0);
    for (auto _ : state) {
      tilesets.invalidate();
      tilesets.prefetch(pair);
      double all = 0;
      // The first reading is taken when the lambda is made, so took is what this thread spent
      // since the previous call. Reading again after the sums keeps them out of the next span. The
      // answer turns true once the pair is resident.
      disk.frames([&, before = spent()]() mutable {
        const double took = spent() - before;
        slowest = std::max(slowest, took);
        all += took;
        before = spent();
        return tilesets.resident(pair) != nullptr;
      });
      state.SetIterationTime(all);
    }
  }
  disk.game->renderer = nullptr;
  state.counters["slowest_us"] = slowest * 1e6;
}
BENCHMARK(gen3PairAhead)->UseManualTime()->Iterations(200)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
