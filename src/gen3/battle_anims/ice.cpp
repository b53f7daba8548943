#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- snow that crosses the whole picture

static bool isOutside(const AnimSprite& s) {
  const float x = s.x + s.ox, y = s.y + s.oy;
  return x > 256 || x < -16 || y > 160 || y < -16;
}

// `speed`: 1/16 px a frame, of the way aside alone.
static Line steady(Spot from, Spot to, int speed) { return {from, to, s16(cdiv(std::abs(to.x - from.x) * 16, speed)), 4}; }

// Moves it back to the edge of the picture, on the line on which it flies.
static void backToTheEdge(AnimSprite& s, SpriteFlow& f, Spot to, int speed) {
  const auto [x, y] = f.spot();
  Line back = steady({x, y}, {2 * x - to.x, 2 * y - to.y}, speed);
  int steps = 4096;
  do {
    back.goOn(s);
  } while (--steps > 0 && !isOutside(s));
  f.settle();
}

// A snowball flies in, circles twice and flies on. args: 0, 1 offset, 2, 3 offset at the end, 4 speed, 5 between both targets
static void snowball(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  auto [x, y] = f.args[5] ? f.pairMiddle(f.target()) : f.middle(f.target());
  const Spot to{x + f.mirrorForFoe(f.args[2]), f.args[5] ? y : y + f.args[3]};
  backToTheEdge(s, f, to, f.args[4]);
  f.frame();
  Line way = steady(f.spot(), to, f.args[4]), on = way;
  while (way.move(s)) f.frame();
  f.frame();
  f.settle();
  const int wide = -f.mirrorForFoe(20), fromX = Sin(128, wide), fromY = Cos(128, 15);
  for (int n = 0; n < 32; ++n, f.frame()) f.offset(Sin(128 + n * 16, wide) - fromX, Cos(128 + n * 16, 15) - fromY);
  f.settle();
  do {
    f.frame();
    on.goOn(s);
  } while (s.x + s.ox <= 256 && s.x + s.ox >= -16 && s.y + s.oy <= 256 && s.y + s.oy >= -16);
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 speed, 5, 6 how far and how fast it sways, 7 between both targets
static void throughTarget(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.args[7] ? f.pairMiddle(f.target()) : f.middle(f.target());
  const Spot from = f.spot(), to{x + f.mirrorForFoe(f.args[2]), y + f.args[3]};
  Line way = steady(from, to, f.args[4]);
  const int frames = cdiv(std::abs(to.x - from.x) * 16, f.args[4]);
  backToTheEdge(s, f, to, f.args[4]);
  for (int n = 1;; ++n) {
    f.frame();
    way.goOn(s);
    s.oy += float(Sin((n - 1) * f.args[6], f.args[5]));
    if (n >= frames - 1 && isOutside(s)) return;
  }
}

// --- ice

// args: 0 angle
static void iceSpiral(AnimSprite&, SpriteFlow& f) {
  for (int n = 0; n < 30; ++n, f.frame()) f.offset(Sin(f.args[0] + n * 9, 60 - n * 2), Cos(f.args[0] + n * 9, 60 - n * 2));
  f.frame();
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void iceBeam(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  f.glide({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4]});
}

// args: 0, 1 offset, 2 between both targets
static void iceFlicker(AnimSprite& s, SpriteFlow& f) {
  if (f.args[2] == 0) {
    f.startAt(f.target());
  } else {
    const auto [x, y] = f.pairMiddle(f.target());
    f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  }
  f.untilTurned();
  for (int n = 1; n < 20; ++n, f.frame()) s.visible = !s.visible;
}

// args: as above
static void iceSpike(AnimSprite&, SpriteFlow& f) {
  if (f.args[2] == 0) {
    f.startAtFeet(f.target());
  } else {
    const auto [x, y] = f.pairFeet(f.target());
    f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  }
  while (!f.frames.ended) f.frame();
}

// A ball that is larger each time. args: 0, 1 offset, 2, 3 offset at the end, 4 frames, 5 height of the arc
static void iceBall(AnimSprite&, SpriteFlow& f) {
  constexpr int TURNS = 5;
  f.turn(std::min<int>(u8(TURNS - f.vm->now.ctx.rolloutTimer - 1), 4));
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  f.fly({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4], .height = f.args[5]});
  f.play(1);
  f.untilPlayed();
}

// --- fog and gas

// The priority of a particle at a battler's picture; `behind` it in half of a circle.
static int layerOf(const AnimFlow& f, int who, bool behind) { return f.layer(who) + behind; }

// Fog circles a battler and drifts. args: 0, 1 offset, 2 how far down, 3 frames, 4 battler, 5 between it and its partner
static void fogSwirl(AnimSprite& s, SpriteFlow& f) {
  const int who = f.attackerOrTarget(f.args[4]);
  if (f.args[5] == 0) {
    f.startAtFeet(who);
  } else {
    const auto [x, y] = f.pairFeet(who);
    f.place({x + (f.isFoe(who) ? -f.args[0] : f.args[0]), y + f.args[1]});
  }
  if (!f.isFoe(f.target())) s.y += 8;
  const auto [x, y] = f.spot();
  Line way({x, y}, {x, y + f.args[2]}, f.args[3]);
  for (uint8_t angle = 64; way.move(s); angle += 3, f.frame()) {
    f.offset(int(s.ox) + Sin(angle, 32), int(s.oy) + Cos(angle, -6));
    s.priority = layerOf(f, who, angle < 64 || angle > 191);
  }
}

static void mistBall(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  f.frame();
  glideToTarget(s, f);
}

// A cloud flies to the target, sinks around it and leaves the picture. args: 0 frames, 1, 2 offset, 3, 4 offset at the end, 7 to the middle
// of its picture
static void gasCloud(AnimSprite& s, SpriteFlow& f) {
  const int target = f.target(), foe = f.isFoe(target), side = foe ? 1 : -1;
  const int layer = layerOf(f, target, false);
  const auto [x, y] = f.middle(f.attacker());
  f.place({x, y});
  Spot to = f.args[7] ? f.middle(target) : f.feet(target);
  to = {to.x + side * f.args[3], to.y + f.args[4]};
  Line way({x + side * f.args[1], y + f.args[2]}, to, f.args[0]);
  uint8_t angle = 0;
  int left = f.args[0];
  do {
    f.frame();
    way.move(s);
    s.ox += float(sine(angle) >> 4);
    angle += uint8_t(side * 8);
  } while (--left > 0);
  f.place({f.feet(target).x, int(s.y + s.oy)});
  Line sink(f.spot(), {f.spot().x, f.spot().y + 29}, 80);
  angle = foe ? 204 : 80;
  f.offset(sine(angle) >> 3, 0);
  angle += 2;
  for (int n = 0; n < 80; ++n, angle += 4) {
    f.frame();
    sink.move(s);
    f.offset(int(s.ox) + (sine(angle) >> 3), int(s.oy) + (sine(angle + 64) * -3 >> 8));
    s.priority = layer + (angle < 64 || angle > 191);
  }
  f.settle();
  const auto [fromX, fromY] = f.spot();
  const int toX = foe ? 256 : -16;
  Line out({fromX, fromY}, {toX, fromY + 4}, std::abs(toX - fromX) / 3);
  do {
    f.frame();
  } while (out.move(s));
}

void addIce(AnimNames& names) {
  add(names, {{"SwirlingSnowball", sprite<snowball>},
              {"MoveParticleBeyondTarget", sprite<throughTarget>},
              {"IcePunchSwirlingParticle", sprite<iceSpiral>},
              {"IceBeamParticle", sprite<iceBeam>},
              {"IceEffectParticle", sprite<iceFlicker>},
              {"WaveFromCenterOfTarget", sprite<iceSpike>},
              {"InitIceBallAnim", sprite<iceBall>},
              {"InitIceBallParticle", sprite<driftApart>},
              {"InitSwirlingFogAnim", sprite<fogSwirl>},
              {"ThrowMistBall", sprite<mistBall>},
              {"InitPoisonGasCloudAnim", sprite<gasCloud>}});
}

}  // namespace gen3
