// The items that a trainer brought along, and when he uses one.
#pragma once

#include "gen3/battle/ai_script.hpp"
#include "gen3/battle/battle_items.hpp"

namespace gen3 {

enum class AiItem : uint8_t { FullRestore = 1, Heal, Cure, Boost, Mist, Unknown };
AiItem aiItemType(int item, const battle_items::Effect& effect);

void aiStock(Gen3BattleState& st);  // at the beginning
// Null: he uses none.
Ref<BattleAction> aiTakeItem(Gen3BattleState& st, int position);
Ref<BattleAction> aiTakeStocked(Gen3BattleState& st, int position, int item);  // the one that a mod wants

}  // namespace gen3
