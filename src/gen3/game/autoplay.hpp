// `autoplayFunctions`: functions for automatic play, which answer what the game's records do not tell: whether the player can walk and
// where to, and the state of a battle.
#pragma once

#include "base/table.hpp"

namespace gen3 {

struct Game;
struct BattleUi;

// The table must not be used after the game has ended.
Ref<Table> autoplayFunctions(Game& game, const BattleUi& ui);

}  // namespace gen3
