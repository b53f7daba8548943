// Battlers that help, snatch, dance or put up a substitute; and what scripts ask about return's power and the weather.
#include "gen3/battle/rules.hpp"
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- squeezed battlers. args: 0 battler

// args: 1 times; only the target is ever squeezed
static void smellingSalts(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.target());
  if (!who || f.args[0] != 1) return;
  for (int left = f.args[1]; left > 0; --left) {
    f.deformAs(f.target(), "sSmellingSaltsSquishAffineAnimCmds", [&](int frame) {
      if (frame % 2) who->ox = frame % 4 == 1 ? 2 : -2;
    });
    who->ox = 0;
  }
}

static void slackOff(TaskFlow& f) {
  const int position = f.battler(f.args[0]);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  f.deformAs(position, "sSlackOffSquishAffineAnimCmds", [&](int frame) {
    const int shaking = frame - 18;
    who->ox = shaking < 0 || shaking > 20 ? 0 : shaking / 3 % 2 ? -1 : 1;
  });
  who->ox = 0;
}

// --- battlers that leave their place

// The attacker nods twice, then once more and further.
static void helpingHand(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  static constexpr struct {
    int frames, by;
  } NOD[] = {{13, 0}, {6, 3}, {6, -3}, {2, 0}, {6, 3}, {6, -3}, {2, 0}, {3, -1}, {6, 0}, {5, 4}, {5, -4}};
  for (const auto& [frames, by] : NOD)
    for (int i = 0; i < frames; ++i) {
      f.frame();
      if (who) who->ox += float(f.mirrorForFoe(by));
    }
  f.frame();
  if (who) who->ox = 0;
}

// The attacker is squeezed out of sight, and its substitute drops into its place.
static void substitute(TaskFlow& f) {
  const int position = f.attacker();
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  AnimShape now;
  for (int n = 0; n < 9; ++n) {
    f.frame();
    now.xs += 0x60;
    now.ys -= 0xD;
    f.shape(position, now);
  }
  f.shape(position, {});
  who->visible = false;
  f.frame();
  const float y = float(f.feet(position).y + (f.isFoe(position) ? 16 : 17));
  who->substitute = true;
  who->substituteY = y;
  f.frame();
  who->visible = true;
  who->ox = 200;
  who->oy = -200;
  int speed = 0;
  auto fall = [&] {
    while (who->oy < 0) {
      f.frame();
      speed += 112;
      who->oy = std::min(who->oy + float(speed >> 8), 0.f);
      if (y + who->oy >= -32) who->ox = 0;
    }
    f.sound("SE_M_BUBBLE2");
  };
  fall();
  for (speed -= 0x800; speed != 0;) {
    f.frame();
    speed = std::max(speed - 112, 0);
    who->oy -= float(speed >> 8);
  }
  fall();
}

// Two copies of the target sway, of which only one is visible at a time.
static void odorSleuth(TaskFlow& f) {
  const BattlerPresent* who = f.shown(f.target());
  if (who && who->hidden()) return f.wait(71);  // as long as with one whom everybody sees
  for (const int side : {-1, 1}) {
    AnimSprite* s = f.copy(f.target(), [side](AnimSprite& s, SpriteFlow& f) {
      int angle = side < 0 ? 128 : 0;
      for (int n = 1, far = 24;; ++n, f.frame()) {
        if (n % 2 == 0) s.visible = !s.visible;
        angle += side * 16;
        s.ox = float(Cos(angle, far));
        if (n > 60 && (far -= 2) < 0) return;
      }
    });
    if (!s) break;
    s->blended = false;
    s->visible = side > 0;
    s->ox = float(24 * side);
  }
  f.frame();
  f.waitForChildren();
}

// The attacker runs out of the picture, passes the target and comes back from the other side.
static void snatch(TaskFlow& f) {
  constexpr int SPEED = 8;
  const int position = f.attacker(), side = f.mirrorForFoe(1);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  const float home = float(f.feet(position).x), edge = side > 0 ? 272 : -32, otherEdge = 240 - edge;
  for (; (home + who->ox - edge) * float(side) <= 0; f.frame()) who->ox += float(side * SPEED);
  AnimSprite* passing = f.copy(
      f.target(),
      [side, middle = float(f.feet(f.target()).x), otherEdge](AnimSprite& s, SpriteFlow& f) {
        for (bool told = false; (s.x - otherEdge) * float(side) >= 0; f.frame()) {
          s.x -= float(side * SPEED);
          if (!told && (s.x - middle) * float(side) < 0) {
            told = true;
            f.vm->args[AnimVm::RESULT] = -1;
          }
        }
      },
      position);
  if (passing) {
    passing->x = edge;
    passing->ox = 0;
    passing->blended = false;
    if (side < 0) passing->z += 10;  // in front of the battlers on the player's side
  }
  f.frame();
  f.waitForChildren();
  who->ox = otherEdge - home;
  do {
    f.frame();
    who->ox += float(side * SPEED);
  } while (who->ox * float(side) < 0);
  who->ox = 0;
}

// To its partner and back.
static void snatchPartner(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  const int way = f.feet(f.target()).x - f.feet(f.attacker()).x, speed = way < 0 ? -6 : 6, steps = std::max((std::abs(way) + 5) / 6, 1);
  for (const int by : {speed, -speed}) {
    for (int left = steps; left > 0; --left) {
      f.frame();
      who->ox += float(by);
    }
    f.frame();
  }
  who->ox = 0;
}

static void teeter(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  for (int n = 1; n <= 160; ++n) {
    f.frame();
    const int sway = n < 128 ? (sine(n * 2) >> 3) * f.mirrorForFoe(1) : 0;
    if (who) who->ox = float(sway + (sine(n * 8) >> 5));
  }
  f.frame();
}

// --- questions

static void returnPower(TaskFlow& f) {
  const int friendship = u8(f.vm->now.ctx.friendship);
  f.answer((friendship > 60) + (friendship > 91) + (friendship > 200));
}
static void weather(TaskFlow& f) { f.answer(int(weatherKind(f.vm->now.ctx.weather))); }

void addTricks(AnimNames& names) {
  add(names, {},
      {{"SmellingSaltsSquish", task<smellingSalts>},
       {"SlackOffSquish", task<slackOff>},
       {"HelpingHandAttackerMovement", task<helpingHand>},
       {"DezToSubstitute", task<substitute>},
       {"OdorSleuthMovement", task<odorSleuth>},
       {"SnatchOpposingDezMove", task<snatch>},
       {"SnatchPartnerMove", task<snatchPartner>},
       {"TeeterDanceMovement", task<teeter>},
       {"GetReturnPowerLevel", task<returnPower>},
       {"GetWeather", task<weather>}});
}

}  // namespace gen3
