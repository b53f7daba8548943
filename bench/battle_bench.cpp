// Battles of the practice edition without a screen: whole ones, and a single step of the clock.
#include <benchmark/benchmark.h>

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/screens/screen.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

using namespace gen1;

namespace {

// Plays wild battles to their end by tapping one button, on a game built over the test services.
// The constructor fills the game's data and party, begin() heals the first creature and pushes a
// new battle, and update() advances everything by a sixtieth of a second. The battle reports its
// end through the flag "over", which both benchmarks watch to know when to call begin() again. All
// draws come from one generator with a fixed seed.
struct Arena {
  practice::Imported edition{"tobrin"};
  tests::Bench bench;
  base::SeededRandom random{1};
  base::Ref<Game> game;
  bool over = false;
  int step = 0;

  Arena() {
    core::Services s = bench.services();
    // The services are listed anew so that the seeded generator takes the place of the bench's
    // own. It is declared before the game and so outlives it.
    game = base::make<Game>(
        core::Services{s.runtime, s.versions, s.version, s.cache, s.persistence, s.caches, s.clock, random, s.pacing, s.input});
    for (const auto& [name, table] : *edition.data.tables()) game->data->set(name, table);
    registerScreens(*game);
    game->save->child("player").set("name", "ANA");
    game->options->set("textSpeed", 1);
    for (const auto& [id, row] : *game->data->get("kivvet").table())
      if (row["dex"] == 3) game->save->child("party").append(Kivvet::make(game->data, id.text(), 100, random));
  }
  void begin() {
    Creature& own = *Creature::at(game->save->child("party"), 1, game->data);
    Kivvet::heal(game->data, own);  // PP too: with an empty move, pressing A would go on for ever
    std::string species;
    for (const auto& [id, row] : *game->data->get("kivvet").table())
      if (row["dex"] == random.draw(1, 9)) species = id.text();
    // If no row matched, the species is still empty and the foe is of the player's own species.
    auto battle = newWild(*game, species.empty() ? own.species : species, 12);
    battle->onFinish = [this](const std::string&, BattleState&) { over = true; };
    over = false;
    game->stack->push(battle);
  }
  void update() {
    // Steps 4, 8, 12 and so on press the button and let go within the same update, so each is a
    // fresh press and not one held down.
    bool press = ++step % 4 == 0;
    if (press) game->input->sourcePress("a", "bench");
    game->input->step();
    game->stack->update(1 / 60.0);
    if (press) game->input->sourceRelease("a", "bench");
  }
};

void wholeBattle(benchmark::State& state) {
  Arena arena;
  for (auto _ : state) {
    arena.begin();
    // The count starts afresh for each battle and allows 99,999 updates, about 28 minutes of game
    // time, before the run is given up with an error.
    for (int left = 100000; !arena.over; arena.update())
      if (--left == 0) return state.SkipWithError("the battle does not end");
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(wholeBattle)->Unit(benchmark::kMicrosecond);

void battleStep(benchmark::State& state) {
  Arena arena;
  arena.begin();
  for (auto _ : state) {
    // The new battle is set up inside the timed loop, so its cost is spread over the steps.
    if (arena.over) arena.begin();
    arena.update();
  }
}
BENCHMARK(battleStep);

}  // namespace
