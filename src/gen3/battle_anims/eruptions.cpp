// Eruptions, flying rocks, heat waves and a shaking target.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- rocks

// A rock flies in an arc until it leaves the field. Speeds are px a frame.
static void fly(SpriteFlow& f, Spot speed) {
  // Positions are kept in eighths of a pixel. Each third frame adds a growing square to y, 1, 4,
  // then 9 eighths, so even a rock without speed falls out of the field and the loop ends.
  int16_t x = s16(f.spot().x * 8), y = s16(f.spot().y * 8);
  for (int n = 1;; ++n, f.frame()) {
    if (n % 3 == 0) y = s16(y + n / 3 * (n / 3));
    x = s16(x + speed.x * 8);
    y = s16(y + speed.y * 8);
    f.place({x >> 3, y >> 3});
    if (f.spot().x < -8 || f.spot().x > 248 || f.spot().y < -8 || f.spot().y > 120) return;
  }
}
static void looseRock(AnimSprite&, SpriteFlow& f) { fly(f, {0, 0}); }

// args: 0, 1 place, 2 frames before it falls, 3 the row where it lands, 4 which rock
static void fallingRock(AnimSprite& s, SpriteFlow& f) {
  f.place({f.args[0], f.args[1]});
  // The pictures of the rocks are 16 tiles apart.
  f.addTiles(f.args[4] * 16);
  // The frame comes before the test, so the wait is one frame longer than the argument.
  for (int left = f.args[2]; f.frame() && left > 0;) --left;
  // Steps of 8 may pass the landing row, hence the assignment after the loop. From -10 to row 75
  // it goes through 70, would reach 78 and is put at 75.
  for (s.y += 8; s.y < f.args[3]; s.y += 8) f.frame();
  s.y = f.args[3];
  for (int n = 1; f.frame() && n <= 16; ++n)
    if (n % 2 == 0) s.oy = n % 4 ? -3 : 3;
}

// --- the attacker is squeezed, shoots up, throws rocks and shakes

class Squeezed {
 public:
  // Keeps references to the flow and the battler, so it must not outlive either of them.
  Squeezed(TaskFlow& f, BattlerPresent& who) : f_(f), who_(who) {}
  // How many px the body has sunk. It is public because the callbacks given to `become` change it
  // while that runs.
  float sunk = 0;

  // Moves evenly from the shape reached so far to `to`. `each` runs before the shape is set, so a
  // change to `sunk` counts in the same frame, and `sunk` is added after `keepFeet` to lie on top
  // of the offset that call leaves.
  template <class F>
  void become(AnimShape to, int frames, F&& each) {
    const AnimShape from = now_;
    for (int n = 1; n <= frames; ++n) {
      f_.frame();
      each(n);
      now_.xs = s16(now_.xs + cdiv(to.xs - from.xs, frames));
      now_.ys = s16(now_.ys + cdiv(to.ys - from.ys, frames));
      // The steps are whole numbers and may miss the goal: 0xE0 to 0x180 is 160, which 6 does not
      // divide. The last frame therefore sets the goal itself.
      if (n == frames) now_ = to;
      f_.shape(f_.attacker(), now_);
      f_.keepFeet(f_.attacker(), now_);
      who_.oy += sunk;
    }
  }

 private:
  TaskFlow& f_;
  BattlerPresent& who_;
  AnimShape now_;
};

static void throwRocks(TaskFlow& f, float sunk) {
  static constexpr Spot SPEEDS[] = {{-2, -5}, {-1, -1}, {3, -6}, {4, -2}, {2, -8}, {-5, -5}, {4, -7}};
  const bool foe = f.isFoe(f.attacker());
  const auto [x, y] = f.rest(f.attacker());
  // `sunk` is included so that the rocks come out of the lowered body.
  const Spot from{x + (foe ? 16 : -12), y + int(sunk) + (foe ? -20 : 10)};
  int made = 0;
  for (const Spot& speed : SPEEDS) {
    AnimSprite* rock = f.make({.look = "gEruptionLaunchRockSpriteTemplate", .at = from, .subpriority = 2},
                              [way = Spot{f.mirrorForFoe(speed.x), speed.y}](AnimSprite&, SpriteFlow& f) { fly(f, way); });
    // Only rocks that were made advance the picture. Seven of them get tiles 64, 68, 72, 76, 80,
    // 64 and 68.
    if (rock) rock->tile = 64 + made++ % 5 * 4;
  }
}

static void erupt(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  const bool foe = f.isFoe(f.attacker());
  Squeezed body(f, *who);
  // The attacker is squeezed while it jerks 3 px to either side. A foe also sinks 1 px each fifth
  // frame, 6 px in 32 frames; on the other side `sunk` stays 0.
  body.become({.xs = 0xE0, .ys = 0x200}, 32, [&](int n) {
    if (n % 2 == 0) who->ox = n % 4 ? 3 : -3;
    if (foe && n % 5 == 0) ++body.sunk;
  });
  who->ox = 0;
  for (int left = 5; left > 0; --left) f.frame();
  body.become({.xs = 0x180, .ys = s16(foe ? 0xF0 : 0xC0)}, 6, [](int) {});
  who->oy = body.sunk;
  throwRocks(f, body.sunk);
  for (int n = 1; n <= 25; ++n) {
    f.frame();
    // These are changes, not positions: 3 down, then 3 up. The twelve of them cancel out, so the
    // body is back at `sunk` when the next shape begins.
    if (n % 2 == 0) who->oy += n % 4 ? 3 : -3;
  }
  body.become({}, 8, [&](int) { body.sunk -= float(foe); });
  f.shape(f.attacker(), {});
  who->oy = 0;
  f.frame();
  f.waitForChildren();
}

// --- the target

// The target is pushed aside and trembles in the heat.
static void heatWave(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.target());
  int aside = 0, jitter = 0, since = 0;
  // The three pushes share `aside`, `jitter` and `since`, so the trembling goes on without a
  // break. The first push moves 32 px, the second holds for 96 frames and the third takes the 32
  // px back. A target that is not shown still costs the same time.
  auto push = [&](int frames, int by, int period) {
    for (; frames > 0; --frames) {
      f.frame();
      aside += by;
      if (++since >= period) {
        since = 0;
        jitter = jitter == 2 ? -2 : 2;
      }
      if (who) who->ox = float(aside + jitter);
    }
  };
  push(16, f.mirrorForFoe(2), 2);
  push(96, 0, 5);
  push(16, f.mirrorForFoe(-2), 2);
  f.frame();
  if (who) who->ox = 0;
}

// args: 0 frames, 1 how far (later rows of the script may change it), 2 up and down, 3 the other pattern
static void shakePattern(TaskFlow& f) {
  static constexpr int8_t PATTERNS[][10] = {{-1, -1, 0, 1, 1, 0, 0, -1, -1, 1}, {-1, 0, 1, 0, -1, 1, 0, -1, 0, 1}};
  BattlerPresent* who = f.shown(f.target());
  // Runs for one frame fewer than the argument and begins with the second entry of the pattern.
  for (int n = 1; n < f.args[0]; ++n, f.frame()) {
    // The strength is read from the script's current arguments, not from the task's own, so a
    // later row can change it during the shaking.
    const int by = f.vm->args[1] * PATTERNS[f.args[3] != 0][n % 10];
    if (who) {
      // Up and down uses the absolute value, so the target only moves downwards from its place.
      if (f.args[2] == 1)
        who->oy = float(std::abs(by));
      else
        who->ox = float(by);
    }
  }
  if (who) who->ox = who->oy = 0;
}

// args: 0 strength, 1 colour
static void tintBackground(TaskFlow& f) { f.vm->backgroundBlend = Blend{f.args[0], uint16_t(f.args[1])}; }

void addEruptions(AnimNames& names) {
  add(names, {{"EruptionLaunchRock", sprite<looseRock>}, {"EruptionFallingRock", sprite<fallingRock>}},
      {{"EruptionLaunchRocks", task<erupt>},
       {"MoveHeatWaveTargets", task<heatWave>},
       {"ShakeTargetInPattern", task<shakePattern>},
       {"BlendBackground", task<tintBackground>}});
}

}  // namespace gen3
