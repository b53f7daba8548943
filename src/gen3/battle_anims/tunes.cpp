// Musical notes and their colours; hands that drum, wag and point.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- colours of notes: kept in the palettes of other sheets

struct Dye {
  std::string_view tag;
  std::array<uint16_t, 5> colors;  // colours 1 to 5 of its palette
};
// An entry's index is the colour number that the notes' arguments give, so the order matters. The
// first entry is treated apart: rainbow dyes it only if it is loaded already, and clearRainbow
// leaves it alone.
static constexpr Dye DYES[] = {
    {"MUSIC_NOTES", {0x7FFF, Palette::rgb(31, 26, 28), Palette::rgb(31, 22, 26), Palette::rgb(31, 17, 24), Palette::rgb(31, 13, 22)}},
    {"BENT_SPOON", {0x7FFF, Palette::rgb(25, 31, 26), Palette::rgb(20, 31, 21), Palette::rgb(15, 31, 16), Palette::rgb(10, 31, 12)}},
    {"SPHERE_TO_CUBE", {0x7FFF, Palette::rgb(31, 31, 24), Palette::rgb(31, 31, 17), Palette::rgb(31, 31, 10), Palette::rgb(31, 31, 3)}},
    {"LARGE_FRESH_EGG", {0x7FFF, Palette::rgb(26, 28, 31), Palette::rgb(21, 26, 31), Palette::rgb(16, 24, 31), Palette::rgb(12, 22, 31)}},
};

static void rainbow(TaskFlow& f) {
  for (const Dye& dye : DYES) {
    AnimTag* tag = f.vm->pack ? f.vm->pack->tag(dye.tag) : nullptr;
    if (!tag || (&dye == DYES && !tag->loaded)) continue;
    // A sheet that was not loaded is marked as loaded, since applyDye checks that mark, and its
    // old colours are dropped before the new ones go in. The copy begins at colour 1 because
    // colour 0 of a sprite's palette is transparent.
    if (!std::exchange(tag->loaded, true)) tag->colors.forget();
    if (AnimColors* colors = tag->colors.writable()) std::ranges::copy(dye.colors, colors->begin() + 1);
  }
}
static void clearRainbow(TaskFlow& f) {
  for (const Dye& dye : std::span(DYES).subspan(1))
    if (AnimTag* tag = f.vm->pack ? f.vm->pack->tag(dye.tag) : nullptr) {
      tag->loaded = false;
      tag->colors.forget();
    }
}

// The picture stays and just the palette changes. With a number outside 0 to 3, the sprite keeps
// the palette that it has.
static void applyDye(AnimSprite& s, const SpriteFlow& f, int dye) {  // only if that sheet is loaded
  AnimTag* tag = f.vm->pack && dye >= 0 && dye < 4 ? f.vm->pack->tag(DYES[dye].tag) : nullptr;
  if (tag && tag->loaded) s.palTag = tag;
}

// --- notes

// Straight to the target and on, up and down. args: 0 list, 1 colour, 2 frames until the next colour (0: it keeps this one)
static void wavy(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  f.play(f.args[0]);
  int dye = f.args[1];
  applyDye(s, f, dye);
  const auto [toX, toY] = f.middle(f.target());
  // The time is chosen so that the note covers 40/16 = 2.5 px across per frame, however far the
  // target is. With 100 px across and 50 up, time is 25600 / 40 = 640, speedX 25600 / 640 = 40 and
  // speedY -12800 / 640 = -20, in 1/16 px. With no way across, time is 0 and 1 takes its place as
  // the divisor.
  const int wayX = u8(toX) - f.spot().x, wayY = u8(toY) - f.spot().y, time = cdiv(wayX * 256, wayX < 0 ? -40 : 40);
  const int speedX = s16(cdiv(wayX * 256, time ? time : 1)), speedY = s16(cdiv(wayY * 256, time ? time : 1));
  int16_t x = s16(f.spot().x * 16), y = s16(f.spot().y * 16);
  for (int n = 1, worn = 0;; ++n) {
    f.frame();
    x = s16(x + speedX);
    y = s16(y + speedY);
    f.place({x >> 4, y >> 4});
    s.oy = float(Sin(5 * n, 15));
    // The target only gives the direction: the note flies past it and ends once it is well out of
    // the picture.
    if (s.x < -16 || s.x > 256 || s.y < -16 || s.y > 128) return;
    // The colour changes one frame later than the argument says: with 5, worn reaches 6 in the
    // sixth frame. After colour 3 comes 0 again.
    if (f.args[2] && ++worn > f.args[2]) {
      worn = 0;
      applyDye(s, f, dye = dye >= 3 ? 0 : dye + 1);
    }
  }
}

// It circles once on its way. args: 0 list, 1, 2 offset, which is also its direction
static void flying(AnimSprite&, SpriteFlow& f) {
  const int aside = f.mirrorForFoe(f.args[1]), down = f.args[2];
  const Spot from = f.middle(f.attacker());
  f.play(f.args[0]);
  f.place({from.x + aside, from.y + down});
  int16_t x = s16(f.spot().x * 16), y = s16(f.spot().y * 16);
  for (int n = 0; n < 48; ++n) {
    f.frame();
    // Positions are in 1/16 px, so a frame moves the note by aside / 5 px across and down * 8 / 5
    // px vertically. An offset of 10 across gives 160 / 5 = 32, which is 2 px.
    x = s16(x + cdiv(aside * 16, 5));
    y = s16(y + cdiv(down * 128, 5));
    f.place({x >> 4, y >> 4});
    // The circle takes 16 frames, n from 6 to 21, with 16 of the 256 steps of a turn in each.
    if (n > 5 && n <= 21) f.offset(Cos((n - 5) * 16, 18), Sin((n - 5) * 16, 18));
  }
}

// args: 0 to the right, 1 list, 2 colour, 3 angle
static void slow(AnimSprite& s, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.place({x, y + 8});
  f.play(f.args[1]);
  applyDye(s, f, f.args[2]);
  Line way(f.spot(), {x + (f.args[0] ? 32 : -32), y - 32}, 40);
  uint8_t angle = uint8_t(f.args[3]);
  for (f.frame(); way.move(s); f.frame(), angle += 8) {
    // The sway comes on top of the offset along the line, so move has to run first. It is mirrored
    // for a note on the left, and a wave lasts 256 / 8 = 32 frames.
    const int aside = Sin(angle, 8);
    s.ox += float(s.ox < 0 ? -aside : aside);
    s.oy += float(Sin(angle, 4));
  }
}

// args: 0 the right hand
static void drummingHand(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  f.hFlip = f.args[0] == 1;
  f.place({f.hFlip ? x + 16 : x - 16, y + 8});
  f.wait(8);
}

// --- beside a battler's head. args: 0 battler

static int besideHead(SpriteFlow& f) {
  // The place is level with the upper part of the figure, 8 px beyond its edge: to the left of a
  // foe, to the right of others. A figure 64 px wide gives 40 px aside. The result, 1 for a foe
  // and else 0, also serves callers as the number of the list to play.
  const int position = f.attackerOrTarget(f.args[0]);
  const AnimPlaces::Figure& figure = f.vm->places.figures[size_t(position)];
  const auto [x, y] = f.middle(position);
  const int aside = figure.w / 2 + 8;
  f.place({f.isFoe(position) ? x - aside : x + aside, y - figure.h / 4});
  return f.isFoe(position);
}

// args: 1 frames
static void thought(AnimSprite&, SpriteFlow& f) {
  const int foe = besideHead(f);
  f.play(foe);
  f.untilPlayed();
  // This waits one frame less than the argument says: 20 gives 19 frames, and 1 gives none.
  for (int left = f.args[1]; --left != 0;) f.frame();
  f.play(2 + foe);
  f.untilPlayed();
}

static void wag(SpriteFlow& f, int frames) {
  for (; frames > 0; --frames) f.frame();
  f.turn(1);
  f.untilTurned();
}
static void metronome(AnimSprite&, SpriteFlow& f) {
  besideHead(f);
  f.untilTurned();
  wag(f, 16);
}

// A finger beckons from above, once in front of the battler and once behind.
static void followMe(AnimSprite& s, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]), before = s.subpriority;
  const auto [x, y] = f.middle(position);
  // The finger stands at the top of the figure, but never higher than 10 px below the edge of the
  // picture, even over a tall battler.
  f.place({x, std::max(y - f.vm->places.figures[size_t(position)].h / 2, 10)});
  f.untilTurned();
  for (int left = 12; left > 0; --left) f.frame();
  for (int angle = 4; angle < 256; angle += 4) {
    f.frame();
    // A higher subpriority draws the finger behind the battler. That holds for angles 0x50 to
    // 0x9C, 20 frames around the half turn, while it swings back from right to left.
    s.subpriority = angle > 0x4F && angle <= 0x9F ? before + 4 : before;
    const int swing = sine(angle) >> 3;
    s.ox = float(swing + (swing >> 1));
  }
  f.frame();
  s.ox = 0;
  wag(f, 17);
}

static void taunt(AnimSprite&, SpriteFlow& f) {
  const int foe = besideHead(f);
  f.play(foe);
  for (int left = 11; left > 0; --left) f.frame();
  // Lists 0 and 1 are for the raised pose and 2 and 3 for the movement after it, the odd ones for
  // a foe.
  f.play(2 + foe);
  f.untilPlayed();
  for (int left = 5; left > 0; --left) f.frame();
}

void addTunes(AnimNames& names) {
  add(names,
      {{"WavyMusicNotes", sprite<wavy>},
       {"FlyingMusicNotes", sprite<flying>},
       {"SlowFlyingMusicNotes", sprite<slow>},
       {"BellyDrumHand", sprite<drummingHand>},
       {"ThoughtBubble", sprite<thought>},
       {"MetronomeFinger", sprite<metronome>},
       {"FollowMeFinger", sprite<followMe>},
       {"TauntFinger", sprite<taunt>}},
      {{"MusicNotesRainbowBlend", task<rainbow>}, {"MusicNotesClearRainbowBlend", task<clearRainbow>}});
}

}  // namespace gen3
