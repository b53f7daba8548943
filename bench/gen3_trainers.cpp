// How long a trainer's AI of generation 3 takes for a move, and how long it takes from a step in the grass to a running battle.
#include <benchmark/benchmark.h>

#include "gen3/field/fight_bench.hpp"

namespace gen3 {
namespace {

struct Meadow : FightBench {
  Meadow() : FightBench("brakken") {
    enter("HOME_TOWN", 4, 14);
    for (int i = 0; i < 6; ++i) give({33, 47, 52, 57}, 30);
  }
  Value champion() { return trainers.foeFromId(221); }
};

void trainerChooses(benchmark::State& state) {
  Meadow in;
  if (!in.field().battles->start(in.champion(), {.fade = false})) return state.SkipWithError("no battle");
  Adapter& adapter = *in.battle.adapter();
  adapter.st.aiFlags = uint32_t(state.range(0));
  for (auto _ : state) benchmark::DoNotOptimize(aiChooseMove(adapter, 1));
}
BENCHMARK(trainerChooses)->Arg(7)->Arg(0x1FF)->Unit(benchmark::kMicrosecond);

void fromStepToBattle(benchmark::State& state) {
  Meadow in;
  const Value champion = in.champion();
  for (auto _ : state) {
    const auto begun = state.range(0) ? in.field().battles->start(champion, {.fade = false})
                                      : in.field().battles->startWild({.species = 7, .level = 5}, {.fade = false});
    if (!begun) return state.SkipWithError(begun.error().c_str());
    state.PauseTiming();
    in.field().battles->reset();
    in.battle.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(fromStepToBattle)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
