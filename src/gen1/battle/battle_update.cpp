// One step of the clock, and the buttons of the battle's own menus.
#include "gen1/battle/battle_checkpoint.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_view.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

FIELDS(EffectContext, battle, data, user, target, move, moveInst, isCalled, field, ruleset, draws, thrashing, brokeSub, rawDamage,
       totalDealt, hits, hitSfx)

const Operation BattleState::OPERATIONS[4] = {
    {"throwBall", [](Args a) { throwBall(self<BattleState>(a), std::string(argument(a, 1).text())); }},
    {"itemUsed", [](Args a) { itemUsed(self<BattleState>(a), argument(a, 1), argument(a, 2)); }},
    {"battleKind", [](Args a) { return Results(battleKind(self<BattleState>(a))); }},
    {"displayName", [](Args a) { return Results(self<BattleState>(a).displayName(recordAt<Gen1Battler>(a, 1))); }},
};

// HP may change outside of a hit: a level gained, an ailment cured in the bag.
void snapIdleBars(BattleState& b) {
  // The bars are set for both sides or neither. The enemy is not tested separately, so a player
  // being present must mean that an enemy is too.
  if (!b.player) return;
  for (Gen1Battler* battler : {b.player.get(), b.enemy.get()}) {
    battler->shownHP = battler->dez->hp;
    battler->shownPx = Timing::hpBarPixels(battler->dez->hp, battler->maxHP());
    // An earlier drain's state must not outlive the HP it was measured for, so it goes together
    // with the shown values.
    battler->drainFloor.reset();
    battler->drainHold.reset();
    battler->shownStatus = battler->dez->status;
  }
}

static void clearPage(BattleState& b) {
  b.msgHold = false;
  b.message.clear();
}

// Plays the queue one step further and, once `updateQueue` reports it empty, carries out what was
// planned for afterwards. Nothing moves while the intro still slides.
static void stepMessages(BattleState& b) {
  if (b.fx->introSlide > 0) return;
  if (!b.updateQueue()) {
    // Taken out and cleared before it is acted on, so it runs once, and a plan made by
    // `enterCommandMenu` or `finish` is not overwritten here.
    AfterQueue next = std::exchange(b.afterQueue, AfterQueue::Nothing);
    b.nextInsert.reset();
    b.waitFrames = 0;
    if (next == AfterQueue::Menu) {
      clearPage(b);
      enterCommandMenu(b);
    } else if (next == AfterQueue::MoveSelect) {
      clearPage(b);
      b.phase = BattlePhase::MoveSelect;
    } else if (next == AfterQueue::Finish) {
      return finish(b);
    }
  }
  // The phase is tested anew because the branches above may just have switched to a menu, where
  // the message must not scroll.
  if (b.phase == BattlePhase::Messages && (b.current || b.animPlaying || b.msgHold)) b.message.scroll();
}

static bool pressed(const BattleState& b, std::string_view button) { return b.game.input->wasPressed(button); }
static void click(BattleState& b) { render::Theme::of(b.game).press(); }

// True: a command was chosen. Mods and checkpoints may have put the cursor anywhere.
static bool stepGrid(BattleState& b) {
  // Commands are numbered 1 to 4 row by row. From 3 (column 0, row 1), "right" sets column 1 and
  // gives 1 * 2 + 1 + 1 = 4. Directions set a column or row instead of toggling it, so the cursor
  // stops at the edges.
  const int at = std::clamp(b.menuIndex, 1, 4) - 1;
  int column = at % 2, row = at / 2;
  if (pressed(b, "left"))
    column = 0;
  else if (pressed(b, "right"))
    column = 1;
  else if (pressed(b, "up"))
    row = 0;
  else if (pressed(b, "down"))
    row = 1;
  // Stored even without a press: callers index their four commands with `menuIndex - 1` and rely
  // on the clamped value.
  b.menuIndex = row * 2 + column + 1;
  if (!pressed(b, "a")) return false;
  click(b);
  return true;
}

static void stepSafariMenu(BattleState& b) {
  static constexpr std::string_view ACTIONS[] = {"ball", "bait", "rock", "run"};
  // Tested before any button is read, so no command can be chosen without balls. The phase goes
  // back to Messages so that `stepMessages` shows the pages and then ends the battle with the
  // result "run".
  if (b.safari->get("balls").whole() <= 0) {
    sayPages(b, b.romText("_OutOfSafariBallsText", "PA: Ding-dong!\fYou are out of\nSAFARI BALLs!"));
    b.phase = BattlePhase::Messages;
    b.result = "run";
    b.afterQueue = AfterQueue::Finish;
  } else if (stepGrid(b)) {
    chooseSafari(b, ACTIONS[b.menuIndex - 1]);
  }
}

static ScriptWork scriptWork(const BattleState& b) {
  Value map = b.game.overworld, runner = map["runner"];
  auto holds = [&](const char* name) { return map[name].isTable() && map[name].table()->size() > 0; };
  ScriptWork work;
  // The runner is handed to its own `isRunning` as the first argument, as a method call in a
  // script would do.
  const Value arguments[] = {runner};
  if (Value running = runner["isRunning"]; running.isFunction()) work.running = running.function()->call(arguments)[0].truthy();
  work.ofThisBattle = work.running && b.checkpointOrigin["kind"] == "script_battle";  // no other script runs under a battle
  for (const char* name : {"parallelRunners", "pendingScripts", "parallelQueue", "scriptMoves"}) work.pending |= holds(name);
  return work;
}

// START is for mods, if one hooks it and a checkpoint could be taken now.
static bool offerStartToMods(BattleState& b) {
  // The cheap tests come first; the battle is inspected only on a press that some mod wants to
  // hear of.
  if (!pressed(b, "start") || !b.game.runtime.wantsHook(events::Hook::BattleMenuAuxiliary)) return false;
  // A result here means that something stands in the way of a checkpoint, so the press is not
  // offered.
  if (BattleSafety::inspect(b.game, b, scriptWork(b))) return false;
  const Value arguments[] = {Ref<Object>(&b.game), table({{"kind", b.kind}})};
  // The fallback answers false, and nothing but a plain true counts as taken. Otherwise `stepMenu`
  // goes on to the grid in the same step.
  return b.game.runtime
      .call(
          events::Hook::BattleMenuAuxiliary, [](Args) { return Results(false); }, arguments)[0]
      .is(true);
}

// The order of the tests matters: demo and safari battles have flows of their own, a creature
// without HP must be replaced before it could act, and a locked action leaves nothing to choose.
// Buttons are read last.
static void stepMenu(BattleState& b) {
  static constexpr std::string_view CHOICES[] = {"fight", "party", "item", "run"};
  if (b.demo) {
    auto delays = demoDelays(b);
    b.demoTimer = b.demoTimer.value_or(0) + 1;
    // The bag opens on the first step past the sum of both delays: if they add up to 60, on the
    // 61st.
    if (*b.demoTimer <= delays[0] + delays[1]) return;
    b.demoTimer.reset();
    return openOldManBag(b);
  }
  if (b.safari) return stepSafariMenu(b);
  // With nobody healthy left, no menu opens and the step simply ends.
  if (b.player->dez->hp <= 0) {
    if (Party::firstHealthy(*b.playerPartyView(), b.data)) openReplacementMenu(b);
    return;
  }
  clearTurnFlinches(b);
  if (Ref<BattleAction> locked = menuLockedAction(*b.player)) return resolveTurn(b, locked);
  if (!offerStartToMods(b) && stepGrid(b)) chooseMenu(b, CHOICES[b.menuIndex - 1]);
}

// The cursor of a list of moves; in two columns where the layout has them.
static bool stepList(BattleState& b, int& index, int count) {
  // Returns true even if the target lies outside the list and the cursor stays, so the press is
  // used up and the caller reads no other button in this step.
  auto go = [&](int to) {
    index = to >= 1 && to <= count ? to : index;
    return true;
  };
  // Odd places are on the left, even ones on the right. With three moves and the cursor on 3,
  // "right" aims at 4 and is refused, while "down" wraps to 1. The single column below wraps at
  // both ends instead.
  if (moveGridNavigation(b)) {
    if (pressed(b, "left") || pressed(b, "right")) return go(index % 2 ? index + 1 : index - 1);
    if (pressed(b, "up") || pressed(b, "down")) return go(index > 2 ? index - 2 : index + 2);
  }
  if (pressed(b, "up")) {
    index = index > 1 ? index - 1 : count;
    return true;
  }
  if (pressed(b, "down")) {
    index = index < count ? index + 1 : 1;
    return true;
  }
  return false;
}

static void stepMoveList(BattleState& b) {
  int count = int(b.player->curMoves->length());
  // `moveSwapIndex` holds the first move picked for a swap. While it is set, A completes the swap
  // instead of choosing a move, and so does a second SELECT.
  auto finishMoveSwap = [&] {
    if (b.moveSwapIndex) swapMoves(b, *b.moveSwapIndex, b.moveIndex);
    b.moveSwapIndex.reset();
  };
  if (stepList(b, b.moveIndex, count)) return;
  if (!b.peer && pressed(b, "select")) {  // the peer names moves by their place
    if (b.moveSwapIndex)
      finishMoveSwap();
    else
      b.moveSwapIndex = b.moveIndex;
    // Runs after both the first and the second SELECT; the cap keeps the cursor inside the list.
    b.moveIndex = std::min(b.playerMoveListIndex, count);
  } else if (pressed(b, "b")) {
    click(b);
    cancelMove(b);
  } else if (pressed(b, "a")) {
    click(b);
    if (b.moveSwapIndex)
      finishMoveSwap();
    else
      chooseMove(b, b.moveIndex);
  }
}

// An unset cursor starts at 1 and is stored before A is looked at. B is not read here, so this
// list cannot be cancelled.
static void stepMimicList(BattleState& b) {
  int index = b.mimicIndex.value_or(1);
  bool moved = stepList(b, index, int(b.mimicMoves.size()));
  b.mimicIndex = index;
  if (moved || !pressed(b, "a")) return;
  click(b);
  chooseMimic(b, index);
}

// Frame count and effects advance in each phase, even while a peer is awaited. That wait comes
// before the phases, so no menu reads buttons during it.
void BattleState::update(double) {
  Ref<BattleState> kept(this);  // it may end in this very step
  ++frame;
  fx->update();
  if (awaitsPeer) return peer->step(*this);
  switch (phase) {
    case BattlePhase::Messages:
      return stepMessages(*this);
    case BattlePhase::Menu:
      // Repeated on each step of the menu, so a change made in a screen opened from it shows as
      // soon as the battle is stepped again.
      snapIdleBars(*this);
      return stepMenu(*this);
    case BattlePhase::MoveSelect:
      return stepMoveList(*this);
    case BattlePhase::MimicSelect:
      return stepMimicList(*this);
    case BattlePhase::Intro:
      return;
  }
}

void BattleState::draw() {
  if (view) view->draw();
}

}  // namespace gen1
