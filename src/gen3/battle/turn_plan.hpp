// Who acts when, and whether it is over.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

using TurnRows = std::vector<Ref<BattleAction>>;  // copies of what was chosen, also kept as the state's `turnActions`
struct TurnPlan {
  TurnRows rows;
  Ref<BattleAction> before{};  // what the player does instead of using a move: it comes before all rows and is none of them
};
TurnRows planTurnActions(Adapter& adapter, const std::array<Ref<BattleAction>, 4>& chosen);
TurnPlan planTurnFromActions(Adapter& adapter, Ref<BattleAction> player, Ref<BattleAction> enemy);  // null: chosen here

bool actionRunnable(const Gen3BattleState& st, const BattleAction& row);
void cancelPendingAction(Gen3BattleState& st, int position);
bool isPursuit(const Gen3BattleState& st, int move);
bool hasLivingMons(const Gen3BattleState& st, Side side);  // in what of its party counts for this player
std::string_view checkEnd(Adapter& adapter);               // "win" "lose" "draw"; empty: it goes on

}  // namespace gen3
