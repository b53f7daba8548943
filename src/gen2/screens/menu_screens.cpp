// The screens of the game itself: START, saving, options, names.
#include "core/option_rows.hpp"
#include "gen2/screens/add_screens.hpp"
#include "gen2/screens/page.hpp"
#include "gen2/session/dialogue.hpp"
#include "render/key_capture.hpp"
#include "render/name_entry.hpp"
#include "render/renderer.hpp"
#include "save/save_data.hpp"

namespace gen2 {
namespace {

// The rows depend on the progress of the game, so a choice is known by its id and not by its
// number. QUIT and EXIT are handled here; the others are reported with onChoose, which doesn't
// finish the menu.
struct StartMenu final : Page {
  StartMenu(core::Game& game, const Value& options) : Page(game, "Gen2StartMenu", options, false) { isMenu = true; }
  void enter(Args) override {
    theme->play("Sfx_Menu");
    // Without a world each event counts as not reached, and the rows that need one are left out.
    const World* world = worldOf(game);
    auto has = [&](std::string_view event) { return world && world->has(event); };
    if (has("EVENT_GOT_KIVDEX")) add("kivdex", "KIVDEX");
    if (party().length() > 0) add("kivvet", "KIVVET");
    add("pack", "PACK");
    if (has("EVENT_GOT_KIVGEAR")) add("kivgear", "GEAR");
    // Added directly, because add() would look the player's name up among the game's strings.
    rows_.push_back({"status", std::string(game.save->get("player")["name"].text("?"))});
    add("save", "SAVE");
    add("option", "OPTION");
    const Value mods = game.modStatus, loaded = mods["loaded"], errors = mods["errors"];  // failed mods, too: players look here then
    if ((loaded.isTable() && loaded.table()->length() > 0) || (errors.isTable() && errors.table()->length() > 0)) add("mods", "MODS");
    add("quit", "QUIT");
    add("exit", "EXIT");
    // The remembered row may lie beyond a list that is shorter now, hence the clamp. With nothing
    // remembered it is row 1.
    index_ = std::clamp(game.save->get("startMenuRow").whole(1), 1, int(rows_.size()));
  }
  void update(double) override {
    const std::string_view way = direction.step(*game.input);
    if (way == "up") index_ = index_ > 1 ? index_ - 1 : int(rows_.size());
    if (way == "down") index_ = index_ < int(rows_.size()) ? index_ + 1 : 1;
    // Kept in the save, so the next menu opens on the same row.
    game.save->set("startMenuRow", index_);
    if (pressed("b") || pressed("start")) return leave();
    if (!pressed("a")) return;
    theme->press();
    const std::string& id = rows_[size_t(index_ - 1)].id;
    if (id == "exit") return leave();
    if (id == "quit")
      return ask(game.strings("Back to the title?\fWhat is not saved\nis lost."),
                 [&game = game](bool yes) {  // this menu may be destroyed by then
                   if (yes) game.returnToTitle();
                 });
    tell("onChoose", id);
  }
  void paint() override {
    // Rows are 1.5 tiles apart, and whole numbers drop the half: seven rows give 21 / 2 + 3 = 13.
    box(10, 0, 10, int(rows_.size()) * 3 / 2 + 3);
    for (size_t i = 0; i < rows_.size(); ++i) text(rows_[i].label, 12, 1.5f + 1.5f * float(i));
    cursor(11, 1.5f + 1.5f * float(index_ - 1), covered());
  }

 private:
  struct Row {
    std::string id, label;
  };
  void add(const char* id, const char* label) { rows_.push_back({id, game.strings(label)}); }
  void leave() {
    theme->press();
    finish("onClose");
  }
  std::vector<Row> rows_;
  int index_ = 1;
};

// Fades into white or out of it, and leaves the stack before it calls back.
struct MenuFade final : Page {
  // At least one step, because draw() divides by steps_.
  MenuFade(core::Game& game, const Value& options)
      : Page(game, "Gen2MenuFade", options, false), steps_(std::max(1, this->options["white"]["frames"].whole(8))) {}
  void update(double) override {
    if (++step_ < steps_) return;
    // The stack may hold the last reference to this fade, so kept keeps it alive until finish()
    // has run.
    const Ref<core::ScreenState> kept(this);
    core::leave(*game.stack, this);
    finish("onDone");
  }
  void draw() override {
    if (!game.renderer) return;
    // The opacity of the white: with eight steps, step 2 gives 0.25 for "out" and 0.75 for the
    // other way.
    const float part = std::min(1.f, float(step_) / float(steps_));
    game.renderer->fade = host::Color{1, 1, 1, options["kind"] == "out" ? part : 1 - part};
  }

 private:
  int steps_, step_ = 0;
};

// The dialogue does the work, and onDone follows whether the game was saved, could not be saved or
// the player said no. The summary behind it appears only if a save table was passed.
struct SaveMenu final : Page {
  SaveMenu(core::Game& game, const Value& options) : Page(game, "Gen2SaveMenu", options, false) {}
  void enter(Args) override {
    // The lambda uses this screen after enter() has returned, so kept holds it for as long as the
    // dialogue runs.
    Dialogue::start(game, [this, kept = Ref<core::ScreenState>(this)](Dialogue& talk) {
      save(talk);
      finish("onDone");
    });
  }
  void paint() override {
    const Value save = options["save"];
    if (!save.isTable()) return;
    auto [name, summary] = game.services.saves->slotSummary(*save.table());
    box(4, 0, 16, 12);  // as far as the question below it, so that nothing of the start menu looks out
    text(name, 5, 2);
    text(game.strings("BADGES"), 5, 4.5f);
    textRight(std::to_string(summary.badges), 19, 4.5f);
    text(game.strings("KIVDEX"), 5, 7);
    textRight(std::to_string(summary.dexCount), 19, 7);
    text(game.strings("TIME"), 5, 9.5f);
    textRight(summary.timeText, 19, 9.5f);
  }

 private:
  void save(Dialogue& talk) {
    const core::Strings& strings = game.strings;
    if (!talk.ask(strings("Would you like to\nsave the game?"))) return;
    // If the file holds a different game, a second yes is needed, and that game is replaced before
    // the writer runs. Without a save table this step is skipped.
    if (const Table* record = options["save"].table(); record && game.services.saves->previousFileDiffers(*record)) {
      if (!talk.ask(strings("There is another\ngame here.\fShall it be\nreplaced?"))) return;
      game.services.saves->replacePreviousGame(*record);
    }
    // The writing itself is the caller's: its first result must be true, and anything else counts
    // as a failure, with the second result as the reason.
    const Results written = tell("writer");
    if (written[0].is(true)) return talk.say(strings("{PLAYER} saved\nthe game."), "Sfx_Save");
    talk.say(strings("The game could\nnot be saved.\f%s", written[1].text(strings("A mod does not\nallow it."))));
  }
};

// Serves for nicknames and for other texts: with a creature in the options the head of the page
// shows its icon and name, otherwise the title.
struct NamingScreen final : Page {
  NamingScreen(core::Game& game, const Value& options)
      : Page(game, "Gen2NamingScreen", options), board_(*theme, size_t(std::max(1, this->options["maxLen"].whole(10)))) {}
  void update(double) override {
    ++step_;
    if (!board_.update(*game.input)) return;
    const std::string name = board_.name();
    // Nothing typed gives the default option. Letters::write() passes none and takes the empty
    // text as a refusal.
    finish("onDone", name.empty() ? options["default"] : Value(name));
  }
  void paint() override {
    if (Ref<Dez> dez = Dez::from(options["dez"])) {
      icon(dez->species, 8, 8, step_ / 16 % 2 == 1);
      text(dez->name, 4, 0.5f);
      text(game.strings("NICKNAME?"), 4, 1.75f);
    } else {
      text(options["title"].text(), 1, 1);
    }
    board_.paint();
  }

 private:
  render::NameEntry board_;
  int step_ = 0;
};

// --- options: this generation's own, then those of the machine

struct Choice {
  // placeOf() compares this with the stored option and change() writes it back, so its type must
  // be the one the options hold.
  Value value;
  const char* label;
};
struct OwnRow {
  const char *key, *title;
  std::vector<Choice> choices;
};
// The order here is the order on the page, and the first choice of a row is also the one shown for
// an unknown value. A key listed here hides the machine's option of the same key. Built at the
// first call and shared from then on.
const std::vector<OwnRow>& ownRows() {
  static const std::vector<OwnRow> ROWS = {
      {"textSpeed", "TEXT SPEED", {{1, "FAST"}, {3, "MID"}, {5, "SLOW"}}},
      {"battleScene", "BATTLE SCENE", {{true, "ON"}, {false, "OFF"}}},
      {"battleStyle", "BATTLE STYLE", {{"shift", "SHIFT"}, {"set", "SET"}}},
      {"battleBg", "AROUND BATTLES", {{"white", "WHITE"}, {"black", "BLACK"}, {"world", "WORLD"}}},
      {"sound", "SOUND", {{"MONO", "MONO"}, {"STEREO", "STEREO"}}},
      {"frame",
       "FRAME",
       {{1, "TYPE 1"}, {2, "TYPE 2"}, {3, "TYPE 3"}, {4, "TYPE 4"}, {5, "TYPE 5"}, {6, "TYPE 6"}, {7, "TYPE 7"}, {8, "TYPE 8"}}},
      {"color", "COLOURS", {{"gbc", "OWN"}, {"og", "GREY"}, {"og_inv", "GREY INV."}, {"classic", "GREEN"}}},
  };
  return ROWS;
}

// Titles that are short enough for the page; other options keep their own.
constexpr std::pair<std::string_view, const char*> MACHINE_TITLES[] = {
    {"fpsCap", "FRAMES A SECOND"},
    {"logicClock", "GAME CLOCK"},
    {"dateFormat", "DATE"},
    {"timeFormat", "TIME"},
    {"videoMode", "WINDOW"},
    {"vsync", "VERTICAL SYNC"},
    {"faithfulRes", "EXACT SIZE"},
    {"screenPos", "PLACE IN WINDOW"},
    {"performance", "EXTRAS"},
    {"orientation", "TURNED"},
    {"musicVol", "MUSIC"},
    {"sfxVol", "EFFECTS"},
    {"musicFilter", "SOFTER MUSIC"},
    {"audioMode", "OTHER PROGRAMS"},
    {"touchControls", "TOUCH CONTROLS"},
    {"haptics", "VIBRATION"},
    {"hotbar", "QUICK ACTIONS"},
};

// A page of rows with two lines each, and CANCEL below them.
struct TwoLineRows : Page {
  using Page::Page;
  void paint() override {
    box(0, 0, 20, 18);
    // CANCEL is row rows() + 1; it belongs to this page, and subclasses don't count it.
    for (int i = 0; i < VISIBLE && cursor_.top + i <= rows() + 1; ++i) {
      const int row = cursor_.top + i;
      const float y = 1.25f + PITCH * float(i);
      auto fitting = [&](const std::string& words) { return std::string(theme->font.fitting(words, 17 * 8)); };
      text(row > rows() ? game.strings("CANCEL") : fitting(titleOf(row)), 2, y);
      if (row <= rows()) textRight(fitting(labelOf(row)), 19, y + 1.125f);
    }
    cursor(1, 1.25f + PITCH * float(cursor_.index - cursor_.top));
    // Drawn while something lies below the view. With ten rows and CANCEL, top 5 gives 11 <= 11
    // and an arrow; at top 6 CANCEL is in view and the arrow is gone.
    if (cursor_.top + VISIBLE <= rows() + 1) theme->font.drawCode(render::Font::ARROW, 8, 15.5f * 8);
  }

 protected:
  static constexpr int VISIBLE = 6;
  static constexpr float PITCH = 2.625f;
  virtual int rows() const = 0;
  virtual std::string titleOf(int row) const = 0;  // `row`: from 1
  virtual std::string labelOf(int row) const = 0;
  // Also returns the direction, so a subclass can use left and right for itself.
  std::string_view move() {
    const std::string_view way = direction.step(*game.input);
    cursor_.move(way, rows() + 1, VISIBLE, true);
    return way;
  }
  // B leaves from any row, A only from CANCEL. Called after move(), so it judges the row that the
  // cursor has just reached.
  bool leaves() {
    if (!pressed("b") && !(pressed("a") && cursor_.index > rows())) return false;
    theme->press();
    return true;
  }
  render::Cursor cursor_;
};

// The bindings of keys and pad buttons.
struct ControlsMenu final : TwoLineRows {
  ControlsMenu(core::Game& game, const Value& options)
      : TwoLineRows(game, "Gen2ControlsMenu", options), capture_(game, [this] {
          // Applies and writes the options right here, without waiting for the options page to
          // close.
          this->game.applyOptions();
          this->game.writeOptions();
        }) {}
  void exit() override { capture_.stop(); }
  void update(double) override {
    // Has to come first: while a key is awaited, A, B and the directions belong to the capture and
    // must not move or close the page.
    if (capture_.listens()) return capture_.step();
    move();
    // Leaves without a callback: OptionsMenu pushes this page with an empty table and waits for no
    // answer.
    if (leaves()) return core::leave(*game.stack, this);
    if (!pressed("a")) return;
    theme->press();
    if (cursor_.index == rows())
      capture_.forget();
    else
      capture_.begin(actionOf(cursor_.index));
  }

 private:
  // Valid from row 1 to the number of actions. The reset row has no action, so callers test for
  // rows() first; otherwise the index would run past the end.
  static std::string_view actionOf(int row) { return render::KeyCapture::ACTIONS[row - 1].first; }
  int rows() const override { return int(std::size(render::KeyCapture::ACTIONS)) + 1; }
  std::string titleOf(int row) const override {
    if (row == rows()) return game.strings("AS AT FIRST");
    return std::string(game.strings.lookup(render::KeyCapture::ACTIONS[row - 1].second));
  }
  std::string labelOf(int row) const override {
    if (row == rows()) return game.strings("A: RESET");
    return capture_.listensFor(actionOf(row)) ? game.strings("PRESS IT NOW") : capture_.boundTo(actionOf(row), 17);
  }

  render::KeyCapture capture_;
};

// Lists this generation's rows, then the machine's, then CONTROLS. Changes go straight into
// edited_, so CANCEL and B undo nothing: both hand back the table as it is now.
struct OptionsMenu final : TwoLineRows {
  OptionsMenu(core::Game& game, const Value& options)
      : TwoLineRows(game, "Gen2OptionsMenu", options), edited_(this->options["options"].table()) {
    if (!edited_) edited_ = game.options;
    // machine_ keeps the addresses of these rows, so the list must stay in place while the page is
    // open.
    if (const core::OptionRows* rows = game.services.optionRows)
      for (const core::OptionRow& row : rows->all())
        if (std::none_of(ownRows().begin(), ownRows().end(), [&](const OwnRow& own) { return row.key == own.key || row.key == "colors"; }))
          machine_.push_back(&row);
  }
  void update(double) override {
    const std::string_view way = move();
    if (leaves()) return finish("onDone", edited_);
    if (cursor_.index > rows()) return;
    if (cursor_.index == rows()) {
      if (pressed("a")) {
        theme->press();
        game.screens.push(game, "Gen2ControlsMenu", table());
      }
      return;
    }
    if (way == "left" || way == "right" || pressed("a")) change(way == "left" ? -1 : 1);
  }

 private:
  // The last row opens the key bindings.
  int rows() const override { return int(ownRows().size() + machine_.size()) + 1; }
  // Null for an own row and for CONTROLS, which is how callers tell the kinds apart. With seven
  // own rows, row 8 is machine_[0].
  const core::OptionRow* machineRow(int row) const {
    return row > int(ownRows().size()) && row < rows() ? machine_[size_t(row) - ownRows().size() - 1] : nullptr;
  }
  std::string titleOf(int row) const override {
    if (row == rows()) return game.strings("CONTROLS");
    const core::OptionRow* other = machineRow(row);
    if (!other) return game.strings(ownRows()[size_t(row - 1)].title);
    auto shorter = std::ranges::find(MACHINE_TITLES, other->key, &std::pair<std::string_view, const char*>::first);
    return game.strings(shorter == std::end(MACHINE_TITLES) ? other->title.c_str() : shorter->second);
  }
  // A missing or unknown value counts as the first choice: the label shows that one, and change()
  // starts from it.
  size_t placeOf(const OwnRow& row) const {
    const Value& now = edited_->get(std::string_view(row.key));
    for (size_t i = 0; i < row.choices.size(); ++i)
      if (row.choices[i].value == now) return i;
    return 0;
  }
  std::string labelOf(int row) const override {
    if (row == rows()) return game.strings("A: OPEN");
    if (const core::OptionRow* other = machineRow(row)) return other->label(edited_->get(std::string_view(other->key)));
    const OwnRow& own = ownRows()[size_t(row - 1)];
    return game.strings(own.choices[placeOf(own)].label);
  }
  void change(int by) {
    theme->press();
    if (const core::OptionRow* other = machineRow(cursor_.index)) {
      game.services.optionRows->step(*edited_, other->key, by);
      if (other->key == "performance") game.applyPerformanceOptions();
      return;
    }
    const OwnRow& own = ownRows()[size_t(cursor_.index - 1)];
    const size_t count = own.choices.size();
    // For left, by is -1 and wraps as size_t; adding count brings the sum back into range. From
    // the first of three choices, 0 + 3 - 1 = 2 is the last.
    edited_->set(std::string_view(own.key), own.choices[(placeOf(own) + count + size_t(by)) % count].value);
    // The theme gets the new values at once, while the page is still open.
    theme->applyOptions(edited_);
  }

  Ref<Table> edited_;
  std::vector<const core::OptionRow*> machine_;
};

}  // namespace

// These names are how screens are opened: OptionsMenu pushes "Gen2ControlsMenu", and
// Letters::write() opens "Gen2NamingScreen".
void addMenuScreens(Game& game) {
  add<StartMenu>(game, "Gen2StartMenu");
  add<MenuFade>(game, "Gen2MenuFade");
  add<SaveMenu>(game, "Gen2SaveMenu");
  add<NamingScreen>(game, "Gen2NamingScreen");
  add<OptionsMenu>(game, "Gen2OptionsMenu");
  add<ControlsMenu>(game, "Gen2ControlsMenu");
}

}  // namespace gen2
