// A battle's queue of messages, animations and actions: one row after the other, one logic step at a time.
#include "core/screens.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_state.hpp"
#include "gen1/battle/timing.hpp"
#include "render/choice_box.hpp"
#include "sound/sound.hpp"

namespace gen1 {

// These play even when the animations option is off, see playAnimation.
static constexpr std::string_view BALL_ANIMS[] = {"TOSS_ANIM", "GREATTOSS_ANIM", "ULTRATOSS_ANIM", "BLOCKBALL_ANIM",
                                                  "POOF_ANIM", "HIDEPIC_ANIM",   "SHAKE_ANIM",     "SHOWPIC_ANIM"};

// --- adding rows

void BattleState::say(std::string text) { queue.push_back(std::make_shared<Row>(MessageRow{.text = std::move(text)})); }
// The delay replaces the button press: endMessage counts it down once the text is typed and then
// moves on.
void BattleState::sayAuto(std::string text, int delay) {
  queue.push_back(std::make_shared<Row>(MessageRow{.text = std::move(text), .autoDelay = delay}));
}
void BattleState::sayChoice(std::string text, std::function<void(bool)> answer, std::optional<render::BoxPlace> place) {
  queue.push_back(std::make_shared<Row>(MessageRow{.text = std::move(text), .choice = std::move(answer), .choicePlace = place}));
}
void BattleState::act(std::function<void()> action) { queue.push_back(std::make_shared<Row>(ActionRow{std::move(action)})); }
void BattleState::ui(std::function<Ref<core::ScreenState>()> build) { queue.push_back(std::make_shared<Row>(ScreenRow{std::move(build)})); }

// Puts rows at the front in the order of the calls, while say and act append behind all that
// waits. updateQueue sets nextInsert to 0 before it runs an action, so an action that inserts A
// and then B before a waiting X leaves A, B, X. A place beyond the end is cut to the end.
RowPtr BattleState::insertNext(Row row) {
  size_t place = size_t(nextInsert.value_or(0));
  nextInsert = int(place) + 1;
  auto made = std::make_shared<Row>(std::move(row));
  queue.insert(std::next(queue.begin(), ptrdiff_t(std::min(place, queue.size()))), made);
  return made;
}

RowPtr BattleState::animNext(std::string anim, bool attackerIsPlayer, std::optional<int> shakes, std::string ball) {
  return insertNext(AnimationRow{.anim = std::move(anim), .attackerIsPlayer = attackerIsPlayer, .shakes = shakes, .ball = std::move(ball)});
}

// Inserts a row directly before the announced move's animation, if that still waits.
static void insertBeforeMove(BattleState& battle, Row row) {
  auto at = std::find(battle.queue.begin(), battle.queue.end(), battle.moveAnimRow);
  if (!battle.moveAnimRow || at == battle.queue.end()) {
    battle.insertNext(std::move(row));
    return;
  }
  battle.queue.insert(at, std::make_shared<Row>(std::move(row)));
  // The new row pushed the later ones back by one, so the insertion point moves along with them.
  battle.nextInsert = battle.nextInsert.value_or(0) + 1;
}

// The row is marked as delayed from the start, so playAnimation skips the MOVE_ANIM_PRE wait for
// it.
void BattleState::animBeforeMove(std::string anim, bool attackerIsPlayer) {
  insertBeforeMove(*this, AnimationRow{.anim = std::move(anim),
                                       .attackerIsPlayer = attackerIsPlayer,
                                       .hit = HitEffect{.animType = attackerIsPlayer ? 6 : 3},
                                       .delayed = true});
}
void BattleState::waitBeforeMoveAnim(int frames) {
  if (frames > 0) insertBeforeMove(*this, WaitRow{frames});
}

// --- the message box

namespace {

// Placeholders in the text are filled in here, when the row's turn comes, not when it was queued.
void startMessage(BattleState& b, const RowPtr& row) {
  b.current = row;
  b.message.start(render::TextBox::substitute(b.game, std::get<MessageRow>(*row).text));
  b.msgPrompt = b.msgHold = false;
  b.msgAutoWait.reset();
}

bool pressedContinue(const BattleState& b) { return b.game.input->wasPressed("a") || b.game.input->wasPressed("b"); }

// With current empty, updateQueue takes the next row on its next step. msgHold stays set until
// startMessage clears it.
void holdFinishedText(BattleState& b) {
  b.msgHold = true;
  b.current = nullptr;
}

// What follows once the text is typed.
void endMessage(BattleState& b, MessageRow& row) {
  // soundStarted keeps the sound from starting again: updateQueue waits for it to end and then
  // comes back here with the same row.
  if (row.learningSfx && !row.soundStarted) {
    row.soundStarted = true;
    b.waitingSound = row.learningSfx();
    return;
  }
  if (row.choice) {
    if (row.choiceOpen) return;
    // Guards against a second box. waitingUI stops the queue until the battle is the top screen
    // again.
    row.choiceOpen = true;
    b.waitingUI = true;
    auto box = make<render::ChoiceBox>(
        b.game,
        [battle = Ref<BattleState>(&b), answer = row.choice](bool yes) {
          // The message is over before the answer runs. A choice does not go through
          // holdFinishedText, so without this the row would remain current and block the queue.
          battle->current = nullptr;
          answer(yes);
        },
        row.choicePlace);
    if (row.careful) box->index = 2;
    b.game.stack->push(box);
    return;
  }
  if (row.autoDelay) {
    // A delay of 3 holds the text for three steps and ends it on the fourth; 0 ends it at once.
    if (!b.msgAutoWait) b.msgAutoWait = *row.autoDelay;
    if (*b.msgAutoWait > 0) {
      --*b.msgAutoWait;
      return;
    }
    b.msgAutoWait.reset();
    return holdFinishedText(b);
  }
  if (!b.msgPrompt) {
    b.msgPrompt = true;
    b.msgPromptWait = Timing::TEXT_PRE_ADVANCE;
  }
  // Presses during this wait are not looked at, so a button hit while the text was still being
  // typed does not skip it.
  if (b.msgPromptWait.value_or(0) > 0) {
    --*b.msgPromptWait;
    return;
  }
  if (!pressedContinue(b)) return;
  render::Theme::of(b.game).press();
  b.msgPrompt = false;
  b.msgPromptWait.reset();
  b.message.read();
  holdFinishedText(b);
}

void stepMessage(BattleState& b) {
  b.message.arrowInText = b.game.save->get("generation").whole(1) != 2 && !(b.game.options->get("battleLayout") == "wide");
  if (!b.message.step()) return;
  // The copy keeps the row alive: it has left the queue, and holdFinishedText clears b.current
  // while endMessage still has a reference into the row.
  RowPtr row = b.current;
  endMessage(b, std::get<MessageRow>(*row));
}

// --- HP bars

int closeDrain(Gen1Battler& battler, int goal) {
  int cycles = std::exchange(battler.drainCycles, std::nullopt).value_or(0);
  bool roundUp = std::exchange(battler.drainRoundUp, std::nullopt).value_or(true);
  if (goal != 0) cycles += Timing::HP_BAR_STEP_CYCLES;
  battler.shownPx = Timing::hpBarPixels(goal, battler.maxHP());
  return Timing::hpDrainClosingFrames(battler.isPlayer, cycles, roundUp);
}

// Moves one battler's bar by one logic step and returns whether it is still busy. The player's
// shown HP changes by one at a time, with a hold after each. The enemy's runs on within a single
// step until the bar's length changes, and the cycles counted on the way become extra hold frames.
bool stepBar(Gen1Battler& battler) {
  int goal = battler.dez->hp, most = battler.maxHP(), shown = int(battler.shownHP);
  // Stops a drain early at the floor. With 20 HP left, a floor of 35 and 50 shown, the bar rests
  // at 35; once the floor is cleared, a later drain can go on to 20.
  if (battler.drainFloor && *battler.drainFloor > goal && shown >= *battler.drainFloor) goal = *battler.drainFloor;
  bool moving = battler.draining.value_or(false);
  int target = moving ? Timing::hpBarLength(shown, most) : Timing::hpBarPixels(shown, most);
  if (!battler.shownPx) battler.shownPx = target;
  // The step that sets a hold counts as its first frame, which is why the holds below are set to
  // one less than their length.
  if (battler.drainHold.value_or(0) > 0) {
    if (--*battler.drainHold <= 0 && *battler.shownPx == target && shown == goal && !moving) battler.drainHold.reset();
    return true;
  }
  // A bar that lags behind the shown HP catches up by one pixel before any more HP is counted.
  if (*battler.shownPx != target) {
    *battler.shownPx += target > *battler.shownPx ? 1 : -1;
    battler.drainHold = Timing::HP_BAR_PIXEL_STEP - 1;
    return true;
  }
  if (shown != goal) {
    bool pixel = false;
    while (shown != goal && !pixel) {
      shown += goal > shown ? 1 : -1;
      pixel = Timing::hpBarLength(shown, most) != *battler.shownPx;
      // The player's number changes one HP at a time, so its loop never runs further than this.
      if (battler.isPlayer) break;
      battler.drainCycles = battler.drainCycles.value_or(0) + Timing::HP_BAR_STEP_CYCLES;
    }
    battler.shownHP = shown;
    battler.draining = true;
    if (battler.isPlayer) {
      battler.drainHold = Timing::HP_BAR_HP_STEP - 1;
      return true;
    }
    if (!pixel) {  // the bar has no pixel left to move
      battler.draining.reset();
      battler.drainHold = closeDrain(battler, goal) - 1;
      return true;
    }
    *battler.shownPx += Timing::hpBarLength(shown, most) > *battler.shownPx ? 1 : -1;
    Timing::Lag lag = Timing::hpBarCpuLag(battler.drainCycles.value_or(0), battler.drainRoundUp.value_or(true));
    // A tie in rounding the lag flips the direction for the next one, so that ties do not all fall
    // the same way.
    if (lag.tie) battler.drainRoundUp = !battler.drainRoundUp.value_or(true);
    battler.drainHold = Timing::HP_BAR_PIXEL_STEP - 1 + lag.frames;
    battler.drainCycles = 0;
    return true;
  }
  // HP and pixels have both arrived. If a drain was under way, it gets its closing wait once;
  // otherwise the bar is at rest.
  if (!moving) return false;
  battler.draining.reset();
  battler.drainHold = closeDrain(battler, goal) - 1;
  return true;
}

bool stepBars(BattleState& b) {
  bool busy = false;
  // Both bars move in the same step: |= calls stepBar for the second even when the first is busy.
  // With drainOnly set, the other bar stands still.
  for (Gen1Battler* battler : {b.player.get(), b.enemy.get()})
    if (battler && (!b.drainOnly || b.drainOnly == battler)) busy |= stepBar(*battler);
  return busy;
}

// --- rows

bool waitForSound(BattleState& b) {
  auto& sound = *b.waitingSound;
  if (!b.waitSoundLeft) {
    const double seconds = sound.getDuration ? sound.getDuration() : 0;
    b.waitSoundLeft = seconds > 0 ? std::ceil(seconds * 60) + 2 : 180;  // length unknown: three seconds
  }
  *b.waitSoundLeft -= 1.0 / b.game.logicSpeed();
  if (sound.isPlaying && sound.isPlaying()) {
    if (*b.waitSoundLeft > 0) return true;
    if (sound.stop) sound.stop();  // it has played for its full length
  }
  // Both are cleared together, since a leftover limit would be applied to the next sound.
  b.waitingSound.reset();
  b.waitSoundLeft.reset();
  return false;
}

// May run up to three times for one row. A wait puts the same row back at the front and marks it,
// so that each wait happens once; what lies below the two waits is reached on the last run.
void playAnimation(BattleState& b, const RowPtr& pointer) {
  auto& row = std::get<AnimationRow>(*pointer);
  bool isBall = std::find(std::begin(BALL_ANIMS), std::end(BALL_ANIMS), row.anim) != std::end(BALL_ANIMS);
  bool on = !b.game.options->get("animations").is(false);
  // done refers to a flag inside the shared row, so the mark is still there when the row comes up
  // again.
  auto retryAfter = [&](bool& done, int frames) {
    done = true;
    b.queue.push_front(pointer);
    b.waitFrames = frames;
  };
  if (!row.anim.empty() && !row.delayed) return retryAfter(row.delayed, Timing::MOVE_ANIM_PRE);
  if (!row.anim.empty() && !row.offDelayed && !on && !isBall) return retryAfter(row.offDelayed, Timing::MOVE_ANIM_OFF);

  Value animation = b.moveData(row.anim)["anim"];
  if (row.anim == "POOF_ANIM" && b.game.sound) b.game.sound->play(b.data, "Ball_Poof");
  if (row.anim == "HIDEPIC_ANIM") b.enemyHidden = true;
  if (row.anim == "SHOWPIC_ANIM") b.enemyHidden = false;
  // The hit is kept in pendingHit and applied when the animation ends. If nothing is started, the
  // code below plays a sound at most and applies the hit at once.
  if (!row.anim.empty() && (on || isBall) && b.fx->startAnimation(row)) {
    b.animPlaying = true;
    b.animName = row.anim;
    b.animAttackerIsPlayer = row.attackerIsPlayer;
    b.pendingHit = row.hit;
    return;
  }
  const Gen1Battler* attacker = row.attackerIsPlayer ? b.player.get() : b.enemy.get();
  if (on && b.game.sound && (row.anim == "GROWL" || row.anim == "ROAR") && attacker)
    b.game.sound->playMoveCry(b.data, attacker->dez->species, animation["tempo"].whole(0x80));
  else if (on && b.game.sound && animation["sound"].truthy())
    b.game.sound->playMove(b.data, animation);
  if (row.hit) b.fx->applyHit(*row.hit);
}

}  // namespace

// Runs one logic step and returns false only when nothing is running and no row waits. The checks
// go from what blocks most to what blocks least: an open screen, a wait, a sound, the bars, an
// animation, and then the current message or the next row.
bool BattleState::updateQueue() {
  if (waitingUI) {
    if (game.stack->top() != this) return true;
    waitingUI = false;
  }
  if (waitFrames > 0) {
    --waitFrames;
    return true;
  }
  if (waitingSound && waitForSound(*this)) return true;
  if (draining) {
    if (stepBars(*this)) return true;
    // The floors belong to this drain alone. If they stayed, the next one could stop at them
    // again.
    draining = false;
    drainOnly = nullptr;
    for (Gen1Battler* battler : {player.get(), enemy.get()})
      if (battler) battler->drainFloor.reset();
  }
  if (animPlaying) {
    if (!fx->stepAnimation()) return true;
    animPlaying = false;
    // Taken out before it is applied, so that the same hit cannot take effect twice.
    if (auto hit = std::exchange(pendingHit, std::nullopt)) fx->applyHit(*hit);
    return true;
  }
  if (!current) {
    if (queue.empty()) return false;
    RowPtr row = queue.front();
    // Removed before it is handled, so that rows an action inserts land at the true front. The
    // local pointer keeps the row alive meanwhile.
    queue.pop_front();
    if (auto* action = std::get_if<ActionRow>(row.get())) {
      nextInsert = 0;
      action->run();
    } else if (auto* screen = std::get_if<ScreenRow>(row.get())) {
      // Set before the build. If no screen comes of it, the next step finds the battle on top and
      // goes on.
      waitingUI = true;
      if (Ref<core::ScreenState> built = screen->build()) game.stack->push(built);
    } else if (auto* drain = std::get_if<DrainRow>(row.get())) {
      draining = true;
      // A null battler lets both bars drain.
      drainOnly = drain->battler;
      if (drain->battler) drain->battler->drainFloor = drain->stopAt;
    } else if (auto* wait = std::get_if<WaitRow>(row.get())) {
      waitFrames = wait->frames;
    } else if (auto* sound = std::get_if<SoundRow>(row.get())) {
      waitingSound = sound->start();
    } else if (auto* mimic = std::get_if<MimicRow>(row.get())) {
      mimicMoves.clear();
      // The place is stored with the id, because empty slots are left out: A, empty, C gives {1,
      // A} and {3, C}.
      for (int i = 1; const MoveSlot* move = mimic->target->move(i); ++i)
        if (!move->id.empty()) mimicMoves.push_back({i, move->id});
      mimicIndex = 1;
      mimicCtx = *mimic;
      phase = BattlePhase::MimicSelect;
    } else if (std::holds_alternative<AnimationRow>(*row)) {
      playAnimation(*this, row);
    } else {
      startMessage(*this, row);
    }
    // A message starts typing in the step that takes it from the queue; other rows use up their
    // step here.
    if (!current) return true;
  }
  stepMessage(*this);
  return true;
}

std::vector<std::string> BattleState::visibleText() const {
  // While an animation plays, the lines of the message before it still count as visible.
  return phase == BattlePhase::Messages && (current || animPlaying) ? message.visibleText() : std::vector<std::string>();
}

}  // namespace gen1
