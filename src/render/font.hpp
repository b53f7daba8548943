// `Font`: the handheld's type of generations 1 and 2, and the boxes made of it. Every glyph is 8 × 8. Codes, spans and
// widths are plain numbers, the same without graphics.
#pragma once

#include <array>
#include <span>
#include <string>
#include <vector>

#include "render/assets.hpp"

namespace render {

class Font {
 public:
  static constexpr int BLANK = 0x7F, HOLLOW_CURSOR = 0xEC, CURSOR = 0xED, ARROW = 0xEE;

  explicit Font(Assets& assets);

  void load(const Table& dataset);  // after the mods
  void setFrame(int frame);         // option `frame`: 1 and up, in editions that have several

  int draw(std::string_view text, float x, float y);                     // in the current colour; answers the width in px
  void drawCode(int code, float x, float y);                             // black; keeps the colour in force
  void drawBox(int tx, int ty, int tw, int th, host::Color paper = {});  // in tiles; may leave any colour

  // The results of both functions are valid until the same one is called again.
  std::span<const uint8_t> encode(std::string_view text);
  struct Span {
    size_t from, to;  // bytes of one glyph
  };
  std::span<const Span> split(std::string_view text);

  static constexpr int advanceOf(int /*code*/) { return 8; }
  std::string_view fitting(std::string_view text, int pixels);  // as much of it as there is room for
  static size_t spansFitting(std::span<const Span> spans, int pixels) { return std::min(spans.size(), size_t(std::max(pixels, 0)) / 8); }

  // Glyphs and tiles lie 16 to a row.
  static host::Quad cell(int n) {
    int row = n / 16;
    return {float(n % 16 * 8), float(row * 8), 8, 8};
  }

  struct Border {
    int tl = BLANK, h = BLANK, tr = BLANK, v = BLANK, bl = BLANK, br = BLANK;
  };
  const Border& border() const { return border_; }

 private:
  struct Glyph {
    std::string text;
    uint8_t code;
  };
  struct Found {
    uint8_t code;
    size_t length;  // bytes
  };
  Found next(std::string_view text) const;
  bool ready();
  void put(int code, float x, float y);

  Assets& assets_;
  host::Graphics* const graphics_;
  Ref<Table> table_;
  int frame_ = 1;
  Border border_;
  std::vector<Glyph> glyphs_;                // by first byte, longest first
  std::array<uint16_t, 257> byFirstByte_{};  // where the glyphs of each byte begin
  uint8_t unknown_ = BLANK;
  Ref<host::Image> sheet_;
  bool tried_ = false;
  std::vector<uint8_t> codes_;
  std::vector<Span> spans_;
  core::Caches::Entry entry_;
};

}  // namespace render
