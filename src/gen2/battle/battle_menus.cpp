// The menus of a battle: what the player chooses, and why a choice is refused.
#include "gen2/battle/battle_state.hpp"

namespace gen2 {

static Ref<Gen2BattleAction> actionOf(std::string_view kind) {
  auto action = make<Gen2BattleAction>();
  action->kind = kind;
  return action;
}

// Keeps asking until there is a valid action, and gives null once the battle is over. A refused or
// cancelled choice comes back as null from the methods below and leads to the menu again.
BattleState::Action BattleState::chosenAction() {
  Action action = actionOf("move");
  Dez* dez = battle->player.get();
  // A creature that recharges or is bound to a move is not asked.
  if (!dez || (dez->volatiles && dez->volatiles->recharge.value_or(false))) return action;
  if ((action->move = lockedInMove(*dez))) return action;
  while (!battle->over) {
    phase = "menu";
    message.reset();
    lines_.clear();
    // An old choice must be cleared, or the wait below would end at once.
    menuChoice_.clear();
    // The presses of the tutorial: down to the bag, into it, and the first item.
    if (tutorial) game.autoInput.arm({{{}, 60}, {{"down"}, 1}, {{}, 30}, {{"a"}, 1}, {{}, 60}, {{"a"}, 1}});
    // stepMenu fills the choice from the buttons and chooseMenu does so for mods.
    waitUntil([&] { return !menuChoice_.empty(); });
    phase = "play";
    const std::string choice = std::exchange(menuChoice_, {});
    if (battle->linkBattle && choice == "item") {
      say(game.strings("Items can't be\nused here."));
      continue;
    }
    if (battle->linkBattle && choice == "run" && !confirm(game.strings("Give up this\nbattle?"))) continue;
    if (choice == "run") return actionOf("run");
    Action chosen = choice == "item" ? useItem() : choice == "party" ? chosenSwitch() : chosenMove(*dez);
    if (chosen) return chosen;
  }
  return nullptr;
}

// Null means back to the menu. An action without a move is a real result: nothing is usable, and
// the player is not shown a list.
BattleState::Action BattleState::chosenMove(Dez& dez) {
  Action action = actionOf("move");
  if ((action->move = forcedMove(dez)) || usableMoves(dez).empty()) return action;
  phase = "moves";
  // The cursor is kept from earlier turns, so it may lie beyond the moves of the creature now in
  // battle.
  moveIndex = std::clamp(moveIndex, 1, std::max(1, dez.moveCount()));
  pickedMove_.reset();
  // Two things end the wait: a move picked by stepMoveList or chooseMove, or leaveMoves setting
  // the phase back to menu.
  waitUntil([&] { return pickedMove_ || phase == "menu"; });
  // A move still held for reordering is let go, whichever way the list was left.
  moveSwapIndex.reset();
  if (!pickedMove_) return nullptr;
  action->move = dez.move(*pickedMove_)->id;
  return action;
}

// The lock is checked before the party opens. Closing the party is silent, whereas a creature that
// cannot come out is refused with its reason.
BattleState::Action BattleState::chosenSwitch() {
  if (switchLocked(*battle)) {
    say(game.strings("%s\ncan't be recalled!", shown->player->name));
    return nullptr;
  }
  auto picked = ask("Gen2PartyMenu", table({{"prompt", "switch"}, {"party", battle->party}}), {"onCancel", "onChoose"});
  Ref<Dez> next = picked.event == "onChoose" ? Dez::from(picked.second) : nullptr;
  if (!next) return nullptr;
  if (std::string refusal = whyNotOut(*next); !refusal.empty()) {
    say(refusal);
    return nullptr;
  }
  Action action = actionOf("switch");
  action->index = picked.first.whole();
  return action;
}

// An empty text means that the creature may come out.
std::string BattleState::whyNotOut(const Dez& dez) const {
  if (dez.isEgg.value_or(false)) return game.strings("An EGG can't battle!");
  if (dez.hpLeft() <= 0) return game.strings("%s has no\nenergy to battle!", Dez::displayName(&dez));
  if (battle->player == &dez) return game.strings("%s\nis already out.", Dez::displayName(&dez));
  return "";
}

// Like whyNotOut, an empty text means yes. The special reasons come first, so the general one at
// the end is left for whatever else keeps a move out of usableMoves.
std::string BattleState::whyNotMove(int slot) const {
  Dez& dez = *battle->player;
  const MoveEntry* move = dez.move(slot);
  if (!move) return game.strings("There is no move.");
  if (move->pp <= 0) return game.strings("There's no PP left\nfor this move!");
  if (moveDisabled(dez, move->id)) return game.strings("The move is\nDISABLED!");
  for (const Ref<MoveEntry>& usable : usableMoves(dez))
    if (usable->id == move->id) return "";
  return game.strings("It can't use\nthat move now!");
}

// --- buttons

void BattleState::stepMenu() {
  const std::string_view way = direction.step(*game.input);
  menuIndex = std::clamp(menuIndex, 1, 4);  // mods write it, too
  // The four entries form two rows of two: 1 and 2 above, 3 and 4 below. From 2, down leads to 4
  // and left to 1, while right and up do nothing.
  const bool right = menuIndex % 2 == 0, below = menuIndex > 2;
  if (way == (right ? "left" : "right")) menuIndex += right ? -1 : 1;
  if (way == (below ? "up" : "down")) menuIndex += below ? -2 : 2;
  if (!pressed("a")) return;
  theme->press();
  static constexpr std::string_view CHOICES[] = {"fight", "party", "item", "run"};
  menuChoice_ = CHOICES[menuIndex - 1];
}

void BattleState::stepMoveList() {
  const int count = std::max(1, battle->player->moveCount());
  const std::string_view way = direction.step(*game.input);
  // The list wraps around at both ends, unlike the main menu.
  if (way == "up") moveIndex = moveIndex > 1 ? moveIndex - 1 : count;
  if (way == "down") moveIndex = moveIndex < count ? moveIndex + 1 : 1;
  if (pressed("b")) {
    theme->press();
    leaveMoves();
  } else if (pressed("select") || (moveSwapIndex && pressed("a"))) {
    reorderMoves();
  } else if (pressed("a")) {
    theme->press();
    // A refused move leaves the choice open, so the list stays and chosenMove goes on waiting.
    if (std::string refusal = whyNotMove(moveIndex); refusal.empty())
      pickedMove_ = moveIndex;
    else
      game.say(refusal);
  }
}

void BattleState::reorderMoves() {
  if (battle->linkBattle) return;  // the peer names moves by their place
  // The first press stores the cursor as the held place. The second takes it out again and swaps,
  // unless the cursor has not moved, which just lets go.
  const auto held = std::exchange(moveSwapIndex, moveSwapIndex ? std::nullopt : std::optional(moveIndex));
  if (!held || *held == moveIndex) return;
  Table& moves = *battle->player->moves;
  // Both entries are read before either is written, or one move would be lost.
  const Value one = moves.get(*held), other = moves.get(moveIndex);
  if (one.isNone() || other.isNone()) return;  // a mod may have put the cursor anywhere
  moves.set(*held, other);
  moves.set(moveIndex, one);
  theme->play("Sfx_SwitchKivvet");
}

// While a move is held, the first press just lets go of it. The next one returns to the menu,
// which ends the wait in chosenMove.
void BattleState::leaveMoves() {
  if (!std::exchange(moveSwapIndex, std::nullopt)) phase = "menu";
}

// --- the same choices for mods

std::string BattleState::chooseMenu(std::string_view choice) {
  if (phase != "menu" || tutorial) return game.strings("Not now.");
  menuChoice_ = choice;
  return "";
}

// The slot passes the same check as a button press, and the reason for a refusal is returned
// instead of shown. An empty text means that the move was taken.
std::string BattleState::chooseMove(int slot) {
  if (phase != "moves" || tutorial) return game.strings("Not now.");
  std::string refusal = whyNotMove(slot);
  if (refusal.empty()) pickedMove_ = slot;
  return refusal;
}

std::string BattleState::cancelMove() {
  if (phase != "moves" || tutorial) return game.strings("Not now.");
  leaveMoves();
  return "";
}

}  // namespace gen2
