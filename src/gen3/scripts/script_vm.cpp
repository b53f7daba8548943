/*
 * Executes scripts as rows of a table. `begin` sets up the shared context; `tick` polls its waits
 * once per step and then runs rows until one waits or the run stops. Commands steer the run by
 * changing the place, the stack and the waits in that context, and `finish` clears them and gives
 * back the field. A command or a wait may end this run and start another, so the code remembers
 * `runs_` before calling out and stops when the number has changed.
 */
#include "gen3/scripts/script_vm.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/scripts/commands.hpp"
#include "gen3/video/choice.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

using ScriptStatus = ScriptContext::Status;

// --- start and end of a run

void ScriptVm::begin(std::string key, const Value& localId, int dir) {
  const Game& game = space_.game;
  const Value store = space_.store();
  ++runs_;
  busy_ = text_ = lastFade_ = 0;
  questionOpen_ = answered_ = false;
  sign_ = space_.isSign(key);
  scriptKey_ = key;
  ctx.pc = {std::move(key), 1};
  ctx.stack.clear();
  ctx.status = ScriptStatus::Running;
  ctx.comparison = 1;
  ctx.specialVars = store["special"].table();
  ctx.selectedLocalId = localId;
  ctx.stateWait = ctx.nativePoll = {};
  ctx.walkAwayFromSignInhibitTimer = 0;
  ctx.msgBoxIsCancelable = ctx.canWalkAway = false;
  if (dir) game.flags.setVar(store, Flags::VAR_FACING, dir);
  if (localId.isNumber()) game.flags.setVar(store, Flags::VAR_LAST_TALKED, localId.whole());
  // The presets come last and so win over the two variables above; they are moved out and serve
  // one run only.
  for (const auto& [var, value] : std::exchange(presetSpecial, {})) game.flags.setVar(store, var, value);
  lock(true);
}

void ScriptVm::lock(bool on) {
  FieldPort* field = space_.game.field;
  if (std::exchange(ctx.fieldControlsLocked, on) == on || !field) return;
  if (on)
    field->lock();
  else
    field->unlock();
}

void ScriptVm::halt(bool release) {
  if (!isRunning()) return;
  finish(release);
  if (Hud* hud = space_.game.hud; hud && release) hud->hide();  // the script can no longer close its windows itself
}

void ScriptVm::forget() {
  // A new map instead of `clear`: whoever still holds the old pointer goes on changing the old
  // map, not that of the new session.
  tracks = std::make_shared<std::map<std::string, int>>();
  lastMoved = {};
  presetSpecial.clear();
  ctx.strings = {};
}

void ScriptVm::finish(bool release) {
  leave(ctx);
  scriptKey_.clear();
  ctx.stack.clear();
  ctx.pc = {};
  ctx.canWalkAway = ctx.msgBoxIsCancelable = false;
  // Moved out first: destroying these functions may start another script.
  const auto first = std::exchange(ctx.stateWait, {}), second = std::exchange(ctx.nativePoll, {});
  // Without `release` the run is over, but the lock and the text stay as they are.
  if (!release) return;
  const Game& game = space_.game;
  if (std::exchange(questionOpen_, false) && game.choice) game.choice->reset();
  closeText();
  lock(false);
  if (game.field) game.field->release();
}

// The script has ended by itself. If it faded out and not in again, that is done here.
void ScriptVm::end() {
  // Taken before `finish`, from which another script may start and reset it.
  const int dark = std::exchange(lastFade_, 0);
  finish(true);
  Fade* fade = space_.game.fade;
  if (fade && (dark == Fade::TO_BLACK || dark == Fade::TO_WHITE) && fade->cover().a > 0)
    fade->begin(dark == Fade::TO_BLACK ? Fade::FROM_BLACK : Fade::FROM_WHITE);
}

// --- executing rows

bool ScriptVm::pollWait(std::function<bool()>& wait) {
  if (!wait) return true;
  const int mine = runs_;
  std::function<bool()> asked = std::exchange(wait, {});  // moved out first: the function may set a new wait
  const bool over = asked();
  // The function ended this run or started another, so its wait must not be put back into the
  // context.
  if (mine != runs_ || !isRunning()) return false;
  if (!over && !wait) wait = std::move(asked);
  return !wait;
}

void ScriptVm::tick() {
  if (!isRunning()) return;
  const int mine = runs_;
  const auto ran = guard([&] {
    if (ctx.status == ScriptStatus::Waiting) {
      // Both waits are polled in the same step, even if the first is not over. One that is over
      // has been emptied and counts as done from then on.
      const bool first = pollWait(ctx.stateWait);
      if (mine != runs_ || !isRunning()) return;
      if (!pollWait(ctx.nativePoll) || !first) return;
      ctx.status = ScriptStatus::Running;
    }
    run(ctx, false);
  });
  if (mine != runs_) return;
  // A failed command ends only its script; `end` below still unlocks the player.
  if (!ran) {
    space_.warnOnce("%s failed: %s", scriptKey_, ran.error());
    leave(ctx);
  }
  // `halt` has already emptied the key, so a run that it stopped is not finished twice.
  if (!isRunning() && !scriptKey_.empty()) end();
}

void ScriptVm::run(ScriptContext& run, bool immediate) {
  const int mine = runs_;
  for (int rows = 0; run.status == ScriptStatus::Running && (immediate || mine == runs_); ++rows) {
    if (rows == ROWS_A_STEP) {
      // Returning here leaves the status at Running, and the next tick goes on. The 60th such step
      // without a wait in between gives up, after 60 × 10000 = 600000 rows; an immediate script
      // gives up after its first 10000.
      if (!immediate && ++busy_ < BUSY_STEPS) return;
      space_.warnOnce("%s never comes to an end", run.pc.key);
      return leave(run);
    }
    row(run, immediate);
  }
  if (immediate || mine != runs_ || run.status != ScriptStatus::Waiting) return;
  busy_ = 0;
  const MessageBox* box = space_.game.messageBox;
  if (text_ && !textStays_ && box && (box->isHeld() || (question_ && answered_))) closeText();
}

void ScriptVm::row(ScriptContext& run, bool immediate) {
  const std::string& key = run.pc.key;
  const Value rows = space_.ensureBundle().get("scripts")[key];
  // The place moves on before the command runs, so a call saves the row after it and a jump is not
  // shifted by one.
  const Value row = rows[run.pc.index++];
  if (!row.isTable()) return leave(run);
  const Command* command = Commands::find(row[1].text());
  if (!command) {
    space_.warnOnce("%s: there is no command %s", key, toText(row[1]));
    return leave(run);
  }
  if (immediate && command->waits) return space_.warnOnce("%s: nobody can wait for %s here", key, command->name);
  command->run({*this, space_, space_.game, run, Ref<Table>(row.table())});
  if (run.status != ScriptStatus::Running || (!run.stateWait && !run.nativePoll)) return;
  if (!immediate) {
    run.status = ScriptStatus::Waiting;
    return;
  }
  space_.warnOnce("%s: nobody can wait for %s here", run.pc.key, command->name);
  run.stateWait = run.nativePoll = {};
}

void ScriptVm::jumpTo(ScriptContext& run, std::string_view key) {
  std::string found = space_.scriptKey(key);
  if (found.empty()) {
    space_.warnOnce("%s: there is no script %s", run.pc.key, key);
    return leave(run);
  }
  run.pc = {std::move(found), 1};
}

void ScriptVm::callScript(ScriptContext& run, std::string_view key) {
  if (run.stack.size() >= DEPTH) {
    space_.warnOnce("%s calls too deep", run.pc.key);
    return leave(run);
  }
  run.stack.push_back(run.pc);
  jumpTo(run, key);
}

bool ScriptVm::runImmediately(std::string_view label) {
  std::string key = space_.scriptKey(label);
  if (key.empty()) return false;
  // A context of its own leaves the place and the waits of a waiting script untouched. Both use
  // the session's special variables, but the strings are copied, and changes to them are lost at
  // the end.
  ScriptContext own;
  own.pc.key = key;
  own.status = ScriptStatus::Running;
  own.specialVars = space_.store()["special"].table();
  own.strings = ctx.strings;
  if (const auto ran = guard([&] { run(own, true); }); !ran) space_.warnOnce("%s failed: %s", key, ran.error());
  return true;
}

// --- messages

void ScriptVm::say(const std::string& text, bool stays, bool question) {
  MessageBox* box = space_.game.messageBox;
  if (!box) return;
  const bool sign = sign_ && space_.game.has("signpostFrame");
  text_ = box->show(text, {.frame = sign ? MessageFrame::Sign : MessageFrame::Dialogue, .stay = question, .hold = !question});
  textStays_ = stays;
  question_ = question;
  answered_ = false;
}

bool ScriptVm::read() const {
  const MessageBox* box = space_.game.messageBox;
  if (!box || !text_ || box->number() != text_) return true;  // or another text has replaced it
  return box->isHeld() || (question_ && box->isWaiting() && box->page() == box->pages());
}

void ScriptVm::closeText() {
  MessageBox* box = space_.game.messageBox;
  // The number is compared so that a text which somebody else has shown since then stays open.
  if (const int mine = std::exchange(text_, 0); box && mine && box->number() == mine) box->close();
}

}  // namespace gen3
