#include "link/online.hpp"

#include "core/game.hpp"
#include "link/arena_old.hpp"

namespace links {

void Online::lendTo(core::Game& game, int generation) {
  const auto arena = generation == 1 ? arenaOfGen1 : arenaOfGen2;
  game.screens.builtIn("ArenaState", {.make = [this, arena](core::Game& owner, Args a) { return arena(owner, *this, argument(a, 0)); }});
}

}  // namespace links
