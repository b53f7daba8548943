/*
 * Moves a cursor over six labels in two columns of three and hands the pick to onPick. Without a
 * callback the cursor still moves, but A and B do nothing.
 */
#include "gen1/scripts/status_board.hpp"

namespace gen1 {

FIELDS(StatusBoard, screenId, isMenu, col, row)

static constexpr int QUIT = 6;

StatusBoard::StatusBoard(Game& game) : game_(game), theme_(&render::Theme::of(game)) {
  screenId = "StatusBoard";
  isMenu = true;
}

void StatusBoard::update(double) {
  const core::Input& input = *game_.input;
  bool b = input.wasPressed("b");
  if (input.wasPressed("up")) {
    row = std::max(1, row - 1);
  } else if (input.wasPressed("down")) {
    row = std::min(3, row + 1);
  } else if (input.wasPressed("left") || input.wasPressed("right")) {
    col = input.wasPressed("left") ? 1 : 2;
  } else if ((b || input.wasPressed("a")) && onPick) {
    theme_->press();
    // onPick is emptied before it runs, so a pick is reported once and the handler may set a new
    // callback. Column 2, row 3 gives (2 - 1) * 3 + 3 = 6, which is QUIT and goes out as 0, like
    // B.
    std::exchange(onPick, nullptr)(b || selection() == QUIT ? 0 : selection());
  }
}

void StatusBoard::draw() {
  if (!theme_->graphics) return;
  static constexpr std::string_view LABELS[] = {" SLP", " PSN", " PAR", " BRN", " FRZ", " QUIT"};
  render::Font& font = theme_->font;
  font.drawBox(0, 0, 12, 8);
  theme_->graphics->setColor({0, 0, 0});
  // Index 4 lands at x 48, y 16 + 16 * 1 = 32, where the cursor stands for column 2, row 2.
  for (int i = 0; i < QUIT; ++i) font.draw(LABELS[i], i < 3 ? 8 : 48, float(16 + 16 * (i % 3)));
  font.drawCode(theme_->cursor(), col == 1 ? 8 : 48, float(16 * row));
  theme_->graphics->setColor({});
}

}  // namespace gen1
