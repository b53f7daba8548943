// The naming page, for people, creatures and boxes. It offers the letters that the edition's font has.
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"

namespace gen3 {
namespace {

// One page shows 10 * 4 = 40 letters; the three buttons share one more row below them.
constexpr int KEY_COLUMNS = 10, KEY_ROWS = 4, BUTTONS = 3;
constexpr std::string_view ALPHABETS[] = {"ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÜÀÁÇÈÉÊÍÑÒÓÙ", "abcdefghijklmnopqrstuvwxyzäöüàáçèéêíñòóùß",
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

// Returns a reference into the constant table, which the naming screen keeps; an unknown or absent
// id falls back to the first row, PLAYER.
const Template& templateOf(const Value& options) {
  for (const Template& row : TEMPLATES)
    if (options["template"] == row.id) return row;
  return TEMPLATES[0];
}

// Collects a name letter by letter. The cursor walks a grid of letters plus a row of buttons; its
// column stays a letter column even on the buttons, and buttonAt() turns it into one of the three.
struct Naming final : Screen {
  Naming(Game& game, const Value& options)
      : Screen(game, "naming", options, Kind::Page),
        template_(templateOf(options)),
        most_(size_t(std::clamp(options["maxLen"].whole(template_.maxLen), 1, 16))) {
    // Without creature data there is no species name, and the title falls back to the template's
    // unless the caller gave one.
    const auto species = game.kivvet ? game.kivvet->name(options["species"].whole()) : std::nullopt;
    title_ = options["title"].isText()               ? std::string(options["title"].text())
             : options["species"].whole() && species ? game.strings("%s'S NICKNAME?", *species)
                                                     : std::string(game.strings.lookup(template_.title));
    for (size_t page = 0; page < pages_.size(); ++page) fill(pages_[page], ALPHABETS[page]);
  }

  void step() override {
    const std::string_view way = direction.step(*game.input);
    if (!way.empty()) move(way);
    if (pressed("select")) nextAlphabet();
    // Moves the cursor to OK.
    if (pressed("start")) {
      row_ = KEY_ROWS;
      column_ = KEY_COLUMNS - 1;
      ui.play("SE_SELECT");
    }
    if (pressed("b")) deleteLetter();
    // A is handled last, so it acts on the cursor as direction, SELECT and START have left it in
    // this same step.
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    if (row_ < KEY_ROWS) return write();
    const int button = buttonAt(column_);
    if (button == PAGE) nextAlphabet();
    if (button == DELETE) deleteLetter();
    if (button == OK) answer();
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(7);
    box({1, 0, 28, 6});
    paintSubject(draw);
    draw.small(title_, 56, 8);
    for (size_t i = 0; i < most_; ++i) {
      const float x = 56 + 12 * float(i);
      // The line under the next free place is thicker and blinks every 16 steps; a full name has
      // no next place.
      const bool next = i == name_.size();
      if (i < name_.size()) ui.window.printPx(name_[i], x, 20, {});
      if (!next || game.logicStep / 16 % 2 == 0) draw.fill({.38f, .42f, .5f, 1}, {x, next ? 36.f : 37.f, 9, next ? 2.f : 1.f});
    }
    box({1, 6, 28, 14});
    const auto [lightX, lightY] = light_.to(row_ < KEY_ROWS ? xOf(column_) - 5 : BUTTON_X[buttonAt(column_)] - 8,
                                            row_ < KEY_ROWS ? yOf(row_) : yOf(KEY_ROWS) + 6, game.logicStep);
    const std::string_view buttons[] = {game.strings.lookup("PAGE"), game.strings.lookup("BACK"), game.strings.lookup("OK")};
    // On the buttons the light is as wide as the label plus 8 px on each side, which matches the 8
    // px taken off its x.
    const float lit = row_ < KEY_ROWS ? 18 : float(ui.font.measure(buttons[buttonAt(column_)], false)) + 16;
    draw.fill(Tints::LIT, {lightX, lightY, lit, 16}, 4);
    const std::vector<std::string>& page = pages_[page_];
    for (int i = 0; i < int(page.size()); ++i) ui.window.printPx(page[size_t(i)], xOf(i % KEY_COLUMNS), yOf(i / KEY_COLUMNS), {});
    for (int i = 0; i < BUTTONS; ++i) ui.window.printPx(buttons[i], BUTTON_X[i], yOf(KEY_ROWS) + 6, {});
  }

 private:
  static constexpr float BUTTON_X[] = {34, 104, 174};
  static float xOf(int column) { return 28 + 20 * float(column); }
  static float yOf(int row) { return 54 + 18 * float(row); }
  // Splits ten columns among three buttons: 0 to 3 give 0, 4 to 6 give 1 (6 * 3 / 10 = 1), and 7
  // to 9 give 2.
  static int buttonAt(int column) { return column * BUTTONS / KEY_COLUMNS; }

  void fill(std::vector<std::string>& page, std::string_view letters) {
    const bool any = ui.font.has("A");  // without the edition's font every letter is offered
    while (!letters.empty() && page.size() < size_t(KEY_COLUMNS) * KEY_ROWS) {
      // Counts the bytes of one UTF-8 letter: the bytes after the first look like 10xxxxxx, so Ä
      // takes two and … takes three.
      size_t bytes = 1;
      while (bytes < letters.size() && (letters[bytes] & 0xC0) == 0x80) ++bytes;
      // Letters missing from the font are skipped and the rest close up, so no cell in the middle
      // stays empty.
      if (!any || ui.font.has(letters.substr(0, bytes))) page.emplace_back(letters.substr(0, bytes));
      letters.remove_prefix(bytes);
    }
  }
  // Draws who or what gets the name.
  void paintSubject(const DezDraw& draw) {
    const int species = options["species"].whole(), frame = game.logicStep / 12 % 2;
    draw.disc(Tints::DIM, 34, 26, 17, 15);
    if (species) return draw.icon(species, 18, 6, frame);
    if (template_.id == "BOX") return draw.item(DezDraw::BALL, 22, 13 - float(frame));
    const UiSheet& players = ui.pictures.sheet("common", "players");
    if (!players.image || template_.id != "PLAYER") return ui.window.printPx("?", 31, 18, {});
    // The caller's gender wins; without one the session's is used.
    host::Quad head = players.frame(options["gender"].whole(Value(game.session)["gender"].whole()));
    // The head alone, without shoulders.
    head.x += 14;
    head.w = 32;
    head.h = 28;
    ui.graphics->draw(players.image, head, 18, 11);
  }

  void nextAlphabet() {
    page_ = (page_ + 1) % pages_.size();
    ui.play("SE_CARD");
  }
  void deleteLetter() {
    ui.play(name_.empty() ? "SE_WALL_HIT" : "SE_SELECT");
    // Each entry is a whole letter, so one pop doesn't cut a letter of several bytes.
    if (!name_.empty()) name_.pop_back();
  }
  void move(std::string_view way) {
    ui.play("SE_SELECT");
    // The button row counts as a fifth row: up from row 0 gives (0 + 4) % 5 = 4.
    if (way == "up") row_ = (row_ + KEY_ROWS) % (KEY_ROWS + 1);
    if (way == "down") row_ = (row_ + 1) % (KEY_ROWS + 1);
    const int step = way == "left" ? -1 : way == "right" ? 1 : 0, from = buttonAt(column_);
    do {
      // Runs once on the letters. On the buttons, right from column 5 passes 6, which is the same
      // button, and stops at 7.
      column_ = (column_ + step + KEY_COLUMNS) % KEY_COLUMNS;
    } while (step && row_ == KEY_ROWS && buttonAt(column_) == from);  // moves from button to button, not from cell to cell
  }
  void write() {
    const size_t at = size_t(row_) * KEY_COLUMNS + size_t(column_);
    // Short pages leave cells without a letter, which are refused like a letter too many.
    if (at >= pages_[page_].size() || name_.size() >= most_) return ui.play("SE_WALL_HIT");
    name_.push_back(pages_[page_][at]);
    // Nothing more fits.
    if (name_.size() == most_) {
      row_ = KEY_ROWS;
      column_ = KEY_COLUMNS - 1;
    }
  }
  void answer() {
    std::string name;
    for (const std::string& letter : name_) name += letter;
    const size_t from = name.find_first_not_of(' ');
    // Spaces around the name are cut, those inside stay: "  ANN " keeps positions 2 to 4. A name
    // of nothing but spaces, or no name, answers with the seed.
    const Value given = from == name.npos ? options["seed"] : Value(name.substr(from, name.find_last_not_of(' ') - from + 1));
    if (!options["sentToPc"].truthy()) return finish("onDone", given);
    // The message comes first and onDone after it, with the same name that the message showed.
    say(game.strings("%s was sent to the PC.", std::string(given.text())), [this, given] { finish("onDone", given); });
  }

  const Template& template_;
  const size_t most_;
  std::array<std::vector<std::string>, 3> pages_;
  std::vector<std::string> name_;  // letters
  std::string title_;
  size_t page_ = 0;
  Glide light_;
  int row_ = 0, column_ = 0;  // the row below the letters: buttons
};

}  // namespace

void addNaming(Game& game) { add<Naming>(game, "naming"); }

}  // namespace gen3
