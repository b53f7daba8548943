/*
 * Moves water and bubble sprites between battlers and runs the tasks that pour them out in
 * numbers. A routine sets up its sprite, then alternates between a step of movement and f.frame(),
 * which lets one frame pass; returning ends it. Tasks and some sprites create further sprites with
 * f.make, and several wait for these before they end. Routines also meet through the result slot
 * of the script's arguments: angleTimer counts in it, and auroraRing watches it for a signal. The
 * functions that are not static also serve other groups of routines, and addWater ties them all to
 * the names that scripts use.
 */
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- bubbles and drops

void glideToTarget(AnimSprite&, SpriteFlow& f) {
  // The argument holds two flags: a high byte other than 0 starts at the attacker's feet, a low
  // byte other than 0 ends at the target's feet. So 0x0100 goes from the feet to the middle.
  if (f.args[5] >> 8)
    f.startAtFeet(f.attacker());
  else
    f.startAt(f.attacker());
  const auto [x, y] = f.args[5] & 255 ? f.feet(f.target()) : f.middle(f.target());
  f.glide({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4]});
}

void driftApart(AnimSprite&, SpriteFlow& f) {
  f.addTiles(8);
  f.startAt(f.target());
  // Speeds are in 1/256 px per frame. The bubble goes 1 to 2 px aside, to the left if the number
  // is odd, and up to 1 px up or down; after 20 frames it is 20 to 39 px aside.
  const int across = 256 + f.chance(256), chosen = f.chance(512), down = chosen > 255 ? 256 - chosen : chosen;
  for (int n = 1; f.frame() && n < 21; ++n) f.offset(across % 2 ? -(n * across >> 8) : n * across >> 8, n * down >> 8);
}

// Two bubbles leave the ring on both sides.
static void shedBubbles(SpriteFlow& f, Spot at, Spot way, int spread) {
  auto near = [&](int v) { return int(s16(v + f.chance(10) - 5)); };
  // The way of the ring with x and y swapped makes the bubbles leave sideways from it, and near
  // varies both values by -5 to 4. For a way of 120 across and 40 up they are about -40 and 120,
  // in 1/128 px per frame: after 20 steps a bubble is 7 px to the left and 18 px up or down.
  const int along = near(way.y), apart = std::abs(near(-way.x));
  for (int side : {1, -1}) {
    const AnimFlow::Child bubble{.look = "gWaterPulseRingBubbleSpriteTemplate",
                                 .at = {at.x, at.y + side * spread},
                                 .subpriority = AnimPlaces::SUBPRIORITY[size_t(f.attacker())] - 1};
    f.make(bubble, [=](AnimSprite&, SpriteFlow& f) {
      int16_t x = 0, y = 0;
      for (int left = 20; left > 0; --left) {
        x = s16(x + along);
        y = s16(y + side * apart);
        f.offset(x >> 7, y >> 7);
        // The last step does not wait, so the bubble ends right after its twentieth step.
        if (left > 1) f.frame();
      }
    });
  }
}

// A ring goes to the target. args: 0, 1 offset, 2 frames, 3 frames between bubbles
static void pulseRing(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [toX, toY] = f.middle(f.target());
  const auto [x, y] = f.spot();
  const Spot way{toX - x, toY - y};
  const int frames = f.args[2], between = f.args[3];
  for (int t = 0; t <= frames; ++t) {
    f.frame();
    // The offset is worked out from the start anew in each frame, so rounding does not add up and
    // the last step lands exactly on the target.
    f.offset(cdiv(t * way.x, frames), cdiv(t * way.y, frames));
    // With 4 frames between bubbles they come at t = 3, 7, 11 and so on, and never with 0. The
    // distance t / 2 grows along the way: 1 px at t = 3, 5 px at t = 11.
    if (between && (t + 1) % between == 0) shedBubbles(f, {x + int(s.ox), y + int(s.oy)}, way, t / 2);
  }
}

// A bubble wobbles to the target and bursts. args: 0, 1 offset, 2, 3 how far it wobbles, 4, 5 angle and its speed, 6 frames
static void bubble(AnimSprite& s, SpriteFlow& f) {
  f.frames.begun = f.frames.paused = true;  // its first picture stays
  const auto [fromX, fromY] = f.middle(f.attacker());
  const Spot from{fromX + f.mirrorForFoe(f.args[0]), fromY + f.args[1]};
  const int wide = f.mirrorForFoe(f.args[2]), high = f.args[3];
  Line way(from, f.middle(f.target()), f.args[6]);
  // The first wobble is subtracted here because the loop adds it again, so the bubble begins
  // exactly at the chosen spot rather than beside it.
  f.place({from.x - Sin(f.args[4], wide), from.y - Cos(f.args[4], high)});
  // The upper byte is the angle in 256 steps to a turn and the lower one its fraction, so a speed
  // of 0x400 is 4 steps per frame. Overflow simply begins the next turn.
  uint16_t angle = uint16_t(f.args[4] << 8);
  for (uint8_t left = uint8_t(f.args[6]);; f.frame()) {
    way.goOn(s);
    f.offset(int(s.ox) + Sin(angle >> 8, wide), int(s.oy) + Cos(angle >> 8, high));
    angle += uint16_t(f.args[5]);
    if (--left == 0) break;
  }
  f.frame();
  // Only now may the pictures run on, so the burst is seen where the bubble arrives.
  f.frames.paused = false;
  f.untilPlayed();
  f.wait(10);
}

// Rings that begin to shine when the script signals it. args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void auroraRing(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [x, y] = f.middle(f.target());
  Line way(f.spot(), {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, f.args[4]);
  f.turns.paused = true;
  for (;; f.frame()) {
    // The signal changes only the look. The ring flies on with or without it, and ends on arrival
    // even if it never came.
    if (f.vm->args[AnimVm::RESULT] == -1) {
      f.play(1);
      f.turns.paused = false;
    }
    if (!way.move(s)) return;
  }
}

// It flies in waves. args: 0, 1 offset, 3 their height, 7 where in a wave it begins
static void inWaves(AnimSprite& s, SpriteFlow& f) {
  // STEP is 53760 / 30 = 1792, or 7 of the 256 steps of a turn per frame.
  constexpr int FRAMES = 30, STEP = 0xD200 / FRAMES;
  f.startAt(f.attacker());
  Line way(f.spot(), f.middle(f.target()), FRAMES);
  // Values above 127 begin in the other half of the wave: 200 becomes angle 73 with the height
  // negated.
  int high = f.args[7] > 127 ? -f.args[3] : f.args[3];
  int16_t angle = s16((f.args[7] > 127 ? f.args[7] - 127 : f.args[7]) * 256);
  for (; way.move(s); f.frame()) {
    s.oy += float(Sin(angle >> 8, high));
    // Only half a turn is counted, and the sign of the height makes the other half, which keeps
    // the angle within 16 bits. From 0 it runs 0, 7 to 126, and as 133 would be past 127, it
    // starts at 0 on the other side.
    if ((angle + STEP) >> 8 > 127) {
      angle = 0;
      high = -high;
    } else {
      angle = s16(angle + STEP);
    }
  }
}

static void cannonCharge(AnimSprite& s, SpriteFlow& f) {
  f.place(f.feet(f.attacker()));
  f.offset(f.mirrorForFoe(10), -10);
  // The charge is drawn behind an attacker on the player's side, but in front of a foe.
  s.subpriority = AnimPlaces::SUBPRIORITY[size_t(f.attacker())] + f.mirrorForFoe(2);
  while (!f.turns.ended) f.frame();
}

// It falls by as many px as it takes frames. args: 0, 1 offset, 2 how far aside, 4 frames
static void dropletOfRain(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.target());
  f.glide({.to = {f.spot().x + f.args[2], f.spot().y + f.args[4]}, .frames = f.args[4]});
}

// args: 0, 1 offset, 2 frames, 3 battler
static void bubblePair(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attackerOrTarget(f.args[3]));
  // It sways by 4 px and rises 48/256 px per frame, which makes 12 px in 64 frames.
  for (int n = 1; f.frame() && n <= f.args[2]; ++n) f.offset(Sin(n * 11, 4), -(s16(n * 48) >> 8));
}

// args: 0, 1 place, 2 speed up (1/10 px), 3, 4 how fast and how far it sways, 5 frames
static void pulseBubble(AnimSprite&, SpriteFlow& f) {
  f.place({f.args[0], f.args[1]});
  // The rise is counted in tenths of a px: with a speed of 15 it is 300 / 10 = 30 px after 20
  // frames.
  for (int n = 1; f.frame() && n < f.args[5]; ++n) f.offset(Sin(n * f.args[3], f.args[4]), s16(-n * f.args[2]) / 10);
}

// --- rain and spouts

// args: 1 frames between drops, 2 frames
static void rain(TaskFlow& f) {
  const int between = f.args[1], frames = f.args[2];
  for (int n = 1;; ++n, f.frame()) {
    // The first drop comes at once: with 3 frames between drops they fall at n = 1, 4, 7.
    if (between && n % between == 1) {
      const int x = f.chance(240), y = f.chance(80);
      f.make({.look = "gRainDropSpriteTemplate", .at = {x, y}, .subpriority = 4}, [](AnimSprite& s, SpriteFlow& f) {
        // A drop moves 13 px aside and 52 px down in 13 frames, then stays put until its pictures
        // have ended.
        for (int n = 1; f.frame() && !f.frames.ended; ++n)
          if (n <= 13) f.offset(int(s.ox) + 1, int(s.oy) + 4);
      });
    }
    if (n >= frames) return;
  }
}

// The palette of the rings rotates. args: 0 frames
static void auroraColors(TaskFlow& f) {
  AnimTag* rings = f.vm->pack ? f.vm->pack->tag("RAINBOW_RINGS") : nullptr;
  for (int n = 1; n <= f.args[0]; ++n) {
    f.frame();
    AnimColors* colors = n % 3 == 0 && rings ? rings->colors.writable() : nullptr;
    // Colours 1 to 8 move down by one and colour 1 becomes colour 8, while colour 0 stays. With a
    // step in every third frame, a full round takes 24 frames.
    if (colors) std::rotate(colors->begin() + 1, colors->begin() + 2, colors->begin() + 9);
  }
}

// Leaves an angle as its answer, which other routines read. args: 0 frames
static void angleTimer(TaskFlow& f) {
  f.answer(0);
  int left = f.args[0];
  do {
    f.frame();
    // It counts on from whatever the slot holds, so a value put there by another routine is
    // carried on. The answer stays within 0 to 255: after 85 frames it is 255, after 86 it is 2.
    f.answer((f.vm->args[AnimVm::RESULT] + 3) & 255);
  } while (--left > 0);
}

static int spoutPower(const TaskFlow& f) {  // 0 to 3, by the HP that the attacker has left
  // The quarter is rounded down: with 103 HP at most it is 25, so 74 HP give 2 and 75 give 3.
  // Below 4 HP at most it is 0, and the result is 3.
  const int quarter = f.vm->now.ctx.attackerMaxHp / 4, hp = f.vm->now.ctx.attackerHp;
  int power = 0;
  while (power < 3 && hp >= quarter * (power + 1)) ++power;
  return power;
}

static void spoutDrops(TaskFlow& f) {
  // The more power, the closer the drops: 5, 7, 10 or 20 of them for a power of 0 to 3. As i is
  // apart * n, the angle is 172 + 2 * i, so the fan around straight up (192) is about equally wide
  // at any power.
  const int apart = std::max(4 - spoutPower(f), 1);
  for (int n = 0, i = 0; i < 20; ++n, i += apart) {
    const Spot from = f.middle(f.attacker());
    const int angle = 172 + 2 * apart * n;
    f.make({.look = "gSmallWaterOrbSpriteTemplate",
            .at = from,
            .subpriority = AnimPlaces::SUBPRIORITY[size_t(f.attacker())] - 1,
            .atOnce = n % 2 == 1},
           [=](AnimSprite& s, SpriteFlow& f) {
             const int alongX = Cos(angle, 64) + i % 6 * 3, alongY = Sin(angle, 64) + i % 3 * 3;
             int16_t x = s16(from.x * 16), y = s16(from.y * 16);
             while (true) {
               x = s16(x + alongX);
               y = s16(y + alongY);
               f.place({x >> 4, y >> 4});
               if (s.x < -8 || s.x > 248 || s.y < -8 || s.y > 120) return;
               f.frame();
             }
           });
  }
}

// The attacker ducks, shivers, stretches and spouts.
static void spout(TaskFlow& f) {
  const int position = f.attacker();
  BattlerPresent* who = f.shown(position);
  if (who) who->visible = true;
  int raised = 0;
  // Goes from one shape to another in equal steps. These are whole numbers, so the last frame sets
  // the final shape itself and loses nothing to rounding. There oy is only what raised says, which
  // is why keepFeet is called again after the first squash.
  auto squash = [&](AnimShape from, AnimShape to, int frames, auto&& each) {
    for (int n = 1; n <= frames; ++n) {
      f.frame();
      each(n);
      const AnimShape now{s16(from.xs + (to.xs - from.xs) / frames * n), s16(from.ys + (to.ys - from.ys) / frames * n)};
      f.shape(position, n < frames ? now : to);
      if (n < frames) f.keepFeet(position, now);
      if (who) who->oy = (n < frames ? who->oy : 0) + float(raised);
    }
  };
  // As larger numbers mean smaller sizes, LOW is a little wider and half as high, and HIGH is
  // narrow and tall.
  constexpr AnimShape PLAIN, LOW{224, 0x200}, HIGH{384, 224};
  squash(PLAIN, LOW, 32, [&](int n) {
    if (n % 2) return;
    // Of the 16 even frames 8 add 1, so the battler ends up 8 px lower. The last squash takes 1
    // off in each of its 8 frames and brings raised back to 0; change the two together.
    raised += n / 2 % 2;
    if (who) who->ox = n / 2 % 2 ? 3 : -3;
  });
  f.keepFeet(position, LOW);
  if (who) {
    who->oy += float(raised);
    who->ox = 0;
  }
  for (int n = 0; n < 5; ++n) f.frame();
  squash(LOW, HIGH, 8, [](int) {});
  for (int n = 1; n <= 20; ++n) {
    f.frame();
    if (n == 1) spoutDrops(f);
    // Five steps down and five up cancel out, so the shaking leaves the height as it was.
    if (who && n % 2 == 0) who->oy += n / 2 % 2 ? 2 : -2;
  }
  squash(HIGH, PLAIN, 8, [&](int) { --raised; });
  f.shape(position, {});
  if (who) who->oy = 0;
  f.frame();
  f.waitForChildren();
}

// The water comes down on the other side; where it first lands, the battlers shake.
static void spoutRain(TaskFlow& f) {
  const bool foes = !f.isFoe(f.attacker());
  const int left = foes ? 136 : 16, high = foes ? 40 : 80, drops = 5 * spoutPower(f) + 5;
  // The drops share this flag with the task, and each holds it for as long as it needs it.
  const auto landed = std::make_shared<bool>(false);
  bool shaken = false;
  int16_t x = s16(left + 49);
  for (int n = 0; n < drops; ++n) {
    for (int wait = 3; wait > 0; --wait) {
      f.frame();
      // The order matters: shaken may only be set once a drop has landed, and then the shake is
      // started a single time.
      if (!*landed || std::exchange(shaken, true)) continue;
      for (int who : {1, 3}) f.vm->spawn("HorizontalShake", list({who, 0, 12}), AnimTask::Kind::Visual);
    }
    const int down = ((sine(n * 39) + 3) >> 4) + high;
    f.make({.look = "gSmallWaterOrbSpriteTemplate", .at = {x, 0}, .subpriority = 0}, [=](AnimSprite& s, SpriteFlow& f) {
      for (s.y += 8; s.y < float(down); s.y += 8) f.frame();
      *landed = true;
      s.visible = false;
      f.make({.look = "gWaterHitSplatSpriteTemplate", .at = f.spot(), .subpriority = 1}, [](AnimSprite& s, SpriteFlow& f) {
        f.turn(3);
        for (int n = 1; n < 24; ++n, f.frame())
          if (n % 2 == 0) s.visible = !s.visible;
      });
      // The drop lives on unseen until its splash is over, so the task's own wait at the end
      // covers the splashes too.
      f.waitForChildren();
    });
    // The next column follows from the last one and not from chance, so the drops fall in the same
    // places each time. It stays within 98 px of the left edge: 136 to 233 over foes, 16 to 113 on
    // the other side.
    x = s16(u16(1103515245u * uint16_t(x) + 12345) % 98 + left);
  }
  f.frame();
  f.waitForChildren();
}

// A jet sweeps across the field, back, and across again. args: 0 it pauses before the first sweep
static void waterSport(TaskFlow& f) {
  const Spot from = f.middle(f.attacker());
  const int side = f.mirrorForFoe(1);
  Spot to{from.x + 8 * side, from.y - 8 * side};
  int emitted = 0;
  auto emit = [&] {
    f.frame();
    if (++emitted % 2) return;
    // A drop is made in every second frame. It keeps its own copy of the aim, so those in flight
    // do not follow the jet as it moves on.
    f.make({.look = "gSmallWaterOrbSpriteTemplate", .at = from, .subpriority = 10}, [to](AnimSprite& s, SpriteFlow& f) {
      for (Arc way(f.spot(), to, 16, -32); way.move(s);) f.frame();
      // The end of the arc has to become the drop's place first, as the small hop that follows
      // starts from there.
      f.settle();
      const int x = f.spot().x + f.chance(32) - 16, y = f.spot().y + f.chance(32) - 16;
      f.fly({.to = {x, y}, .frames = 6, .height = -1 - f.chance(8)});
    });
  };
  emit();
  for (int n = 0; f.args[0] == 0 && n < 17; ++n) emit();
  for (int sweep = 0; sweep < 3; ++sweep) {
    const int way = sweep % 2 ? -side : side;
    // A sweep ends up to 6 px beyond the edge, so the next one has to step before the check: from
    // 262 it goes back to 256, which counts as inside.
    do {
      emit();
      to.x += 6 * way;
    } while (to.x >= -16 && to.x <= 256);
    // Between sweeps the aim shifts by 16 px, up for an attacker on the player's side and down for
    // a foe, while the jet keeps flowing.
    for (int n = 0; sweep < 2 && n < 8; ++n) {
      emit();
      to.y -= 2 * side;
    }
  }
  // The wait for the last drops is limited to 61 frames, so the task ends even if some are left.
  for (int n = 0; n < 61 && f.children() > 0; ++n) f.frame();
  f.frame();
}

void addWater(AnimNames& names) {
  add(names,
      {{"WaterPulseRing", sprite<pulseRing>},
       {"WaterBubbleProjectile", sprite<bubble>},
       {"AuroraBeamRings", sprite<auroraRing>},
       {"ToTargetInSinWave", sprite<inWaves>},
       {"HydroCannonCharge", sprite<cannonCharge>},
       {"HydroCannonBeam", sprite<glideToTarget>},
       {"WaterGunDroplet", sprite<dropletOfRain>},
       {"SmallBubblePair", sprite<bubblePair>},
       {"SmallDriftingBubbles", sprite<driftApart>},
       {"WaterPulseBubble", sprite<pulseBubble>}},
      {{"CreateRaindrops", task<rain>},
       {"RotateAuroraRingColors", task<auroraColors>},
       {"StartSinAnimTimer", task<angleTimer>},
       {"WaterSpoutLaunch", task<spout>},
       {"WaterSpoutRain", task<spoutRain>},
       {"WaterSport", task<waterSport>}});
}

}  // namespace gen3
