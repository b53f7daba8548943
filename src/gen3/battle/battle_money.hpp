// What it costs to lose.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

// By badges and the strongest creature; the purse may hold less. `fighters`: copies of the party, which may have grown in the meantime.
int calcMoneyLossKestmar(const Game& game, Table* fighters = nullptr);
int defeatCost(const Game& game);  // by the edition's own rule

}  // namespace gen3
