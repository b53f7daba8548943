// How somebody chooses who is not the player.
#pragma once

#include "gen3/battle/ai_script.hpp"

namespace gen3 {

void aiBattleStart(Gen3BattleState& st);
Ref<BattleAction> aiChooseMove(Gen3BattleState& st, int position);    // null: nobody stands there
Ref<BattleAction> aiChooseAction(Gen3BattleState& st, int position);  // one that goes on with its last move has no choice

// Among the dearest. In the first family whoever beats all before him counts twice.
int aiPick(const std::array<int, 4>& scores, Random& chance);
int aiPickFilled(const std::array<int, 4>& scores, const Gen3Battler& user, Random& chance);

}  // namespace gen3
