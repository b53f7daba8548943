// The order in which the actions of a turn run, and whether the battle is over.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

using TurnRows = std::vector<Ref<BattleAction>>;  // copies of what was chosen, also kept as the state's `turnActions`
struct TurnPlan {
  TurnRows rows;
  Ref<BattleAction> leadingAction{};  // a player's action other than a move: it comes before all rows and is not one of them
};
TurnRows planTurnActions(Adapter& adapter, const std::array<Ref<BattleAction>, 4>& chosen);
TurnPlan planTurnFromActions(Adapter& adapter, Ref<BattleAction> player, Ref<BattleAction> enemy);  // null: chosen here

bool actionRunnable(const Gen3BattleState& st, const BattleAction& row);
void cancelPendingAction(Gen3BattleState& st, int position);
bool isPursuit(const Gen3BattleState& st, int move);
bool hasLivingMons(const Gen3BattleState& st, Side side);  // for the player's side without a partner's creatures
std::string_view checkEnd(Adapter& adapter);               // "win" "lose" "draw"; empty: it goes on

}  // namespace gen3
