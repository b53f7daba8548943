// One move of generation 3 from its announcement to its end, and the estimates that a trainer's AI makes many times before it chooses one.
#include <benchmark/benchmark.h>

#include "../tests/gen3/battle/ring.hpp"
#include "gen3/battle/damage.hpp"
#include "gen3/battle/engine.hpp"

namespace gen3 {
namespace {

enum Case { KEYS, WORDS, ASKING };  // ASKING: the move might ask the player something, and so runs on a fiber

void gen3Move(benchmark::State& state) {
  tests::Ring ring("brakken");
  ring.hydrate();  // loads the lines of the cartridge
  base::SeededRandom draws{1};
  BattleEnv spoken{.creatures = ring.kivvet,
                   .moves = ring.moves,
                   .texts = ring.spoken,
                   .mods = ring.game->runtime,
                   .local = ring.local,
                   .cosmetic = ring.game->cosmetic(),
                   .profile = BattleProfile::of("brakken"),
                   .items = &ring.items,
                   .names = &ring.names};
  if (state.range(0) != KEYS) ring.st->env = &spoken;
  ring.st->rng = &draws;
  ring.st->interactiveChoices = state.range(0) == ASKING;
  Adapter adapter(*ring.st);
  for (auto _ : state) {
    for (int position : {0, 1}) {
      ring.at(position).dez->hp = ring.at(position).dez->maxHp;
      ring.at(position).pp()->set(2, 30);
    }
    benchmark::DoNotOptimize(resolveMove(ring.at(0), &ring.at(1), 33, 2, adapter));
    adapter.events.clear();
  }
}
BENCHMARK(gen3Move)->ArgName("how")->DenseRange(KEYS, ASKING)->Unit(benchmark::kMicrosecond);

void gen3DamageEstimate(benchmark::State& state) {
  tests::Ring ring("brakken");
  Adapter adapter(*ring.st);
  const MoveRow& bump = ring.move(33);
  for (auto _ : state)
    benchmark::DoNotOptimize(Damage::calc(adapter, ring.at(0), ring.at(1), bump, {.forceCrit = false, .forceRoll = 100}));
}
BENCHMARK(gen3DamageEstimate)->Unit(benchmark::kNanosecond);

}  // namespace
}  // namespace gen3
