// Battlers that lean, splash, stretch, dash and flicker; and one that is drawn by a pencil.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// --- by a list of sizes

static void swell(TaskFlow& f) { f.deform(f.attacker(), "-4,-5*12 0*24 4,5*12"); }
static void wobble(TaskFlow& f) { f.deform(f.attacker(), "-10,9*7 20,-20*7 -20,20*7 10,-9*7 *2"); }

// This list of sizes, unlike the others here, does not lead back to its start, so the battler is
// hidden at the end.
static void vanish(TaskFlow& f) {
  f.deform(f.attacker(), "96,-13*8");
  if (BattlerPresent* who = f.shown(f.attacker())) who->visible = false;
}

// The callback turns ox from 4 to -4 and back, which makes the battler tremble as it stretches.
// The two halves of the list cancel out, so only ox has to be put back.
static void stretchUp(TaskFlow& f, int position) {
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  who->ox = 4;
  f.deform(position, "10,-13*10 -10,13*10", [&](int) { who->ox = -who->ox; });
  who->ox = 0;
}
static void stretchTarget(TaskFlow& f) { stretchUp(f, f.target()); }
static void stretchAttacker(TaskFlow& f) { stretchUp(f, f.attacker()); }

// --- step by step

// The attacker leans into its shell and comes out again.
static void withdraw(TaskFlow& f) {
  // At most 22 * 176 = 3872 of the 65536 parts of a full turn, about 21 degrees. The sine of that,
  // as 92 of 256, divided by 8 lowers the attacker by 11 px.
  constexpr int STEP = 0xB0, MOST = 22;
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  auto lean = [&](int steps) {
    f.frame();
    f.shape(f.attacker(), {.turn = u16(f.mirrorForFoe(-steps * STEP))});
    who->oy = float(int(256 * std::sin(steps * STEP * 2 * M_PI / 65536)) >> 3);
  };
  for (int n = 0; n < MOST; ++n) lean(n);
  // Only the turn is set here: oy keeps its 11 px from lean(21), the same as it would be for 22
  // steps.
  for (int left = 30; left > 0; --left) {
    f.frame();
    f.shape(f.attacker(), {.turn = u16(f.mirrorForFoe(-MOST * STEP))});
  }
  // It stops at 2, since the empty shape below does the last step and clears turn and height
  // exactly.
  for (int n = MOST; n > 1; --n) lean(n);
  f.frame();
  f.shape(f.attacker(), {});
  who->oy = 0;
}

static void greyShadow(TaskFlow& f) {
  constexpr int FRAMES = 81;
  AnimSprite* s = f.copy(f.target(), [](AnimSprite&, SpriteFlow& f) {
    f.shape({.xs = 0xD0, .ys = 0xD0});
    for (int left = FRAMES; left > 1; --left) f.frame();
  });
  if (s) s->gray = true;
  // The task waits one frame more than its copy, and just as long if no copy could be made.
  for (int left = FRAMES; left > 0; --left) f.frame();
}

// The attacker shrinks three times, and leaves copies behind.
static void minimize(TaskFlow& f) {
  const int position = f.attacker();
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  AnimShape now;
  // Greater numbers make the picture smaller. The size adds up in `now`, and the feet are put
  // right after each change, or the battler would shrink towards its middle.
  auto shrink = [&](int by) {
    now.xs = now.ys = s16(now.xs + by);
    f.shape(position, now);
    f.keepFeet(position, now);
  };
  auto leaveCopy = [&](int before) {
    AnimSprite* s = f.copy(position, [](AnimSprite&, SpriteFlow& f) {
      for (int left = 16; left > 1; --left) f.frame();
    });
    if (s) {
      s->followsPriority = true;
      s->subpriority = AnimPlaces::SUBPRIORITY[size_t(position)] - before;
    }
  };
  for (int round = 1; round <= 3; ++round) {
    for (int n = 0; n < 32; ++n) {
      f.frame();
      // Copies are made at n = 0, 3 and 6, before that frame's shrinking, when 0, 120 and 240 have
      // been added to the size. Each later copy gets a subpriority one lower.
      if (n % 3 == 0 && n <= 6) leaveCopy(n / 3);
      shrink(0x28);
    }
    f.frame();
    f.waitForChildren();
    // The third round leaves before the size is reset, so the attacker stays small through the
    // wait below.
    if (round == 3) break;
    now = {};
    shrink(0);
    f.frame();
  }
  for (int left = 33; left > 0; --left) f.frame();
  // 16 * 0x50 is 1280, just what the 32 steps of 0x28 added, so it grows back to its first size.
  for (int left = 16; left > 0; --left) {
    f.frame();
    shrink(-0x50);
  }
  f.frame();
  f.shape(position, {});
  who->oy = 0;
}

// args: 0 battler, 1 times
static void splash(TaskFlow& f) {
  const int position = f.battler(f.args[0]);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  for (int left = f.args[1]; left > 0; --left) {
    AnimShape now;
    int deep = 0;
    // The three calls cancel out: -48 + 80 - 32 in width and 32 - 80 + 48 in height. `deep`
    // belongs to the whole splash and reaches 8 * 3 = 24 in the first call.
    auto squash = [&](int wide, int high, int sinks) {
      for (int n = 0; n < 8; ++n) {
        f.frame();
        now.xs = s16(now.xs + wide);
        now.ys = s16(now.ys + high);
        f.shape(position, now);
        f.keepFeet(position, now);
        who->oy += float(deep += sinks);
      }
    };
    squash(-6, 4, 3);
    squash(10, -10, 0);
    // Takes the 24 px back by 2 a frame. `deep` has to be 0 before the last squash, which adds it
    // to oy again.
    for (; f.frame() && deep > 0; deep -= 2) who->oy -= 2;
    squash(-4, 6, 0);
    f.frame();
    f.shape(position, {});
    who->oy = 0;
  }
}

// To and fro, and up and down.
static void thrash(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  int n = 0;
  // A sweep goes 28 px out, 56 px back and 28 px out, so it ends where it began. `n` runs on
  // through all 84 frames: the 28 steps up and down alternate and cancel out too, and nothing has
  // to be reset.
  for (int sweep = 0; sweep < 3; ++sweep)
    for (const auto& [frames, way] : {std::pair(7, 4), {14, -4}, {7, 4}})
      for (int left = frames; left > 0; --left) {
        f.frame();
        who->ox += float(f.mirrorForFoe(way));
        if (++n % 3 == 0) who->oy += n % 2 ? 2 : -2;
      }
}

// The target is knocked back three times, then slides to its place.
static void knockBack(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.target());
  if (!who) return;
  const float side = f.isFoe(f.target()) ? -1 : 1;
  // Each knock leaves the target 8 px further, as the shaking by 6 px cancels out. The 24 px of
  // three knocks are what the slide below takes back, one a frame.
  for (int knock = 0; knock < 3; ++knock) {
    f.frame();
    who->ox += 8 * side;
    for (int n = 1; n <= 4; ++n) {
      f.frame();
      f.frame();
      who->ox += n % 2 ? 6 : -6;
    }
    for (int left = 3; left > 0; --left) f.frame();
  }
  for (int left = 24; left > 0; --left) {
    f.frame();
    who->ox -= side;
  }
}

static void reappear(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  for (int n = 1; n <= 14; ++n) {
    f.frame();
    f.frame();
    who->visible = n % 2;
  }
  // The last round, n = 14, has hidden it.
  who->visible = true;
}

// --- over the field

// Two black curtains close, then the background is white.
static void fakeOut(TaskFlow& f) {
  int edge = 0;
  // The painter reads `edge` by reference, so the loop below moves the curtains just by changing
  // it. At 120 px each they meet in the middle of the 240 px screen; at 0 they are gone.
  f.show(1, [&](AnimPainter& painter) {
    painter.graphics.setColor({0, 0, 0, 1});
    for (const int x : {0, 240 - edge}) painter.graphics.rectangle(true, {float(x), 0, float(edge), 160});
    painter.graphics.setColor({});
  });
  for (int n = 1; n <= 10; ++n) {
    f.frame();
    edge = std::min(n * 13, 120);
  }
  for (int left = 5; left > 0; --left) f.frame();
  edge = 0;
  f.vm->tints.blend(AnimTints::bit(AnimTints::BACKDROP), 16, Palette::WHITE);
  f.frame();
}

// The target is drawn row by row, from below; a pencil goes with it.
static void draw(TaskFlow& f) {
  static constexpr int ORDER[] = {0, 3, 1, 2};  // the order in which every four rows appear
  const int position = f.target(), bottom = f.floatingFeetY(position) + 32;
  ShiftedRows rows(f, position);
  // A shift by the width of the screen puts each row out of sight until its turn comes.
  for (int line = bottom - 64; line <= bottom; ++line) rows.set(line, -240);
  for (int left = 21; left > 0; --left) f.frame();
  for (int n = 0; n < f.figure(position).h; ++n) {
    for (int left = n ? 4 : 1; left > 0; --left) f.frame();
    // Rows come in groups of four, upwards from `bottom`. With bottom = 100 they are 100, 97, 99,
    // 98, then 96, 93 and so on.
    rows.set(bottom - n / 4 * 4 - ORDER[n % 4], 0);
  }
}

void addStretches(AnimNames& names) {
  add(names, {},
      {{"GrowAndShrink", task<swell>},
       {"ThrashMoveDezHorizontal", task<wobble>},
       {"AttackerStretchAndDisappear", task<vanish>},
       {"StretchTargetUp", task<stretchTarget>},
       {"StretchAttackerUp", task<stretchAttacker>},
       {"Withdraw", task<withdraw>},
       {"GrowAndGrayscale", task<greyShadow>},
       {"Minimize", task<minimize>},
       {"Splash", task<splash>},
       {"ThrashMoveDezVertical", task<thrash>},
       {"ExtremeSpeedImpact", task<knockBack>},
       {"ExtremeSpeedDezReappear", task<reappear>},
       {"FakeOut", task<fakeOut>},
       {"SketchDrawDez", task<draw>}});
}

}  // namespace gen3
