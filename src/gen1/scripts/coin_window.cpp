/*
 * Draws a box with the player's money and coins, reading both from the save at each draw so that
 * the figures follow a purchase at once.
 */
#include "gen1/scripts/coin_window.hpp"

namespace gen1 {

FIELDS(CoinWindow, screenId)

void CoinWindow::draw() {
  if (!theme_->graphics) return;
  render::Font& font = theme_->font;
  font.drawBox(11, 0, 9, 7);
  theme_->graphics->setColor({0, 0, 0});
  // Right-aligns at x 152 with 8 pixels a glyph: four glyphs start at 120. Encoded glyphs are
  // counted because "¥" takes more than one byte.
  auto right = [&](const std::string& number, float y) { font.draw(number, 152 - 8 * float(font.encode(number).size()), y); };
  font.draw(game_.strings.lookup("MONEY"), 96, 16);
  right("¥" + numberText(game_.save->get("money").number()), 24);
  font.draw(game_.strings.lookup("COIN"), 96, 32);
  right(numberText(game_.save->get("coins").number()), 40);
  theme_->graphics->setColor({});
}

}  // namespace gen1
