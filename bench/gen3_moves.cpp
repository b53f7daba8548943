// Moves with their animations: a step of many routines at once, and every move of a practice cartridge, frame by frame.
#include <benchmark/benchmark.h>

#include <ctime>

#include "../tests/gen3/battle_view/scene_bench.hpp"
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_launch.hpp"

namespace gen3 {
namespace {

double processorMicros() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e6 + double(now.tv_nsec) / 1e3;
}
template <class F>
double took(F&& work) {
  const double before = processorMicros();
  work();
  return processorMicros() - before;
}

// 128 particles and 48 tasks, each on a fiber of its own.
void routinesStep(benchmark::State& state) {
  AnimNames names;
  addAnimations(names);
  SeededRandom chance{1};
  AnimVm vm{names, chance};
  auto words = [](std::initializer_list<int> args) {
    auto made = list();
    for (int word : args) made->append(word);
    return made;
  };
  auto rows = list();
  for (int i = 0; i < 128; ++i)
    rows->append(table({{"op", "createsprite"},
                        {"callback", i % 2 ? "MovePowderParticle" : "ThrowProjectile"},
                        {"args", i % 2 ? words({i % 60, 0, 3000, 8, 12, 6}) : words({0, 0, i, 0, 3000, -40})}}));
  for (int i = 0; i < 48; ++i)
    rows->append(table({{"op", "createvisualtask"}, {"task", "SwayDez"}, {"args", words({0, 8, 64, 3000, i % 2})}}));
  rows->append(table({{"op", "waitforvisualfinish"}}));
  vm.launch(rows, {});
  vm.update();
  for (auto _ : state) vm.update();
  if (vm.pendingCount(AnimTask::Kind::Visual) != 128 + 48) state.SkipWithError("some have ended");
}
BENCHMARK(routinesStep)->Iterations(800);

// In µs: the slowest step and the slowest drawn frame of all moves when they are shown for the second time, which move that is, and the
// slowest frame when they are shown first. Without the driver's work.
void everyMove(benchmark::State& state) {
  auto window = std::move(*host::Window::open("bench", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& g = *window->graphics();
  for (auto _ : state) {
    SceneBench s("brakken", g);
    addAnimations(s.names);
    AnimLauncher launcher(*s.game, s.host, s.scene->battlers.pics);
    for (int position : {0, 1}) s.enter(position, 1 + 3 * position, 12);
    launcher.load();
    s.draw();
    g.present();
    g.setSubmitting(false);
    double step = 0, draw = 0, first = 0;
    int fullest = 0, dearest = 0;
    for (const bool again : {false, true})
      for (int move = 1; s.moves.find(move); ++move) {
        double frames = 0, all = 0;
        const double launched = took([&] { launcher.move(move, launcher.makeLaunch(*s.st, 0, 1)); });
        for (bool opens = true; s.vm.active; opens = false, ++frames) {
          const double stepped = took([&] { s.host.update(0); }), drawn = took([&] { s.draw(); });
          g.present();
          all += drawn;
          if (again) step = std::max(step, stepped);
          if (const double frame = stepped + drawn + (opens ? launched : 0); !again && frame > first) {
            first = frame;
            dearest = move;
          }
        }
        if (again && frames > 0 && all / frames > draw) {
          draw = all / frames;
          fullest = move;
        }
      }
    state.counters["step"] = step;
    state.counters["drawn"] = draw;
    state.counters["fullest"] = fullest;
    state.counters["first"] = first;
    state.counters["dearest"] = dearest;
  }
}
BENCHMARK(everyMove)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace gen3
