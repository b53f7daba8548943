/*
 * Draws boxes, texts and small marks, with plain shapes where a picture is missing. Cells are
 * turned into pixels first, and each way of printing ends in printPx. Code that sets a drawing
 * colour puts the old one back, because the colour belongs to the graphics and later drawing would
 * inherit it. Without graphics the frames, the cursor and the arrow do nothing.
 */
#include "gen3/video/window.hpp"

namespace gen3 {

static constexpr float TILE = 8;
static constexpr host::Color PAPER{.97f, .97f, .97f, 1}, EDGE{.25f, .32f, .45f, 1}, INK{.38f, .38f, .38f, 1};

// Corners are drawn as they are, edges repeat, and the middle is one colour, stretched. All in the current drawing colour, so that pages
// can dim what is not chosen.
void Gen3Chrome::frame(std::string_view name, int type, const BoxPlace& place) {
  if (!graphics_ || place.w < 2 || place.h < 2) return;
  const float x = float(place.x) * TILE, y = float(place.y) * TILE, w = float(place.w) * TILE, h = float(place.h) * TILE;
  const UiSheet& sheet = pictures_.sheet("chrome", name);
  const host::Color before = graphics_->color();
  if (!sheet.image) {
    graphics_->setColor(EDGE);
    graphics_->rectangle(true, {x + 1, y + 1, w - 2, h - 2}, 3);
    graphics_->setColor(PAPER);
    graphics_->rectangle(true, {x + 3, y + 3, w - 6, h - 6}, 2);
    return graphics_->setColor(before);
  }
  const host::Quad all = sheet.frame(type);
  // Column and row pick one of the 3 by 3 tiles of the chosen style, whose place in the sheet is
  // already in the quad.
  auto tile = [&](int column, int row, float toX, float toY, float wide = 1, float high = 1) {
    graphics_->draw(sheet.image, {all.x + float(column) * TILE, all.y + float(row) * TILE, TILE, TILE}, toX, toY, {.sx = wide, .sy = high});
  };
  const float right = x + w - TILE, bottom = y + h - TILE;
  // For the message box, 30 by 6 cells, the one middle tile is stretched 28 by 4, and the right
  // edge lies at 240 - 8 = 232.
  tile(1, 1, x + TILE, y + TILE, float(place.w - 2), float(place.h - 2));
  for (float across = x + TILE; across < right; across += TILE) {
    tile(1, 0, across, y);
    tile(1, 2, across, bottom);
  }
  for (float down = y + TILE; down < bottom; down += TILE) {
    tile(0, 1, x, down);
    tile(2, 1, right, down);
  }
  tile(0, 0, x, y);
  tile(2, 0, right, y);
  tile(0, 2, x, bottom);
  tile(2, 2, right, bottom);
  graphics_->setColor(before);
}

void Window::printPx(std::string_view text, float x, float y, const Style& style) {
  const render::KestmarFont::Options options{style.small, style.colors};
  // The end is included, so an empty text or one that ends in a break still gets its empty last
  // row. When no break is left, from goes one past the size and the loop ends.
  for (size_t from = 0; from <= text.size(); y += 2 * TILE) {
    const size_t to = std::min(text.find('\n', from), text.size());
    font_.draw(text.substr(from, to - from), x, y, options);
    from = to + 1;
  }
}

void Window::printRight(std::string_view text, float tx, float ty, const Style& style) {
  // All rows of a text with breaks start at this same x, so it suits a single row: column 29 and a
  // width of 30 start at 232 - 30 = 202.
  printPx(text, tx * TILE - float(font_.measure(text, style.small)), ty * TILE, style);
}

void Window::printMiddle(std::string_view text, float y, const Style& style) {
  // Rounded down to a whole pixel: a width of 75 gives 82.5, so the text starts at 82.
  printPx(text, std::floor((240 - float(font_.measure(text, style.small))) / 2), y, style);
}

void Window::cursorPx(float x, float y) {
  // The listed picture wins; the triangle below is drawn only when there is none.
  if (!graphics_ || pictures_.draw("chrome", "cursor", x, y)) return;
  const host::Color before = graphics_->color();
  graphics_->setColor(INK);
  const float corners[] = {x + 1, y + 3, x + 6, y + 7.5f, x + 1, y + 12};
  graphics_->polygon(true, corners);
  graphics_->setColor(before);
}

void Window::drawMoreArrow(float x, float y, bool below) {
  if (!graphics_) return;
  const host::Color before = graphics_->color();
  graphics_->setColor({.85f, .2f, .2f, 1});
  // Both directions fill the same five pixels of height: with y 100, the flat side is at 100 and
  // the tip at 105, or the other way round.
  const float flat = below ? y : y + 5, tip = below ? y + 5 : y;
  const float corners[] = {x, flat, x + 9, flat, x + 4.5f, tip};
  graphics_->polygon(true, corners);
  graphics_->setColor(before);
}

}  // namespace gen3
