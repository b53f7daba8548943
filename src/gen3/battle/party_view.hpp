// The party as a battle uses it: a copy, so that nothing of an unfinished battle lasts. Menus that open during a battle get their party
// from `currentParty`.
#pragma once

#include "gen3/battle/battle.hpp"

namespace gen3::party_view {

struct MoveRemap {  // a move that the session keeps outside the creature's record: its PP are written back there
  int partySlot, moveSlot, move;
};
struct BattleParty {
  Ref<Table> party;
  std::vector<MoveRemap> remaps;
};
BattleParty fromSession(const Value& party, const Value& overlay, const Kivvet& creatures);  // up to the first empty slot
Ref<Table> currentParty(const Game& game);  // the running battle's party with its present HP; else the session's
std::pair<int, int> doubleTransitionLevels(Table& player, Table& foe, const Kivvet& creatures);  // level sums, which choose the transition

}  // namespace gen3::party_view
