/*
 * Moves a cursor through a list and paints the part of it around the chosen row, while the caller
 * writes each row's words.
 */
#include "gen3/screens/list_view.hpp"

namespace gen3 {

bool ListView::moveCursor(const Ui& ui, std::string_view way, bool turnsPages) {
  const int before = row;
  // Up and down wrap: with 5 rows, up from row 0 gives (0 + 4) % 5 = 4. Page turns below stop at
  // the ends instead.
  if (way == "up" || way == "down") row = (row + (way == "up" ? count - 1 : 1)) % count;
  if (turnsPages && (way == "left" || way == "right")) row = std::clamp(row + (way == "left" ? -shown : shown), 0, count - 1);
  if (row == before) return false;
  ui.play("SE_SELECT");
  return true;
}

void ListView::paint(const DezDraw& draw, const Look& look, FunctionRef<void(int, float)> words) const {
  const int top = first(), end = std::min(count, top + shown);
  for (int i = top; i < end; ++i) {
    const float y = look.y + look.pitch * float(i - top);
    if (i == row) {
      draw.fill(Tints::LIT, {look.x, y - 1, look.w, std::min(look.pitch, 13.f)}, 2);
      draw.ui.window.cursorPx(look.x + 1, y - 3);
    }
    words(i, y);
  }
  // The arrows blink, 16 steps shown and 16 hidden.
  if (draw.game.logicStep / 16 % 2) return;
  const float middle = look.x + look.w / 2 - 4;
  if (top > 0) draw.ui.window.drawMoreArrow(middle, look.y - 7, false);
  if (end < count) draw.ui.window.drawMoreArrow(middle, look.y + look.pitch * float(shown), true);
}

}  // namespace gen3
