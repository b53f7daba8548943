// Particles that are thrown, or close on the target: blades, waves, coins, seeds, pincers.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- at a battler

// args: 0, 1 offset, 2 upside down
static void zap(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  f.hFlip = f.isFoe(f.attacker());
  f.vFlip = f.args[2];
  f.untilPlayed();
}

// A blade unfolds and rises. args: 0, 1 offset
static void blade(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  f.untilTurned();
  f.glide({.to = {f.spot().x, f.spot().y - 32}, .frames = 6});
}

// args: 0, 1 offset, 2 radius, 4 angle, 5 speed, 6 frames
static void whirl(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  if (!f.isFoe(f.attacker())) s.y += 16;
  f.orbit({.frames = f.args[6], .angle = f.args[4], .speed = f.args[5], .wide = f.args[2], .high = f.args[2], .atOnce = true});
}

static void breath(AnimSprite&, SpriteFlow& f) {
  const int side = f.mirrorForFoe(1);
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + 32 * side, y});
  f.play(side < 0);
  f.drift({.frames = 52, .x = 64 * side, .y = 0});
}

// args: 0 battler, 1, 2 offset
static void anger(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  const auto [x, y] = f.middle(position);
  f.place({x + (f.isFoe(position) ? -f.args[1] : f.args[1]), std::max(y + f.args[2], 8)});
  f.untilTurned();
}

// --- missiles. args: 0, 1 offset, 2, 3 offset at the end

// args: 4 frames
static void sonicBoom(AnimSprite&, SpriteFlow& f) {
  f.args[1] = int16_t(f.mirrorForFoe(f.args[1]));
  f.startAt(f.attacker());
  const auto [x, y] = f.spot();
  const auto [targetX, targetY] = f.middle(f.target());
  const Spot to{targetX + f.mirrorForFoe(f.args[2]), targetY + f.mirrorForFoe(f.args[3])};
  f.shape({.turn = u16(arcTan2Neg(to.x - x, to.y - y) + 0xF000)});
  f.glide({.to = to, .frames = f.args[4]});
}

// args: 4 speed (1/256 px)
static void coin(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.spot();
  const auto [targetX, targetY] = f.middle(f.target());
  const Spot to{targetX + f.mirrorForFoe(f.args[2]), targetY + f.args[3]};
  f.pointAt(to.x - x, to.y - y);
  f.glide({.to = to, .frames = cdiv(std::abs(to.x - x) * 256, f.args[4])});
}

// A coin hops twice and rolls away.
static void fallingCoin(AnimSprite& s, SpriteFlow& f) {
  s.y += 8;
  int16_t aside = 0;
  for (const int height : {-16, -8})
    for (int angle = 0; angle <= 126; angle += 5) {
      f.frame();
      aside += 128;
      f.offset(-f.mirrorForFoe(aside >> 8), Sin(angle, height));
    }
}

// A seed hits and bounces off. args: 0, 1 offset
static void seed(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  f.turns.paused = true;
  f.glide({.to = f.middle(f.target()), .frames = 20});
  f.sound("SE_M_HORN_ATTACK", AnimVm::PAN_TARGET);
  f.settle();
  f.turns.paused = false;
  const int height = -12 - f.chance(8), speed = 160 + f.chance(160);
  int16_t aside = 0;
  for (int angle = 0; angle <= 126; angle += 8) {
    f.frame();
    aside = s16(aside + speed);
    f.offset(speed % 2 ? -(aside >> 8) : aside >> 8, Sin(angle, height));
  }
}

// --- waves that swoop

struct Swoop {
  Spot aim;
  int frames, half;  // of the way; the first wave to arrive shortens it for those behind
  int x, y;          // speed (1/256 px); the lowest bit turns it round
};

static void swoop(SpriteFlow& f, Swoop& way, int straight) {
  int16_t x = 0, y = 0;
  auto move = [&](int byX, int byY) {
    x = s16(x + byX);
    y = s16(y + byY);
    const int aside = u16(x) >> 8, down = u16(y) >> 8;
    f.offset(way.x & 1 ? -aside : aside, way.y & 1 ? -down : down);
  };
  move(way.x & ~1, way.y & ~1);
  for (int left = straight; left > 0; --left) {
    f.frame();
    move(way.x & ~1, way.y & ~1);
  }
  way.frames = 4;
  f.settle();
  auto push = [](int far) { return Q88mul(Q88mul(s16(std::abs(far) * 256), 16), 146); };
  const int pushX = push(way.aim.x - f.spot().x), pushY = push(way.aim.y - f.spot().y);
  int16_t speedX = x = 0, speedY = y = 0;
  for (int left = 8; left >= 0; --left) {
    f.frame();
    const int faster = left > 4 ? 1 : -1;
    speedX = s16(speedX + faster * pushX);
    speedY = s16(speedY + faster * pushY);
    move(speedX, speedY);
  }
  for (int left = 31; left > 0; --left) f.frame();
}

// args: 0, 1 offset at the end, 2 speed (1/256 px; the lowest bit turns it round), 3 frames between waves, 4 how far in front of the
// target, from 64 on behind it
static void airCutter(TaskFlow& f) {
  const int target = f.target(), side = f.isFoe(target) ? 1 : -1, speed = side > 0 ? f.args[2] : f.args[2] ^ 1, code = f.args[4] & ~0x80;
  const Spot from = f.feet(f.attacker()), to = f.feet(target), aim{to.x + side * f.args[0], to.y + side * f.args[1]};
  const int frames = Q88mul(std::abs(aim.x - from.x), Q88inv(speed & ~1)), down = aim.y - from.y;
  const auto way =
      std::make_shared<Swoop>(Swoop{aim, frames, Q88mul(frames, 0x80), speed, (Q88mul(std::abs(down), Q88inv(frames)) & ~1) | (down < 0)});
  const int first = std::max(AnimPlaces::SUBPRIORITY[size_t(target)] + (code >= 64 ? code - 64 : -code), 3);
  for (int n = 0; n < 3; ++n) {
    for (int wait = n ? f.args[3] : 0; wait > 0; --wait) f.frame();
    f.frame();
    AnimSprite* wave = f.make({.look = "gAirWaveProjectileSpriteTemplate", .at = from, .subpriority = first - n},
                              [way, side, straight = way->frames - way->half](AnimSprite&, SpriteFlow& f) {
                                f.hFlip = f.vFlip = side < 0;
                                swoop(f, *way, straight);
                              });
    if (wave) wave->hFlip = wave->vFlip = side < 0;
    f.sound("SE_M_BLIZZARD2", -63);
  }
  f.frame();
  f.waitForChildren();
}
static void strayWave(AnimSprite&, SpriteFlow&) {}  // nothing happens in a script that makes one without `airCutter`

// --- pincers. args: 0 the lower left one

static Spot open(SpriteFlow& f) {  // returns where it will close
  const int side = f.args[0] ? -1 : 1;
  const auto [x, y] = f.spot();
  const auto [toX, toY] = f.middle(f.target());
  f.place({x + 32 * side, y - 32 * side});
  f.play(f.args[0]);
  return {toX + 16 * side, toY - 16 * side};
}

static void viceGrip(AnimSprite&, SpriteFlow& f) {
  f.args[0] = f.args[0] != 0;
  f.glide({.to = open(f), .frames = 6});
  while (!f.frames.ended) f.frame();
}

// It closes, shakes and opens.
static void guillotine(AnimSprite& s, SpriteFlow& f) {
  const Spot to = open(f), from = f.spot();
  Line way(from, to, 6), back(to, from, 6);
  do {
    f.frame();
  } while (way.move(s) || !f.frames.ended);
  f.settle();
  f.offset(2, -2);
  f.playFrom(0);
  for (int n = 1; n < 51; ++n) {
    f.frame();
    f.frames.paused = true;
    if (n % 2 == 0) {
      s.ox = -s.ox;
      s.oy = -s.oy;
    }
  }
  f.frame();
  f.offset(0, 0);
  f.play(f.args[0] ^ 1);
  do {
    f.frame();
  } while (back.move(s));
}

void addMissiles(AnimNames& names) {
  add(names,
      {{"KinesisZapEnergy", sprite<zap>},
       {"SwordsDanceBlade", sprite<blade>},
       {"RazorWindTornado", sprite<whirl>},
       {"BreathPuff", sprite<breath>},
       {"AngerMark", sprite<anger>},
       {"SonicBoomProjectile", sprite<sonicBoom>},
       {"CoinThrow", sprite<coin>},
       {"FallingCoin", sprite<fallingCoin>},
       {"BulletSeed", sprite<seed>},
       {"AirWaveProjectile", sprite<strayWave>},
       {"ViceGripPincer", sprite<viceGrip>},
       {"GuillotinePincer", sprite<guillotine>}},
      {{"AirCutterProjectile", task<airCutter>}});
}

}  // namespace gen3
