// Psychic moves: walls of light, bent spoons, battlers that are distorted or teleport.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"

namespace gen3 {
using namespace handheld;

// --- walls and signs

// A wall appears, gleams and fades. args: 0, 1 offset, 2 number of the sheet whose palette rotates
static void wall(AnimSprite& s, SpriteFlow& f) {
  // In front of the foe's picture.
  if (!f.isFoe(f.attacker())) {
    s.followsPriority = false;
    s.z = 101;
  }
  const auto [x, y] = f.feet(f.attacker());
  f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  // A null tag, from a missing pack for instance, only drops the gleam; the wall still fades in,
  // stands for 32 frames and fades out.
  for (int level = 0; level <= 13; ++level, f.frame()) mix(f, level);
  AnimTag* tag = f.vm->pack ? f.vm->pack->tag(f.vm->pack->tagNumbered(f.args[2])) : nullptr;
  for (int n = 1; n <= 32; ++n, f.frame()) {
    AnimColors* colors = tag && n % 2 == 0 ? tag->colors.writable() : nullptr;
    // Colour 8 moves to place 1 and colours 1 to 7 move up one. It happens on even frames only, so
    // 16 times in all: two full rounds of 8 colours, which leave the palette as it was.
    if (colors) std::rotate(colors->begin() + 1, colors->begin() + 8, colors->begin() + 9);
  }
  for (int level = 13; level >= 0; --level, f.frame()) mix(f, level);
  s.visible = false;
  f.frame();
}

static void spoon(AnimSprite&, SpriteFlow& f) {
  const int side = f.mirrorForFoe(1);
  const auto [x, y] = f.middle(f.attacker());
  f.place({x + 40 * side, y - 10 * side});
  f.play(side < 0);
  f.untilPlayed();
}

// A question mark tilts to and fro above the attacker's head.
static void question(AnimSprite& s, SpriteFlow& f) {
  const AnimFlow::Box box = f.box(f.attacker());
  f.place({f.isFoe(f.attacker()) ? box.left : box.right, std::max(box.top, 16)});
  f.untilPlayed();
  f.turns.paused = true;
  for (int n = 0, lean = 0; n < 48; ++n, f.frame()) {
    // Each 16 frames go up to 16, down to -16 and back to 0, so the three swings end upright. A
    // full turn is 256, so 16 is 22.5 degrees.
    lean += n % 16 < 4 || n % 16 >= 12 ? 4 : -4;
    s.rotation = -float(lean) * float(2 * M_PI / 256);
  }
  for (int left = 21; left > 0; --left) f.frame();
}

// args: 0 at the target, 1 frames
static void redCross(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attackerOrTarget(f.args[0])));
  // The mark blinks near its end: with 50 frames it is steady up to n = 40, then hidden on 41, 43
  // and so on to 49.
  for (int n = 0; f.frame() && n < f.args[1]; ++n) s.visible = n <= f.args[1] - 10 || n % 2 == 0;
}

// --- orbs

// An orb swells, bursts and rises.
static void psychoBoost(AnimSprite& s, SpriteFlow& f) {
  f.place(f.feet(f.attacker()));
  mix(f, 8);
  do {
    f.frame();
  } while (!f.turns.ended);
  f.sound("SE_M_TELEPORT");
  f.turn(1, false);
  for (int n = 1, level = 8, up = 0; level > 0; ++n) {
    f.frame();
    // The speed is 3.5 px a frame (896 / 256). The fraction is carried over, so the steps are 3,
    // 4, 3, 4, or 84 px in the 24 frames that level 8 takes to reach 0.
    up = (up & 255) + 896;
    s.oy -= float(up >> 8);
    if (n % 3 == 0) mix(f, --level);
  }
  s.visible = false;
  f.frame();
  f.vm->share.reset();
}

static void imprison(TaskFlow& f) {
  static constexpr Spot CORNERS[] = {{1, -1}, {-1, 1}, {1, 1}, {-1, -1}, {0, 0}};
  const AnimPlaces::Figure& figure = f.figure(f.attacker());
  const int far = std::max(figure.w / 3, figure.h / 3);
  const auto [x, y] = f.middle(f.attacker());
  // Shared with the orbs, whose routines run beside this one: each holds its own reference and
  // returns once the flag is set.
  const auto over = std::make_shared<bool>(false);
  mix(f, 16);
  for (const Spot& corner : CORNERS) {
    for (int left = 9; left > 0; --left) f.frame();
    f.make({.look = "sImprisonOrbSpriteTemplate", .at = {x + corner.x * far, y + corner.y * far}}, [over](AnimSprite&, SpriteFlow& f) {
      while (!*over) f.frame();
    });
  }
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    // The two weights change in turn, from {16, 1} and {15, 1} to {0, 16} at n = 32.
    f.vm->share = {16 - n / 2, (n + 1) / 2};
  }
  *over = true;
  // The orbs get two frames to see the flag before the blend they are drawn with is reset.
  f.frame();
  f.frame();
  f.vm->share.reset();
}

// args: 0 from the target to the attacker
static void skillSwap(TaskFlow& f) {
  const bool back = f.args[0] == 1;
  auto corner = [&](int position) {
    const auto [left, top, right, bottom] = f.box(position);
    return back ? Spot{left + 8, top + 8} : Spot{right - 8, bottom - 8};
  };
  const Spot from = corner(f.attackerOrTarget(back)), to = corner(f.attackerOrTarget(!back));
  for (int i = 0; i < 12; ++i) {
    // The first orb starts after 1 frame, the others 7 frames apart. Each flies for 16 frames, so
    // the wait of 18 after the loop outlasts the last one.
    for (int left = i ? 7 : 1; left > 0; --left) f.frame();
    f.make({.look = "sSkillSwapOrbSpriteTemplate", .at = from}, [=](AnimSprite& s, SpriteFlow& f) {
      f.turn(i % 4);
      for (Arc way(from, to, 16, back ? -10 : 10); way.move(s);) f.frame();
    });
  }
  for (int left = 18; left > 0; --left) f.frame();
}

// --- battlers

static void meditate(TaskFlow& f) { f.deformAs(f.attacker(), "sAffineAnim_MeditateStretchAttacker"); }

// The attacker grows thin and rises out of the picture.
static void teleport(TaskFlow& f) {
  const int position = f.attacker();
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  AnimShape now;
  for (int left = 20; left > 0; --left) {
    f.frame();
    // Sizes work as divisors: a larger xs makes the picture narrower, a smaller ys makes it
    // taller.
    now.xs += 64;
    now.ys -= 4;
    f.shape(position, now);
    f.keepFeet(position, now);
  }
  for (int left = f.isFoe(position) ? 4 : 8; left > 0; --left) {
    f.frame();
    who->oy -= 8;
  }
  f.frame();
  f.shape(position, {});
  who->visible = false;
  // Puts the hidden battler at column 272, since its offset counts from its feet; `slideOff` uses
  // the same column as its right-hand limit.
  who->ox = float(272 - f.feet(position).x);
}

// args: 0 which of three waves
static void distort(TaskFlow& f) {
  static constexpr struct { int step, shift, start; } WAVES[] = {{2, 5, 64}, {2, 5, 192}, {4, 4, 0}};
  // Only the second wave gets to 320, and only on its last line: 192 + 64 * 2.
  auto wave = [](int angle) { return angle < 320 ? sine(angle) : Sin2(angle - 320); };
  const int position = f.target(), middle = f.floatingFeetY(position), first = std::max(middle - 32, 0);
  const BattlerPresent* who = f.shown(position);
  std::optional<ShiftedRows> rows;
  if (who && who->monbg) rows.emplace(f, position);
  for (int n = 0; n < 24; ++n) {
    f.frame();
    // Without rows to shift, or with an unknown wave, the task still lasts its 24 frames, so its
    // timing stays the same.
    if (!rows || f.args[0] < 0 || f.args[0] > 2) continue;
    const auto& [step, shift, start] = WAVES[f.args[0]];
    for (int line = first; line <= middle + 32; ++line) {
      const int by = wave(start + (line - first) * step) >> shift;
      // The sign is turned round and n % 4 widens the shift on both sides: with n % 4 = 2, 3
      // becomes -5 and -3 becomes 5. Lines at 0 stay still.
      rows->set(line, by > 0 ? -by - n % 4 : by < 0 ? -by + n % 4 : 0);
    }
  }
  f.frame();
  rows.reset();
  f.frame();
}

// A copy grows out of a battler and back. args: 0 battler
static void growingCopy(TaskFlow& f) {
  if (f.args[0] != 0 && f.args[0] != 1) return;
  const int position = f.attackerOrTarget(f.args[0]), high = 64 - 2 * f.figure(position).offset;
  const AnimSprite* s = f.copy(position, [high](AnimSprite& s, SpriteFlow& f) {
    for (int n = 1; n <= 24; ++n, f.frame()) {
      // The size falls below 256, which enlarges the copy, until n = 12, and is back at exactly
      // 256 at n = 24.
      const int16_t size = s16(256 - (sine(4 * std::min(n, 24 - n)) >> 1));
      f.shape({size, size});
      // Lifts the copy by half of what it has grown, so that its lower edge stays in place: for a
      // height of 64 at size 166 it is 98 px high and moves up 17. The height counts as 128 at
      // most.
      const int down = (high - std::min(high * 256 / size, 128)) / 2;
      s.oy = float(down);
    }
  });
  if (!s) return;
  f.frame();
  f.waitForChildren();
  f.frame();
}

void addMinds(AnimNames& names) {
  add(names,
      {{"DefensiveWall", sprite<wall>},
       {"WallSparkle", sprite<standAtBattler>},
       {"BentSpoon", sprite<spoon>},
       {"QuestionMark", sprite<question>},
       {"RedX", sprite<redCross>},
       {"PsychoBoost", sprite<psychoBoost>}},
      {{"ImprisonOrbs", task<imprison>},
       {"SkillSwap", task<skillSwap>},
       {"MeditateStretchAttacker", task<meditate>},
       {"Teleport", task<teleport>},
       {"ExtrasensoryDistortion", task<distort>},
       {"TransparentCloneGrowAndShrink", task<growingCopy>}});
}

}  // namespace gen3
