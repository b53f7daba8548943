// Battlers that stretch, turn, circle, dig and hide; questions that scripts ask.
#include "gen3/battle_anims/fallback.hpp"

namespace gen3::fallback {
using namespace handheld;

// --- stretching; 256 = normal size, 512 = half

static void draw(BattlerPresent& who, int wide, int high) {
  // The divisors are held at 1 or more, so pulls that drive a size to zero or below can neither
  // divide by zero nor mirror the picture. A width of 160 gives sx = 1.6, a height of 416 gives sy
  // = .62.
  who.sx = 256.f / float(std::max(wide, 1));
  who.sy = 256.f / float(std::max(high, 1));
  // The sum takes the picture as 64 high and scaled about its middle: at sy = .5 the foot would
  // rise by 16, so oy = 16 lowers it again; at sy = 2 oy is -32.
  who.oy = down((64 - 64 * who.sy) / 2);  // its feet stay in place
}
// Clears what `draw` and `lean` set. It leaves ox, alpha and flash alone, so a routine that
// changes those has to put them back itself.
static void resetShape(BattlerPresent& who) {
  who.sx = who.sy = 1;
  who.rotation = who.oy = 0;
}

// What is added to the two divisors in each of `frames` steps. As they are divisors, a negative
// pull makes the battler bigger and a positive one smaller.
struct Pull {
  int wide, high, frames;
};
// Runs the pulls in order, `rounds` times over. The sizes are carried from one pull and one round
// to the next, so the pulls of a repeated list must add up to zero or each round starts more
// distorted. For `curl`, the width goes from 256 to 160 and back while the height goes to 416 and
// back.
static void stretch(BattlerPresent* who, std::initializer_list<Pull> pulls, int rounds = 1) {
  if (!who) return;
  int wide = 256, high = 256;
  bool first = true;
  for (; rounds > 0; --rounds)
    for (const Pull& pull : pulls)
      for (int n = 0; n < pull.frames; ++n) {
        // Waits between two steps but not before the first, so the first shape is set in the frame
        // in which the task starts. The 48 steps of `curl` therefore take 47 waits.
        if (!std::exchange(first, false)) AnimFlow::frame();
        wide += pull.wide;
        high += pull.high;
        draw(*who, wide, high);
      }
  resetShape(*who);  // the last shape is never shown
}
static BattlerPresent* user(const TaskFlow& f) { return f.shown(f.attacker()); }
static void curl(TaskFlow& f) { stretch(user(f), {{-12, 20, 8}, {12, -20, 8}}, 3); }
static void stockpile(TaskFlow& f) { stretch(user(f), {{8, -8, 12}, {-16, 16, 12}, {8, -8, 12}}, 2); }
// Flattens to a height of 376, holds, springs up past normal size to 202 by 214, holds, and comes
// back to 254 by 266. The sums don't quite return to 256; the reset at the end of `stretch` closes
// the gap.
static void spitUp(TaskFlow& f) { stretch(user(f), {{0, 6, 20}, {0, 0, 20}, {0, -18, 6}, {-18, -18, 3}, {0, 0, 15}, {4, 4, 13}}); }
// The middle pull takes the height from 376 down to 196, which is taller than normal, while the
// width narrows to 298. It ends at 258 by 256, and the reset removes the last 2.
static void swallow(TaskFlow& f) { stretch(user(f), {{0, 6, 20}, {0, 0, 20}, {7, -30, 6}, {0, 0, 20}, {-2, 3, 20}}); }
static void stretchUp(TaskFlow& f) { stretch(user(f), {{10, -13, 10}, {-10, 13, 10}}); }
static void stretchTargetUp(TaskFlow& f) { stretch(f.shown(f.target()), {{10, -13, 10}, {-10, 13, 10}}); }
static void shrinkAWhile(TaskFlow& f) { stretch(user(f), {{4, 4, 16}, {0, 0, 32}, {-4, -4, 16}}); }
static void thrash(TaskFlow& f) { stretch(user(f), {{8, -8, 4}, {-8, 8, 8}, {8, -8, 4}}, 3); }
static void uproar(TaskFlow& f) { stretch(user(f), {{12, -12, 4}, {-12, 12, 8}, {12, -12, 4}}, 4); }
static void meditate(TaskFlow& f) { stretch(user(f), {{0, 6, 16}, {0, -6, 16}}, 3); }
static void slackOff(TaskFlow& f) { stretch(user(f), {{-4, 8, 8}, {4, -8, 8}}); }
static void smell(TaskFlow& f) { stretch(user(f), {{10, -10, 6}, {-10, 10, 6}}); }
// args: 0, 1 how much wider and higher a frame, 2 frames, 3 battler
static void stretchAndBack(TaskFlow& f) {
  const ScriptArgs words(f);
  const int frames = words.least(2, 1);
  // The second pull is the exact opposite of the first over the same number of frames, so any
  // arguments bring the battler back to normal size.
  stretch(f.shown(words.position(3)), {{words(0), words(1), frames}, {-words(0), -words(1), frames}});
}

// Smaller and smaller, three times; then it grows again.
static void minimize(TaskFlow& f) {
  BattlerPresent* who = user(f);
  if (!who) return;
  // Each round starts again near full size: the divisor runs from 296 to 1536, which is a sixth of
  // the size, and then jumps back to 296.
  for (int round = 0; round < 3; ++round) during(32, [&](int n) { draw(*who, 296 + 40 * n, 296 + 40 * n); });
  during(32, [](int) {});
  // Takes up from the held 1536 with its first step, 1456, and stops at 336. One more step would
  // give 256, the normal size, which the reset supplies.
  during(15, [&](int n) { draw(*who, 1456 - 80 * n, 1456 - 80 * n); });
  resetShape(*who);
}

// --- turning; 65536 = a whole turn, against the clock

static void lean(BattlerPresent& who, int turn) {
  // The minus turns an angle counted against the clock into the renderer's sense of rotation, and
  // the factor turns 65536ths of a turn into radians.
  who.rotation = -float(turn) * float(2 * M_PI / 65536);
  // Lowers the battler as it tips, equally for both directions because of the absolute value. The
  // shift makes 256ths of a turn for the sine: a quarter turn, 16384, becomes 64 and gives the
  // full 16 pixels.
  who.oy = float(Sin(std::abs(turn) >> 8, 16));
}
// args: 0 frames, 1 by how much a frame, 2 battler, 3 upright again at once (1), or it turns back (2)
static void turn(TaskFlow& f) {
  const ScriptArgs words(f);
  const int position = words.position(2), frames = words(0), mode = words(3);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  // Foes turn the opposite way, so one script serves both sides. Both variables are captured by
  // reference: a second `go` carries on from the angle reached and sees the changed sign of `by`.
  int angle = 0, by = f.isFoe(position) ? words(1) : -words(1);
  auto go = [&] { during(frames, [&](int) { lean(*who, angle += by); }); };
  go();
  by = -by;
  // With any other mode the battler is left leaning, so that a later call can act on it. Mode 2
  // unwinds the angle in as many frames as it took to build up.
  if (mode == 2) go();
  if (mode == 1 || mode == 2) who->rotation = who->oy = 0;
}
// args: 0 battler, 1 times, 2 faster (0 to 2)
static void rock(TaskFlow& f) {
  const ScriptArgs words(f);
  // The clamp matters for more than speed: a value of 4 would bring the frame count below to zero.
  // The side mirrors both the shift and the lean.
  const int position = words.position(0), faster = std::clamp(words(2), 0, 2), side = f.isFoe(position) ? -1 : 1;
  BattlerPresent* who = f.shown(position);
  if (!who || words(1) <= 0) return;
  int angle = 0;
  auto go = [&](int frames, int way) {
    during(frames, [&](int) {
      who->ox += float(way * side * (faster + 2));
      lean(*who, angle -= way * side * (256 + 128 * faster));
    });
  };
  // Faster means fewer but larger steps, so the reach stays about the same: 8 frames of 2 pixels,
  // 6 of 3, or 4 of 4.
  const int half = 8 - 2 * faster;
  // Out, across to the other side, and back to the middle. The steps of a round cancel out, so
  // rounds can follow each other without drift; a round takes 32, 24 or 16 frames.
  for (int left = words(1); left > 0; --left) {
    go(half, 1);
    go(2 * half, -1);
    go(half, 1);
  }
  who->ox = who->oy = who->rotation = 0;
}
static void withdraw(TaskFlow& f) {
  constexpr int STEP = 176, FRAMES = 22;
  BattlerPresent* who = user(f);
  if (!who) return;
  const int side = f.isFoe(f.attacker()) ? 1 : -1;
  // Leans up to 22 * 176 = 3872, about 21 degrees, and holds it.
  during(FRAMES, [&](int n) { lean(*who, side * STEP * (n + 1)); });
  during(30, [](int) {});
  // Comes back from 21 steps to 1. The upright position itself is set directly afterwards, without
  // a further frame for it.
  during(FRAMES - 1, [&](int n) { lean(*who, side * STEP * (FRAMES - 1 - n)); });
  who->rotation = who->oy = 0;
}

// --- circles and swings

// args: 0 up and down, 1 how far, 2 speed, 3 half swings, 4 battler
static void sway(TaskFlow& f) {
  const ScriptArgs words(f);
  const int position = words.position(4), far = f.mirrorForFoe(words(1));
  BattlerPresent* who = f.shown(position);
  // A speed of zero has to be turned away here, as the phase would never leave the first half and
  // the loop would not end.
  if (!who || !words(2)) return;
  uint16_t phase = 0;
  bool second = false;
  for (int left = words.least(3, 1);; f.frame()) {
    // The phase wraps at 65536 by its type, and its high byte is the place in the swing. With a
    // speed of 1024 that byte grows by 4 a frame and a half swing takes 32 frames.
    phase = u16(phase + words(2));
    const int at = phase >> 8, now = Sin(at, far);
    // Up and down, the absolute value keeps the battler on one side of its place: a foe at or
    // above it, the others at or below it. Sideways it swings to both sides.
    if (words(0))
      who->oy = float(f.isFoe(position) ? -std::abs(now) : std::abs(now));
    else
      who->ox = float(now);
    // Waits until the phase crosses the middle, or wraps back to the start, and counts each
    // crossing as a half swing. The `continue` still runs `f.frame()`, while the final `break`
    // doesn't, so the reset follows at once.
    if (second ? at >= 127 : at <= 127) continue;
    second = !second;
    if (--left == 0) break;
  }
  who->ox = who->oy = 0;
}
// args: 0 battler, 1, 2 width and height, 3 turns, 4 speed (a power of 2)
static void circle(TaskFlow& f, int side) {
  const ScriptArgs words(f);
  BattlerPresent* who = f.shown(words.position(0));
  if (!who) return;
  // The clamp keeps the step between 1 and 32, which always divides the 256 parts of a turn.
  const int step = 1 << std::clamp(words(4), 0, 5), high = words(2);
  // One call less than the steps in the turns, because the reset stands for the last. One turn
  // with a step of 32 makes 7 calls.
  during(words.least(3, 1) * 256 / step - 1, [&](int n) {
    who->ox = float(Sin(n * step, side * words(1)));
    // Begins at 0 and reaches twice the height after half a turn, so the path hangs below the
    // battler's place and starts without a jump.
    who->oy = float(high - Cos(n * step, high));
  });
  who->ox = who->oy = 0;
}
static void circleAlike(TaskFlow& f) { circle(f, 1); }
// Only the sideways part takes the sign, so the path runs the other way round but still hangs
// below.
static void circleMirrored(TaskFlow& f) { circle(f, f.mirrorForFoe(1)); }

// args: 0 battler, 1 how far back, 2 how high, 3 frames, 4 frames that it waits, 5, 6 how far forward and in how many frames
static void windUp(TaskFlow& f) {
  const ScriptArgs words(f);
  const int position = words.position(0), side = f.isFoe(position) ? -1 : 1, back = words.least(3, 1), forward = words.least(6, 1);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  // Speeds are in 256ths of a pixel, so distances that don't divide evenly are still covered. 12
  // pixels in 8 frames give 384, and 8 * 384 >> 8 = 12.
  const int speed = int(down(256. * side * words(1) / back)), rush = int(down(256. * side * words(5) / forward));
  during(back, [&](int n) {
    who->ox = float((n + 1) * speed >> 8);
    // Half a sine wave over the way back: with 8 frames the index grows by 16 each frame and the
    // height peaks in the fifth, at index 64.
    who->oy = float(Sin(n * (32768 / back) >> 8, words(2)));
  });
  during(words(4), [](int) {});
  // Adds the distance of the wind-up, so the rush starts where the battler stands. The offsets
  // aren't cleared here, so the battler stays where the rush ends.
  during(forward, [&](int n) { who->ox = float(((n + 1) * rush >> 8) + (back * speed >> 8)); });
}
// args: 0 battler, 1 speed
static void slideOff(TaskFlow& f) {
  const ScriptArgs words(f);
  // The direction depends on the target's side, even when the battler that slides is another one.
  const int position = words.position(0), speed = f.isFoe(f.target()) ? words(1) : -words(1);
  BattlerPresent* who = f.shown(position);
  // Without a speed the battler would never get out, so the loop is skipped. It ends once the
  // centre is more than 40 pixels beyond either edge of the 240 wide screen, and the offset is
  // kept.
  for (; who && speed; f.frame()) {
    who->ox += float(speed);
    if (const int x = f.vm->center(position).x; x < -40 || x > 280) return;
  }
}

// --- short motions: `each` gets the frame, its share from 0 to 1, and a swell; `actAndRest` restores the battler afterwards

template <class F>
static void act(TaskFlow& f, int position, int frames, F&& each) {
  // The battler is looked up again in every frame rather than kept, so the motion copes with one
  // that is no longer shown; the full number of frames still passes.
  during(frames, [&](int n) {
    if (BattlerPresent* who = f.shown(position)) each(*who, n, part(n, frames), swell(n, frames));
  });
}
template <class F>
static void actAndRest(TaskFlow& f, int position, int frames, F&& each) {
  // `each` is passed on without forwarding, and everything the motions may have changed is put
  // back afterwards except `visible` and `invisible`.
  act(f, position, frames, each);
  if (BattlerPresent* who = f.shown(position)) {
    who->ox = 0;
    who->alpha = 1;
    who->flash = 0;
    resetShape(*who);
  }
}
static void transform(TaskFlow& f) {
  actAndRest(f, f.attacker(), 19, [](BattlerPresent& who, int n, float, float) {
    const float by = float(Sin(12 * (n + 1), 32)) / 256;
    // Two frames lit and two not, starting with the second half of a lit pair: frames 0, 3, 4, 7
    // and 8 flash.
    who.flash = (n + 1) % 4 < 2;
    who.sx = 1 + by;
    who.sy = 1 - by;
  });
}
static void waver(TaskFlow& f) {
  actAndRest(f, f.attacker(), ScriptArgs(f).least(0, 16), [](BattlerPresent& who, int n, float, float) {
    who.ox = down(6 * std::sin(.45 * n));
    who.rotation = .12f * float(std::sin(.3 * n));
  });
}
static void painSplit(TaskFlow& f) {
  // One after the other: the target flashes for 12 frames before the attacker begins.
  for (const int position : {f.target(), f.attacker()})
    actAndRest(f, position, 12, [](BattlerPresent& who, int n, float, float) { who.flash = n % 2 == 0; });
}
static void doubleTeam(TaskFlow& f) {
  actAndRest(f, f.attacker(), ScriptArgs(f).least(0, 20), [](BattlerPresent& who, int n, float, float) {
    who.ox = n % 6 < 3 ? 12 : -12;
    who.alpha = .65f + .35f * float(std::sin(.5 * n));
  });
}
static void squash(TaskFlow& f, int frames, float wide, float high) {
  actAndRest(f, f.attacker(), frames, [=](BattlerPresent& who, int, float, float swells) {
    who.sx = 1 + wide * swells;
    who.sy = 1 + high * swells;
  });
}
static void toDoll(TaskFlow& f) { squash(f, 16, .2f, -.3f); }
static void inhale(TaskFlow& f) { squash(f, 24, .25f, .15f); }
static void sweat(TaskFlow& f) { squash(f, 20, .2f, -.3f); }
static void frustrated(TaskFlow& f) {
  constexpr uint16_t RED = 31 | 6 << 5 | 6 << 10;
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + f.attacker());
  // The red is strongest in the middle of the swell, at 9 after rounding down. The tint belongs to
  // the palette row and not to the battler, so `actAndRest` doesn't undo it and the row is
  // restored separately.
  actAndRest(f, f.attacker(), 24, [&](BattlerPresent& who, int, float, float swells) {
    who.sx = who.sy = 1 + .35f * swells;
    f.vm->tints.blend(row, int(9.6f * swells), RED);
  });
  f.vm->tints.restore(row);
}
static void growGray(TaskFlow& f) {
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + f.attacker());
  // Sets and later clears only the attacker's bit, so other rows that are gray stay so.
  f.vm->tints.gray |= row;
  actAndRest(f, f.attacker(), 24, [](BattlerPresent& who, int, float u, float) { who.sx = who.sy = 1 + .3f * u; });
  f.vm->tints.gray &= ~row;
}
static void shrinkTarget(TaskFlow& f) {
  // The battler is back at full size and opaque when this ends; a script that wants it gone must
  // hide it as well.
  actAndRest(f, f.target(), 20, [](BattlerPresent& who, int, float u, float) {
    who.sx = who.sy = std::max(.1f, 1 - u);
    who.alpha = 1 - u;
  });
}
static void heatWave(TaskFlow& f) {
  actAndRest(f, f.target(), 32, [](BattlerPresent& who, int n, float, float) { who.ox = down(6 * std::sin(.6 * n)); });
}
static void thrashSideways(TaskFlow& f) {
  actAndRest(f, f.attacker(), 24, [](BattlerPresent& who, int n, float, float) { who.ox = down(12 * std::sin(.8 * n)); });
}
static void thrashUpAndDown(TaskFlow& f) {
  actAndRest(f, f.attacker(), 24, [](BattlerPresent& who, int n, float, float) { who.oy = down(8 * std::sin(.8 * n)); });
}
static void extremeSpeedHits(TaskFlow& f) {
  actAndRest(f, f.target(), 18, [](BattlerPresent& who, int n, float, float) {
    // Whole-number division lowers the reach by 1 every second frame, from 8 down to 1, where it
    // stays from frame 14 on.
    const float far = float(std::max(1, 8 - n / 2));
    who.ox = n % 4 < 2 ? far : -far;
  });
}
static void punch(TaskFlow& f) {
  // The push takes the first 10 frames; in the other 10 the battler only stands, which keeps the
  // task at 20.
  actAndRest(f, f.attacker(), 20, [](BattlerPresent& who, int n, float, float) { who.ox = n < 10 ? down(12 * swell(n, 10)) : 0; });
}
static void focusBand(TaskFlow& f) {
  const int side = f.mirrorForFoe(-10);
  actAndRest(f, f.attacker(), 16, [=](BattlerPresent& who, int, float, float swells) { who.ox = down(double(float(side) * swells)); });
}
// args: 0 it rushes back to its place; without it, it steps back and stays there
static void skullBash(TaskFlow& f) {
  const bool rushes = ScriptArgs(f)(0) != 0;
  const int side = f.mirrorForFoe(-1);
  // `act` is used because the step back must last beyond this task. For an attacker that is no
  // foe, the rush starts 16 to the right and closes in, and the step back goes to -10.
  act(f, f.attacker(), 16, [=](BattlerPresent& who, int, float u, float) { who.ox = down(rushes ? -16 * side * (1 - u) : 10 * side * u); });
  if (BattlerPresent* who = user(f)) who->ox = rushes ? 0 : float(10 * side);
}

// --- visibility

static void reappear(TaskFlow& f) {
  act(f, f.attacker(), 14, [](BattlerPresent& who, int n, float, float) { who.invisible = n % 2; });
  // The last of the 14 frames is an invisible one, so the battler has to be shown explicitly.
  if (BattlerPresent* who = user(f)) who->invisible = false;
}
static void stretchAway(TaskFlow& f) {
  act(f, f.attacker(), 18, [](BattlerPresent& who, int, float u, float) {
    who.sy = 1 + .8f * u;
    who.sx = std::max(.1f, 1 - .8f * u);
    who.alpha = 1 - u;
  });
  if (BattlerPresent* who = user(f)) {
    // Size and opacity are made normal while it is hidden, so whatever shows it again finds a
    // whole battler.
    who->sx = who->sy = who->alpha = 1;
    who->invisible = true;
  }
}
// args: 0 it is gone at once
static void digDown(TaskFlow& f) {
  const bool atOnce = ScriptArgs(f)(0) != 0;
  act(f, f.attacker(), 24, [=](BattlerPresent& who, int, float u, float) {
    who.oy = atOnce ? 40 : down(32 * u);
    who.invisible = atOnce;
    // The factor makes it fully transparent after 20 of the 24 frames, and the limit keeps later
    // values from going below zero.
    if (!atOnce) who.alpha = std::max(0.f, 1 - 1.2f * u);
  });
  // The sunken offset is left in place; `digUp` sets its own and clears it at the end.
  if (BattlerPresent* who = user(f)) {
    who->invisible = true;
    who->alpha = 1;
  }
}
// args: 0 it rises; without it, it only appears
static void digUp(TaskFlow& f) {
  const bool rises = ScriptArgs(f)(0) != 0;
  actAndRest(f, f.attacker(), 20, [=](BattlerPresent& who, int, float u, float) {
    who.invisible = false;
    who.oy = rises ? down(32 * (1 - u)) : 0;
    // Opaque after two thirds of the way, so the last stretch of the rise shows a solid battler.
    who.alpha = rises ? std::min(1.f, 1.5f * u) : 1;
  });
}
static void fade(TaskFlow& f, bool appears) {
  const int wait = ScriptArgs(f).least(0, 0);
  BattlerPresent* who = user(f);
  if (!who) return;
  if (appears) who->visible = true;
  for (int stage = 1; stage <= 16; ++stage) {
    // The first stage has no frame of its own, the others have one each. Without an extra wait the
    // 16 stages take 15 frames.
    during(wait + (stage > 1), [](int) {});
    who->alpha = part(appears ? stage : 16 - stage, 16);
  }
  // Uses `visible`, the flag `hideOthers` also uses, and not the `invisible` of the digging
  // routines; showing the battler again must clear the same flag.
  if (!appears) {
    who->visible = false;
    who->alpha = 1;  // opaque again for the routine that shows it later
  }
}
static void fadeAway(TaskFlow& f) { fade(f, false); }
static void fadeIn(TaskFlow& f) { fade(f, true); }
// args: 0 battler
static void melt(TaskFlow& f) {
  BattlerPresent* who = f.shown(ScriptArgs(f).position(0));
  if (!who) return;
  during(79, [&](int n) {
    who->ox = float(Sin(16 * (n + 1), 4));
    // Fades out until frame 31, stays away for 16 frames, and returns to 31/32 in frame 78; the
    // line after the loop makes it whole.
    who->alpha = n < 32 ? 1 - part(n + 1, 32) : n < 48 ? 0 : part(n - 47, 32);
  });
  who->ox = 0;
  who->alpha = 1;
}
// args: 0 hides them
static void hideOthers(TaskFlow& f) {
  const bool hidden = ScriptArgs(f)(0) != 0;
  // Odd and even positions are the two sides, so only the opponents are affected and the
  // attacker's partner stays: for attacker 0 these are 1 and 3.
  for (int position = 0; position < 4; ++position)
    if (BattlerPresent* who = position % 2 != f.attacker() % 2 && f.vm->isThere(position) ? f.shown(position) : nullptr)
      who->visible = !hidden;
}

// --- questions

static void attackersSide(TaskFlow& f) { f.answer(f.attacker() % 2); }
static void targetsSide(TaskFlow& f) { f.answer(f.target() % 2); }
// Partners differ by 2: 0 with 2, and 1 with 3. Flipping that bit gives the partner of either.
static void isPartner(TaskFlow& f) { f.answer(f.target() == (f.attacker() ^ 2)); }

// The strings are the keys by which the routines are found, and some routines serve several:
// `turn` has two names and tells them apart only by its arguments, and a change to `punch` alters
// eight effects.
void addFallbackShapes(AnimNames& names) {
  add(names, {},
      {{"DefenseCurlDeformDez", task<curl>},
       {"StockpileDeformDez", task<stockpile>},
       {"SpitUpDeformDez", task<spitUp>},
       {"SwallowDeformDez", task<swallow>},
       {"StretchTargetUp", task<stretchTargetUp>},
       {"StretchAttackerUp", task<stretchUp>},
       {"GrowAndShrink", task<shrinkAWhile>},
       {"ThrashMoveDez", task<thrash>},
       {"Uproar", task<uproar>},
       {"MeditateStretchAttacker", task<meditate>},
       {"SlackOffSquish", task<slackOff>},
       {"SmellingSaltsSquish", task<smell>},
       {"ScaleDezAndRestore", task<stretchAndBack>},
       {"Minimize", task<minimize>},
       {"RotateDezSpriteToSide", task<turn>},
       {"RotateDezToSideAndRestore", task<turn>},
       {"RockDezBackAndForth", task<rock>},
       {"CycleMagicalLeafPal", task<rock>},
       {"Withdraw", task<withdraw>},
       {"SwayDez", task<sway>},
       {"TranslateDezElliptical", task<circleAlike>},
       {"TranslateDezEllipticalRespectSide", task<circleMirrored>},
       {"WindUpLunge", task<windUp>},
       {"SlideOffScreen", task<slideOff>},
       {"TransformDez", task<transform>},
       {"DragonDanceWaver", task<waver>},
       {"PainSplitMovement", task<painSplit>},
       {"DoubleTeam", task<doubleTeam>},
       {"DezToSubstitute", task<toDoll>},
       {"DeepInhale", task<inhale>},
       {"SquishAndSweatDroplets", task<sweat>},
       {"StrongFrustrationGrowAndShrink", task<frustrated>},
       {"GrowAndGrayscale", task<growGray>},
       {"ShrinkTargetCopy", task<shrinkTarget>},
       {"MoveHeatWaveTargets", task<heatWave>},
       {"ThrashMoveDezHorizontal", task<thrashSideways>},
       {"ThrashMoveDezVertical", task<thrashUpAndDown>},
       {"ExtremeSpeedImpact", task<extremeSpeedHits>},
       {"AttackerPunchWithTrace", task<punch>},
       {"HelpingHandAttackerMovement", task<punch>},
       {"TeeterDanceMovement", task<punch>},
       {"FlailMovement", task<punch>},
       {"OdorSleuthMovement", task<punch>},
       {"TormentAttacker", task<punch>},
       {"Rollout", task<punch>},
       {"LeafBlade", task<punch>},
       {"SlideDezForFocusBand", task<focusBand>},
       {"SkullBashPosition", task<skullBash>},
       {"ExtremeSpeedDezReappear", task<reappear>},
       {"AttackerStretchAndDisappear", task<stretchAway>},
       {"DigDownMovement", task<digDown>},
       {"DigUpMovement", task<digUp>},
       {"AttackerFadeToInvisible", task<fadeAway>},
       {"AttackerFadeFromInvisible", task<fadeIn>},
       {"AcidArmor", task<melt>},
       {"SetAllNonAttackersInvisiblity", task<hideOthers>},
       {"GetAttackerSide", task<attackersSide>},
       {"GetTargetSide", task<targetsSide>},
       {"GetTargetIsAttackerPartner", task<isPartner>}});
}

}  // namespace gen3::fallback
