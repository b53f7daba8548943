// Battlers that leave their place and come back to it.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// There and back, in whole pixels.
static void dash(BattlerPresent* who, int frames, int x, int y) {
  if (!who) return;
  for (const int way : {1, -1}) {
    for (int left = frames; AnimFlow::frame() && left > 0; --left) {
      who->ox += float(way * x);
      who->oy += float(way * y);
    }
    AnimFlow::frame();
  }
}

// args: 0 frames, 1 speed, 2 battler
static void lunge(TaskFlow& f) { dash(f.shown(f.attacker()), f.args[0], f.mirrorForFoe(f.args[1]), 0); }
static void dip(TaskFlow& f) { dash(f.shown(f.battler(f.args[2])), f.args[0], 0, f.args[1]); }

// --- slides; a distance of 128 px and more wraps to the other direction

struct Slide {
  Slide(float wayX, float wayY, int frames)
      : left(frames ? frames : 1), speedX(s16(cdiv(s16(int(wayX) * 256), left))), speedY(s16(cdiv(s16(int(wayY) * 256), left))) {}
  void step() {
    --left;
    x = s16(x + speedX);
    y = s16(y + speedY);
  }
  int left;
  int16_t speedX, speedY, x = 0, y = 0;  // 1/256 px
};

// args: 0 battler, 1 both axes, only sideways (1) or only up and down (2), 2 frames
static void slideBack(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attackerOrTarget(f.args[0]));
  if (!who) return;
  const int axes = f.args[1];
  const float fromX = who->ox, fromY = who->oy;
  Slide way(axes == 2 ? 0 : -fromX, axes == 1 ? 0 : -fromY, f.args[2]);
  while (f.frame() && way.left > 0) {
    way.step();
    who->ox = float(way.x >> 8) + fromX;
    who->oy = float(way.y >> 8) + fromY;
  }
  if (axes == 0 || axes == 1) who->ox = 0;
  if (axes == 0 || axes == 2) who->oy = 0;
}

// args: 0 battler, 1, 2 how far, 3 mirrored up and down too, 4 frames, 5 it returns
static void slide(TaskFlow& f, bool fromHere) {
  const int position = f.attackerOrTarget(f.args[0]);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  const int side = f.isFoe(position) ? -1 : 1;
  Slide way(float(side * f.args[1]), float(f.args[3] == 1 ? side * f.args[2] : f.args[2]), f.args[4]);
  if (fromHere) {
    way.x = s16(int(who->ox) * 256);
    way.y = s16(int(who->oy) * 256);
  }
  while (f.frame() && way.left > 0) {
    way.step();
    who->ox = float(way.x >> 8);
    who->oy = float(way.y >> 8);
  }
  f.frame();
  if (fromHere && f.args[5]) who->ox = who->oy = 0;
}
static void slideAway(TaskFlow& f) { slide(f, false); }
static void slideAndBack(TaskFlow& f) { slide(f, true); }

// args: 0 battler, 1 speed
static void slideOff(TaskFlow& f) {
  const int position = f.args[0] == 0 || f.args[0] == 1 ? f.attackerOrTarget(f.args[0]) : NOBODY;
  BattlerPresent* who = f.shown(position);
  if (!who || !f.args[1]) return;
  const int speed = f.isFoe(f.target()) ? f.args[1] : -f.args[1];
  float x = 0;
  do {
    f.frame();
    who->ox += float(speed);
    x = who->ox + float(f.feet(position).x);
  } while (x >= -32 && x <= 272);
}

// The battler hops back, waits and shoots forward. args: 0 battler, 1 how far back, 2 how high, 3 frames, 4 frames that it waits, 5, 6 how
// far forward and in how many frames
static void windUp(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.battler(f.args[0]));
  if (!who) return;
  Slide back(float(f.mirrorForFoe(f.args[1])), 0, f.args[3]), forward(float(f.mirrorForFoe(f.args[5])), 0, f.args[6]);
  const int step = s16(cdiv(0x8000, f.args[3]));
  for (int16_t angle = 0; back.left > 0; angle = s16(angle + step)) {
    f.frame();
    back.step();
    who->ox = float(back.x >> 8);
    who->oy = float(Sin(u8(angle >> 8), f.args[2]));
  }
  for (int left = f.args[4]; left > 0; --left) f.frame();
  while (forward.left > 0) {
    f.frame();
    forward.step();
    who->ox = float((forward.x >> 8) + (back.x >> 8));
  }
}

// --- circles and swings

// args: 0 battler, 1, 2 width and height, 3 turns, 4 speed (a power of 2)
static void ellipse(TaskFlow& f, int wide) {
  BattlerPresent* who = f.shown(f.battler(f.args[0]));
  if (!who) return;
  const int step = 1 << std::clamp<int>(f.args[4], 0, 5), high = f.args[2];
  for (int angle = 0, end = 256 * f.args[3]; angle < end; angle += step) {
    if (angle) f.frame();
    who->ox = float(Sin(angle, wide));
    who->oy = float(high - Cos(angle, high));
  }
  who->ox = who->oy = 0;
}
static void circle(TaskFlow& f) { ellipse(f, f.args[1]); }
static void circleMirrored(TaskFlow& f) { ellipse(f, f.mirrorForFoe(f.args[1])); }

// args: 0 up and down, 1 how far, 2 speed, 3 half swings, 4 battler
static void sway(TaskFlow& f) {
  const int position = f.battler(f.args[4]);
  BattlerPresent* who = f.shown(position);
  if (!who || !f.args[2]) return;
  uint16_t angle = 0;
  bool second = false;
  for (int left = f.args[3]; left > 0;) {
    f.frame();
    angle = u16(angle + f.args[2]);
    const int now = angle >> 8, far = Sin(now, f.mirrorForFoe(f.args[1]));
    if (f.args[0])
      who->oy = float(f.isFoe(position) ? -std::abs(far) : std::abs(far));
    else
      who->ox = float(far);
    if (second ? now < 127 : now > 127) {
      second = !second;
      --left;
    }
  }
  who->ox = who->oy = 0;
}

void addLunges(AnimNames& names) {
  add(names, {},
      {{"HorizontalLunge", task<lunge>},
       {"DoHorizontalLunge", task<lunge>},
       {"VerticalDip", task<dip>},
       {"DoVerticalDip", task<dip>},
       {"SlideDezToOriginalPos", task<slideBack>},
       {"SlideDezToOffset", task<slideAway>},
       {"SlideDezToOffsetAndBack", task<slideAndBack>},
       {"SlideOffScreen", task<slideOff>},
       {"WindUpLunge", task<windUp>},
       {"TranslateDezElliptical", task<circle>},
       {"TranslateDezEllipticalRespectSide", task<circleMirrored>},
       {"SwayDez", task<sway>}});
}

}  // namespace gen3
