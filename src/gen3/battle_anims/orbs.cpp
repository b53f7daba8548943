// Orbs of energy, powder and spores.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// An orb gathers on the attacker. args: 0, 1 offset, 2 frames
static void gather(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  f.glide({.to = f.middle(f.attacker()), .frames = f.args[2]});
}

// args: as above, 3 list
static void bigBeam(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  f.play(f.args[3]);
  f.glide({.to = f.middle(f.target()), .frames = f.args[2]});
}

// It winds around the way to the target. args: as above, 3 angle
static void smallBeam(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  Line way(f.spot(), f.middle(f.target()), f.args[2]);
  int angle = f.args[3];
  for (; way.move(s); f.frame()) {
    s.subpriority = AnimPlaces::SUBPRIORITY[size_t(f.target())] + (angle > 127 ? 1 : 6);
    s.ox += float(Sin(angle, 5));
    s.oy += float(Cos(angle, 14));
    angle = u8(angle + 15);
  }
}

// Fifteen orbs, one every seven frames.
static void manyBeams(TaskFlow& f) {
  static constexpr std::array<int16_t, 8> WORDS{15, 0, 80};
  for (int left = 15; left > 0; --left) {
    std::copy_n(WORDS.begin(), 4, f.vm->args.begin());
    AnimSprite* orb = f.make({.look = "gSolarBeamSmallOrbSpriteTemplate"}, [](AnimSprite& s, SpriteFlow& f) {
      f.args = WORDS;
      smallBeam(s, f);
    });
    if (orb) orb->callback(*orb, *f.vm);  // its first step runs at once
    for (int wait = left > 1 ? 7 : 0; wait > 0; --wait) f.frame();
  }
}

// An orb leaves the target and comes to the attacker. args: 0, 1 offset, 2 height of the arc, 3 frames
static void absorb(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.target());
  f.fly({.to = f.middle(f.attacker()), .frames = f.args[3], .height = f.args[2]});
}

static void hyperBeam(AnimSprite& s, SpriteFlow& f) {
  f.play(f.chance(8));
  const Spot from = f.middle(f.attacker()), to = f.middle(f.target());
  f.place({from.x + f.mirrorForFoe(20), from.y});
  const int speed = f.chance(32) + 64;  // 1/16 px
  Line way(f.spot(), to, s16(cdiv(std::abs(to.x - f.spot().x) << 4, speed)), 4);
  int angle = f.chance(256);
  for (const int before = s.subpriority; way.move(s); f.frame()) {
    s.oy += float(Cos(angle, 12));
    s.subpriority = before + (angle >= 127);
    angle = u8(angle + 24);
  }
}

// An orb grows out of the target and moves to the attacker. args: 0, 1 offset
static void mimicOrb(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.target());
  f.place({x + (f.isFoe(f.target()) ? f.args[0] : -f.args[0]), y + f.args[1]});
  s.visible = false;
  f.frame();
  s.visible = true;
  while (!f.turns.ended) f.frame();
  f.turn(1, false);
  Line way(f.spot(), f.middle(f.attacker()), 25, 4);
  do {
    f.frame();
  } while (way.move(s));
  f.frame();
}

// args: 0, 1 offset, 2 frames, 3 speed down (1/256 px), 4, 5 how far and how fast it sways
static void powder(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  const int far = f.mirrorForFoe(f.args[4]);
  int16_t down = 0;
  uint8_t angle = 0;
  for (int left = f.args[2]; f.frame() && left > 0; --left) {
    f.offset(Sin(angle, far), down >> 8);
    down += f.args[3];
    angle += f.args[5];
  }
}

// Spores circle the target while they sink. args: 0, 1 offset, 2 angle, 3 frames, 4 list
static void spore(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.target());
  f.play(f.args[4]);
  if (f.args[4] == 1) s.blended = true;
  int angle = f.args[2];
  int16_t down = 0;
  for (int left = f.args[3];; --left, f.frame()) {
    const int x = Sin(angle, 32);
    down = s16(down + 24);
    f.offset(x, Cos(angle, -3) + (down >> 8));
    s.priority = u16(angle - 64) < 128 ? 2 : 3;
    angle = u8(angle + 2);
    if (left <= 0) return;
  }
}

void addOrbs(AnimNames& names) {
  add(names,
      {{"PowerAbsorptionOrb", sprite<gather>},
       {"SolarBeamBigOrb", sprite<bigBeam>},
       {"SolarBeamSmallOrb", sprite<smallBeam>},
       {"AbsorptionOrb", sprite<absorb>},
       {"HyperBeamOrb", sprite<hyperBeam>},
       {"MimicOrb", sprite<mimicOrb>},
       {"MovePowderParticle", sprite<powder>},
       {"SporeParticle", sprite<spore>}},
      {{"CreateSmallSolarBeamOrbs", task<manyBeams>}});
}

}  // namespace gen3
