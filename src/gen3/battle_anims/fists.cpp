// Hands, feet and claws.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// args: as those of `travelDiagonally`, but 6 which picture, 7 mirrored for a foe
static void chop(AnimSprite& s, SpriteFlow& f) {
  if (f.args[7] == 1) {
    f.args[1] = int16_t(f.mirrorForFoe(f.args[1]));
    f.args[3] = int16_t(f.mirrorForFoe(f.args[3]));
  }
  f.play(std::exchange(f.args[6], int16_t(0)));
  travelDiagonally(s, f);
}

// args: 0, 1 offset, 2 frames, 3 battler, 4 which picture
static void fist(AnimSprite&, SpriteFlow& f) {
  f.play(f.args[4]);
  f.startAt(f.attackerOrTarget(f.args[3]));
  f.wait(f.args[2]);
}

// Somewhere on the battler's picture, with an impact below. args: 0 battler, 1 frames, 2 which picture; below 0 any
static void fistAnywhere(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]), frames = f.args[1];
  f.play(f.args[2] < 0 ? f.chance(5) : f.args[2]);
  auto within = [&](int room) { return room > 0 ? f.chance(room) : 0; };
  int x = within(f.figure(position).w / 2), y = within(f.figure(position).h / 4);
  if (f.chance(2)) x = -x;
  if (f.chance(2)) y = -y;
  const Spot middle = f.middle(position);
  f.place({middle.x + x, middle.y + y - (f.isFoe(position) ? 0 : 16)});
  auto stay = [frames](AnimSprite&, SpriteFlow& f) {
    for (int left = frames; left > 0; --left) f.frame();
  };
  f.make({.look = "gBasicHitSplatSpriteTemplate", .at = f.spot(), .subpriority = s.subpriority + 1}, stay);
  f.frame();
  stay(s, f);
}

// The hand is raised, then comes down across the target. args: 0, 1 offset, 2 to the right
static void crossChop(AnimSprite&, SpriteFlow& f) {
  const int side = f.args[2] ? 1 : -1;
  f.hFlip = side > 0;
  const auto [x, y] = f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]);
  f.place({x, y});
  f.glide({.to = {x + side * 20, y - 20}, .frames = 30});
  for (int left = 10; left > 0; --left) f.frame();
  f.settle();
  f.glide({.to = {2 * x - f.spot().x, 2 * y - f.spot().y}, .frames = 8});
}

// args: 0, 1 offset, 2 how far, 3 frames, 4 how fast it bobs (1/256), 5 how high
static void slidingKick(AnimSprite& s, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  const auto [x, y] = f.spot();
  Line way({x, y}, {x + f.mirrorForFoe(f.args[2]), y}, f.args[3]);
  int16_t phase = 0;
  for (f.frame(); way.move(s); f.frame()) {
    s.oy += float(Sin(phase >> 8, f.args[5]));
    phase = s16(phase + f.args[4]);
  }
}

// args: 0, 1 offset, 2 which picture, 3 frames
static void spinning(AnimSprite&, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  f.play(f.args[2]);
  f.wait(f.args[3]);
  f.shape({});
  f.wait(20);
}

// args: 0, 1 offset, 2 frames before it comes down
static void stomp(AnimSprite&, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  for (int left = f.args[2]; left >= 0; --left) f.frame();
  f.glide({.to = f.middle(f.target()), .frames = 6});
  f.wait(15);
}

// Left and right in turn. args: 0, 1 offset, 2 frames, 3 which picture
static void armThrust(AnimSprite&, SpriteFlow& f) {
  const bool other = (f.vm->now.turn + !f.isFoe(f.target())) % 2;
  f.offset(other ? -f.args[0] : f.args[0], f.args[1]);
  f.play(f.args[3] + other);
  for (int left = f.args[2]; f.frame() && left > 0;) --left;
}

// args: 0, 1 offset, 2 battler
static void revenge(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.attackerOrTarget(f.args[2]));
  f.play(f.isFoe(f.attacker()));
  f.untilPlayed();
}

static void focusPunch(AnimSprite& s, SpriteFlow& f) {
  do {
    f.frame();
  } while (!f.turns.ended);
  for (int n = 1; n <= 40; ++n, f.frame()) s.ox = float(Sin(n * 40, 2));
}

void addFists(AnimNames& names) {
  add(names, {{"SlideHandOrFootToTarget", sprite<chop>},
              {"JumpKick", sprite<chop>},
              {"BasicFistOrFoot", sprite<fist>},
              {"FistOrFootRandomPos", sprite<fistAnywhere>},
              {"CrossChopHand", sprite<crossChop>},
              {"SlidingKick", sprite<slidingKick>},
              {"SpinningKickOrPunch", sprite<spinning>},
              {"StompFoot", sprite<stomp>},
              {"ArmThrustHit", sprite<armThrust>},
              {"RevengeScratch", sprite<revenge>},
              {"FocusPunchFist", sprite<focusPunch>}});
}

}  // namespace gen3
