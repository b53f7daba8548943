// Battlers that dig in and come up again, are frightened by a ghost, or freeze.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// --- into the ground and out of it: nothing below the feet is drawn

static int waist(const TaskFlow& f) {
  const int position = f.attacker();
  // A foe's elevation is taken off, so for a raised foe the limit lies higher by that much.
  return f.feet(position).y - (f.isFoe(position) ? f.vm->places.figures[size_t(position)].elevation : 0);
}
static void showOnly(ShiftedRows& rows, int top, int bottom) {
  constexpr int GONE = -240;
  // All 160 lines are set, so no earlier shift survives. A shift of -240 px moves a line out of
  // the picture.
  for (int line = 0; line < 160; ++line) rows.set(line, line >= top && line < bottom ? 0 : GONE);
}

// args: 0 it is gone at once
static void digDown(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  if (f.args[0]) {
    // Nothing is animated here: offsets and row shifts left from before are cleared along with
    // hiding the battler.
    who->invisible = true;
    who->ox = who->oy = 0;
    return who->hShift.reset();
  }
  const int top = std::max(waist(f) - 32, 0), bottom = waist(f) + 32;
  f.frame();
  {
    ShiftedRows rows(f, f.attacker());
    showOnly(rows, top, bottom);
    for (int n = 1, deep = 0; deep <= 63; ++n) {
      f.frame();
      // A steady sinking of one px every three frames, with a bobbing on top. The remainder keeps
      // the angle within half a wave, where the sine is not negative, so the loop ends at n = 192
      // at the latest.
      deep = n / 3 + (sine(n * 6 % 128) >> 4);
      who->oy = float(deep);
    }
    // The battler is pushed further down while the rows still hide what is below `bottom`; the
    // block then ends the life of `rows`.
    who->oy = float(120 - top);
    f.frame();
  }
  f.frame();
  who->invisible = true;
  // This puts x at 272, 32 px beyond the right edge of the 240 px picture.
  who->ox = float(272 - f.feet(f.attacker()).x);
  who->oy = 0;
}

// args: 0 it comes up; without it the battler is only put below the picture
static void digUp(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  if (!f.args[0]) {
    who->invisible = false;
    who->ox = 0;
    // Together with the resting y this makes 160, the first line below the picture.
    who->oy = float(160 - f.rest(f.attacker()).y);
    f.frame();
    return;
  }
  const int bottom = waist(f) + 32;
  f.frame();
  {
    ShiftedRows rows(f, f.attacker());
    showOnly(rows, 0, bottom);
    f.frame();
    // It rises 96 px in 12 frames. The rows below `bottom` stay hidden until oy is 0, so it seems
    // to come out of the ground.
    for (who->oy = 96; who->oy > 0; who->oy -= 8) f.frame();
  }
  f.frame();
}

// --- a ghost's face appears, and the attacker turns pale

static void ghost(TaskFlow& f) {
  constexpr uint16_t COLD = Palette::rgb(0, 23, 25), PALE = Palette::rgb(31, 31, 29);
  constexpr std::string_view FACE = "SCARY_FACE_PLAYER";
  const int position = f.attacker();
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + position);
  BattlerPresent* who = f.shown(position);
  AnimPalette colors;
  BlendWeights face{0, 16};
  auto tint = [&](int level, uint16_t color) { f.vm->tints.blend(row, level, color); };
  auto fade = [&](int level) {
    if (who) who->alpha = float(level) / 16;
  };
  // The painter holds `face` by reference, so later assignments to it fade the picture without
  // another call. A second call is needed only to draw it at another depth.
  auto show = [&](float depth) { f.show(depth, [&](AnimPainter& painter) { painter.background(FACE, colors, {.share = face}); }); };
  constexpr float BEFORE = 850, BEHIND = 3;

  f.frame();
  for (int level = 0; level <= 12; ++level) {
    f.frame();
    tint(level, COLD);
    f.frame();
  }
  f.frame();
  show(BEFORE);
  for (int level = 1; level <= 16; ++level) {
    f.frame();
    f.frame();
    face = {level, 16 - level};
  }
  // The attacker becomes transparent just when the face has its full weight, and the face then
  // moves to the depth behind.
  fade(0);
  show(BEHIND);
  for (int left = 3; left > 0; --left) f.frame();
  tint(12, PALE);
  {
    const int top = std::max(f.rest(position).y + int(who ? who->oy : 0) - 32, 0);
    ShiftedRows rows(f, position);
    ScanWave wave(4, 8);
    for (int n = 1, level = 0; n <= 128; ++n) {
      f.frame();
      // Over 128 frames the angle covers half a wave, so the attacker grows clearer until the
      // middle and is transparent again at the end.
      if (n % 2 == 0) level = sine(n) / 18;
      fade(level);
      for (int line = 0; line < 64; ++line) rows.set(top + line, -wave.at(line));
      wave.step();
    }
  }
  tint(12, COLD);
  f.frame();
  // The wave's rows are gone by now, so the attacker returns in full with straight lines, still in
  // the cold tint that fades out last.
  fade(16);
  for (int level = 15; level >= 0; --level) {
    f.frame();
    face = {level, 16 - level};
  }
  f.frame();
  for (int level = 12; level >= 0; --level) {
    f.frame();
    tint(level, COLD);
  }
  f.frame();
}

// --- an ice cube of four pieces around the target

static void freeze(TaskFlow& f) {
  static constexpr struct {
    // The pieces make a square of 96 px. `tile` counts squares of 8 px: the first piece takes 64
    // of them, the next two 32 each, so they start at 0, 64, 96 and 128.
    int x, y, w, h, tile;
  } PIECES[] = {{-16, -16, 64, 64, 0}, {-16, 48, 64, 32, 64}, {48, -16, 32, 64, 96}, {48, 48, 32, 32, 128}};
  AnimTag* tag = f.vm->pack ? f.vm->pack->tag("ICE_CUBE") : nullptr;
  const int x = f.feet(f.target()).x - 32, y = f.middle(f.target()).y - 36;
  const auto over = std::make_shared<bool>(false);
  std::vector<AnimSprite*> cube;
  for (const auto& piece : PIECES) {
    // A sprite is placed by its middle, hence the half width and height: the first piece lies at x
    // - 16 + 32 = x + 16.
    AnimSprite* s = f.make({.at = {x + piece.x + piece.w / 2, y + piece.y + piece.h / 2}}, [over](AnimSprite&, SpriteFlow& f) {
      while (!*over) f.frame();
    });
    if (!s) continue;
    s->tag = tag;
    s->w = piece.w;
    s->h = piece.h;
    s->tile = piece.tile;
    s->followsPriority = false;
    s->z = 295;
    cube.push_back(s);
  }
  auto fade = [&](int level) {
    // The sprites wait for `over`, so these pointers stay good as long as it is false. The cube
    // never gets beyond 9/16 opaque.
    for (AnimSprite* s : cube) s->alpha = float(level) / 16;
  };
  fade(0);
  for (int n = 1; n <= 9; ++n) {
    f.frame();
    fade(n);
  }
  f.frame();
  for (int pass = 0; pass < 2; ++pass) {
    for (int quiet = 14; quiet > 0; --quiet) f.frame();
    for (int n = 1; n <= 9; ++n) {
      f.frame();
      // At n = 3, 6 and 9 the colours from index 13 on move down one place and the first of them
      // goes to the end, which makes the ice glitter.
      if (AnimColors* colors = n % 3 || !tag ? nullptr : tag->colors.writable())
        std::rotate(colors->begin() + 13, colors->begin() + 14, colors->end());
    }
  }
  for (int n = 8; n >= 0; --n) {
    f.frame();
    fade(n);
  }
  f.frame();
  for (int left = 38; left > 0; --left) f.frame();
  *over = true;
  f.frame();
  f.waitForChildren();
}

void addDigs(AnimNames& names) {
  add(names, {},
      {{"DigDownMovement", task<digDown>}, {"DigUpMovement", task<digUp>}, {"GhostGetOut", task<ghost>}, {"FrozenIceCube", task<freeze>}});
}

}  // namespace gen3
