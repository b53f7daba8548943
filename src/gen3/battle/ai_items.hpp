// A trainer's own few things, and when he takes one out.
#pragma once

#include "gen3/battle/ai_script.hpp"
#include "gen3/battle/battle_items.hpp"

namespace gen3 {

enum class AiItem : uint8_t { FullRestore = 1, Heal, Cure, Boost, Mist, Unknown };
AiItem aiItemType(int item, const battle_items::Effect& effect);

void aiStock(Gen3BattleState& st);  // at the beginning
// Null: he keeps what he has.
Ref<BattleAction> aiTakeItem(Gen3BattleState& st, int position);
Ref<BattleAction> aiTakeStocked(Gen3BattleState& st, int position, int item);  // the one that a mod wants

}  // namespace gen3
