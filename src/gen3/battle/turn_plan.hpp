// Who acts when, and whether it is over.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

using TurnRows = std::vector<Ref<BattleAction>>;
TurnRows planTurnActions(Adapter& adapter, const std::array<Ref<BattleAction>, 4>& chosen);
TurnRows planTurnFromActions(Adapter& adapter, const Ref<BattleAction>& player, const Ref<BattleAction>& enemy);
bool actionRunnable(const Gen3BattleState& st, const BattleAction& row);
void cancelPendingAction(Gen3BattleState& st, int position);
bool isPursuit(const Gen3BattleState& st, int move);
bool hasLivingMons(const Gen3BattleState& st, Side side);
std::string_view checkEnd(Adapter& adapter);  // "win" "lose" "draw"; empty: it goes on

}  // namespace gen3
