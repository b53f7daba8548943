// Generation 2 on its maps: a step of the clock while the player walks about, a frame, and the way into the next map. Which map is the
// busiest is found out first. Draw calls are recorded, none is sent.
#include <benchmark/benchmark.h>

#include <chrono>

#include "core/frame_fakes.hpp"
#include "display/display.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/screens/screens.hpp"
#include "host/window.hpp"
#include "practice/imported.hpp"
#include "render/renderer.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace gen2 {
namespace {

// Times a walking step, a drawn frame and a crossing between two maps. Edition builds a game on
// test services, with a window only if pictures are wanted, and removes what could interrupt a
// walk. enter() looks for a free strip of cells on a map and puts the player at its left end;
// walk() then goes to and fro without looking at the ground, so it relies on enter() having found
// one. The search for the busiest map uses the same two methods, and its result serves both the
// step and the frame.
constexpr int PACES = 3, STEPS = 16;  // cells to walk to and fro, and steps of the clock for each

struct Edition {
  tests::Bench bench;
  tests::FakeSystem system;
  SeededRandom chance{7};
  tests::FakeWindow frame;
  display::Display display{frame, bench.clock, system, bench.pacing};
  render::Playfield playfield{frame, &display};
  std::unique_ptr<host::Window> window;
  std::unique_ptr<render::GameViewport> viewport;
  std::unique_ptr<save::SaveData> saves;
  Ref<Owner> game;
  int steps = 0;

  explicit Edition(bool pictures = false) {
    // Keeps the files of this edition and cuts off the seven characters of the prefix, so
    // "ostrel/a" is stored as "a".
    for (const auto& [path, bytes] : practice::importedFiles("ostrel").files)
      if (path.starts_with("ostrel/")) bench.cache.files[path.substr(7)] = bytes;
    bench.versions.set("ostrel");
    core::Services lent{bench.runtime, bench.versions, bench.version, bench.cache,  bench.persistence,
                        bench.caches,  bench.clock,    chance,        bench.pacing, *bench.input};
    saves = std::make_unique<save::SaveData>(lent);
    lent.saves = saves.get();
    lent.system = &system;
    if (pictures) {
      frame.now = {.width = 1280, .height = 1152};
      // Comes after the new window size is set, since the playfield is to be measured at that
      // size.
      playfield.measure();
      window = std::move(*host::Window::open("bench", {.width = 1280, .height = 1152, .swapInterval = 0}, host::Window::Driver::Offscreen));
      viewport = std::make_unique<render::GameViewport>(playfield, bench.runtime, window->graphics());
      lent.viewport = viewport.get();
      lent.display = &display;
    }
    // The fields of lent have to be filled in before this line, as the game is made from them.
    game = make<Owner>(lent, OwnerParts{makeWorld, registerScreens});
    game->load({.onExit = [] {}});
    // Takes off whatever loading has put on the stack, so that the world starts without a screen
    // before it.
    game->stack->clear();
    game->startWorld();
    // Nothing interrupts the walk: no wild creatures, no scripts, no trainers.
    game->data->set("gen2Encounters", table());
    game->data->set("gen2Scripts", table());
    world().set("EVENT_BEAT_LANE_BOY");
  }
  ~Edition() { game = nullptr; }
  World& world() { return *game->overworld(); }

  bool clear(int x, int y) {
    // Includes the starting cell, so PACES = 3 checks four cells. Each must be walkable and have
    // neither a warp nor a person.
    for (int i = 0; i <= PACES; ++i)
      if (!world().isWalkable(x + i, y) || world().map->grid->warpAt(x + i, y) || world().npcAtCell(x + i, y)) return false;
    return true;
  }
  bool enter(std::string_view id) {
    auto rest = [&] {
      // Waits until the world takes input, but for 400 steps at most, which is under seven seconds
      // of game time.
      for (int i = 0; i < 400 && !world().acceptsMenuInput(); ++i) game->step(1 / 60.0);
    };
    // This first warp only loads the map so that its grid can be read; the second one goes to the
    // strip that was found.
    world().warpToMapId(id, 0, 0);
    rest();
    // Searches from the bottom row upwards and takes the first strip. On a map 10 cells wide x
    // ends at 6, so the strip's last cell is 9.
    for (int y = world().map->grid->heightCells() - 1; y >= 0; --y)
      for (int x = 0; x < world().map->grid->widthCells() - PACES; ++x)
        if (clear(x, y)) {
          world().warpToMapId(id, x, y, "right");
          rest();
          return true;
        }
    return false;
  }
  void walk() {
    static constexpr std::string_view WAYS[] = {"left", "right"};
    // Changes direction every 48 steps, which is three cells of 16. Step 0 lets go of left and
    // presses right, step 48 does the reverse.
    if (steps++ % (PACES * STEPS) == 0) {
      const int turn = steps / (PACES * STEPS) % 2;
      bench.input->sourceRelease(WAYS[turn], "bench");
      bench.input->sourcePress(WAYS[1 - turn], "bench");
    }
    game->step(1 / 60.0);
  }
};

const std::string& busiest() {
  // A static local, so the long search runs once in the process and later calls return the same
  // id.
  static const std::string ID = [] {
    Edition edition;
    std::string id;
    double most = 0;
    for (const auto& [map, def] : *edition.game->data->get("gen2Maps").table()) {
      if (!edition.enter(map.text())) continue;
      double best = 1;  // the best of a few tries, since other programs use this machine, too
      for (int tries = 0; tries < 5; ++tries) {
        const auto began = std::chrono::steady_clock::now();
        for (int i = 0; i < 4000; ++i) edition.walk();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - began).count());
      }
      // Within a map the shortest try counts, across maps the longest of these. Maps without a
      // free strip were skipped above.
      if (best > most) {
        most = best;
        id = map.text();
      }
    }
    return id;
  }();
  return ID;
}

void gen2MapStep(benchmark::State& state) {
  Edition edition;
  edition.enter(busiest());
  for (auto _ : state) edition.walk();
  state.counters["people"] = double(edition.world().npcs.size());
  state.SetLabel(edition.world().map->id);
}
BENCHMARK(gen2MapStep);

void gen2MapFrame(benchmark::State& state) {
  Edition edition(true);
  host::Graphics* graphics = edition.window ? edition.window->graphics() : nullptr;
  if (!graphics) return state.SkipWithError("no graphics");
  edition.enter(busiest());
  edition.game->renderer->zoom.offset = int(state.range(0));
  graphics->setSubmitting(false);
  int calls = 0;
  for (auto _ : state) {
    // The walk changes the picture from frame to frame but is kept out of the time, which covers
    // drawing and presenting.
    state.PauseTiming();
    edition.walk();
    state.ResumeTiming();
    edition.game->draw();
    calls = graphics->stats().drawCalls;
    graphics->present();
  }
  state.counters["drawCalls"] = calls;
  state.SetLabel(edition.world().map->id);
}
BENCHMARK(gen2MapFrame)->ArgName("zoom")->Arg(0)->Arg(-7)->Unit(benchmark::kMicrosecond);

void gen2Crossing(benchmark::State& state) {  // over an edge, with the steps that lead there
  Edition edition;
  edition.world().warpToMapId("YARD", 24, 10, "right");
  for (int i = 0; i < 400 && !edition.world().acceptsMenuInput(); ++i) edition.game->step(1 / 60.0);
  for (auto _ : state) {
    // A copy, because the loop below compares it with the id of the map after the change. Odd and
    // even iterations cross the same edge in opposite directions.
    const std::string from = edition.world().map->id;
    const std::string_view way = from == "YARD" ? "right" : "left";
    edition.bench.input->sourcePress(way, "bench");
    while (edition.world().map->id == from) edition.game->step(1 / 60.0);
    edition.bench.input->sourceRelease(way, "bench");
  }
}
BENCHMARK(gen2Crossing)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen2
