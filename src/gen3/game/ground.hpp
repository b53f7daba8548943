// `groundOf`: what scripted runs ask of the map that they cannot read from its records: whether one may walk, and where to;
// and how a fight stands.
#pragma once

#include "base/table.hpp"

namespace gen3 {

struct Game;
struct BattleUi;

// Lives as long as the game does.
Ref<Table> groundOf(Game& game, const BattleUi& ui);

}  // namespace gen3
