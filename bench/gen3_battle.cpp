// One move of generation 3 from its announcement to its end, and the estimates that a trainer's AI makes many times before it chooses one.
#include <benchmark/benchmark.h>

#include "../tests/gen3/battle/battle_fixture.hpp"
#include "gen3/battle/damage.hpp"
#include "gen3/battle/engine.hpp"

namespace gen3 {
namespace {

enum Case { KEYS, WORDS, ASKING };  // ASKING: the move might ask the player something, and so runs on a fiber

void gen3Move(benchmark::State& state) {
  tests::BattleFixture fixture("brakken");
  fixture.hydrate();  // loads the lines of the cartridge
  base::SeededRandom draws{1};
  BattleEnv spoken{.creatures = fixture.kivvet,
                   .moves = fixture.moves,
                   .texts = fixture.spoken,
                   .mods = fixture.game->runtime,
                   .local = fixture.local,
                   .cosmetic = fixture.game->cosmetic(),
                   .profile = BattleProfile::of("brakken"),
                   .items = &fixture.items,
                   .names = &fixture.names};
  if (state.range(0) != KEYS) fixture.st->env = &spoken;
  fixture.st->rng = &draws;
  fixture.st->interactiveChoices = state.range(0) == ASKING;
  Adapter adapter(*fixture.st);
  for (auto _ : state) {
    for (int position : {0, 1}) {
      fixture.at(position).dez->hp = fixture.at(position).dez->maxHp;
      fixture.at(position).pp()->set(2, 30);
    }
    benchmark::DoNotOptimize(resolveMove(fixture.at(0), &fixture.at(1), 33, 2, adapter));
    adapter.events.clear();
  }
}
BENCHMARK(gen3Move)->ArgName("how")->DenseRange(KEYS, ASKING)->Unit(benchmark::kMicrosecond);

void gen3DamageEstimate(benchmark::State& state) {
  tests::BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  const MoveRow& bump = fixture.move(33);
  for (auto _ : state)
    benchmark::DoNotOptimize(Damage::calc(adapter, fixture.at(0), fixture.at(1), bump, {.forceCrit = false, .forceRoll = 100}));
}
BENCHMARK(gen3DamageEstimate)->Unit(benchmark::kNanosecond);

}  // namespace
}  // namespace gen3
