// A game of generation 1 at rest on its map: what a logic step and a checkpoint cost, without any picture.
#include <benchmark/benchmark.h>

#include "../tests/gen1/game/small_edition.hpp"
#include "gen1/overworld/overworld_controller.hpp"

namespace gen1 {
namespace {

struct Walked : SmallEdition {
  Walked() { parts.overworld = makeOverworld; }
};

void logicStep(benchmark::State& state) {
  Walked edition;
  edition.newGame();
  for (auto _ : state) edition.game->step(1 / 60.0);
}
BENCHMARK(logicStep);

void fastFrame(benchmark::State& state) {  // 200 steps in the time of one
  Walked edition;
  edition.newGame();
  edition.game->speedOverride = 200;
  for (auto _ : state) edition.game->update(1 / 60.0);
}
BENCHMARK(fastFrame)->Unit(benchmark::kMicrosecond);

void checkpoint(benchmark::State& state) {
  Walked edition;
  edition.newGame();
  for (auto _ : state) benchmark::DoNotOptimize(Checkpoint::capture(*edition.game));
}
BENCHMARK(checkpoint)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen1
