// Buttons in the action menu and the move menu, and when a target is chosen.
#include "gen3/battle/advice.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle_view/battle_screen.hpp"
#include "gen3/battle_view/move_swap.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Turns button presses into cursor moves, changes of `mode` and finally a `BattleAction` for
// `submitAction`. `handleInput` advances the motions, then gives the step to the handler that fits
// `mode`. The path runs from the action menu to the move menu, and on to a target if `aim` says
// that the player must be asked. A refusal takes a detour through `showMessageThen` and comes back
// to a menu. `menuIndex` and `moveIndex` count from 1, but positions, `swap_` and the cursor
// arithmetic count from 0.
static constexpr int CURSE = 174, GHOST = 7, LAST_BALL = 12, ENTRIES = 4;

void BattleScreen::handleInput() {
  // Comes before the early return, so that the bounces and the tutorial's own steps go on while
  // buttons are ignored.
  tick();
  if (choiceActive() || tutorialStep_) return;  // a choice window reads the buttons itself
  if (mode == Mode::Menu) return menuInput();
  if (mode == Mode::Moves) return moveInput();
  if (mode == Mode::Target) return targetInput();
}

void BattleScreen::select() { game_.ui->play("SE_SELECT"); }

std::string_view BattleScreen::direction() const {
  // If several directions are pressed in one step, the first in this list counts: left beats down.
  for (std::string_view direction : {"left", "right", "up", "down"})
    if (pressed(direction)) return direction;
  return {};
}

// Runs a whole step, `tick` included, so the motions advance too. The button is cleared
// afterwards, or the player's own would stay shut out.
void BattleScreen::press(std::string_view button) {
  modButton_ = button;
  handleInput();
  modButton_ = {};
}

// In a single battle the cursor wraps around. In a double battle `move_swap::step` stops it at the edge.
static int wrappedCursor(int cursor, std::string_view direction, int count) {
  // The cells are 0 1 above 2 3: sideways flips bit 0, up and down flip bit 1. A cell without an
  // entry is refused: with three moves, down from 1 gives 3, so the cursor stays at 1.
  const int to = direction.empty() ? cursor : direction == "left" || direction == "right" ? cursor ^ 1 : cursor ^ 2;
  return to < count ? to : cursor;
}

// --- the action menu

void BattleScreen::menuInput() {
  const bool pair = state()->isDouble;
  const std::string_view direction = this->direction();
  const int from = menuIndex - 1, to = pair ? move_swap::step(from, direction, ENTRIES) : wrappedCursor(from, direction, ENTRIES);
  if (to != from) {
    entries_[size_t(active)].row = menuIndex = to + 1;
    return select();
  }
  if (pressed("a")) {
    select();
    return confirmMenuEntry();
  }
  if (!pair) return;
  if (pressed("b")) return cancelPartnerAction();
  if (!pressed("start")) return;
  // Start switches the player's two healthboxes between bar and numbers. Like B, it does nothing
  // here in a single battle.
  for (int position : {0, 2})
    if (state()->at(position)) numbers_[size_t(position)] ^= true;
}

void BattleScreen::confirmMenuEntry() {
  const Gen3BattleState& st = *state();
  const int position = st.isDouble ? active : 0;
  entries_[size_t(active)].row = menuIndex;
  if (st.safari) {
    // Built before it is submitted, because its `action` tells whether the entry throws a ball,
    // which needs room for the catch.
    const Ref<BattleAction> action = playerAction(st, menuIndex, 1, position);
    if (action->action == "ball" && !catching::hasRoomForCatch(game_))
      return showMessageThen(st.env->texts.get("STRINGID_BOXISFULL", st, {}), Mode::Menu);
    return submitAction(action);
  }
  switch (menuIndex) {
    case 1: {
      const Shortcut shortcut = fightShortcut(*adapter_, position);
      // Three outcomes: no action opens the move menu, an action with a message waits until that
      // is read, and an action alone is submitted at once.
      if (!shortcut.action) return openMoveMenu();
      if (!shortcut.message.empty()) return showMessageThen(shortcut.message, Mode::Menu, shortcut.action);
      return submitAction(shortcut.action);
    }
    case 2:
      return openBag();
    case 3:
      return openParty();
    case 4:
      return run();
  }
}

void BattleScreen::run() {
  Gen3BattleState& st = *state();
  // A refusal stops the player here only if it has a text to show.
  if (const Refusal no = canRun(*adapter_, *chooser()); no && !no.text.empty()) {
    showMessageThen(no.text, Mode::Menu);
    advice::sayOnce(st, 0, "noRunning", [this](const std::string& text, std::string_view) {
      markVoiceover(text, false);
      push(text, {});
    });
    return;
  }
  const Ref<BattleAction> action = playerAction(st, 4, 1, st.isDouble ? active : 0);
  // Both contests and link battles ask first, but only a contest marks the action as a forfeit.
  const bool contest = !st.wild && (hasKind(st, "frontier") || hasKind(st, "trainerHill"));
  action->forfeit = contest;
  if (contest || st.link) return askForfeit(action);
  submitAction(action);
}

// In a double battle B at the second battler goes back to the choice for the first, unless that was an item other than a ball: it is used
// up.
void BattleScreen::cancelPartnerAction() {
  const Gen3BattleState& st = *state();
  if (active != 2 || !st.isPresent(0) || st.multi) return;
  // Ids up to 12 count as balls, so 12 can be taken back and 13 cannot. A bag action without an id
  // is read as 13 and stays too.
  if (partner_ && partner_->kind == "bag" && partner_->itemId.value_or(LAST_BALL + 1) > LAST_BALL) return;
  select();
  submitAction(own("cancel_partner"));
}

// --- the moves

static int menuCount(const Gen3Battler& who) {
  int count = 0;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) count += who.move(slot) != 0;
  // At least 1, even without moves: `std::clamp` needs an upper bound that is not below 1, and
  // `stepMoves` divides by the count.
  return std::max(count, 1);
}

void BattleScreen::openMoveMenu() {
  swap_.reset();
  const bool pair = state()->isDouble;
  Remembered& last = moves_[size_t(pair ? active : 0)];
  Object* whose = chooser();
  if (pair) whose = chooser()->dez.get();  // by creature, so that it survives a switch
  // Another battler starts at row 1, the default of `Remembered`.
  if (last.whose != whose) last = {whose};
  // The battler may know fewer moves than when the row was stored: row 4 with two moves becomes 2.
  last.row = moveIndex = std::clamp(last.row, 1, menuCount(*chooser()));
  mode = Mode::Moves;
}

int BattleScreen::stepMoves(int from, std::string_view direction, int count, bool toggles) const {
  if (modsAllow(events::Hook::BattleMoveGridNavigation, false))
    return toggles ? wrappedCursor(from, direction, count) : move_swap::step(from, direction, count);
  // Without a mod's consent the moves are a list that wraps, and left and right do nothing. Up
  // from 0 of 4 gives (0 + 3) % 4 = 3.
  return (from + (direction == "down") + (direction == "up" ? count - 1 : 0)) % count;
}

void BattleScreen::moveInput() {
  // A swap in progress takes every button, so A places the move instead of using it.
  if (swapInput()) return;
  const bool pair = state()->isDouble;
  const int from = moveIndex - 1, to = stepMoves(from, direction(), menuCount(*chooser()), !pair);
  if (to != from) {
    moves_[size_t(pair ? active : 0)].row = moveIndex = to + 1;
    select();
    if (pair) clearPreview();
    return;
  }
  const bool taken = pressed("a");
  if (!taken && !pressed("b")) return;
  select();
  if (pair) resetPreview();
  if (!taken) return restoreMenu();
  if (!pair) return finishMove({});
  const Aim where = aim(active, moveIndex);
  if (where.asks)
    beginTarget(moveIndex, where.start);
  else
    finishMove(where.cursor);
}

void BattleScreen::finishMove(std::optional<int> target) {
  const int position = state()->isDouble ? active : 0;
  // Checked after the target is known; a refusal leads back to the move menu, not to the target.
  if (const auto refusal = selectionError(*adapter_, moveIndex, position)) return showMessageThen(*refusal, Mode::Moves);
  submitAction(playerAction(*state(), 1, moveIndex, position, target));
}

// True if the step was used up, so that `moveInput` must not read the same buttons again.
bool BattleScreen::swapInput() {
  Gen3Battler& who = *chooser();
  if (!swap_) {
    if (!pressed("select") || !move_swap::canStart(*state(), &who)) return false;
    swap_ = move_swap::initialCursor(moveIndex - 1);
    return true;
  }
  if (pressed("a") || pressed("select")) {
    select();
    // Ends the swap and turns its cursor into a slot: 2 becomes slot 3. `moveIndex` still names
    // the old slot for `apply` and follows the move afterwards.
    const int to = *std::exchange(swap_, {}) + 1;
    move_swap::apply(who, moveIndex, to);
    moves_[size_t(state()->isDouble ? active : 0)].row = moveIndex = to;
  } else if (pressed("b")) {
    select();
    swap_.reset();
  } else if (const int to = stepMoves(*swap_, direction(), move_swap::moveCount(who), false); to != *swap_) {
    select();
    swap_ = to;
  }
  return true;
}

// --- targets

int BattleScreen::targetBits(const Gen3Battler& who, int move) const {
  // The target of this move depends on its user, so the table is not asked.
  if (move == CURSE) return who.is(GHOST) ? MoveRow::SELECTED : MoveRow::USER;
  const MoveRow* row = state()->env->moves.find(move);
  return row ? row->target : 0;
}

BattleScreen::Aim BattleScreen::aim(int position, int slot) const {
  const Gen3BattleState& st = *state();
  const Gen3Battler& who = *st.at(position);
  // Odd and even positions are opposite sides: for position 2 the first foe is 1, and 3 if 1 is
  // not present.
  const int bits = targetBits(who, who.move(slot)), first = position % 2 ? 0 : 1;
  const int other = st.isPresent(first) ? first : first + 2;
  const int unasked = bits & MoveRow::USER ? position : first;
  constexpr int NEVER =
      MoveRow::RANDOM | MoveRow::BOTH | MoveRow::DEPENDS | MoveRow::FOES_AND_ALLY | MoveRow::OPPONENTS_FIELD | MoveRow::USER;
  // No question in a single battle, for targets that leave no choice, or without PP.
  if (!st.isDouble || bits & NEVER || !who.pp() || who.pp()->get(slot).whole() <= 0) return {false, unasked, unasked};
  int others = 0;
  for (int at = 0; at < 4; ++at) others += at != position && st.isPresent(at);
  // The ally counts among the others. If position 0 attacks and only 3 is left besides it, 3 is
  // taken without asking; with 2 also present, the player is asked.
  if (!(bits & MoveRow::USER_OR_SELECTED) && others <= 1) return {false, other, other};
  return {true, unasked, bits & MoveRow::USER_OR_SELECTED ? position : other};
}

void BattleScreen::chooseTarget(int position, int slot, std::function<void(std::optional<int>)> chosen) {
  active = position;
  const Aim where = aim(position, slot);
  if (!where.asks) {
    // Answers before this returns, and leaves `mode` alone.
    if (chosen) chosen(where.cursor);
    return;
  }
  moveIndex = slot;
  beginTarget(slot, where.start, std::move(chosen));
}

void BattleScreen::beginTarget(int slot, int cursor, std::function<void(std::optional<int>)> chosen) {
  target_ = {slot, cursor, std::move(chosen)};
  mode = Mode::Target;
}

void BattleScreen::targetInput() {
  if (!target_) return openMoveMenu();
  const std::string_view direction = this->direction();
  const bool taken = pressed("a");
  if (!taken && !pressed("b")) {
    if (direction.empty()) return;
    select();
    target_->cursor = nextTarget(direction == "left" || direction == "up" ? -1 : 1);
    // The blink starts anew, so the new target is visible at once.
    target_->counter = BLINK;
    target_->hidden = false;
    return;
  }
  select();
  // Emptied before anything is called, so that a callback can begin another choice of target.
  const Target chosen = *std::exchange(target_, {});
  // `tick` stopped the healthbox bounce of the acting battler while the cursor was elsewhere;
  // going back starts it again.
  if (!taken)
    for (Bounce what : {Bounce::Healthbox, Bounce::Dez}) bounce(what, active, CHOOSER);
  bounces_[size_t(Bounce::Healthbox)][size_t(chosen.cursor)].reset();
  if (chosen.chosen) {
    // Set before the callback, which may choose a mode of its own. An empty answer means that the
    // player went back.
    mode = Mode::None;
    return chosen.chosen(taken ? std::optional(chosen.cursor) : std::nullopt);
  }
  if (taken)
    finishMove(chosen.cursor);
  else
    openMoveMenu();
}

int BattleScreen::nextTarget(int step) const {
  // The order in which the cursor goes round. From 0, a step forward tries 2, then 3, then 1; a
  // step back tries 1 first. Absent battlers are skipped, and so is the user unless the move may
  // target it.
  static constexpr int ROUND[] = {0, 2, 3, 1};
  const Gen3BattleState& st = *state();
  const Gen3Battler& who = *chooser();
  const MoveRow* move = st.env->moves.find(who.move(target_->slot));
  const bool self = move && move->target & MoveRow::USER_OR_SELECTED;
  int at = int(std::ranges::find(ROUND, target_->cursor) - ROUND);
  for (int tries = 0; tries < 4; ++tries) {
    at = (at + step + 4) % 4;
    if (st.isPresent(ROUND[at]) && (ROUND[at] != active || self)) return ROUND[at];
  }
  return target_->cursor;
}

}  // namespace gen3
