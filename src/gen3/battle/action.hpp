// `BattleAction`: what one battler does in a turn. The rows of a turn are actions too, in the order in which they run. Mods create some and
// hand ours back: those are recognised by identity, not by content.
#pragma once

#include "gen3/battle/battler.hpp"

namespace gen3 {

struct BattleAction : Object {
  RECORD(BattleAction)
  static constexpr int STRUGGLE = 165;  // the move of a battler that can use no other; it has no slot

  // "move" "bag" "switch" "run" "safari" "item" (a trainer's) "watch" "catch_tutorial_throw" "cancel_partner"; a turn's rows also "nothing"
  // "player_meta"
  std::string kind = "move";
  Side user = Side::Player;
  std::optional<int> battler, target;  // positions
  int move = 0, targetType = 0;
  std::optional<int> slot;  // of the move; of a switch: in the party
  // An item from the player's bag, or one that a trainer brought.
  std::optional<int> itemId, partySlot, moveSlot, item, aiItemType, aiItemFlags, refundItem;
  bool usedInMenu = false;
  std::optional<std::string> action;  // in a safari: "ball" "bait" "rock"; in the second family "ball" "kivblock" "go_near"
  bool safariRun = false, forfeit = false;
  Ref<Table> scores;                    // the AI's score for each move slot
  bool done = false, finished = false;  // `done`: it has run; `finished`: it must not run

  static Ref<BattleAction> use(int battler, int move, std::optional<int> slot, std::optional<int> target = {});
  bool runnable() const { return !done && !finished; }
};

}  // namespace gen3
