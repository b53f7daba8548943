// The player swaps two moves during a battle. Cursors count from 0 on a grid of two by two, slots from 1.
#pragma once

#include "gen3/battle/state.hpp"

namespace gen3::move_swap {

int moveCount(const Gen3Battler& who);  // before the first empty slot
bool canStart(const Gen3BattleState& st, const Gen3Battler* who);
constexpr int initialCursor(int from) { return from ? 0 : 1; }
int step(int cursor, std::string_view direction, int count);  // on the grid; it stays where there is nothing
bool apply(Gen3Battler& who, int a, int b);

}  // namespace gen3::move_swap
