// Double battles: choosing the actions. The player chooses for one battler after the other, and can go back from the second to the first.
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/types.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {

// The player's positions. `Selection::index` counts through this list, so index 1 means position
// 2.
static constexpr int ORDER[] = {0, 2};

// Null if the battler is free to choose. Otherwise the move is the locked one, or for a recharge
// the last one used, or else the one in its slot; the target stays that of the earlier turn.
BattleRun::Row BattleRun::lockedAction(int position) const {
  const Gen3Battler& who = *st->at(position);
  if (!who.expLockedMove && !who.expMustRecharge) return nullptr;
  const int slot = who.expLockedSlot.value_or(1);
  const int move = who.expLockedMove ? *who.expLockedMove : who.lastMoveId ? *who.lastMoveId : who.move(slot);
  return BattleAction::use(position, move, slot, st->moveTarget[size_t(position)]);
}

BattleRun::Row BattleRun::autoActionOf(int position) {
  if (Row only = fightShortcut(*adapter, position).action) return only;
  int slot = 1;
  while (slot < Creature::MOVES && !moveUsable(*adapter, slot, position)) ++slot;
  // The loop stops at the last slot without testing it, hence the second test. If no move is
  // usable, slot 1 is passed on.
  return playerAction(*st, 1, moveUsable(*adapter, slot, position) ? slot : 1, position);
}

void BattleRun::startSelection() {
  st->dezToSwitchInto = {};
  phase = BattlePhase::Command;
  selection_.reset();
  // A spectator gets no selection, so each later step comes back here.
  if (st->spectate) return;
  selection_ = Selection();
  advanceSelection();
}

void BattleRun::advanceSelection() {
  // Goes on from the stored index and fills in whatever needs no player: locked moves, an AI
  // partner, automatic play. It returns as soon as a menu opens, and `commit` enters again with
  // the next index.
  for (; selection_->index < int(std::size(ORDER)); ++selection_->index) {
    const int position = ORDER[selection_->index];
    // A skipped position keeps a null action. In a multi battle only one's own position is chosen
    // here.
    if (!st->isPresent(position) || Adapter::isFainted(st->at(position)) || (st->multi && st->linkOwn != position)) continue;
    Row action = lockedAction(position);
    if (!action && controllerOf(*st, position) == Controller::AiPartner) action = aiChoice(*adapter, position);
    if (!action && automatic) action = autoActionOf(position);
    if (!action) {
      selection_->active = position;
      return show.ui.openMenu(position, position == 2 && !st->multi ? selection_->chosen[0] : nullptr);
    }
    action->battler = position;
    action->user = Side::Player;
    selection_->chosen[size_t(position)] = action;
  }
  finishSelection();
}

void BattleRun::stepSelection() {
  if (!selection_) return startSelection();
  // Input waits while the field's display is busy.
  const bool heard = !(game.hud && game.hud->busy());
  if (selection_->targeting) {
    if (heard) show.ui.handleInput();
    return;
  }
  if (show.ui.mode == BattleUi::Mode::Bag || show.ui.mode == BattleUi::Mode::Party) show.ui.mode = BattleUi::Mode::Menu;  // closed
  if (!show.ui.selectionPump() && heard) show.ui.handleInput();
  if (const Row action = show.ui.takeCommand()) choose(action);
}

void BattleRun::choose(Row action) {
  if (!selection_ || selection_->active < 0) return;
  // Masked to 0 or 2, the player's side.
  const int position = action->battler.value_or(selection_->active) & 2;
  if (action->kind == "cancel_partner") return cancelPartner();
  if (st->link && action->kind == "bag") return show.ui.refuseItems();
  selection_->active = position;
  action->battler = position;
  action->user = Side::Player;
  auto again = [this, position] {
    selection_->targeting = false;
    show.ui.openMenu(position, position == 2 && !st->multi ? selection_->chosen[0] : nullptr);
  };

  if (action->kind == "switch") {
    // A switch without a slot is refused as well, with an empty text; the menu then opens again.
    const std::optional<std::string> why = action->slot ? switchError(*adapter, *action->slot, false, position) : std::string();
    if (why) {
      show.ui.mode = BattleUi::Mode::None;
      return show.ui.push(*why, ifStillInPhase(again));
    }
    // Reserves the member, so that `aiMaySend` refuses it to a partner.
    st->dezToSwitchInto[size_t(position)] = action->slot;
  }
  if (action->kind == "move" && action->slot) action->move = st->at(position)->move(*action->slot);
  if (action->kind != "move" || action->target || !action->slot) return commit(action);
  const TargetPlan plan = targetPlan(position, *action);
  // If the player is to be asked, this is where the cursor begins; a headless battle takes it as
  // the answer.
  action->target = plan.asked ? plan.start : plan.target;
  if (!plan.asked || headless) return commit(action);
  selection_->targeting = true;
  show.ui.chooseTarget(position, *action->slot, ifStillInPhase([this, action, again](std::optional<int> target) {
                         if (!target) return again();
                         action->target = *target & 3;
                         commit(action);
                       }));
}

void BattleRun::commit(Row action) {
  selection_->targeting = false;
  selection_->chosen[size_t(*action->battler)] = action;
  ++selection_->index;
  advanceSelection();
}

void BattleRun::cancelPartner() {
  const Row& first = selection_->chosen[0];
  // An item other than a ball counts as used once chosen, so the first choice can no longer be
  // taken back.
  const bool spent = first && first->kind == "bag" && !catching::isBall(*st, first->itemId.value_or(0));
  if (selection_->active != 2 || !st->isPresent(0) || st->multi || spent) return show.ui.openMenu(selection_->active, first);
  playSound("SE_SELECT");
  selection_->chosen[0] = nullptr;
  // Frees the reserved member, otherwise it would stay barred after the first choice is undone.
  st->dezToSwitchInto[0].reset();
  selection_->index = 0;
  advanceSelection();
}

BattleRun::TargetPlan BattleRun::targetPlan(int position, const BattleAction& action) const {
  // Moves with one of these target kinds are not asked about.
  constexpr int CURSE = 174, SET = MoveRow::DEPENDS | MoveRow::RANDOM | MoveRow::BOTH | MoveRow::USER | MoveRow::FOES_AND_ALLY |
                                   MoveRow::OPPONENTS_FIELD;
  const MoveRow* move = env.moves.find(action.move);
  int kind = move ? move->target : 0;
  // Curse is aimed by a Ghost, but falls on the user for other types.
  if (action.move == CURSE) kind = st->at(position)->is(Type::GHOST) ? int(MoveRow::SELECTED) : int(MoveRow::USER);
  // The foe's first position, or its partner's if that one is empty: from 0 or 2 this is 1, or 3
  // once 1 is gone.
  const int foe = oppositeOf(position) & 1, standing = st->isPresent(foe) ? foe : partnerOf(foe);
  TargetPlan plan{.asked = !(kind & SET), .target = kind & MoveRow::USER ? position : foe};
  const Table* pp = st->at(position)->pp();
  // Without PP there is no question, and the default target stays.
  if (pp && action.slot && pp->get(*action.slot).whole(1) <= 0) {
    plan.asked = false;
  } else if (!(kind & (MoveRow::USER | MoveRow::USER_OR_SELECTED)) && presentIds(*st).size() <= 2) {
    plan.asked = false;
    plan.target = standing;
  }
  // The cursor begins on the user for moves that may also be aimed at oneself, otherwise on a foe
  // that is present.
  plan.start = !plan.asked ? plan.target : kind & MoveRow::USER_OR_SELECTED ? position : standing;
  return plan;
}

void BattleRun::finishSelection() {
  // Copied out first, since the reset destroys the selection.
  std::array<Row, 4> chosen = selection_->chosen;
  selection_.reset();
  // A linked battle sends its own actions and chooses none for the foes.
  if (isLinked()) {
    ++st->turn;
    return sendTurn(chosen);
  }
  for (int position : {1, 3})
    if (st->isPresent(position) && !Adapter::isFainted(st->at(position))) chosen[size_t(position)] = enemyAction(*adapter, position);
  if (st->facility) {
    // Announced once per turn number, before the facility may alter the actions. The turn must
    // rise only afterwards, or the comparison would use the next number.
    if (st->facilityTurn != st->turn) {
      st->facilityTurn = st->turn;
      st->facility->turnStart(*st, *adapter, true);
    }
    st->facility->actions(*st, chosen);
  }
  ++st->turn;
  resolveDoubleTurn(chosen);
}

}  // namespace gen3
