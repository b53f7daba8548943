// `KestmarFont`: the letters of generation 3, in two sizes, each as wide as it needs, with a shadow beside it. They come with the edition;
// without graphics everything is measured all the same.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>

#include "base/function_ref.hpp"
#include "host/graphics.hpp"

namespace render {

class KestmarFont {
 public:
  static constexpr int GLYPHS = 512, CELL = 16;  // px a side

  struct Colors {
    host::Color fg, shadow;
    std::optional<host::Color> bg = {};  // a background for the whole line
  };
  static const Colors NORMAL, WHITE;

  struct Options {
    bool small = false;
    const Colors* colors = &NORMAL;
  };
  struct Sheets {  // 16 cells in a row, RGBA
    std::string fg, sh;
    std::array<uint8_t, GLYPHS> widths{};
  };

  // `read`: a file of the edition's font folder.
  KestmarFont(host::Graphics* graphics, std::function<std::optional<std::string>(std::string_view file)> read)
      : graphics_(graphics), read_(std::move(read)) {}

  void draw(std::string_view text, float x, float y, const Options& options);
  void draw(std::string_view text, float x, float y) { draw(text, x, y, {}); }
  int measure(std::string_view text, bool small = false);
  void drawGlyph(int code, float x, float y, const Options& options);
  int advance(int code, bool small = false);

  size_t letterSize(std::string_view text);  // bytes of its first letter, or of the command that stands there
  bool has(std::string_view letter);         // whether there is this single letter

  void installSheets(const Sheets* normal, const Sheets* small);  // replace the edition's until `invalidate`; null: that size stays
  void invalidate();                                              // read again on the next use

 private:
  struct Size {
    Ref<host::Image> atlas;  // letters, and below them their shadows
    std::array<uint8_t, GLYPHS> widths{};
  };
  struct Letter {
    int code = 0;  // 0 for a sign without a letter: a gap
    size_t bytes = 1;
  };
  const Size& size(bool small);
  void load();
  void install(Size& size, const Sheets& sheets);
  Letter first(std::string_view text) const;
  // Where each letter stands, in px → the width of all.
  int run(const Size& size, std::string_view text, FunctionRef<void(int code, int x)> letter) const;
  void paint(const Size& size, int code, float x, float y, bool shadow);

  host::Graphics* graphics_;
  std::function<std::optional<std::string>(std::string_view)> read_;
  std::map<std::string, int, std::less<>> codes_;
  size_t longest_ = 1;  // length in bytes of the longest key above
  std::array<Size, 2> sizes_;
  bool loaded_ = false;
};

}  // namespace render
