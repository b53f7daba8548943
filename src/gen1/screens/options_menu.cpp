/*
 * Builds pages of settings from several sources and lets the player change them. Everything on a
 * page is a Row of functions: `value` gives the text to show, `change` steps it and `choose` is
 * what A does, so input and painting need not know where a row came from. The constructor gathers
 * the rows once. Each change goes through changed(), which applies the options at once and sets a
 * flag; exit() writes them out only if that flag is set.
 */
#include "gen1/screens/options_menu.hpp"

#include "mods/loader.hpp"
#include "render/renderer.hpp"

namespace gen1 {

using core::GameSpeed;
using core::OptionRow;

static constexpr int OPTIONS_VISIBLE = 4, COLUMNS = 17;
static constexpr std::string_view GAME = "GAME", BATTLE = "BATTLE", PICTURE = "PICTURE", SOUND = "SOUND", CONTROLS = "CONTROLS",
                                  OTHER = "OTHER", MODS = "MODS";
static constexpr std::string_view PAGES[] = {GAME, BATTLE, PICTURE, SOUND, CONTROLS, OTHER, MODS};

namespace {

// `key` is the name in the stored options; `title` is looked up in the game's strings when it is
// painted.
struct Entry {
  std::string_view page;
  const char *key, *title;
};
// The order of the known options. Unavailable ones are left out; any others follow under OTHER.
constexpr Entry ENTRIES[] = {
    {GAME, "textSpeed", "TEXT SPEED"},
    {GAME, "animations", "BATTLE SCENES"},
    {GAME, "battleStyle", "BATTLE STYLE"},
    {GAME, "ruleset", "BATTLE RULES"},
    {GAME, "speedOverworld", "SPEED ON FOOT"},
    {GAME, "speedBattle", "SPEED IN BATTLE"},
    {GAME, "speedMenu", "SPEED IN MENUS"},
    {BATTLE, "battleLayout", "SCREEN"},
    {BATTLE, "battleFit", "SIZE"},
    {BATTLE, "battleHud", "NAMES AND BARS"},
    {BATTLE, "battleBg", "AROUND IT"},
    {PICTURE, "colors", "COLOURS"},
    {PICTURE, "tilt", "TILTED WORLD"},
    {PICTURE, "zoom", "ZOOM"},
    {PICTURE, "voidFill", "BEYOND THE MAP"},
    {PICTURE, "uiLayout", "BOXES AND MENUS"},
    {PICTURE, "uiLetterbox", "AROUND MENUS"},
    {PICTURE, "videoMode", "WINDOW"},
    {PICTURE, "faithfulRes", "EXACT SIZE"},
    {PICTURE, "screenPos", "PLACE IN WINDOW"},
    {PICTURE, "orientation", "TURNED"},
    {PICTURE, "fpsCap", "FRAMES A SECOND"},
    {PICTURE, "logicClock", "GAME CLOCK"},
    {PICTURE, "vsync", "VERTICAL SYNC"},
    {PICTURE, "performance", "EXTRAS"},
    {PICTURE, "shaderfx", "PANEL"},
    {SOUND, "musicVol", "MUSIC"},
    {SOUND, "sfxVol", "EFFECTS"},
    {SOUND, "followerVol", "COMPANION"},
    {SOUND, "musicFilter", "SOFTER MUSIC"},
    {SOUND, "audioMode", "OTHER PROGRAMS"},
    {CONTROLS, "touchControls", "TOUCH CONTROLS"},
    {CONTROLS, "haptics", "VIBRATION"},
    {CONTROLS, "hotbar", "QUICK ACTIONS"},
    {OTHER, "dateFormat", "DATE"},
    {OTHER, "timeFormat", "TIME"},
};

// This must be a template: only there does an unmet `requires` give false and drop the first
// branch instead of failing to compile.
template <class S>  // not all services have shared rows
const core::OptionRows* sharedRows(const S& services) {
  if constexpr (requires { services.optionRows; })
    return services.optionRows;
  else
    return nullptr;
}

// The two known ids get fixed names, whatever label their record has; others use their label, or
// the id if there is none.
std::string rulesetName(std::string_view id, const Value& record) {
  if (id == "gen1_faithful") return "AS ON CARTRIDGE";
  if (id == "modern_clean") return "MODERN";
  return std::string(record["label"].text(id));
}

// Key and choices are all that is given here. The empty titles do no harm, because these keys are
// listed in ENTRIES and take their titles from there.
void addFixedRows(core::OptionRows& rows) {
  auto add = [&](const char* key, std::vector<OptionRow::Choice> choices) { rows.add(OptionRow::of(key, "", "", std::move(choices))); };
  add("textSpeed", {{1, "FAST"}, {3, "MEDIUM"}, {5, "SLOW"}});
  add("animations", {{true, "ON"}, {false, "OFF"}});
  add("battleStyle", {{"shift", "SHIFT"}, {"set", "SET"}});
  add("battleLayout", {{"og", "HANDHELD"}, {"wide", "WIDE"}});
  add("battleFit", {{"fixed", "WHOLE STEPS"}, {"fill", "FILLS THE WINDOW"}});
  add("battleHud", {{"standard", "IN THE SCREEN"}, {"extended", "AT THE EDGES"}});
  add("battleBg", {{"white", "PAPER"}, {"black", "BLACK"}, {"world", "THE MAP"}});
  add("colors", {{"gbc", "MANY"}, {"sgb", "FEW"}, {"og", "GREY"}, {"og_inv", "GREY, REVERSED"}, {"classic", "GREEN"}});
  add("tilt", {{0, "OFF"}, {1, "A LITTLE"}, {2, "MORE"}, {3, "STEEP"}});
  add("voidFill", {{"trees", "TREES"}, {"water", "WATER"}, {"black", "BLACK"}, {"map", "THE MAP'S OWN"}});
  add("uiLayout", {{"centered", "IN THE MIDDLE"}, {"dynamic", "AT THE EDGES"}});
  add("uiLetterbox", {{"auto", "AS IT SUITS"}, {"black", "BLACK"}, {"white", "PAPER"}});
}

void addGameRows(core::OptionRows& rows, Game& game) {
  addFixedRows(rows);
  std::vector<OptionRow::Choice> choices;
  // `_owners` sits among the rulesets but is not one. If nothing usable is left, the two known
  // rulesets are offered, and for those rulesetName() never reads the empty record.
  if (Value rulesets = game.dataset["rulesets"]; rulesets.isTable())
    for (const auto& [id, record] : *rulesets.table())
      if (record.isTable() && id.isText() && id != "_owners") choices.push_back({id, rulesetName(id.text(), record)});
  if (choices.empty())
    for (const char* id : {"gen1_faithful", "modern_clean"}) choices.push_back({id, rulesetName(id, {})});
  rows.add(OptionRow::of("ruleset", "", "", std::move(choices)));

  // A cart may allow only some of the speeds.
  const GameSpeed& speed = game.services.pacing.speed;
  // The functions hold a reference to the game's speed object, so limits are looked up at each use
  // and not fixed when the menu is built.
  for (std::string_view category : GameSpeed::CATEGORIES)
    rows.add({GameSpeed::optionKey(category), "", "", [&speed](const Value& v) { return GameSpeed::levelLabel(speed.clamp(v)); },
              [&speed](const Value& v, int by) { return Value(speed.cycle(v, by)); }});

  // 2 reads "2 NEARER" and -1 reads "1 FARTHER"; the sign picks the word and abs() drops it from
  // the number.
  auto zoomLabel = [&game](const Value& v) {
    int offset = v.whole();
    return offset == 0 ? std::string("NORMAL") : game.strings(offset > 0 ? "%d NEARER" : "%d FARTHER", std::abs(offset));
  };
  rows.add({"zoom", "", "", zoomLabel, [&game](const Value& v, int by) {
              // The next zoom comes from the renderer and its present scale, not from `v`. Without
              // a renderer the value stays as it is.
              return game.renderer ? Value(game.renderer->zoom.step(by, game.renderer->fitScale())) : v;
            }});

  // The vector was moved from above; clear() brings it back to a known, empty state.
  choices.clear();
  for (const auto& preset : render::ShaderFX::presets()) choices.push_back({preset.id, std::string(preset.label)});
  rows.add(OptionRow::of("shaderfx", "", "", std::move(choices)));
  if (game.services.versions.get() == "vessik") rows.add(OptionRow::level("followerVol", "", "", 7));
}

bool drawsWorld(const Value& pipeline) { return pipeline["world"].truthy(); }

}  // namespace

// The order matters. The options must be in place before addOption() looks for them, and creating
// every page first fixes the order of the pages, whichever rows come first. Options not named in
// ENTRIES are added last.
OptionsMenu::OptionsMenu(Game& game) : Screen(game, "OptionsMenu"), bindings_(game, [this] { changed(); }) {
  if (const core::OptionRows* shared = sharedRows(game.services)) options_ = *shared;
  addGameRows(options_, game);
  for (std::string_view title : PAGES) page(title);
  for (const Entry& entry : ENTRIES) addOption(entry.page, entry.key, entry.title);
  addPipelines();
  addBindings();
  addMods();
  for (const OptionRow& row : options_.all())
    if (std::none_of(std::begin(ENTRIES), std::end(ENTRIES), [&](const Entry& entry) { return row.key == entry.key; }))
      addOption(OTHER, row.key, row.title);
  // Empty pages go only now, after all rows are in. The controls and mods pages get a row in any
  // case, so `pages_` is never empty, which paint() and the modulo in turn() rely on.
  std::erase_if(pages_, [](const Page& page) { return page.rows.empty(); });
}

// Finds a page or appends it. Use the reference at once: appending another page may move them all.
OptionsMenu::Page& OptionsMenu::page(std::string_view title) {
  for (Page& known : pages_)
    if (known.title == title) return known;
  return pages_.emplace_back(Page{std::string(title), {}});
}

void OptionsMenu::addOption(std::string_view where, std::string_view option, std::string_view title) {
  // This is how entries that do not apply disappear: `followerVol`, for example, is listed in
  // ENTRIES whether or not addGameRows() added it.
  if (!options_.find(option)) return;
  Value key = option;  // captured by both functions below
  auto value = [this, key] { return options_.find(key.text())->label(game.options->get(key)); };
  auto change = [this, key](int by) {
    if (!options_.step(*game.options, key.text(), by)) return;
    // The tilted world and one that a pipeline draws exclude each other: the last choice wins.
    Value pipelines = game.dataset["render_pipelines"];
    // Only turning the tilt on clears the pipelines; setting it to 0 leaves them alone. The
    // opposite direction is handled in addPipelines().
    if (key == "tilt" && pipelines.isTable() && game.options->get(key).whole() > 0)
      for (const auto& [id, pipeline] : *pipelines.table())
        if (drawsWorld(pipeline)) game.options->child("pipelines").set(id, {});
    changed();
  };
  page(where).rows.push_back({std::string(title), value, change});
}

void OptionsMenu::addPipelines() {
  Value pipelines = game.dataset["render_pipelines"];
  if (!pipelines.isTable()) return;
  for (const auto& [key, pipeline] : *pipelines.table()) {
    if (!pipeline.isTable() || !key.isText() || key == "_owners") continue;
    Value id = key;
    // A pipeline without `levels` is a plain switch, with 0 for off and 1 for on.
    int highest = std::max(pipeline["levels"].whole(1), 1);
    // Clamped on reading, since a stored level may be higher than the pipeline now offers.
    auto level = [this, id, highest] { return std::clamp(game.options->get("pipelines")[id.text()].whole(), 0, highest); };
    auto value = [level, highest] { return level() == 0 ? "OFF" : highest == 1 ? "ON" : std::to_string(level()); };
    auto change = [this, id, highest, level, world = drawsWorld(pipeline)](int by) {
      // Adding highest + 1 keeps the sum from going negative. With highest = 2, left from 0 gives
      // (0 - 1 + 3) % 3 = 2, and right from 2 gives (2 + 1 + 3) % 3 = 0.
      game.options->child("pipelines").set(id, (level() + by + highest + 1) % (highest + 1));
      // level() reads the value just stored, so the tilt is reset only if the pipeline is now on.
      if (world && level() > 0) game.options->set("tilt", 0);
      changed();
    };
    page(PICTURE).rows.push_back({std::string(pipeline["label"].text(id.text())), value, change});
  }
}

// These rows have no `change`, so left and right do nothing on them. A starts listening for a
// button, and the row shows a prompt until that ends.
void OptionsMenu::addBindings() {
  for (const auto& [action, title] : render::KeyCapture::ACTIONS) {
    auto value = [this, action = action] {
      return bindings_.listensFor(action) ? game.strings("PRESS IT NOW") : bindings_.boundTo(action, COLUMNS);
    };
    page(CONTROLS).rows.push_back({std::string(title), value, {}, [this, action = action] { bindings_.begin(action); }});
  }
  page(CONTROLS).rows.push_back({"AS AT FIRST", [] { return std::string("A: RESET"); }, {}, [this] { bindings_.forget(); }});
}

void OptionsMenu::addMods() {
  page(MODS).rows.push_back({"MANAGER", [] { return std::string("A: OPEN"); }, {}, [this] { game.screens.push(game, "ManagerState"); }});
  auto* loader = game.get("mods").as<mods::Loader>();
  // Without a loader an empty table stands in, so the loop needs no case of its own.
  Ref<Table> all = loader ? loader->optionRows() : table();
  for (const auto& [i, mod] : *all)
    if (Table* rows = mod["rows"].table())
      for (const auto& [k, row] : *rows) addModOption(std::string(mod["id"].text()), row);
}

// Each option is stored under `modOptions`, then the mod's id, then its key, so mods can use the
// same key without clashing.
void OptionsMenu::addModOption(const std::string& mod, const Value& row) {
  Value key = row["key"];
  std::vector<OptionRow::Choice> choices{{true, "ON"}, {false, "OFF"}};
  if (row["type"] == "choice") {
    choices.clear();
    for (const auto& [i, choice] : *row["choices"].table()) choices.push_back({choice["value"], toText(choice["label"])});
  }
  // A row with nothing to choose from is left out.
  if (choices.empty()) return;
  // Built without a key because only its `cycle` and `label` functions are used; reading and
  // storing happen in the functions below.
  OptionRow option = OptionRow::of("", "", "", std::move(choices));
  // Until something is stored the mod's default counts, so the first change steps on from that
  // default.
  auto now = [this, mod, key, usual = row["default"]] {
    Value stored = game.options->get("modOptions")[mod][key.text()];
    return stored.isNone() ? usual : stored;
  };
  auto change = [=, this, cycle = option.cycle](int by) {
    game.options->child("modOptions").child(mod).set(key, cycle(now(), by));
    changed();
  };
  page(MODS).rows.push_back({std::string(row["label"].text(key.text())), [now, label = option.label] { return label(now()); }, change});
}

void OptionsMenu::changed() {
  changed_ = true;
  game.applyOptions();
}

// Listening ends first, so no button is awaited after the screen has gone. The exchange clears the
// flag, so a second exit without new changes writes nothing.
void OptionsMenu::exit() {
  bindings_.stop();
  if (std::exchange(changed_, false)) game.writeOptions();
}

void OptionsMenu::update(double) {
  // While a button is awaited the menu takes no input itself; otherwise pressing B to bind it
  // would also close the screen.
  if (bindings_.listens()) return bindings_.step();
  if (pressed("b") || pressed("start")) {
    theme->press();
    return close();
  }
  std::string_view way = direction.step(*game.input);
  int count = int(pages_[page_].rows.size());
  // Rows run from 0, the title, to `count`, and the cursor wraps at both ends.
  if (way == "up") row_ = row_ > 0 ? row_ - 1 : count;
  if (way == "down") row_ = row_ < count ? row_ + 1 : 0;
  // Moves the window just far enough to hold the cursor: with top 1, row 6 gives clamp(1, 3, 6) =
  // 3, so rows 3 to 6 show. On the title both bounds are 1, which scrolls back to the start.
  top_ = std::clamp(top_, std::max(1, row_ - OPTIONS_VISIBLE + 1), std::max(1, row_));
  if (way == "left" || way == "right") turn(way == "left" ? -1 : 1);
  if (pressed("a")) {
    theme->press();
    act();
  }
}

void OptionsMenu::act() {
  if (row_ > 0 && pages_[page_].rows[size_t(row_) - 1].choose) return pages_[page_].rows[size_t(row_) - 1].choose();
  turn(1);
}

void OptionsMenu::turn(int direction) {
  if (row_ == 0) {
    // The size is added first because `page_` is unsigned: with 7 pages, left from page 0 gives (0
    // + 7 - 1) % 7 = 6. The -1 wraps as a size_t, and the addition wraps it back.
    page_ = (page_ + pages_.size() + size_t(direction)) % pages_.size();
    top_ = 1;
  } else if (const Row& row = pages_[page_].rows[size_t(row_) - 1]; row.change) {
    row.change(direction);
  }
}

void OptionsMenu::paint() {
  const Page& shown = pages_[page_];
  auto shortened = [&](std::string_view words) { return theme->font.fitting(words, COLUMNS * 8); };
  box(0, 0, 20, 3);
  text(game.strings.lookup(shown.title), 3, 1);
  textRight(std::to_string(page_ + 1) + "/" + std::to_string(pages_.size()), 17, 1);
  if (row_ == 0)  // arrows to the neighbouring pages
    for (float side : {-1.f, 1.f}) {
      // The side mirrors the arrow: its tip is at x = 12 on the left and 148 on the right, with
      // the base 5 pixels nearer the middle.
      const float tip = 80 + side * 68, points[] = {tip, 12, tip - side * 5, 8, tip - side * 5, 16};
      theme->graphics->polygon(true, points);
    }
  box(0, 3, 20, 15);
  colour("BLUEMON", {8, 32, 144, 104});
  for (int i = top_; i < top_ + OPTIONS_VISIBLE && i <= int(shown.rows.size()); ++i) {
    const Row& row = shown.rows[size_t(i) - 1];
    // Each row takes three tiles, the title above and the value 1.25 tiles lower, so four rows
    // fill the box.
    float y = 4.25f + 3 * float(i - top_);
    text(shortened(game.strings.lookup(row.title)), 2, y);
    std::string value = row.value();
    ink(2);
    textRight(shortened(game.strings.lookup(value)), 18.5f, y + 1.25f);
    ink();
    if (i == row_) cursor(1, y);
  }
  if (top_ + OPTIONS_VISIBLE <= int(shown.rows.size())) theme->font.drawCode(render::Font::ARROW, 18 * 8, 16 * 8);
}

}  // namespace gen1
