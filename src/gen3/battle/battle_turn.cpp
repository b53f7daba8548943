// A turn of a single battle: how it begins once the player has chosen, its actions one by one, and its end.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/catch_tutorial.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/residuals.hpp"

namespace gen3 {

// --- lines, animations, party menu

Say BattleRun::lineHandler() {
  return [this](const std::string& text, const SayOptions& how) {
    // A gate takes precedence over a wait: when a line has both, `how.wait` is ignored.
    if (how.gate) return show.ui.pushGated(text, how.gate, how.pause);
    if (how.wait)
      show.ui.pushTimed(text, *how.wait);
    else
      show.ui.push(text);
  };
}

Say BattleRun::timedLineHandler() {
  return [this](const std::string& text, const SayOptions& how) {
    constexpr int WAIT = 64;
    if (lesson_ && !how.id.empty()) lesson_->playVoiceover(KivdudeBattle::Moment::Line, lesson_->actor, how.id);
    if (st->firstBattle && advice::isMentorLine(how.id)) show.ui.markVoiceover(text, how.id == "gText_KeepAnEyeOnHP");
    // A text that ends in a form feed is pushed without a time limit, except in link, kivdude and
    // "recordedLink" battles, where it is timed like other lines.
    const bool waits = text.ends_with('\f') && !st->link && !st->kivdude && !hasKind(*st, "recordedLink");
    if (waits) return show.ui.push(text);
    // A wait given by the caller wins. Without one, the line that announces a move gets 0 and
    // other lines get WAIT.
    show.ui.pushTimed(text, how.wait.value_or(isMoveUsedId(how.id) ? 0 : WAIT));
  };
}

void BattleRun::showEvents(const std::vector<BattleEvent>& events, Done then) {
  // The flag is added to, not replaced, so that a later batch without an End event doesn't undo
  // it. `endIfOver` reads it.
  endShown_ |= std::ranges::any_of(events, [](const BattleEvent& event) { return event.kind == BattleEvent::Kind::End; });
  // Kept until `afterAnimation` takes it, so `then` runs once these events have been shown, and
  // not at all if the battle is over by then.
  afterAnimation_ = std::move(then);
  phase = BattlePhase::Animating;
  show.events.beginEvents(events, timedLineHandler());
}

void BattleRun::askForParty(int position, BattleUi::PartyChoice choice, std::function<void(std::optional<int> slot)> then) {
  // Both own positions are synced to the party before the menu opens. The presence check skips
  // position 2 when nobody stands there.
  for (int own : {0, 2})
    if (st->isPresent(own)) syncBattlerToParty(*st, *st->at(own));
  show.ui.clearLinger();
  phase = BattlePhase::Switching;
  partyAsked_ = std::move(then);
  choice.answer = ifStillInPhase([this](std::optional<int> slot) {
    // The member is emptied before the handler runs, so an answer is heard once, and the handler
    // may itself call `askForParty` without its new request being wiped.
    if (const auto heard = std::exchange(partyAsked_, {})) heard(slot);
  });
  show.ui.openPartyMenu(position, choice);
}

void BattleRun::playSound(const char* effect) const {
  if (!headless && game.audio) game.audio->playSe(effect);
}

// --- the choice

void BattleRun::startCommandPhase() {
  phase = BattlePhase::Command;
  if (st->isDouble) return startSelection();
  if (automatic) return beginTurn(autoAction());
  if (!st->spectate) show.ui.openMenu(0);
}

// The menu comes back once the player has read the reason.
void BattleRun::refuseCommand(const std::string& why) {
  // The whole plan of the turn is dropped, or `stepAction` would go on with rows of a refused
  // choice. `closeTurn` does nothing if the turn had not been opened yet.
  rows_.clear();
  nextRow_ = 0;
  leadingAction_ = nullptr;
  midTurn_ = false;
  closeTurn();
  phase = BattlePhase::Command;
  if (automatic) return show.ui.push(why);
  show.ui.mode = BattleUi::Mode::None;
  show.ui.push(why, ifStillInPhase([this] { show.ui.openMenu(0); }));
}

// The first case that fits wins, so a link battle comes before lessons and tutorials. The result
// may be null, which `beginTurn` ignores.
BattleRun::Row BattleRun::autoAction() {
  if (st->link) return autoActionOf(0);
  if (lesson_) return lesson_->autoPlayerAction();
  if (isCatchTutorial(*st)) return catch_tutorial::take(*st).action;
  if (!st->oldManTutorial) return playerAction(*st, 1, 1);
  auto ball = make<BattleAction>();
  ball->kind = "bag";
  ball->itemId = 4;
  return ball;
}

// --- its beginning

void BattleRun::beginTurn(Row action) {
  if (!action || !active) return;
  if (st->isDouble) return startSelection();
  // `beginTurn` can run more than once before the turn is counted, as after a block has been
  // chosen. Say the turn is 3: the first call stores 3 in `facilityTurn`, the second finds it
  // equal and doesn't start the facility's turn again.
  if (st->facility && st->facilityTurn != st->turn) {
    st->facilityTurn = st->turn;
    st->facility->turnStart(*st, *adapter, true);
  }
  // The turn is suspended here until a block is chosen. The answer is stored in the action and
  // `beginTurn` is called again with it; as "kivblock" is now set, that call passes this test. An
  // empty answer, or a call that nothing handles, goes back to the menu.
  if (action->kind == "safari" && action->action == "kivblock" && action->get("kivblock").isNone()) {
    phase = BattlePhase::SafariBlock;
    auto chosen = ifStillInPhase([this, action](const Value& block) {
      if (block.isNone()) return refuseCommand();
      action->set("kivblock", block);
      phase = BattlePhase::Command;
      beginTurn(action);
    });
    const Value answer = function([chosen](Args a) { chosen(argument(a, 0)); });
    const Value arguments[] = {game.session, answer};
    if (!game.small.dunmere.call("kivblock", "chooseForBattle", {}, {}, arguments).handled) refuseCommand();
    return;
  }
  if (st->link && action->kind == "bag") {
    show.ui.refuseItems();
    phase = BattlePhase::Command;
    return;
  }
  // The turn is counted from here on. The returns above leave the number as it was, so a refused
  // choice uses up no turn.
  ++st->turn;
  if (isLinked()) {
    // An action that position 0 is locked into replaces the chosen one before it is sent.
    const Row locked = lockedAction(0);
    return sendTurn({locked ? locked : action});
  }
  if (action->kind == "catch_tutorial_throw") {  // the foe does not act
    // With no rows and just a leading action, `stepAction` runs the throw and then goes straight
    // to the end of the turn.
    openTurn(action, {}, false);
    rows_.clear();
    nextRow_ = 0;
    leadingAction_ = action;
    midTurn_ = true;
    phase = BattlePhase::Actions;
    return;
  }
  Row foe = lesson_ ? lesson_->enemyAction() : enemyAction(*adapter);
  if (st->facility) {
    // The facility may replace either action in place: index 0 is the player's, index 1 the foe's.
    Facility::Actions both{action, foe};
    st->facility->actions(*st, both);
    action = both[0];
    foe = both[1];
  }
  resolveTurn(action, foe);
}

void BattleRun::resolveTurn(const Row& player, const Row& enemy) {
  TurnPlan plan = planTurnFromActions(*adapter, player, enemy);
  rows_ = std::move(plan.rows);
  nextRow_ = 0;
  leadingAction_ = std::move(plan.leadingAction);
  // If both players switch, the first seat's does so first on every machine.
  if (leadingAction_ && linkSeatSwap(*st) && !rows_.empty() && rows_[0]->battler == 1 && rows_[0]->kind == "switch") {
    // Rows [foe's switch, X] with a leading action become [foe's switch, player_meta, X].
    // `stepAction` runs row 0, then moves the wrapped action back to `leadingAction_`, and its
    // next call runs that before X. The leading action must be emptied here, or it would run first
    // after all.
    auto after = make<BattleAction>();
    after->kind = "player_meta";
    after->battler = 0;
    after->set("meta", std::exchange(leadingAction_, nullptr));
    rows_.insert(rows_.begin() + 1, after);
  }
  openTurn(player, enemy, false);
  // Set before the announcement, which may change the phase to PreTurn; the other way round, that
  // would be overwritten.
  phase = BattlePhase::Actions;
  midTurn_ = true;
  announceFocusPunches();
}

// Battlers that chose "focus punch" show it before any battler acts.
void BattleRun::announceFocusPunches() {
  // A list prepared in the state is used up here, so it isn't announced again next turn. If it is
  // empty, the users are found from the rows.
  std::vector<Ref<Gen3Battler>> users = std::exchange(st->focusPunchSetup, {});
  if (users.empty())
    for (const Row& row : rows_) {
      const MoveRow* move = row->kind == "move" ? env.moves.find(row->move) : nullptr;
      Gen3Battler* who = st->at(row->battler.value_or(0));
      if (move && who && move->effect == Effect::FOCUS_PUNCH && !who->expLockedMove && who->status != "SLP") users.emplace_back(who);
    }
  if (users.empty()) return;
  // A battler without a turn order counts as 9 and comes last: orders 1, none, 0 are announced as
  // 0, 1, none. Equal ones keep their places.
  std::ranges::stable_sort(users, {}, [](const Ref<Gen3Battler>& who) { return who->expTurnOrder.value_or(9); });
  const auto events = captureEvents(*adapter, [&] {
    for (const Ref<Gen3Battler>& who : users) {
      if (Adapter::isFainted(who.get())) continue;
      adapter->playAnim("general", "FOCUS_PUNCH_SETUP", who.get(), who.get());
      adapter->sayText("STRINGID_KVVTTIGHTENINGFOCUS", {.atk = *who});
    }
  });
  if (events.empty()) return;
  phase = BattlePhase::PreTurn;
  show.events.beginEvents(events, timedLineHandler());
}

// --- what mods are told

static Value seenByMods(const BattleEnv& env, const Ref<BattleAction>& action) {
  if (!action) return {};
  const bool move = action->kind == "move";
  auto seen = table({{"kind", action->kind}});
  // Absent values get no key, so that mods can tell "no target" from position 0.
  auto put = [&](const char* name, std::optional<int> value) {
    if (value) seen->set(name, *value);
  };
  if (move) {
    const Value name = env.names ? env.names->moveName(action->move) : Value();
    seen->set("moveNum", action->move);
    seen->set("id", name);
    seen->set("move", name);
  }
  put("slot", action->slot);
  if (action->kind == "switch") put("index", action->slot);
  if (const std::optional<int> item = action->itemId ? action->itemId : action->item) {
    put("itemId", item);
    if (env.names) seen->set("item", env.names->itemName(*item));
  }
  put("battler", action->battler);
  put("target", action->target);
  return seen;
}

void BattleRun::openTurn(const Row& player, const Row& enemy, bool all) {
  // Set before the early return below, so that the turn's end is reported even if no mod listens
  // for its start.
  turnOpen_ = true;
  adapter->events.clear();  // all of them have been shown
  markFoesSeen();
  if (!env.mods.wants(events::Event::BattleTurnStarted)) return;
  auto told =
      table({{"battle", st}, {"turn", st->turn}, {"playerAction", seenByMods(env, player)}, {"enemyAction", seenByMods(env, enemy)}});
  if (all) {
    auto actions = table();
    for (int position = 0; position < 4; ++position)
      if (const Row& action = st->chosen[size_t(position)]) actions->set(position, seenByMods(env, action));
    told->set("actions", actions);
  }
  env.mods.emit(events::Event::BattleTurnStarted, told);
}

void BattleRun::closeTurn() {
  // The flag is cleared first, whether or not a mod listens, so a second call for the same turn
  // reports nothing.
  if (std::exchange(turnOpen_, false) && env.mods.wants(events::Event::BattleTurnEnded))
    env.mods.emit(events::Event::BattleTurnEnded, table({{"battle", st}, {"turn", st->turn}}));
}

// --- its actions

void BattleRun::stepAction() {
  // Each call takes at most one step: the leading action if there is one, else the next row, else
  // the end of the turn.
  if (st->isDouble) return stepDoubleAction();
  if (endIfOver()) return;
  if (const Row action = std::exchange(leadingAction_, nullptr)) return runPlayerAction(*action);
  if (nextRow_ >= rows_.size()) return afterActions();
  // The index moves on before the row runs, and the copy keeps its own reference, since running it
  // may clear `rows_`.
  const Row row = rows_[nextRow_++];
  if (row->kind == "player_meta") {  // the player's action, which comes after the other machine's switch
    leadingAction_ = row->get("meta").as<BattleAction>();
    return;
  }
  if (!row->runnable()) return continueTurn();
  // A row without a battler falls back on its side: 0 for the player, 1 otherwise. The mask keeps
  // the position within 0 to 3.
  const int position = row->battler.value_or(row->user == Side::Player ? 0 : 1) & 3;
  const bool foes = sideOf(position) == Side::Enemy;
  if (st->safari && (row->kind == "watch" || row->kind == "run")) return runSafariFoeAction(*row);
  if (foes && (row->kind == "run" || row->kind == "flee")) return foeFlees();
  if (foes && row->kind == "switch") return foeSwitches(*row);
  if (row->kind == "item") return foeUsesItem(*row);
  Gen3Battler *user = st->at(position), *target = st->at(row->target.value_or(oppositeOf(position)) & 3);
  if (row->kind != "move" || Adapter::isFainted(user) || Adapter::isFainted(target)) return continueTurn();
  row->done = true;
  useMove(*user, target, *row);
}

void BattleRun::useMove(Gen3Battler& user, Gen3Battler* target, const BattleAction& row, bool pursuit, Done then) {
  afterAnimation_ = std::move(then);
  // `timedLineHandler` reads the actor to choose the voiceover, so it must be set before the
  // move's lines are shown.
  if (lesson_) lesson_->actor = user.side;
  resolveAndShowMove([&] {
    std::optional<MoveResolution> own;
    // A facility may resolve the move in its own way; an empty result means the usual rules.
    // Pursuit of a creature that is switching out bypasses the facility.
    if (st->facility && !pursuit) own = st->facility->resolveMove(*st, *adapter, row);
    return own ? *own : resolveMove(user, target, row.move, row.slot, *adapter, {.pursuitSwitch = pursuit});
  });
}

// A move that fails with an error, since a mod or another edition's creature brought it, is over at once.
void BattleRun::resolveAndShowMove(FunctionRef<MoveResolution()> move) {
  phase = BattlePhase::Animating;
  // A move may pause for a choice in link battles, or when there is a player to ask. This holds
  // just while the move is resolved.
  st->interactiveChoices = st->link || !(headless || automatic);
  // The move may change the sink, and an error could leave it changed, so it is put back whatever
  // the outcome.
  const Adapter::Say aloud = adapter->sink;
  const auto told = guard(move);
  adapter->sink = aloud;
  st->interactiveChoices = false;
  if (!told) return Logger::warn("[game3/battle] a move failed: %s", told.error());
  endShown_ |= std::ranges::any_of(told->events, [](const BattleEvent& event) { return event.kind == BattleEvent::Kind::End; });
  show.events.begin(*told, timedLineHandler());
}

// What follows any animation.
void BattleRun::afterAnimation() {
  // A pending choice comes before the stored continuation, which stays in place until the resumed
  // move has been shown too.
  if (st->pendingChoice && st->pendingChoice->request()) return askPendingChoice();
  // Taken out before it is called, because it may start another animation that stores its own
  // continuation.
  if (const Done then = std::exchange(afterAnimation_, {})) {
    if (!endIfOver()) then();
    return;
  }
  if (endIfOver()) return;
  if (st->isDouble) return afterEach();
  if (!checkFaints()) continueTurn();
}

// A paused move waits for the choice of who comes in.
void BattleRun::askPendingChoice() {
  const ChoiceRequest request = *st->pendingChoice->request();
  auto answer = [this](int slot) { resolveAndShowMove([&] { return resumeChoice(*adapter, slot); }); };
  // The fallback when no valid answer comes. With candidates 2 and 4, an answer of 3 or a closed
  // menu gives 2, while 4 is accepted.
  const int first = request.candidates.empty() ? 1 : request.candidates.front();
  if (isRemote(request.battler)) return awaitSwitch(request.battler, first, answer);
  // A linked machine is told of the choice even when the battle is ending; just the move's
  // continuation is skipped then.
  auto told = [this, answer](int slot) {
    if (isLinked()) battle.link->sendSwitch(slot);
    if (!isEnding()) answer(slot);
  };
  if (headless || automatic || request.side == Side::Enemy || controllerOf(*st, request.battler) != Controller::Player) return told(first);
  askForParty(request.battler, {.forced = true}, [told, request, first](std::optional<int> slot) {
    told(slot && std::ranges::find(request.candidates, *slot) != request.candidates.end() ? *slot : first);
  });
}

void BattleRun::continueTurn() {
  phase = BattlePhase::Actions;
  // In a single battle with nothing left to run, the turn ends at once instead of at the next
  // step.
  if (!st->isDouble && !leadingAction_ && nextRow_ >= rows_.size()) afterActions();
}

// --- its end

void BattleRun::afterActions() {
  if (endIfOver()) return;
  // Cleared before the residuals, so that a replacement for a creature they make faint leads to
  // `afterResiduals` and doesn't run them a second time.
  midTurn_ = false;
  std::vector<BattleEvent> events;
  for (ResidualStep& step : collectResiduals(*adapter)) std::ranges::move(step.events, std::back_inserter(events));
  // Mods hear of the turn's end once the residuals are worked out, but before they are shown.
  closeTurn();
  endShown_ |= std::ranges::any_of(events, [](const BattleEvent& event) { return event.kind == BattleEvent::Kind::End; });
  phase = BattlePhase::Residuals;
  show.events.beginEvents(events, timedLineHandler());
}

// Another creature has come in, unless spikes made it faint. Actions that were still to come this turn belonged to the one before it.
void BattleRun::afterReplacement() {
  if (!midTurn_) return afterResiduals();
  rows_.clear();
  nextRow_ = 0;
  leadingAction_ = nullptr;
  phase = BattlePhase::Actions;
  afterActions();
}

// Ends a battle that is decided, unless one side has no creature left: that is up to `checkFaints`, which says so first.
bool BattleRun::endIfOver() {
  if (!st->over) return false;
  const bool beaten = st->result == "win" || st->result == "lose" || st->result == "draw";
  // With the result "win", no reason and no End event shown, this returns false although the
  // battle is over, so that `checkFaints` gets its turn. A result such as "run" ends the battle
  // directly.
  if (beaten && st->endReason.empty() && !endShown_) return false;
  end(st->result.empty() ? "run" : st->result);
  return true;
}

// This just empties the plan and notes the result; the Ending phase does the rest.
void BattleRun::end(std::string_view result) {
  rows_.clear();
  nextRow_ = 0;
  leadingAction_ = nullptr;
  pendingEnd_ = result;
  phase = BattlePhase::Ending;
}

}  // namespace gen3
