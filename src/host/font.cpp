/*
 * Measures text, breaks it into lines and keeps pictures of its letters on texture pages, with
 * FreeType reading the typeface. `Font` is a thin shell around `Glyphs`. Measuring needs only
 * advances, which are cached by letter; `pictured` adds the bitmap when a letter is first drawn
 * and copies it onto a page. FreeType works in window px, and results are divided by `density` to
 * give units. The face holds one loaded glyph at a time, so each `load` replaces the one before.
 */
#include "host/font.hpp"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "host/font_glyphs.hpp"

namespace host {
namespace {

constexpr int PAGE = 512;  // px
constexpr char32_t REPLACEMENT = 0xFFFD;

}  // namespace

// The first byte gives the length and each later one adds six bits: E2 82 AC gives 2, then 0x82,
// then 0x20AC. Overlong forms, surrogates and values above 0x10FFFF are refused. A refused
// sequence moves on by one byte only, so a good letter right after it is still found. `at` must
// lie inside the text.
std::pair<char32_t, int> letterAt(std::string_view text, size_t at) {
  uint8_t first = text[at];
  if (first < 0x80) return {first, 1};
  int length = first >= 0xF0 && first < 0xF5 ? 4 : first >= 0xE0 && first < 0xF0 ? 3 : first >= 0xC2 && first < 0xE0 ? 2 : 0;
  if (length == 0 || at + length > text.size()) return {REPLACEMENT, 1};
  char32_t letter = first & (0x7F >> length);
  for (int i = 1; i < length; ++i) {
    uint8_t next = text[at + i];
    if ((next & 0xC0) != 0x80) return {REPLACEMENT, 1};
    letter = letter << 6 | (next & 0x3F);
  }
  constexpr std::array<char32_t, 5> SHORTEST{0, 0, 0x80, 0x800, 0x10000};
  if (letter < SHORTEST[length] || letter > 0x10FFFF || (letter >= 0xD800 && letter < 0xE000)) return {REPLACEMENT, 1};
  return {letter, length};
}

Font::Glyphs::Glyphs(std::string_view file, const Options& wanted) : options(wanted), file_(file) {
  options.density = options.density > 0 ? std::min(options.density, 16.f) : 1;
  options.size = options.size > 0 ? std::min(options.size, 1000 / options.density) : 12;
  // FreeType makes no copy and reads these bytes as long as the face lives, hence the member
  // `file_`.
  std::string_view bytes = file_.empty() ? shippedTypeface() : std::string_view(file_);
  if (FT_Init_FreeType(&library_)) return;
  if (FT_New_Memory_Face(library_, reinterpret_cast<const FT_Byte*>(bytes.data()), FT_Long(bytes.size()), 0, &face_)) return;
  // At 72 dpi a point is a px, counted in 64ths: size 12 at density 2 gives 1536, which is 24 px.
  if (FT_Set_Char_Size(face_, 0, FT_F26Dot6(std::lround(options.size * options.density * 64)), 72, 72)) return;
  const auto& metrics = face_->size->metrics;
  ascent_ = std::round(float(metrics.ascender) / 64) / options.density;
  lineHeight = std::round(float(metrics.height) / 64) / options.density;
  usable = true;
}

Font::Glyphs::~Glyphs() {
  if (library_) FT_Done_FreeType(library_);
}

Font::Glyphs::Glyph& Font::Glyphs::glyph(char32_t letter) {
  if (letter < common_.size()) {
    Glyph& known = common_[letter];
    // An advance of 0 stands for not measured yet; control characters stay at 0 and are tried
    // again.
    if (known.advance == 0) measure(letter, known);
    return known;
  }
  auto [at, fresh] = rare_.try_emplace(letter);
  if (fresh) measure(letter, at->second);
  return at->second;
}

bool Font::Glyphs::load(char32_t letter, bool render) {
  FT_Int32 how = options.mono ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_LIGHT;
  if (render) how |= FT_LOAD_RENDER | (options.mono ? FT_LOAD_MONOCHROME : 0);
  unsigned index = FT_Get_Char_Index(face_, letter);
  // A letter that the typeface lacks becomes U+FFFD, or glyph 0 if that is lacking too.
  if (index == 0) index = FT_Get_Char_Index(face_, REPLACEMENT);
  return FT_Load_Glyph(face_, index, how) == 0;
}

// Advances are rounded to whole px, so that every letter of a line is equally sharp.
void Font::Glyphs::measure(char32_t letter, Glyph& glyph) {
  if (letter < ' ' && letter != '\t') return;
  if (load(letter == '\t' ? U' ' : letter, false)) glyph.advance = std::round(float(face_->glyph->advance.x) / 64) / options.density;
}

const Font::Glyphs::Glyph& Font::Glyphs::pictured(char32_t letter, Graphics& graphics) {
  // Dead pages take their pictures with them, but the measures stay good. `reserve` starts afresh
  // once `pages` is empty.
  if (!pages.empty() && !pages.front()->alive()) {
    pages.clear();
    for (Glyph& known : common_) known.pictured = false;
    for (auto& [code, known] : rare_) known.pictured = false;
  }
  Glyph& wanted = glyph(letter);
  if (!wanted.pictured) draw(letter, wanted, graphics);
  return wanted;
}

bool Font::Glyphs::reserve(int width, int height, Graphics& graphics) {
  if (!pages.empty() && x_ + width > PAGE) {
    x_ = 0;
    y_ += rowHeight_;
    rowHeight_ = 0;
  }
  if (pages.empty() || y_ + height > PAGE) {
    // Transparent white, so that filtering at the rim fades without darkening.
    auto page = graphics.newImage(ImageData(std::max(PAGE, width), std::max(PAGE, height), {255, 255, 255, 0}));
    if (!page) return false;
    page->setFilter(options.linear ? Filter::Linear : Filter::Nearest);
    pages.push_back(page);
    x_ = y_ = rowHeight_ = 0;
  }
  return true;
}

void Font::Glyphs::draw(char32_t letter, Glyph& glyph, Graphics& graphics) {
  // Set before anything can fail, so that a letter without a picture is not tried at each drawing.
  glyph.pictured = true;
  glyph.page = -1;
  if (letter <= ' ' || !load(letter, true)) return;
  const FT_Bitmap& bitmap = face_->glyph->bitmap;
  int width = int(bitmap.width), height = int(bitmap.rows);
  // The extra px to the right and below keeps linear filtering from mixing in a neighbour.
  if (width == 0 || height == 0 || !reserve(width + 1, height + 1, graphics)) return;
  ImageData picture(width, height);
  for (int y = 0; y < height; ++y) {
    const uint8_t* row = bitmap.buffer + ptrdiff_t(y) * bitmap.pitch;
    for (int x = 0; x < width; ++x) {
      bool bits = bitmap.pixel_mode == FT_PIXEL_MODE_MONO;
      // One-bit rows hold the leftmost px in the highest bit: x = 10 is bit 5 of byte 1.
      picture.row(y)[x] = {255, 255, 255, bits ? uint8_t(row[x / 8] >> (7 - x % 8) & 1 ? 255 : 0) : row[x]};
    }
  }
  pages.back()->replace(picture, x_, y_);
  glyph.page = int(pages.size()) - 1;
  glyph.part = {float(x_), float(y_), float(width), float(height)};
  glyph.left = float(face_->glyph->bitmap_left) / options.density;
  // FreeType counts up from the baseline, `top` down from the top of the line: at density 1,
  // ascent 15 and a bitmap top of 11 give 4.
  glyph.top = ascent_ - float(face_->glyph->bitmap_top) / options.density;
  glyph.width = float(width) / options.density;
  glyph.height = float(height) / options.density;
  x_ += width + 1;
  rowHeight_ = std::max(rowHeight_, height + 1);
}

float Font::Glyphs::width(std::string_view line) {
  float width = 0;
  for (size_t at = 0; at < line.size();) {
    auto [letter, length] = letterAt(line, at);
    width += glyph(letter).advance;
    at += length;
  }
  return width;
}

// With letters and spaces 1 wide, "aa bb" at width 4 passes the limit at the last b, goes back to
// `space` = 2, reports "aa" and starts again at 3. A word wider than the line is cut, but a line
// takes at least one letter, so the loop moves on. Spaces alone cause no break. The views point
// into `text`.
void Font::Glyphs::lines(std::string_view text, float width, FunctionRef<void(std::string_view)> line) {
  size_t start = 0, space = 0;  // `space`: where the last word before `at` ended; `start`: nowhere yet
  float used = 0;
  for (size_t at = 0; at < text.size();) {
    auto [letter, length] = letterAt(text, at);
    if (letter == '\n') {
      line(text.substr(start, at - start));
      start = space = at + 1;
      used = 0;
    } else if (letter == ' ') {
      if (at > start && text[at - 1] != ' ') space = at;
      used += glyph(letter).advance;
    } else {
      used += glyph(letter).advance;
      if (used > width && at > start) {
        size_t end = space > start ? space : at;
        line(text.substr(start, end - start));
        // The letter at `at` is no space, so this finds one; the spaces at the break are dropped.
        start = text.find_first_not_of(' ', end);
        space = at = start;
        used = 0;
        continue;
      }
    }
    at += length;
  }
  line(text.substr(start));
}

Font::Font() = default;
Font::~Font() = default;

Result<Ref<Font>> Font::make(std::string_view file, Options options) {
  Ref<Font> font(new Font);
  font->glyphs_ = std::make_unique<Glyphs>(file, options);
  if (!font->glyphs_->usable) return fail("not a font file");
  return font;
}

float Font::width(std::string_view text) const {
  float widest = 0;
  for (size_t start = 0; start <= text.size();) {
    size_t end = std::min(text.find('\n', start), text.size());
    widest = std::max(widest, glyphs_->width(text.substr(start, end - start)));
    start = end + 1;
  }
  return widest;
}

float Font::height() const { return glyphs_->lineHeight; }

std::vector<std::string> Font::wrap(std::string_view text, float width) const {
  std::vector<std::string> lines;
  glyphs_->lines(text, width, [&](std::string_view line) { lines.emplace_back(line); });
  return lines;
}

}  // namespace host
