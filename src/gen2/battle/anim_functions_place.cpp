// Objects that stay in place: they circle it, bounce, shake, and change what they show.
#include "gen2/battle/anim_functions.hpp"

namespace gen2 {
namespace place_functions {  // a namespace of its own: other files have functions with the same names
namespace {

using Pool = AnimObjects;
using Object = AnimObject;

// Shows its frameset until something else sets a state other than 0, then goes.
void null(Pool&, Object& o) {
  if (o.jt) o.deinit();
}

void moveInCircle(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    // Bit 7 starts it half a turn on, so two objects can circle opposite each other. It is cleared
    // at once because param is the radius from here on.
    o.var1 = o.param & 0x80 ? 0x20 : 0;
    o.param &= 0x7f;
  }
  circle(o, o.var1++, o.param);
}

void razorWind(Pool& pool, Object& o) {
  moveInCircle(pool, o);
  // On top of the step that moveInCircle has already taken: 16 a frame, a quarter of a turn.
  o.var1 += 0x0f;
}

// Each bounce is half a turn, and param is what it loses in height. With 0x18 the heights are
// 0x48, 0x30 and 0x18, and the third landing removes it. With 0 it would bounce forever.
void drop(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0x30;
    o.var2 = 0x48;
  }
  o.yOffset = sine(o.var1++, o.var2);
  if (o.var1 % 64) return;
  o.var1 = 0x20;
  // Tested before the subtraction, which could otherwise wrap below 0 to a huge height.
  if (o.var2 <= o.param) return o.deinit();
  o.var2 -= o.param;
}

// The low nibble is the distance, the high one the frames to wait between two flips. With 0x24 it
// stands 4 pixels off and changes sides every third frame.
void shake(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0;
    o.xOffset = o.param & 0x0f;
  }
  if (o.jt == 2) return o.deinit();
  if (o.jt != 1) return;
  if (o.var1) {
    --o.var1;
    return;
  }
  o.var1 = o.param >> 4;
  o.xOffset = -o.xOffset;
}

// Falls half a pixel a frame, with var1 as the fraction, and jumps 16 pixels sideways and back.
// From 0 it takes 112 frames to reach 0x38.
void powder(Pool&, Object& o) {
  if (o.yOffset >= 0x38) return o.deinit();
  add16(o.yOffset, o.var1, 0x80);
  o.xOffset ^= 0x10;
}

void recover(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    // The high nibble is the radius and the low one the starting angle in steps of 8. Both are
    // read before param becomes the toggle that shrinks the radius every second frame: 0x42 starts
    // at radius 64, angle 16, and lasts 128 frames.
    o.var2 = o.param & 0xf0;
    o.var1 = (o.param & 0x0f) * 8;
    o.param = 1;
  }
  if (!o.var2) return o.deinit();
  circle(o, o.var1++, o.var2);
  o.param ^= 1;
  if (o.param) --o.var2;
}

void thunderWave(Pool& pool, Object& o) {
  if (o.jt == 3) return o.deinit();
  if (o.jt != 1) return;
  // Leaves state 1 at once, so the frameset is not restarted on the following frames.
  o.incJt();
  o.reinit(pool.framesetId(framesets::THUNDER_WAVE_EXTRA));
}

// Claws and teeth: they swing shut, stand still for five frames, and swing back. True: this frame swings, from the angle `var1`.
bool snaps(Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = o.param & 0x80 ? 0x30 : 0x10;
    o.param &= 0x7f;
  }
  if (o.jt == 1) return true;
  // States 2 to 6 are the five still frames, and 6 leads back to the swing in 1.
  if (o.jt <= 6) o.jt = o.jt == 6 ? 1 : o.jt + 1;
  return false;
}

// The step must bring var1 exactly onto a multiple of 32, or the swing would not end. From 0x10 a
// step of 1 takes 16 frames, a step of 2 takes 8.
void snapped(Object& o, int step) {
  o.var1 += step;
  if (o.var1 % 32 == 0) o.incJt();
}

void clampEncore(Pool&, Object& o) {
  // Has to come before snaps, which leaves state 0 in this same frame. The pair of framesets is
  // counted from this saved one, as reinit below replaces the current one.
  if (o.jt == 0) o.var2 = o.framesetId;
  if (!snaps(o)) return;
  o.xOffset = sine(o.var1, o.param);
  o.reinit(o.var2 + (isNegative(o.xOffset) ? 0 : 1));
  snapped(o, 1);
}

void bite(Pool& pool, Object& o) {
  if (!snaps(o)) return;
  o.yOffset = sine(o.var1, o.param);
  o.reinit(pool.framesetId(isNegative(o.yOffset) ? framesets::BITE_1 : framesets::BITE_2));
  snapped(o, 2);
}

// Closes in on the centre along the fixed angle param. The radius is var1 with var2 as its
// fraction, and shrinks from 40 by half a pixel a frame.
void solarBeam(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0x28;
    o.var2 = 0;
  }
  circle(o, o.param, o.var1);
  if (!o.var1) return o.deinit();
  add16(o.var1, o.var2, -0x80);
}

void wrap(Pool&, Object& o) {
  if (o.jt != 1) return;
  o.reinit(o.framesetId + 1);
  o.incJt();
  o.var1 = 8;
}

void moveUp(Pool&, Object& o) {
  // yOffset is a byte, so going up from 0 wraps to 0xff and below. The test for 0 lets it start,
  // and past 0xd8, 40 pixels up, it is removed.
  if (o.yOffset && o.yOffset < 0xd8) return o.deinit();
  o.yOffset -= o.param;
}

void sound(Pool& pool, Object& o) {
  if (o.jt == 0) {
    // Mirrors the fan for the enemy's attack: 0 and 2 change places, 1 stays in the middle. It
    // must be done before param picks the frameset.
    if (!pool.env.playerAttacks()) o.param = 2 - o.param;
    o.incJt();
    o.var1 = 8;
    return o.reinit(uint8_t(pool.framesetId(framesets::SOUND_1) + o.param));
  }
  if (!o.var1) return o.deinit();
  --o.var1;
  o.xOffset = sine(o.var2, 0x10);
  o.var2 += 2;
  // The middle one moves only sideways, the outer two on opposite diagonals.
  if (o.param != 1) o.yOffset = o.param ? o.xOffset : -o.xOffset;
}

void dizzy(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = o.framesetId;
    o.reinit(o.var1 + (o.param >> 7));
    o.param &= 0x7f;
  }
  uint8_t angle = o.param++;
  circle(o, angle, 0x10, 2);
  // Swaps the two framesets at each half turn: angle 32 shows the second, angle 64 the first
  // again.
  if (angle % 32 == 0) o.reinit(o.var1 + (angle % 64 ? 1 : 0));
}

void amnesia(Pool& pool, Object& o) {
  constexpr uint8_t AMNESIA_OFFSETS[] = {0xec, 0xf8, 0x00};
  if (o.jt == 2) return o.deinit();
  if (o.jt) return;
  o.incJt();
  o.reinit(uint8_t(pool.framesetId(framesets::AMNESIA_1) + o.param));
  o.yOffset = o.param < std::size(AMNESIA_OFFSETS) ? AMNESIA_OFFSETS[o.param] : 0;
}

void floatUp(Pool&, Object& o) {
  o.xOffset = sine(o.var1, 4);
  o.var1 += 2;
  // 0x60 of 256 is 3/8 of a pixel, so it rises 3 pixels in 8 frames. It does not end by itself.
  add16(o.yOffset, o.var2, -0x60);
}

void string(Pool& pool, Object& o) {
  if (o.jt) return;
  o.incJt();
  if (!o.param) o.oamFlags |= OAM_YFLIP;
  o.reinit(uint8_t(pool.framesetId(framesets::STRING_SHOT_1) + o.param));
}

// Bit 7 picks the side and the flipped frameset, bits 4 to 6 the wait between flips, the low
// nibble the distance. 0xa4 starts at -4 and waits 2 frames. Only the wait is kept in param, so it
// is stored last.
void paralyzed(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0;
    bool flipped = o.param & 0x80;
    o.xOffset = flipped ? -(o.param & 0x0f) : o.param & 0x0f;
    if (flipped) o.reinit(pool.framesetId(framesets::PARALYZED_FLIPPED));
    o.param = o.param >> 4 & 7;
  } else if (o.var1) {
    --o.var1;
  } else {
    o.var1 = o.param;
    o.xOffset = -o.xOffset;
  }
}

// The mask sets the pace: 7 sinks a pixel every 8 frames, 3 every 4 frames.
void spiral(Pool&, Object& o) { spiralDescent(o, 7); }
void petalDance(Pool&, Object& o) { spiralDescent(o, 3); }

// A flat ring that rises by `step` each time `param` is a multiple of `every`, up to `top`.
void rise(Object& o, int every, int step, uint8_t top) {
  circle(o, o.param, 0x18, 3);
  o.yOffset += o.var2;
  o.param += 2;
  // param grows by 2, so it must start even to meet a multiple at all. An interval of 8 is then 4
  // frames.
  if (o.param % every) return;
  // Tested for equality, so the steps must land on top exactly: from 0, 24 steps of 1 reach 0xe8,
  // and 24 steps of 2 reach 0xd0.
  if (o.var2 == top) return o.deinit();
  o.var2 -= step;
}
void smokeFlameWheel(Pool&, Object& o) { rise(o, 8, 1, 0xe8); }
void sacredFire(Pool&, Object& o) { rise(o, 4, 2, 0xd0); }

// The radius grows for 64 frames, counted by var2, then shrinks a pixel a frame until it is 0.
void conversion(Pool&, Object& o) {
  circle(o, o.param++, o.var1);
  if (o.var2++ < 0x40) {
    ++o.var1;
  } else if (o.var1-- == 0) {
    o.deinit();
  }
}

void shiny(Pool&, Object& o) {
  if (o.jt) return;
  o.incJt();
  circle(o, o.param, 0x10);
  o.var2 = 0x0f;
}

void growthSwordsDance(Pool&, Object& o) {
  circle(o, o.param++, 0x18, 3);
  // circle has just written yOffset anew, so the rise has to be kept in var2 and added every
  // frame.
  o.yOffset += o.var2;
  o.var2 -= 2;
}

void speedLine(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.reinit(uint8_t(pool.framesetId(framesets::SPEED_LINE_1) + (o.param & 0x7f)));
  }
  o.xOffset += o.param & 0x80 ? -1 : 1;
}

void sludge(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0x0c;
    return;
  }
  if (o.jt == 1) {
    if (o.var1) {
      --o.var1;
      return;
    }
    o.incJt();
    o.reinit(pool.framesetId(framesets::SLUDGE_BUBBLE_BURST));
  }
  // Reached in the same frame in which the burst begins, so it rises from its first frame on.
  if (o.jt == 2) --o.yOffset;
}

void metronomeHand(Pool&, Object& o) {
  o.yOffset = sine(o.var1, 2);
  o.xOffset = cosine(o.var1, 8);
  o.var1 += 2;
}

void metronomeSparkleSketch(Pool&, Object& o) {
  if (o.yOffset >= 0x20) return o.deinit();
  o.xOffset = cosine(o.param, 8);
  o.param += 2;
  if (o.param % 8 == 0) ++o.yOffset;
}

void safeguardProtect(Pool&, Object& o) {
  o.yOffset = sine(o.param, 0x18);
  o.xOffset = halved(cosine(o.param, 0x18));
  ++o.param;
}

// The low nibble picks the frameset, the high one the direction. It closes in along that line from
// radius 47 to 8, stands for 16 frames and is removed.
void lockOnMindReader(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0x28;
    o.reinit(o.framesetId + (o.param & 0x0f));
    o.param = (o.param & 0xf0) | 8;
  }
  if (o.jt == 1) {
    if (o.var1) {
      --o.var1;
      return circle(o, o.param, o.var1 + 8);
    }
    o.var1 = 0x10;
    o.incJt();
  }
  if (o.jt == 2 && o.var1-- == 0) o.deinit();
}

void batonPass(Pool&, Object& o) {
  if (!o.param) return;
  uint8_t height = sine(o.var1++, o.param);
  // Turns both halves of the wave upward, so that it bounces on its place and never dips below it.
  o.yOffset = isNegative(height) ? height : -height;
  // The height halves at each landing: 8, 4, 2, 1, then 0, where it rests.
  if (o.var1 % 32 == 0) o.param /= 2;
}

void encoreBellyDrum(Pool&, Object& o) {
  if (o.var1 >= 0x10) return o.deinit();
  circle(o, o.param, o.var1);
  o.var1 += 2;
}

void swaggerMorningSun(Pool&, Object& o) {
  circle(o, o.param & 0x3f, o.var1);
  // The top two bits are the speed outward, 0 to 3 pixels a frame, and the low six the direction.
  // At 0 it does not move.
  o.var1 += o.param >> 6;
}

// Circles until the state is set to 1. Then the angle stays fixed and the radius grows by 8 a
// frame, from 0x18 to 0x78.
void hiddenPower(Pool&, Object& o) {
  if (o.jt == 0) return stepCircle(o, o.param++, 0x18);
  if (o.jt == 1) {
    o.incJt();
    o.var1 = 0x18;
  }
  if (o.jt != 2) return;
  if (o.var1 >= 0x80) return o.deinit();
  stepCircle(o, o.param, o.var1);
  o.var1 += 8;
}

void perishSong(Pool&, Object& o) {
  circle(o, o.param, 0x50, 2);
  o.param += 2;
  // As circle sets yOffset afresh, the growing var1 sinks the ring by a steady pixel a frame
  // rather than ever faster.
  o.yOffset += o.var1++;
}

void rapidSpin(Pool&, Object& o) {
  // Steps of 4 meet 0xd0 exactly: from 0 that is 12 steps up.
  if (o.yOffset == 0xd0) return o.deinit();
  o.yOffset -= 4;
}

// With param 0 it drops from 20 pixels above to 4 below and goes. Otherwise it rises 40 pixels and
// holds there until state 3.
void betaPursuit(Pool&, Object& o) {
  switch (o.jt) {
    case 0:
      o.jt = o.param ? 2 : 1;
      if (!o.param) o.yOffset = 0xec;
      return;
    case 1:
      if (o.yOffset == 4) return o.deinit();
      o.yOffset += 4;
      return;
    case 2:
      if (o.yOffset != 0xd8) o.yOffset -= 4;
      return;
    case 3:
      return o.deinit();
  }
}

void rainSandstorm(Pool&, Object& o) {
  constexpr uint8_t DRIFT[] = {0, 2, 8, 4};  // by state
  if (o.jt == 0) {
    // param 0 to 2 picks state 1 to 3, and with it a sideways drift of 2, 8 or 4.
    o.jt = o.param + 1;
  } else if (o.jt < std::size(DRIFT)) {
    o.yOffset += 4;
    if (o.yOffset >= 0x70) o.yOffset = 0;
    o.xOffset += DRIFT[o.jt];
  }
}

void psychUp(Pool&, Object& o) { stepCircle(o, o.param++, 0x18); }

// Half the speed of psychUp, from the starting angle param. When var2 wraps at 256 the angle jumps
// by 128, two whole turns, so nothing shows.
void cotton(Pool&, Object& o) { stepCircle(o, uint8_t(o.var2++ / 2 + o.param), 0x18); }

void ancientPower(Pool&, Object& o) {
  if (o.var1 >= 0x20) return o.deinit();
  // One half turn, negated: a single hop of height param that ends after 32 frames.
  o.yOffset = -sine(o.var1++, o.param);
}

constexpr NamedFunction FUNCTIONS[] = {
    {"NULL", null},
    {"MOVE_IN_CIRCLE", moveInCircle},
    {"DROP", drop},
    {"SHAKE", shake},
    {"POWDER", powder},
    {"RECOVER", recover},
    {"THUNDER_WAVE", thunderWave},
    {"CLAMP_ENCORE", clampEncore},
    {"BITE", bite},
    {"SOLAR_BEAM", solarBeam},
    {"WRAP", wrap},
    {"RAZOR_WIND", razorWind},
    {"MOVE_UP", moveUp},
    {"SOUND", sound},
    {"DIZZY", dizzy},
    {"AMNESIA", amnesia},
    {"FLOAT_UP", floatUp},
    {"STRING", string},
    {"PARALYZED", paralyzed},
    {"SPIRAL_DESCENT", spiral},
    {"PETAL_DANCE", petalDance},
    {"SMOKE_FLAME_WHEEL", smokeFlameWheel},
    {"SACRED_FIRE", sacredFire},
    {"CONVERSION", conversion},
    {"SHINY", shiny},
    {"GROWTH_SWORDS_DANCE", growthSwordsDance},
    {"SPEED_LINE", speedLine},
    {"SLUDGE", sludge},
    {"METRONOME_HAND", metronomeHand},
    {"METRONOME_SPARKLE_SKETCH", metronomeSparkleSketch},
    {"SAFEGUARD_PROTECT", safeguardProtect},
    {"LOCK_ON_MIND_READER", lockOnMindReader},
    {"BATON_PASS", batonPass},
    {"ENCORE_BELLY_DRUM", encoreBellyDrum},
    {"SWAGGER_MORNING_SUN", swaggerMorningSun},
    {"HIDDEN_POWER", hiddenPower},
    {"PERISH_SONG", perishSong},
    {"RAPID_SPIN", rapidSpin},
    {"BETA_PURSUIT", betaPursuit},
    {"RAIN_SANDSTORM", rainSandstorm},
    {"PSYCH_UP", psychUp},
    {"COTTON", cotton},
    {"ANCIENT_POWER", ancientPower},
};

}  // namespace
}  // namespace place_functions

std::span<const NamedFunction> placeFunctions() { return place_functions::FUNCTIONS; }

}  // namespace gen2
