#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

static void flip(AnimSprite& s) { s.visible = !s.visible; }

// args: 0, 1 offset
static void lightning(AnimSprite& s, SpriteFlow& f) {
  s.x += float(f.mirrorForFoe(f.args[0]));
  s.y += f.args[1];
  while (!f.frames.ended) f.frame();
}

// args: 0 angle, 1 distance, 2 turn, 3 frames, 4 battler, 5 at the centre of its picture, not at its feet, 6 behind it
static void spark(AnimSprite& s, SpriteFlow& f) {
  const int who = f.attackerOrTarget(f.args[4]);
  f.place(f.args[5] ? f.middle(who) : f.feet(who));
  f.offset(sine(f.args[0]) * f.args[1] >> 8, sine(f.args[0] + 64) * f.args[1] >> 8);
  if (f.args[6] & 1) s.priority = 3;
  f.shape({.turn = u16(-f.args[2] * 256)});
  for (int left = f.args[3]; f.frame() && left > 0;) --left;
}

// A spark that circles on its way to the target. args: 0, 1 offset, 2 how wide, 3 frames, 4 angle, 5 speed of its turns, 6 look
static void zapSpark(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  f.addTiles(f.args[6] * 4);
  Line way(f.spot(), f.middle(f.target()), f.args[3]);
  for (uint8_t angle = uint8_t(f.args[4]); way.move(s); f.frame()) {
    f.offset(int(s.ox) + Sin(angle, f.args[2]), int(s.oy) + Cos(angle, f.args[2]));
    angle += uint8_t(f.args[5]);
    if (angle % 3 == 0) flip(s);
  }
}

// A spark that circles around a battler. args: 0, 1 offset, 2 how wide, 3 frames, 4 angle, 5 speed, 6 look, 7 battler (highest bit: the
// target) and how it flickers
static void flashingSpark(AnimSprite& s, SpriteFlow& f) {
  const int who = f.args[7] < 0 ? f.target() : f.attacker(), flickers = f.args[7] & 0x7FFF;
  const auto [x, y] = f.middle(who);
  f.place({x + (f.isFoe(who) ? f.args[0] : -f.args[0]), y + f.args[1]});
  f.addTiles(f.args[6] * 4);
  uint8_t angle = uint8_t(f.args[4]);
  for (int left = f.args[3];; --left, f.frame()) {
    f.offset(Sin(angle, f.args[2]), Cos(angle, f.args[2]));
    angle += uint8_t(f.args[5]);
    if (flickers && angle % flickers == 0) flip(s);
    if (left <= 0) return;
  }
}

// args: 0 frames, 1, 2 offset, 3 frames visible and invisible
static void thunderOrb(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.target());
  f.place({x + (f.isFoe(f.target()) ? f.args[1] : -f.args[1]), y + f.args[2]});
  for (int n = 1; f.frame() && n <= f.args[0]; ++n)
    if (n % (std::max<int>(f.args[3], 0) + 1) == 0) flip(s);
}

// args: 0, 1 offset, 2 frames, 3 look: 1 and 2 are mirrored
static void electricity(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.target());
  f.addTiles(f.args[3] * 4);
  f.hFlip = f.args[3] == 1;
  f.vFlip = f.args[3] == 2;
  f.wait(f.args[2]);
}

// Two halves side by side. args: 0, 1 offset
static void thunderWave(AnimSprite& s, SpriteFlow& f) {
  static constexpr auto FLICKER = [](AnimSprite& s, SpriteFlow& f) {
    for (int n = 1; n < 51; ++n, f.frame())
      if (n % 3 == 0) flip(s);
  };
  s.x += f.args[0];
  s.y += f.args[1];
  const AnimFlow::Child half{
      .look = "gThunderWaveSpriteTemplate", .at = {int(s.x) + 32, int(s.y)}, .subpriority = s.subpriority, .counted = true};
  AnimSprite* other = f.make(half, [](AnimSprite& s, SpriteFlow& f) {
    f.addTiles(8);
    FLICKER(s, f);
  });
  if (other && s.tag) other->tag = s.tag;
  f.frame();
  FLICKER(s, f);
}

// args: 0 battler
static void chargeOrb(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attackerOrTarget(f.args[0])));
  f.untilTurned();
}
// args: 0 battler, 1, 2 offset
static void puff(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attackerOrTarget(f.args[0])));
  f.offset(f.args[1], f.args[2]);
  f.untilPlayed();
}
static void shockOrb(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  f.turn(2);
  while (!f.turns.ended) f.frame();
}

// An orb carries the attacker out of the picture.
static void carryAway(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  f.turn(1);
  for (int n = 0; n < 41; ++n) f.frame();
  BattlerPresent* who = f.shown(f.attacker());
  while (s.x >= -80 && s.x <= 320) {
    f.frame();
    s.x += float(f.mirrorForFoe(16));
    if (who) who->ox += float(f.mirrorForFoe(16));
  }
}

void addSparks(AnimNames& names) {
  add(names, {{"Lightning", sprite<lightning>},
              {"SparkElectricity", sprite<spark>},
              {"ZapCannonSpark", sprite<zapSpark>},
              {"SparkElectricityFlashing", sprite<flashingSpark>},
              {"ThunderboltOrb", sprite<thunderOrb>},
              {"Electricity", sprite<electricity>},
              {"ThunderWave", sprite<thunderWave>},
              {"GrowingChargeOrb", sprite<chargeOrb>},
              {"ElectricPuff", sprite<puff>},
              {"GrowingShockWaveOrb", sprite<shockOrb>},
              {"VoltTackleOrbSlide", sprite<carryAway>}});
}

}  // namespace gen3
