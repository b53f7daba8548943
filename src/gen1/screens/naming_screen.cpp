#include "gen1/screens/naming_screen.hpp"

namespace gen1 {

static constexpr int COLUMNS = 9;
static constexpr std::string_view UPPER[] = {"ABCDEFGHI", "JKLMNOPQR", "STUVWXYZ ", "*():;[]-?", "!.,'/&+0 ", "123456789"};
static constexpr std::string_view LOWER[] = {"abcdefghi", "jklmnopqr", "stuvwxyz ", "*():;[]-?", "!.,'/&+0 ", "123456789"};
static constexpr int ROWS = int(std::size(UPPER));
static float xOf(int column) { return 2.25f + 1.875f * float(column); }
static float yOf(int row) { return 6.5f + 1.5f * float(row); }

NamingScreen::NamingScreen(Game& game, const Value& options)
    : Screen(game, "NamingScreen", options["onDone"]),
      title_(options["title"].text()),
      species_(options["dez"]["species"].text()),
      most_(size_t(std::clamp(options["maxLen"].whole(10), 1, 16))) {}

void NamingScreen::update(double) {
  ++step_;
  std::string_view way = direction.step(*game.input);
  if (way == "left") column_ = (column_ + COLUMNS - 1) % COLUMNS;
  if (way == "right") column_ = (column_ + 1) % COLUMNS;
  if (way == "up") row_ = (row_ + ROWS) % (ROWS + 1);
  if (way == "down") row_ = (row_ + 1) % (ROWS + 1);
  if (pressed("select")) lower_ = !lower_;
  if (pressed("start")) return finish();
  if (pressed("b")) {
    theme->press();
    if (name_.empty()) return written_ ? void() : finish();
    return name_.pop_back();
  }
  if (!pressed("a")) return;
  theme->press();
  if (row_ == ROWS) {
    if (column_ >= COLUMNS / 2) return finish();
    lower_ = !lower_;
  } else if (name_.size() < most_) {
    name_ += (lower_ ? LOWER : UPPER)[row_][size_t(column_)];
    written_ = true;
    if (name_.size() == most_) row_ = ROWS, column_ = COLUMNS - 1;  // on END: nothing more fits
  }
}

void NamingScreen::finish() {
  size_t from = name_.find_first_not_of(' ');
  std::string name = from == std::string::npos ? "" : name_.substr(from, name_.find_last_not_of(' ') - from + 1);
  close(name.empty() ? Value() : Value(name));
}

void NamingScreen::paint() {
  if (species_.empty()) {
    text(title_, 1, 1);
  } else {
    icon(species_, 8, 8, step_ / 16 % 2 == 1);
    text(game.dataset["kivvet"][species_]["name"].text(species_), 4, 0.5f);
    text(title_, 4, 1.75f);
  }
  text(name_, 5, 3);
  for (size_t i = 0; i < most_; ++i)
    theme->graphics->rectangle(true, {40 + 8 * float(i), i == name_.size() ? 33.f : 34.f, 7, i == name_.size() ? 2.f : 1.f});
  box(0, 5, 20, 13);
  for (int row = 0; row < ROWS; ++row)
    for (int column = 0; column < COLUMNS; ++column) text((lower_ ? LOWER : UPPER)[row].substr(size_t(column), 1), xOf(column), yOf(row));
  text(game.strings.lookup(lower_ ? "UPPER" : "lower"), 2, 16);
  text(game.strings.lookup("END"), 15, 16);
  if (row_ == ROWS)
    cursor(column_ >= COLUMNS / 2 ? 14 : 1, 16);
  else
    cursor(xOf(column_) - 1, yOf(row_));
}

}  // namespace gen1
