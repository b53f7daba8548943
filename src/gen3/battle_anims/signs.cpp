// Signs at a battler: eyes, hands, paws, a magnifying glass, a cross.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// args: 0, 1 offset, 2 up (0), down (1) or straight
static void noise(AnimSprite&, SpriteFlow& f) {
  // In 1/256 px: 2.5 px with each frame, so after 13 moves the line is about 32 px away.
  const int up = f.args[2] == 0 ? -0x280 : f.args[2] == 1 ? 0x280 : 0;
  const auto [x, y] = f.feet(f.attacker());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  f.hFlip = f.isFoe(f.attacker());
  f.vFlip = up > 0;
  if (!up) f.play(1);
  for (int n = 1; f.frame() && n < 14; ++n) f.offset(f.mirrorForFoe(0x280) * n >> 8, up * n >> 8);
}

// --- eyes

static void eye(AnimSprite&, SpriteFlow& f) {
  // With 36 frames for each eye and a new pair every 4, about nine pairs are seen at once.
  for (int left = 37; left > 1; --left) f.frame();
}

// Pairs of eyes on the way from the attacker's to the target.
static void glare(TaskFlow& f) {
  constexpr int LAST = 12;
  const int aside = f.figure(f.attacker()).h / 4;
  const Spot middle = f.middle(f.attacker()), from{middle.x + f.mirrorForFoe(aside), middle.y - aside}, to = f.middle(f.target());
  // The way is divided by 11, not 12, in 1/256 px. From 40 to 150 a step is 10 px: n = 3 gives 70
  // and n = 11 gives 150. The twelfth takes `to` itself, so no rounding is left at the end.
  auto between = [](int from, int to, int n) { return n == LAST ? to : (from * 256 + n * cdiv((to - from) * 256, LAST - 1)) >> 8; };
  for (int n = 0; n <= LAST; ++n) {
    for (int left = 4; left > 0; --left) f.frame();
    // The two eyes of a pair lie on a slant, as `by` goes to both x and y.
    for (const int by : {-3, 3})
      f.make(
          {.look = "gGlareEyeDotSpriteTemplate", .at = {between(from.x, to.x, n) + by, between(from.y, to.y, n) + by}, .subpriority = 35},
          eye);
  }
  f.frame();
  f.waitForChildren();
}

// --- missiles

// args: 0, 1 first place, 2, 3 last place, 4 frames
static void pawprint(AnimSprite& s, SpriteFlow& f) {
  f.place({f.args[0], f.args[1]});
  Line way(f.spot(), {f.args[2], f.args[3]}, f.args[4], 4);
  do {
    f.frame();
  } while (way.move(s));
  // One more frame, so that the last place is seen as well.
  f.frame();
}

// A ball sets off slowly, and flickers at the target.
static void barrage(TaskFlow& f) {
  const Spot target = f.middle(f.target()), to{target.x, target.y + f.figure(f.target()).h / 4};
  const bool foe = f.isFoe(f.attacker());
  f.make(
      {.look = "gBarrageBallSpriteTemplate", .at = f.middle(f.attacker()), .subpriority = AnimPlaces::SUBPRIORITY[size_t(f.target())] - 5},
      [to, foe](AnimSprite& s, SpriteFlow& f) {
        if (foe) f.turn(1);
        Arc way(f.spot(), to, 16, -32);
        // The slow start: 15 frames make only 8 moves, on the odd ones. After that it moves with
        // every frame.
        for (int n = 1; n < 16; ++n) {
          f.frame();
          if (n % 2) way.move(s);
        }
        do {
          f.frame();
        } while (way.move(s));
        // Two frames hidden, two visible, eight times over.
        for (int n = 1; n <= 16; ++n) {
          f.frame();
          f.frame();
          s.visible = n % 2 == 0;
        }
      });
  // Without a ball there is nothing to wait for.
  if (!f.children()) return;
  f.frame();
  f.waitForChildren();
  f.frame();
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void meteor(AnimSprite& s, SpriteFlow& f) {
  // Both offsets are mirrored by the side of the target, so the way between them is too.
  const int side = f.isFoe(f.target()) ? 1 : -1, wayX = side * (f.args[2] - f.args[0]), wayY = f.args[3] - f.args[1];
  s.x += float(side * f.args[0]);
  s.y += f.args[1];
  for (int n = 0;; ++n) {
    f.frame();
    // Worked out from the start each time, so rounding does not add up: for 40 px in 20 frames, n
    // = 5 gives 10 px. `args[4]` is the divisor and must not be 0.
    f.offset(cdiv(wayX * n, f.args[4]), cdiv(wayY * n, f.args[4]));
    // On every second frame it leaves a star where it is now, hence the offset is added to the
    // place.
    if (n % 2 == 0)
      f.make({.look = "gMiniTwinklingStarSpriteTemplate", .at = {int(s.x + s.ox), int(s.y + s.oy)}, .subpriority = 5}, twinkle);
    if (n >= f.args[4]) return;
  }
}

// args: 0, 1 offset
static void knockOffSign(AnimSprite& s, SpriteFlow& f) {
  const int side = f.isFoe(f.target()) ? 1 : -1;
  s.x += float(side * f.args[0]);
  s.y += f.args[1];
  if (side < 0) f.turn(1);
  // A full turn is 256, so 192 is the top of a circle of 20 px. It goes round by 11 a frame,
  // clockwise for a foe and the other way for the player's side, until its pictures have run out.
  for (int angle = 192; f.frame() && !f.frames.ended;) {
    angle += side * 11;
    f.offset(Cos(angle, 20), Sin(angle, 20));
  }
}

// --- hands

// A hand swings back and slaps. args: 0 battler, 1 from its right, 2 times
static void slap(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]), side = f.args[1] ? 1 : -1;
  const AnimFlow::Box box = f.box(position);
  f.addTiles(16);
  f.hFlip = side < 0;
  f.place({side < 0 ? box.left - 8 : box.right + 8, f.middle(position).y});
  // Counted outwards from the battler: a positive `by` moves the hand away, a negative one towards
  // it.
  auto move = [&](int frames, int by) {
    for (; frames > 0; --frames) {
      f.frame();
      s.ox += float(by * side);
    }
  };
  // Swings back 12 px at half speed, since each pixel takes two frames.
  for (int n = 0; n < 12; ++n) {
    f.frame();
    move(1, 1);
  }
  move(8, 0);
  // In by 6 × 4 = 24 px and out by 8 × 3 = 24 px: each slap ends where it began, so they can be
  // repeated. There is at least one.
  for (int left = std::max<int>(f.args[2], 1); left > 0; --left) {
    move(6, -4);
    move(8, 3);
  }
}

// args: 0 battler, 1 frames between blinks, 2 how many
static void exclamation(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  // Above the picture, but never so high that it leaves the screen's top edge behind: y is at
  // least 8.
  f.place({f.middle(position).x, std::max(f.box(position).top, 8)});
  // Only hiding counts as a blink, and it leaves the loop hidden. With 2 it hides, shows and hides
  // again; even with 0 it is seen for one interval.
  for (int blinks = 0; blinks < f.args[2] || s.visible;) {
    for (int left = std::max<int>(f.args[1], 1); left > 0; --left) f.frame();
    s.visible = !s.visible;
    blinks += !s.visible;
  }
}

// Two hands meet and clap. args: 0 the right one
static void clap(AnimSprite& s, SpriteFlow& f) {
  const int side = f.args[0] ? -1 : 1;
  f.hFlip = side > 0;
  // The hands start 20 px left and right of the middle, and `side` mirrors all their moves, up and
  // down as well.
  f.place({120 - 20 * side, 56});
  auto swing = [&](int from, int to, int by) {
    for (int n = from; n <= to; ++n) {
      f.frame();
      s.y += float(by * side);
      // 10 × n runs through half a turn by n = 12, so the hand bows inwards; from 13 on the sine
      // is negative and it swings outwards.
      s.ox = float(side * (sine(10 * n) >> 3));
      // Only the last swing, from 13 to 18, gets this far, so the picture changes once.
      if (n == 15) f.addTiles(16);
    }
  };
  auto wait = [&](int frames) {
    for (; frames > 0; --frames) f.frame();
  };
  for (int n = 0; n < 9; ++n) {
    f.frame();
    s.y -= float(2 * side);
    s.x -= float(n % 2 * 2 * side);
  }
  wait(4);
  swing(1, 12, 3);
  wait(2);
  swing(1, 12, -3);
  swing(13, 18, 3);
  // For the left hand: x has gone from 100 to 92 and its offset is -31. 54 + 2 px bring it to 117,
  // the other one to 123, both at height 56; then they part by 15 px each.
  for (const auto& [frames, by] : {std::pair(9, 6), {1, 2}, {5, -3}})
    for (int left = frames; left > 0; --left) {
      f.frame();
      s.x += float(by * side);
    }
}

// --- signs

// It moves to the corners of a battler's picture, then to its centre, and fades. args: 0 battler, 1 offset at the attacker
static void magnifier(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  const auto [x, y] = f.middle(position);
  const auto [left, top, right, bottom] = f.box(position);
  if (f.args[0] == 0) f.place({x, y + f.args[1]});
  f.hFlip = f.isFoe(position);
  s.priority = f.layer(position);
  s.blended = true;
  const struct {
    Spot to;
    int frames, rests;
  } LOOKS[] = {{{right - 4, bottom - 4}, 12, 4}, {{right - 4, top + 4}, 12, 4},    {{left + 4, bottom - 4}, 12, 4},
               {{left + 4, top - 4}, 12, 4},     {{right - 4, bottom - 4}, 24, 0}, {{x, y}, 6, 0}};
  for (const auto& [to, frames, rests] : LOOKS) {
    f.frame();
    // Each leg starts from where the last one was settled, so `f.settle()` below must come before
    // the next.
    Line way(f.spot(), to, frames);
    do {
      f.frame();
    } while (way.move(s));
    f.settle();
    for (int wait = rests; wait > 0; --wait) f.frame();
  }
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    // The weights change in turn: 15/0, 15/1, 14/1 and so on to 0/16.
    f.vm->share = {16 - (n + 1) / 2, n / 2};
  }
  s.visible = false;
  f.frame();
}

// A cross drops on the target, bounces twice and flickers away.
static void block(AnimSprite& s, SpriteFlow& f) {
  const bool foe = f.isFoe(f.target());
  s.subpriority = AnimPlaces::SUBPRIORITY[size_t(f.target())] + (foe ? 2 : -2);
  s.oy = foe ? -96 : -144;
  do {
    f.frame();
    // 10 px a frame, stopped at 0 so that it lands exactly: 10 frames from -96, 15 from -144.
    s.oy = std::min(s.oy + 10, 0.f);
  } while (s.oy < 0);
  f.sound("SE_M_SKETCH", AnimVm::PAN_TARGET);
  // Half a turn of the sine is one bounce, here 32 px high.
  for (int angle = 4; angle <= 128; angle += 4) {
    f.frame();
    s.oy = float(-(sine(angle) >> 3));
  }
  f.sound("SE_M_SKETCH", AnimVm::PAN_TARGET);
  for (int angle = 6; angle <= 132; angle += 6) {
    f.frame();
    // The steps of 6 miss 128; 132 would give a negative sine and push the cross below its resting
    // place. This bounce is half as high.
    s.oy = float(-(sine(std::min(angle, 128)) >> 4));
  }
  for (int left = 9; left > 0; --left) f.frame();
  f.sound("SE_M_LEER", AnimVm::PAN_TARGET);
  // Hidden on odd counts, so the seventh leaves it hidden.
  for (int n = 1; n <= 7; ++n) {
    for (int left = 9; left > 0; --left) f.frame();
    s.visible = n % 2 == 0;
  }
}

// It fades in and out above the attacker.
static void recycle(AnimSprite&, SpriteFlow& f) {
  f.place({f.middle(f.attacker()).x, std::max(f.box(f.attacker()).top, 16)});
  f.vm->share = {0, 16};
  // Two frames for each step, so fading in takes 64 frames, and fading out as many.
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    f.frame();
    f.vm->share = {(n + 1) / 2, 16 - n / 2};
  }
  for (int left = 10; left > 0; --left) f.frame();
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    f.frame();
    f.vm->share = {16 - (n + 1) / 2, n / 2};
  }
  f.frame();
}

void addSigns(AnimNames& names) {
  // The first list drives a sprite that is already there; the two tasks in the second make their
  // own.
  add(names,
      {{"RoarNoiseLine", sprite<noise>},
       {"GlareEyeDot", sprite<eye>},
       {"AssistPawprint", sprite<pawprint>},
       {"MeteorMashStar", sprite<meteor>},
       {"KnockOffStrike", sprite<knockOffSign>},
       {"SmellingSaltsHand", sprite<slap>},
       {"SmellingSaltExclamation", sprite<exclamation>},
       {"HelpingHandClap", sprite<clap>},
       {"ForesightMagnifyingGlass", sprite<magnifier>},
       {"BlockX", sprite<block>},
       {"Recycle", sprite<recycle>}},
      {{"GlareEyeDots", task<glare>}, {"BarrageBall", task<barrage>}});
}

}  // namespace gen3
