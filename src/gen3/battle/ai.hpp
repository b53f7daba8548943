// How somebody chooses who is not the player.
#pragma once

#include "gen3/battle/ai_script.hpp"

namespace gen3 {

void aiBattleStart(Gen3BattleState& st);
// Null: nobody stands there. `closed`: slots that he may not use now, as if he couldn't.
Ref<BattleAction> aiChooseMove(Adapter& adapter, int position, const std::array<bool, 4>& closed = {});
Ref<BattleAction> aiChooseAction(Adapter& adapter, int position);  // a trainer may also call him back, or help him

// Among the dearest. In the first family whoever beats all before him counts twice.
int aiPick(const std::array<int, 4>& scores, Random& chance);
int aiPickFilled(const std::array<int, 4>& scores, const Gen3Battler& user, Random& chance);

}  // namespace gen3
