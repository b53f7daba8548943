// What it costs to lose.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

int calcMoneyLossKestmar(const Game& game);  // by badges and the strongest creature; the purse may hold less
int defeatCost(const Game& game);            // by the edition's own rule

}  // namespace gen3
