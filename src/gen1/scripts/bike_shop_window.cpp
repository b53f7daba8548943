/*
 * Shows the bicycle with its price above the clerk's words and reports the choice once through
 * `onChoose`. The constructor keeps the last page of the pitch, which `draw` repeats in the text
 * box below. Until `onChoose` is set, `update` ignores the keys.
 */
#include "gen1/scripts/bike_shop_window.hpp"

#include <algorithm>

#include "core/ids/gen1_items.hpp"

namespace gen1 {

FIELDS(BikeShopWindow, screenId, isMenu, index)

BikeShopWindow::BikeShopWindow(Game& game, std::string_view pitch) : game_(game), theme_(&render::Theme::of(game)) {
  screenId = "BikeShopWindow";
  isMenu = true;
  // The page that the clerk's text box ended with stays below.
  const render::BoxPlace place = theme_->textBox();
  // Without a set width, the box's width less its two border columns is used. Lines take two rows
  // each: a box 6 high holds 2.
  const int columns = theme_->textColumns() ? theme_->textColumns() : place.tw - 2;
  footer = render::TextBox::paginate(theme_->font, render::TextBox::substitute(game, pitch), columns, std::max(place.th / 2 - 1, 1))
               .back()
               .lines;
}

void BikeShopWindow::update(double) {
  if (!onChoose) return;
  const core::Input& input = *game_.input;
  bool a = input.wasPressed("a"), b = input.wasPressed("b");
  if (input.wasPressed("up")) {
    index = 1;
  } else if (input.wasPressed("down")) {
    index = 2;
  } else if (a || b) {
    theme_->press();
    // Emptied before the call, so the answer can't be given twice. B means no, whichever row is
    // marked and even if A is pressed too.
    std::exchange(onChoose, nullptr)(!b && index == 1);
  }
}

void BikeShopWindow::draw() {
  if (!theme_->graphics) return;
  render::Font& font = theme_->font;
  auto ink = [&] { theme_->graphics->setColor({0, 0, 0}); };
  font.drawBox(0, 0, 17, 6);
  ink();
  font.draw(game_.dataset["items"][items::BICYCLE]["name"].text("BICYCLE"), 16, 16);
  font.draw("¥1000000", 64, 24);
  font.draw(game_.strings.lookup("CANCEL"), 16, 32);
  font.drawCode(theme_->cursor(), 8, index == 1 ? 16 : 32);
  render::BoxPlace place = theme_->textBox();
  font.drawBox(place.tx, place.ty, place.tw, place.th);
  ink();
  for (size_t i = 0; i < footer.size(); ++i) font.draw(footer[i], float(place.tx + 1) * 8, float(place.ty + 2 * int(i) + 2) * 8);
  theme_->graphics->setColor({});
}

}  // namespace gen1
