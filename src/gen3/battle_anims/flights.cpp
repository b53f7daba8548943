// Wind, feathers and birds; battlers that fly up or dive.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

static void showAttacker(const SpriteFlow& f, bool visible) {
  if (BattlerPresent* who = f.shown(f.attacker())) who->visible = visible;
}

// --- wind

// args: 0, 1 offset
static void gustAround(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.target());
  s.y += 20;
  for (int n = 0; n < 70; ++n, f.frame()) f.offset(Sin(191 + n * 5, 32), Cos(191 + n * 5, 8));
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void gustOver(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  f.untilTurned();
  for (Line way(f.spot(), {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, f.args[4]); way.move(s);) f.frame();
  f.frame();
}

// args: as above, 5 the frame where its list begins, 6 aims between both foes
static void crescent(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  const auto [toX, toY] = f.args[6] ? f.pairMiddle(f.target()) : f.middle(f.target());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.mirrorForFoe(f.args[1])});
  f.playFrom(f.args[5]);
  f.glide({.to = {toX + f.mirrorForFoe(f.args[2]), toY + f.mirrorForFoe(f.args[3])}, .frames = f.args[4]});
}

// Lines run over a battler. args: 0, 1 offset, 2 battler, 3 frames, 4 how much later than the first
static void whirlwind(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[2]);
  f.startAtFeet(position);
  s.x -= f.isFoe(position) ? 32 : 24;
  s.ox = float(12 * f.args[4]);
  f.playFrom(f.args[4]);
  for (int left = f.args[3], n = f.args[4]; f.frame() && left > 0; --left) {
    s.ox += 12;
    if (++n < 6) continue;
    n = 0;
    s.ox = 0;
    f.play(0);
  }
}

// args: 0 frames between changes, 1 frames
static void gustColors(TaskFlow& f) {
  const int period = std::max<int>(f.args[0], 0) + 1;
  AnimTag* gust = f.vm->pack ? f.vm->pack->tag("GUST") : nullptr;
  for (int n = 1; n <= f.args[1]; ++n) {
    f.frame();
    AnimColors* colors = gust && n % period == 0 ? gust->colors.writable() : nullptr;
    if (colors) std::rotate(colors->begin() + 1, colors->begin() + 8, colors->begin() + 9);
  }
}

// --- into the air. args: 0, 1 offset, 2 frames before the attacker rises, 3 acceleration (1/256 px)

// Returns the speed at which it left the picture.
static int takeOff(AnimSprite& s, SpriteFlow& f, float top) {
  f.startAt(f.attacker());
  showAttacker(f, false);
  int speed = 0;
  for (int wait = f.args[2]; s.y + s.oy > top;) {
    f.frame();
    if (wait > 0) {
      --wait;
    } else {
      speed = s16(speed + f.args[3]);
      s.oy -= float(speed >> 8);
    }
  }
  return speed;
}
static void flyUp(AnimSprite& s, SpriteFlow& f) { takeOff(s, f, -33); }

// The attacker dives down to its place, after a while out of sight.
static void dive(AnimSprite& s, SpriteFlow& f) {
  const int speed = takeOff(s, f, -32);
  for (int left = 22; left > 0; --left) {
    f.frame();
    s.visible = false;
  }
  do {
    f.frame();
    s.oy += float(speed >> 8);
    s.visible = s.y + s.oy > -32;
  } while (s.oy <= 0);
}

// The attacker flies from the edge of the field through the target and on. args: 0 frames to the target
static void flyDown(AnimSprite& s, SpriteFlow& f) {
  const bool foe = f.isFoe(f.attacker());
  f.place({foe ? 272 : -32, -32});
  if (foe) f.turn(1);
  Line way(f.spot(), f.middle(f.target()), f.args[0]);
  do {
    f.frame();
    const float before = std::abs(s.ox);
    way.goOn(s);
    if (std::abs(s.ox) < before) s.x += foe ? -256 : 256;  // the offset has wrapped around once
  } while (s.x + s.ox >= -32 && s.x + s.ox <= 272 && s.y + s.oy <= 160);
  showAttacker(f, true);
}

// args: 0, 1 offset
static void crouch(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  showAttacker(f, false);
  do {
    f.frame();
  } while (!f.turns.ended);
}

static void land(AnimSprite& s, SpriteFlow& f) {
  s.y = float(f.feet(f.target()).y);
  s.oy = -s.y - 32;
  do {
    f.frame();
    s.oy += 10;
  } while (s.oy < 0);
  do {
    f.frame();
    s.oy -= 10;
  } while (s.y + s.oy >= -32);
  showAttacker(f, true);
}

// --- into the water. args: 0 battler

static void splash(AnimSprite& s, SpriteFlow& f) {
  f.place(f.feet(f.attackerOrTarget(f.args[0])));
  int flat = 512;
  f.shape({.ys = s16(flat)});
  for (int n = 1; f.frame() && n < 24; ++n) {
    flat += n <= 12 ? -40 : 40;
    f.shape({.ys = s16(flat)});
    const int down = (64 - std::min(15616 / flat + 1, 128)) / 2;
    s.oy = float(down);
  }
}

// args: 0 to the left, 1 battler
static void droplet(AnimSprite& s, SpriteFlow& f) {
  auto about = [&](int speed, int spread) {
    const int by = f.chance(spread);
    return by % 2 ? speed + by : speed - by;
  };
  const int aside = about(736, 512);
  int up = about(896, 128);
  const auto [x, y] = f.feet(f.attackerOrTarget(f.args[1]));
  f.place({x, y + 32});
  f.hFlip = f.args[0];
  for (int n = 1; f.frame() && n < 31; ++n, up -= 32) {
    s.ox += float(f.args[0] ? -(aside >> 8) : aside >> 8);
    s.oy -= float(up >> 8);
  }
}

// --- birds

static void bird(AnimSprite& s, SpriteFlow& f) {
  const Spot to = f.spot(), from = f.middle(f.attacker());
  f.place(from);
  f.pointAt(to.x - from.x, to.y - from.y);
  int16_t x = s16(from.x * 16), y = s16(from.y * 16);
  do {
    f.frame();
    x = s16(x + cdiv((to.x - from.x) * 16, 12));
    y = s16(y + cdiv((to.y - from.y) * 16, 12));
    f.place({x >> 4, y >> 4});
  } while (s.x >= -45 && s.x <= 285 && s.y >= -45 && s.y <= 157);
}

// Eight impacts around the target.
static void peck(TaskFlow& f) {
  const Spot middle = f.middle(f.target());
  for (int angle = 0; angle < 256; angle += 8) {
    if (angle) f.frame();
    if (angle % 32) continue;
    f.make({.look = "gFlashingHitSplatSpriteTemplate",
            .at = f.offsetTowardsTarget(middle, Sin(angle, -13), Cos(angle, -13)),
            .subpriority = 3,
            .counted = true,
            .atOnce = true},
           [](AnimSprite& s, SpriteFlow& f) {
             f.turn(3);
             for (int left = 14; left > 0; --left) {
               f.frame();
               s.visible = !s.visible;
             }
           });
  }
}

// A feather sways down past a battler: it leans, is mirrored where it turns back, and circles around the picture. args: 0, 1 offset, 2
// phase and lean, 3 speed of the phase (the highest bit turns it round), 4 fall (1/256 px), 5 how far it sways, two values in turn, 6 where
// it ends below the battler's centre, 7 with 0x100 past the attacker
static void feather(AnimSprite& s, SpriteFlow& f) {
  enum : uint8_t { FLIP = 1, REST = 2, WIDTH = 4 };  // what happens where one quarter of the phase follows another:
  static constexpr uint8_t TURNS[4][4] = {{0, FLIP | REST, 0, WIDTH | REST},  // row: the new quarter, column: the one before
                                          {FLIP | REST, 0, REST, 0},
                                          {0, REST, 0, FLIP | REST},
                                          {WIDTH | REST, 0, FLIP, 0}};
  const int position = f.args[7] & 0x100 ? f.attacker() : f.target();
  const auto [x, y] = f.feet(position);
  const int bottom = (y + f.args[6]) & 0x7FFF, lean = f.args[2] >> 8, wide[] = {f.args[5] & 255, f.args[5] >> 8 & 255};
  const int step = f.args[3] < 0 ? -(f.args[3] & 0x7FFF) : f.args[3];
  f.place({x + (f.isFoe(position) ? f.args[0] : -f.args[0]), y + f.args[1]});
  uint8_t phase = uint8_t(f.args[2]);
  uint16_t down = u16(f.spot().y * 256);
  bool behind = phase >= 64 && phase < 192, other = false, flips = false, rests = false;
  int which = 0, before = phase / 64;
  auto flip = [&] { f.play(other = !other); };
  auto show = [&] {
    s.ox = float(wide[which] * sine(phase) >> 8);
    f.shape({.turn = u16(-((-int(s.ox) >> 1) + lean) * 256)});
  };
  s.priority = f.layer(position) + behind;
  if (behind != (f.args[3] < 0)) flip();
  show();
  do {
    f.frame();
    if (std::exchange(rests, false)) continue;
    const int now = phase / 64, turn = TURNS[now][std::exchange(before, now)];
    if (!turn && std::exchange(flips, false)) {
      flip();
      behind = !behind;
      s.priority += behind ? 1 : -1;
    }
    flips |= (turn & FLIP) != 0;
    rests = turn & REST;
    if (turn & WIDTH) which = 1 - which;
    show();
    down = u16(down + u16(f.args[4]));
    s.y = float(down >> 8);
    phase = u8(phase + step);
  } while (s.y < float(bottom));
  f.frame();
}

void addFlights(AnimNames& names) {
  add(names,
      {{"EllipticalGust", sprite<gustAround>},
       {"GustToTarget", sprite<gustOver>},
       {"AirWaveCrescent", sprite<crescent>},
       {"WhirlwindLine", sprite<whirlwind>},
       {"FlyBallUp", sprite<flyUp>},
       {"FlyBallAttack", sprite<flyDown>},
       {"BounceBallShrink", sprite<crouch>},
       {"BounceBallLand", sprite<land>},
       {"DiveBall", sprite<dive>},
       {"DiveWaterSplash", sprite<splash>},
       {"SprayWaterDroplet", sprite<droplet>},
       {"SkyAttackBird", sprite<bird>},
       {"FallingFeather", sprite<feather>}},
      {{"AnimateGustTornadoPalette", task<gustColors>}, {"DrillPeckHitSplats", task<peck>}});
}

}  // namespace gen3
