// How trainers and wild creatures choose their actions.
#pragma once

#include "gen3/battle/ai_script.hpp"

namespace gen3 {

void aiBattleStart(Gen3BattleState& st);
// Null: the position is empty. `closed`: move slots that must not be chosen this time.
Ref<BattleAction> aiChooseMove(Adapter& adapter, int position, const std::array<bool, 4>& closed = {});
Ref<BattleAction> aiChooseAction(Adapter& adapter, int position);  // a trainer may also switch or use an item

// The slot (from 1) with the highest score, by chance among equal ones. `aiPick` counts a slot that beats all before it twice, as the first
// family and the older pair do; `aiPickFilled` skips empty slots.
int aiPick(const std::array<int, 4>& scores, Random& chance);
int aiPickFilled(const std::array<int, 4>& scores, const Gen3Battler& user, Random& chance);

}  // namespace gen3
