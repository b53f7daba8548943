// The logic step as every game takes it, and a fast-forwarded frame of it.
#include <benchmark/benchmark.h>

#include <chrono>

#include "core/frame_pacing.hpp"
#include "core/state_stack.hpp"
#include "core/strings.hpp"

namespace core {

struct SteadyClock final : host::Clock {
  double now() override { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
  void sleep(double) override {}
  int64_t wall() override { return 0; }
  double processor() override { return now(); }
};

// One frame at a speed: the clock, its work budget and an idle screen on the stack.
static void idleFrame(benchmark::State& state) {
  SteadyClock clock;
  events::Runtime runtime;
  StateStack stack(runtime);
  stack.push(make<ScreenState>());
  Pacing pacing(clock);
  int64_t steps = 0;
  pacing.fixedStep.init([&](double dt) {
    stack.update(dt);
    ++steps;
  });
  auto speed = double(state.range(0));
  for (auto _ : state) {
    pacing.fixedStep.maxAccum = pacing.fixedStep.catchupLimit(speed, 1 / 60.0);
    pacing.fixedStep.update(1 / 60.0, speed);
  }
  state.counters["steps"] = double(steps) / double(state.iterations());
}
BENCHMARK(idleFrame)->Arg(1)->Arg(200);

static void catalogText(benchmark::State& state) {
  Strings S;
  auto dataset = table({{"strings", table({{"%s gained %d EXP!", "%2$d EP für %1$s!"}})}});
  if (state.range(0)) S.load(*dataset);
  Value name = "TOBRIN";
  for (auto _ : state) benchmark::DoNotOptimize(S("%s gained %d EXP!", name, 30));
}
BENCHMARK(catalogText)->Arg(0)->Arg(1);

}  // namespace core
