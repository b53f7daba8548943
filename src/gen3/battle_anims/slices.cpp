// Particles that cut, sting and strike.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// Across the whole screen on a wave. args: 0 row, 1 height of the wave, 2 angle, 3 speed, 4 speed of the wave, 5 where and how deep, 6
// battler to whose side it flies
static void acrossPicture(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[6]), speed = f.isFoe(position) ? f.args[3] : -f.args[3];
  const int where = f.args[5];
  s.x = f.isFoe(position) ? -16 : 256;
  if (where == 0 || where == 1) s.y = f.args[0];
  if (where == 2 || where == 3) s.y = float(f.middle(where == 2 ? position : f.target()).y + f.args[0]);
  if (where >= 0 && where <= 3) s.priority = where % 2 ? 3 : 2;
  for (int t = 0;; ++t) {
    f.frame();
    const int angle = t ? f.args[4] * (t - 1) : f.args[2];
    f.offset(speed * t, f.args[1] * sine(angle) >> 8);
    if (f.isFoe(position) ? s.x + s.ox > 247 : s.x + s.ox <= -16) return;
  }
}

// A spike flies into a battler or out of it, its point ahead. args: 0 battler, 1 out, 2, 3 offset, 4 frames
static void spike(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]), frames = f.args[4];
  if (!frames) return;
  const Spot inside{u8(f.feet(position).x), u8(f.middle(position).y)}, outside{inside.x + f.args[2], inside.y + f.args[3]};
  const Spot from = f.args[1] ? inside : outside, to = f.args[1] ? outside : inside;
  f.place(from);
  f.shape({.turn = arcTan2Neg(to.x - from.x, to.y - from.y)});
  int16_t x = s16(from.x * 16), y = s16(from.y * 16);
  const int alongX = s16(cdiv((to.x - from.x) * 16, frames)), alongY = s16(cdiv((to.y - from.y) * 16, frames));
  for (int left = frames; f.frame() && left != 0; --left) {
    x = s16(x + alongX);
    y = s16(y + alongY);
    f.place({x >> 4, y >> 4});
  }
}

// args: 0, 1 offset
static void whip(AnimSprite&, SpriteFlow& f) {
  if (!f.isFoe(f.attacker())) f.play(1);
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  f.untilPlayed();
}

static void superFang(AnimSprite&, SpriteFlow& f) { f.untilPlayed(); }

// --- curved slices. args: 0, 1 offset, 2 from the left

static void curve(SpriteFlow& f, Spot at) {
  const int from = f.args[2];
  f.hFlip = from;
  f.place({at.x + (from ? -f.args[0] : f.args[0]), at.y + f.args[1] + (f.isFoe(f.target()) ? 0 : 8)});
  int16_t x = 0, y = 0;
  int alongX = from == 1 ? 0x400 : -0x400, alongY = 0x400;
  for (int left = 20; left > 0; --left) {
    f.frame();
    x = s16(x + alongX);
    y = s16(y + alongY);
    alongX += from ? -24 : 24;
    alongY -= 24;
    f.offset(x >> 8, y >> 8);
  }
  f.wait(3);
}
static void cut(AnimSprite&, SpriteFlow& f) { curve(f, f.feet(f.target())); }

// args: as above, 3 always at the same place
static void airCutter(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.target());
  curve(f, f.args[3] != 1 ? Spot{u8(x), u8(y)} : f.isFoe(f.target()) ? Spot{112, 80} : Spot{48, 40});
}

// --- straight ones, which flicker before they go

static void flickerOut(AnimSprite& s, SpriteFlow& f) {
  for (int n = 1;; ++n, f.frame()) {
    if (n % 2 == 0) s.visible = !s.visible;
    if (n == 18) return;
  }
}

// args: 0 battler, 1, 2 offset
static void slash(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attackerOrTarget(f.args[0]));
  f.place({x + f.args[1], y + f.args[2]});
  f.untilPlayed();
  flickerOut(s, f);
}

static void falseSwipe(AnimSprite& s, SpriteFlow& f) {
  s.x -= 48;
  f.untilPlayed();
  for (int left = 8; left > 0; --left) f.frame();
  for (int left = 12; left > 0; --left) {
    f.frame();
    s.ox += 8;
  }
  f.frame();
  f.frame();
  flickerOut(s, f);
}

// args: 0 offset
static void falseSwipeAt(AnimSprite& s, SpriteFlow& f) {
  s.x += float(f.args[0] - 48);
  f.play(1);
  f.frame();
  flickerOut(s, f);
}

// A horn thrusts at the target. args: 0, 1 offset, 2 frames
static void horn(AnimSprite&, SpriteFlow& f) {
  const int frames = std::clamp<int>(f.args[2], 2, 127), side = f.mirrorForFoe(1);
  const auto [x, y] = f.middle(f.target());
  const Spot to{x + f.args[0], y + f.args[1]};
  f.hFlip = f.vFlip = side < 0;
  f.place({to.x - side * 40, to.y + side * 20});
  int16_t atX = s16(f.spot().x * 128), atY = s16(f.spot().y * 128);
  for (int left = frames; left > 0;) {
    f.frame();
    atX = s16(atX + cdiv(side * 0x1400, frames));
    atY = s16(atY - cdiv(side * 0xA00, frames));
    f.place(--left == 1 ? to : Spot{atX >> 7, atY >> 7});
  }
}

void addSlices(AnimNames& names) {
  add(names, {{"FlyingParticle", sprite<acrossPicture>},
              {"NeedleArmSpike", sprite<spike>},
              {"WhipHit", sprite<whip>},
              {"CuttingSlice", sprite<cut>},
              {"AirCutterSlice", sprite<airCutter>},
              {"SlashSlice", sprite<slash>},
              {"FalseSwipeSlice", sprite<falseSwipe>},
              {"FalseSwipePositionedSlice", sprite<falseSwipeAt>},
              {"HornHit", sprite<horn>},
              {"SuperFang", sprite<superFang>}});
}

}  // namespace gen3
