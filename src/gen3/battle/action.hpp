// `BattleAction`: what one battler does in a turn. The turn's rows are actions too, in the order in which they run. Mods make some and hand
// others back: who it is counts.
#pragma once

#include "gen3/battle/battler.hpp"

namespace gen3 {

struct BattleAction : Object {
  RECORD(BattleAction)
  static constexpr int STRUGGLE = 165;  // without a slot

  // "move" "bag" "switch" "run" "safari" "item" (a trainer's) "watch" "catch_tutorial_throw" "cancel_partner"; of rows also "nothing"
  // "player_meta"
  std::string kind = "move";
  Side user = Side::Player;
  std::optional<int> battler, target;  // positions
  int move = 0, targetType = 0;
  std::optional<int> slot;  // of the move, or in the party
  // A thing from the bag, or a trainer's own.
  std::optional<int> itemId, partySlot, moveSlot, item, aiItemType, aiItemFlags, refundItem;
  bool usedInMenu = false;
  std::optional<std::string> action;  // in a safari: "ball" "bait" "rock" "run", or the edition's own
  bool safariRun = false, forfeit = false;
  Ref<Table> scores;                    // of a trainer who thought about it
  bool done = false, finished = false;  // it has run; it must not

  static Ref<BattleAction> use(int battler, int move, std::optional<int> slot, std::optional<int> target = {});
  bool runnable() const { return !done && !finished; }
};

}  // namespace gen3
