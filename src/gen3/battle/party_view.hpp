// The party that a battle fights with: a copy, so that nothing lasts which the battle has not ended with. Screens that open meanwhile ask
// here whose HP they show.
#pragma once

#include "gen3/battle/battle.hpp"

namespace gen3::party_view {

struct MoveRemap {  // a move that the session keeps beside its creature: its PP go back there
  int partySlot, moveSlot, move;
};
struct BattleParty {
  Ref<Table> party;
  std::vector<MoveRemap> remaps;
};
BattleParty fromSession(const Value& party, const Value& overlay, const Kivvet& creatures);  // up to the first empty slot
Ref<Table> live(const Game& game);  // of the running battle, with what it has come to; else the session's
std::pair<int, int> doubleTransitionLevels(Table& player, Table& foe, const Kivvet& creatures);  // sums, which choose the way in

}  // namespace gen3::party_view
