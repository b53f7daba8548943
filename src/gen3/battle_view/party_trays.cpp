/*
 * Works out how the six balls of a tray look, then moves tray and balls in or out frame by frame.
 * `looksOf` reads the battle state; `show` and `hide` each give `run` a step function, and
 * `tasks_` holds one tween per side, so a new movement replaces the old one. Each step computes
 * positions from the frame number, not from the step before.
 */
#include "gen3/battle_view/party_trays.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

static constexpr int SLOTS = 6;

// --- their balls

static SmallBall lookOf(const Gen3BattleState& st, Side side, int slot, SmallBall otherwise) {
  const Ref<Creature> dez = partyDez(st, side, slot);
  if (!dez) return otherwise;
  // HP is asked first: a creature that fainted with a status shows as fainted.
  return dez->hpLeft() <= 0 ? SmallBall::Faint : dez->status.empty() ? SmallBall::Ok : SmallBall::Status;
}

// A foe's first creature is on the right. Two foes have half a tray each.
PartyTrays::Looks PartyTrays::looksOf(const Gen3BattleState& st, Side side) {
  constexpr int HALF = SLOTS / 2;
  Looks looks;
  const int size = std::clamp(st.trainerPartySize, 1, SLOTS);
  for (int slot = 1; slot <= SLOTS; ++slot) {
    if (side == Side::Player) {
      looks[size_t(slot - 1)] = lookOf(st, side, slot, SmallBall::Empty);
    } else if (!st.foeHalf) {
      // Up to `size`, a slot without a creature counts as healthy; beyond it the place is empty.
      looks[size_t(SLOTS - slot)] = slot <= size ? lookOf(st, side, slot, SmallBall::Ok) : SmallBall::Empty;
    } else {
      // The second foe's creatures lie behind the `foeHalf` ones of the first. With `foeHalf` 2,
      // slot 3 stays empty and slot 4 is party slot 2 + 4 - 3 = 3.
      const int own = slot <= HALF ? slot : *st.foeHalf + slot - HALF;
      looks[size_t(SLOTS - slot)] = slot <= HALF && slot > *st.foeHalf ? SmallBall::Empty : lookOf(st, side, own, SmallBall::Empty);
    }
  }
  return looks;
}

// --- how they move

// The ball next to its trainer moves first.
static int delayOf(Side side, int slot) { return 7 * (side == Side::Enemy ? SLOTS - 1 - slot : slot); }
static int rolled(int frames) { return 3 * std::max(frames, 0) * (std::max(frames, 0) + 1) / 2; }  // px: faster with each frame
static float inwards(Side side) { return side == Side::Enemy ? 1 : -1; }

void PartyTrays::sound(const char* effect, int pan) const {
  if (game_.audio) game_.audio->playSe(effect, {.pan = pan});
}

void PartyTrays::cancel(Side side) {
  if (const int running = std::exchange(tasks_[size_t(side)], 0)) game_.tasks.cancel(running);
}

void PartyTrays::run(Side side, int frames, std::function<void(int)> step) {
  cancel(side);
  tasks_[size_t(side)] = game_.tasks.tween(frames, [step = std::move(step)](double, const FrameTasks::Task& now) { step(now.frames); })->id;
}

void PartyTrays::show(Side side, const Looks& looks, int delay) {
  // Set by the foe's last ball: it waits 35 + 10 + 7 frames and rolls for 9, since rolled(8) is
  // 108 and rolled(9) is 135, past the 120 px to cover.
  constexpr int ALL = 61;  // until the last ball lies still
  BattleStage::PartyBar& bar = tray(side);
  bar = {};
  for (size_t slot = 0; slot < looks.size(); ++slot) bar.balls[slot].look = looks[slot];
  // Sets the first picture at once; a negative frame keeps the tray hidden during the delay.
  enter(side, delay ? -delay : 0);
  run(side, delay + ALL, [this, side, delay](int frame) { enter(side, frame - delay); });
}

void PartyTrays::enter(Side side, int frame) {
  constexpr int FAR = 100, SPEED = 5, BALLS_FAR = 120, FIRST = 10, LANDS = 9, ASIDE = -64, OTHER_SIDE = 63;
  BattleStage::PartyBar& bar = tray(side);
  if (frame == 0) sound("SE_BALL_TRAY_ENTER", 0);
  bar.visible = frame >= 0;
  bar.ox = -inwards(side) * float(std::max(FAR - SPEED * std::max(frame, 0), 0));
  for (int slot = 0; slot < SLOTS; ++slot) {
    BattleStage::PartyBar::Ball& ball = bar.balls[size_t(slot)];
    const int moves = frame - delayOf(side, slot) - FIRST - (side == Side::Enemy ? 7 : 0);
    ball.ox = -inwards(side) * float(std::max(BALLS_FAR - rolled(moves), 0));
    if (moves == LANDS)
      sound(ball.look == SmallBall::Empty ? "SE_BALL_TRAY_EXIT" : "SE_BALL_TRAY_BALL", side == Side::Enemy ? ASIDE : OTHER_SIDE);
  }
}

void PartyTrays::hide(Side side) {
  constexpr int FADES = 32, SPEED = 2;
  const BattleStage::PartyBar before = tray(side);
  // A tray still in its delay is not visible either, so this calls off its entry.
  if (!before.visible) return cancel(side);
  run(side, FADES, [this, side, before](int frame) {
    BattleStage::PartyBar& bar = tray(side);
    bar.extended = true;
    bar.ox = before.ox + inwards(side) * float(SPEED * frame);
    bar.alpha = float(16 - (frame + 1) / 2) / 16;
    bar.visible = frame < FADES;
    // The last ball would start at frame 35, after the fade has ended, so its own offset stays as
    // it was.
    for (int slot = 0; slot < SLOTS; ++slot)
      bar.balls[size_t(slot)].ox = before.balls[size_t(slot)].ox + inwards(side) * float(rolled(frame - delayOf(side, slot)));
  });
}

}  // namespace gen3
