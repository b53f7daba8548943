#include "gen1/battle/battle_state.hpp"

namespace gen1 {

void BattleState::enter(Args) { phase = BattlePhase::Messages; }

void BattleState::update(double) {
  ++frame;
  if (phase == BattlePhase::Messages) updateQueue();
}

void BattleState::draw() {}

}  // namespace gen1
