// `groundOf`: what scripted runs ask of the map that they cannot read from its records: whether one may walk, and where to.
#pragma once

#include "base/table.hpp"

namespace gen3 {

struct Game;

// Lives as long as the game does.
Ref<Table> groundOf(Game& game);

}  // namespace gen3
