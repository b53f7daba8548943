// What may be chosen, and why something may not.
#pragma once

#include "gen3/battle/engine.hpp"

namespace gen3 {

// Menus count from 1: fight, bag, party, run; in a safari the edition's own.
Ref<BattleAction> playerAction(const Gen3BattleState& st, int menuIndex, int moveSlot, int position = 0, std::optional<int> target = {});
std::optional<std::string> selectionError(Adapter& adapter, int slot, int position = 0);  // none: it may be used
bool moveUsable(Adapter& adapter, int slot, int position = 0);
struct Shortcut {
  Ref<BattleAction> action;  // null: the moves open
  std::string message;
};
Shortcut fightShortcut(Adapter& adapter, int position = 0);
std::optional<std::string> switchError(Adapter& adapter, int slot, bool forced, int position = 0);
Ref<BattleAction> ownChoice(Adapter& adapter, int position);  // what he thinks of by himself; his first move when he can't
Ref<BattleAction> enemyAction(Adapter& adapter, int position = 1);

}  // namespace gen3
