// What it costs to lose.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

struct Gen3BattleState;

// By badges and the strongest creature; the purse may hold less. `lost`: a battle that is not written back yet, where some have grown.
int calcMoneyLossKestmar(const Game& game, const Gen3BattleState* lost = nullptr);
int defeatCost(const Game& game);  // by the edition's own rule

}  // namespace gen3
