// Turns of a double battle in generation 3 without a screen: four creatures with different moves, and foes with an AI.
#include <benchmark/benchmark.h>

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/turn_plan.hpp"

using namespace gen3;

namespace {

// Plays whole turns of a double battle, and separately the end of a turn alone. The constructor
// puts four creatures on the field, then turn() collects an action for each, has them put in
// order, resolves them and handles the end of the turn. It heals everyone afterwards, so the
// battle can go on for any number of iterations.
struct TurnsFixture : tests::BattleFixture {
  TurnsFixture() : BattleFixture("torvane") {
    for (int position = 0; position < 4; ++position) enter(position, 7 + position, 40, {33, 45, 52, 98});
    st->rng = &dice;
    st->aiFlags = 7;
  }
  ~TurnsFixture() { st->drop(); }

  void turn() {
    ++st->turn;
    std::array<Ref<BattleAction>, 4> chosen;
    for (int position = 0; position < 4; ++position)
      chosen[size_t(position)] = sideOf(position) == Side::Player ? playerAction(*st, 1, dice.draw(1, 4), position, oppositeOf(position))
                                                                  : enemyAction(adapter, position);
    for (const Ref<BattleAction>& row : planTurnActions(adapter, chosen)) {
      Gen3Battler& who = at(*row->battler);
      // Checked just before acting and not when the order is made, since an earlier move of the
      // same turn can have made this creature faint.
      if (!actionRunnable(*st, *row) || Adapter::isFainted(&who)) continue;
      row->done = true;
      // Without a target the move goes to the position whose number differs in the lowest bit: 0
      // and 1 face each other, as do 2 and 3.
      benchmark::DoNotOptimize(resolveMove(who, st->at(row->target.value_or(who.id ^ 1)), row->move, row->slot, adapter));
    }
    benchmark::DoNotOptimize(collectResiduals(adapter));
    // The adapter is kept from turn to turn, so its events would otherwise pile up.
    adapter.events.clear();
    for (int position = 0; position < 4; ++position) {  // heals everything for the next round
      Gen3Battler& who = at(position);
      who.dez->hp = who.dez->maxHp;
      who.fainted = false;
      who.faintAnnounced = false;
      for (int slot = 1; slot <= Creature::MOVES; ++slot) who.pp()->set(slot, 20);
    }
  }

  base::SeededRandom dice{1};
  Adapter adapter{*st};
};

void gen3DoubleTurn(benchmark::State& state) {
  TurnsFixture fixture;
  for (auto _ : state) fixture.turn();
}
BENCHMARK(gen3DoubleTurn)->Unit(benchmark::kMicrosecond);

void gen3EndOfTurn(benchmark::State& state) {  // the end of a turn in which nothing happens
  TurnsFixture fixture;
  for (auto _ : state) benchmark::DoNotOptimize(collectResiduals(fixture.adapter));
}
BENCHMARK(gen3EndOfTurn)->Unit(benchmark::kMicrosecond);

}  // namespace
