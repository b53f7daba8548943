// Walls that rise or break, and the orbs, rocks and blows of fighting moves.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// args: 0 battler, 1, 2 offset, 3 frames before it shakes, 4 frames that it shakes
static void risingWall(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attackerOrTarget(f.args[0]));
  f.place({x + f.args[1], y + f.args[2]});
  for (int left = std::max<int>(f.args[3], 1); left > 0; --left) f.frame();
  for (int n = 1; n <= f.args[4]; ++n) {
    f.frame();
    if (n % 2 == 0) s.ox = n % 4 ? 2 : -2;
  }
}

// args: 0 battler, 1 which of four, 2, 3 offset
static void shard(AnimSprite& s, SpriteFlow& f) {
  const int which = f.args[1];
  if (which < 0 || which > 3) return;
  const auto [x, y] = f.feet(f.attackerOrTarget(f.args[0]));
  f.place({x + f.args[2], y + f.args[3]});
  f.addTiles(which * 16);
  for (int n = 1; f.frame() && n <= 40; ++n) {
    s.x += which % 2 ? 3 : -3;
    s.y += which / 2 ? 3 : -3;
  }
}

// --- from one battler to the other. args: 0 from the target to the attacker

static int begin(AnimSprite& s, SpriteFlow& f) {  // returns the battler that it hits
  const int from = f.attackerOrTarget(f.args[0]);
  f.place(f.middle(from));
  s.priority = f.layer(from);
  return f.attackerOrTarget(!f.args[0]);
}

static void orb(AnimSprite& s, SpriteFlow& f) {
  const int to = begin(s, f);
  for (int left = 180; left > 0; --left) f.frame();
  s.blended = false;
  f.glide({.to = f.middle(to), .frames = 16});
}

static void fireball(AnimSprite& s, SpriteFlow& f) {
  const int to = begin(s, f);
  f.hFlip = f.vFlip = !f.isFoe(to);
  f.glide({.to = f.middle(to), .frames = 16});
}

// A rock rises from the ground, then flies at the target. args: 0 column, 1 speed (1/256 px), 2 which rock, 3 frames
static void rock(AnimSprite& s, SpriteFlow& f) {
  f.place({f.args[0], 120});
  f.addTiles(f.args[2] * 4);
  int height = 120 * 256;
  for (int left = f.args[3]; f.frame() && left > 0; --left) {
    height -= f.args[1];
    s.y = float(height >> 8);
    if (s.y < -8) return;
  }
  const Spot from = f.middle(f.attacker()), to = f.middle(f.target());
  int16_t x = s16(int(s.x) * 16), y = s16(int(s.y) * 16);
  do {
    f.frame();
    x = s16(x + to.x - from.x);
    y = s16(y + to.y - from.y);
    f.place({x >> 4, y >> 4});
  } while (s.x >= -8 && s.x <= 248 && s.y >= -8 && s.y <= 120);
}

// The background falls away behind a blow from below, until the script signals the end. args: 0 frames before it also drifts aside
static void uppercut(TaskFlow& f) {
  const int aside = f.isFoe(f.target()) ? -5 : 5;
  for (int n = 0; n == 0 || !f.shouldEnd(); ++n, f.frame()) {
    f.vm->bg3Y += 11;
    if (n >= f.args[0] + 2) f.vm->bg3X += aside;
  }
  f.vm->bg3X = f.vm->bg3Y = 0;
}

void addWalls(AnimNames& names) {
  add(names,
      {{"BrickBreakWall", sprite<risingWall>},
       {"BrickBreakWallShard", sprite<shard>},
       {"SuperpowerOrb", sprite<orb>},
       {"SuperpowerRock", sprite<rock>},
       {"SuperpowerFireball", sprite<fireball>}},
      {{"MoveSkyUppercutBg", task<uppercut>}});
}

}  // namespace gen3
