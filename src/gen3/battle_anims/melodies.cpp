// Musical notes: of a bell, and of the perish song.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

static AnimTag* notes(const AnimFlow& f, int dye = 0) {
  static constexpr std::string_view TAGS[] = {"MUSIC_NOTES_2", "MUSIC_NOTES_2_PAL1", "MUSIC_NOTES_2_PAL2"};
  return f.vm->pack && dye >= 0 && dye < 3 ? f.vm->pack->tag(TAGS[dye]) : nullptr;
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames, 5 which note, 6 its colours
static void bell(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  f.addTiles(f.args[5] * 4 + (f.args[6] & 1 ? 32 : 0));
  if (AnimTag* tag = notes(f, f.args[6] >> 1); tag && tag->colors.base) s.palTag = tag;
  const auto [x, y] = f.feet(f.attacker());
  f.glide({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4]});
}

// args: 0 battler, 1, 2 offset, which is also its direction, 3 which note
static void jagged(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]), aside = f.isFoe(position) ? -f.args[1] : f.args[1];
  const auto [x, y] = f.middle(position);
  f.addTiles(f.args[3] * 16);
  for (int n = 0; n < 17; ++n, f.frame()) f.place({x + aside + (n * aside >> 3), y + f.args[2] + (n * f.args[2] >> 3)});
}

// A note swings across the field, stops, and falls to the ground. args: 0 row where it begins (1/2 px), 1 list, 2 angle
static void perish(AnimSprite& s, SpriteFlow& f) {
  f.place({120, f.args[0] / 2 - 15});
  f.play(f.args[1]);
  for (int n = 1;; ++n, f.frame()) {
    const int angle = n * 3 + f.args[2];
    f.offset(Cos(angle, 100), n / 2 + Sin(angle, 10) + Cos(n * 10, 4));
    if (n == 121) break;
  }
  f.settle();
  f.turn(1);
  for (int left = 11; left > 0; --left) f.frame();
  for (int down = 0, speed = 5, touches = 0; touches < 4;) {
    f.frame();
    down += speed++;
    s.oy = float(down);
    if (down > 48 && speed > 0) speed = touches++ - 5;
  }
}

// All notes turn grey. args: 0 how many frames before the end of the swing
static void fadeNote(AnimSprite& s, SpriteFlow& f) {
  s.visible = false;
  const int when = 120 - f.args[0];
  for (int n = 1; n < when + 80; ++n, f.frame()) {
    AnimTag* tag = n == when ? s.tag ? s.tag : notes(f) : nullptr;
    AnimColors* colors = tag ? tag->colors.writable() : nullptr;
    if (!colors) continue;
    for (uint16_t& color : *colors) {
      const int grey = ((color & 31) + (color >> 5 & 31) + (color >> 10 & 31)) / 3;
      color = Palette::rgb(grey, grey, grey);
    }
  }
}

void addMelodies(AnimNames& names) {
  add(names,
      {{"HealBellMusicNote", sprite<bell>},
       {"JaggedMusicNote", sprite<jagged>},
       {"PerishSongMusicNote", sprite<perish>},
       {"PerishSongMusicNote2", sprite<fadeNote>}},
      {{"LoadMusicNotesPals", task<doNothing>}, {"FreeMusicNotesPals", task<doNothing>}});
}

}  // namespace gen3
