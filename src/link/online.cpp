#include "link/online.hpp"

#include "core/game.hpp"
#include "link/arena_gen1.hpp"

namespace links {

void Online::lendTo(core::Game& game) {
  game.screens.builtIn("ArenaState", {.make = [this](core::Game& owner, Args a) { return arenaOfGen1(owner, *this, argument(a, 0)); }});
}

}  // namespace links
