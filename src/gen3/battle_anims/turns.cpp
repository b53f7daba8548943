// Battlers that lean, bow, shrink and grow. A size of 0x100 is normal, 0x200 is half.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// The battler sinks as it leans, by the handheld's sine, which has 256 steps to a turn.
static void incline(const TaskFlow& f, int position, int angle) {
  f.shape(position, {.turn = u16(angle)});
  const double turn = (u16(angle) >> 8) * 2 * M_PI / 256;
  if (BattlerPresent* who = f.shown(position)) who->oy = float(std::abs(floored(std::sin(turn) * 16384) >> 6) >> 3);
}

// args: 0, 1 by how much it narrows and sinks, 2 frames, 3 battler
static void squash(TaskFlow& f) {
  const int position = f.battler(f.args[3]);
  if (!f.shown(position)) return;
  AnimShape now;
  for (const int way : {1, -1})
    for (int left = f.args[2]; left > 0; --left) {
      f.frame();
      now.xs = s16(now.xs + way * f.args[0]);
      now.ys = s16(now.ys + way * f.args[1]);
      f.shape(position, now);
    }
  f.shape(position, {});
}

// args: 0 frames, 1 by how much, 2 battler, 3 it begins turned (1), turns there and back (2), else stays turned
static void lean(TaskFlow& f, int position, int step, bool sinks) {
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  const int frames = f.args[0], mode = f.args[3];
  int16_t angle = mode == 1 ? s16(frames * step) : int16_t(0);
  auto turn = [&](int by) {
    for (int left = frames; left > 0; --left) {
      f.frame();
      angle = s16(angle + by);
      if (sinks)
        incline(f, position, angle);
      else
        f.shape(position, {.turn = u16(angle)});
    }
  };
  turn(step);
  if (mode == 2) turn(-step);
  if (mode != 1 && mode != 2) return;
  f.shape(position, {});
  if (sinks) who->oy = 0;
}
static void leanAside(TaskFlow& f) {
  const bool own = !f.isFoe(f.attackerOrTarget(f.args[2]));
  lean(f, f.battler(f.args[2]), own ? -f.args[1] : f.args[1], own);
}
static void leanBack(TaskFlow& f) {
  const int position = f.battler(f.args[2]);
  lean(f, position, f.isFoe(position) ? f.args[1] : -f.args[1], true);
}

static void walk(TaskFlow& f, int frames, int by) {
  BattlerPresent* who = f.shown(f.attacker());
  for (; f.frame() && frames > 0; --frames)
    if (who) who->ox += float(by);
}

// args: 0 it steps back and bows (0), steps forward (1), or rises again (2)
static void bow(TaskFlow& f) {
  const int position = f.attacker(), side = f.mirrorForFoe(1);
  if (!f.shown(position)) return;
  if (f.args[0] == 0) {
    walk(f, 6, -2 * side);
    for (int n = 1; n <= 4; ++n) {
      f.frame();
      incline(f, position, -side * 0x300 * n);
    }
    f.frame();
  } else if (f.args[0] == 1) {
    walk(f, 4, 3 * side);
    f.frame();
  } else if (f.args[0] == 2) {
    for (int left = 9; left > 0; --left) f.frame();
    for (const int angle : {0x800, 0x400, 0}) {
      f.frame();
      incline(f, position, -side * angle);
    }
    f.shape(position, {});
    f.frame();
  }
}

// The attacker draws its head in, trembles and butts. args: 0 it lifts its head again
static void skullBash(TaskFlow& f) {
  constexpr int LEAN = 0xC0;
  const int position = f.attacker(), side = f.mirrorForFoe(1);
  BattlerPresent* who = f.shown(position);
  if (!who || f.args[0] < 0 || f.args[0] > 1) return;
  if (f.args[0] == 1) {
    for (int n = 7; n >= 0; --n) {
      f.frame();
      incline(f, position, -side * LEAN * n);
    }
    f.frame();
    return f.shape(position, {});
  }
  for (int n = 1; n <= 8; ++n) {
    f.frame();
    who->ox = float(-3 * side * n);
  }
  f.frame();
  for (int n = 1; n <= 8; ++n) {
    f.frame();
    incline(f, position, -side * LEAN * n);
  }
  f.frame();
  const float base = who->ox;
  for (int left = 8; left > 0; --left) {
    f.frame();
    f.frame();
    who->ox = base + float(left % 2 ? 2 * side : -2 * side);
  }
  f.frame();
  who->ox = base;
  for (int left = 13; left > 0; --left) f.frame();
  walk(f, 3, 8 * side);
}

// The target shrinks aside until the script signals the end. args: 0 speed (1/256 px), 1 frames
static void shrink(TaskFlow& f) {
  const int position = f.target();
  BattlerPresent* who = f.shown(position);
  if (!who || !who->visible) return;
  int16_t x = 0;
  AnimShape now;
  for (int left = f.args[1]; left > 0; --left) {
    f.frame();
    x = s16(x + f.args[0]);
    who->ox = float(f.isFoe(position) ? -(x >> 8) : x >> 8);
    now.xs = now.ys = s16(now.xs + 16);
    f.shape(position, now);
    f.keepFeet(position, now);
  }
  do {
    f.frame();
  } while (!f.shouldEnd());
  f.shape(position, {});
  who->ox = who->oy = 0;
  f.frame();
  f.frame();
}

void addTurns(AnimNames& names) {
  add(names, {},
      {{"ScaleDezAndRestore", task<squash>},
       {"RotateDezSpriteToSide", task<leanAside>},
       {"RotateDezToSideAndRestore", task<leanBack>},
       {"BowDez", task<bow>},
       {"SkullBashPosition", task<skullBash>},
       {"ShrinkTargetCopy", task<shrink>}});
}

}  // namespace gen3
