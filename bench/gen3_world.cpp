// Generation 3 in play: from the shelf to the first picture, steps on a crowded map in the rain, and the frames in which the player enters
// a neighbouring map for the first time.
#include <benchmark/benchmark.h>

#include <ctime>

#include "core/frame_fakes.hpp"
#include "display/display.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/connections.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/game/owner.hpp"
#include "host/window.hpp"
#include "import/importer.hpp"
#include "practice/imported.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace gen3 {
namespace {

// Plays an imported edition from start to finish of a frame, with the services, saves and
// offscreen window that a game needs. boot() builds the game anew, begin() also starts a new game
// and lets it run, and frame() updates, draws and presents in that order. gen3Play times a boot
// with its first frame, gen3RainyStep the logic alone, and gen3Edges looks for the slowest frame
// while the player walks from one map into the next.
struct Played : tests::Bench {
  import::MemoryFiles files;
  std::unique_ptr<import::Importer> reader;
  SeededRandom luck{7};
  std::unique_ptr<save::SaveData> saves;
  tests::FakeWindow frameWindow;
  tests::FakeSystem system;
  display::Display display{frameWindow, clock, system, pacing};
  render::Playfield playfield{frameWindow, &display};
  std::unique_ptr<host::Window> window;
  std::unique_ptr<render::GameViewport> viewport;
  Ref<Owner> game;

  explicit Played(const std::string& edition) : files(practice::importedFiles(edition)) {
    versions.set(edition);
    // The size has to be set before measure(), so that the playfield is laid out for 240 by 160.
    frameWindow.now = {.width = 240, .height = 160};
    playfield.measure();
    window = std::move(*host::Window::open("bench", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
    viewport = std::make_unique<render::GameViewport>(playfield, runtime, window->graphics());
  }
  ~Played() { game = nullptr; }
  // The old game is dropped first, because the importer it was given is replaced on the next line.
  // The saves are made only at the first boot and are kept for the later ones.
  void boot() {
    game = nullptr;
    reader = std::make_unique<import::Importer>(files, versions, clock);
    core::Services lent{runtime, versions, version, cache, persistence, caches, clock, luck, pacing, *input};
    if (!saves) saves = std::make_unique<save::SaveData>(lent);
    lent.saves = saves.get();
    lent.system = &system;
    lent.viewport = viewport.get();
    lent.display = &display;
    game = make<Owner>(lent, *reader);
    game->load({});
  }
  void begin() {
    boot();
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    // Two seconds of play, 120 steps of 1/60 s, without a picture, so that what follows does not
    // begin in the game's first moments.
    for (int i = 0; i < 120; ++i) game->update(1 / 60.0);
  }
  void frame() {
    game->update(1 / 60.0);
    game->draw();
    window->graphics()->present();
  }
};

constexpr const char* EDITIONS[] = {"brakken", "torvane"};

void gen3Play(benchmark::State& state) {
  Played played(EDITIONS[state.range(0)]);
  for (auto _ : state) {
    played.boot();
    played.frame();
  }
}
BENCHMARK(gen3Play)->DenseRange(0, 1)->Unit(benchmark::kMillisecond);

void gen3RainyStep(benchmark::State& state) {
  Played played(EDITIONS[state.range(0)]);
  played.begin();
  std::string busiest;
  size_t most = 0;
  // Picks the map with the most objects. Only a larger count replaces the choice, so the first of
  // several equals stays.
  for (const auto& [id, def] : *played.game->data->get("maps").table())
    if (const Table* people = def["objects"].table(); people && people->length() > most) {
      busiest = id.text();
      most = people->length();
    }
  Field& field = *Field::of(*played.game);
  field.map->load(busiest, {.x = 8, .y = 8});
  played.game->field->applyWeather(Weather::RAIN);
  // Five seconds, 300 steps, for the rain and the people to get going before the timing starts.
  for (int i = 0; i < 300; ++i) played.game->step(1 / 60.0);
  for (auto _ : state) played.game->step(1 / 60.0);
  state.counters["people"] = double(most);
}
BENCHMARK(gen3RainyStep)->DenseRange(0, 1)->Unit(benchmark::kMicrosecond);

double spent() {  // processor time of this thread, without that of other programs
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

// Over every edge between two maps, with no picture of either loaded. Milliseconds, without the driver: the slowest frame of all.
void gen3Edges(benchmark::State& state) {
  struct Edge {
    std::string from;
    std::string_view side, button;
  };
  static constexpr std::pair<std::string_view, std::string_view> WAYS[] = {
      {"north", "up"}, {"south", "down"}, {"west", "left"}, {"east", "right"}};
  Played played(EDITIONS[state.range(0)]);
  played.begin();
  Field& field = *Field::of(*played.game);
  // An entry for each connection on one of the four sides; one with another dir is left out, since
  // no direction button belongs to it.
  std::vector<Edge> edges;
  for (const auto& [id, def] : *played.game->data->get("maps").table())
    for (const Connection& way : Connections::of(def.as<MapDef>()))
      for (const auto& [side, button] : WAYS)
        if (way.dir == side) edges.push_back({std::string(id.text()), side, button});
  played.window->graphics()->setSubmitting(false);
  double worst = 0, all = 0;
  int crossed = 0, frames = 0;
  for (auto _ : state)
    for (const Edge& edge : edges) {
      const MapDef& def = *played.game->data->get("maps")[edge.from].as<MapDef>();
      const bool upright = edge.button == "up" || edge.button == "down";
      // Tries the places along the edge one after the other until the player gets across from one
      // of them.
      for (int place = 0; place < (upright ? def.width : def.height); ++place) {
        // The player stands on the outermost row or column of the side he leaves by. For "right"
        // on a map 20 wide and 18 high, x stays 19 while y runs from 0 to 17.
        const int x = upright                 ? place
                      : edge.button == "left" ? 0
                                              : def.width - 1,
                  y = !upright              ? place
                      : edge.button == "up" ? 0
                                            : def.height - 1;
        if (!field.map->load(edge.from, {.x = x, .y = y, .facing = edge.button}) || !field.collision->isWalkable(x, y)) continue;
        for (int i = 0; i < 40; ++i) played.frame();
        // The flush comes after the 40 frames and before the button: arriving on this map is over
        // by then, and the walk across begins with the caches emptied.
        played.caches.flush(core::Caches::Reason::Reload);
        played.input->sourcePress(edge.button, "bench");
        double slowest = 0;
        for (int i = 0; i < 60; ++i) {
          const double before = spent();
          played.game->update(1 / 60.0);
          played.game->draw();
          // Taken before present(), so that handing the frame over is not part of it.
          const double took = spent() - before;
          played.window->graphics()->present();
          slowest = std::max(slowest, took);
          all += took;
          ++frames;
        }
        played.input->sourceRelease(edge.button, "bench");
        // The button is already released here, so it is not held into the next try. The frames of
        // a try that stayed on the map count in the mean, but not in the worst.
        if (played.game->map.current == edge.from) continue;
        worst = std::max(worst, slowest);
        ++crossed;
        break;
      }
    }
  state.counters["edges"] = double(edges.size());
  state.counters["crossed"] = crossed;
  state.counters["worst_ms"] = worst * 1000;
  state.counters["mean_ms"] = all / frames * 1000;
}
BENCHMARK(gen3Edges)->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace gen3
