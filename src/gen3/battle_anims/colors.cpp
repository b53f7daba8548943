// Effects that change the colours of battlers, background and particles, and their transparency. Colours have 5 bits a channel, strengths
// are in sixteenths.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

using Rows = uint32_t;  // bits for the rows of `AnimTints`
static constexpr Rows BACKDROP = AnimTints::bit(AnimTints::BACKDROP);
static constexpr Rows rowOf(int position) { return AnimTints::bit(AnimTints::BATTLERS + position); }

static Rows tagged(const TaskFlow& f, int number) {  // of the sheet with this number in scripts; none: no row
  AnimTag* tag = f.vm->pack ? f.vm->pack->tag(f.vm->pack->tagNumbered(number)) : nullptr;
  return tag ? AnimTints::bit(f.vm->tints.rowOf(tag)) : 0;
}
static Rows everybodyBut(const TaskFlow& f, int one, int other = NOBODY) {
  Rows rows = 0;
  for (int position = 0; position < 4; ++position)
    if (f.vm->isThere(position) && position != one && position != other) rows |= rowOf(position);
  return rows;
}
// 0 the background, 1 the attacker, 2 the target
static Rows oneOf(const TaskFlow& f, int word) {
  return word == 0 ? BACKDROP : word == 1 ? rowOf(f.attacker()) : word == 2 ? rowOf(f.target()) : 0;
}

// --- from one strength to another, which stays

struct Steps {
  int delay, from, to;
  uint16_t color;
};
static void blend(TaskFlow& f, Rows rows, const Steps& steps) {
  for (int level = steps.from;; level += level < steps.to ? 1 : -1, f.frame()) {
    for (int wait = steps.delay; wait > 0; --wait) f.frame();
    f.vm->tints.blend(rows, level, steps.color);
    if (level == steps.to) return;
  }
}
// args: 1 frames between steps, 2, 3 from and to, 4 colour. If argument 2 is above 16 it is the colour, which then grows from 0 to 16; 3
// and 4 are ignored
static Steps stepsOf(const TaskFlow& f) {
  if (f.args[2] > 16) return {f.args[1], 0, 16, uint16_t(f.args[2])};
  return {f.args[1], f.args[2], f.args[3], uint16_t(f.args[4])};
}

// args: 0 what, as bits: those of `tintRows`; from 0x80 on battlers by position
static void blendChosen(TaskFlow& f) {
  static constexpr int POSITIONS[] = {0, 2, 1, 3};
  Rows rows = f.tintRows(f.args[0]);
  for (int i = 0; i < 4; ++i)
    if (f.args[0] >> (7 + i) & 1 && f.vm->isThere(POSITIONS[i])) rows |= rowOf(POSITIONS[i]);
  blend(f, rows, stepsOf(f));
}

// args: 0 which battlers are left out; 2, 3, 6 and 7 also leave out the background
static void blendOthers(TaskFlow& f) {
  const int attacker = f.attacker(), target = f.target(), mode = f.args[0];
  const bool alone = mode == 2 || mode == 3 || mode == 6 || mode == 7;
  const int one = mode == 0 || mode == 2 || mode == 4 ? attacker : mode == 6 ? attacker ^ 2 : mode == 7 ? target ^ 2 : NOBODY;
  const int other = mode == 1 || mode == 3 || mode == 4 ? target : NOBODY;
  blend(f, everybodyBut(f, one, other) | (alone ? 0 : BACKDROP), stepsOf(f));
}

// In the colour of the landscape. args: 0 what, as bits of `tintRows`
static void camouflage(TaskFlow& f) {
  static constexpr uint16_t COUNTRIES[] = {
      Palette::rgb(12, 24, 2),  Palette::rgb(0, 15, 2),   Palette::rgb(30, 24, 11), Palette::rgb(0, 0, 18), Palette::rgb(11, 22, 31),
      Palette::rgb(11, 22, 31), Palette::rgb(22, 16, 10), Palette::rgb(14, 9, 3),   Palette::WHITE,         Palette::WHITE};
  const size_t country = size_t(f.vm->now.ctx.battleTerrain.value_or(8));
  if (country < std::size(COUNTRIES)) f.args[4] = int16_t(COUNTRIES[country]);
  blend(f, f.tintRows(f.args[0]), stepsOf(f));
}

static void blendTag(TaskFlow& f) { blend(f, tagged(f, f.args[0]), stepsOf(f)); }

// args: 0 frames between steps, 1, 2 from and to, 3 colour
static void blendAllOthers(TaskFlow& f) { blend(f, everybodyBut(f, f.attacker()), {f.args[0], f.args[1], f.args[2], uint16_t(f.args[3])}); }

// --- there and back. args: 1 colour, 2 strength, 3 frames of a step, 4 times

static void pulse(TaskFlow& f, Rows rows) {
  auto show = [&](int level) {
    for (int wait = std::max<int>(f.args[3], 1); wait > 0; --wait) f.frame();
    f.vm->tints.blend(rows, level, uint16_t(f.args[1]));
  };
  for (int left = rows ? f.args[4] : 0; left > 0; --left) {
    for (int level = 1; level <= f.args[2]; ++level) show(level);
    for (int level = f.args[2] - 1; level >= 0; --level) show(level);
  }
}
static void pulseBattler(TaskFlow& f) {
  const int position = f.battler(f.args[0]);
  pulse(f, position == NOBODY ? 0 : rowOf(position));
}
static void pulseTag(TaskFlow& f) { pulse(f, tagged(f, f.args[0])); }

// --- the whole scene

// All battlers are black before a white background, and both fade back.
static void flash(TaskFlow& f) {
  auto show = [&](int level) {
    f.vm->tints.blend(BACKDROP, level, Palette::WHITE);
    f.vm->tints.blend(everybodyBut(f, NOBODY), level, Palette::BLACK);
  };
  show(16);
  for (int left = 7; left > 0; --left) f.frame();
  for (int level = 15; level >= 0; --level) {
    f.frame();
    f.frame();
    show(level);
  }
  f.frame();
}

// args: 0 the background, 1 the attacker, 2 the target, each if 0x100 is set
static void invert(TaskFlow& f) {
  Rows rows = 0;
  for (int i = 0; i < 3; ++i)
    if (f.args[size_t(i)] & 0x100) rows |= oneOf(f, i);
  f.vm->tints.invert(rows);
}

// Leaves in all colours of the rainbow, until the script ends it.
static void cycleLeaves(TaskFlow& f) {
  static constexpr uint16_t COLORS[] = {Palette::rgb(31, 0, 0),  Palette::rgb(31, 19, 0),  Palette::rgb(31, 31, 0), Palette::rgb(0, 31, 0),
                                        Palette::rgb(5, 14, 31), Palette::rgb(22, 10, 31), Palette::rgb(22, 21, 31)};
  Rows leaves = 0;
  for (const char* tag : {"LEAF", "RAZOR_LEAF"})
    if (f.vm->pack) leaves |= AnimTints::bit(f.vm->tints.rowOf(f.vm->pack->tag(tag)));
  for (int n = 0; !f.shouldEnd(); ++n) {
    f.frame();
    f.vm->tints.blend(leaves, n % 17, COLORS[n / 17 % 7]);
  }
}

// --- colours that a script keeps for later. args: 0 what, as in `oneOf`, 1 number of the place where it is kept

static void forgetKeptColors(TaskFlow& f) { f.vm->tints.kept.clear(); }
static void keepColors(TaskFlow& f) {
  if (const Rows row = oneOf(f, f.args[0])) f.vm->tints.kept[f.args[1]] = f.vm->tints.unfaded[size_t(std::countr_zero(row))];
}
static void restoreKeptColors(TaskFlow& f) {
  const Rows row = oneOf(f, f.args[0]);
  if (!row) return;
  AnimTints& tints = f.vm->tints;
  const size_t i = size_t(std::countr_zero(row));
  const auto kept = tints.kept.find(f.args[1]);
  const PalAffine before = std::exchange(tints.unfaded[i], kept == tints.kept.end() ? PalAffine() : kept->second);
  if (tints.faded[i] == before) tints.faded[i] = tints.unfaded[i];
}
static void keepFadedColors(TaskFlow& f) { f.vm->tints.keep(oneOf(f, f.args[0])); }

// --- fades: only one runs at a time

static void untilFaded(const TaskFlow& f) {
  do {
    f.frame();
  } while (f.vm->tints.isFading());
}

// args: 0 what, as bits of `tintRows`, 1 frames between steps, 2, 3 from and to, 4 colour
static void fade(TaskFlow& f) {
  f.vm->tints.beginFade(f.tintRows(f.args[0]), f.args[1], f.args[2], f.args[3], uint16_t(f.args[4]));
  untilFaded(f);
}

// To and fro between two strengths, and back to none. args: 1 frames between steps, 2 fades, 3, 4 low and high strength, 5 colour
static void cycle(TaskFlow& f, Rows rows) {
  const int low = f.args[3], high = f.args[4];
  auto begin = [&](int from, int to) { f.vm->tints.beginFade(rows, f.args[1], from, to, uint16_t(f.args[5])); };
  begin(0, high);
  bool strong = true;
  untilFaded(f);
  for (int left = f.args[2] - 1; left > 0; --left, strong = !strong) {
    begin(strong ? high : low, left == 1 ? 0 : strong ? low : high);
    untilFaded(f);
  }
}
static void cycleChosen(TaskFlow& f) { cycle(f, f.tintRows(f.args[0])); }
static void cycleBackdropColors(TaskFlow& f) { cycle(f, f.args[0] == 1 ? BACKDROP : 0); }
static void cycleTag(TaskFlow& f) { cycle(f, tagged(f, f.args[0])); }

// Two colours in turn. args: 1 frames between them, 2 changes, 3, 4 the first colour and its strength, 5, 6 the second
template <class F>
static void alternate(TaskFlow& f, F&& show) {
  constexpr int FIRST = 0x100;  // set while the first colour is next
  show(f.args[4], uint16_t(f.args[3]));
  int word = f.args[1], wait = word;
  for (int left = f.args[2];;) {
    f.frame();
    if (wait > 0) {
      --wait;
    } else if (!f.vm->tints.isFading()) {
      if (left-- <= 0) break;
      if (word & FIRST)
        show(f.args[4], uint16_t(f.args[3]));
      else
        show(f.args[6], uint16_t(f.args[5]));
      word ^= FIRST;
      wait = word & 255;
    }
  }
  untilFaded(f);
  show(0, 0);
}
static void flashTag(TaskFlow& f) {
  const Rows row = tagged(f, f.args[0]);
  alternate(f, [&](int level, uint16_t color) { f.vm->tints.beginFade(row, 0, level, level, color); });
}
static void flashChosen(TaskFlow& f) {
  const Rows rows = f.tintRows(f.args[0]);
  alternate(f, [&](int level, uint16_t color) { f.vm->tints.blend(rows, level, color); });
}

// The whole field grows white or black. args: 0 which (2 white, 3 black, in the upper two of 8 bits), 1 frames between steps, 2, 3 from and
// to, 4 it is removed in the end
static void veil(TaskFlow& f) {
  using Veil = AnimTints::Veil;
  const int effect = f.args[0] >> 6 & 3;
  f.vm->tints.beginVeil({effect == 2   ? Veil::White
                         : effect == 3 ? Veil::Black
                                       : Veil::None,
                         uint8_t(f.args[2])},
                        {.delay = uint8_t(f.args[1]), .to = uint8_t(f.args[3]), .lifts = (f.args[4] & 1) != 0});
  untilFaded(f);
}

// --- transparency

static void dissolve(TaskFlow& f, bool appears) {
  for (int level = 1; level <= 16; ++level) {
    for (int wait = level > 1 ? 4 : 3; wait > 0; --wait) f.frame();
    f.vm->share = appears ? BlendWeights{level, 16 - level} : BlendWeights{16 - level, level};
  }
}
static void conversion(TaskFlow& f) {
  dissolve(f, false);
  f.frame();
  f.answer(-1);
  f.frame();
}
static void conversionBack(TaskFlow& f) { dissolve(f, true); }

// args: 0, 1 weights of the particle and of what lies below, 2, 3 their goals, 4 frames between steps
static void mixColors(TaskFlow& f) {
  BlendWeights now{f.args[0], f.args[1]};
  const BlendWeights to{f.args[2], f.args[3]};
  f.vm->share = now;
  for (int n = 1;; ++n) {
    for (int wait = std::max<int>(f.args[4], 0); wait >= 0; --wait) f.frame();
    int& one = n % 2 ? now.eva : now.evb;
    const int goal = n % 2 ? to.eva : to.evb;
    one += (goal > one) - (goal < one);
    f.vm->share = now;
    if (now.eva == to.eva && now.evb == to.evb) return;
  }
}

void addColors(AnimNames& names) {
  add(names, {},
      {{"BlendBattleAnimPal", task<blendChosen>},
       {"BlendBattleAnimPalExclude", task<blendOthers>},
       {"SetCamouflageBlend", task<camouflage>},
       {"BlendParticle", task<blendTag>},
       {"BlendNonAttackerPalettes", task<blendAllOthers>},
       {"BlendDezInAndOut", task<pulseBattler>},
       {"BlendPalInAndOutByTag", task<pulseTag>},
       {"Flash", task<flash>},
       {"InvertScreenColor", task<invert>},
       {"CycleMagicalLeafPal", task<cycleLeaves>},
       {"AllocBackupPalBuffer", task<forgetKeptColors>},
       {"FreeBackupPalBuffer", task<forgetKeptColors>},
       {"CopyPalUnfadedToBackup", task<keepColors>},
       {"CopyPalUnfadedFromBackup", task<restoreKeptColors>},
       {"CopyPalFadedToUnfaded", task<keepFadedColors>},
       {"SimplePaletteBlend", task<fade>},
       {"BlendColorCycle", task<cycleChosen>},
       {"BlendColorCycleExclude", task<cycleBackdropColors>},
       {"BlendColorCycleByTag", task<cycleTag>},
       {"FlashAnimTagWithColor", task<flashTag>},
       {"ComplexPaletteBlend", task<flashChosen>},
       {"HardwarePaletteFade", task<veil>},
       {"ConversionAlphaBlend", task<conversion>},
       {"Conversion2AlphaBlend", task<conversionBack>},
       {"AlphaFadeIn", task<mixColors>}});
}

}  // namespace gen3
