/*
 * Builds a game from the lent services, with fresh tables for save and options, and empties its
 * stack of screens on reset.
 */
#include "core/game.hpp"

namespace core {

FIELDS(Game, data, save, options, input, stack, speedOverride, driverSpeed, capturePath)

Game::Game(const Services& lent)
    : services(lent),
      runtime(lent.runtime),
      data(dataset.tables()),
      save(table()),
      options(table()),
      romText(data, strings),
      input(&lent.input),
      stack(make<StateStack>(lent.runtime)) {}

Game::~Game() = default;

void Game::reset() { stack->clear(); }

}  // namespace core
