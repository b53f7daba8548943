// The practice edition, imported and entered in bed, with a `Walker` to play it.
#pragma once

#include "core/dataset_hydration.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/overworld/field_defaults.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/overworld/walker.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace gen1 {

// A game ready to play on a bench that it either owns or borrows. Members are initialised in the
// order declared: the bench needs the owner, the game needs bench and chance, and the walker needs
// the game.
struct PracticeWorld {
  const std::unique_ptr<tests::Bench> own;
  tests::Bench& bench;
  SeededRandom chance{11};
  Ref<Game> game;
  Walker walker;

  explicit PracticeWorld(const std::string& edition = "tobrin") : PracticeWorld(std::make_unique<tests::Bench>(), nullptr, edition) {}
  explicit PracticeWorld(tests::Bench& bench) : PracticeWorld(nullptr, &bench, "tobrin") {}  // with a bench that draws, too
  // Exactly one of the two bench arguments is set. Creating the game also fills the cache, which
  // the load in the body then reads; the save and the overworld must be ready before the start map
  // is entered.
  PracticeWorld(std::unique_ptr<tests::Bench> made, tests::Bench* given, const std::string& edition)
      : own(std::move(made)), bench(given ? *given : *own), game(newGame(edition)), walker(*game, [this] { step(); }) {
    auto loaded = game->dataset.load(bench.cache, bench.versions.active(), {.overworld = seedFieldDefaults, .heldItems = {}});
    if (!loaded) throw std::runtime_error(loaded.error());
    Value boot = game->data->get("field")["boot"], heal = boot["lastHeal"];
    game->save->set("player", table({{"name", "ANA"}, {"rival", "BEN"}, {"id", 4711}}));
    game->save->set("lastHeal", heal);
    game->save->set("lastOutdoor", table({{"id", heal["map"]}, {"x", heal["x"]}, {"y", heal["y"]}}));
    game->save->set("money", 3000);
    game->overworld = makeOverworld(*game);
    enter(boot["startMap"].text(), boot["startX"].whole(), boot["startY"].whole());
  }
  // The stack and the game both hold the overworld, so both let go of it while the game still
  // exists.
  ~PracticeWorld() {
    game->stack->clear();
    game->overworld = nullptr;
  }

  Ref<Game> newGame(const std::string& edition) {
    bench.versions.set(edition);
    // Only this edition's files are copied, with the folder cut from the path: "tobrin/a" is
    // stored as "a".
    for (const auto& [path, bytes] : practice::importedFiles(edition).files)
      if (path.starts_with(edition + "/")) bench.cache.files[path.substr(edition.size() + 1)] = bytes;
    return base::make<Game>(core::Services{bench.runtime, bench.versions, bench.version, bench.cache, bench.persistence, bench.caches,
                                           bench.clock, chance, bench.pacing, *bench.input});
  }
  void enter(std::string_view map, int x, int y) {
    const Value place[] = {map, x, y, "down", table({{"via", "boot"}, {"freshBoot", true}})};
    game->stack->push(game->overworld, place);
  }
  // One step is a sixtieth of a second. Input advances before the stack, so the update works with
  // this step's buttons.
  void step() {
    ++game->logicStep;
    game->input->step();
    game->stack->update(1 / 60.0);
  }
};

}  // namespace gen1
