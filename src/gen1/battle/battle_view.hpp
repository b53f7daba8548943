// `BattleView`: what of a battle can be seen. Made only where there are graphics; the rules never ask it anything.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

struct BattleView {
  explicit BattleView(BattleState& battle) : battle(battle) {}
  BattleState& battle;
};

}  // namespace gen1
