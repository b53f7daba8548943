// Flowers, leaves, roots and whirling particles.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- flowers beside the attacker. args: 0, 1 offset, 2 how far down, 3 frames

static void bigFlower(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  Line way(f.spot(), {f.spot().x, f.middle(f.attacker()).y + f.args[2]}, f.args[3]);
  for (uint8_t angle = 64; way.move(s); angle += 5, f.frame()) {
    s.ox += float(Sin(angle, 32));
    s.oy += float(Cos(angle, -5));
    s.subpriority = AnimPlaces::SUBPRIORITY[size_t(f.attacker())] + (u8(angle - 64) < 128 ? -1 : 1);
  }
}

static void smallFlower(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  Line way(f.spot(), {f.spot().x, f.middle(f.attacker()).y + f.args[2]}, f.args[3]);
  for (uint8_t angle = 64; way.move(s); angle += 5, f.frame()) {
    s.ox += float(Sin(angle, 8));
    if ((angle & 127) >= 59 && (angle & 127) <= 63) f.hFlip = !f.hFlip;
  }
}

// --- leaves

// A leaf flies up and sways down. args: 0, 1 speed, 2 frames
static void razorLeaf(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  for (int left = f.args[2]; f.frame() && left != 0; --left) {
    s.x += f.args[0];
    s.y += f.args[1];
  }
  uint8_t angle = f.args[1] & 1 ? 128 : 0;
  for (int n = 1; n <= 81; ++n, angle += 2) {
    f.frame();
    s.ox = float(f.mirrorForFoe(Sin(angle, 25)));
    s.oy += float(n % 2 == 0);
  }
}

// Along an arc to the target and on, out of the picture; at a partner it flickers and ends. args: 0, 1 offset, 2, 3 offset at the end, 4
// frames, 5 height of the arc
static void flyPast(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  Arc way(f.spot(), {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, f.args[4], f.args[5]);
  const bool partners = f.attacker() % 2 == f.target() % 2;
  const int step = cdiv(0x8000, f.args[4]);
  int16_t angle = 0;
  for (int flickers = 0; flickers < 29;) {
    f.frame();
    way.goOn(s);
    const int before = std::exchange(angle, s16(angle + step));
    if (partners && (flickers || (before > 200 && angle < 56))) {
      ++flickers;
      s.visible = !s.visible;
    }
    const float toX = s.x + s.ox, toY = s.y + s.oy;
    if (toX > 256 || toX < -16 || toY > 160 || toY < -16) return;
  }
}

// args: 0 frames, 1 how high it climbs (255: all the time), 2 speed, 3 radius, 4 for how many of the last frames it is twice as fast
static void twister(AnimSprite& s, SpriteFlow& f) {
  s.y += 32;
  int angle = 0, rise = f.args[1];
  for (int left = f.args[0];;) {
    f.frame();
    if (rise > 0) {
      s.y -= 2;
      rise -= f.args[1] == 255 ? 0 : 2;
    }
    angle = u8(angle + f.args[2] * (left < f.args[4] ? 2 : 1));
    f.offset(Cos(angle, f.args[3]), Sin(angle, 5));
    s.priority = angle < 128 ? 1 : 3;
    if (--left == 0) return;
  }
}

// --- roots

// A band around the target tightens when the script signals it. args: 0, 1 offset, 2 list, 3 times
static void constrict(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.target());
  f.turn(f.args[2]);
  do {
    f.frame();
    f.turns.paused = true;
  } while (!f.shouldEnd());
  f.turns.paused = false;
  for (int left = f.args[3];;) {
    f.frame();
    if (!f.turns.ended) continue;
    if (--left <= 0) return;
    f.turn(f.args[2]);
  }
}

static void wither(AnimSprite& s, SpriteFlow& f, int age, int life) {
  do {
    f.frame();
    if (++age > life - 10) s.visible = age % 2 == 0;
  } while (age <= life);
}

// args: 0, 1 offset, 2 depth, 3 list, 4 frames
static void ownRoot(AnimSprite& s, SpriteFlow& f) {
  f.place(f.feet(f.attacker()));
  f.offset(f.args[0], f.args[1]);
  s.subpriority = f.args[2] + 30;
  f.play(f.args[3]);
  s.y += std::max(s.y + s.oy - 120, 0.f);
  wither(s, f, 1, f.args[4]);
}

// args: 0 how far towards the target (percent), 1, 2 offset, 3 depth, 4 list, 5 frames
static void rootOnTheWay(AnimSprite& s, SpriteFlow& f) {
  const Spot from = f.middle(f.attacker()), to = f.middle(f.target());
  f.place({from.x + cdiv((to.x - from.x) * f.args[0], 100), from.y + cdiv((to.y - from.y) * f.args[0], 100)});
  f.offset(f.args[1], f.args[2]);
  s.subpriority = f.args[3] + 30;
  f.play(f.args[4]);
  wither(s, f, 0, f.args[5]);
}

// args: 0, 1 offset, 2 speed, 3 how far it sways, 4 frames
static void rootOrb(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attacker());
  f.place({x + f.args[0], y + f.args[1]});
  for (int n = 1;; ++n, f.frame()) {
    f.offset(f.args[2] * n, Sin(n * 20, f.args[3]));
    if (n > f.args[4]) return;
  }
}

void addLeaves(AnimNames& names) {
  add(names, {{"PetalDanceBigFlower", sprite<bigFlower>},
              {"PetalDanceSmallFlower", sprite<smallFlower>},
              {"RazorLeafParticle", sprite<razorLeaf>},
              {"TranslateLinearSingleSineWave", sprite<flyPast>},
              {"MoveTwisterParticle", sprite<twister>},
              {"ConstrictBinding", sprite<constrict>},
              {"IngrainRoot", sprite<ownRoot>},
              {"FrenzyPlantRoot", sprite<rootOnTheWay>},
              {"IngrainOrb", sprite<rootOrb>}});
}

}  // namespace gen3
