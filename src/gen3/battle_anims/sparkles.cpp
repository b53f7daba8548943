// Small lights: stars, the moon, sleep, energy.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// args: 0, 1 offset, 2 from the target, 3, 4 speed (1/256 px), 5 frames
static void grantingStar(AnimSprite&, SpriteFlow& f) {
  // With args[2] other than 0 the star keeps the spot it already has, and the offset below counts
  // from there.
  if (f.args[2] == 0) f.place(f.middle(f.attacker()));
  f.place(f.offsetTowardsTarget(f.spot(), f.args[0], f.args[1]));
  f.drift({.frames = f.args[5], .x = f.args[3], .y = f.args[4]});
}

// args: as above, 2 battler, 6 at the centre of its picture
static void sparklingStar(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[2]);
  if (f.args[6])
    f.startAt(position);
  else
    f.startAtFeet(position);
  f.drift({.frames = f.args[5], .x = f.args[3], .y = f.args[4]});
}

// It rises ever faster. args: 0, 1 offset
static void sleepLetter(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  if (f.isFoe(f.attacker())) f.turn(1);
  // `up` is the sum of the numbers before n, n * (n - 1) / 2, so the height grows as a square
  // while the way sideways grows evenly. At n = 60 it is 1770, which puts the letter 44 px up and
  // 12 px to the side.
  for (int n = 0, up = 0; n <= 60; up += n++) {
    f.frame();
    f.offset(cdiv(f.mirrorForFoe(2) * n, 10), -(up / 40));
  }
}

// --- they stay until `moonlight` removes them

static void shine() {
  while (true) AnimFlow::frame();
}

// args: 0, 1 where on the screen
static void moon(AnimSprite& s, SpriteFlow& f) {
  f.place({f.args[0], f.args[1]});
  s.w = s.h = 64;
  shine();
}

// args: 0 offset, 1 row
static void moonSparkle(AnimSprite& s, SpriteFlow& f) {
  f.place({f.feet(f.attacker()).x + f.args[0], f.args[1]});
  for (int left = 120; left > 0; --left) {
    f.frame();
    f.frame();
    ++s.y;
  }
  shine();
}

static void moonlight(TaskFlow& f) {
  constexpr uint16_t PALE = Palette::rgb(27, 29, 31);
  AnimVm& vm = *f.vm;
  const uint32_t sky = AnimTints::bit(AnimTints::BACKDROP);
  uint32_t both = 0, lights = 0;
  for (const BattlerKey side : {ON_PLAYERS_SIDE, ON_FOES_SIDE}) both |= AnimTints::bit(AnimTints::BATTLERS + vm.at(side));
  for (const char* tag : {"MOON", "GREEN_SPARKLE"})
    if (vm.pack) lights |= AnimTints::bit(vm.tints.rowOf(vm.pack->tag(tag)));
  vm.tints.beginFade(both | lights, 0, 0, 16, PALE);
  // The sky has full strength from the first step and only its colour changes, from nearly black
  // to pale. At n = 15 it is (24, 26, 28); the last step sets PALE itself, the colour from which
  // the fade below goes back.
  for (int n = 1; n <= 16; ++n, f.frame()) vm.tints.blend(sky, 16, n < 16 ? Palette::rgb(13 * n >> 3, 14 * n >> 3, 15 * n >> 3) : PALE);
  while (vm.tints.isFading()) f.frame();
  // The lights wait in `shine` without end, so they must be released from here. This comes after
  // the fade, when they have the colour of the sky and can go unnoticed.
  for (size_t i = 0; i < vm.sprites.size(); ++i) {
    AnimSprite& one = vm.sprites[i];
    const Value look = Value(one.row)["template"];
    if (one.active && (look == "gMoonSpriteTemplate" || look == "gMoonlightSparkleSpriteTemplate")) vm.sprites.release(one);
  }
  for (int left = 31; left > 0; --left) f.frame();
  // The rows of the lights are left out, as their sprites are gone.
  vm.tints.beginFade(sky | both, 0, 16, 0, PALE);
  do {
    f.frame();
  } while (vm.tints.isFading());
}

// --- energy

// It rises in jerks. args: 0 battler, 1, 2 offset, 3 frames of a jerk
static void rise(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attackerOrTarget(f.args[0]));
  f.place({x + f.args[1], y + f.args[2]});
  // With args[3] = 3 the steps are 1, 2, 3 and then 1 px, as n goes back to 0 on the fourth frame:
  // 7 px in four frames.
  for (int n = 0; !f.frames.ended;) {
    f.frame();
    if (++n > f.args[3]) {
      n = 0;
      --s.y;
    }
    s.y -= float(n);
  }
}

// A sphere that blinks, more and more slowly.
static void sharpen(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x, y - 12});
  // Two blinks are made at each distance, then the distance grows by a frame: frames 2, 4, 7, 10,
  // 14 and so on. It passes 16 after 270 frames, and the sphere ends only at a moment when it is
  // invisible, so that it doesn't vanish in plain sight.
  int between = 2, shown = 0;
  for (int n = 0, blinks = 0;;) {
    f.frame();
    if (++n >= between) {
      n = 0;
      s.visible = !s.visible;
      if (s.visible && ++shown % 2 == 0) f.sound("SE_M_SWAGGER2");
      if (++blinks == 2) {
        blinks = 0;
        ++between;
      }
    }
    if (f.frames.ended && between > 16 && !s.visible) return;
  }
}

// --- changes of type

// args: 0, 1 offset
static void conversion(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attacker());
  f.place({x + f.args[0], y + f.args[1]});
  while (!f.shouldEnd()) f.frame();
}

// args: as above, 2 frames before it moves to the attacker
static void conversionBack(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.target());
  f.frame();
  // The animation stands still during the wait and goes on with the glide.
  f.frames.paused = true;
  for (int left = f.args[2]; left != 0; --left) f.frame();
  f.frames.paused = false;
  f.glide({.to = f.middle(f.attacker()), .frames = 30});
}

void addSparkles(AnimNames& names) {
  add(names,
      {{"GrantingStars", sprite<grantingStar>},
       {"SparklingStars", sprite<sparklingStar>},
       {"SleepLetterZ", sprite<sleepLetter>},
       {"Moon", sprite<moon>},
       {"MoonlightSparkle", sprite<moonSparkle>},
       {"EndureEnergy", sprite<rise>},
       {"SharpenSphere", sprite<sharpen>},
       {"Conversion", sprite<conversion>},
       {"Conversion2", sprite<conversionBack>}},
      {{"MoonlightEndFade", task<moonlight>}});
}

}  // namespace gen3
