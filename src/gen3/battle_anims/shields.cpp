// Shields, a bottle and an aiming sight: particles that also change colours.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// In sixteenths: the particle's own weight and that of what lies below it. The value sits in the
// vm, not in the sprite, so both routines that set it here also reset it.
static void share(const SpriteFlow& f, int own, int below) { f.vm->share = {own, below}; }

// A shield appears, gleams and fades. args: 0, 1 offset, 2 frames
static void protect(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.feet(f.attacker());
  f.place({x + f.args[0], y + f.args[1]});
  s.priority = f.isFoe(f.attacker()) ? 2 : 3;
  int16_t drift = 0;
  int below = 16, half = 0;
  share(f, 0, 16);
  for (int n = 1, left = f.args[2];; ++n, --left) {
    f.frame();
    // 96/256 px to the left with each frame, so 8 frames make 3 px. The fraction stays in `drift`.
    drift = s16(drift + 96);
    s.ox = -float(drift >> 8);
    if (AnimColors* colors = n % 2 || !s.tag ? nullptr : s.tag->colors.writable())
      std::rotate(colors->begin() + 1, colors->begin() + 2, colors->begin() + 8);
    // Every second frame counts, so the shield needs 20 frames to go from 0/16 to 10/6 and stays
    // there. When `left` runs out, it climbs back to 0/16 at the same pace.
    const int way = left <= 0 ? 1 : below > 6 ? -1 : 0;
    if (!way || ++half < 2) continue;
    half = 0;
    below += way;
    share(f, 16 - below, below);
    if (way > 0 && below == 16) break;
  }
  // It is hidden for a frame before the share goes, or it could show once at full strength.
  s.visible = false;
  f.frame();
  f.vm->share.reset();
}

// A bottle appears above the target, sways and fades.
static void milkBottle(AnimSprite& s, SpriteFlow& f) {
  s.y -= 24;
  int own = 0, below = 16;
  share(f, own, below);
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    // Own and below take turns, so their sum swings between 16 and 17; after 32 frames they are at
    // 16 and 0.
    if (n % 2)
      ++own;
    else
      --below;
    share(f, own, below);
  }
  for (int left = 9; left > 0; --left) f.frame();
  f.turn(1);
  for (int n = 1, lean = 0, phase = 0; own > 0 || below < 16; ++n) {
    f.frame();
    // One sway takes 60 frames: `lean` rises to 24, rests, falls to -24, rests and returns to 0.
    // Divided by 9 and 14 that is 2 px to either side and 1 px down.
    lean += phase <= 11 || phase > 47 ? 2 : phase >= 18 && phase <= 41 ? -2 : 0;
    phase = (phase + 1) % 60;
    f.offset(lean / 9, std::abs(lean / 14));
    if (n % 3 == 0) ++s.y;
    // The fade starts while it still sways: from frame 30 on the two weights change in turn, and
    // frame 61 ends the loop.
    if (n < 30) continue;
    if (n % 2)
      own = std::max(own - 1, 0);
    else
      below = std::min(below + 1, 16);
    share(f, own, below);
  }
  f.frame();
  s.visible = false;
  f.frame();
  f.vm->share.reset();
}

// --- a sight and its four corners: they hop around the target, and blink when the script signals it

static void settle(SpriteFlow& f, const AnimSprite& s) {
  // Takes the offset into the place itself, so that the next glide, which counts from `f.spot()`,
  // starts where the sprite is seen.
  f.place({int(s.x + s.ox), int(s.y + s.oy)});
  f.offset(0, 0);
}

static void search(AnimSprite& s, SpriteFlow& f) {
  s.x -= 32;
  s.y -= 32;
  f.wait(20);
  // From (-32, -32) the hops lead to (32, 32), (32, -32), (-32, 32) and back to (0, 0), the place
  // where it was made.
  static constexpr Spot HOPS[] = {{64, 64}, {0, -64}, {-64, 64}, {32, -32}};
  for (const auto& [x, y] : HOPS) {
    f.wait(1);
    settle(f, s);
    f.sound("SE_M_LOCK_ON", AnimVm::PAN_TARGET);
    f.glide({.to = {f.spot().x + x, f.spot().y + y}, .frames = 8});
    // Only the last hop has -32 here, and it goes without the extra frame.
    if (y != -32) f.frame();
  }
  f.wait(10);
}

static void blinkOut(AnimSprite& s, SpriteFlow& f) {
  while (!f.shouldEnd()) f.frame();
  for (int n = 0; n < 22; ++n) {
    f.frame();
    if (n % 3 == 0) s.visible = !s.visible;
  }
}

// The whole scene flashes, and the sight changes its colours.
static void flashScene(AnimSprite& s, SpriteFlow& f) {
  constexpr int EVERYBODY = 31;
  f.wait(3);
  // The level goes 3, 6, 9, 12, 15, 16 and then 13, 10, 7, 4, 1, 0; the clamp makes it hit both
  // ends exactly.
  for (int level = 0, way = 3;;) {
    level = std::clamp(level + way, 0, 16);
    f.vm->tints.blend(f.tintRows(EVERYBODY), level, Palette::WHITE);
    if (level == 0) {
      f.frame();
      return;
    }
    // The colours change at the peak of the white. Entries 1 and 2 take over 8 and 9, in the
    // unfaded palette too.
    if (level == 16) {
      way = -3;
      AnimPalette* palette = s.tag ? &s.tag->colors : nullptr;
      if (AnimColors* colors = palette ? palette->writable() : nullptr)
        for (size_t i : {1, 2}) (*colors)[i] = (*palette->unfaded)[i] = (*palette->unfaded)[i + 7];
      f.sound("SE_M_LEER", AnimVm::PAN_TARGET);
    }
    f.frame();
  }
}

static void sight(AnimSprite& s, SpriteFlow& f) {
  search(s, f);
  flashScene(s, f);
  blinkOut(s, f);
}

// args: 0 which corner; 0 flashes the scene, as the sight does
static void corner(AnimSprite& s, SpriteFlow& f) {
  // Signs for the four corners: 0 is right and below, 1 left and above, 2 left and below, 3 right
  // and above.
  const int which = f.args[0], x = which == 1 || which == 2 ? -1 : 1, y = which == 1 || which == 3 ? -1 : 1;
  s.x += float(x * 24);
  s.y += float(y * 24);
  f.hFlip = x > 0;
  f.vFlip = y > 0;
  f.addTiles(16);
  // The same hops as for the sight, so sight and corners keep their formation.
  search(s, f);
  if (which) {
    settle(f, s);
    const Spot to = f.middle(f.target());
    f.glide({.to = {to.x + x * 8, to.y + y * 8}, .frames = 6});
  } else {
    flashScene(s, f);
  }
  blinkOut(s, f);
}

void addShields(AnimNames& names) {
  add(names, {{"Protect", sprite<protect>},
              {"MilkBottle", sprite<milkBottle>},
              {"LockOnTarget", sprite<sight>},
              {"LockOnMoveTarget", sprite<corner>}});
}

}  // namespace gen3
