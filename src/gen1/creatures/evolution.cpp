/*
 * Finds the evolution a creature is due for and carries it out through a chain of screens. The
 * three lookups share one search through the species' rows and differ only in the method and the
 * condition. `checkParty` first collects the creatures that are due, then takes them one by one:
 * screen, change of species, new moves, next creature. The screens answer through callbacks, so
 * the work goes on after `checkParty` has returned, and `game` has to outlive it.
 */
#include "gen1/creatures/evolution.hpp"

#include "creatures/stats.hpp"

namespace gen1 {

static std::string rowOf(const Value& data, const Creature& creature, std::string_view method,
                         const std::function<bool(const Value&)>& due) {
  const Table* rows = data["kivvet"][creature.species]["evolutions"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value& row = rows->get(double(i));
    // The first row that fits wins. A row whose target species is not in the dataset is passed
    // over, and a later one may still match.
    if (row["method"] == method && due(row) && data["kivvet"][row["species"].text()].isTable()) return std::string(row["species"].text());
  }
  return {};
}

std::string Evolution::byLevel(const Value& data, const Creature& creature) {
  // A row without a level counts as 101, above the default level cap of 100.
  return rowOf(data, creature, "EVOLVE_LEVEL", [&](const Value& row) { return creature.level >= row["level"].whole(101); });
}

std::string Evolution::byItem(const Value& data, const Creature& creature, std::string_view item) {
  return rowOf(data, creature, "EVOLVE_ITEM", [&](const Value& row) { return row["item"] == item; });
}

std::string Evolution::byTrade(const Value& data, const Creature& creature) {
  return rowOf(data, creature, "EVOLVE_TRADE", [](const Value&) { return true; });
}

void Evolution::apply(Game& game, Creature& creature, std::string_view species) {
  creature.species = species;
  // The level stays the same; the call recalculates the stats, and so must come after the species
  // is set.
  Kivvet::changeLevel(game.data, creature, creature.level);
  markOwned(*game.save, species);
}

std::vector<std::string> Evolution::movesAtLevel(const Value& species, int level) {
  std::vector<std::string> moves;
  const Table* learnset = species["learnset"].table();
  // Only rows of exactly this level count, so moves of levels already passed are not offered.
  for (size_t i = 1; learnset && i <= learnset->length(); ++i)
    if (learnset->get(double(i))["level"] == level) moves.emplace_back(learnset->get(double(i))["move"].text());
  return moves;
}

// A screen that cannot be built counts as closed at once.
static void pushOrContinue(Game& game, std::string_view id, const Value& a, const Value& b, std::function<void(const Value&)> done) {
  // `once` is shared by all copies of the callback. It is emptied before the call, so a second
  // answer, even one from within `done`, does nothing.
  auto once = std::make_shared<std::function<void(const Value&)>>(std::move(done));
  auto answer = [once](Args arguments) {
    if (auto call = std::exchange(*once, nullptr)) call(argument(arguments, 0));
    return Results();
  };
  // `*once` is tested because the screen may have answered during a failed push; `done` then must
  // not run again. Otherwise it gets false, which `checkParty` takes as not evolved.
  if (!game.screens.push(game, id, a, b, function(answer)) && *once) std::exchange(*once, nullptr)(false);
}

void Evolution::learnMoves(Game& game, Ref<Creature> creature, std::vector<std::string> moves, std::function<void()> then) {
  while (!moves.empty()) {
    std::string move = moves.front();
    moves.erase(moves.begin());
    // Tested only when the move's turn comes, so a move listed twice is not offered again once
    // learned.
    if (Kivvet::knows(*creature, move)) continue;
    // One screen at a time: the remaining moves travel in the callback, which calls `learnMoves`
    // again.
    return pushOrContinue(
        game, "MoveLearn", creature, move,
        [&game, creature, moves = std::move(moves), then = std::move(then)](const Value&) { learnMoves(game, creature, moves, then); });
  }
  then();
}

void Evolution::checkParty(Game& game, std::function<void()> then, const std::set<const Creature*>* grown) {
  auto waiting = std::make_shared<std::vector<std::pair<Ref<Creature>, std::string>>>();
  Table& party = game.save->child("party");
  // With `grown` null the loop ends at once, nothing waits, and `then` runs directly.
  for (int i = 1; Ref<Creature> creature = grown ? Creature::at(party, i, game.data) : nullptr; ++i) {
    // Creatures are compared by address, so `grown` must hold the very objects of the party. All
    // are judged before the first screen opens, hence each evolves at most one stage per call.
    std::string species = grown->count(creature.get()) ? byLevel(game.data, *creature) : "";
    if (!species.empty()) waiting->emplace_back(creature, species);
  }
  // Each callback holds the next one and none holds itself, so that all are freed.
  struct Next {
    static void run(Game& game, std::shared_ptr<std::vector<std::pair<Ref<Creature>, std::string>>> waiting, std::function<void()> then) {
      if (waiting->empty()) return then();
      auto [creature, species] = waiting->front();
      waiting->erase(waiting->begin());
      pushOrContinue(game, "EvolutionScreen", creature, species,
                     [&game, waiting, then, creature = creature, species = species](const Value& evolved) {
                       if (!evolved.is(true)) return run(game, waiting, then);
                       apply(game, *creature, species);
                       learnMoves(game, creature, movesAtLevel(game.dataset["kivvet"][species], creature->level),
                                  [&game, waiting, then] { run(game, waiting, then); });
                     });
    }
  };
  Next::run(game, waiting, std::move(then));
}

}  // namespace gen1
