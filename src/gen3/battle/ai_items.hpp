// The items that a trainer brought along, and when the AI uses one.
#pragma once

#include "gen3/battle/ai_script.hpp"
#include "gen3/battle/battle_items.hpp"

namespace gen3 {

enum class AiItem : uint8_t { FullRestore = 1, Heal, Cure, Boost, Mist, Unknown };
AiItem aiItemType(int item, const battle_items::Effect& effect);

void aiStockItems(Gen3BattleState& st);  // at the start of the battle
// Null: the trainer uses none.
Ref<BattleAction> aiTakeItem(Gen3BattleState& st, int position);
Ref<BattleAction> aiTakeStocked(Gen3BattleState& st, int position, int item);  // for a mod; null: it is not in stock

}  // namespace gen3
