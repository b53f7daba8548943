// Actions other than moves, on either side: using an item, running, switching.
#include "gen3/battle/battle_items.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

// False also without a session, a bag or item data. `removeBall` depends on this check before it
// reaches through those pointers.
bool BattleRun::isInBag(int item) const {
  return game.session && game.session->bag && game.itemsData && Bag::has(*game.itemsData, *game.session->bag, item);
}

void BattleRun::runPlayerAction(const BattleAction& action) {
  if (action.kind == "safari") return runSafariAction(action);
  if (action.kind == "run") {
    if (action.forfeit)
      forfeit();
    else
      flee();
    return;
  }
  if (action.kind == "bag") return useBag(action);
  if (action.kind == "switch") return switchPlayer(action.slot.value_or(1));
  // Any kind not handled here passes the turn on, so an unknown action can't stall the battle.
  if (action.kind != "catch_tutorial_throw") return continueTurn();
  // The phase is set before the callback is wrapped, because `ifStillInPhase` remembers the phase
  // of that moment.
  phase = BattlePhase::Switching;
  show.switches.beginCatchTutorialThrow(
      *adapter, {.say = lineHandler(), .done = ifStillInPhase([this] { continueTurn(); }), .backPic = st->backPicOverride});
}

// --- running

void BattleRun::flee() {
  // Running from the safari has no roll and can't fail.
  if (st->safari) {
    playSound("SE_FLEE");
    st->over = true;
    st->result = "run";
    st->endReason = "safari_run";
    return end("run");
  }
  bool away = false;
  // The attempt is decided here and its lines are only collected. The state is therefore final
  // before the first line appears.
  const auto events = captureEvents(*adapter, [&] { away = tryFlee(*adapter, *st->at(0)); });
  if (away) {
    st->over = true;
    st->result = "run";
    st->endReason = "flee";
  }
  afterAnimation_ = {};
  phase = BattlePhase::Animating;
  // `away` is copied, since the lines are shown in later steps. After a failed attempt `over`
  // stays unset and the same lines play without the sound.
  show.events.beginEvents(events, [this, away, say = timedLineHandler()](const std::string& text, const SayOptions& how) {
    if (away) playSound("SE_FLEE");
    say(text, how);
  });
}

void BattleRun::forfeit() {
  say("STRINGID_FORFEITEDMATCH");
  st->over = true;
  st->result = "forfeited";
  st->endReason = "forfeit";
  end("forfeited");
}

void BattleRun::foeFlees() {
  Gen3Battler& foe = *st->at(1);
  // One that has fainted, sleeps or is frozen can't flee; its action is used up.
  if (Adapter::isFainted(&foe) || foe.status == "SLP" || foe.status == "FRZ") return continueTurn();
  bool held = false;
  const auto events = captureEvents(*adapter, [&] {
    // A value from `canSwitch` means the foe is held, so it stays and the turn goes on.
    held = bool(canSwitch(*adapter, foe));
    if (held)
      adapter->sayText("STRINGID_ATTACKERCANTESCAPE", {.atk = foe});
    else
      adapter->sayText("STRINGID_WILDKVVTFLED", {.buff1 = displayName(*st, &foe)});
  });
  if (!held) {
    playSound("SE_FLEE");
    st->over = true;
    st->result = "fled";
    st->endReason = "enemy_fled";
  }
  showEvents(events);
}

// --- the bag

void BattleRun::useBag(const BattleAction& action) {
  const int item = action.itemId.value_or(0);
  if (catching::isBall(*st, item))
    throwBall(item);
  else
    useItem(action);
}

bool BattleRun::removeBall(int ball) { return isInBag(ball) && Bag::remove(*game.itemsData, *game.session->bag, ball); }

void BattleRun::showThrow(const CatchSeq::Throw& ball) {
  st->lastUsedItem = ball.item;
  // Kept so that `continueHeadless` can begin the same throw again if the screen goes away in the
  // middle of it.
  thrown_ = ball;
  phase = BattlePhase::Catching;
  show.catching.begin(*adapter, ball, lineHandler());
}

void BattleRun::throwBall(int ball) {
  if (st->ghostBattle) {
    // The ball is spent although it can't hit; whether one was there to remove makes no
    // difference.
    removeBall(ball);
    return showThrow({.item = ball, .caught = false, .shakes = 0, .ghostDodge = true});
  }
  if (!st->wild) return refuseCommand(lineOf(*st, "STRINGID_TRAINERBLOCKEDBALL"));
  // Both refusals come before the roll, and the check for room before the removal, so a refused
  // throw costs no ball. A tutorial throw skips both and takes nothing from the bag.
  if (!isTutorialThrow(*st)) {
    if (!catching::hasRoomForCatch(game)) return refuseCommand(lineOf(*st, "STRINGID_BOXISFULL"));  // there would be no place for it
    if (!removeBall(ball)) return refuseCommand(game.strings("You don't have that item."));
  }
  // The outcome is known before the ball flies; `showThrow` only plays it.
  const catching::Throw thrown = catching::tryCatch(*adapter, ball, *st->at(1));
  showThrow({.item = ball, .caught = thrown.caught, .shakes = thrown.shakes});
}

void BattleRun::afterThrow() {
  if (show.catching.result == "catch") {
    caught_ = show.catching.stored;
    st->over = true;
    st->result = "catch";
    return afterCatch();
  }
  // The result is not "catch" here, so the turn goes on unless the last safari ball is gone.
  if (!endIfOutOfSafariBalls()) continueTurn();
}

void BattleRun::useItem(const BattleAction& action) {
  const int item = action.itemId.value_or(0);
  // The menu has already applied the item, so using it again would count twice; only the display
  // has to catch up with the state.
  if (action.usedInMenu) {
    show.anim.syncDisplayFromState(*st);
  } else {
    const battle_items::Used used =
        battle_items::use(game, *adapter, item, action.partySlot, action.battler.value_or(0), action.moveSlot.value_or(1));
    if (used.endsBattle) {
      st->over = true;
      st->result = "run";
      st->endReason = "item";
      return end("run");
    }
    // In a single battle an item without effect gives the player a new choice. In a double battle
    // the turn is already running, so it goes on.
    if (!used.endsTurn && !st->isDouble) return refuseCommand(used.text);
    if (action.partySlot) showHealed(*action.partySlot);
  }
  battle_items::afterPlayerItem(*adapter, item);
  if (st->isDouble)
    afterEach();
  else
    continueTurn();
}

// HP bars rise before the next action.
void BattleRun::showHealed(int partySlot) {
  for (int position : {0, 2}) {
    const Gen3Battler* who = st->at(position);
    if (!st->isPresent(position) || who->partyIndex != partySlot) continue;
    // Without a shown bar `before` equals `now`, and nothing moves. If the bar shows 20 and the
    // state says 70, it runs from 20 to 70.
    const int now = Adapter::hp(who), before = show.anim.shownHp(position).value_or(BattleAnim::Bar{now, 0}).hp;
    if (before != now) show.anim.tweenHp(position, before, now, Adapter::maxHp(who));
  }
}

// --- switching

void BattleRun::sendOut(int position, int slot, SwitchSeq::Options options, Done then) {
  // Set before `options.done` is wrapped, or the callback would belong to the previous phase and
  // be dropped.
  phase = BattlePhase::Switching;
  options.say = lineHandler();
  options.done = ifStillInPhase(std::move(then));
  show.switches.beginSwitch(*adapter, position, slot, std::move(options));
}

// A battler that has chosen "pursuit" hits one that is switched out before it leaves. Null: there is none.
BattleRun::Row BattleRun::pursuitRow(int pursuer, int target) {
  const Gen3Battler* who = st->at(pursuer);
  if (!st->isPresent(pursuer) || Adapter::isFainted(who) || Adapter::isFainted(st->at(target))) return nullptr;
  // Asleep, frozen or loafing, the pursuer can't strike early; its row stays and gets its normal
  // place in the turn.
  if (who->status == "SLP" || who->status == "FRZ" || who->expTruantCounter.value_or(0)) return nullptr;
  for (const Row& row : st->turnActions) {
    if (row->battler != pursuer || row->kind != "move" || !row->runnable() || !isPursuit(*st, row->move)) continue;
    // The row's own target comes first, then the one recorded for the battler, then the position
    // opposite. If that is not the battler leaving, there is no early hit.
    const int aimed = row->target ? *row->target : st->moveTarget[size_t(pursuer)].value_or(oppositeOf(pursuer));
    return aimed == target ? row : nullptr;
  }
  return nullptr;
}

void BattleRun::switchPlayer(int slot) {
  const Row row = pursuitRow(1, 0);
  if (!row) return switchOut(slot);
  // Marked before the move is used, so the pursuer doesn't act again when its own row comes up.
  row->done = true;
  useMove(*st->at(1), st->at(0), *row, true, [this, slot] { switchOut(slot); });
}

void BattleRun::switchOut(int slot) {
  // The pursuit may have beaten the battler that was leaving. The remaining rows are then dropped,
  // and a replacement is chosen in place of the planned switch.
  if (Adapter::isFainted(st->at(0))) {
    rows_.clear();
    nextRow_ = 0;
    return playerFaints();
  }
  // Checked only now, after a possible pursuit. An empty slot, one that can't fight or the one
  // already out makes the switch lapse, and the turn goes on.
  if (const Ref<Creature> dez = partyDez(*st, Side::Player, slot); !dez || !dez->able() || slot == st->at(0)->partyIndex)
    return continueTurn();
  sendOut(0, slot, {.withdraw = true, .reason = "switch"}, [this] { continueTurn(); });
}

void BattleRun::foeSwitches(const BattleAction& row) {
  const std::optional<int> slot = row.slot ? row.slot : st->dezToSwitchInto[1];
  const Ref<Creature> dez = slot ? partyDez(*st, Side::Enemy, *slot) : nullptr;
  if (!dez || !dez->able() || Adapter::isFainted(st->at(1))) return continueTurn();
  show.ui.push(returnText(*st, 1));
  // The slot is copied into the callback, which may run after this method has returned and after a
  // pursuit.
  auto change = [this, slot = *slot] {
    if (!Adapter::isFainted(st->at(1)))
      return sendOut(1, slot, {.withdraw = true, .noWithdrawMsg = true, .reason = "switch"}, [this] { continueTurn(); });
    // Beaten while leaving: the planned slot is dropped, and `checkFaints` takes over.
    st->dezToSwitchInto[1].reset();
    if (!checkFaints()) continueTurn();
  };
  const Row pursuit = pursuitRow(0, 1);
  if (!pursuit) return change();
  // As in `switchPlayer`, the row is used up before the hit. `change` then looks again whether the
  // foe still stands.
  pursuit->done = true;
  useMove(*st->at(0), st->at(1), *pursuit, true, change);
}

void BattleRun::foeUsesItem(const BattleAction& row) {
  showEvents(captureEvents(*adapter, [&] { battle_items::enemyUse(*adapter, row); }));
}

}  // namespace gen3
