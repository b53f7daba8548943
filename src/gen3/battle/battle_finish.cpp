// The end of a battle: whatever its result, it passes through `finish` once.
#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/learn_move.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/session/optional_features.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

BattleRun::~BattleRun() { st->drop(); }

static void resetSequences(const Presentation& show) {
  for (Sequence* sequence :
       std::initializer_list<Sequence*>{&show.events, &show.catching, &show.exp, &show.evolution, &show.intro, &show.switches})
    sequence->reset();
}

// Breaks the battle off without a result: nothing is written back to the party here, and the
// callbacks are dropped uncalled.
void BattleRun::stop() {
  if (!active) return;
  setLowHpAlarm(false);
  active = false;
  phase = BattlePhase::None;
  env.local.armed = false;
  st->pendingChoice = nullptr;
  resetSequences(show);
  show.anim.reset(true, false);
  show.ui.clearLinger();
  onDone_ = onResultsReady_ = {};
}

// A second call returns at the active test. What waits for a choice is dropped first, so that a
// late callback finds nothing to continue; the party and the result are settled before anyone is
// told.
void BattleRun::finish(std::string_view result) {
  if (!active) return;
  if (headless && lesson_) lesson_->playEndVoiceover();
  setLowHpAlarm(false);
  env.local.armed = false;
  active = false;
  phase = BattlePhase::None;
  st->pendingChoice = nullptr;
  selection_.reset();
  faints_.reset();
  doubleSwitch_.reset();
  awaitedSwitch_.reset();
  partyAsked_ = {};
  if (game.learnMove) game.learnMove->reset();
  closeTurn();

  for (int position = 0; position < 4; ++position)
    if (st->isPresent(position)) syncBattlerToParty(*st, *st->at(position));
  st->over = true;
  // The given result goes before the stored one, and "win" is the last resort: after a flight has
  // stored "run", an empty argument keeps "run". A facility then has the final word.
  if (!result.empty()) st->result = result;
  if (st->result.empty()) st->result = "win";
  if (st->facility) st->result = st->facility->finalResult(*st, st->result);
  recordTvResults(st->result);

  if (game.session && !st->link && env.profile.rules->family == "dunmere" && game.session->party) {
    env.creatures.randomlyGivePartyKivrus(*game.session->party, game.rng.main);
    env.creatures.partySpreadKivrus(*game.session->party, game.rng.main);
  }
  if (game.session && !headless && !st->link && !st->oldManTutorial && !st->kivdude) game.small.questLog->battle(*game.session, st);
  resetSequences(show);
  show.anim.reset(true, false);
  show.ui.clearLinger();
  MessageBox* box = game.messageBox;  // it may still be printing a line
  if (box && (box->frameKind() == MessageFrame::Battle || box->frameKind() == MessageFrame::Voiceover)) box->reset();
  if (headless && game.fade) game.fade->clear();

  const Ref<Gen3BattleState> ended = st;  // kept alive: a callback may begin the next battle
  const std::string how = st->result;
  // Taken out of the member before the call, so that a callback which starts a battle and sets its
  // own onDone_ keeps it. From here on st may belong to that battle, hence ended and how.
  if (const auto done = std::exchange(onDone_, {})) done(how, *ended);
  if (!ended->safari || !game.session) return;
  Safari& safari = *game.small.safari;
  if (env.profile.rules->family == "dunmere")
    safari.onBattleEnd(*game.session, ended);
  else if (how == "no_safari_balls" && safari.isActive(*game.session))
    safari.outOfBallsMidBattle(*game.session);
}

// For television, in the editions that report on battles.
void BattleRun::recordTvResults(std::string_view outcome) {
  const ResultsPolicy* policy = env.profile.results;
  if (!policy || resultsReady_) return;
  if (caught_.dez && !caught_.pending && !caught_.location.empty()) policy->giveCaughtDez(*st, *caught_.dez);
  // A refusal leaves resultsReady_ false, so a later call, such as the one in finish, tries again.
  if (!policy->captureFinishState(*st, outcome)) return;
  resultsReady_ = true;
  if (const auto ready = std::exchange(onResultsReady_, {})) ready(outcome, *st);
}

// Everything that waits for a choice, an animation or the other machine is cleared before end is
// called, so that none of it resumes the turn. Headless there is no display to wait for and finish
// follows at once; if it has already run, its active test stops it.
void BattleRun::endLink(std::string_view result, const std::string& text, std::string_view reason) {
  st->over = true;
  st->result = result;
  st->endReason = reason;
  st->pendingChoice = nullptr;
  selection_.reset();
  faints_.reset();
  doubleSwitch_.reset();
  awaitedSwitch_.reset();
  afterAnimation_ = {};
  partyAsked_ = {};
  show.events.reset();
  show.switches.reset();
  if (game.hud) game.hud->closeMenus();  // there is nothing left to choose
  show.ui.clearLinger();
  if (!text.empty()) show.ui.push(text);
  end(result);
  if (headless) finish(result);
}

// --- the alarm, which sounds as long as the player's HP bar is red

void BattleRun::setLowHpAlarm(bool on) {
  // Repeated calls with the same value do nothing, so the looped sound isn't started anew each
  // time; the flag is kept even without audio.
  if (lowHpAlarm_ == on) return;
  lowHpAlarm_ = on;
  if (!game.audio) return;
  if (on)
    game.audio->playSe("SE_LOW_HEALTH", {.loop = true});
  else
    game.audio->stopSe("SE_LOW_HEALTH");
}

void BattleRun::updateLowHpAlarm() {
  const Gen3Battler* own = st->at(0);
  if (!own || own->zeroed || !st->isPresent(0)) return setLowHpAlarm(false);
  if (show.anim.busy()) return;  // the bar is still moving
  // Follows the bar on the screen and uses the creature's real HP only when no bar is shown. A bar
  // at 0 gives no alarm.
  const BattleAnim::Bar bar = show.anim.shownHp(0).value_or(BattleAnim::Bar{Adapter::hp(own), Adapter::maxHp(own)});
  const bool low = bar.hp > 0 && hpBarLevel(bar.hp, bar.maxHp) == "red";
  if (!game.runtime.wantsHook(events::Hook::BattleLowHealthAlarm)) return setLowHpAlarm(low);
  const Value context = table({{"on", low}, {"battle", st}});
  const Value arguments[] = {context};
  game.runtime.call(
      events::Hook::BattleLowHealthAlarm,
      [this](Args given) {
        // Reads on from the arguments and not the local low, so a mod can change it on the way.
        setLowHpAlarm(argument(given, 0)["on"].truthy());
        return Results();
      },
      arguments);
}

// --- a mod may take the START button on the open menu, while nothing else is going on

bool BattleRun::offerStartToMods() {
  if (headless || automatic || phase != BattlePhase::Command || !game.runtime.wantsHook(events::Hook::BattleMenuAuxiliary)) return false;
  // Asked twice: before the mod gets its turn, and afterwards to see whether the mod has changed
  // something.
  auto calm = [this] {
    const bool ordinary = !st->link && !st->safari && !st->ghostBattle && !st->kivdude && !st->oldManTutorial && !st->firstBattle &&
                          !st->facility && !st->trainerTower && !st->battleTower && !st->eReader && !st->secretBase;
    const bool known = std::ranges::none_of(std::initializer_list<const char*>{"tutorial", "recordedLink", "frontier", "pyramid", "pike"},
                                            [this](const char* kind) { return st->kinds->get(kind).truthy(); });
    // The player's two picks stand at 0 and 2; once either is made, or a target is being chosen,
    // the button is no longer offered.
    const bool fresh = !st->isDouble || (selection_ && !selection_->targeting && !selection_->chosen[0] && !selection_->chosen[2]);
    const Gen3Battler* who = st->at(st->isDouble && selection_ ? std::max(0, selection_->active) : 0);
    return active && ordinary && known && fresh && !st->over && !turnOpen_ && !midTurn_ && phase == BattlePhase::Command &&
           show.ui.mode == BattleUi::Mode::Menu && !show.ui.pendingCommand && !show.ui.selCmd && !show.ui.choiceActive() &&
           !show.anim.busy() && !(game.fade && game.fade->isActive()) && game.stack->states.empty() && who && !who->expLockedMove &&
           !who->expMustRecharge;
  };
  if (!game.input->wasPressed("start") || !calm()) return false;
  const Value arguments[] = {Ref<Object>(&game), table({{"kind", st->wild ? "wild" : "trainer"}})};
  const Results answer = game.runtime.call(
      events::Hook::BattleMenuAuxiliary, [](Args) { return Results(false); }, arguments);
  // True means the press is used up: either the mod says so, or it left the menu in a state where
  // the battle should not act on it.
  return answer[0] == true || !calm();
}

}  // namespace gen3
