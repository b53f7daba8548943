/*
 * Plays electric effects as tasks that count their time in frames: sparks gather in a battler,
 * bolts strike or cross the field, and an attacker flickers back into place. A task works out its
 * path from where the battlers stand, then alternates between `f.make`, which starts a particle
 * with a small routine, and `f.frame()`, which lets time pass. Particles run on beside the task,
 * so they capture what they need by value. Tasks that end with `waitForChildren` stay until their
 * particles are gone. The tasks share no state with one another.
 */
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// A particle that lasts for so many frames.
static ChildRoutine lasts(int frames) {
  // Waits one time fewer than `frames`: 14 gives 13 waits, and 1 or less gives none.
  return [frames](AnimSprite&, SpriteFlow& f) {
    for (int left = frames; left > 1; --left) f.frame();
  };
}

// Sparks from all sides fly into a battler, ever faster. args: 0 battler, 1 how many, 2 frames between them, 3 how many of the same speed
static void charge(TaskFlow& f) {
  static constexpr Spot FROM[] = {{58, -60}, {-56, -36}, {8, -56}, {-16, 56}, {58, -10}, {-58, 10}, {48, -18}, {-8, 56},
                                  {16, -56}, {-58, -42}, {58, 30}, {-48, 40}, {12, -48}, {48, -12}, {-56, 18}, {48, 48}};
  const Spot middle = f.middle(f.attackerOrTarget(f.args[0]));
  // A particle that could not be made is not counted, so the same place is tried again after the
  // next pause. The frame in the condition comes on top of the pause: a pause of 2 makes 3 frames
  // a particle.
  for (int made = 0; f.frame() && made < f.args[1];) {
    for (int wait = f.args[2]; wait > 0; --wait) f.frame();
    const auto [x, y] = FROM[made % 16];
    // The flight shortens by 5 frames per group, from 40 down to 10. With groups of 2, particles 0
    // and 1 take 40 frames, 2 and 3 take 35, and from particle 12 on it is 10. A group size of 0
    // counts as 1, which avoids dividing by zero.
    const int frames = 40 - 5 * std::min(made / std::max<int>(f.args[3], 1), 6);
    made += f.make({.look = "gElectricChargingParticlesSpriteTemplate", .at = {middle.x + x, middle.y + y}, .subpriority = 2},
                   [=](AnimSprite&, SpriteFlow& f) {
                     f.untilPlayed();
                     f.play(1);
                     f.fly({.to = middle, .frames = frames});
                   }) != nullptr;
  }
  f.waitForChildren();
}

// Five pieces of a bolt, from above. args: 0, 1 offset, 2 a wide bolt
static void bolt(TaskFlow& f) {
  const auto [x, y] = f.feet(f.target());
  const bool wide = f.args[2] != 0;
  f.frame();
  // The two frames are in the loop header so that a piece that fails still takes its time.
  for (int n = 0; n < 5; ++n, f.frame(), f.frame()) {
    AnimSprite* piece = f.make(
        {.look = "sElectricBoltSegmentSpriteTemplate", .at = {x + f.args[0], y + f.args[1] + 16 * (n + 1)}, .subpriority = 2}, lasts(14));
    if (!piece) continue;
    piece->w = wide ? 16 : 8;
    piece->h = 16;
    // Narrow pieces use tiles 0, 1, 2, 3, 0 and wide ones 8, 12, 16, 20, 8.
    piece->tile = (wide ? 8 : 0) + n % 4 * (wide ? 4 : 1);
  }
}

// A row of sparks across the field. args: 0 which of five paths
static void boltRow(TaskFlow& f) {
  const int side = f.mirrorForFoe(1), path = f.args[0];
  // Odd paths run from right to left and even ones from left to right, swapped when `side` is
  // negative. Paths 0 and 4 then replace these values, to begin at the attacker or end near the
  // target.
  int x = path % 2 ? 256 : -16, end = path % 2 ? -16 : 256, y = side > 0 ? 80 - 10 * path : 40 + 10 * path;
  if (side < 0) std::swap(x, end);
  if (path == 0) {
    x = f.feet(f.attacker()).x;
    y = f.middle(f.attacker()).y;
    end = 120 + 128 * side;
  }
  if (path == 4) {
    x = 120 - 128 * side;
    y = f.middle(f.target()).y;
    end = f.feet(f.target()).x - 32 * side;
  }
  // The direction can be taken only now, after the swap and the special paths have settled both
  // ends.
  const int way = x < end ? 1 : -1;
  auto isOver = [&] { return way * (x - end) >= 0; };
  int n = 0;
  do {
    f.frame();
    // Up to two sparks a frame, 16 px apart; the second is left out once the end is reached. Path
    // 1 with `side` 1 goes from 256 to -16: 17 sparks, the last at 0, in 9 frames.
    for (int two = 0; two < 2 && (two == 0 || !isOver()); ++two, x += 16 * way) {
      f.make({.look = "gVoltTackleBoltSpriteTemplate", .at = {x, y}, .subpriority = 35},
             [look = way > 0 ? n % 4 : 3 - n % 4](AnimSprite& s, SpriteFlow& f) {
               f.play(look);
               lasts(13)(s, f);
             });
      ++n;
    }
  } while (!isOver());
  f.frame();
  f.waitForChildren();
}

// The attacker slides back to its place and flickers.
static void reappearInSparks(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  who->ox = float(-f.mirrorForFoe(32));
  // 16 passes of 2 px bring it home from 32 px aside, and 9 more only flicker. 25 is odd, so
  // `visible` ends up flipped and has to be set afterwards.
  for (int n = 0; n < 17 + 8; ++n) {
    f.frame();
    f.frame();
    who->visible = !who->visible;
    if (who->ox != 0) who->ox += float(f.mirrorForFoe(2));
  }
  f.frame();
  who->visible = true;
}

// A wave of sparks runs up and down on its way to the target.
static void shockWave(TaskFlow& f) {
  constexpr int TOP = 4, BOTTOM = 68, ALL = 5;
  auto [x, y] = f.middle(f.attacker());
  const int aside = (f.feet(f.target()).x - x) / ALL;
  int pan = f.vm->adjustPan(AnimVm::PAN_ATTACKER);
  // Only columns 1 and 3 play the sound, so it is heard one third and then two thirds of the way
  // to the target.
  const int slide = (f.vm->adjustPan(AnimVm::PAN_TARGET) - pan) / 3;
  for (int column = 0, frames = 0; column < ALL; ++column, x += aside) {
    const bool down = column % 2;
    if (column) y = down ? TOP : BOTTOM;
    // Even columns climb and odd ones descend. Column 0 starts at the attacker's middle, the later
    // ones at `TOP` or `BOTTOM`, where a full column has 9 sparks.
    for (int n = 0;; ++n, y += down ? 8 : -8) {
      f.frame();
      ++frames;
      if (AnimSprite* spark = f.make({.look = "sShockWaveProgressingBoltSpriteTemplate", .at = {x, y}, .subpriority = 35}, lasts(13)))
        spark->tile = down ? n % 8 : 7 - n % 8;
      if (down && n == 7) f.vm->play("SE_M_THUNDERBOLT", pan += slide);
      if (down ? y >= BOTTOM : y <= TOP) break;
    }
    // `frames` counts from the start of the task, so the 12 matters for a short first column: from
    // y 44 it takes 6 frames, waits 5 and then one more. The last column has no pause.
    for (int wait = 5; column < ALL - 1 && (wait > 0 || frames < 12); --wait) {
      f.frame();
      ++frames;
    }
  }
  f.frame();
  f.waitForChildren();
}

// Lightning strikes the target, piece by piece.
static void shockLightning(TaskFlow& f) {
  const auto [x, ground] = f.feet(f.target());
  // Counting up from the bottom in steps of 32 makes the last piece land exactly there. With the
  // ground at 60, the pieces are at -4, 28, 60 and 92.
  const int bottom = ground + 32;
  int top = bottom;
  while (top > 16) top -= 32;
  for (int y = top; y <= bottom; y += 32) {
    f.frame();
    f.frame();
    f.make({.look = "gLightningSpriteTemplate", .at = {x, y}, .subpriority = AnimPlaces::SUBPRIORITY[size_t(f.target())] - 2},
           [](AnimSprite&, SpriteFlow& f) {
             while (!f.frames.ended) f.frame();
           });
  }
  f.frame();
  f.waitForChildren();
}

void addElectric(AnimNames& names) {
  add(names, {},
      {{"ElectricChargingParticles", task<charge>},
       {"ElectricBolt", task<bolt>},
       {"VoltTackleBolt", task<boltRow>},
       {"VoltTackleAttackerReappear", task<reappearInSparks>},
       {"ShockWaveProgressingBolt", task<shockWave>},
       {"ShockWaveLightning", task<shockLightning>}});
}

}  // namespace gen3
