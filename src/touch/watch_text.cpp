/*
 * Chooses one supported language when WatchText is made and answers from text tables by that
 * language's column. Fonts are made on demand and kept by pixel size; making one also records
 * whether the pixel font could be used, which later decides the line spacing in fitCircle. The
 * fitting methods try multiples of the font's grid from large to small and go below the grid only
 * when none fits. Translation mods are switched to match the same language.
 */
#include "touch/watch_text.hpp"

#include <algorithm>
#include <cmath>

#include "host/files.hpp"
#include "host/system.hpp"
#include "mods/installed.hpp"
#include "save/mod_settings.hpp"
#include "save/save_data.hpp"

namespace touch {

static constexpr int GRID = 11;                             // px: the font is crisp at multiples
static constexpr double INK_TOP = 0.12, INK_BOTTOM = 0.84;  // where the ink of a line lies, as fractions of its height

// --- the language

std::string_view WatchText::language(std::string_view tag) {
  const size_t start = tag.find_first_not_of(" \t\r\n\v\f");
  if (start == tag.npos || tag.size() - start < 2) return {};
  // Setting this bit lowers ASCII letters. Just the first two count, so " PT-br" gives "pt" and
  // "en_US.UTF-8" gives "en".
  auto lower = [&](size_t i) { return char(tag[start + i] | 0x20); };
  for (std::string_view code : SUPPORTED)
    if (code[0] == lower(0) && code[1] == lower(1)) return code;
  return {};
}

// The language that the watch's configuration names; else the system's.
static std::string_view chosen(const Watch& watch, host::System& system) {
  // An unsupported language in the configuration is treated like "auto".
  if (watch.config.language != "auto")
    if (std::string_view code = WatchText::language(watch.config.language); !code.empty()) return code;
  for (const char* name : {"VASTREL_LOCALE", "LC_ALL", "LC_MESSAGES", "LANG"})
    if (const auto tag = system.env(name)) {
      std::string_view code = WatchText::language(*tag);
      // The first variable that is set decides, even if its language is unsupported: LC_ALL=C
      // gives English although LANG may name another.
      return code.empty() ? "en" : code;
    }
  return "en";
}

WatchText::WatchText(Watch& watch, host::System& system, host::Files& files) : lang(chosen(watch, system)), watch_(watch), files_(files) {}

// Relies on `lang` coming from SUPPORTED, which chosen() ensures; any other value would give a
// column past the end of a row.
size_t WatchText::column() const { return size_t(std::find(SUPPORTED.begin(), SUPPORTED.end(), lang) - SUPPORTED.begin()); }

std::string_view WatchText::t(std::string_view key) const {
  for (const WatchLine& line : watchLines())
    if (line.key == key) return line.texts[column()];
  return key;
}

WatchText::Lines WatchText::hintLines() const { return watchHints()[column()]; }

// --- the font

Ref<host::Font> WatchText::font(double px) {
  const int size = std::max(6, int(std::floor(px + 0.5)));
  // A reference into the map, so filling it below stores the font. If no font could be made it
  // stays empty and the next call tries again.
  Ref<host::Font>& kept = fonts_[size];
  if (kept) return kept;
  const double density = watch_.density() > 0 ? watch_.density() : 1;
  // The size is given in units: 22 px at density 2 become 11.
  const host::Font::Options options{.size = float(size / density), .density = float(density), .mono = true, .linear = false};
  if (auto file = files_.read(FONT))
    if (auto made = host::Font::make(*file, options)) kept = *made;
  ownFont_ = bool(kept);
  if (!kept)
    if (auto made = host::Font::make({}, options)) kept = *made;
  return kept;
}

static double widest(const host::Font& font, WatchText::Lines lines) {
  double width = 0;
  for (std::string_view line : lines) width = std::max(width, double(font.width(line)));
  return width;
}

// The nearest multiple of the grid, at least 1: 38 px give 3, thus a font of 33 px.
static int multiple(double px) { return std::max(1, int(std::floor(px / GRID + 0.5))); }

Ref<host::Font> WatchText::fitFont(Lines lines, double width, double px) {
  for (int k = multiple(px); k >= 1; --k)
    if (Ref<host::Font> made = font(GRID * k); widest(*made, lines) <= width) return made;
  return font(std::floor(GRID * width / std::max(1.0, widest(*font(GRID), lines))));
}

// --- lines in a circle

std::vector<float> WatchText::circleLayout(const host::Font& font, Lines lines, double radius, double spacing, bool force) {
  // Needs at least one line. The first is the title and has an extra gap below it.
  const double height = font.height(), pitch = height * spacing, titleGap = 0.30 * pitch;
  std::vector<float> tops;
  for (size_t i = 0; i < lines.size(); ++i) tops.push_back(float(double(i) * pitch + (i > 0 ? titleGap : 0)));
  // Centres the ink, from the top of the first line to the bottom of the last, not the line boxes.
  const double middle = (tops.front() + tops.back() + (INK_TOP + INK_BOTTOM) * height) / 2;
  for (size_t i = 0; i < lines.size(); ++i) {
    tops[i] -= float(middle);
    const double away = std::max(std::abs(tops[i] + INK_TOP * height), std::abs(tops[i] + INK_BOTTOM * height));
    if (force) continue;
    // Compares the line with the chord at its outermost ink edge: radius 100 and distance 60 leave
    // 160. The first test keeps the root from a negative number.
    if (away >= radius || font.width(lines[i]) > 2 * std::sqrt(radius * radius - away * away) - 0.10 * height) return {};
  }
  return tops;
}

// The largest size that fits, and at that size the widest spacing.
WatchText::Fitted WatchText::fitCircle(Lines lines, double radius, double px) {
  auto fits = [&](int size) -> Fitted {
    Ref<host::Font> made = font(size);
    static constexpr double AIRY[] = {1.05, 0.95, 0.80}, FULL[] = {1.20, 1.10, 1.00};
    // Must follow the call of font() above, which may change ownFont_.
    for (double spacing : ownFont_ ? AIRY : FULL)
      if (auto tops = circleLayout(*made, lines, radius, spacing); !tops.empty()) return {made, std::move(tops)};
    return {};
  };
  for (int k = multiple(px); k >= 1; --k)
    if (Fitted fitted = fits(GRID * k); fitted.font) return fitted;
  for (int size = GRID - 1; size >= 6; --size)
    if (Fitted fitted = fits(size); fitted.font) return fitted;
  return {font(6), circleLayout(*font(6), lines, radius, 0.80, true)};
}

// --- translations

void WatchText::applyTranslationMods(save::SaveData& saves, std::string_view edition) {
  Ref<Table> options = saves.loadOptions();
  bool changed = false;
  for (const mods::InstalledMod& mod : mods::findMods(files_)) {
    const std::string_view code = language(mod.manifest->get("language").text());
    if (code.empty()) continue;  // no translation
    const bool wanted = code == lang;
    // Skips mods already in the wanted state, so the options are written only if something
    // changes.
    if (save::modEnabled(*options, mod.id, edition) == wanted) continue;
    save::setModEnabled(*options, mod.id, wanted, edition);
    changed = true;
  }
  if (changed) saves.saveOptions(*options);
}

}  // namespace touch
