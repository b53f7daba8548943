#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// A stinger flies straight, its point ahead. args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void stinger(AnimSprite&, SpriteFlow& f) {
  auto& a = f.args;
  if (f.isFoe(f.attacker())) {
    a[1] = -a[1];
    a[2] = -a[2];
    a[3] = -a[3];
  }
  const bool dunlow = f.vm->pack && f.vm->pack->layout() == "dunlow", ally = f.isFoe(f.attacker()) == f.isFoe(f.target());
  if (dunlow ? ally && f.target() < 2 : f.attacker() == f.target()) {
    a[0] = -a[0];
    a[2] = -a[2];
  }
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  const Spot to{x + a[2], y + a[3]};
  f.pointAt(to.x - f.spot().x, to.y - f.spot().y);
  f.glide({.to = to, .frames = a[4]});
}

// A missile along an arc, its point always ahead. args: as above, 5 height of the arc
static void missile(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  Arc way(f.spot(), {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, f.args[4], f.args[5]);
  s.visible = false;
  for (f.frame(); way.move(s); f.frame()) {
    s.visible = true;
    const float fromX = s.ox, fromY = s.oy;
    if (Arc(way).move(s)) f.pointAt(int(s.ox - fromX), int(s.oy - fromY));  // it points to where it will be a step later
  }
}

// A horn runs into the target. args: as above
static void megahorn(AnimSprite&, SpriteFlow& f) {
  const int side = f.isFoe(f.target()) ? 1 : -1;
  if (side < 0) f.turn(1);
  const auto [x, y] = f.middle(f.target());
  f.place({x + side * f.args[0], y + side * f.args[1]});
  f.glide({.to = {x + side * f.args[2], y + side * f.args[3]}, .frames = f.args[4]});
}

// args: 0, 1 offset, 2 frames
static void needle(AnimSprite&, SpriteFlow& f) {
  const int side = f.isFoe(f.target()) ? 1 : -1;
  const Spot to = f.middle(f.target());
  f.place({to.x + side * f.args[0], to.y + side * f.args[1]});
  f.glide({.to = to, .frames = f.args[2]});
}

// A thread flies at a steady speed and sways. args: 0, 1 offset, 2 speed (1/256 px), 3 how far it sways, 4 aims between both targets
static void thread(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const Spot from = f.spot(), to = f.args[4] ? f.pairMiddle(f.target()) : f.middle(f.target());
  Line way(from, to, s16(cdiv(std::abs(to.x - from.x) * 256, f.args[2])));
  for (int angle = 0; f.frame() && way.move(s); angle += 13) s.ox += float(Sin(angle, f.args[3]));
}

// args: 0, 1 offset
static void stringWrap(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.pairFeet(f.target());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1] + (f.isFoe(f.target()) ? 0 : 8)});
  for (int n = 1; f.frame() && n < 51; ++n)
    if (n % 3 == 0) s.visible = !s.visible;
}

static void spiderWeb(AnimSprite& s, SpriteFlow& f) {
  f.vm->share = {16, 0};
  for (int n = 0; n < 20; ++n) f.frame();
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    f.vm->share = {16 - n / 2, n / 2};
  }
  s.visible = false;
  f.frame();
  f.vm->share.reset();
}

// args: 0 battler
static void tailGlow(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attackerOrTarget(f.args[0]));
  f.place({x, y + 18});
  f.untilTurned();
}

void addBugs(AnimNames& names) {
  add(names, {{"TranslateStinger", sprite<stinger>},
              {"MissileArc", sprite<missile>},
              {"MegahornHorn", sprite<megahorn>},
              {"LeechLifeNeedle", sprite<needle>},
              {"TranslateWebThread", sprite<thread>},
              {"StringWrap", sprite<stringWrap>},
              {"SpiderWeb", sprite<spiderWeb>},
              {"TailGlowOrb", sprite<tailGlow>}});
}

}  // namespace gen3
