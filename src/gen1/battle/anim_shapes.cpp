/*
 * Stores compiled steps and computes the six patterns that have no list of blocks. animShape()
 * finds a pattern by its effect's name, and AnimPlayer then calls its function, which appends
 * pictures through AnimSteps::add(). All steps share one list of tiles and hold ranges into it, so
 * both lists must grow and be cleared together. The patterns depend on fixed numbers and, for
 * some, the attacking side; the falling ones also need a table from the game data.
 */
#include "gen1/battle/anim_shapes.hpp"

#include <stdexcept>

namespace gen1 {

void AnimSteps::add(int dur, std::span<const AnimSprite> shown) {
  dur = std::clamp(dur, 1, 0xFFFF);
  // Takes the old size of `sprites` as the start of the range, so it must come before the
  // insertion. `shown` must not point into `sprites`, which may move as it grows.
  steps.push_back({dur, sprites.size(), shown.size()});
  sprites.insert(sprites.end(), shown.begin(), shown.end());
  frames += dur;
}

void AnimSteps::clear() {
  steps.clear();
  sprites.clear();
  frames = 0;
}

namespace {

struct Point {
  int y, x;
};

AnimSprite ball(int y, int x) { return {.x = uint8_t(x), .y = uint8_t(y), .tile = 73, .obp = ObjectShades::E4}; }

// Three balls follow each other to the middle.
void spiralBallSteps(AnimSteps& out, bool attackerIsPlayer, const Value&) {
  static constexpr Point SPIRAL[] = {{56, 40}, {64, 24}, {80, 16}, {96, 24}, {104, 40}, {96, 56}, {80, 64},
                                     {64, 56}, {64, 40}, {70, 30}, {80, 24}, {91, 30},  {96, 40}, {91, 50},
                                     {80, 56}, {70, 50}, {72, 40}, {80, 32}, {88, 40},  {80, 48}, {80, 40}};
  // On the enemy's turn the path lies 40 higher and 80 to the right, so its end at y 80, x 40
  // becomes y 40, x 120.
  Point anchor = attackerIsPlayer ? Point{0, 0} : Point{-40, 80};
  // A window of three points slides along the path: 21 points give 19 steps of 5 frames, 95 in
  // all.
  for (size_t k = 0; k + 3 <= std::size(SPIRAL); ++k) {
    AnimSprite balls[3];
    for (size_t i = 0; i < 3; ++i) balls[i] = ball(anchor.y + SPIRAL[k + i].y, anchor.x + SPIRAL[k + i].x);
    out.add(5, balls);
  }
}

// Balls rise one behind the other, and each is gone at the top.
void pillar(AnimSteps& out, int balls, int x, int base) {
  std::vector<int> heights;
  std::vector<AnimSprite> shown;
  for (int i = 1; i <= balls; ++i) heights.push_back(base + 8 * i);
  auto show = [&] {
    shown.clear();
    for (int y : heights) shown.push_back(ball(y, x));
    out.add(1, shown);
  };
  show();
  while (!heights.empty()) {
    // A ball at the top goes before the others move up by 4. Starting 8 apart, they reach the top
    // exactly, one every second pass; five balls take 10 steps, the last of them empty.
    std::erase(heights, base + 8);
    for (int& y : heights) y -= 4;
    show();
  }
}

void shootBallsSteps(AnimSteps& out, bool attackerIsPlayer, const Value&) {
  pillar(out, 5, attackerIsPlayer ? 40 : 128, attackerIsPlayer ? 48 : 0);
}

void shootManyBallsSteps(AnimSteps& out, bool attackerIsPlayer, const Value&) {
  // The pillars rise one after another, 8 frames each.
  for (int x : {16, 64, 40, 24, 56, 48}) pillar(out, 4, attackerIsPlayer ? x : x + 80, attackerIsPlayer ? 80 : 40);
}

void waterDropletSteps(AnimSteps& out, bool, const Value&) {
  // Kept from pass to pass, so the drops shift each time. The byte wraps on purpose: 240 + 27
  // gives 11 as the first place.
  uint8_t x = 240;
  std::vector<AnimSprite> drops;
  for (int pass = 0; pass < 64; ++pass) {
    drops.clear();
    for (int y = pass % 2 ? 24 : 16; y < 112;) {
      x += 27;
      drops.push_back({.x = x, .y = uint8_t(y), .tile = 64, .obp = ObjectShades::E4});
      if (x < 144) continue;
      // Wraps as well: after 146 it becomes 234, and the next row starts at 5.
      x -= 168;
      y += 16;
    }
    out.add(1, drops);
    // Every picture is followed by an empty frame, so the drops flicker; 64 passes take 128
    // frames.
    out.add(1);
  }
}

// Each object swings to and fro on its own; `movement` counts through the steps of a swing, its highest bit is the direction.
void fallingObjectSteps(AnimSteps& out, size_t count, const AnimSprite& look, const Value& data) {
  struct Falling {
    uint8_t x, movement;
    int y = 0;
  };
  // `count` must not exceed these 20 entries; the leaves use the first three.
  Falling objects[] = {{56, 0x00}, {64, 0x84},  {80, 0x06},  {96, 0x81},  {112, 0x02}, {136, 0x88}, {144, 0x01},
                       {86, 0x83}, {103, 0x05}, {74, 0x89},  {119, 0x09}, {132, 0x80}, {152, 0x07}, {50, 0x87},
                       {34, 0x03}, {92, 0x82},  {108, 0x04}, {125, 0x85}, {142, 0x08}, {153, 0x86}};
  Value drift = data["fallingDeltaXs"];
  if (!drift.isTable()) throw std::runtime_error("battle_anims.fallingDeltaXs missing from the ROM cache");
  for (size_t i = 1; i < count; ++i) objects[i].y = 8 * int(i + 1);
  std::vector<AnimSprite> shown(count, look);
  // The first object sets the length: from 0 in twos to 104 is 52 steps of 3 frames.
  while (objects[0].y != 104) {
    for (size_t i = 0; i < count; ++i) {
      Falling& o = objects[i];
      ++o.movement;
      // After step 8 the swing turns: 0x08 goes to 0x80, and 0x88 to 0.
      if ((o.movement & 0x7F) == 9) o.movement = o.movement < 0x80 ? 0x80 : 0;
      bool left = o.movement & 0x80;
      o.y += 2;
      // At 160 the object is below the screen, and it is put back there on each later pass.
      if (o.y >= 112) o.y = 160;
      Value by = drift[o.movement & 0x7F];
      if (!by.isNumber()) throw std::runtime_error("battle_anims.fallingDeltaXs lacks " + std::to_string(o.movement & 0x7F));
      // A move to the left is added as a wrapped byte: −2 becomes 254, which lowers x by 2.
      o.x += uint8_t(left ? -by.whole() : by.whole());
      shown[i].x = o.x;
      shown[i].y = uint8_t(o.y);
      shown[i].xf = left;
    }
    out.add(3, shown);
  }
}

void leafSteps(AnimSteps& out, bool, const Value& data) { fallingObjectSteps(out, 3, {.tile = 6, .ts = 1, .obp = ObjectShades::F0}, data); }
void petalSteps(AnimSteps& out, bool, const Value& data) {
  fallingObjectSteps(out, 20, {.tile = 64, .ts = 1, .obp = ObjectShades::E4}, data);
}

// After the name come the sheet, `clean` and `flash`. An empty sheet means that nothing is loaded,
// unlike 0.
constexpr AnimShape EMITTERS[] = {
    {"SE_SPIRAL_BALLS_INWARD", 0, false, true, spiralBallSteps},
    {"SE_SHOOT_BALLS_UPWARD", 0, false, false, shootBallsSteps},
    {"SE_SHOOT_MANY_BALLS_UPWARD", {}, false, false, shootManyBallsSteps},
    {"SE_WATER_DROPLETS_EVERYWHERE", 0, true, false, waterDropletSteps},
    {"SE_LEAVES_FALLING", 1, false, false, leafSteps},
    {"SE_PETALS_FALLING", 1, false, false, petalSteps},
};

}  // namespace

const AnimShape* animShape(std::string_view effect) {
  auto found = std::find_if(std::begin(EMITTERS), std::end(EMITTERS), [&](const AnimShape& shape) { return shape.effect == effect; });
  return found == std::end(EMITTERS) ? nullptr : found;
}

}  // namespace gen1
