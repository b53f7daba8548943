// A step of a battle: what each phase waits for, and what comes after it.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

// Phases that only show something take no time without a screen.
static bool onlyShows(BattlePhase phase) {
  // Phases that wait for a choice or for another machine are left out, which ends the loop in
  // `update` there. `Ending` is in, so a battle without a screen can reach `finish` within one
  // update.
  switch (phase) {
    case BattlePhase::Intro:
    case BattlePhase::StartEffects:
    case BattlePhase::PreTurn:
    case BattlePhase::Animating:
    case BattlePhase::Switching:
    case BattlePhase::Catching:
    case BattlePhase::Awarding:
    case BattlePhase::Evolving:
    case BattlePhase::Residuals:
    case BattlePhase::Ending:
      return true;
    default:
      return false;
  }
}

void BattleRun::update(double dt) {
  if (st->link) return stepGuarded(dt);
  step(dt);
  // The limit of 100 hands control back if a phase doesn't come to an end; the next update goes on
  // from there. `step(0)` lets no time pass.
  for (int i = 0; headless && active && onlyShows(phase) && i < 100; ++i) step(0);
}

// A step that fails on one machine makes linked battles differ: this one then ends as a draw.
void BattleRun::stepGuarded(double dt) {
  const auto stepped = guard([&] {
    step(dt);
    for (int i = 0; headless && active && onlyShows(phase) && i < 100; ++i) step(0);
  });
  // Taken out after each step, failed or not, so that an old entry isn't blamed on a later step.
  const std::string tripped = std::exchange(env.local.tripped, {});
  if (!stepped) Logger::error("[game3/battle] link battle step failed: %s", stepped.error());
  // A step may trip and still end the battle by itself; then there is nothing left to settle.
  if ((stepped && tripped.empty()) || !active) return;
  // `linkFault_` is set before the report, so the others are told once. The report may already end
  // the battle, hence the check before `finish`.
  if (!std::exchange(linkFault_, true) && battle.link) {
    battle.link->desync(st->turn, tripped.empty() ? "engine" : "rng:" + tripped);
    if (isEnding()) return;
  }
  finish("draw");
}

void BattleRun::step(double dt) {
  if (!headless) {
    // While another screen lies on top, the battle stands still, animations included.
    // `stepCommand` relies on this to tell that the bag or party has been closed.
    if (!game.stack->states.empty()) return;
    if (lesson_ && phase != BattlePhase::FadeOut && game.input->isDown("b")) return quitLesson();
    show.anim.update(dt);
    updateLowHpAlarm();
  }
  // In the conditions below the order matters: a sequence is updated only after the lines before
  // it are read and, with `settled`, the animations are over.
  switch (phase) {
    case BattlePhase::None:
    case BattlePhase::SafariBlock:
    case BattlePhase::DexPage:
    case BattlePhase::Naming:
    case BattlePhase::FadeOut:
      return;  // a callback will go on
    case BattlePhase::LinkWait:
      return stepLinkTurn();
    case BattlePhase::LinkSwitch:
      return stepLinkSwitch();
    case BattlePhase::Intro:
      if (linesRead() && show.intro.update()) afterIntro();
      return;
    case BattlePhase::StartEffects:
      if (eventsShown()) startCommandPhase();
      return;
    case BattlePhase::Command:
      return stepCommand();
    case BattlePhase::Facility:
      return stepFacility(dt);
    case BattlePhase::PreTurn:
      if (eventsShown()) phase = BattlePhase::Actions;
      return;
    case BattlePhase::Actions:
      if (settled()) stepAction();
      return;
    case BattlePhase::Animating:
      if (eventsShown()) afterAnimation();
      return;
    case BattlePhase::ShiftPrompt:
      return stepShiftPrompt();
    case BattlePhase::Switching:
      if (!show.ui.choiceActive() && settled()) show.switches.update();
      return;
    case BattlePhase::Catching:
      if (settled() && show.catching.update()) afterThrow();
      return;
    case BattlePhase::Awarding:
      // An open choice comes first, so that the text isn't pumped on beneath it. The callback is
      // taken out before it runs, since it may set a new one.
      if (!show.ui.choiceActive() && settled() && show.exp.update())
        if (const Done next = std::exchange(afterAwards_, {})) next();
      return;
    case BattlePhase::Evolving:
      if (!show.ui.choiceActive() && linesRead() && show.evolution.update()) end(pendingEnd_);
      return;
    case BattlePhase::Residuals:
      // This comes twice if the facility acts: `endFacilityTurn` switches to `Facility`, its
      // resume returns here, and the second call gives false for the same turn.
      if (eventsShown() && !endFacilityTurn()) afterResiduals();
      return;
    case BattlePhase::DexReturn:
      if (show.ui.updateCaughtDexScene())
        if (const Done next = std::exchange(afterDexPage_, {})) next();
      return;
    case BattlePhase::NicknamePrompt:
      // Keeps the text going; nothing here leaves the phase.
      linesRead();
      return;
    case BattlePhase::BoxMessage:
      if (linesRead()) end("catch");
      return;
    case BattlePhase::Ending:
      break;
  }
  if (!settled()) return;
  // The voiceover is called without a screen too, but isn't waited for then.
  if (lesson_ && lesson_->playEndVoiceover() && !headless) return;
  if (!fadesOut_ || headless || !game.fade) return finish(pendingEnd_);
  // Set before `ifStillInPhase`, which remembers the current phase; set later, the callback would
  // find another phase and be ignored. If the fade can't begin, `finish` is called directly.
  phase = BattlePhase::FadeOut;
  if (game.audio) game.audio->fadeOutBgm(5);
  if (!game.fade->begin(Fade::TO_BLACK, 1, ifStillInPhase([this] { finish(pendingEnd_); }))) finish(pendingEnd_);
}

// The player has ended a television lesson.
void BattleRun::quitLesson() {
  st->over = true;
  st->result = "draw";
  // The phase has to change before `leave` is wrapped, or the wrapper would refuse to run. It also
  // stops `step` from quitting a second time while the button is held.
  phase = BattlePhase::FadeOut;
  auto leave = ifStillInPhase([this] { finish("draw"); });
  if (!game.fade || !game.fade->begin(Fade::TO_BLACK, 1, leave)) leave();
}

void BattleRun::afterIntro() {
  if (st->firstBattle && !st->adviceIntroDone) {
    // Marked before the lines are shown: the phase is still `Intro`, so this method is called
    // again once they are read, and then passes on to the start effects.
    st->adviceIntroDone = true;
    showMentorAdvice("forPetesSake");
    if (!linesRead()) return;  // the comments come first
  }
  if (!startEffects()) startCommandPhase();
}

void BattleRun::stepCommand() {
  // The facility has its say before anybody chooses, even when the player's side is automatic.
  if (beginFacilityTurn()) return;
  if (automatic) {
    if (settled()) startCommandPhase();
    return;
  }
  if (st->spectate) return stepSpectator();
  if (offerStartToMods()) return;
  if (show.ui.mode == BattleUi::Mode::None && !settled()) return;  // the player is still reading a refusal
  if (st->isDouble) return stepSelection();
  if (lesson_) {
    if (const Row action = lesson_->commandStep()) return beginTurn(action);
    if (lesson_->cancelled()) quitLesson();
    return;
  }
  if (show.ui.mode == BattleUi::Mode::Bag || show.ui.mode == BattleUi::Mode::Party) show.ui.mode = BattleUi::Mode::Menu;  // closed
  // Input reaches the menu only when no selection text is being pumped and the HUD is free.
  if (!show.ui.selectionPump() && !(game.hud && game.hud->busy())) show.ui.handleInput();
  if (const Row action = show.ui.takeCommand()) beginTurn(action);
}

// --- battle facilities

bool BattleRun::beginFacilityTurn() {
  if (!st->facility || st->facilityTurn == st->turn || st->spectate) return false;
  // Noted before the call, so that `turnStart` is asked once for a turn even if it has nothing to
  // show.
  st->facilityTurn = st->turn;
  if (!st->facility->turnStart(*st, *adapter, automatic || headless)) return false;
  show.ui.mode = BattleUi::Mode::None;
  show.ui.clearLinger();
  phase = BattlePhase::Facility;
  facilityResume_ = [this] { startCommandPhase(); };
  return true;
}

bool BattleRun::endFacilityTurn() {
  if (!st->facility || st->facilityEndTurn == st->turn) return false;
  st->facilityEndTurn = st->turn;
  if (!st->facility->endTurn(*st, *adapter, headless)) return false;
  show.ui.clearLinger();
  phase = BattlePhase::Facility;
  // Faints are shown now because the facility changed the state without the battle's own
  // animations. Going back to `Residuals` lets the normal end of the turn follow.
  facilityResume_ = [this] {
    for (int position = 0; position < 4; ++position)  // the facility may have beaten some
      if (st->isPresent(position) && Adapter::isFainted(st->at(position))) show.anim.faintDez(position);
    phase = BattlePhase::Residuals;
  };
  return true;
}

void BattleRun::stepFacility(double dt) {
  // The facility isn't updated while lines are unread. If there is none any more, the resume
  // callback still runs, so the battle doesn't stay in this phase.
  if (!linesRead() || (st->facility && !st->facility->update(*st, dt))) return;
  if (const Done resume = std::exchange(facilityResume_, {})) resume();
}

void BattleRun::afterResiduals() {
  if (st->isDouble) return endDoubleTurn();
  // The menu opens only if neither the end of the battle nor a faint has taken over.
  if (!endIfOver() && !checkFaints()) startCommandPhase();
}

// --- going on without a screen

void BattleRun::continueHeadless() {
  automatic = true;
  // A second call changes nothing more than `automatic`: the resets below must not hit a battle
  // that already runs without a screen.
  if (std::exchange(headless, true)) return;
  fadesOut_ = false;
  setLowHpAlarm(false);
  // The log is put back after the reset, so the lines said so far aren't lost.
  const std::vector<std::string> said = show.ui.log;
  show.ui.reset(true);
  show.ui.bind(adapter.get());
  show.ui.log = said;
  show.anim.reset(true, st->isDouble);
  // Saved before the catching sequence is reset. `settlePendingInput` needs both to tell a
  // finished catch from a throw still under way.
  const catching::Stored stored = show.catching.stored;
  const std::string_view caught = show.catching.result;
  // Sequences that were being shown are brought to their end at once: switches are made, moves are learned.
  for (Sequence* sequence : std::initializer_list<Sequence*>{&show.events, &show.catching, &show.intro}) sequence->reset();
  settlePendingInput(stored, caught);
}

// Settles what the player was about to see or answer.
void BattleRun::settlePendingInput(const catching::Stored& stored, std::string_view caught) {
  // An open party question is answered with "none" and nothing else is settled: the callback
  // decides how the battle goes on.
  if (const auto asked = std::exchange(partyAsked_, {})) return asked({});
  switch (phase) {
    case BattlePhase::Catching:
      // With nothing stored yet, the throw begins again with the outcome already settled in
      // `thrown_`, without a new roll. Otherwise the stored catch is put back, so it isn't made
      // twice.
      if (!stored.dez) {
        show.catching.begin(*adapter, thrown_, lineHandler());
        return;
      }
      show.catching.stored = stored;
      show.catching.result = caught;
      return;
    case BattlePhase::ShiftPrompt:
      // As if the player kept the current battler: the foe's next one comes in.
      return sendOutFoe(shiftSlot_.value_or(1));
    case BattlePhase::SafariBlock:
      return refuseCommand();
    case BattlePhase::DexPage:
    case BattlePhase::DexReturn:
    case BattlePhase::NicknamePrompt:
    case BattlePhase::Naming:
      // The questions are skipped, but the catch itself is still stored before the battle ends.
      storePendingCatch();
      return end("catch");
    case BattlePhase::FadeOut:
      return finish(std::string(pendingEnd_));
    default:
      return;
  }
}

}  // namespace gen3
