// A name, letter by letter: of somebody, or of a box. It has the letters that the edition's font has.
#include "gen3/screens/make.hpp"

namespace gen3 {
namespace {

constexpr int COLUMNS = 10, ROWS = 4, BUTTONS = 3;
constexpr std::string_view PAGES[] = {"ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÜÀÁÇÈÉÊÍÑÒÓÙ", "abcdefghijklmnopqrstuvwxyzäöüàáçèéêíñòóùß",
                                      "0123456789!?.,-/:&+=()…“”‘’♂♀ "};
enum Button { PAGE, DELETE, OK };

struct Template {
  std::string_view id, title;
  int maxLen;
};
constexpr Template TEMPLATES[] = {{"PLAYER", core::Strings::source("YOUR NAME?"), 7},
                                  {"RIVAL", core::Strings::source("RIVAL'S NAME?"), 7},
                                  {"DEZ", core::Strings::source("NICKNAME?"), 10},
                                  {"CAUGHT_DEZ", core::Strings::source("NICKNAME?"), 10},
                                  {"BOX", core::Strings::source("BOX NAME?"), 8}};

const Template& templateOf(const Value& options) {
  for (const Template& row : TEMPLATES)
    if (options["template"] == row.id) return row;
  return TEMPLATES[0];
}

struct Naming final : Screen {
  Naming(Game& game, const Value& options)
      : Screen(game, "naming", options, Kind::Page),
        template_(templateOf(options)),
        most_(size_t(std::clamp(options["maxLen"].whole(template_.maxLen), 1, 16))) {
    for (size_t page = 0; page < pages_.size(); ++page) fill(pages_[page], PAGES[page]);
  }

  void step() override {
    const std::string_view way = direction.step(*game.input);
    if (!way.empty()) move(way);
    if (pressed("select")) turn();
    if (pressed("start")) row_ = ROWS, column_ = COLUMNS - 1;  // on OK
    if (pressed("b")) rubOut();
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    if (row_ < ROWS) return write();
    const int button = buttonAt(column_);
    if (button == PAGE) turn();
    if (button == DELETE) rubOut();
    if (button == OK) answer();
  }

  void paint() override {
    backdrop(7);
    box({1, 0, 28, 6});
    text(options["title"].isText() ? options["title"].text() : game.strings.lookup(template_.title), 3, 1);
    for (size_t i = 0; i < most_; ++i) {
      const float x = 72 + 12 * float(i);
      if (i < name_.size()) ui.window.printPx(name_[i], x, 22, {});
      ui.graphics->setColor({.38f, .38f, .38f, 1});
      ui.graphics->rectangle(true, {x, i == name_.size() ? 37.f : 38.f, 9, i == name_.size() ? 2.f : 1.f});
      ui.graphics->setColor({});
    }
    box({1, 6, 28, 14});
    const std::vector<std::string>& page = pages_[page_];
    for (int i = 0; i < int(page.size()); ++i) ui.window.printPx(page[size_t(i)], xOf(i % COLUMNS), yOf(i / COLUMNS), {});
    const std::string_view buttons[] = {game.strings.lookup("NEXT PAGE"), game.strings.lookup("BACK"), game.strings.lookup("OK")};
    for (int i = 0; i < BUTTONS; ++i) ui.window.printPx(buttons[i], BUTTON_X[i], yOf(ROWS) + 6, {});
    if (row_ < ROWS)
      ui.window.cursorPx(xOf(column_) - 9, yOf(row_));
    else
      ui.window.cursorPx(BUTTON_X[buttonAt(column_)] - 9, yOf(ROWS) + 6);
  }

 private:
  static constexpr float BUTTON_X[] = {28, 124, 188};
  static float xOf(int column) { return 28 + 20 * float(column); }
  static float yOf(int row) { return 54 + 18 * float(row); }
  static int buttonAt(int column) { return column * BUTTONS / COLUMNS; }

  void fill(std::vector<std::string>& page, std::string_view letters) {
    const bool any = ui.font.has("A");  // without the edition's font every letter will do
    while (!letters.empty() && page.size() < size_t(COLUMNS * ROWS)) {
      size_t bytes = 1;
      while (bytes < letters.size() && (letters[bytes] & 0xC0) == 0x80) ++bytes;
      if (!any || ui.font.has(letters.substr(0, bytes))) page.emplace_back(letters.substr(0, bytes));
      letters.remove_prefix(bytes);
    }
  }
  void turn() { page_ = (page_ + 1) % pages_.size(); }
  void rubOut() {
    if (!name_.empty()) name_.pop_back();
  }
  void move(std::string_view way) {
    if (way == "up") row_ = (row_ + ROWS) % (ROWS + 1);
    if (way == "down") row_ = (row_ + 1) % (ROWS + 1);
    const int step = way == "left" ? -1 : way == "right" ? 1 : 0, from = buttonAt(column_);
    do {
      column_ = (column_ + step + COLUMNS) % COLUMNS;
    } while (step && row_ == ROWS && buttonAt(column_) == from);  // from button to button
  }
  void write() {
    const size_t at = size_t(row_ * COLUMNS + column_);
    if (at >= pages_[page_].size() || name_.size() >= most_) return ui.play("SE_WALL_HIT");
    name_.push_back(pages_[page_][at]);
    if (name_.size() == most_) row_ = ROWS, column_ = COLUMNS - 1;  // nothing more fits
  }
  void answer() {
    std::string name;
    for (const std::string& letter : name_) name += letter;
    const size_t from = name.find_first_not_of(' ');
    finish("onDone", from == name.npos ? options["seed"] : Value(name.substr(from, name.find_last_not_of(' ') - from + 1)));
  }

  const Template& template_;
  const size_t most_;
  std::array<std::vector<std::string>, 3> pages_;
  std::vector<std::string> name_;  // letters
  size_t page_ = 0;
  int row_ = 0, column_ = 0;  // the row below the letters: buttons
};

}  // namespace

void addNaming(Game& game) { add<Naming>(game, "naming"); }

}  // namespace gen3
