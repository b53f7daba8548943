// Orbs that confuse, nails, flames of a grudge, and shadows that leave their battlers.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// --- orbs

// Transparency that fades out, rests and comes back, over and over.
class Pulse {
 public:
  // The level falls from 16 to 0 in 16 steps, stays for 13, and climbs back in 16. While it rests,
  // the early return leaves the weights as the last `mix` set them.
  void step(AnimFlow& f) {
    if (rests_ > 0) {
      --rests_;
      return;
    }
    mix(f, level_ += way_);
    if (level_ == 16) way_ = -1;
    if (level_ == 0) {
      way_ = 1;
      rests_ = 13;
    }
  }
  // True just between the last step of a rest and the next one, which raises the level again.
  // Whoever waits for it must ask after every step.
  bool isGone() const { return level_ == 0 && rests_ == 0; }

 private:
  int level_ = 16, way_ = -1, rests_ = 0;
};

// To the target and on, until it fades. args: 0, 1 offset, 2 speed (1/256 px)
static void confuseRay(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const Spot to = f.middle(f.target());
  // The horizontal distance alone sets the time: 100 px at speed 512 take 100 * 256 / 512 = 50
  // frames.
  const int frames = cdiv(std::abs(to.x - f.spot().x) * 256, f.args[2]);  // 0: it stays above or below the target
  Line way(f.spot(), frames ? to : f.spot(), frames);
  Pulse pulse;
  mix(f, 16);
  int phase = 0;
  auto wobble = [&](int pan) {
    s.ox += float(Sin(phase, 10));
    s.oy += float(Cos(phase, 15));
    const int before = std::exchange(phase, u8(phase + 5));
    // The phase is a byte that grows by 5. The sound plays on a step from 0 and on those from
    // above 196, except where the step lands on 0 exactly (251 + 5).
    if ((before == 0 || before > 196) && phase > 0) f.vm->play("SE_M_CONFUSE_RAY", pan);
  };
  for (f.frame(), pulse.step(f); way.move(s); f.frame(), pulse.step(f)) wobble(f.vm->customPan);
  // The orb flies on past the target until a pulse has faded out and rested. Pulses that end on
  // the way there don't count, as `isGone` is asked only here, and before the next step can raise
  // the level.
  for (;; pulse.step(f)) {
    f.frame();
    way.goOn(s);
    wobble(0);
    if (pulse.isGone()) break;
  }
  // `share` belongs to the machine, not to this orb. The orb is hidden for a frame before the
  // reset, or it could flash up with the normal weights.
  s.visible = false;
  f.frame();
  f.vm->share.reset();
}

// An orb circles down around the target. args: 0, 1 offset
static void spiral(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.target());
  for (int n = 1, angle = 0; n <= 60; ++n, angle = u8(angle + 19), f.frame()) {
    // The ring is 32 px wide and 8 px high to each side of its middle, which sinks by 80/256 px a
    // frame: 60 * 80 >> 8 = 18 px at the end.
    f.offset(Sin(angle, 32), Cos(angle, 8) + (n * 80 >> 8));
    // Around the upper half of the ring the orb counts as being behind the target, so it gets the
    // priority that lies further back.
    s.priority = angle >= 65 && angle <= 195 ? 2 : 1;
  }
}

// A ball flies half of the way, rests, and flies the other half. args: 0, 1, 2 frames of each
static void shadowBall(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  // Goes `frames` steps, each one of `parts` equal parts of what is left to the target. Twice as
  // many parts as frames thus cover half of it: over 96 px with 16 frames, a step is 96 * 16 / 32
  // = 48 sixteenths, or 3 px. Even with 0 frames it takes one step.
  auto fly = [&](int frames, int parts) {
    const Spot from = f.spot(), to = f.middle(f.target());
    int16_t x = s16(from.x * 16), y = s16(from.y * 16);
    const int byX = cdiv((to.x - from.x) * 16, parts), byY = cdiv((to.y - from.y) * 16, parts);
    do {
      f.frame();
      x = s16(x + byX);
      y = s16(y + byY);
      f.place({x >> 4, y >> 4});
    } while (--frames > 0);
  };
  fly(f.args[0], 2 * f.args[0]);
  for (int left = std::max<int>(f.args[1], 1); left > 0; --left) f.frame();
  fly(f.args[2], f.args[2]);
  // The steps are whole sixteenths of a pixel, so the ball is put on the target itself, whatever
  // rounding has left over.
  f.place(f.middle(f.target()));
  f.frame();
}

// --- on the target

// args: 0, 1 offset
static void lick(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.target());
  do {
    f.frame();
  } while (!f.frames.ended);
  // It flickers out: shown in every third frame up to 15, then in every fifth up to 40.
  for (int n = 1; n <= 40; ++n, f.frame()) s.visible = n <= 15 ? n % 3 == 0 : n % 5 == 0;
}

// A nail is driven in with three strokes, and fades. args: 0, 1 offset
static void nail(AnimSprite& s, SpriteFlow& f) {
  const int side = f.mirrorForFoe(1);
  f.startAt(f.attacker());
  s.x += float(24 * side);
  f.hFlip = side > 0;
  // The first stroke comes after 60 frames, the others after 40. Each moves the nail by 4 * 2 = 8
  // px, so three make up for the 24 px that it began aside. `settle` lets the next stroke begin
  // with offset 0.
  for (int stroke = 0; stroke < 3; ++stroke) {
    for (int left = stroke ? 40 : 60; left > 0; --left) f.frame();
    for (int left = 4; left > 0; --left) {
      f.frame();
      s.ox -= float(2 * side);
    }
    f.settle();
    f.addTiles(8);
  }
  f.wait(30);
  mix(f, 16);
  // Sixteen levels of three frames each.
  for (int level = 15; level >= 0; --level) {
    f.frame();
    f.frame();
    f.frame();
    mix(f, level);
  }
  s.visible = false;
  f.frame();
  f.vm->share.reset();
}

// It rises from the target and fades.
static void spirit(AnimSprite& s, SpriteFlow& f) {
  for (int n = 1; n <= 41; ++n, f.frame()) {
    f.offset(f.mirrorForFoe(Sin(n * 6 - 6, 12)), -n);
    const int gone = std::max(n - 30, 0);
    // The weights stay at 11 and 5 until n = 30, then shift by one a frame: 5 and 11 at n = 36, 0
    // and 16 at n = 41. In that last frame the spirit is hidden already, ahead of the reset.
    if (n == 1 || gone) f.vm->share = {11 - gone, 5 + gone};
    s.visible = n < 41;
  }
  f.vm->share.reset();
}

// --- white shadows that run along the ground

static void run(SpriteFlow& f, Spot to, int frames) {
  // Counts in 1/16 px, so that slow runs keep their fractions: 160 px in 40 frames are 64 a frame,
  // or 4 px. It moves before it waits, so the first step falls in the frame of the call.
  int16_t x = s16(f.spot().x * 16), y = s16(f.spot().y * 16);
  const int byX = cdiv((to.x - f.spot().x) * 16, frames), byY = cdiv((to.y - f.spot().y) * 16, frames);
  for (; frames > 0; --frames, f.frame()) {
    x = s16(x + byX);
    y = s16(y + byY);
    f.place({x >> 4, y >> 4});
  }
}

// An invisible one. args: 0 from the target to the attacker, 1 frames
static void unseenShadow(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attackerOrTarget(f.args[0]));
  const auto [toX, toY] = f.feet(f.attackerOrTarget(!f.args[0]));
  s.visible = false;
  f.place({x, y + 28});
  run(f, {toX, toY + 28}, f.args[1]);
}

// From the attacker to all its foes. args: 0 least number of frames that they stay, 1 frames of the way
static void destinyBond(TaskFlow& f) {
  const int attacker = f.attacker();
  auto foot = [&](int position) { return Spot{f.feet(position).x, f.box(position).bottom}; };
  // The shadows run as routines of their own and may outlast this one's variables, so they share
  // ownership of the flag that ends them.
  const auto over = std::make_shared<bool>(false);
  f.vm->share = {0, 16};
  for (int position = 0; position < 4; ++position) {
    const BattlerPresent* who = f.vm->isThere(position) ? f.shown(position) : nullptr;
    // The partner's position differs in bit 1: 0 and 2 stand on one side, 1 and 3 on the other.
    if (!who || who->hidden() || position == attacker || position == (attacker ^ 2)) continue;
    f.make({.look = "gDestinyBondWhiteShadowSpriteTemplate", .at = foot(attacker), .subpriority = 55},
           [over, to = foot(position), frames = f.args[1]](AnimSprite&, SpriteFlow& f) {
             run(f, to, frames);
             while (!*over) f.frame();
           });
  }
  // The shadows reach weights 12 and 4 at n = 48. A longer stay just holds them there.
  for (int n = 1; n <= std::max(48, f.args[0] + 1); ++n) {
    f.frame();
    if (n <= 48) f.vm->share = {(n / 2 + 1) / 2, 16 - n / 4};
  }
  // Goes on from 12 and 4, one weight at a time every two frames, and ends at 0 and 16 with n =
  // 24.
  for (int n = 1; n <= 24; ++n) {
    f.frame();
    f.frame();
    f.vm->share = {12 - (n + 1) / 2, 4 + n / 2};
  }
  *over = true;
  // Gives the shadows time to see the flag and go before the weights are reset.
  f.frame();
  f.frame();
  f.vm->share.reset();
}

// --- flames around a grudge

static void grudge(TaskFlow& f) {
  const int position = f.attacker(), far = f.figure(position).w / 2 + 8, turn = f.mirrorForFoe(-2), layer = f.layer(position);
  const auto over = std::make_shared<bool>(false);
  BlendWeights share{0, 16};
  // Moves the two weights by one in turn, `eva` in odd frames and `evb` in even ones, until both
  // are at their goals. From 0 and 16 to 14 and 4 takes 27 frames: `evb` is there after 24, `eva`
  // after 27.
  auto fade = [&](int own, int below) {
    for (int n = 1; share.eva != own || share.evb != below; ++n) {
      f.frame();
      int& part = n % 2 ? share.eva : share.evb;
      const int goal = n % 2 ? own : below;
      part += (goal > part) - (goal < part);
      f.vm->share = share;
    }
  };
  f.vm->share = share;
  f.frame();
  // Six flames, 42 apart, spread over nearly the whole turn of 256. Each captures copies of the
  // numbers and a share in the flag.
  for (int i = 0; i < 6; ++i)
    f.make({.look = "gGrudgeFlameSpriteTemplate",
            .at = {f.feet(position).x, f.floatingFeetY(position)},
            .subpriority = AnimPlaces::SUBPRIORITY[size_t(position)] - 2},
           [=](AnimSprite& s, SpriteFlow& f) {
             for (int angle = u8(42 * i + turn), bob = 6 * i + 1; !*over; angle = u8(angle + turn), ++bob, f.frame()) {
               f.offset(Sin(angle, far), Sin(bob * 8, 7));
               // The ring is seen from its edge, so depth shows only in the priority: on its far
               // half a flame lies one layer further back, behind the battler.
               s.priority = layer + (angle >= 65 && angle <= 191);
             }
           });
  fade(14, 4);
  for (int left = 31; left > 0; --left) f.frame();
  fade(0, 16);
  *over = true;
  f.frame();
  // The flames must be gone before the weights are reset, so the task waits until the last has
  // ended.
  f.waitForChildren();
  f.frame();
  f.vm->share.reset();
}

// --- copies of a battler

// The attacker appears twice as large and shrinks to its size. args: 0 frames before it shrinks
static void nightShade(TaskFlow& f) {
  const int position = f.attacker();
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  // Sizes work in reverse: 128 is twice as large, 256 is normal. The copy's routine reads the same
  // number as this task and ends once it has reached 256.
  const auto size = std::make_shared<int16_t>(int16_t(128));
  AnimSprite* copy = who->monbg ? f.copy(position,
                                         [size](AnimSprite&, SpriteFlow& f) {
                                           for (; *size < 256; f.frame()) f.shape({*size, *size});
                                         })
                                : nullptr;
  // Without `monbg`, or if no copy could be made, the battler's own picture plays the part. Its
  // shape and alpha are then set by hand next to the weights, and must be back to normal at the
  // end.
  const bool himself = !copy;
  mix(f, 0);
  if (copy) {
    copy->scaleX = copy->scaleY = 2;
    if (f.isFoe(position)) copy->z += 10;  // in front of it
  } else {
    f.shape(position, {*size, *size});
    who->visible = true;
    who->alpha = 0;
  }
  for (int level = 1; level <= 9; ++level) {
    f.frame();
    f.frame();
    f.frame();
    mix(f, level);
    if (himself) who->alpha = float(level) / 16;
  }
  for (int left = f.args[0]; left > 0; --left) f.frame();
  // From 128 to 256 in steps of 8: 16 frames.
  while (*size < 256) {
    f.frame();
    *size = int16_t(*size + 8);
    if (himself) f.shape(position, {*size, *size});
  }
  if (himself) who->alpha = 1;
  f.vm->share.reset();
}

// A copy of the target drifts away and fades.
static void nightmare(TaskFlow& f) {
  const int side = f.isFoe(f.target()) ? 1 : -1;
  const auto over = std::make_shared<bool>(false);
  if (!f.copy(f.target(), [over, side](AnimSprite&, SpriteFlow& f) {
        // 80 frames at 144/256 and 112/256 px move it 45 px aside and 35 px up or down: right and
        // up for a foe, left and down otherwise. Then it waits for the task, which holds the
        // weights.
        f.drift({.frames = 80, .x = side * 144, .y = side * -112});
        while (!*over) f.frame();
      }))
    return;
  BlendWeights share{15, 2};
  f.vm->share = share;
  for (int n = 1; n <= 81; ++n) {
    f.frame();
    // Every weight changes once in four frames, two frames apart. `evb` is full at n = 55 and
    // `eva` empty at n = 57; the limits hold them there while the copy finishes its way.
    if (n % 4 == 1) share.eva = std::max(share.eva - 1, 0);
    if (n % 4 == 3) share.evb = std::min(share.evb + 1, 16);
    f.vm->share = share;
  }
  *over = true;
  f.frame();
  f.frame();
  f.vm->share.reset();
  f.frame();
}

// A shadow lies below the target, which ripples and turns purple.
static void spite(TaskFlow& f) {
  const int position = f.target();
  BattlerPresent* who = f.shown(position);
  const auto over = std::make_shared<bool>(false);
  AnimSprite* shadow = f.copy(position, [over](AnimSprite&, SpriteFlow& f) {
    while (!*over) f.frame();
  });
  if (!who || !shadow) return;
  shadow->z = 2;
  shadow->blended = false;
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + position);
  f.frame();
  // Without `monbg` the purple is blended into the battler's row of tints, which must be restored
  // below. With it, the battler's alpha and shifted lines change instead.
  if (!who->monbg) f.vm->tints.blend(row, 10, Palette::rgb(13, 0, 15));
  f.frame();
  std::optional<ShiftedRows> rows;
  if (who->monbg) rows.emplace(f, position);
  // The ripple covers 64 lines, from 32 above the resting middle of the picture, but not from
  // above the top of the screen.
  const int first = std::max(f.rest(position).y - 32, 0);
  ScanWave wave(2, 6);
  BlendWeights share{0, 16};
  auto show = [&] {
    f.vm->share = share;
    if (who->monbg) who->alpha = float(share.eva) / 16;
    for (int line = 0; rows && line < 64; ++line) rows->set(first + line, -wave.at(line));
    wave.step();
  };
  f.frame();
  show();
  f.frame();
  show();
  for (int n = 1; n <= 128; ++n) {
    f.frame();
    // 128 frames are half a turn of the sine, so the strength swells and sinks back to 0. Odd
    // frames update one weight and even frames the other.
    const int level = cdiv(sine(n), 18);
    if (n % 2)
      share.evb = 16 - level;
    else
      share.eva = level;
    show();
  }
  // Undone in order: the lines go straight first, a frame later the tint goes and the shadow is
  // told to end, and after one more frame alpha and weights are normal again.
  rows.reset();
  f.frame();
  if (!who->monbg) f.vm->tints.restore(row);
  *over = true;
  f.frame();
  who->alpha = 1;
  f.vm->share.reset();
}

// --- the background turns black, from beside the attacker

static void blackBackground(TaskFlow& f) {
  const int fromX = f.isFoe(f.attacker()) ? 40 : 200, fromY = 40;
  int left = fromX, top = fromY, right = fromX, bottom = fromY;
  // The picture reads these variables by reference, so the loop below makes the rectangle grow
  // just by changing them.
  f.show(1, [&](AnimPainter& painter) {
    painter.graphics.setColor({0, 0, 0, 1});
    if (left < right && top < bottom) painter.graphics.rectangle(true, {float(left), float(top), float(right - left), float(bottom - top)});
    painter.graphics.setColor({});
  });
  for (int n = 0; n < 16; ++n) {
    f.frame();
    // Each edge goes from the starting point to its border in sixteenths. With n = 8 and `fromX`
    // 200, left is 100 and right 220; with n = 0 the rectangle is empty and isn't drawn.
    auto grown = [n](int from, int to) { return (from * (16 - n) + to * n) / 16; };
    left = grown(fromX, 0);
    right = grown(fromX, 240);
    top = grown(fromY, 0);
    bottom = grown(fromY, 112);
  }
  // The loop stops at 15/16 of the way, so the full area is set here.
  f.frame();
  left = top = 0;
  right = 240;
  bottom = 112;
  // The rectangle vanishes when this routine returns, so the backdrop itself turns black before
  // that.
  f.vm->tints.blend(AnimTints::bit(AnimTints::BACKDROP), 16, Palette::BLACK);  // the script restores it
  f.frame();
}

void addGhosts(AnimNames& names) {
  // "DestinyBondWhiteShadow" stands in both lists, for two different routines: the particle's and
  // the task's.
  add(names,
      {{"ConfuseRayBallBounce", sprite<confuseRay>},
       {"ConfuseRayBallSpiral", sprite<spiral>},
       {"ShadowBall", sprite<shadowBall>},
       {"Lick", sprite<lick>},
       {"CurseNail", sprite<nail>},
       {"GhostStatusSprite", sprite<spirit>},
       {"DestinyBondWhiteShadow", sprite<unseenShadow>}},
      {{"DestinyBondWhiteShadow", task<destinyBond>},
       {"GrudgeFlames", task<grudge>},
       {"NightShadeClone", task<nightShade>},
       {"NightmareClone", task<nightmare>},
       {"SpiteTargetShadow", task<spite>},
       {"CurseStretchingBlackBg", task<blackBackground>}});
}

}  // namespace gen3
