// What a font knows of its letters: measures at once, pictures when they are first drawn.
#pragma once

#include <string>
#include <unordered_map>

#include "base/function_ref.hpp"
#include "host/graphics.hpp"

using FT_Library = struct FT_LibraryRec_*;
using FT_Face = struct FT_FaceRec_*;

namespace host {

std::string_view shippedTypeface();

// The next letter of a UTF-8 text and its length in bytes; broken bytes read as U+FFFD, one each.
std::pair<char32_t, int> letterAt(std::string_view text, size_t at);

struct Font::Glyphs {
  struct Glyph {
    float advance = 0;        // units, as all here
    float left = 0, top = 0;  // place of the picture, from the pen and the top of the line
    float width = 0, height = 0;
    Quad part;      // px of its page
    int page = -1;  // none: nothing to draw
    bool pictured = false;
  };

  Glyphs(std::string_view file, const Options& options);
  ~Glyphs();
  Glyphs(const Glyphs&) = delete;

  Glyph& glyph(char32_t letter);
  const Glyph& pictured(char32_t letter, Graphics& graphics);
  float width(std::string_view line);
  // One call for each line: at line breaks, and between words where `width` would be passed.
  void lines(std::string_view text, float width, FunctionRef<void(std::string_view)> line);

  Options options;
  float lineHeight = 0;
  bool usable = false;
  std::vector<Ref<Image>> pages;

 private:
  void measure(char32_t letter, Glyph& glyph);
  void draw(char32_t letter, Glyph& glyph, Graphics& graphics);
  bool reserve(int width, int height, Graphics& graphics);
  bool load(char32_t letter, bool render);

  std::string file_;
  FT_Library library_ = nullptr;
  FT_Face face_ = nullptr;
  float ascent_ = 0;
  std::array<Glyph, 128> common_;
  std::unordered_map<char32_t, Glyph> rare_;
  int x_ = 0, y_ = 0, rowHeight_ = 0;  // where the next letter goes on the last page
};

}  // namespace host
