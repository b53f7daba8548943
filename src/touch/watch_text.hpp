// `WatchText`: the texts of the watch's own screens in its language, their pixel font, and text layout on a round face.
#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "host/font.hpp"
#include "touch/watch.hpp"

namespace save {
class SaveData;
}

namespace touch {

class WatchText {
 public:
  static constexpr std::array<std::string_view, 7> SUPPORTED = {"pt", "es", "en", "fr", "de", "it", "ru"};
  static constexpr const char* FONT = "assets/fonts/plainpixel/PlainPixel-Regular.ttf";
  using Lines = std::span<const std::string_view>;

  WatchText(Watch& watch, host::System& system, host::Files& files);

  const std::string_view lang;                     // chosen at the start, for the life of the program
  std::string_view t(std::string_view key) const;  // an unknown key is returned as it is
  Lines hintLines() const;                         // the controls; the first line is their title

  static std::string_view language(std::string_view tag);  // "pt-BR" → "pt"; empty: not supported

  // Sizes in px of the display, widths and radii in units.
  Ref<host::Font> font(double px);
  Ref<host::Font> fitFont(Lines lines, double width, double px = 22);  // the largest crisp one, from `px` down
  struct Fitted {
    Ref<host::Font> font;
    std::vector<float> tops;  // of each line, from the middle of the circle
  };
  Fitted fitCircle(Lines lines, double radius, double px = 22);
  static std::vector<float> circleLayout(const host::Font& font, Lines lines, double radius, double spacing = 0.80,
                                         bool force = false);  // empty: a line does not fit

  // Translations that mods bring: switches those in this language on and all others off, before the game reads its options.
  void applyTranslationMods(save::SaveData& saves, std::string_view edition);

 private:
  size_t column() const;  // the column of `lang` in the table of texts

  Watch& watch_;
  host::Files& files_;
  std::map<int, Ref<host::Font>> fonts_;
  bool ownFont_ = true;  // false: the standard typeface stands in, whose letters fill their lines
};

// watch_text_lines.cpp; in the order of `SUPPORTED`
struct WatchLine {
  std::string_view key;
  std::array<std::string_view, 7> texts;
};
std::span<const WatchLine> watchLines();
using WatchHint = std::array<std::string_view, 9>;
std::span<const WatchHint, 7> watchHints();

}  // namespace touch
