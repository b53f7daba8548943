#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

// A stinger flies straight, its point ahead. args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void stinger(AnimSprite&, SpriteFlow& f) {
  auto& a = f.args;
  if (f.isFoe(f.attacker())) a[1] = -a[1], a[2] = -a[2], a[3] = -a[3];
  if (f.attacker() == f.target()) a[0] = -a[0], a[2] = -a[2];
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  const Spot to{x + a[2], y + a[3]};
  f.head(to.x - f.spot().x, to.y - f.spot().y);
  f.glide({.to = to, .frames = a[4]});
}

// A missile along an arc, its point always ahead. args: as above, 5 height of the arc
static void missile(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  Arc way(f.spot(), {x + f.away(f.args[2]), y + f.args[3]}, f.args[4], f.args[5]);
  s.visible = false;
  for (f.frame(); way.move(s); f.frame()) {
    s.visible = true;
    const float fromX = s.ox, fromY = s.oy;
    if (Arc(way).move(s)) f.head(int(s.ox - fromX), int(s.oy - fromY));  // it is seen a step ahead
  }
}

void addBugs(AnimNames& names) { add(names, {{"TranslateStinger", sprite<stinger>}, {"MissileArc", sprite<missile>}}); }

}  // namespace gen3
