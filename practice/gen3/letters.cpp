/*
 * Makes the large and the small font of the game out of 8 × 8 letters from an older sheet. A
 * letter is measured for its ink, joined with its new code and, where there is one, its small
 * drawing, and kept in a map that is built on first use. Text measuring, the width tables and the
 * drawn sheets read that same map, so a letter is drawn as wide as it is counted. Printing into
 * pictures goes byte by byte, while measuring goes by UTF-8 characters.
 */
#include "practice/gen3/letters.hpp"

#include <functional>
#include <stdexcept>

#include "practice/gen3/small_letters.hpp"

namespace practice::gen3 {
namespace {

struct Letter {
  std::string_view text;
  int code;
  std::string_view like = {};  // has the same drawing as that one
};
// Digits and plain letters follow by themselves.
constexpr Letter LETTERS3[] = {
    {" ", 0x00},      {"!", 0xAB}, {"?", 0xAC}, {".", 0xAD},      {"-", 0xAE},      {"·", 0xAF},      {"…", 0xB0}, {"“", 0xB1},
    {"”", 0xB2},      {"‘", 0xB3}, {"’", 0xB4}, {"'", 0xB4, "’"}, {"♂", 0xB5},      {"♀", 0xB6},      {"¥", 0xB7}, {",", 0xB8},
    {"×", 0xB9},      {"/", 0xBA}, {"▶", 0xEF}, {":", 0xF0},      {"Ä", 0xF1},      {"Ö", 0xF2},      {"Ü", 0xF3}, {"ä", 0xF4},
    {"ö", 0xF5},      {"ü", 0xF6}, {"Í", 0x5A}, {"â", 0x68},      {"í", 0x6F},      {"&", 0x2D},      {"+", 0x2E}, {"=", 0x35},
    {";", 0x36},      {"%", 0x5B}, {"(", 0x5C}, {")", 0x5D},      {"▲", 0x79},      {"▼", 0x7A},      {"À", 0x01}, {"Á", 0x02},
    {"Â", 0x03},      {"Ç", 0x04}, {"È", 0x05}, {"É", 0x06},      {"Ê", 0x07},      {"Ë", 0x08, "E"}, {"Ì", 0x09}, {"Î", 0x0B, "I"},
    {"Ï", 0x0C, "I"}, {"Ò", 0x0D}, {"Ó", 0x0E}, {"Ô", 0x0F},      {"Œ", 0x10, "O"}, {"Ù", 0x12},      {"Ú", 0x13}, {"Û", 0x14, "U"},
    {"Ñ", 0x15},      {"ß", 0x16}, {"à", 0x17}, {"ç", 0x19},      {"è", 0x1A},      {"é", 0x1B},      {"ê", 0x1C}, {"ë", 0x1D},
    {"ì", 0x1E},      {"î", 0x20}, {"ï", 0x21}, {"ò", 0x22},      {"ó", 0x23},      {"ô", 0x24},      {"œ", 0x25}, {"ù", 0x26},
    {"ú", 0x27},      {"û", 0x28}, {"ñ", 0x29}, {"º", 0x2A},      {"ª", 0x2B},
};
// BLANK is the width of a glyph without ink, and also what the width tables hold for codes without
// a letter.
constexpr int BLANK = 4, GLYPHS = 512;

struct Glyph {
  int code = 0, left = 0, width = BLANK;  // where its ink begins in the old cell; with the gap behind it
  int old = ' ';
  Picture small;  // empty: the large one serves there too
  // A small drawing gets one column of gap. Without one the large width stays, except that the
  // space shrinks from 4 to 3.
  int smallWidth() const { return small.width ? small.width + 1 : old == ' ' ? BLANK - 1 : width; }
};

// Counts the bytes of the first UTF-8 character: those after the first look like 10xxxxxx, so "A"
// gives 1 and "…" gives 3. Empty text would give 1 too, so the loops that call this stop before
// that.
size_t letterSize(std::string_view text) {
  size_t size = 1;
  while (size < text.size() && (text[size] & 0xC0) == 0x80) ++size;
  return size;
}

// Text that is not in LETTERS counts as its own first byte, so it must not be empty.
int oldCode(std::string_view text) {
  for (const FontCode& letter : LETTERS)
    if (letter.text == text) return letter.code;
  return static_cast<unsigned char>(text[0]);
}

const Picture& sheet() {
  static const Picture drawn = practice::letters();
  return drawn;
}

Glyph measured(std::string_view text, int code, std::string_view like) {
  Glyph glyph{code, 0, BLANK, oldCode(like.empty() ? text : like)};
  int left = 8, right = -1;
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < 8; ++x)
      if (sheet().at(glyph.old % 16 * 8 + x, glyph.old / 16 * 8 + y)) {
        left = std::min(left, x);
        right = std::max(right, x);
      }
  // Without ink, right is still -1 and the glyph keeps BLANK. Ink in columns 1 to 5 gives left 1
  // and width 6, five of ink and one of gap.
  if (right >= 0) {
    glyph.left = left;
    glyph.width = right - left + 2;
  }
  return glyph;
}

using Glyphs = std::map<std::string, Glyph, std::less<>>;

// Cuts drawings that stand side by side in text and hands them out one by one, in the order of
// row.letters. The first character of the rows is dropped, and a row must be as long as the first
// one.
template <class F>
void eachOf(const SmallLetters& row, F&& use) {
  const std::string_view rows = row.rows.substr(1);
  const size_t line = rows.find('\n') + 1;
  size_t from = 0;
  for (std::string_view left = row.letters; !left.empty(); left.remove_prefix(letterSize(left))) {
    // A space in the top row ends a letter, so no drawing may have a space there; its empty pixels
    // need another sign. The last letter ends at the line break.
    const size_t to = std::min(rows.find(' ', from), line - 1);
    Picture made(int(to - from), int((rows.size() + 1) / line));
    for (int y = 0; y < made.height; ++y)
      for (int x = 0; x < made.width; ++x) made.set(x, y, rows.at(size_t(y) * line + from + size_t(x)) == '#');
    use(std::string(left.substr(0, letterSize(left))), made);
    from = to + 1;
  }
}

// Small drawings are added last because at() needs the letter to be there already; one without a
// code throws. The runs count codes upwards: 'A' is 0xBB, 'B' is 0xBC.
const Glyphs& glyphs() {
  static const auto known = [] {
    Glyphs made;
    for (const Letter& letter : LETTERS3) made.emplace(letter.text, measured(letter.text, letter.code, letter.like));
    auto run = [&](char first, char last, int code) {
      for (char c = first; c <= last; ++c, ++code) made.emplace(std::string(1, c), measured(std::string_view(&c, 1), code, {}));
    };
    run('0', '9', 0xA1);
    run('A', 'Z', 0xBB);
    run('a', 'z', 0xD5);
    for (const SmallLetters& row : SMALL_LETTERS)
      eachOf(row, [&](const std::string& letter, const Picture& small) { made.at(letter).small = small; });
    return made;
  }();
  return known;
}

// One sheet of 16 × 32 cells: the ink, or its shadow one pixel to the right and below.
Picture glyphSheet(bool shadow, bool small) {
  Picture made(256, GLYPHS / 16 * 16);
  for (const auto& [text, glyph] : glyphs()) {
    const bool own = small && glyph.small.width;
    // Code 0xBB is column 11 of row 11, so its cell starts at 176, 176. The large letter then
    // begins at row 180, the small drawing at 178, and a large one standing in for it at 177.
    const int left = glyph.code % 16 * 16, top = glyph.code / 16 * 16 + (own ? 2 : small ? 1 : 4);
    // The bounds keep ink of neighbouring cells in the old sheet out, since the shadow asks for x
    // - 1 and y - 1, and the ninth row lies below the old cell.
    auto ink = [&](int x, int y) {
      if (own) return glyph.small.at(x, y) != 0;
      x += glyph.left;
      return x >= 0 && x < 8 && y >= 0 && y < 8 && sheet().at(glyph.old % 16 * 8 + x, glyph.old / 16 * 8 + y) != 0;
    };
    for (int y = 0; y < 9; ++y) {
      for (int x = 0; x < (small ? glyph.smallWidth() : glyph.width); ++x) {
        // Ink at 2, 3 shades 3, 3 and 3, 4, unless there is ink there too. The gap column leaves
        // room for the shadow of the last ink column.
        bool here = ink(x, y), before = ink(x - 1, y - 1) || ink(x - 1, y);
        if (shadow ? before && !here : here) made.set(left + x, top + y, 1);
      }
    }
  }
  return made;
}

}  // namespace

int widthOf(std::string_view text) {
  int width = 0;
  while (!text.empty()) {
    // A slot runs to its closing brace and counts with a fixed width. A brace that is never closed
    // is looked up as a letter and throws.
    if (size_t end = text.find('}'); text[0] == '{' && end != std::string_view::npos) {
      width += text.starts_with("{STRVAR") ? 72 : 48;
      text.remove_prefix(end + 1);
      continue;
    }
    const size_t size = letterSize(text);
    auto found = glyphs().find(text.substr(0, size));
    if (found == glyphs().end()) throw std::runtime_error("no letter for: " + std::string(text));
    width += found->second.width;
    text.remove_prefix(size);
  }
  return width;
}

static void print(Picture& to, int middle, int y, std::string_view text, uint8_t tone, const std::function<const Picture&(char)>& drawn) {
  // Starts at -1 because the gap behind the last letter does not count: widths 3 and 5 make 9, and
  // printing starts 4 left of the middle.
  int width = -1;
  for (char c : text) width += drawn(c).width + 1;
  int x = middle - width / 2;
  for (char c : text) {
    const Picture& letter = drawn(c);
    for (int dy = 0; dy < letter.height; ++dy)
      for (int dx = 0; dx < letter.width; ++dx)
        if (letter.at(dx, dy)) to.set(x + dx, y + dy, tone);
    x += letter.width + 1;
  }
}

void printSmall(Picture& to, int middle, int y, std::string_view text, uint8_t tone) {
  // The lookup is by single byte, so only ASCII can be found here; at() throws for the rest.
  print(to, middle, y, text, tone, [](char c) -> const Picture& { return glyphs().at(std::string(1, c)).small; });
}

void printTiny(Picture& to, int middle, int y, std::string_view text, uint8_t tone) {
  static const auto known = [] {
    std::map<std::string, Picture> made;
    eachOf(TINY_LETTERS, [&](const std::string& letter, const Picture& tiny) { made[letter] = tiny; });
    return made;
  }();
  print(to, middle, y, text, tone, [](char c) -> const Picture& { return known.at(std::string(1, c)); });
}

void writeLetters(Cartridge& cartridge) {
  auto chars = table(), widths = table(), small = table();
  // The defaults must come before the letters, or they would wipe out the measured widths.
  for (int code = 0; code < GLYPHS; ++code) {
    widths->set(code, BLANK);
    small->set(code, BLANK);
  }
  for (const auto& [text, glyph] : glyphs()) {
    chars->set(std::string_view(text), glyph.code);
    widths->set(glyph.code, glyph.width);
    small->set(glyph.code, glyph.smallWidth());
  }
  const std::string folder = "data/generated/gba/font/";
  cartridge.data(folder + "fonts.tdat",
                 table({{"chars", chars}, {"normal", table({{"widths", widths}})}, {"small", table({{"widths", small}})}}));
  const std::vector<uint16_t> white = {0, 0x7FFF};
  for (auto [name, small] : {std::pair{"normal", false}, {"small", true}}) {
    cartridge.sheet(folder + name + "_fg.rgba", glyphSheet(false, small), white);
    cartridge.sheet(folder + name + "_sh.rgba", glyphSheet(true, small), white);
  }
}

}  // namespace practice::gen3
