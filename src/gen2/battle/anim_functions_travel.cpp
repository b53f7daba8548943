// Objects that travel: from one battler to the other, up, down and back. All of them are written for the player's attack, from the lower
// left to the upper right.
#include "gen2/battle/anim_functions.hpp"
#include "gen2/battle/bg_effects.hpp"

namespace gen2 {
namespace travel_functions {  // a namespace of its own: other files have functions with the same names
namespace {

using Pool = AnimObjects;
using Object = AnimObject;

// Twice as far to the side as up.
void stepToTarget(Object& o, uint8_t speed) {
  // Only the low nibble counts, which leaves the high one free for callers to keep a state or a
  // lap count in. Speed 5 goes 5 to the side and 2 up, since the half is rounded down.
  o.x += speed & 0x0f;
  o.y -= (speed & 0x0f) / 2;
}

bool throwToTarget(Object& o) {  // false: it has arrived
  if (o.x >= 0x88) return false;
  o.x += 2;
  o.y -= 1;
  // var1 runs backwards, and param is the height of the arc. Callers may set var1 beforehand to
  // choose where on the arc it begins.
  o.yOffset = sine(o.var1--, o.param);
  return true;
}

void stepThrownToTarget(Object& o) {
  o.yOffset = sine(--o.var2, 0x20);
  o.fixY += 2;
  // param counts sixteenths of a pixel here: 0x20 is 2 pixels a frame, with var1 holding the
  // fraction.
  add16(o.x, o.var1, o.param << 4);
  if (o.var2 % 2 == 0) --o.y;
}

// Bit 7 means left. The larger the value, the slower: from 0x20 on 1 pixel a frame, from 0x18 on
// 1.5, below that 2. scatter uses the same low bits as the height, so a higher throw spreads less.
int scatterHorizontal(const Object& o) {
  bool left = o.param & 0x80;
  int speed = left ? o.param & 0x3f : o.param;
  int step = speed >= 0x20 ? 0x100 : speed >= 0x18 ? 0x180 : 0x200;
  return left ? -step : step;
}

// Thrown up, and to the side as far as `param` says.
void scatter(Object& o) {
  o.yOffset = sine(o.var1--, o.param & 0x3f);
  add16(o.x, o.var2, scatterHorizontal(o));
}

void ballPal(const Pool& pool, Object& o) {
  // Without a ball palette the object keeps its own.
  if (!pool.env.ballPalette.isNone()) o.palette = pool.env.ballPalette;
}

// Once it has arrived it stays there, unlike throwingDisappear.
void throwing(Pool&, Object& o) { throwToTarget(o); }

void throwingDisappear(Pool&, Object& o) {
  if (!throwToTarget(o)) o.deinit();
}

void waveToTarget(Pool&, Object& o) {
  if (o.x >= 0x88) return o.deinit();
  o.x += 2;
  o.y -= 1;
  o.yOffset = sine(o.var1, 0x10);
  o.xOffset = halved(cosine(o.var1, 0x10), 4);
  o.var1 += 4;
}

void userToTarget(Pool&, Object& o) {
  // Any other state is the sign to go. Until then it waits at the target once x reaches 0x84.
  if (o.jt) return o.deinit();
  if (o.x < 0x84) stepToTarget(o, o.param);
}

void userToTargetDisappear(Pool&, Object& o) {
  if (o.x >= 0x84) return o.deinit();
  stepToTarget(o, o.param);
}

// Each bounce takes 32 frames and loses 4 in height: from 0x10 there are four, then the ball lies
// still in the next state.
void ballBounces(Pool& pool, Object& o) {
  o.yOffset = sine(o.var1--, o.var2);
  if (o.var1 % 32) return;
  o.var1 = 0;
  o.var2 -= 4;
  if (o.var2) return;
  o.reinit(pool.framesetId(framesets::KIV_BALL_4));
  o.incJt();
}

// A half turn in two parts. After 16 frames the state moves on from 8 to 9, which does nothing, so
// the ball waits there for state 10. The other 16 frames end in its removal.
void ballWobbles(Object& o) {
  o.yOffset = sine(o.var1--, o.var2);
  if (o.var1 % 32 == 0) return o.deinit();
  if (o.var1 % 16 == 0) o.incJt();
}

void kivball(Pool& pool, Object& o) {
  switch (o.jt) {
    case 0:
      ballPal(pool, o);
      return o.incJt();
    case 1:
      if (throwToTarget(o)) return;
      // The bounces will overwrite yOffset, so the height at which the throw ended is moved into y
      // first.
      o.y += o.yOffset;
      o.reinit(pool.framesetId(framesets::KIV_BALL_3));
      return o.incJt();
    case 3:
      o.incJt();
      o.reinit(pool.framesetId(framesets::KIV_BALL_1));
      o.var1 = 0;
      o.var2 = 0x10;
      return ballBounces(pool, o);
    case 4:
      return ballBounces(pool, o);
    case 6:
      o.reinit(pool.framesetId(framesets::KIV_BALL_5));
      // Back to the waiting state 5, so each time that 6 is set the frameset starts once.
      o.jt = 5;
      return;
    case 7:
      ballPal(pool, o);
      o.reinit(pool.framesetId(framesets::KIV_BALL_2));
      o.incJt();
      o.var2 = 0x20;
      return ballWobbles(o);
    case 8:
    case 10:
      return ballWobbles(o);
    case 11:
      return o.deinit();
  }
}

// The throw breaks off at 0x70, short of the 0x88 that throwToTarget allows. From there the ball
// drops 4 down and 2 back a frame until y reaches 0x80.
void kivballBlocked(Pool& pool, Object& o) {
  if (o.jt == 0) {
    ballPal(pool, o);
    return o.incJt();
  }
  if (o.jt == 1) {
    if (o.x < 0x70) {
      throwToTarget(o);
      return;
    }
    o.incJt();
  }
  if (o.jt != 2) return;
  if (o.y >= 0x80) return o.deinit();
  o.y += 4;
  o.x -= 2;
}

void ember(Pool& pool, Object& o) {
  switch (o.jt) {
    case 0:
      // The high nibble is the first state, and the low one remains the speed for stepToTarget.
      o.jt = o.param >> 4;
      return;
    case 1:
      if (o.x < 0x88) stepToTarget(o, o.param);
      return;
    case 2:
      return o.deinit();
    case 3:
      o.incJt();
      return o.reinit(pool.framesetId(framesets::FLAMETHROWER));
  }
}

void spinOff(Object& o) {
  if (o.x >= 0xb0) return o.deinit();
  stepToTarget(o, o.param);
}

void spinLap(Object& o) {
  if (o.var1 < 0x40) {
    // Moved by the radius so that the lap starts near offset 0 and bulges upward, instead of
    // jumping to the rim of a circle.
    o.yOffset = halved(uint8_t(cosine(o.var1, 0x18) - 0x18));
    o.xOffset = sine(o.var1, 0x18);
    o.var1 += o.param & 0x0f;
  } else if (o.param >> 4) {  // laps still to run
    o.param -= 0x10;
    // State 1 resets the angle in the next frame and begins another lap. The high nibble counts
    // the extra laps: 2 makes three in all.
    o.jt = 1;
  } else {
    o.incJt();
    spinOff(o);
  }
}

void userToTargetSpin(Pool&, Object& o) {
  // Once x has reached 0x80 the code below runs in the same frame, so the first lap starts without
  // a pause.
  if (o.jt == 0 && o.x < 0x80) return stepToTarget(o, o.param);
  if (o.jt <= 1) {
    o.jt = 2;
    o.var1 = 0;
  }
  if (o.jt == 2) return spinLap(o);
  if (o.jt == 3) spinOff(o);
}

void fireBlast(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.jt = o.param;
    // States 1 to 5 are the flames that spread in five directions, and they begin to move a frame
    // later. State 7 keeps its frameset and flies at once.
    if (o.jt != 7) return o.reinit(pool.framesetId(framesets::BURNED));
  }
  switch (o.jt) {
    case 1:
      --o.yOffset;
      return;
    case 2:
      --o.xOffset;
      return;
    case 3:
      ++o.xOffset;
      return;
    case 4:
      ++o.yOffset;
      --o.xOffset;
      return;
    case 5:
      ++o.yOffset;
      ++o.xOffset;
      return;
    case 7:
      if (o.x < 0x88) {
        o.x += 2;
        o.y -= 1;
        return;
      }
      o.incJt();
      o.reinit(pool.framesetId(framesets::EMBER));
      [[fallthrough]];
    case 8:
      // After its arrival in state 7 it circles the spot until state 9 removes it.
      return circle(o, o.var1++, 0x10);
    case 9:
      return o.deinit();
  }
}

void razorLeaf(Pool& pool, Object& o) {
  bool other = o.param & 0x40;  // the side to which it flutters
  switch (o.jt) {
    case 0:
      o.incJt();
      o.var1 = 0x40;
      [[fallthrough]];
    case 1:
      // var1 counts down in scatter, so the leaf flies for 17 frames, from 0x40 to 0x30, before it
      // starts to flutter.
      if (o.var1 >= 0x30) return scatter(o);
      o.incJt();
      o.var1 = o.var2 = 0;
      o.reinit(pool.framesetId(framesets::RAZOR_LEAF_2));
      if (other) o.frame = 5;
      return;
    case 2:
      // It sinks by half a pixel a frame, so yOffset cannot skip 0x20, and coming from above it
      // passes through 0 on the way.
      if (o.yOffset == 0x20) return o.deinit();
      o.xOffset = sine(o.var1, 0x10);
      o.var1 += other ? -1 : 1;
      return add16(o.yOffset, o.var2, 0x80);
    case 3:
      o.reinit(pool.framesetId(framesets::RAZOR_LEAF_1));
      o.oamFlags &= ~OAM_XFLIP;
      return o.incJt();
    case 4:
    // Four frames of standing still before the leaf shoots off in state 8.
    case 5:
    case 6:
    case 7:
      return o.incJt();
    case 8:
      if (o.x < 0xc0) stepToTarget(o, 8);
  }
}

void rockSmash(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.framesetId = uint8_t(pool.framesetId(framesets::BIG_ROCK) + (o.param & 0x40 ? 1 : 0));
    o.incJt();
    o.var1 = 0x40;
  }
  // var1 falls by one in each scatter, so the piece flies for 17 frames and is then removed.
  if (o.var1 < 0x30) return o.deinit();
  scatter(o);
}

void bubble(Pool& pool, Object& o) {
  switch (o.jt) {
    case 0:
      o.incJt();
      o.var1 = 0x0c;
      [[fallthrough]];
    case 1:
      if (o.var1) {
        --o.var1;
        return stepToTarget(o, o.param);
      }
      o.incJt();
      return o.reinit(pool.framesetId(framesets::PULSING_BUBBLE));
    case 2:
      // var1 has run down to 0 by now and serves as the fraction of x, which grows by 3/8 of a
      // pixel a frame.
      if (o.x < 0x98) add16(o.x, o.var1, 0x60);
      if (o.y >= 0x20) add16(o.y, o.var2, (o.param & 0xf0) - 0x100);
  }
}

// A wave whose water is the background: it sets the line from which on that is under water.
void surf(Pool& pool, Object& o) {
  BgScreen& screen = pool.screen;
  auto waterFrom = [&](uint8_t top) {
    // A line from 0x80 on counts as negative, above the screen. The old start is then kept and the
    // caller is told.
    if (!isNegative(top)) screen.lyStart = top;
    return !isNegative(top);
  };
  switch (o.jt) {
    case 0:
      o.incJt();
      screen.lcdc = BgScreen::Register::Scy;
      screen.lyStart = 0x58;
      screen.lyEnd = 0x5e;
      return;
    case 1:
      if (o.y < o.param) {
        o.incJt();
        screen.lyStart = 0;
        return;
      }
      --o.y;
      o.yOffset = sine(o.var1, 0x10);
      // While the top is out of range only y moves on; the sway and the angle stand still.
      if (!waterFrom(uint8_t(o.yOffset + o.y - 0x10))) return;
      o.xOffset = (o.xOffset + 1) & 7;
      o.var1 += 2;
      return;
    case 3:
      if (o.y >= 0x70) {
        // Gives back the register and both lines that state 0 took, so that the background is no
        // longer shifted after the wave is gone.
        screen.lcdc = BgScreen::Register::None;
        screen.lyStart = screen.lyEnd = 0;
        return o.deinit();
      }
      o.y += 2;
      waterFrom(uint8_t(o.y - 0x10));
      return;
    case 4:
      return o.deinit();
  }
}

void sing(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    // param picks the note, counted from the first frameset.
    o.reinit(uint8_t(pool.framesetId(framesets::MUSIC_NOTE_1) + o.param));
  }
  if (o.x >= 0xb8) return o.deinit();
  stepToTarget(o, 2);
  o.yOffset = sine(o.var1--, 8);
}

void waterGun(Pool& pool, Object& o) {
  switch (o.jt) {
    case 0:
      o.incJt();
      [[fallthrough]];
    case 1:
      // y gets smaller as the jet climbs, so this is the flight. Below 0x30 it is pinned to that
      // line, and yOffset, until now the ripple, restarts at 0 as the distance it runs down.
      if (o.y >= 0x30) {
        stepToTarget(o, 2);
        o.yOffset = sine(o.var1--, 8);
        return;
      }
      o.incJt();
      o.reinit(pool.framesetId(framesets::WATER_GUN_2));
      o.yOffset = 0;
      o.y = 0x30;
      o.oamFlags &= 1;
      [[fallthrough]];
    case 2:
      if (o.yOffset < 0x18) {
        ++o.yOffset;
        return;
      }
      o.incJt();
      o.reinit(pool.framesetId(framesets::WATER_GUN_3));
  }
}

// The whirl climbs 63 pixels and widens, then begins again.
void gustWobble(Object& o) {
  constexpr uint8_t GUST_OFFSETS[] = {8, 6, 5, 4, 5, 6, 8, 12, 16};
  circle(o, o.var1, o.var2 < std::size(GUST_OFFSETS) ? GUST_OFFSETS[o.var2] : 8, 4);
  o.yOffset += o.param;
  o.var1 -= 8;
  // param is the height as a negative byte. 0 has to be let through, as the decrement wraps it to
  // 0xff and so starts the climb. At 0xc1 everything returns to 0.
  if (o.param && o.param < 0xc2) {
    o.var2 = o.param = o.xOffset = o.yOffset = 0;
  } else if (--o.param % 8 == 0) {
    // Every 8 pixels of the climb take the next radius from the table.
    ++o.var2;
  }
}

void gustMove(Object& o) {
  gustWobble(o);
  if (++o.x % 2 == 0) --o.y;
}

// Whirls in place in states 1 and 3. State 2 carries it to 0x88 and passes to 3 by itself, state 4
// carries it on to 0xb8 and removes it.
void gust(Pool&, Object& o) {
  switch (o.jt) {
    case 0:
      o.incJt();
      o.param = 0;
      return gustWobble(o);
    case 1:
    case 3:
      return gustWobble(o);
    case 2:
      if (o.x < 0x88)
        gustMove(o);
      else
        o.incJt();
      return;
    case 4:
      if (o.x < 0xb8)
        gustMove(o);
      else
        o.deinit();
      return;
  }
}

void absorb(Pool&, Object& o) {
  if (o.x < 0x30) return o.deinit();
  // The steps of stepToTarget reversed, from the target back to the user.
  o.x -= o.param & 0x0f;
  o.y += (o.param & 0x0f) / 2;
}

void leechSeed(Pool& pool, Object& o) {
  switch (o.jt) {
    case 0:
      o.incJt();
      o.var2 = 0x40;
      return;
    case 1:
      // var2 is the angle, counted down from 0x40 by stepThrownToTarget. Below 0x20 the half turn
      // of the arc is over and the seed has landed.
      if (o.var2 >= 0x20) return stepThrownToTarget(o);
      // Now a timer: 64 frames until the next frameset.
      o.var2 = 0x40;
      o.reinit(pool.framesetId(framesets::LEECH_SEED_2));
      return o.incJt();
    case 2:
      if (o.var2) {
        --o.var2;
        return;
      }
      o.incJt();
      o.reinit(pool.framesetId(framesets::LEECH_SEED_3));
  }
}

void spikes(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var2 = 0x40;
  } else if (o.jt == 1) {
    if (o.var2 >= 0x20)
      stepThrownToTarget(o);
    else
      o.incJt();
  }
}

void kickRoll(Object& o) {
  if (o.x >= 0x98) return;
  o.x += 2;
  o.yOffset = sine(o.var1++, 8);
}

void kick(Pool&, Object& o) {
  switch (o.jt) {
    case 1:
      if (o.y < 0x30)
        o.y += 4;
      else
        o.jt = 0;
      return;
    case 2:
      if (o.x >= 0x98) return;
      o.x += 2;
      o.y -= 1;
      o.oamFlags |= FIX_COORDS;
      o.fixY = 0x90;
      // Set again on every frame of the flight, so the frameset does not advance while it moves.
      o.frame = 0;
      o.duration = 2;
      return;
    case 3:
      o.incJt();
      o.var1 = 0x2c;
      o.frame = 0;
      o.duration = 0x80;
      return kickRoll(o);
    case 4:
      return kickRoll(o);
  }
}

// Hops with the heights 0x10 and 8. The first is shorter, as egg starts var1 at 0x28 instead of
// 0x20. When the height is 0 the next state follows: 2 after 1, or 7 after 6.
void eggWave(Object& o) {
  o.yOffset = sine(o.var1++, o.var2);
  if (o.var1 % 64) return;
  o.var1 = 0x20;
  o.var2 -= 8;
  if (o.var2) return;
  o.var1 = 0;
  o.incJt();
}

void eggStep(Object& o) {
  ++o.x;
  add16(o.y, o.var1, -0x80);
}

void egg(Pool& pool, Object& o) {
  switch (o.jt) {
    case 0:
      o.var1 = 0x28;
      o.var2 = 0x10;
      // param picks the egg's course: 1 hops and then goes on toward the target, 6 hops and then
      // wobbles and cracks.
      o.jt = o.param;
      return;
    case 1:
    case 6:
      if (o.x < (o.jt == 1 ? 0x40 : 0x4b)) ++o.x;
      return eggWave(o);
    case 2:
      if (o.x >= 0x88) {
        // Arrived: state 4 does nothing and holds it until 5 removes it.
        o.jt = 4;
      } else if (o.x % 16) {
        eggStep(o);
      } else {
        // On every multiple of 16 it rests for 16 frames, counted by state 3.
        o.var2 = 0x10;
        o.incJt();
      }
      return;
    case 3:
      if (o.var2) {
        --o.var2;
        return;
      }
      o.jt = 2;
      // This step must be taken here: it moves x off the multiple of 16, where state 2 would only
      // begin the next rest.
      return eggStep(o);
    case 5:
      return o.deinit();
    case 7:
      o.reinit(pool.framesetId(framesets::EGG_WOBBLE));
      return o.incJt();
    case 8:
      o.xOffset = sine(o.var1, 2);
      o.var1 += 2;
      return;
    case 9:
      o.reinit(pool.framesetId(framesets::EGG_CRACKED_BOTTOM));
      o.yOffset = 4;
      return o.incJt();
    case 11:
      o.reinit(pool.framesetId(framesets::EGG_CRACKED_TOP));
      o.var1 = 0x40;
      return o.incJt();
    case 12:
      o.yOffset = sine(o.var1, 0x20);
      // The upper shell flies up for a quarter of a turn, then stays at the height it has reached.
      if (o.var1 < 0x30) return o.incJt();
      --o.var1;
  }
}

void dig(Pool&, Object& o) {
  o.yOffset = sine(o.var1, 0x10);
  o.var1 -= 2;
  ++o.x;
}

void poisonGas(Pool&, Object& o) {
  // var1 goes on as the angle of the spiral, so the cloud passes from drifting to sinking without
  // a new start.
  if (o.jt) return spiralDescent(o, 7);
  if (o.x >= 0x84) return o.incJt();
  ++o.x;
  o.xOffset = cosine(o.var1++, 0x18);
  if (o.x % 2 == 0) --o.y;
}

void presentSmokescreen(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0x34;
    o.var2 = 0x10;
  }
  if (o.jt == 2) return o.deinit();
  if (o.jt != 1 || o.x >= 0x6c) return;
  stepToTarget(o, 2);
  uint8_t height = sine(o.var1, o.var2);
  // Both halves of the wave are turned upward. With steps of 4 that is a hop every 8 frames, until
  // x reaches 0x6c.
  o.yOffset = isNegative(height) ? height : -height;
  o.var1 -= 4;
}

void hornSpin(Object& o) {
  o.xOffset = sine(o.var2, 8);
  // Counted from the first y, kept in var1, so the turning does not add up to a drift.
  o.y = uint8_t(o.var1 - halved(o.xOffset));
  o.var2 += 8;
}

void horn(Pool&, Object& o) {
  switch (o.jt) {
    case 0:
      o.jt = o.param;
      o.var1 = o.y;
      return;
    case 1:
      if (o.x < 0x58) stepToTarget(o, 2);
      return;
    case 2:
      // Four frames of 8 make half a turn, a single jab. State 3 is the same without an end.
      if (o.var2 < 0x20)
        hornSpin(o);
      else
        o.deinit();
      return;
    case 3:
      return hornSpin(o);
  }
}

void needle(Pool& pool, Object& o) {
  if (o.jt == 0) {
    // The high nibble is the state: 1 flies straight, 2 in hops. The low one is the speed.
    o.jt = o.param >> 4;
    return;
  }
  if (o.jt > 2) return;
  if (o.jt == 2) {
    uint8_t height = sine(o.var1, 0x10);
    // Only the upper half of the wave is taken. During the other half yOffset keeps its last
    // value.
    if (isNegative(height)) o.yOffset = height;
    o.var1 -= 4;
  }
  userToTargetDisappear(pool, o);
}

void thiefPayday(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var1 = 0x28;
    // The first height depends on where the object starts, and each landing halves it.
    o.var2 = uint8_t(o.y - 0x28);
  }
  o.yOffset = sine(o.var1, o.var2);
  // param is a mask for the sideways pace: 1 moves every second frame, 3 every fourth.
  if (!(o.var1 & o.param)) --o.x;
  if (++o.var1 % 64) return;
  o.var1 = 0x20;
  o.var2 /= 2;
}

void absorbCircle(Pool&, Object& o) {
  circle(o, o.param++, o.var1);
  if (o.param % 2 == 0) --o.x;
  if (o.param % 4 == 0) ++o.y;
  // The circle widens until x has drifted left past 0x5a, then narrows, and at radius 0 the object
  // is removed.
  if (o.x >= 0x5a) {
    ++o.var1;
  } else if (o.var1) {
    --o.var1;
  } else {
    o.deinit();
  }
}

void confuseRay(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    // The low six bits are the starting angle. Bit 7 is then shifted down to 0 or 1 and picks both
    // the frameset and whether it circles at all.
    o.var2 = o.param & 0x3f;
    o.param >>= 7;
    return o.reinit(uint8_t(pool.framesetId(framesets::CONFUSE_RAY_1) + o.param));
  }
  circle(o, o.var2++, o.param == 1 ? 0x10 : 0);
  if (o.x >= 0x80) return;
  if (o.var2 % 4 == 0) --o.y;
  if (o.var2 % 2 == 0) ++o.x;
}

void bonemerang(Pool&, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.var2 = o.y;
  }
  o.y = uint8_t(o.var2 + sine(o.param, 0x30));
  // The side runs 8 steps ahead of the height, which tilts the path instead of making it a plain
  // circle.
  o.xOffset = cosine(o.param + 8, 0x30);
  ++o.param;
}

void skyAttack(Pool& pool, Object& o) {
  constexpr uint8_t SKY_ATTACK_GBC[] = {0xff, 0xaa, 0x55, 0xaa}, SKY_ATTACK_SGB[] = {0xff, 0xff, 0x00, 0x00};
  if (o.jt == 0) {
    o.incJt();
    o.var1 = pool.env.playerAttacks() ? 0xf0 : 0xcc;
    return;
  }
  if (o.jt > 3) return;
  // Each palette entry lasts two frames, so the flicker repeats after 8.
  int phase = o.var2++ % 8 / 2;
  pool.screen.obp0 = (pool.env.sgb ? SKY_ATTACK_SGB : SKY_ATTACK_GBC)[phase] & o.var1;
  if (o.jt == 3 && o.x >= 0xd0) return o.deinit();
  // State 2 flies to the target and hovers there, still flickering, until state 3 takes it off the
  // screen.
  if (o.jt == 3 || (o.jt == 2 && o.x < 0x84)) stepToTarget(o, 4);
}

void strengthSeismicToss(Pool&, Object& o) {
  switch (o.jt) {
    case 0:
      // Half a pixel a frame, so 0xe0, 32 pixels up, cannot be skipped. var1 is the fraction until
      // then.
      if (o.yOffset != 0xe0) return add16(o.yOffset, o.var1, -0x80);
      o.incJt();
      o.var1 = 2;
      return;
    case 1:
      if (o.var2) {
        --o.var2;
        return;
      }
      o.var2 = 4;
      // Moves by 2 up and 2 down in turn, every fifth frame, so the object stays about its place.
      o.var1 = -o.var1;
      o.yOffset += o.var1;
      return;
    case 2:
      if (o.x < 0x84)
        stepToTarget(o, 4);
      else
        o.deinit();
      return;
  }
}

void healBellNotes(Pool& pool, Object& o) {
  if (o.jt == 0) {
    o.incJt();
    o.reinit(uint8_t(pool.framesetId(framesets::MUSIC_NOTE_1) + o.param));
  }
  if (o.yOffset >= 0x38) return o.deinit();
  ++o.yOffset;
  o.xOffset = cosine(o.var1++, 0x18);
  if (o.y % 2 == 0) --o.x;
}

void agility(Pool&, Object& o) {
  if (o.jt) return o.deinit();
  // x is a byte, so it wraps past the edge and comes back until the state changes.
  o.x += o.param;
}

void curse(Pool&, Object& o) {
  if (o.jt != 1) return;
  if (o.x < 0x30) return o.deinit();
  o.x -= 2;
  o.y += 2;
}

// The high nibble counts steps of 17 pixels, the low one sixteenths of a pixel: 0x12 moves 17 1/8
// pixels a frame.
void objectB0(Pool&, Object& o) { add16(o.x, o.var1, (o.param >> 4) * 0x1100 + (o.param & 0x0f) * 0x10); }

constexpr NamedFunction FUNCTIONS[] = {
    {"THROW_TO_TARGET", throwing},
    {"THROW_TO_TARGET_DISAPPEAR", throwingDisappear},
    {"WAVE_TO_TARGET", waveToTarget},
    {"USER_TO_TARGET", userToTarget},
    {"USER_TO_TARGET_DISAPPEAR", userToTargetDisappear},
    {"KIVBALL", kivball},
    {"KIVBALL_BLOCKED", kivballBlocked},
    {"EMBER", ember},
    {"USER_TO_TARGET_SPIN", userToTargetSpin},
    {"FIRE_BLAST", fireBlast},
    {"RAZOR_LEAF", razorLeaf},
    {"ROCK_SMASH", rockSmash},
    {"BUBBLE", bubble},
    {"SURF", surf},
    {"SING", sing},
    {"WATER_GUN", waterGun},
    {"GUST", gust},
    {"ABSORB", absorb},
    {"LEECH_SEED", leechSeed},
    {"SPIKES", spikes},
    {"KICK", kick},
    {"EGG", egg},
    {"DIG", dig},
    {"POISON_GAS", poisonGas},
    {"PRESENT_SMOKESCREEN", presentSmokescreen},
    {"HORN", horn},
    {"NEEDLE", needle},
    {"THIEF_PAYDAY", thiefPayday},
    {"ABSORB_CIRCLE", absorbCircle},
    {"CONFUSE_RAY", confuseRay},
    {"BONEMERANG", bonemerang},
    {"SKY_ATTACK", skyAttack},
    {"STRENGTH_SEISMIC_TOSS", strengthSeismicToss},
    {"HEAL_BELL_NOTES", healBellNotes},
    {"AGILITY", agility},
    {"CURSE", curse},
    {"BATTLE_ANIM_OBJ_B0", objectB0},
};

}  // namespace
}  // namespace travel_functions

// The table is constant and lives as long as the program, so the span stays valid.
std::span<const NamedFunction> travelFunctions() { return travel_functions::FUNCTIONS; }

}  // namespace gen2
