// The settings, in pages; and the mods. Settings that all games of the program share come from the machine's own rows.
#include "base/format.hpp"
#include "core/option_rows.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/session/options.hpp"
#include "mods/loader.hpp"
#include "render/key_capture.hpp"
#include "render/mod_list.hpp"
#include "render/renderer.hpp"

namespace gen3 {
namespace {

using core::GameSpeed;
using core::OptionRow;

constexpr std::string_view GAME = "GAME", PICTURE = "PICTURE", SOUND = "SOUND", CONTROLS = "CONTROLS", OTHER = "OTHER", MODS = "MODS";
constexpr std::string_view OPTION_PAGES[] = {GAME, PICTURE, SOUND, CONTROLS, OTHER, MODS};

struct Entry {
  std::string_view page;
  const char *key, *title;
  bool own = false;  // belongs to this generation's own options
};
// The order here is the order on the page. An entry whose key has no row is passed over, so naming
// a setting here isn't enough to show it.
constexpr Entry ENTRIES[] = {
    {GAME, "textSpeed", "TEXT SPEED", true},
    {GAME, "battleScene", "BATTLE SCENES", true},
    {GAME, "battleStyle", "BATTLE STYLE", true},
    {GAME, "buttonMode", "L AND R", true},
    {GAME, "frameType", "FRAME", true},
    {GAME, "speedOverworld", "SPEED ON FOOT"},
    {GAME, "speedBattle", "SPEED IN BATTLE"},
    {GAME, "speedMenu", "SPEED IN MENUS"},
    {PICTURE, "tilt", "TILTED WORLD"},
    {PICTURE, "voidFill", "BEYOND THE MAP", true},
    {PICTURE, "videoMode", "WINDOW"},
    {PICTURE, "faithfulRes", "EXACT SIZE"},
    {PICTURE, "screenPos", "PLACE IN WINDOW"},
    {PICTURE, "orientation", "TURNED"},
    {PICTURE, "fpsCap", "FRAMES A SECOND"},
    {PICTURE, "logicClock", "GAME CLOCK"},
    {PICTURE, "vsync", "VERTICAL SYNC"},
    {PICTURE, "performance", "EXTRAS"},
    {PICTURE, "shaderfx", "PANEL"},
    {SOUND, "sound", "SPEAKERS", true},
    {SOUND, "musicVol", "MUSIC"},
    {SOUND, "sfxVol", "EFFECTS"},
    {SOUND, "musicFilter", "SOFTER MUSIC"},
    {SOUND, "audioMode", "OTHER PROGRAMS"},
    {CONTROLS, "touchControls", "TOUCH CONTROLS"},
    {CONTROLS, "haptics", "VIBRATION"},
    {CONTROLS, "hotbar", "QUICK ACTIONS"},
    {OTHER, "dateFormat", "DATE"},
    {OTHER, "timeFormat", "TIME"},
};
constexpr std::pair<std::string_view, std::string_view> ACTIONS[] = {
    {"up", "UP"},
    {"down", "DOWN"},
    {"left", "LEFT"},
    {"right", "RIGHT"},
    {"a", "A"},
    {"b", "B"},
    {"l", "L"},
    {"r", "R"},
    {"start", "START"},
    {"select", "SELECT"},
    {"speedUp", "GAME FASTER"},
    {"speedDown", "GAME SLOWER"},
};

void addRows(core::OptionRows& rows, Game& game) {
  auto add = [&](const char* key, std::vector<OptionRow::Choice> choices) { rows.add(OptionRow::of(key, "", "", std::move(choices))); };
  add("textSpeed", {{0, "SLOW"}, {1, "MEDIUM"}, {2, "FAST"}});
  add("battleScene", {{true, "ON"}, {false, "OFF"}});
  add("battleStyle", {{"shift", "SHIFT"}, {"set", "SET"}});
  add("buttonMode", {{0, game.profile().dunmere() ? "NORMAL" : "HELP"}, {1, "TURN PAGES"}, {2, "L IS A"}});
  add("sound", {{0, "MONO"}, {1, "STEREO"}});
  add("voidFill", {{"trees", "TREES"}, {"water", "WATER"}, {"black", "BLACK"}, {"map", "THE MAP'S OWN"}});
  add("tilt", {{0, "OFF"}, {1, "A LITTLE"}, {2, "MORE"}, {3, "STEEP"}});
  constexpr int FRAMES = 20;
  std::vector<OptionRow::Choice> frames;
  frames.reserve(FRAMES);
  for (int i = 0; i < FRAMES; ++i) frames.push_back({i, "TYPE " + std::to_string(i + 1)});
  rows.add(OptionRow::of("frameType", "", "", std::move(frames)));
  // The two functions below keep this reference, so the game's services must outlive the rows.
  const GameSpeed& speed = game.services.pacing.speed;
  for (std::string_view category : GameSpeed::CATEGORIES)
    rows.add({GameSpeed::optionKey(category), "", "", [&speed](const Value& v) { return GameSpeed::levelLabel(speed.clamp(v)); },
              [&speed](const Value& v, int by) { return Value(speed.cycle(v, by)); }});
  std::vector<OptionRow::Choice> panels;
  for (const auto& preset : render::ShaderFX::presets()) panels.push_back({preset.id, std::string(preset.label)});
  rows.add(OptionRow::of("shaderfx", "", "", std::move(panels)));
}

Ref<Table> modOptions(Game& game) {
  // Without a loader the table is empty rather than null, since addMods() walks through it
  // unchecked.
  auto* loader = game.get("mods").as<mods::Loader>();
  return loader ? loader->optionRows() : table();
}

// Serves all four option screens, whose id only picks the first page. Each line is a Row of
// functions: value() gives its text, change() steps it, choose() acts on A. Changes apply at once
// and are written when the screen closes.
struct OptionMenu final : Screen {
  OptionMenu(Game& game, std::string_view id, const Value& options)
      : Screen(game, id, options, Kind::Page), bindings_(game, [this] { changed(); }) {
    // Works on its own copy, so the rows added next don't reach the shared ones.
    if (game.services.optionRows) rows_ = *game.services.optionRows;
    addRows(rows_, game);
    // Every page exists from the start because page() doesn't check whether it finds one; those
    // left empty go at the end.
    for (std::string_view title : OPTION_PAGES) pages_.push_back({title, {}});
    for (const Entry& entry : ENTRIES) addOption(entry.page, entry.key, entry.title, entry.own);
    for (const auto& [action, title] : ACTIONS)
      page(CONTROLS).push_back({title,
                                [this, action = action] {
                                  return bindings_.listensFor(action) ? this->game.strings("PRESS IT NOW") : bindings_.boundTo(action, 16);
                                },
                                {},
                                [this, action = action] { bindings_.begin(action); }});
    page(CONTROLS).push_back(
        {core::Strings::source("AS AT FIRST"), [] { return std::string("A: RESET"); }, {}, [this] { bindings_.forget(); }});
    if (offered(game, "mod_manager"))
      page(MODS).push_back({core::Strings::source("MANAGER"),
                            [] { return std::string("A: OPEN"); },
                            {},
                            [this] { this->game.screens.push(this->game, "mod_manager", table()); }});
    addMods();
    // Shared rows that ENTRIES doesn't name still appear, on OTHER and under their own titles. Key
    // and title are handed on as views, so rows_ must not change after this.
    for (const OptionRow& row : rows_.all())
      if (std::none_of(std::begin(ENTRIES), std::end(ENTRIES), [&](const Entry& entry) { return row.key == entry.key; }))
        addOption(OTHER, row.key, row.title, false);
    // Removal shifts the pages, so the first page is looked up only afterwards. If it is gone,
    // page_ stays 0.
    std::erase_if(pages_, [](const Page& page) { return page.rows.empty(); });
    const std::string_view first = id == "controls_menu" ? CONTROLS : id == "shaderfx_menu" ? PICTURE : id == "mod_options" ? MODS : GAME;
    for (size_t i = 0; i < pages_.size(); ++i)
      if (pages_[i].title == first) page_ = i;
  }

  void exit() override {
    bindings_.stop();
    // Clears the mark as it reads it, so a second exit() without new changes writes nothing.
    if (std::exchange(changed_, false)) game.writeOptions();
  }
  bool onKeyPressed(std::string_view key) override { return bindings_.keyPressed(key); }
  bool onKeyReleased(std::string_view key) override { return bindings_.keyReleased(key); }

  void step() override {
    // While a key is being captured the menu reads nothing else; otherwise B, pressed to be bound,
    // would close it.
    if (bindings_.listens()) return bindings_.step();
    if (pressed("b") || pressed("start")) {
      ui.play("SE_SELECT");
      return finish("onClose");
    }
    const std::string_view way = direction.step(*game.input);
    const int count = int(pages_[page_].rows.size());
    // L and R turn pages from anywhere, left and right only from the title, since on a row they
    // change its value.
    if (pressed("l") || pressed("r") || (row_ < 0 && (way == "left" || way == "right"))) {
      const bool back = pressed("l") || way == "left";
      // Adds size - 1 instead of subtracting 1, because size_t can't go below 0: from page 0 of 6,
      // back gives (0 + 5) % 6 = 5.
      page_ = (page_ + (back ? pages_.size() - 1 : 1)) % pages_.size();
      row_ = -1;
      return ui.play("SE_SELECT");
    }
    // The title takes part in the round: with 4 rows, up goes 0, -1, 3, and down goes 3, -1, 0.
    if (way == "up") row_ = row_ >= 0 ? row_ - 1 : count - 1;
    if (way == "down") row_ = row_ + 1 < count ? row_ + 1 : -1;
    if (way == "up" || way == "down") ui.play("SE_SELECT");
    if (row_ < 0) return;
    const Row& row = pages_[page_].rows[size_t(row_)];
    // On a row with choose(), A stops here; on the others it steps forward like right.
    if (pressed("a") && row.choose) {
      ui.play("SE_SELECT");
      return row.choose();
    }
    if (row.change && (way == "left" || way == "right" || pressed("a"))) {
      ui.play("SE_SELECT");
      row.change(way == "left" ? -1 : 1);
    }
  }

  void paint() override {
    const DezDraw draw{game, ui};
    const Page& page = pages_[page_];
    const bool talks = page.title == GAME;
    backdrop(6);
    header(game.strings.lookup(page.title), *format("%d/%d", int(page_) + 1, int(pages_.size())));
    if (row_ < 0) draw.fill({1, 1, 1, .25f}, {4, 3, 232, 16}, 3);
    draw.pageArrows(184, 7);
    box({0, 3, 30, talks ? 12 : 17});
    // On the title, row is -1: no row is lit then, and first() still clamps to 0.
    const ListView view{.shown = talks ? 6 : 8, .row = row_, .count = int(page.rows.size())};
    view.paint(draw, {6, 32, 228, talks ? 13.f : 15.f}, [&](int i, float y) {
      const std::string value = page.rows[size_t(i)].value();
      const std::string_view shown = game.strings.lookup(value);
      draw.smallRight(shown, 230, y);
      // The title gets what the value leaves: with a value w px wide it ends at 220 - w at most,
      // and the value begins at 230 - w, so 10 px stay clear.
      draw.smallFitted(game.strings.lookup(page.rows[size_t(i)].title), 16, y, 204 - ui.font.measure(shown, true));
    });
    if (talks) paintTextSample();
  }

  // A sample text, typed at the chosen speed in the chosen frame.
  void paintTextSample() {
    static constexpr int STEPS[] = {8, 4, 1}, RESTS = 90;
    const std::string_view words = game.strings.lookup("This is how people will talk.");
    // A missing setting counts as 1, the middle speed; the clamp keeps other numbers inside STEPS.
    const int pace = STEPS[std::clamp(Options::block(*game.options).get("textSpeed").whole(1), 0, 2)];
    // Types one byte every pace steps, rests 90 steps and starts over. The English text has 29
    // bytes, so at pace 4 a round lasts 29 * 4 + 90 = 206 steps.
    const int round = game.logicStep % (int(words.size()) * pace + RESTS);
    // At step 40 and pace 4 that is 10 bytes. The loop then takes in following UTF-8 bytes, so no
    // letter is cut in two.
    size_t said = std::min(words.size(), size_t(round / pace));
    while (said < words.size() && (words[said] & 0xC0) == 0x80) ++said;
    box({0, 15, 30, 5});
    ui.window.printPx(words.substr(0, said), 12, 132, {});
  }

 private:
  struct Row {
    std::string_view title;
    std::function<std::string()> value;
    std::function<void(int direction)> change{};
    std::function<void()> choose{};
  };
  struct Page {
    std::string_view title;
    std::vector<Row> rows;
  };

  // The title must belong to a page in pages_, as the result of find isn't checked. The reference
  // holds only until pages_ itself changes.
  std::vector<Row>& page(std::string_view title) { return std::ranges::find(pages_, title, &Page::title)->rows; }
  void addOption(std::string_view where, std::string_view key, std::string_view title, bool own) {
    const OptionRow* known = rows_.find(key);
    if (!known) return;
    // Looks the table up at each use instead of keeping a reference: own options lie in the
    // generation's block, the others directly in the game's.
    auto record = [this, own]() -> Table& { return own ? Options::block(*game.options) : *game.options; };
    page(where).push_back({title, [this, key, record] { return rows_.find(key)->label(record().get(key)); },
                           [this, key, record](int by) {
                             if (rows_.step(record(), key, by)) changed();
                           }});
  }
  void addMods() {
    for (const auto& [i, mod] : *ofMods_)
      if (const Table* rows = mod["rows"].table())
        for (const auto& [k, row] : *rows) addModOption(mod["id"], row);
  }
  void addModOption(const Value& mod, const Value& row) {
    // A row counts as a switch unless its type is choice, whose own choices then replace ON and
    // OFF.
    std::vector<OptionRow::Choice> choices{{true, "ON"}, {false, "OFF"}};
    if (row["type"] == "choice") {
      choices.clear();
      for (const auto& [i, choice] : *row["choices"].table()) choices.push_back({choice["value"], toText(choice["label"])});
    }
    if (choices.empty()) return;
    // Only a source for the label and cycle functions, which the new row copies; its key and
    // titles aren't read here.
    const OptionRow option = OptionRow::of("", "", "", std::move(choices));
    auto now = [this, mod, row] {
      // Stored by mod id, then by row key, so two mods may use the same key. As long as nothing is
      // stored, the row's default counts.
      const Value stored = game.options->get("modOptions")[mod.text()][row["key"].text()];
      return stored.isNone() ? row["default"] : stored;
    };
    page(MODS).push_back({row["label"].text(row["key"].text()), [now, label = option.label] { return label(now()); },
                          [this, mod, row, now, cycle = option.cycle](int by) {
                            game.options->child("modOptions").child(mod.text()).set(row["key"], cycle(now(), by));
                            changed();
                          }});
  }
  void changed() {
    // Applied now but written only in exit(), so stepping through many values doesn't write each
    // time.
    changed_ = true;
    game.applyOptions();
  }

  // Must live as long as pages_: titles of mod rows are views into its text. As a member it is
  // ready before the constructor's body uses it.
  const Ref<Table> ofMods_ = modOptions(game);
  core::OptionRows rows_;
  std::vector<Page> pages_;
  size_t page_ = 0;
  int row_ = 0;  // −1: the page's title
  bool changed_ = false;
  render::KeyCapture bindings_;
};

// --- mods

struct ModManager final : Screen {
  ModManager(Game& game, const Value& options) : Screen(game, "mod_manager", options, Kind::Page), mods_(game, linksOf(game)) {}

  // Static because it runs in the initializer of mods_, which is built from its result.
  static render::ManagerLinks linksOf(Game& game) {
    auto* loader = game.get("mods").as<mods::Loader>();
    render::ManagerLinks links;
    links.installed = loader ? loader->installed() : table();
    links.optionRows = modOptions(game);
    if (loader) links.status = loader->status;
    links.writeOptions = [&game] { game.writeOptions(); };
    links.restart = [&game] { game.restartWithMods(); };
    return links;
  }

  void step() override {
    const auto rows = mods_.rows();
    const int count = int(rows.size());
    const std::string_view way = direction.step(*game.input);
    if (way == "up" || way == "down") {
      // max() keeps the modulo from dividing by 0 when the list is empty.
      const int to = (row_ + (way == "up" ? count - 1 : 1)) % std::max(1, count);
      // With SELECT held, the direction moves the chosen mod instead of the cursor, and the cursor
      // follows only if the move was made.
      if (!game.input->isDown("select"))
        row_ = to;
      else if (mods_.move(size_t(row_), way == "up" ? -1 : 1))
        row_ = to;  // the cursor stays on the mod that was moved
      ui.play("SE_SELECT");
    }
    const bool back = row_ < count && rows[size_t(row_)].kind == render::ModList::Kind::Back;
    if (pressed("b") || (pressed("a") && back)) {
      ui.play("SE_SELECT");
      // The choices are stored before the screen closes, and restart() comes last, after both.
      mods_.store();
      finish("onClose");
      return mods_.restart();
    }
    if (pressed("a")) {
      ui.play("SE_SELECT");
      mods_.choose(size_t(row_));
    }
    if (pressed("start") && hasOptions()) {
      ui.play("SE_SELECT");
      game.screens.push(game, "mod_options", table());
    }
  }

  void paint() override {
    const DezDraw draw{game, ui};
    const auto rows = mods_.rows();
    backdrop(6);
    header(game.strings.lookup("MODS"), hasOptions() ? game.strings.lookup("START: OPTIONS") : "");
    box({0, 3, 30, 12});
    const ListView view{.shown = 7, .row = row_, .count = int(rows.size())};
    view.paint(draw, {6, 32, 228, 12}, [&](int i, float y) { draw.smallFitted(rows[size_t(i)].label, 18, y, 212); });
    box({0, 15, 30, 5});
    draw.lines(mods_.note(size_t(row_)), 10, 127, 220, 2);
  }

 private:
  // Asks about the mod under the cursor, so the START hint and the button follow it.
  bool hasOptions() const { return !mods_.options(size_t(row_)).empty(); }

  render::ModList mods_;
  int row_ = 0;
};

}  // namespace

void addOptionMenu(Game& game) {
  for (const char* id : {"option_menu", "controls_menu", "shaderfx_menu", "mod_options"}) add<OptionMenu>(game, id);
  add<ModManager>(game, "mod_manager");
}

}  // namespace gen3
