/*
 * Passes input to a chat that it only refers to, and paints that chat's state. step() is where the
 * chat changes, and it finishes the screen once update() returns false; painting only reads. Later
 * drawing covers earlier drawing, so the page list, the message and the yes/no question come after
 * the log and the keys.
 */
#include "link/union_chat.hpp"

#include "gen3/screens/dez_draw.hpp"

namespace links {

void UnionChat::step() {
  chat_.handleInput(*game.input);
  if (!chat_.update()) finish("onClose");
}

Value UnionChat::pointsAt() const {
  return chat_.lines.empty() ? Value() : Value(chat_.lines.back().name + ": " + chat_.lines.back().text);
}

void UnionChat::paintKeys() const {
  constexpr float PITCH = 11, TOP = 30;
  const gen3::DezDraw draw{game, ui};
  const bool phrases = chat_.page == Chat::REGISTER;
  // The panel moves left by 1.5 for each unit of slide: at 10 its edge goes from 6 to -9.
  const float left = 6 - float(chat_.slide) * 1.5f, width = phrases ? 82 : 62;
  draw.fill(gen3::Tints::DIM, {left - 2, 26, width + 6, 114}, 4);
  for (int row = 0; row < Chat::ROWS; ++row) {
    const float y = TOP + PITCH * float(row);
    if (phrases) {
      if (row == chat_.row) draw.fill(gen3::Tints::LIT, {left, y - 1, width, PITCH}, 2);
      draw.smallFitted(chat_.registered[size_t(row)], left + 3, y - 2, int(width) - 4);
      continue;
    }
    const chat::Tokens& keys = chat_.keys(row);
    for (size_t column = 0; column < keys.size() && column < Chat::COLUMNS; ++column) {
      const float x = left + 12 * float(column);
      if (row == chat_.row && int(column) == chat_.column) draw.fill(gen3::Tints::LIT, {x, y - 1, 12, PITCH}, 2);
      draw.small(keys[column], x + 3, y - 2);
    }
  }
}

void UnionChat::paint() {
  constexpr float LOG = 94, PITCH = 12;
  const gen3::DezDraw draw{game, ui};
  backdrop(0);
  header(game.strings.lookup("CHAT"), game.strings.lookup("START: SEND"));
  draw.fill({1, 1, 1, .85f}, {LOG - 4, 26, 146, 114}, 4);
  // A scroll of 15 is one full line of 12, so 5 shifts the log down by 4.
  float y = 28 + float(chat_.scroll) * PITCH / 15;
  for (const Chat::Line& line : chat_.lines) {
    draw.smallFitted(line.name.empty() ? line.text : line.name + ": " + line.text, LOG, y, 138);
    y += PITCH;
  }
  paintKeys();
  draw.fill({1, 1, 1, 1}, {4, 143, 232, 14}, 3);
  // The underscore marks the place of the next character, and disappears once the buffer is full.
  draw.small(chat::joined(chat_.buffer) + (chat_.buffer.size() < chat::MAX_LENGTH ? "_" : ""), 10, 143);

  static constexpr const char* PAGES[] = {"UPPER", "LOWER", "PICTURES", "PHRASES", "BACK"};
  if (chat_.swap) {
    box({10, 5, 11, 10});
    for (int i = 0; i < 5; ++i) draw.small(game.strings.lookup(PAGES[i]), 102, 46 + 13 * float(i));
    ui.window.cursorPx(91, 43 + 13 * float(*chat_.swap));
  }
  if (!chat_.message.empty()) {
    ui.chrome.dialogueFrame();
    draw.lines(chat_.message, 16, 120, 206, 2);
  }
  if (!chat_.yesNo) return;
  box({23, 8, 7, 6});
  for (bool yes : {true, false}) draw.small(game.strings.lookup(yes ? "YES" : "NO"), 204, yes ? 72 : 88);
  // An optional that holds false still shows the box, with the cursor at NO; only an empty one
  // hides it.
  ui.window.cursorPx(192, *chat_.yesNo ? 69 : 85);
}

}  // namespace links
