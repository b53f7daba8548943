#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- around and across

// args: 0 angle
static void inward(AnimSprite&, SpriteFlow& f) {
  f.orbit({.frames = 30, .angle = f.args[0], .speed = 9, .wide = 60, .high = 60, .growth = -512, .atOnce = true});
}

// args: 0, 1 offset, 2 frames, 3 frames before it begins
static void outward(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  s.visible = false;
  f.wait(f.args[3]);
  s.visible = true;
  for (int n = 0; n < f.args[2]; ++n, f.frame()) f.offset(Sin(n * 10, n * 0xD0 >> 8), Cos(n * 10, n * 0xD0 >> 8));
}

// args: 0, 1 offset, 2, 3 speed (1/256 px), 4 frames
static void spread(AnimSprite&, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  f.drift({.frames = f.args[4], .x = f.args[2], .y = f.args[3]});
}

// args: 0, 1 offset, 2 frames, 3, 4 speed (px)
static void cross(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  for (int left = f.args[2]; f.frame() && left > 0; --left) {
    s.ox += f.args[3];
    s.oy += f.args[4];
  }
  f.frame();
}

// args: 0, 1 offset, 2 frames, 3 frames that it moves, 4, 5 speed (px)
static void flare(AnimSprite& s, SpriteFlow& f, int speed) {
  s.x += float(f.mirrorForFoe(f.args[0]));
  s.y += f.args[1];
  for (int n = 1; f.frame() && n < f.args[2]; ++n)
    if (n < f.args[3]) {
      s.ox += float(speed);
      s.oy += f.args[5];
    }
}
static void plume(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  flare(s, f, f.mirrorForFoe(f.args[4]));
}
static void largeFlame(AnimSprite& s, SpriteFlow& f) { flare(s, f, -f.mirrorForFoe(f.args[4])); }

static void sunlight(AnimSprite&, SpriteFlow& f) {
  f.place({0, 0});
  f.glide({.to = {140, 80}, .frames = 60});
}

// On cartridges of the older pair it may come from the other side between partners.
static void ember(AnimSprite& s, SpriteFlow& f) {
  const bool partners = f.attacker() % 2 == f.target() % 2;
  if (partners && f.attacker() > 1 && f.vm->pack && f.vm->pack->layout() == "dunlow") f.args[2] = int16_t(-f.args[2]);
  travelDiagonally(s, f);
}

// As `travelDiagonally`, mirrored.
static void burn(AnimSprite& s, SpriteFlow& f) {
  f.args[0] = int16_t(-f.args[0]);
  f.args[2] = int16_t(-f.args[2]);
  f.frame();
  travelDiagonally(s, f);
}

// --- to the target

// It circles around the attacker, on its way and around the target. args: 0, 1 offset, 2 angle
static void ring(AnimSprite& s, SpriteFlow& f) {
  int angle = f.args[2];
  auto circle = [&] {
    s.ox += float(Sin(angle, 28));
    s.oy += float(Cos(angle, 28));
    angle += 20;
  };
  f.startAt(f.attacker());
  for (int left = 18; left > 0; --left) {
    f.frame();
    f.offset(0, 0);
    circle();
  }
  const Spot to = f.middle(f.target());
  for (Line way(f.spot(), to, 25); f.frame() && way.move(s);) circle();
  f.place(to);
  for (int left = 30; left > 0; --left, f.frame()) {
    f.offset(0, 0);
    circle();
  }
}

// A wisp sways, and flies over. args: 0, 1 offset, 2 list; only the first one has a sound
static void wisp(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  f.play(f.args[2]);
  s.priority = f.layer(f.target());
  f.frame();
  for (int n = 1; n <= 31; ++n) {
    f.frame();
    f.offset(Sin(n * 4, f.mirrorForFoe(-4)), 0);
  }
  f.settle();
  const Spot to = f.middle(f.target());
  Line way(f.spot(), to, std::abs(to.x - f.spot().x));
  for (int phase = 0; f.frame() && way.move(s); phase = u8(phase + 4)) {
    s.ox += float(Sin(phase, 16));
    if (f.args[2] == 0 && (phase == 0 || (phase > 196 && phase < 252))) f.vm->play("SE_M_FLAME_WHEEL", f.vm->customPan);
  }
}

// Wisps fly apart around the target. args: 0 angle
static void wisps(AnimSprite& s, SpriteFlow& f) {
  int angle = u8(f.args[0]);
  for (int n = 1; n < 30; ++n, f.frame()) {
    f.offset(Sin(angle, n * 384 >> 8), Cos(angle, n * 160 >> 8));
    angle = u8(angle + 7);
    s.priority = f.layer(f.target()) + (angle >= 64 && angle <= 195);
    if (n > 20) s.visible = !s.visible;
  }
}

void addFlames(AnimNames& names) {
  add(names, {{"FireSpiralInward", sprite<inward>},
              {"FireSpiralOutward", sprite<outward>},
              {"FireSpread", sprite<spread>},
              {"FireCross", sprite<cross>},
              {"FirePlume", sprite<plume>},
              {"LargeFlame", sprite<largeFlame>},
              {"Sunlight", sprite<sunlight>},
              {"EmberFlare", sprite<ember>},
              {"BurnFlame", sprite<burn>},
              {"FireRing", sprite<ring>},
              {"WillOWispOrb", sprite<wisp>},
              {"WillOWispFire", sprite<wisps>}});
}

}  // namespace gen3
