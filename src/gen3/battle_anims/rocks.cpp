/*
 * Rocks, sand and dirt that fall, burst, whirl or cross the screen, and tasks that roll or shrink
 * the attacker. The particle routines take their start from the script's arguments and then move
 * by an offset from that place, frame by frame. Both rolling tasks share one count of turns,
 * worked out from the battle's timer: it sets how long the roll lasts, which pieces fly up, and
 * what the script is told.
 */
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// A rock falls and stays. args: 0, 1 offset, 2 from how high, 3 frames, 4 list
static void rockTomb(AnimSprite& s, SpriteFlow& f) {
  f.play(f.args[4]);
  s.ox = f.args[0];
  s.visible = false;
  f.frame();
  s.visible = true;
  // The rock gains a pixel of speed per frame: from 12 px up, the steps are 3, 4 and 5.
  for (int high = f.args[2], speed = 3; high > 0; high -= speed++, f.frame()) s.oy = float(f.args[1] - high);
  for (int left = f.args[3]; left > 1; --left) f.frame();
}

// A rock falls and bounces once. args: 0 offset, 1 list, 2 how far it bounces, 3 between both targets
static void rockFromAbove(AnimSprite& s, SpriteFlow& f) {
  if (f.args[3]) f.place(f.pairFeet(f.target()));
  s.x += f.args[0];
  s.y += 14;
  f.play(f.args[1]);
  // A full turn is 256, so 16 steps of 4 make a quarter: the rock starts 70 px up and gains speed
  // until it nears the ground.
  for (int n = 0; n < 16; ++n, f.frame()) f.offset(0, Cos(n * 4, -70));
  f.frame();
  s.x += f.args[2];
  // The sine starts at its lowest, which cancels the shift just made, so the rock doesn't jump. It
  // then travels about twice that distance, and is 24 px up halfway.
  for (int n = 0; n < 32; ++n, f.frame()) f.offset(Sin(192 + n * 4, f.args[2]), Cos(192 + n * 4, -24));
  f.frame();
}

// args: 0, 1 offset, 2, 3 how far, 4 frames, 5 list
static void fragment(AnimSprite& s, SpriteFlow& f) {
  f.play(f.args[5]);
  s.x += float(f.mirrorForFoe(f.args[0]));
  s.y += f.args[1];
  // Pixels become 256ths per frame: 30 px in 20 frames give 7680 / 20 = 384, or 1.5 px. The
  // product has to fit 16 bits, so distances must stay within -128 to 127.
  auto speed = [&](int far) { return int(s16(cdiv(s16(far * 256), f.args[4]))); };
  f.drift({.frames = f.args[4], .x = speed(f.args[2]), .y = speed(f.args[3])});
}

// args: 0, 1 offset, 2 speed up (1/256 px), 3 frames, 4, 5 speed and width of its turns, 6 battler
static void vortex(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.attackerOrTarget(f.args[6]));
  int16_t up = 0;
  uint8_t angle = 0;
  // The height adds up in 256ths and is cut to whole pixels when drawn: at 128 a frame, the
  // particle climbs 1 px every second frame. The angle is a byte and wraps after a full turn.
  for (int left = f.args[3]; f.frame() && left > 0; --left) {
    up += f.args[2];
    f.offset(Sin(angle, f.args[5]), -(up >> 8));
    angle += uint8_t(f.args[4]);
  }
}

// Sand crosses the picture, in two pieces. args: 0 row, 1, 2 speed (1/256 px), 3 from the attacker's side
static void sandCrescent(AnimSprite& s, SpriteFlow& f) {
  const bool left = f.args[3] && f.isFoe(f.attacker());
  // `half` changes sign with the direction, since a mirrored picture needs its two pieces swapped.
  const int across = left ? -f.args[1] : f.args[1], down = f.args[2], start = left ? 304 : -64, half = left ? -16 : 16;
  auto cross = [=](AnimSprite& s, SpriteFlow& f) {
    f.hFlip = left;
    s.priority = 1;
    // Only x ends the loop, once the piece is past the edge it heads for, so the speed in argument
    // 1 has to be above 0.
    for (int x = 0, y = 0; left ? s.x + s.ox >= -32 - 16 : s.x + s.ox <= 272 + 16;) {
      f.frame();
      x += across;
      y += down;
      f.offset(int(s.ox) + (x >> 8), int(s.oy) + (y >> 8));
      // The part below a pixel is carried on. This holds for negative steps too: -384 moves by -2
      // and keeps 128.
      x &= 255;
      y &= 255;
    }
  };
  f.place({start - half, f.args[0]});
  f.make({.look = "gFlyingSandCrescentSpriteTemplate", .at = {start + half, f.args[0]}, .subpriority = s.subpriority, .atOnce = true},
         [cross](AnimSprite& s, SpriteFlow& f) {
           f.addTiles(8);
           cross(s, f);
         });
  cross(s, f);
}

// args: 0, 1 offset, 2 how far, 3 frames, 4 list
static void raise(AnimSprite&, SpriteFlow& f) {
  f.play(f.args[4]);
  f.startAtFeet(f.attacker());
  f.glide({.to = {f.spot().x, f.spot().y + f.args[2]}, .frames = f.args[3]});
}

static void rockBlast(AnimSprite& s, SpriteFlow& f) {
  if (f.isFoe(f.attacker())) f.turn(1);
  glideToTarget(s, f);
}

// args: 0, 1 offset, 2 how high, 3 list
static void rockScatter(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.target());
  f.place({x + f.args[0], y + f.args[1]});
  f.play(f.args[3]);
  int16_t drift = 0;
  for (int n = 1; f.frame() && n < 18; ++n) {
    // The steps add up, so the rock speeds away on the side where it began: at offset 20 the first
    // four are 0, 1, 1 and 2 px. The sine is a speed as well, and falls to 0 at step 16.
    drift += f.args[0];
    f.offset(int(s.ox) + drift / 40, int(s.oy) - Sin(n * 8, f.args[2]));
  }
}

// --- rolling

static int rolls(const TaskFlow& f) {
  constexpr int TURNS = 5;
  // A timer of 4 gives turn 1, and 0 gives turn 5. Above 5 the byte wraps: 6 gives 255.
  return u8(TURNS - f.vm->now.ctx.rolloutTimer);
}

// The attacker backs off and rolls; dirt, and later rocks, fly up on its way.
static void rollout(TaskFlow& f) {
  static constexpr int TILES[] = {0, 80, 80, 64, 48};
  // A count outside 1 to 5 is taken as 1, which keeps the index into TILES valid. Turns 1 to 5
  // last 32, 32, 24, 16 and 8 frames, with a piece every 3, 3, 2, 1 and 1 frames.
  const int turn = rolls(f) >= 1 && rolls(f) <= 5 ? rolls(f) : 1, frames = turn == 1 ? 32 : 48 - 8 * turn, between = frames / 8 - 1;
  const auto [x, y] = f.feet(f.attacker());
  const auto [toX, toY] = f.feet(f.target());
  // Eighths of a pixel per frame: 96 px in 32 frames make 24, or 3 px.
  const int stepX = 8 * (toX - x) / frames, stepY = 8 * (toY - y) / frames;
  BattlerPresent* who = f.shown(f.attacker());
  auto back = [&](int steps) {
    if (who) {
      who->ox = float(s16(-steps * stepX) >> 3);
      who->oy = float(s16(-steps * stepY) >> 3);
    }
  };
  int pan = f.vm->adjustPan(AnimVm::PAN_ATTACKER);
  const int slide = (f.vm->adjustPan(AnimVm::PAN_TARGET) - pan) / frames;
  for (int n = 1; n <= 10; ++n) {
    f.frame();
    back(n);
    f.vm->play("SE_M_HEADBUTT", pan);
  }
  for (int n = 0; n < 20; ++n) f.frame();
  // Ends at step 0, which puts the attacker back exactly; from here on the pieces alone mark the
  // way to the target.
  for (int n = 9; n >= 0; --n) {
    f.frame();
    back(n);
  }

  int side = 1, count = 0;
  for (int n = 1; n <= frames; ++n) {
    f.frame();
    if (++count < between) continue;
    count = 0;
    const Spot from{((8 * x + n * stepX) >> 3) + 4 * side, (8 * (y + 24) + n * stepY) >> 3};
    const AnimFlow::Child dirt{
        .look = turn == 1 ? "gRolloutMudSpriteTemplate" : "gRolloutRockSpriteTemplate", .at = from, .subpriority = 35};
    AnimSprite* made = f.make(dirt, [=](AnimSprite& s, SpriteFlow& f) {
      for (Arc way(from, {from.x + 20 * side + 3 * turn, from.y}, 18, -16 - 2 * turn); way.move(s);) f.frame();
    });
    if (made) made->tile += TILES[turn - 1];
    f.vm->play("SE_M_DIG", pan += slide);
    side = -side;
  }
  f.frame();
  f.waitForChildren();
}

// args: 0 which argument takes the answer
static void countRolls(TaskFlow& f) {
  // The script gets the turn counted from 0. A number past the last argument writes nothing.
  if (const size_t word = u8(f.args[0]); word < f.vm->args.size()) f.vm->args[word] = u8(rolls(f) - 1);
}

// The attacker shrinks until it is gone.
static void shrinkAway(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (who) who->visible = true;
  // Scales work in reverse, with 0x100 as full size: ten steps lead from 0x130 to 0x2E0, about a
  // third of the size.
  for (int16_t scale = 0x130; f.frame() && scale <= 0x2E0; scale += 0x30) {
    f.shape(f.attacker(), {scale, scale});
    f.keepFeet(f.attacker(), {scale, scale});
  }
  // No frame passes between this and hiding the attacker, so its picture isn't seen at full size
  // again.
  f.shape(f.attacker(), {});
  if (who) {
    who->oy = 0;
    who->visible = false;
  }
}

void addRocks(AnimNames& names) {
  add(names,
      {{"RockTomb", sprite<rockTomb>},
       {"FallingRock", sprite<rockFromAbove>},
       {"RockFragment", sprite<fragment>},
       {"ParticleInVortex", sprite<vortex>},
       {"FlyingSandCrescent", sprite<sandCrescent>},
       {"RaiseSprite", sprite<raise>},
       {"RockBlastRock", sprite<rockBlast>},
       {"RockScatter", sprite<rockScatter>}},
      {{"Rollout", task<rollout>}, {"GetRolloutCounter", task<countRolls>}, {"SwitchOutShrinkDez", task<shrinkAway>}});
}

}  // namespace gen3
