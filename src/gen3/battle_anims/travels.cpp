// Particles that fly from one battler to the other, or fall on one.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames, 5 height of the arc
static void throwProjectile(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  f.fly({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4], .height = f.args[5]});
}

void travelDiagonally(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[5]);
  if (f.args[6]) {
    f.startAtFeet(f.target());
  } else {
    f.startAt(position);
    f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  }
  const auto [x, y] = f.args[6] ? f.feet(position) : f.middle(position);
  f.glide({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4]});
}

// A seed falls at the target's feet and sprouts. args: as those of a projectile
static void leechSeed(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.feet(f.target());
  f.fly({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4], .height = f.args[5]});
  s.visible = false;
  f.wait(10);
  s.visible = true;
  f.play(1);
  f.wait(60);
}

void standAtBattler(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[2]);
  if (f.args[3])
    f.startAtFeet(position);
  else
    f.startAt(position);
  do {
    f.frame();
  } while (!f.frames.ended && !f.turns.ended);
}

// args: 0, 1 offset
static void spinningSparkle(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  f.untilPlayed();
}

// A ball rises, slower and slower, until it is out of sight.
static void ballUp(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  const int aside = f.isFoe(f.attacker()) ? -10 : 5;
  int16_t x = 0, y = 0;
  for (int up = -40; s.y + s.oy >= -32; up += up < -20) {
    f.frame();
    x = s16(x + aside);
    y = s16(y + up);
    f.offset(cdiv(x, 10), cdiv(y, 10));
  }
}

// … and comes down on the target. args: 2 frames, 4, 5 offset at the end
static void ballDown(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.spot();
  const Spot to{x + f.args[4], y + f.args[5]};
  const bool foe = f.isFoe(f.target());
  f.place({s16(to.x + (foe ? -30 : 30)), f.args[5] - (foe ? 80 : 20)});
  f.glide({.to = to, .frames = f.args[2]});
}

void addTravels(AnimNames& names) {
  add(names, {{"ThrowProjectile", sprite<throwProjectile>},
              {"TranslateAnimSpriteToTargetDezLocation", sprite<glideToTarget>},
              {"TravelDiagonally", sprite<travelDiagonally>},
              {"LeechSeed", sprite<leechSeed>},
              {"SpriteOnDezPos", sprite<standAtBattler>},
              {"SpinningSparkle", sprite<spinningSparkle>},
              {"WeatherBallUp", sprite<ballUp>},
              {"WeatherBallDown", sprite<ballDown>}});
}

}  // namespace gen3
