/*
 * Shows the cable club's lobby as a list and passes the player's choices to the shared
 * `CableEntry`, which holds rows, title and cursor and decides when the page closes.
 */
#include "link/cable_lobby.hpp"

#include "gen3/screens/dez_draw.hpp"

namespace links {

void CableLobby::step() {
  if (!entry_.isOpen()) return finish("onClose");
  const size_t rows = entry_.rows().size();
  const std::string_view way = direction.step(*game.input);
  if (rows && (way == "up" || way == "down")) {
    // Adding `rows - 1` goes one up without taking the unsigned cursor below zero: with 4 rows, 0
    // becomes (0 + 3) % 4 = 3.
    entry_.cursor = (entry_.cursor + (way == "up" ? rows - 1 : 1)) % rows;
    ui.play("SE_SELECT");
  }
  // The list may have become shorter since the last step.
  if (entry_.cursor >= rows) entry_.cursor = 0;
  if (pressed("a")) {
    ui.play("SE_SELECT");
    entry_.select(entry_.cursor);
  } else if (pressed("b")) {
    ui.play("SE_SELECT");
    entry_.cancel();
  }
}

Value CableLobby::pointsAt() const {
  const std::vector<CableEntry::Row> rows = entry_.rows();
  return entry_.cursor < rows.size() && !rows[entry_.cursor].disabled ? Value(rows[entry_.cursor].id) : Value();
}

void CableLobby::paint() {
  constexpr int SHOWN = 7;
  if (!entry_.isOpen()) return;  // the desk's clerk speaks already; the page closes afterwards
  const gen3::DezDraw draw{game, ui};
  const std::vector<CableEntry::Row> rows = entry_.rows();
  // Scrolls just far enough to keep the cursor on the last visible line: cursor 9 gives 3, so rows
  // 3 to 9 are shown.
  const size_t first = entry_.cursor >= SHOWN ? entry_.cursor - SHOWN + 1 : 0;
  box({4, 1, 22, 18});
  draw.small(entry_.title(), 44, 16);
  if (rows.empty()) return draw.small(game.strings("Please wait…"), 52, 40);
  for (size_t i = first; i < std::min(rows.size(), first + SHOWN); ++i) {
    const float y = 36 + 15 * float(i - first);
    if (i == entry_.cursor) ui.window.cursorPx(42, y - 3);
    draw.small(rows[i].disabled ? "(" + rows[i].label + ")" : rows[i].label, 54, y);
  }
  if (rows.back().id == "start" && rows.back().disabled) draw.small(game.strings("The others choose JOIN GROUP."), 44, 128);
}

}  // namespace links
