#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames, 5 height of the arc
static void throwProjectile(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  f.fly({.to = {x + f.away(f.args[2]), y + f.args[3]}, .frames = f.args[4], .height = f.args[5]});
}

// A seed falls at the target's feet and sprouts. args: as above
static void leechSeed(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.feet(f.target());
  f.fly({.to = {x + f.away(f.args[2]), y + f.args[3]}, .frames = f.args[4], .height = f.args[5]});
  s.visible = false;
  f.wait(10);
  s.visible = true;
  f.play(1);
  f.wait(60);
}

// An orb grows out of the target and goes over to the attacker. args: 0, 1 offset
static void mimicOrb(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.target());
  f.place({x + (f.isFoe(f.target()) ? f.args[0] : -f.args[0]), y + f.args[1]});
  s.visible = false;
  f.frame();
  s.visible = true;
  while (!f.turns.ended) f.frame();
  f.turn(1, false);
  Line way(f.spot(), f.middle(f.attacker()), 25, 4);
  do f.frame();
  while (way.move(s));
  f.frame();
}

// args: 0, 1 offset, 2 frames, 3 speed down (1/256 px), 4 and 5 how far and how fast it sways
static void powder(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0], s.y += f.args[1];
  const int far = f.away(f.args[4]);
  int16_t down = 0;
  uint8_t angle = 0;
  for (int left = f.args[2]; f.frame(), left > 0; --left) {
    f.offset(Sin(angle, far), down >> 8);
    down += f.args[3], angle += f.args[5];
  }
}

// args: 0 whom, 1, 2 how far, 3 times, 4 frames between them
static void shakeBattler(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.battler(f.args[0]));
  if (!who) return;
  const float x = f.args[1], y = f.args[2];
  who->ox = x, who->oy = y;
  for (int times = f.args[3]; times > 0; f.frame()) {
    for (int wait = f.args[4]; wait > 0; --wait) f.frame();
    if (--times <= 0) break;
    who->ox = who->ox == 0 ? x : 0, who->oy = who->oy == 0 ? y : 0;
  }
  who->ox = who->oy = 0;
}

// args: 0 frames, 1 speed
static void lunge(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  for (int speed : {f.away(f.args[1]), -f.away(f.args[1])}) {
    for (int left = f.args[0]; f.frame(), left > 0; --left) who->ox += float(speed);
    f.frame();
  }
}

void addTravels(AnimNames& names) {
  add(names,
      {{"ThrowProjectile", sprite<throwProjectile>},
       {"LeechSeed", sprite<leechSeed>},
       {"MimicOrb", sprite<mimicOrb>},
       {"MovePowderParticle", sprite<powder>}},
      {{"ShakeDez", task<shakeBattler>}, {"HorizontalLunge", task<lunge>}, {"DoHorizontalLunge", task<lunge>}});
}

}  // namespace gen3
