// The money that a lost battle costs.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

struct Gen3BattleState;

// By the number of badges and the highest level; the player may have less. `lost`: a battle that is not written back yet, in which
// creatures may have gained levels.
int calcMoneyLossKestmar(const Game& game, const Gen3BattleState* lost = nullptr);
int defeatCost(const Game& game);  // by the edition's own rule: the above, or half of the money

}  // namespace gen3
