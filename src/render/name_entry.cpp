/*
 * Moves a cursor over a grid of letters with one more row below it, and builds a name from the
 * presses of A. `update` handles one step and tells when the player is done; `name` gives the
 * trimmed result, and `paint` draws the same state. The cursor is kept in cells, which `xOf` and
 * `yOf` turn into tiles.
 */
#include "render/name_entry.hpp"

namespace render {

static constexpr int COLUMNS = 9;
// Each row must hold `COLUMNS` characters, since the cursor indexes it unchecked. The blanks at
// the row ends enter a space.
static constexpr std::string_view UPPER[] = {"ABCDEFGHI", "JKLMNOPQR", "STUVWXYZ ", "*():;[]-?", "!.,'/&+0 ", "123456789"};
static constexpr std::string_view LOWER[] = {"abcdefghi", "jklmnopqr", "stuvwxyz ", "*():;[]-?", "!.,'/&+0 ", "123456789"};
static constexpr int ROWS = int(std::size(UPPER));
static float xOf(int column) { return 2.25f + 1.875f * float(column); }
static float yOf(int row) { return 6.5f + 1.5f * float(row); }

bool NameEntry::update(const core::Input& input) {
  std::string_view way = direction_.step(input);
  if (way == "left") column_ = (column_ + COLUMNS - 1) % COLUMNS;
  if (way == "right") column_ = (column_ + 1) % COLUMNS;
  // There are seven rows with the one below the letters: up from 0 gives 6 % 7 = 6, which is
  // `ROWS`.
  if (way == "up") row_ = (row_ + ROWS) % (ROWS + 1);
  if (way == "down") row_ = (row_ + 1) % (ROWS + 1);
  if (input.wasPressed("select")) lower_ = !lower_;
  if (input.wasPressed("start")) return true;
  if (input.wasPressed("b")) {
    theme_.press();
    if (name_.empty()) return !written_;
    name_.pop_back();
    return false;
  }
  if (!input.wasPressed("a")) return false;
  theme_.press();
  if (row_ == ROWS) {
    // The bottom row has two halves: columns 0 to 3 switch the case, 4 to 8 are END.
    if (column_ >= COLUMNS / 2) return true;
    lower_ = !lower_;
  } else if (name_.size() < most_) {
    name_ += (lower_ ? LOWER : UPPER)[row_][size_t(column_)];
    written_ = true;
    // To END, since no more letters fit.
    if (name_.size() == most_) {
      row_ = ROWS;
      column_ = COLUMNS - 1;
    }
  }
  return false;
}

std::string NameEntry::name() const {
  const size_t from = name_.find_first_not_of(' ');
  return from == std::string::npos ? "" : name_.substr(from, name_.find_last_not_of(' ') - from + 1);
}

void NameEntry::paint() const {
  host::Graphics& g = *theme_.graphics;
  Font& font = theme_.font;
  auto text = [&](std::string_view words, float tx, float ty) { font.draw(words, tx * 8, ty * 8); };
  g.setColor({0, 0, 0, 1});
  // 16 letters begin at tile 3 and end at tile 18; up to 14 letters begin at tile 5.
  const float left = std::min(5.f, 19 - float(most_));  // long names begin further to the left
  text(name_, left, 3);
  // The stroke for the next letter is thicker and starts 1 px higher; a full name has no such
  // stroke.
  for (size_t i = 0; i < most_; ++i)
    g.rectangle(true, {(left + float(i)) * 8, i == name_.size() ? 33.f : 34.f, 7, i == name_.size() ? 2.f : 1.f});
  font.drawBox(0, 5, 20, 13);
  g.setColor({0, 0, 0, 1});
  for (int row = 0; row < ROWS; ++row)
    for (int column = 0; column < COLUMNS; ++column) text((lower_ ? LOWER : UPPER)[row].substr(size_t(column), 1), xOf(column), yOf(row));
  text(theme_.game.strings.lookup(lower_ ? "UPPER" : "lower"), 2, 16);
  text(theme_.game.strings.lookup("END"), 15, 16);
  if (row_ == ROWS)
    font.drawCode(theme_.cursor(), column_ >= COLUMNS / 2 ? 14 * 8 : 8, 16 * 8);
  else
    font.drawCode(theme_.cursor(), (xOf(column_) - 1) * 8, yOf(row_) * 8);
}

}  // namespace render
