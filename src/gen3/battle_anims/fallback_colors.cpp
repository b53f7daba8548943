// Colours of battlers and of the whole field. Strengths are in sixteenths.
#include "gen3/battle_anims/fallback.hpp"

namespace gen3::fallback {

using Rows = uint32_t;
static constexpr Rows FIELD = AnimTints::bit(AnimTints::BACKDROP) | AnimTints::EVERYBODY;

// Nobody at the position gives an empty set, which adds nothing in `rowsOf` and makes `pulse` and
// `manyColors` return at once.
static Rows rowOf(int position) { return position == NOBODY ? 0 : AnimTints::bit(AnimTints::BATTLERS + position); }
// The bits add up: 5 is the field and the target, 6 the attacker and the target. Bits that are not
// listed are ignored.
static Rows rowsOf(const TaskFlow& f, int word) {  // bits: the field, attacker, target; the battler on the player's side, on the foe's
  Rows rows = word & 1 ? FIELD : 0;
  if (word & 2) rows |= rowOf(f.attacker());
  if (word & 4) rows |= rowOf(f.target());
  if (word & 128) rows |= rowOf(f.vm->at(ON_PLAYERS_SIDE));
  if (word & 512) rows |= rowOf(f.vm->at(ON_FOES_SIDE));
  return rows;
}
// A level of 0 or less restores the rows instead of blending them, so a fade that ends at 0 cleans
// up after itself. Levels above 16 count as 16.
static void show(const TaskFlow& f, Rows rows, int level, int color) {
  if (level > 0)
    f.vm->tints.blend(rows, std::min(level, 16), uint16_t(color));
  else
    f.vm->tints.restore(rows);
}

// --- to a colour, which stays. args: 0 rows, 1 frames between steps, 2, 3 from and to, 4 colour

static void blend(const TaskFlow& f, Rows rows, int color) {
  const ScriptArgs words(f);
  // Both ends are held within 0 to 16, so steps of 1 are sure to meet `to`. From 0 to 8 with
  // argument 1 set to 1, nine strengths are shown with 2 frames between them, 16 frames in all. It
  // returns right after showing the last one and leaves the colour in place.
  const int to = std::clamp(words(3), 0, 16);
  for (int level = std::clamp(words(2), 0, 16);; level += to > level ? 1 : -1) {
    show(f, rows, level, color);
    if (level == to) return;
    during(words.least(1, 0) + 1, [](int) {});
  }
}
static void blendChosen(TaskFlow& f) { blend(f, rowsOf(f, ScriptArgs(f)(0)), ScriptArgs(f)(4)); }
static void blendOthers(TaskFlow& f) {
  // Turns the argument into the bits of `rowsOf`: 0 gives the field and the target, 1 the field
  // and the attacker, 2 the target, 3 the attacker, 4 the field, 5 all three. Values outside the
  // table also give all three.
  static constexpr int CHOSEN[] = {5, 3, 4, 2, 1, 7, 4, 2};
  const int word = ScriptArgs(f)(0);
  blend(f, rowsOf(f, word >= 0 && word < 8 ? CHOSEN[word] : 7), ScriptArgs(f)(4));
}
// White whatever the script says; argument 4 is not read.
static void camouflage(TaskFlow& f) { blend(f, rowsOf(f, ScriptArgs(f)(0)), Palette::WHITE); }
static void blendField(TaskFlow& f) { blend(f, FIELD, ScriptArgs(f)(4)); }
// The rows are fixed to the field and the target, so argument 0 is not read.
static void blendAllOthers(TaskFlow& f) { blend(f, rowsOf(f, 5), ScriptArgs(f)(4)); }

// --- there and back

// args: 0 rows, 1 frames between steps, 2 times, 3, 4 low and high strength, 5 colour
static void cycle(TaskFlow& f) {
  const ScriptArgs words(f);
  const Rows rows = rowsOf(f, words(0));
  const int low = words(3), high = words(4);
  int level = low, to = high;
  // Each way up or down uses up one of the times, and the way down that is the last one goes to 0
  // instead of `low`. With 2 times, low 2 and high 4, the strengths are 2, 3, 4, 4, 3, 2, 1, 0. An
  // odd number of times ends at the high strength, and the restoring below takes it away.
  for (int left = words.least(2, 1);;) {
    show(f, rows, level, words(5));
    if (level != to)
      level += to > level ? 1 : -1;
    else if (--left == 0)
      break;
    else
      to = to == high ? left == 1 ? 0 : low : high;
    during(words.least(1, 0) + 1, [](int) {});
  }
  f.vm->tints.restore(rows);
}
// Two colours in turn. args: 0 rows, 1 frames between them, 2 times, 3, 4 the first colour and its strength, 5, 6 the second
static void alternate(TaskFlow& f) {
  const ScriptArgs words(f);
  // The field's bit is removed, so only the rows of battlers change.
  const Rows rows = rowsOf(f, words(0) & ~1);
  // `times` is included, so there is one turn more than that: 3 times show first, second, first,
  // second.
  for (int n = 0, times = words.least(2, 1); n <= times; ++n) {
    if (n % 2)
      show(f, rows, words(6), words(5));
    else
      show(f, rows, words(4), words(3));
    during(words.least(1, 1), [](int) {});
  }
  f.vm->tints.restore(rows);
}
// args: 0 battler, 1 colour, 2 strength, 3 frames between steps, 4 times
static void pulse(TaskFlow& f) {
  const ScriptArgs words(f);
  const Rows row = rowOf(words.position(0));
  // Without a battler it takes no time at all.
  if (!row) return;
  // At least 1, since 0 would leave the inner loop without a single frame.
  const int most = std::max(words(2), 1);
  for (int left = words.least(4, 1); left > 0; --left)
    for (int n = 0; n < 2 * most; ++n) {
      // Climbs to `most` and comes down again: 3 gives 0, 1, 2, 3, 2, 1. The closing 0 is the
      // start of the next round or the restoring at the end.
      show(f, row, n <= most ? n : 2 * most - n, words(1));
      during(words.least(3, 0) + 1, [](int) {});
    }
  f.vm->tints.restore(row);
}
// args: 0 the field, 1 frames each, 2 times, 3 colour
static void flash(TaskFlow& f) {
  const ScriptArgs words(f);
  // Without the field's bit no rows are tinted, but the frames still pass.
  const Rows rows = words(0) & 1 ? FIELD : 0;
  for (int left = words.least(2, 1); left > 0; --left) {
    // White stays white; other colours become 0.
    show(f, rows, 16, words(3) == Palette::WHITE ? words(3) : 0);
    during(words.least(1, 0) + 1, [](int) {});
    f.vm->tints.restore(rows);
    // The pause after a flash is as long as the flash and is left out after the last one. Three
    // flashes with argument 1 set to 1 take 2 * 5 = 10 frames.
    if (left > 1) during(words.least(1, 0) + 1, [](int) {});
  }
}
// args: 0 frames
static void invert(TaskFlow& f) {
  // Two frames inverted, two normal, for at least 8 frames. The rows are restored first each time,
  // so that an inversion starts from their own colours and does not undo the one before.
  during(ScriptArgs(f).least(0, 8), [&](int n) {
    f.vm->tints.restore(FIELD);
    if (n % 4 < 2) f.vm->tints.invert(FIELD);
  });
  f.vm->tints.restore(FIELD);
}
// A colour that swells and fades. args: 0 frames
static void wash(TaskFlow& f, int frames, float strongest, uint16_t color) {
  // The strength follows half a sine wave and is rounded to whole sixteenths. For `distort`, 5.6
  // becomes 6 at its peak in frame 12 of 24.
  during(frames, [&](int n) { show(f, FIELD, int(std::lround(strongest * swell(n, frames))), color); });
  f.vm->tints.restore(FIELD);
}
static void white(TaskFlow& f) { wash(f, ScriptArgs(f).least(0, 10), 16, Palette::WHITE); }
// The colour has five bits for each part, from the lowest up: red 22, green 9, blue 28.
static void distort(TaskFlow& f) { wash(f, 24, 5.6f, 22 | 9 << 5 | 28 << 10); }
// Eight frames at half strength, then eight with the field as it was, so the script waits 16 in
// all.
static void fakeOut(TaskFlow& f) {
  show(f, FIELD, 8, Palette::BLACK);
  during(8, [](int) {});
  f.vm->tints.restore(FIELD);
  during(8, [](int) {});
}
static void gray(TaskFlow& f) {
  const int frames = ScriptArgs(f).least(0, 12);
  // Gray is either on or off, with no steps between. The sine is above one half for about the
  // middle two thirds of the time.
  during(frames, [&](int n) { f.vm->tints.gray = swell(n, frames) > .5f ? FIELD : 0; });
  f.vm->tints.gray = 0;
}
// args: 0 battler, 1 frames
static void manyColors(TaskFlow& f) {
  static constexpr uint16_t COLORS[] = {0x76FF, 0x6EBE, 0x667D, 0x5E3C, 0x55FB, 0x4D9A, 0x4559, 0x3D18, 0x34D7, 0x2C96, 0x2455, 0x1C14,
                                        0x13D3, 0x0B92, 0x0351, 0x0BD2, 0x1433, 0x1C94, 0x24F5, 0x2D56, 0x35B7, 0x3E18, 0x4679, 0x4ED9};
  const Rows row = rowOf(ScriptArgs(f).position(0));
  if (!row) return;
  // One colour a frame at half strength, beginning again when the table runs out.
  during(ScriptArgs(f).least(1, 1), [&](int n) { show(f, row, 8, COLORS[size_t(n) % std::size(COLORS)]); });
  f.vm->tints.restore(row);
}

// --- routines that only take their time

static void pass(int frames) {
  during(frames, [](int) {});
}
// Frames times repeats, less one: 4 and 3 give 11. Both count as at least 1, so the smallest
// result is 0.
static void passByWords(TaskFlow& f) { pass(ScriptArgs(f).least(1, 1) * ScriptArgs(f).least(2, 1) - 1); }
static void passAsTold(TaskFlow& f) { pass(ScriptArgs(f).least(0, 8)); }
static void passPanning(TaskFlow& f) { pass(ScriptArgs(f).least(1, 1)); }
static void passSome(TaskFlow&) { pass(24); }
static void passFewer(TaskFlow&) { pass(20); }
static void passMore(TaskFlow&) { pass(32); }
static void passNone(TaskFlow&) {}
// args: 0 sound, 1 pan, 3 frames
static void sound(TaskFlow& f) {
  const ScriptArgs words(f);
  f.frame();
  // The sound's number is read as 16 bits without a sign.
  f.vm->play(int(uint16_t(f.args[0])), words(1));
  // One frame has already passed before the sound, hence the 1 taken off: the task lasts as long
  // as argument 3 says, and at least one frame.
  pass(words.least(3, 1) - 1);
}

// Many script names share one routine here because they differ too little in this simpler form.
// `UproarDistortion` also has a fuller routine under the same name in faces.cpp, so renaming it
// there means renaming it here to keep the two together.
void addFallbackColors(AnimNames& names) {
  add(names, {},
      {{"BlendBattleAnimPal", task<blendChosen>},
       {"HardwarePaletteFade", task<blendChosen>},
       {"SimplePaletteBlend", task<blendChosen>},
       {"AnimSimplePaletteBlend", task<blendChosen>},
       {"BlendBattleAnimPalExclude", task<blendOthers>},
       {"SetCamouflageBlend", task<camouflage>},
       {"BlendParticle", task<blendField>},
       {"BlendNonAttackerPalettes", task<blendAllOthers>},
       {"BlendColorCycle", task<cycle>},
       {"BlendColorCycleExclude", task<cycle>},
       {"BlendColorCycleByTag", task<cycle>},
       {"ComplexPaletteBlend", task<alternate>},
       {"AnimComplexPaletteBlend", task<alternate>},
       {"BlendDezInAndOut", task<pulse>},
       {"BlendPalInAndOutByTag", task<pulse>},
       {"MetallicShine", task<pulse>},
       {"Flash", task<flash>},
       {"InvertScreenColor", task<invert>},
       {"FadeScreenToWhite", task<white>},
       {"ExtrasensoryDistortion", task<distort>},
       {"UproarDistortion", task<distort>},
       {"FakeOut", task<fakeOut>},
       {"SetGrayscaleOrOriginalPal", task<gray>},
       {"FacadeColorBlend", task<manyColors>},
       {"FlashAnimTagWithColor", task<passByWords>},
       {"AlphaFadeIn", task<passAsTold>},
       {"SoundTask_AdjustPanningVar", task<passPanning>},
       {"SoundTask_PlaySE1WithPanning", task<sound>},
       {"WeatherFormGfxChange", task<passFewer>},
       {"MusicNotesRainbowBlend", task<passFewer>},
       {"StartSlidingBg", task<passMore>}});
  // These only pause for 24 frames and draw nothing.
  for (const char* name :
       {"ElectricChargingParticles", "DrillPeckHitSplats", "GrudgeFlames", "BarrageBall", "StatusClearedEffect", "RapinSpinDezElevation",
        "ImprisonOrbs", "SketchDrawDez", "SkillSwap", "Teleport", "ConversionAlphaBlend", "Conversion2AlphaBlend", "RotateAuroraRingColors",
        "AnimateGustTornadoPalette", "MusicNotesClearRainbowBlend", "LoadMusicNotesPals", "FreeMusicNotesPals"})
    names.add(name, task<passSome>);
  // These do nothing. A question among them leaves the script's argument as it was.
  for (const char* name : {"AllocBackupPalBuffer",
                           "FreeBackupPalBuffer",
                           "CopyPalUnfadedFromBackup",
                           "BlendBackground",
                           "StartSinAnimTimer",
                           "SetAttackerInvisibleWaitForSignal",
                           "InitAttackerFadeFromInvisible",
                           "VoltTackleAttackerReappear",
                           "UnsetPsychicBackground",
                           "RemoveSpotlight",
                           "MoonlightEndFade",
                           "GetRolloutCounter",
                           "GetFuryCutterHitCount",
                           "IsFuryCutterHitRight",
                           "GetReturnPowerLevel",
                           "GetFrustrationPowerLevel",
                           "GetSeismicTossDamageLevel",
                           "IsPowerOver99",
                           "GetBattleTerrain",
                           "GetWeather",
                           "IsContest",
                           "IsTargetPlayerSide",
                           "GetIsDoomDesireHitTurn",
                           "IsHealingMove",
                           "IsAttackerBehindSubstitute",
                           "IsBallBlockedByTrainerOrDodged",
                           "IsDezInvisible",
                           "IsTargetSameSide",
                           "GetBattlersFromArg",
                           "GetTrappedMoveAnimId",
                           "SnatchOpposingDezMove",
                           "SnatchPartnerMove",
                           "SetAnimAttackerAndTargetForEffectAtk",
                           "SetAnimAttackerAndTargetForEffectTgt",
                           "SetAnimTargetToBattlerTarget",
                           "SetTargetToEffectBattler",
                           "SafariGetReaction",
                           "SafariOrGhost_DecideAnimSides"})
    names.add(name, task<passNone>);
}

}  // namespace gen3::fallback
