#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- smoke and clouds

// args: 0, 1 offset, 2 speed (1/256 px), 3 leftwards, 4 frames
static void blackSmoke(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  int16_t x = 0;
  for (int left = f.args[4]; f.frame() && left > 0; --left) {
    f.offset(x >> 8, 0);
    x = s16(x + (f.args[3] ? -f.args[2] : f.args[2]));
    s.visible = !s.visible;
  }
}

// Four puffs in a square, each mirrored in another way.
static void smokescreen(TaskFlow& f) {
  const auto [x, y] = f.middle(f.target());
  for (int i = 0; i < 4; ++i)
    f.make({.look = "sSmokescreenImpactSpriteTemplate", .at = {x - 8 + i % 2 * 16, y - 8 + i / 2 * 16}, .subpriority = 2, .atOnce = true},
           [i](AnimSprite&, SpriteFlow& f) {
             f.play(i);
             while (!f.frames.ended) f.frame();
           });
}

// args: 0 list of sizes
static void yawnCloud(AnimSprite& s, SpriteFlow& f) {
  const Spot to = f.spot(), from = f.middle(f.attacker());
  f.place(from);
  f.turn(f.args[0]);
  int16_t x = s16(from.x * 16), y = s16(from.y * 16);
  const int alongX = s16(cdiv((to.x - from.x) * 16, 64)), alongY = s16(cdiv((to.y - from.y) * 16, 64));
  for (int n = 1; f.frame() && n < 66; ++n) {
    x = s16(x + alongX);
    y = s16(y + alongY);
    f.place({x >> 4, y >> 4});
    s.oy = float(Sin(n * 8, 8));
    s.visible = n <= 58 || (n - 58) / 2 % 2 == 0;
  }
}

// args: 0 list of sizes, 1, 2 offset, 3 frames
static void escapeCloud(AnimSprite&, SpriteFlow& f) {
  f.turn(f.args[0]);
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + (f.isFoe(f.target()) ? -f.args[1] : f.args[1]), y + f.args[2]});
  for (int left = f.args[3]; f.frame() && left > 0;) --left;
}

// --- marks

// A halo that fades.
static void whiteHalo(AnimSprite&, SpriteFlow& f) {
  f.vm->share = {7, 9};
  f.wait(90);
  for (int level = 7; level >= 0; --level, f.frame()) f.vm->share = {level, 16 - level};
  f.vm->share.reset();
}

// A mark flies in, turned towards the middle of the target. args: 0, 1 offset, 2 frames
static void alertMark(AnimSprite&, SpriteFlow& f) {
  const Spot to = f.middle(f.target());
  f.startAt(f.target());
  const auto [x, y] = f.spot();
  f.shape({.turn = u16(arcTan2Neg(s16(x - to.x), s16(y - to.y)) + 0x6000)});
  f.glide({.to = to, .frames = f.args[2]});
}

// An eye that glows, opens, trembles and fades.
static void meanLook(AnimSprite& s, SpriteFlow& f) {
  auto mix = [&](int level) { f.vm->share = {level, 16 - level}; };
  mix(0);
  for (int frame = 0, level = 4, way = 1; frame < 72; ++frame) {
    f.frame();
    mix(level);
    level += way;
    if (level == 15 || level == 4) way = -way;
  }
  f.vm->share.reset();
  f.turn(1);
  s.visible = false;
  f.frame();
  f.turns.paused = true;  // it has begun to open, and pauses
  for (int wait = 10; wait > 0; --wait) f.frame();
  f.turns.paused = false;
  s.visible = true;
  while (!f.turns.ended) f.frame();
  static constexpr Spot SHAKES[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
  for (int n = 0; n < 17; ++n) {
    f.frame();
    f.offset(SHAKES[n / 2 % 4].x, SHAKES[n / 2 % 4].y);
  }
  mix(16);
  for (int n = 0; n < 17 * 3; ++n) {
    f.frame();
    mix(16 - n / 3);
  }
  f.vm->share.reset();
}

static void leer(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  f.untilPlayed();
}
static void fang(AnimSprite&, SpriteFlow& f) { f.untilPlayed(); }

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void spikes(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.feet(f.target());
  f.fly({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4], .height = -50});
  f.wait(30);
  for (int n = 1; n < 16; ++n, f.frame())
    if (n % 2 == 0) s.visible = !s.visible;
}

// A triangle flickers and flies to the target. args: 0, 1 offset
static void triangle(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  for (int n = 1; n < 61; ++n, f.frame()) s.visible = n > 30 || n % 2;
  f.glide({.to = f.middle(f.target()), .frames = 20});
}

// An angry mark falls down. args: 0, 1 offset
static void faintAnger(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  int16_t x = 0, y = 0;
  for (int n = 1; s.oy <= 64; ++n) {
    f.frame();
    if (n <= 20) continue;
    x += 160;
    y += 128;
    f.offset(f.mirrorForFoe(x >> 8), int(s.oy) + (y >> 8));
  }
}

// Rings around a battler that spins. args: 0 battler, 1, 2 offset, 3 height at the end, 4, 5 how fast they turn and climb
static void rapidSpin(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attackerOrTarget(f.args[0]));
  f.place({x + f.args[1], y});
  s.oy = f.args[2];
  const bool rises = f.args[2] > f.args[3];
  uint8_t angle = 0;
  do {
    f.frame();
    angle += uint8_t(f.args[4]);
    f.offset(sine(angle) >> 4, int(s.oy) + f.args[5]);
  } while (rises ? s.oy >= f.args[3] : s.oy <= f.args[3]);
}

void addSmoke(AnimNames& names) {
  add(names,
      {{"BlackSmoke", sprite<blackSmoke>},
       {"YawnCloud", sprite<yawnCloud>},
       {"SmokeBallEscapeCloud", sprite<escapeCloud>},
       {"WhiteHalo", sprite<whiteHalo>},
       {"TealAlert", sprite<alertMark>},
       {"MeanLookEye", sprite<meanLook>},
       {"Leer", sprite<leer>},
       {"Fang", sprite<fang>},
       {"Spikes", sprite<spikes>},
       {"TriAttackTriangle", sprite<triangle>},
       {"WeakFrustrationAngerMark", sprite<faintAnger>},
       {"RapidSpin", sprite<rapidSpin>}},
      {{"SmokescreenImpact", task<smokescreen>}});
}

}  // namespace gen3
