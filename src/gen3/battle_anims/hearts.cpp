// Hearts and orbs; an angel, a devil, a dizzy duck.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- hearts

// args: 0, 1 offset
static void sentHeart(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  Line way(f.spot(), f.middle(f.target()), 95);
  for (int phase = 0; f.frame() && way.move(s); phase += 4) s.oy += float(Sin(phase, 14));
}

// It drifts and bobs, and flickers before it goes.
static void burst(AnimSprite& s, SpriteFlow& f, int speed, int high) {
  int16_t drift = 0;
  for (int angle = 0; angle <= 120;) {
    f.frame();
    drift = s16(drift + speed);
    f.offset(drift >> 8, Sin(angle, high));
    angle += 3;
    s.visible = angle <= 100 || angle % 2 == 0;
  }
}
// args: 0 drift (1/256 px), 1 how high it bobs
static void particle(AnimSprite& s, SpriteFlow& f) { burst(s, f, f.args[0], f.args[1]); }
// args: 0, 1 offset, 2, 3 as above
static void duck(AnimSprite& s, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  burst(s, f, f.args[2], f.args[3]);
}

// From the bottom of the screen. args: 0 column, 1 speed (1/256 px), 2 frames before it comes
static void risingHeart(AnimSprite& s, SpriteFlow& f) {
  f.place({f.args[0], 160});
  f.wait(f.args[2]);
  uint16_t up = 0;
  for (int angle = 0;; f.frame()) {
    up = u16(up + f.args[1]);
    f.offset(Sin(angle, 4), -(up >> 8));
    angle = u8(angle + 3);
    if (s.y + s.oy <= 64) return;
    s.visible = s.y + s.oy > 72 || angle % 2 == 0;
  }
}

// It flies out and floats down. args: 0 drift (1/256 px), 1 how high it bobs
static void pinkHeart(AnimSprite& s, SpriteFlow& f) {
  int16_t drift = 0;
  for (int angle = 0; angle <= 70; angle += 3) {
    f.frame();
    drift = s16(drift + f.args[0]);
    f.offset(drift >> 8, Sin(angle, f.args[1]));
  }
  f.settle();
  int angle = f.chance(180);
  for (int n = 1; f.frame() && n <= 30; ++n, angle += 3) {
    f.offset(Sin(angle, 5), n / 2);
    s.visible = n <= 20 || n % 2 == 0;
  }
}

// --- orbs

// An orb circles the attacker, wider and narrower, then waits there until the script ends it. args: 0 frames of each, 1 angle
static void hiddenPower(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  const int before = AnimPlaces::SUBPRIORITY[size_t(f.attacker())], frames = f.args[0];
  int angle = u8(f.args[1]), far = 0;
  for (int n = 1;; ++n, f.frame()) {
    f.turns.paused = n > 1;  // its size is that of the first frame
    s.subpriority = angle >= 64 && angle < 192 ? before + 1 : before - 1;
    f.offset(Sin(angle, 4 * far), Cos(angle, far));
    angle = u8(angle + 9);
    if (n <= frames)
      ++far;
    else if (n <= 2 * frames)
      --far;
    if (f.shouldEnd() && n != 2 * frames) return;
  }
}

// args: 0 angle
static Spot scatter(AnimSprite& s, SpriteFlow& f) {
  f.frame();
  s.ox += float(Sin(f.args[0], 10));
  s.oy += float(Cos(f.args[0], 7));
  return {int(s.x + s.ox), int(s.y + s.oy)};
}
static void scattered(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  for (Spot at = f.spot(); at.x >= -16 && at.x <= 256 && at.y >= -16 && at.y <= 160;) at = scatter(s, f);
}
// args: 1 frames
static void spitUp(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  for (int left = f.args[1]; left >= 0; --left) scatter(s, f);
}

// --- particles that play a list. args: 0, 1 offset

static void eyeSparkle(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  f.untilPlayed();
}

static void angel(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  for (int n = 1; n <= 100; ++n, f.frame()) {
    s.ox = float((Sin(n * 10, 80) >> 8) - std::max(n - 90, 0) / 2);
    if (n < 80) s.oy = float(n / 2 + (Cos(n * 10, 80) >> 8));
  }
}

static void devil(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  f.play(0);
  s.subpriority = AnimPlaces::SUBPRIORITY[size_t(f.target())] - 1;
  for (int n = 1, at = 0, way = 1; n <= 90; ++n, f.frame()) {
    at += way;
    f.offset(Cos(at * 4, 30 - at / 4), Sin(at * 4, 10 - at / 8));
    if (way > 0 ? at * 4 > 128 : at == 0) way = -way;
    s.visible = (n >= 10 && n <= 80) || at % 2 == 0;
  }
}

// args: 2 list
static void swipes(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  f.play(f.args[2]);
  do {
    f.frame();
  } while (!f.frames.ended);
}

// args: 0 battler, 1 to its left, 2 times
static void waves(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attackerOrTarget(f.args[0]));
  f.place({x + (f.args[1] ? -32 : 32), y});
  for (int left = f.args[2]; left > 0; --left) {
    f.play(f.args[1]);
    do {
      f.frame();
    } while (!f.frames.ended);
  }
}

static void guardRing(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attacker());
  f.place({x, y + 40});
  f.glide({.to = {x, y - 32}, .frames = 13});
}

void addHearts(AnimNames& names) {
  add(names, {{"RedHeartProjectile", sprite<sentHeart>},
              {"ParticleBurst", sprite<particle>},
              {"DizzyPunchDuck", sprite<duck>},
              {"RedHeartRising", sprite<risingHeart>},
              {"PinkHeart", sprite<pinkHeart>},
              {"OrbitFast", sprite<hiddenPower>},
              {"OrbitScatter", sprite<scattered>},
              {"SpitUpOrb", sprite<spitUp>},
              {"EyeSparkle", sprite<eyeSparkle>},
              {"Angel", sprite<angel>},
              {"Devil", sprite<devil>},
              {"FurySwipes", sprite<swipes>},
              {"MovementWaves", sprite<waves>},
              {"GuardRing", sprite<guardRing>}});
}

}  // namespace gen3
