// What the player may choose, from the battle's own menus or through mods.
#include "core/ids/gen1_moves.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/timing.hpp"
#include "sound/sound.hpp"

namespace gen1 {

// --- locked actions

Ref<BattleAction> menuLockedAction(const Gen1Battler& battler) {
  // The order decides when several locks hold at once: a battler that must recharge does so even
  // while a rage move is still set. Null means that the player has a free choice.
  if (battler.mustRecharge.value_or(false)) return specialAction("recharge");
  if (battler.charging) return moveAction(battler.charging);
  if (battler.thrashTurns.value_or(0) > 0) return moveAction(battler.thrashMove);
  if (battler.rageMove) return moveAction(battler.rageMove);
  return nullptr;
}

// Such a battler may still be switched, or an item used; only FIGHT leaves the player no choice.
static Ref<BattleAction> fightLockedAction(const BattleState& b, const Gen1Battler& battler) {
  // The battler's own trapping and bide come before being bound by the other side.
  if (battler.trappingTurns.value_or(0) > 0) return specialAction("trapping");
  if (battler.bideTurns) return specialAction("bide");
  // Here the count only has to be present, not above 0, so the other side still binds this battler
  // at 0, until the count is reset.
  if (b.other(battler).trappingTurns) return specialAction("bound");
  return nullptr;
}

// The menu locks win: a battler that thrashes and is bound too repeats its thrash move.
Ref<BattleAction> lockedAction(const BattleState& b, const Gen1Battler& battler) {
  Ref<BattleAction> locked = menuLockedAction(battler);
  return locked ? locked : fightLockedAction(b, battler);
}

// A battler that recharges or rages keeps its flinch flag. Without a player battler nothing
// happens; with one, the enemy must exist too.
void clearTurnFlinches(BattleState& b) {
  if (!b.player) return;
  for (Gen1Battler* battler : {b.player.get(), b.enemy.get()})
    if (!battler->mustRecharge.value_or(false) && !battler->rageMove) battler->flinched = false;
}

// Accepts null. The four fields go together, so no move, damage or sound of a past trap outlives
// its count.
void endTrapping(Gen1Battler* battler) {
  if (!battler) return;
  battler->trappingTurns.reset();
  battler->trapMove.reset();
  battler->trapDamage.reset();
  battler->trapHitSfx = {};
}

// Menu and move positions count from 1.
void resetSendOutCursors(BattleState& b) { b.menuIndex = b.moveIndex = b.playerMoveListIndex = 1; }

// --- the command menu

void enterCommandMenu(BattleState& b) {
  b.phase = BattlePhase::Menu;
  // Leaving the Menu phase makes chooseMenu() refuse input while the peer acts; afterQueue names
  // the menu as the next stop.
  if (b.peer && (b.peer->watches || (needsReplacement(b, false) && !needsReplacement(b, true)))) {  // the player has nothing to choose now
    b.awaitsPeer = true;
    b.phase = BattlePhase::Messages;
    b.afterQueue = AfterQueue::Menu;
    return;
  }
  // In these cases the menu stays as it is. The test also protects the dereference of the player
  // below.
  if (b.kind == "link" || b.safari || b.demo || !b.player || b.player->dez->hp <= 0) return;
  // A locked battler never waits at the menu. Flinches are cleared before the turn resolves, as
  // chooseMenu() does for a free choice.
  if (Ref<BattleAction> locked = menuLockedAction(*b.player)) {
    snapIdleBars(b);
    clearTurnFlinches(b);
    resolveTurn(b, locked);
  }
}

static int moveCount(const Gen1Battler& battler) { return int(battler.curMoves->length()); }

// Slots count from 1 and a null slot ends the loop. If only slot 2 has PP and slot 2 is disabled,
// the answer is false and fight() falls back to Struggle.
static bool playerHasPP(const BattleState& b) {
  for (int i = 1; const MoveSlot* move = b.player->move(i); ++i)
    if (move->pp > 0 && b.player->disabledSlot != i) return true;
  return false;
}

static void fight(BattleState& b) {
  Gen1Battler& player = *b.player;
  // Only the FIGHT locks are tested, because chooseMenu() has already refused a battler with a
  // menu lock.
  if (Ref<BattleAction> locked = fightLockedAction(b, player)) return resolveTurn(b, locked);
  if (player.dez->status == "SLP" || player.dez->status == "FRZ") {  // it will not move: no need to choose one
    // The remembered position may lie past the end of the current list; then the first move stands
    // in.
    MoveSlot* move = player.move(b.playerMoveListIndex);
    return resolveTurn(b, moveAction(move ? move : player.move(1)));
  }
  if (!playerHasPP(b)) {
    b.sayAuto(b.romText("_NoMovesLeftText", "%s has no\nmoves left!", player.name), Timing::NO_MOVES_LEFT);
    return resolveTurn(b, moveAction(struggle()));
  }
  b.phase = BattlePhase::MoveSelect;
  // A position kept from a longer list is pulled back: 4 becomes 2 for a battler with two moves.
  b.moveIndex = std::min(b.moveIndex, moveCount(player));
  b.moveSwapIndex.reset();
}

// An empty result means that the choice was accepted; otherwise it is the reason for the refusal.
std::string chooseMenu(BattleState& b, std::string_view choice) {
  if (b.phase != BattlePhase::Menu) return "battle menu is not active";
  if (!b.player || b.player->dez->hp <= 0 || menuLockedAction(*b.player)) return "battle menu is not ready";
  clearTurnFlinches(b);
  if (choice == "fight")
    fight(b);
  else if (choice == "party")
    openParty(b);
  else if (choice == "item")
    openItems(b);
  else if (choice == "run")
    tryRun(b);
  else
    return "unknown battle menu choice";
  return {};
}

// A disabled or empty move also returns an empty string: the player reads the message and comes
// back to the move list. Only a wrong phase or slot gives a reason, and changes nothing.
std::string chooseMove(BattleState& b, int index) {
  if (b.phase != BattlePhase::MoveSelect) return "move menu is not active";
  MoveSlot* move = b.player->move(index);
  if (!move) return "invalid move slot";
  b.moveIndex = index;
  if (bool disabled = b.player->disabledSlot == index; disabled || move->pp <= 0) {
    b.say(disabled ? b.romText("_MoveDisabledText", "The move is\ndisabled!") : b.romText("_MoveNoPPText", "No PP left for\nthis move!"));
    b.phase = BattlePhase::Messages;
    b.afterQueue = AfterQueue::MoveSelect;
    return {};
  }
  // Set only for a move that is really used, unlike moveIndex. fight() takes it for a battler that
  // is asleep or frozen.
  b.playerMoveListIndex = index;
  resolveTurn(b, moveAction(move));
  return {};
}

// A swap begun in the list is dropped, so it can't continue when the list opens again.
std::string cancelMove(BattleState& b) {
  if (b.phase != BattlePhase::MoveSelect) return "move menu is not active";
  b.moveSwapIndex.reset();
  b.phase = BattlePhase::Menu;
  return {};
}

std::string chooseSafari(BattleState& b, std::string_view action) {
  static constexpr std::string_view ACTIONS[] = {"ball", "bait", "rock", "run"};
  if (b.phase != BattlePhase::Menu || !b.safari) return "safari menu is not active";
  if (b.safari->get("balls").whole() <= 0) return "no safari balls remain";
  auto at = std::find(std::begin(ACTIONS), std::end(ACTIONS), action);
  if (at == std::end(ACTIONS)) return "invalid safari action";
  // The order of ACTIONS is the order of the menu: "rock" is at offset 2, which gives position 3.
  b.menuIndex = int(at - std::begin(ACTIONS)) + 1;
  safariAction(b, action);
  return {};
}

std::string chooseMimic(BattleState& b, int index) {
  if (b.phase != BattlePhase::MimicSelect) return "mimic menu is not active";
  if (index < 1 || index > int(b.mimicMoves.size()) || !b.mimicCtx) return "invalid mimic slot";
  b.mimicIndex = index;
  int slot = b.mimicMoves[size_t(index - 1)].slot;
  // The slot is read before the list is cleared, and the context is moved out before the move is
  // applied, so the same choice can't be made twice.
  MimicRow ctx = *std::exchange(b.mimicCtx, {});
  b.mimicMoves.clear();
  b.phase = BattlePhase::Messages;
  // Index 0 puts the next inserted rows at the front of the queue.
  b.nextInsert = 0;
  applyMimic(b, ctx.user, ctx.target, ctx.moveInst, slot);
  return {};
}

void swapMoves(BattleState& b, int i, int j) {
  auto swap = [&](Table& list) {
    Value first = list.get(i), second = list.get(j);
    if (first.isNone() || second.isNone()) return false;
    list.set(i, second);
    list.set(j, first);
    return true;
  };
  Gen1Battler& player = *b.player;
  if (i == j || !swap(*player.curMoves)) return;
  // Both may be the same table; a second swap would then undo the first.
  if (player.dez->moves != player.curMoves) swap(*player.dez->moves);
  // The disabled state follows its move: with slot 1 disabled, swapping 1 and 3 disables 3.
  // Without the else, the second test would turn it back to 1.
  if (player.disabledSlot == i)
    player.disabledSlot = j;
  else if (player.disabledSlot == j)
    player.disabledSlot = i;
  playSfx(b, "Swap");
}

// The wide layout decides alone. Otherwise mods are asked, with false as the default, and only a
// real true counts.
bool moveGridNavigation(BattleState& b) {
  if (b.game.options->get("battleLayout") == "wide") return true;
  if (!b.game.runtime.wantsHook(events::Hook::BattleMoveGridNavigation)) return false;
  const Value arguments[] = {Ref<BattleState>(&b)};
  return b.game.runtime
      .call(
          events::Hook::BattleMoveGridNavigation, [](Args) { return Results(false); }, arguments)[0]
      .is(true);
}

}  // namespace gen1
