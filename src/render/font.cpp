/*
 * Turns text into glyph codes and draws them as cells of one sheet. `load` sorts the dataset's
 * glyphs and indexes them by first byte; `next` matches the longest glyph at the front of a text,
 * and `encode`, `split` and `draw` step through text with it, so they agree on where a glyph ends.
 * The sheet is fetched late, by `ready`, so codes and widths need no image.
 */
#include "render/font.hpp"

namespace render {
namespace {

// Ink takes the colour it is drawn in; greys of the sheet become thinner ink.
host::ImageData inkOf(host::ImageData sheet) {
  // Red alone stands for the grey: 85 at full alpha gives (255 - 85) * 255 / 255 = 170, and white
  // vanishes.
  for (host::Pixel& pixel : sheet.pixels()) pixel = {255, 255, 255, uint8_t((255 - pixel.r) * pixel.a / 255)};
  return sheet;
}

// At least 1, so that loops over a text move on; UTF-8 continuation bytes are added, so an unknown
// two-byte character is passed over as one.
size_t characterLength(std::string_view text) {
  size_t length = 1;
  while (length < text.size() && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80) ++length;
  return length;
}

}  // namespace

Font::Font(Assets& assets) : assets_(assets), graphics_(assets.graphics) {
  entry_ = assets.services.caches.add({.invalidate =
                                           [this] {
                                             sheet_ = nullptr;
                                             // While this stays true, `ready` does not ask for the
                                             // image again.
                                             tried_ = false;
                                           },
                                       .release = {}});
}

void Font::load(const Table& dataset) {
  table_ = dataset.get("font").table();
  sheet_ = nullptr;
  tried_ = false;
  glyphs_.clear();
  unknown_ = BLANK;
  // A code has to fit into a byte, and an empty text has no first byte to sort by; such entries
  // are skipped.
  if (Table* chars = table_ ? table_->get("chars").table() : nullptr)
    for (const auto& [text, code] : *chars)
      if (int n = code.whole(-1); text.isText() && !text.text().empty() && n >= 0 && n < 256) {
        glyphs_.push_back({std::string(text.text()), uint8_t(n)});
        if (text == "?") unknown_ = uint8_t(n);
      }
  // The negative length puts "ab" before "a", so the first hit in `next` is the longest.
  auto order = [](const Glyph& glyph) { return std::pair(uint8_t(glyph.text[0]), -int(glyph.text.size())); };
  std::stable_sort(glyphs_.begin(), glyphs_.end(), [&](const Glyph& a, const Glyph& b) { return order(a) < order(b); });
  // Each entry is the first glyph whose first byte is not smaller. With glyphs on 'A', 'A' and
  // 'C', the entries of 'A' to 'D' are 0, 2, 2, 3: 'B' has an empty range. The 257th entry closes
  // the range of byte 255.
  for (size_t byte = 0, at = 0; byte < byFirstByte_.size(); ++byte) {
    while (at < glyphs_.size() && uint8_t(glyphs_[at].text[0]) < byte) ++at;
    byFirstByte_[byte] = uint16_t(at);
  }
  // The chosen frame outlives a reload, but its codes come from the new table.
  setFrame(frame_);
}

void Font::setFrame(int frame) {
  frame_ = frame;
  if (!table_) return;
  Value codes = table_->get("frames")[frame];
  if (!codes.isTable()) codes = table_->get("border");
  // A missing piece becomes `BLANK`, which `put` leaves out.
  auto code = [&](const char* key) { return std::clamp(codes[key].whole(BLANK), 0, 255); };
  border_ = {code("tl"), code("h"), code("tr"), code("v"), code("bl"), code("br")};
}

Font::Found Font::next(std::string_view text) const {
  auto first = static_cast<unsigned char>(text[0]);
  for (size_t i = byFirstByte_[first]; i < byFirstByte_[first + 1]; ++i)
    if (text.starts_with(glyphs_[i].text)) return {glyphs_[i].code, glyphs_[i].text.size()};
  // Here `text` must not be empty. A space without a glyph is blank, anything else unknown takes
  // the code of "?".
  return {first == ' ' ? uint8_t(BLANK) : unknown_, characterLength(text)};
}

std::span<const uint8_t> Font::encode(std::string_view text) {
  codes_.clear();
  while (!text.empty()) {
    Found found = next(text);
    codes_.push_back(found.code);
    text.remove_prefix(found.length);
  }
  return codes_;
}

std::span<const Font::Span> Font::split(std::string_view text) {
  spans_.clear();
  for (size_t at = 0; at < text.size(); at = spans_.back().to) spans_.push_back({at, at + next(text.substr(at)).length});
  return spans_;
}

std::string_view Font::fitting(std::string_view text, int pixels) {
  // Refills `spans_`, so an earlier result of `split` is gone. 20 px hold two glyphs, and the cut
  // falls between glyphs.
  size_t count = spansFitting(split(text), pixels);
  return count ? text.substr(0, spans_[count - 1].to) : std::string_view();
}

bool Font::ready() {
  if (!tried_ && graphics_ && table_) {
    // Set before the attempt, so a sheet that cannot be had is not asked for at every draw.
    tried_ = true;
    if (auto sheet = assets_.imageData(table_->get("image").text())) sheet_ = graphics_->newImage(inkOf(std::move(*sheet)));
  }
  return bool(sheet_);
}

void Font::put(int code, float x, float y) {
  if (code == BLANK) return;
  graphics_->draw(sheet_, cell(code), x, y);
}

int Font::draw(std::string_view text, float x, float y) {
  bool visible = ready();
  int width = 0;
  while (!text.empty()) {
    Found found = next(text);
    if (visible) put(found.code, x + float(width), y);
    width += advanceOf(found.code);
    text.remove_prefix(found.length);
  }
  return width;
}

void Font::drawCode(int code, float x, float y) {
  if (!ready()) return;
  host::Color before = graphics_->color();
  graphics_->setColor({0, 0, 0, before.a});
  put(code, x, y);
  graphics_->setColor(before);
}

void Font::drawBox(int tx, int ty, int tw, int th, host::Color paper) {
  if (!graphics_) return;
  // `right` and `bottom` are where the last column and row begin: tx = 2 and tw = 5 give 16 and
  // 48, with edges at 24, 32 and 40 between the corners.
  float left = float(tx * 8), top = float(ty * 8), right = left + float(tw * 8 - 8), bottom = top + float(th * 8 - 8);
  graphics_->setColor(paper);
  graphics_->rectangle(true, {left, top, float(tw * 8), float(th * 8)});
  if (!ready()) return;
  graphics_->setColor({0, 0, 0});
  for (float x = left + 8; x < right; x += 8) {
    put(border_.h, x, top);
    put(border_.h, x, bottom);
  }
  for (float y = top + 8; y < bottom; y += 8) {
    put(border_.v, left, y);
    put(border_.v, right, y);
  }
  put(border_.tl, left, top);
  put(border_.tr, right, top);
  put(border_.bl, left, bottom);
  put(border_.br, right, bottom);
}

}  // namespace render
