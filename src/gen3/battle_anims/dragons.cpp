// Fire and orbs of dragons.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"

namespace gen3 {
using namespace handheld;

// A flame drifts away and flickers. args: 0, 1 offset, 2 frames, 3, 4 speed (1/256 px), 5 frames visible and invisible
static void outrageFlame(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  s.visible = false;
  f.drift({.frames = f.args[2], .x = f.mirrorForFoe(f.args[3]), .y = f.mirrorForFoe(f.args[4]), .flicker = f.args[5]});
}

// args: 0 battler, 1, 2 offset
static void firePlume(AnimSprite&, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.feet(f.attackerOrTarget(f.args[0])), f.args[1], f.args[2]));
  f.untilPlayed();
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void fireToTarget(AnimSprite&, SpriteFlow& f) {
  const bool foe = f.isFoe(f.attacker());
  if (foe)
    f.turn(1);
  else
    f.play(1);
  const auto [x, y] = f.middle(f.attacker());
  const auto [toX, toY] = f.middle(f.target());
  f.place({x + (foe ? -f.args[1] : f.args[0]), y + f.args[1]});  // a foe's flame begins as far aside as below: offset 1 counts for both
  f.glide({.to = {toX + f.mirrorForFoe(f.args[2]), toY + f.args[3]}, .frames = f.args[4]});
}

// An orb circles the attacker ever faster, then moves away. args: 0 angle
static void dragonDanceOrb(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  const AnimPlaces::Figure& figure = f.vm->places.figures[size_t(f.attacker())];
  int radius = std::max(figure.w, figure.h) / 2, speed = 1;
  uint8_t angle = uint8_t(f.args[0]);
  auto show = [&] { f.offset(Cos(angle, radius), Sin(angle, radius)); };
  show();
  for (int frame = 1; frame <= 82; ++frame) {
    f.frame();
    angle = uint8_t(angle - speed);
    if (frame > 61) radius = std::min(radius + 8, 150);
    show();
    if (frame % 6 == 0 && speed < 16) ++speed;
  }
}

// A flame is thrown out of the attacker. args: 0 steps of ten that it has gone at first, 1 angle, 2 step, 3 frames, 4 how much lower it
// begins
static void overheat(AnimSprite&, SpriteFlow& f) {
  const int wayX = Cos(f.args[1], f.args[2]), wayY = Sin(f.args[1], cdiv(f.args[2] * 3, 5));
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + wayX * f.args[0], y + f.args[4] + wayY * f.args[0]});
  for (int n = 1; f.frame() && n <= f.args[3]; ++n) f.offset(cdiv(n * wayX, 10), cdiv(n * wayY, 10));
}

// The attacker ripples.
static void dance(TaskFlow& f) {
  const int middle = f.floatingFeetY(f.attacker()), first = std::max(middle - 32, 0);
  {
    ShiftedRows rows(f, f.attacker());
    int wave = 0;
    auto ripple = [&](int far) {
      f.frame();
      for (int line = first; line <= middle + 32; ++line) rows.set(line, -(sine(wave + (line - first) * 8) * far >> 7));
      wave += 9;
    };
    for (int n = 1; n <= 6; ++n) ripple(n / 2);
    for (int left = 61; left > 0; --left) ripple(3);
    for (int n = 1; n <= 6; ++n) ripple(3 - n / 2);
    f.frame();
  }
  f.frame();
}

void addDragons(AnimNames& names) {
  add(names,
      {{"OutrageFlame", sprite<outrageFlame>},
       {"DragonRageFirePlume", sprite<firePlume>},
       {"DragonFireToTarget", sprite<fireToTarget>},
       {"DragonDanceOrb", sprite<dragonDanceOrb>},
       {"OverheatFlame", sprite<overheat>}},
      {{"DragonDanceWaver", task<dance>}});
}

}  // namespace gen3
