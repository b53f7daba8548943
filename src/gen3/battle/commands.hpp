// Choosing actions: what a battler may do, the message when it may not, and the AI's choices.
#pragma once

#include "gen3/battle/engine.hpp"

namespace gen3 {

// `menuIndex` from 1: fight, bag, party, run; in a safari the edition's own entries.
Ref<BattleAction> playerAction(const Gen3BattleState& st, int menuIndex, int moveSlot, int position = 0, std::optional<int> target = {});
std::optional<std::string> selectionError(Adapter& adapter, int slot, int position = 0);  // none: it may be used
bool moveUsable(Adapter& adapter, int slot, int position = 0);
struct Shortcut {
  Ref<BattleAction> action;  // null: the move menu opens
  std::string message;
};
Shortcut fightShortcut(Adapter& adapter, int position = 0);
std::optional<std::string> switchError(Adapter& adapter, int slot, bool forced, int position = 0);
Ref<BattleAction> aiChoice(Adapter& adapter, int position);  // the AI's choice; the first usable move if the AI fails
Ref<BattleAction> enemyAction(Adapter& adapter, int position = 1);

}  // namespace gen3
