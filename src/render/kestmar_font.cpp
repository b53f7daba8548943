/*
 * Measures and draws lines of text in two sizes, each letter as a shadow with the letter proper on
 * top. The data is read at first use, through `load`, and again after `invalidate`. `run` is the
 * one walk along a line, shared by `measure` and `draw`, so a measured width matches what is
 * drawn. Commands of three bytes within the text move the pen or set a least width.
 */
#include "render/kestmar_font.hpp"

#include <algorithm>

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "base/table.hpp"

namespace render {

// Both sheets share one image: the shadows begin `GAP` px below the end of the letters.
static constexpr int SHEET = KestmarFont::GLYPHS / 16 * KestmarFont::CELL, GAP = 16, SHADOWS = SHEET + GAP;  // rows of the atlas
static constexpr char COMMAND = '\xFC';                                                                      // never part of a letter

constexpr KestmarFont::Colors KestmarFont::NORMAL{{.38f, .38f, .38f, 1}, {.84f, .84f, .78f, 1}};
constexpr KestmarFont::Colors KestmarFont::WHITE{{1, 1, 1, 1}, {.38f, .38f, .38f, 1}};

// --- the sheets

void KestmarFont::install(Size& size, const Sheets& sheets) {
  // Widths are taken over before anything can fail, so measuring works without graphics or with
  // bad sheets.
  size.widths = sheets.widths;
  // Dropped first, so that after a failure old letters are not drawn with new widths.
  size.atlas = nullptr;
  if (!graphics_) return;
  const auto letters = host::ImageData::raw(CELL * 16, SHEET, sheets.fg), shadows = host::ImageData::raw(CELL * 16, SHEET, sheets.sh);
  if (!letters || !shadows) return Logger::warn("font sheets have the wrong size");
  host::ImageData atlas(CELL * 16, SHADOWS + SHEET);
  atlas.paste(*letters, 0, 0, 0, 0, CELL * 16, SHEET);
  atlas.paste(*shadows, 0, SHADOWS, 0, 0, CELL * 16, SHEET);
  size.atlas = graphics_->newImage(atlas);
}

void KestmarFont::load() {
  // Set before reading, so a missing file is reported once and not at each use.
  loaded_ = true;
  const auto bytes = read_("fonts.tdat");
  const auto read = bytes ? SaveSerializer::decode(*bytes, {.allowArray = true}) : fail("it is missing");
  if (!read) return Logger::warn("the edition's letters cannot be read: %s", read.error());
  codes_.clear();
  // Bounds the search in `first`; at least 1, even without any letters.
  longest_ = 1;
  if (const Table* chars = (*read)->get("chars").table())
    for (const auto& [text, code] : *chars) {
      // The clamp lets `run` index the widths without a check. A later entry for the same text
      // replaces the earlier one.
      codes_.insert_or_assign(std::string(text.text()), std::clamp(code.whole(), 0, GLYPHS - 1));
      longest_ = std::max(longest_, text.text().size());
    }
  for (const char* name : {"normal", "small"}) {
    // "small" is index 1, which matches the bool that `size` indexes with.
    Size& size = sizes_[name[0] == 's'];
    Sheets sheets;
    // A letter without a width gets the full cell.
    for (int code = 0; code < GLYPHS; ++code)
      sheets.widths[size_t(code)] = uint8_t(std::clamp((*read)->get(name)["widths"][code].whole(CELL), 0, CELL));
    if (graphics_) {
      sheets.fg = read_(std::string(name) + "_fg.rgba").value_or("");
      sheets.sh = read_(std::string(name) + "_sh.rgba").value_or("");
    }
    install(size, sheets);
  }
}

const KestmarFont::Size& KestmarFont::size(bool small) {
  if (!loaded_) load();
  return sizes_[small];
}

void KestmarFont::installSheets(const Sheets* normal, const Sheets* small) {
  // Loading later would overwrite the sheets installed here.
  if (!loaded_) load();
  if (normal) install(sizes_[0], *normal);
  if (small) install(sizes_[1], *small);
}

void KestmarFont::invalidate() {
  // Sheets from `installSheets` go as well; the next use returns to the edition's files.
  sizes_ = {};
  loaded_ = false;
}

// --- a line

KestmarFont::Letter KestmarFont::first(std::string_view text) const {
  // Tries the longest piece first: with `longest_` 3 and "ab" left, it looks for two bytes, then
  // one.
  for (size_t bytes = std::min(longest_, text.size()); bytes > 0; --bytes)
    if (auto at = codes_.find(text.substr(0, bytes)); at != codes_.end()) return {at->second, bytes};
  size_t bytes = 1;
  while (bytes < text.size() && (text[bytes] & 0xC0) == 0x80) ++bytes;
  // Unknown text takes code 0 and is skipped by whole UTF-8 characters.
  return {0, bytes};
}

int KestmarFont::run(const Size& size, std::string_view text, FunctionRef<void(int, int)> letter) const {
  int x = 0, width = 0, least = 0;
  while (!text.empty()) {
    // A command cut short at the end of the text is handled as a letter, which still uses up at
    // least one byte.
    if (text[0] == COMMAND && text.size() >= 3) {
      const int value = uint8_t(text[2]);
      if (text[1] == 0x11) x += value;
      // Counted from the start of the line, so the pen can go back as well as forward.
      if (text[1] == 0x12 || text[1] == 0x13) x = value;
      if (text[1] == 0x14) least = value;  // from here on no letter is narrower, until it is 0 again
      text.remove_prefix(3);
    } else {
      const Letter next = first(text);
      letter(next.code, x);
      // With `least` at 8, a letter of 5 px moves the pen by 8 and one of 10 px by 10.
      x += std::max(int(size.widths[size_t(next.code)]), least);
      text.remove_prefix(next.bytes);
    }
    // Keeps the furthest point reached: after 40, a jump back to 10 and a letter of 6 px, the
    // width is still 40.
    width = std::max(width, x);
  }
  return width;
}

int KestmarFont::measure(std::string_view text, bool small) {
  return run(size(small), text, [](int, int) {});
}

int KestmarFont::advance(int code, bool small) { return size(small).widths[size_t(std::clamp(code, 0, GLYPHS - 1))]; }

size_t KestmarFont::letterSize(std::string_view text) {
  if (!loaded_) load();
  if (text.empty()) return 0;
  // A command counts as one unit, so a caller that steps by this size does not cut it apart.
  return text[0] == COMMAND && text.size() >= 3 ? 3 : first(text).bytes;
}

bool KestmarFont::has(std::string_view letter) {
  if (!loaded_) load();
  return codes_.contains(letter);
}

void KestmarFont::paint(const Size& size, int code, float x, float y, bool shadow) {
  // Sixteen cells to a row: code 35 lies in column 3 of row 2.
  const host::Quad cell{float(code % 16 * CELL), float(code / 16 * CELL + (shadow ? SHADOWS : 0)), CELL, CELL};
  graphics_->draw(size.atlas, cell, x, y);
}

void KestmarFont::drawGlyph(int code, float x, float y, const Options& options) {
  const Size& letters = size(options.small);
  if (!graphics_ || !letters.atlas || code < 0 || code >= GLYPHS) return;
  const host::Color before = graphics_->color();
  for (bool shadow : {true, false}) {
    graphics_->setColor(shadow ? options.colors->shadow : options.colors->fg);
    paint(letters, code, x, y, shadow);
  }
  graphics_->setColor(before);
}

void KestmarFont::draw(std::string_view text, float x, float y, const Options& options) {
  const Size& letters = size(options.small);
  if (!graphics_ || !letters.atlas) return;
  const host::Color before = graphics_->color();
  if (options.colors->bg) {
    graphics_->setColor(*options.colors->bg);
    // The background covers the measured width, including gaps made by commands.
    graphics_->rectangle(true, {x, y, float(measure(text, options.small)), CELL});
  }
  // The whole line's shadows come first; letter by letter, a shadow could fall on the letter
  // before it.
  for (bool shadow : {true, false}) {
    graphics_->setColor(shadow ? options.colors->shadow : options.colors->fg);
    run(letters, text, [&](int code, int pen) { paint(letters, code, x + float(pen), y, shadow); });
  }
  graphics_->setColor(before);
}

}  // namespace render
