/*
 * Keeps the five effect slots of a battle animation and the line buffer that their handlers write.
 * queue() puts a named effect into a free slot with its handler, incEffect() moves a running one
 * to its next state, and playFrame() runs each occupied slot once. The handlers set a band with
 * window() and then fill it with the helpers below, which work on `lyStart` and `lyEnd`, so the
 * band must be set first.
 */
#include "gen2/battle/bg_effects.hpp"

#include <stdexcept>

namespace gen2 {
namespace {

constexpr std::string_view PREFIX = "BATTLE_BG_EFFECT_";

decltype(BgEffect::run) handler(std::string_view name) {
  if (!name.starts_with(PREFIX)) return nullptr;
  name.remove_prefix(PREFIX.size());
  // The picture effects are searched first, so they win if both tables hold the same name.
  for (auto effects : {pictureEffects(), lineEffects()})
    for (const NamedEffect& effect : effects)
      if (effect.name == name) return effect.run;
  return nullptr;
}

}  // namespace

BgEffects::BgEffects(const Value& constants, const AnimEnv& env, std::vector<std::string>* dropped, bool strict)
    : env(env), order(constants["battleBgEffectOrder"]), dropped(dropped), strict(strict) {
  spawns.reserve(effects.size());
}

void BgEffects::reset() {
  // Assigns only the screen part of the object; the effect order, `dropped` and `strict` stay.
  static_cast<BgScreen&>(*this) = BgScreen();
  effects.fill({});
  surfWave.reset();
  spawns.clear();
}

BgEffect* BgEffects::queue(const Value& effectId, uint8_t jumptableIndex, uint8_t turn, uint8_t param) {
  if (effectId.isNone()) return nullptr;
  for (BgEffect& effect : effects) {
    if (!effect.func.isNone()) continue;
    // Replaces the whole slot, so no state of its last effect remains.
    effect = {.func = named(order, effectId), .jt = jumptableIndex, .turn = turn, .param = param};
    effect.run = handler(effect.func.text());
    return &effect;
  }
  return nullptr;
}

BgEffect* BgEffects::incEffect(const Value& effectId) {
  Value name = named(order, effectId);
  if (name.isNone()) return nullptr;
  // Only the first slot with this name moves on, even if the effect is queued twice.
  for (BgEffect& effect : effects) {
    if (effect.func != name) continue;
    effect.incJt();
    return &effect;
  }
  return nullptr;
}

void BgEffects::playFrame() {
  for (BgEffect& effect : effects) {
    if (effect.func.isNone()) continue;
    if (effect.run) {
      effect.run(*this, effect);
      continue;
    }
    // The name is copied before end(), which empties `func`.
    std::string name = toText(effect.func);
    effect.end();
    if (dropped && std::ranges::find(*dropped, name) == dropped->end()) dropped->push_back(name);
    if (strict) throw std::runtime_error("BgEffects: no entry for " + name);
  }
}

void BgEffects::window(Register which, int first, int last) {
  lcdc = which;
  lyStart = uint8_t(first);
  lyEnd = uint8_t(last);
}

void BgEffects::resetLCDStatCustom(BgEffect& effect) {
  window(Register::None, 0, 0);
  clearLYOverrides();
  effect.end();
}

void BgEffects::resetVideoHRAM() {
  window(Register::None, 0, 0);
  clearLYOverrides();
  bgp = obp1 = NORMAL_PAL;
}

// Line counts are bytes that the handheld tested after each line: 0 means 256 lines, as far as the buffer goes.
void BgEffects::fillLY(uint8_t value) {
  int count = height() ? height() : 256;
  for (int i = 0; i < count; ++i) setLine(lyStart + i, value);
}

// The picture sinks: so many lines go blank, and below them it is drawn lower.
void BgEffects::displaceLY(uint8_t lines) {
  // With 55 lines in the band and `lines` 3, the first 3 go blank and the other 52 get 0xfc, a
  // scroll of -4.
  int rest = uint8_t(height() - lines), blank = lines ? lines : 256;
  for (int i = 0; i < blank; ++i) setLine(lyStart + i, BLANK);
  for (int i = 0; i < (rest ? rest : 256); ++i) setLine(lyStart + blank + i, uint8_t(0xff - lines));
}

void BgEffects::deformScreen(uint8_t amplitude, uint8_t offset) {
  for (int line = lyStart + 1; line <= std::min<int>(lyEnd, 127); ++line) lyBackup[line] = sine(line * offset, amplitude);
}

void BgEffects::initSurfWaves(uint8_t amplitude, uint8_t offset) {
  surfWave.emplace();
  for (size_t i = 0; i < surfWave->size(); ++i) (*surfWave)[i] = sine(int(i) * offset, amplitude);
}

void BgEffects::rotateSurfWave() {
  if (!surfWave) return;
  std::rotate(surfWave->begin(), surfWave->begin() + 1, surfWave->end());
  for (int line = 0; line <= 0x5e; ++line) lyBackup[line] = line <= lyStart ? 0 : (*surfWave)[line % 64];
}

// A wave that spreads from its centre both ways.
void BgEffects::deformWater(uint8_t count, uint8_t amplitude, uint8_t offset, uint8_t progress) {
  int down = lyStart + progress, up = down;
  for (int i = 0; i < count; ++i) {
    uint8_t value = sine(offset + 4 * i, amplitude);
    if (down <= lyEnd) setLine(down++, value);
    if (up > lyStart) setLine(up--, value);
  }
}

// Moves the band up by a line, the top one to the bottom.
void BgEffects::wavyScreenFX() {
  if (!height()) return;
  // Saved first, because the loop overwrites it. The band here includes `lyEnd`, which receives
  // this value.
  uint8_t top = line(lyStart);
  for (int i = 0; i < height(); ++i) setLine(lyStart + i, line(lyStart + i + 1));
  setLine(lyStart + height(), top);
}

}  // namespace gen2
