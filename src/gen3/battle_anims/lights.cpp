/*
 * Moves the sprites for moves built around light, from stars, confetti and orbs to spotlights and
 * clapping hands, and runs two tasks that shine beams from above. Each routine reads as one
 * sequence: it picks a start, then shifts the sprite a little after each `frame()` until a count,
 * a border or a played list stops it. Many speeds are 1/256 px in 16-bit numbers, shifted down by
 * 8 bits for drawing. Both beam tasks move one background through `Beams` and blend it by the
 * `share` in `vm`, which they reset at the end.
 */
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// --- stars

void twinkle(AnimSprite& s, SpriteFlow& f) {
  f.addTiles(f.chance(4) ? 5 : 4);
  const int down = f.chance(8);
  // Of the values 0 to 7, those from 4 on count upwards, so the star sits between 7 px above its
  // place and 3 px below.
  s.oy = float(down > 3 ? -down : down);
  for (int n = 1; f.frame() && n <= 60; ++n) {
    // It toggles every second frame at first; from frame 30 on it shows in only one frame of four,
    // so it grows fainter.
    if (n >= 30)
      s.visible = (n - 30) % 4 == 0;
    else if (n % 2 == 0)
      s.visible = !s.visible;
  }
}

// A star falls across the picture and leaves smaller ones behind.
static void wishStar(AnimSprite& s, SpriteFlow& f) {
  const int start = f.isFoe(f.attacker()) ? -16 : 256;
  f.place({start, 0});
  int16_t across = 0, fall = 0;
  for (int n = 1; s.x + s.ox + 32 >= 0 && s.x + s.ox + 32 <= 304; ++n) {
    f.frame();
    // This counts 1/16 px, so 72 is 4.5 px a frame: the 288 px from 256 to -32 take 64 frames, and
    // the 65th step ends the loop.
    across += 72;
    fall += 16;
    // `fall` is a speed added to the offset: 0 px for 15 frames, 1 px a frame from the 16th, 2 px
    // from the 32nd.
    f.offset(-f.mirrorForFoe(across >> 4), int(s.oy) + (fall >> 8));
    if (n % 3 == 0)
      f.make({.look = "gMiniTwinklingStarSpriteTemplate",
              .at = {int(s.x + s.ox), int(s.y + s.oy)},
              .subpriority = s.subpriority + 1,
              .counted = true,
              .atOnce = true},
             twinkle);
  }
}

// For `frames` + 1 frames; fractions of a pixel are carried over.
static void climb(AnimSprite& s, int frames, int speed, const std::function<void()>& above = {}) {
  int rest = 0;
  for (; frames >= 0; --frames) {
    AnimFlow::frame();
    // At speed 0x180 the first frame moves 1 px and keeps 128; the second reaches 512, moves 2 px
    // and keeps 0.
    const int way = s16(rest + speed);
    s.oy -= float(way >> 8);
    rest = way & 255;
    if (above) above();
  }
  // Hidden here because the first green star outlives its climb while it waits for its followers.
  s.visible = false;
}

// A green star rises, and two others behind it. args: 0 frames, 1 speed (1/256 px)
static void greenStar(AnimSprite& s, SpriteFlow& f) {
  const int aside = f.chance(64), frames = f.args[0], speed = f.args[1];
  const auto [x, y] = f.feet(f.attacker());
  f.place({x + (aside > 31 ? 32 - aside : aside), y + 32});
  int followers = 0;
  climb(s, frames, speed, [&] {
    // The followers are due once the star is more than 8 and 16 px up; the loop makes both if one
    // step passes both marks.
    while (followers < 2 && s.oy < -8 * float(followers + 1)) {
      ++followers;
      // The follower runs on its own, so it copies `followers`, here 1 or 2, as its list; through
      // a reference it could see a later count.
      f.make({.look = "gGreenStarSpriteTemplate", .at = f.spot(), .subpriority = s.subpriority + 1, .atOnce = true},
             [=](AnimSprite& s, SpriteFlow& f) {
               f.play(followers);
               climb(s, frames, speed);
             });
    }
  });
  f.frame();
  f.waitForChildren();
}

// Confetti from one of the edges. args: 0 from the right one
static void confetti(AnimSprite& s, SpriteFlow& f) {
  f.addTiles(f.chance(12));
  // Odd numbers are added to the base and even ones subtracted, so one draw gives both sign and
  // size.
  auto spread = [](int base, int by) { return by % 2 ? base + by : base - by; };
  int across = spread(0x5E0, f.chance(512)), up = spread(0x480, f.chance(256));
  f.place({f.args[0] ? 248 : -8, 104});
  for (int n = 1; f.frame() && n < 31; ++n) {
    f.offset(int(s.ox) + (f.args[0] ? -(across >> 8) : across >> 8), int(s.oy) - (up >> 8));
    across = std::max(across - 22, 0);
    // The climb turns into a fall: 0x480 is used up after 24 frames, and then -48 >> 8 is -1,
    // which moves the piece 1 px down.
    up = s16(up - 48);
  }
}

// An orb circles the attacker, wider and narrower again. args: 0 frames of each, 1 angle
static void reversalOrb(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  uint8_t angle = uint8_t(f.args[1]);
  int16_t wide = 0, high = 0;
  const int before = AnimPlaces::SUBPRIORITY[size_t(f.attacker())], half = f.args[0];
  for (int n = 1;; ++n, f.frame()) {
    f.offset(Sin(angle, wide >> 8), Cos(angle, high >> 8));
    angle += 9;
    s.subpriority = before + (angle < 64 || angle > 195 ? -1 : 1);
    const int way = n <= half ? 1 : -1;
    // The ring grows by 4 px aside and 1 px in height each frame. `half` must stay below 32, since
    // 32 * 0x400 no longer fits in 16 bits and would turn negative.
    wide = s16(wide + way * 0x400);
    high = s16(high + way * 0x100);
    if (n >= 2 * half) return;
  }
}

// args: 0 height, 1 list
static void sweetPetal(AnimSprite& s, SpriteFlow& f) {
  const bool foe = f.isFoe(f.attacker());
  f.place(foe ? Spot{240, f.args[0] - 30} : Spot{0, f.args[0]});
  f.play(f.args[1]);
  int angle = 0;
  while (f.frame()) {
    // Own petals go right and rise, a foe's go left and sink. At 5 px a frame they reach the other
    // edge after 48 frames and end on the 49th.
    s.x += float(f.mirrorForFoe(5));
    s.y -= float(f.mirrorForFoe(1));
    if (s.x < 0 || s.x > 240) return;
    angle += 3;
    s.oy = float(foe ? Cos(angle, 16) : Sin(angle, 16));
  }
}

// An orb leaps out of the attacker and is swallowed. args: 0, 1 offset
static void swallowOrb(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  const int mouth = f.middle(f.attacker()).y;
  int16_t speed = 0x900;
  // The first step of 9 px must bring the orb level with `mouth` or above it, or the loop ends at
  // once. The speed reaches 0 after 24 frames, then the orb falls back.
  do {
    f.frame();
    s.oy -= float(speed >> 8);
    speed -= 96;
  } while (s.y + s.oy <= float(mouth));
}

// An orb leaps up from one of the two battlers that share their HP. args: 0 offset, 1 how high it begins, 2 from the target
static void painOrb(AnimSprite& s, SpriteFlow& f) {
  if (f.args[2] == 0) f.place(f.middle(f.attacker()));
  s.x += f.args[0];
  s.y += f.args[1];
  int16_t x = 0x80, y = 0x300;
  bool bounced = false;
  while (!f.frames.ended) {
    f.frame();
    f.offset(x >> 8, int(s.oy) + (y >> 8));
    // It bounces once, with two thirds of its speed. With -24 in args[1] the offset passes 24 px
    // on the 7th frame, at 30; y turns from 1536 to -1024.
    if (!bounced && s.oy > -f.args[1]) {
      y = s16(cdiv(-y, 3) * 2);
      bounced = true;
    }
    x += 192;
    y += 128;
  }
}

// --- spotlights: holes in the darkness over the field

static void openLight(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.target());
  s.hole = true;
  s.visible = false;
  f.frame();
  s.visible = true;
  while (!f.turns.ended) f.frame();
}
static void closeLight(AnimSprite& s, SpriteFlow& f) {
  f.turn(1, false);
  do {
    f.frame();
  } while (!f.turns.ended);
  s.visible = false;
  f.frame();
}

// The light swings to both sides. args: 0, 1 offset
static void spotlight(AnimSprite& s, SpriteFlow& f) {
  openLight(s, f);
  int16_t x = 0;
  // 21 * 117 is 2457, or 9 px to the right; the middle leg ends at -2340, drawn as -10 px; the
  // last leaves 117, which is 0 px again.
  for (const auto& [frames, speed] : {std::pair(21, 117), {41, -117}, {21, 117}})
    for (int n = 0; n < frames; ++n) {
      f.frame();
      x = s16(x + speed);
      f.offset(x >> 8, 0);
    }
  f.frame();
  closeLight(s, f);
}
// args: as above, 2 frames
static void flatterLight(AnimSprite& s, SpriteFlow& f) {
  openLight(s, f);
  for (int left = f.args[2]; left > 0; --left) f.frame();
  closeLight(s, f);
}

// One of two hands. args: 0, 1 offset, 2 the right one, 3 at the target, 4 times
static void clap(AnimSprite& s, SpriteFlow& f, bool sounds) {
  if (f.args[3] == 0) f.place(f.feet(f.attacker()));
  s.x += f.args[0];
  s.y += f.args[1];
  f.addTiles(16);
  const bool left = f.args[2] == 0;
  const float step = left ? 2 : -2;
  f.hFlip = left;
  s.ox = -6 * step;
  bool apart = false;
  int claps = f.args[4];
  // The hands start 12 px out and move 2 px a frame, so a clap takes 12 frames and counts only
  // when they are apart again. Whole steps keep the exact comparisons valid.
  do {
    f.frame();
    s.ox += apart ? -step : step;
    if (!apart && s.ox == 0) {
      apart = true;
      if (sounds && left) f.sound("SE_M_ENCORE");
    } else if (apart && s.ox == -6 * step) {
      apart = false;
      --claps;
    }
  } while (claps > 0);
}
static void clappingHand(AnimSprite& s, SpriteFlow& f) { clap(s, f, true); }
static void lightHand(AnimSprite& s, SpriteFlow& f) {
  s.hole = true;
  clap(s, f, false);
}

// --- light from above: one background, moved for each beam

struct Beams {
  // The painter keeps `this` and reads `x` and `share` whenever it draws, so the object must stay
  // in place, uncopied, while the background is shown.
  explicit Beams(TaskFlow& f, int eva, int evb) : f_(f) {
    mix(eva, evb);
    f.show(850, [this](AnimPainter& painter) { painter.background("MORNING_SUN", colors_, {.x = double(x), .share = f_.vm->share}); });
  }
  void mix(int eva, int evb) { f_.vm->share = {eva, evb}; }
  int x = 0;

 private:
  TaskFlow& f_;
  AnimPalette colors_;
};

static void morningSun(TaskFlow& f) {
  Beams sun(f, 0, 16);
  const int first = sun.x = f.isFoe(f.attacker()) ? -135 : -10;
  // Each value places the beam after it, so the four shine at 0, -24, 24 and -4 from `first`. The
  // move comes at level 0, when the beam can't be seen.
  for (const int next : {-24, 24, -4, 0}) {
    f.sound("SE_M_MORNING_SUN");
    for (int level = 1; level <= 12; ++level) {
      f.frame();
      f.frame();
      sun.mix(level, 16 - level);
    }
    for (int level = 11; level >= 0; --level) {
      f.frame();
      sun.mix(level, 16 - level);
    }
    sun.x = first + next;
    for (int wait = next ? 4 : 1; wait > 0; --wait) f.frame();
  }
  f.vm->share.reset();
}

static void doomDesire(TaskFlow& f) {
  Beams sun(f, 3, 13);
  const bool own = !f.isFoe(f.target());
  const int first = sun.x = own ? -10 : -135;
  int level = 0;
  for (const int beam : {120, 80, 40, 0}) {
    f.frame();
    sun.x = first + (own ? -beam : beam);
    do {
      f.frame();
      // The light keeps its 3 while the share of what lies below drops to 5 and returns to 13. As
      // `level` starts at 0, the first beam gets to 5 in one step, later ones in 8.
      sun.mix(3, level = std::max(level - 1, 5));
    } while (level > 5);
    for (int wait = beam ? 1 : 51; wait > 0; --wait) f.frame();
    do {
      f.frame();
      sun.mix(3, ++level);
    } while (level < 13);
  }
  f.frame();
  f.frame();
  f.vm->share.reset();
}

void addLights(AnimNames& names) {
  add(names,
      {{"WishStar", sprite<wishStar>},
       {"GreenStar", sprite<greenStar>},
       {"FlatterConfetti", sprite<confetti>},
       {"ReversalOrb", sprite<reversalOrb>},
       {"SweetScentPetal", sprite<sweetPetal>},
       {"SwallowBlueOrb", sprite<swallowOrb>},
       {"PainSplitProjectile", sprite<painOrb>},
       {"Spotlight", sprite<spotlight>},
       {"FlatterSpotlight", sprite<flatterLight>},
       {"ClappingHand", sprite<clappingHand>},
       {"ClappingHand2", sprite<lightHand>}},
      {{"MorningSunLightBeam", task<morningSun>},
       {"DoomDesireLightBeam", task<doomDesire>},
       {"CreateSpotlight", task<doNothing>},
       {"RemoveSpotlight", task<doNothing>}});
}

}  // namespace gen3
