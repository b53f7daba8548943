// `Timing`: how long the handheld pauses where nothing visible happens, in logic steps, and how its HP bars move.
#pragma once

#include "creatures/timing.hpp"

namespace gen1 {

struct Timing : creatures::Timing {
  static constexpr int DELAY3 = 3;
  static constexpr int FADE_OUT_TO_BLACK = 32;
  static constexpr int TEXT_PRE_ADVANCE = DELAY3;

  static constexpr int BATTLE_SLIDE_IN_FRAMES = 72, BATTLE_SLIDE_PX_PER_FRAME = 2, TRAINER_INTRO_SFX_GAP = 20, BATTLE_START_SENDOUT = 40;
  static constexpr int MOVE_ANIM_PRE = DELAY3, SEND_OUT_PIC_LOAD = 27, MOVE_ANIM_OFF = 30, MOVE_STATUS_OR_MISS = 30, SUBSTITUTE_ENTRY = 50;
  static constexpr int SHAKES[] = {0, 48, 72, 48, 78, 18, 24};  // by `HitEffect::animType`; 4 is the blink
  static constexpr int FAINT_SLIDE = 14, FAINT_SLIDE_STEP = 4;
  static constexpr int RESIDUAL_TICK = 20, CRIT_OHKO_TEXT = 20, SWITCH_PLAYER_DEZ = 50, NO_MOVES_LEFT = 60, TRAINER_VICTORY = 40;

  static constexpr int HP_BAR_PIXEL_STEP = 2, HP_BAR_HP_STEP = 1;
  static constexpr int HP_BAR_STEP_CYCLES = 6144, FRAME_BUDGET = 17556 - 2196;  // processor cycles

  // The whole frames by which the enemy's bar lags; an exact multiple is rounded down every second time.
  struct Lag {
    int frames = 0;
    bool tie = false;
  };
  static constexpr Lag hpBarCpuLag(int cycles, bool roundUp) {
    if (cycles <= 0) return {};
    int whole = cycles / FRAME_BUDGET;
    bool tie = cycles % FRAME_BUDGET == 0;
    return {tie && !roundUp ? whole - 1 : whole, tie};
  }
  static constexpr int hpDrainClosingFrames(bool isPlayer, int cycles, bool roundUp) {
    return HP_BAR_PIXEL_STEP + DELAY3 + (isPlayer ? HP_BAR_HP_STEP : hpBarCpuLag(cycles, roundUp).frames);
  }
  static constexpr int hpDrainFrames(int from, int to, int most, bool isPlayer) {
    int frames = 0, cycles = 0;
    bool roundUp = true;
    for (int hp = from; hp != to;) {
      int next = hp + (to > hp ? 1 : -1), pixels = hpBarLength(hp, most) - hpBarLength(next, most);
      pixels = pixels < 0 ? -pixels : pixels;
      hp = next;
      if (isPlayer) {
        frames += HP_BAR_HP_STEP + pixels * HP_BAR_PIXEL_STEP;
        continue;
      }
      cycles += HP_BAR_STEP_CYCLES;
      if (pixels == 0) continue;
      Lag lag = hpBarCpuLag(cycles, roundUp);
      if (lag.tie) roundUp = !roundUp;
      frames += pixels * HP_BAR_PIXEL_STEP + lag.frames;
      cycles = 0;
    }
    if (!isPlayer && to != 0) cycles += HP_BAR_STEP_CYCLES;
    return frames + hpDrainClosingFrames(isPlayer, cycles, roundUp);
  }
};

}  // namespace gen1
