// Backgrounds that drift over the field, palettes that rotate, and patterns that run over a battler's picture.
#include "gen3/battle_anims/pattern.hpp"
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// Rotates the colours `first` to `last` by one place.
static void rotateColors(AnimColors* colors, int first, int last) {
  // The colour at `last` goes to `first` and the others move up by one. Without colours nothing
  // happens.
  if (colors) std::rotate(colors->begin() + first, colors->begin() + last, colors->begin() + last + 1);
}

// --- over the field

// args: 0 it blows the other way for a foe
static void sandstorm(TaskFlow& f) {
  const int wind = f.args[0] && f.isFoe(f.attacker()) ? 6 : -6;
  int x = 0, y = 0;
  AnimPalette colors;
  // The two weights add up to 16, so the field fades by as much as the sand comes in.
  auto mix = [&](int level) { f.vm->share = {level, 16 - level}; };
  auto drift = [&](int frames) {
    for (; frames > 0; --frames) {
      f.frame();
      x += wind;
      --y;
    }
  };
  mix(0);
  // The painter holds references to these variables, so the loops below move the picture just by
  // changing them.
  f.show(850, [&](AnimPainter& painter) {
    painter.background("SANDSTORM", colors, {.x = double(x), .y = double(y), .share = f.vm->share.value_or(BlendWeights())});
  });
  // 28 frames to fade in, 101 at level 7, 28 to fade out and 2 at level 0.
  for (int level = 1; level <= 7; ++level) {
    drift(4);
    mix(level);
  }
  drift(101);
  for (int level = 6; level >= 0; --level) {
    drift(4);
    mix(level);
  }
  f.frame();
  f.frame();
  // The share belongs to the machine and outlives this task, so it must be given back.
  f.vm->share.reset();
}

// A wave comes from the attacker's side and grows until it covers the field. args: 0 muddy
static void surf(TaskFlow& f) {
  const bool foe = f.isFoe(f.attacker());
  const std::string_view wave = foe ? "SURF_OPPONENT" : "SURF_PLAYER";
  // The wave shows only in the lines from `top` to `bottom`. A foe's starts empty at the upper
  // edge and grows down to 112; the player's starts at 48 to 112 and grows up to 0.
  int x = foe ? -224 : 0, y = foe ? 256 : -48, top = foe ? 0 : 48, bottom = foe ? 0 : 112, level = 0;
  AnimPalette colors;
  if (AnimPack* pack = f.vm->pack) {
    const AnimBackground* background = pack->background(wave);
    if (f.args[0]) colors.base = pack->backgroundColors("MUDDY_WATER");
    // The wave's own colours serve if none are asked for or the muddy ones are missing.
    if (!colors.base && background) colors.base = background->colors;
  }
  f.show(850, [&](AnimPainter& painter) {
    if (top < bottom)
      painter.background(wave, colors,
                         {.x = double(x),
                          .y = double(y + top),
                          .window = {0, float(top), 240, float(bottom - top)},
                          .share = BlendWeights{level, 16 - level}});
  });
  // The first pass must be let in by `n == 1`, as the level is still 0. Later the level falling
  // back to 0 ends the loop.
  for (int n = 1, step = 0; n == 1 || level > 0; ++n) {
    f.frame();
    x += foe ? 2 : -2;
    y += foe ? -1 : 1;
    if (n % 4 == 0) rotateColors(colors.writable(), 1, 7);
    // `step` counts every second frame: the level climbs to 13 by step 13, holds to step 54 and is
    // back at 0 at step 67, which is frame 133.
    if (n % 2) level += ++step <= 13 ? 1 : step > 54 ? -1 : 0;
    if (n == 1) continue;
    if (foe)
      bottom = std::min(bottom + 1, 112);
    else
      top = std::max(top - 1, 0);
  }
  f.frame();
  f.frame();
  f.vm->share.reset();
}

// Rotates the palette of the animation's background until that is removed.
static void cycleBackgroundColors(TaskFlow& f, bool forGood) {
  f.detach();
  // A reference to the machine's palette, not a copy: the background itself must change colour.
  AnimPalette& colors = f.vm->backgroundPalette;
  for (int n = 1;; ++n) {
    f.frame();
    if (n % 4 == 0) {
      rotateColors(colors.writable(), 1, 11);
      // The unfaded colours turn in step with the shown ones, so both keep the same order.
      if (forGood && colors.unfaded) rotateColors(&*colors.unfaded, 1, 11);
    }
    if (f.shouldEnd()) return;
  }
}
static void psychic(TaskFlow& f) { cycleBackgroundColors(f, false); }
static void fadeToWhite(TaskFlow& f) { cycleBackgroundColors(f, true); }

// --- over a battler

static void fallingLines(TaskFlow& f) {
  const auto [x, y] = f.rest(f.attacker());
  Pattern lines(f, f.attacker(), {.layer = "CURSE", .x = 32 - x, .y = 32 - y, .eva = 8, .evb = 12});
  for (int n = 1; n <= 64; ++n) {
    f.frame();
    // 15 steps of -4 and one of 60 add up to 0, so the pattern is back in place every 16 frames,
    // four times in all.
    lines.move(0, n % 16 ? -4 : 60);
  }
}

static void statusCleared(TaskFlow& f) {
  constexpr int SPEED = 0x1A0;  // 1/256 px
  Pattern bubbles(f, f.attacker(), {.layer = "CURE_BUBBLES", .evb = 16});
  int rest = 0;
  auto rise = [&](int frames) {
    for (; frames > 0; --frames) {
      f.frame();
      // Whole pixels are moved and the fraction is kept: 416 moves 1 and leaves 160, then 576
      // moves 2 and leaves 64. Dropping the fraction would slow the bubbles to 1 pixel a frame.
      rest += SPEED;
      bubbles.move(0, rest >> 8);
      rest &= 255;
    }
  };
  for (int level = 1; level <= 10; ++level) {
    rise(3);
    bubbles.mix(level);
  }
  rise(30);
  for (int level = 9; level >= 0; --level) {
    rise(3);
    bubbles.mix(level);
  }
}

// args: 0 the colour stays, 1 a tint instead of grey, 2 its colour
static void metallic(TaskFlow& f) {
  const auto [x, y] = f.rest(f.attacker());
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + f.attacker());
  Pattern shine(f, f.attacker(), {.layer = "METAL_SHINE", .x = 96 - x, .y = 32 - y, .eva = 8, .evb = 12});
  AnimTints& tints = f.vm->tints;
  // Either way only this battler's colours are touched, through its bit in `row`.
  if (f.args[1])
    tints.blend(row, 11, uint16_t(f.args[2]));
  else
    tints.gray |= row;
  for (int n = 1; n <= 96; ++n) {
    f.frame();
    // 31 steps of -4 and one of 124 bring the shine back every 32 frames.
    shine.move(n % 32 ? -4 : 124, 0);
    // After two passes the shine goes, and the colour too unless it is to stay. The last 32 frames
    // only let time pass.
    if (n != 64) continue;
    if (!f.args[0]) {
      // Grey and tint are both undone, so it need not be known here which was used.
      tints.gray &= ~row;
      tints.restore(row);
    }
    shine.remove();
  }
  f.vm->share.reset();
}

void addBackgrounds(AnimNames& names) {
  // The routines are static, so other code reaches them only by the names given here.
  add(names, {},
      {{"LoadSandstormBackground", task<sandstorm>},
       {"CreateSurfWave", task<surf>},
       {"SetPsychicBackground", task<psychic>},
       {"FadeScreenToWhite", task<fadeToWhite>},
       {"DrawFallingWhiteLinesOnAttacker", task<fallingLines>},
       {"StatusClearedEffect", task<statusCleared>},
       {"MetallicShine", task<metallic>}});
}

}  // namespace gen3
