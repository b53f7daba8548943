/*
 * Draws the box from the typing state that update() leaves behind: frame, lines, blinking arrow
 * and money window. Positions are in cells of 8 px. visibleText() gives the same page as plain
 * strings, with the line being typed in full rather than up to shown_.
 */
#include <charconv>

#include "render/text_box.hpp"

namespace render {

static constexpr BoxPlace MONEY{11, 0, 9, 3};

std::vector<std::string> TextBox::visibleText() const {
  std::vector<std::string> lines;
  if (phase_ == Phase::Turning && !pages_[page_].follows) return lines;
  for (size_t i = 0; i <= line_; ++i) lines.push_back(strip(pages_[page_].lines[i]));
  return lines;
}

void TextBox::drawLine(std::span<const uint16_t> codes, float y, bool arrow) const {
  int column = 0, columns = place_.tw - 2;
  for (uint16_t code : codes) {
    if (code == PAUSE) continue;
    // The limit counts glyphs, so pause marks take no cell.
    if (column == columns - (arrow ? 1 : 0)) return;  // the last cell is the arrow's while it shows
    theme_->font.drawCode(code, float((place_.tx + 1 + column++) * 8), y);
  }
}

void TextBox::drawLines() const {
  float top = float((place_.ty + 2) * 8);
  // With SCROLL at 10, left_ starts at 9; down to 5 the lines stand 8 px below their final place,
  // then they snap into it.
  bool rising = phase_ == Phase::Turning && !leaving_.empty() && left_ >= 5;  // the box scrolls in two goes
  if (rising) drawLine(leaving_, top - 8, false);
  // Only a line in the bottom row gives up a cell for the arrow: at height 6 that is i = 1, as 2 +
  // 4 = 6.
  for (size_t i = 0; i <= line_; ++i)
    drawLine(i < line_ ? std::span(codes_[i]) : std::span(codes_[i]).first(shown_), top + float(i * 16 + (rising ? 8 : 0)),
             waiting && int(i) * 2 + 4 == place_.th);
}

void TextBox::drawMoney() const {
  theme_->font.drawBox(MONEY.tx, MONEY.ty, MONEY.tw, MONEY.th);
  char text[16] = "¥";
  char* digits = text + std::string_view(text).size();
  std::string_view amount(text, size_t(std::to_chars(digits, std::end(text), options_.money()).ptr - text));
  theme_->graphics->setColor({0, 0, 0});
  int columns = int(theme_->font.split(amount).size());
  // Aligned right inside the frame: five glyphs start at column 11 + 9 - 1 - 5 = 14 and end at 18.
  theme_->font.draw(amount, float((MONEY.tx + MONEY.tw - 1 - columns) * 8), float((MONEY.ty + 1) * 8));
}

void TextBox::draw() {
  if (!theme_->graphics || !theme_->shows(*this, true)) return;
  host::Color paper = (theme_->paper ? theme_->paper() : std::nullopt).value_or(host::Color{});
  theme_->font.drawBox(place_.tx, place_.ty, place_.tw, place_.th, paper);
  drawLines();
  if (waiting && blink_ < 30)
    theme_->font.drawCode(Font::ARROW, float((place_.tx + place_.tw - 2) * 8), float((place_.ty + place_.th - 2) * 8));
  bool asked = choice && phase_ == Phase::Staying;
  if (options_.money && (options_.moneyWithChoice ? asked : !options_.moneyOnShown || done)) drawMoney();
  theme_->graphics->setColor({});
}

}  // namespace render
