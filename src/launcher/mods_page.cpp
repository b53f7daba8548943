// The mods page: switches for all games, one game or one cart, the loading order, and saved setups.
#include "base/save_serializer.hpp"
#include "host/files.hpp"
#include "host/system.hpp"
#include "launcher/launcher_context.hpp"
#include "launcher/mod_archive.hpp"
#include "mods/loader.hpp"
#include "save/cart_store.hpp"
#include "save/mod_settings.hpp"
#include "save/options_record.hpp"
#include "save/portable.hpp"
#include "save/semantic_version.hpp"

namespace launcher {

static std::string fieldOf(const mods::InstalledMod& mod, const char* key) { return std::string(mod.manifest->get(key).text()); }
// A manifest without a name shows the id instead, so a row has a title either way.
static std::string nameOf(const mods::InstalledMod& mod) { return std::string(mod.manifest->get("name").text(mod.id)); }

// Reduces the mods to the three fields that the shelf and `save::migrateModEnablement` are given,
// so neither has to know `InstalledMod`.
Ref<Table> LauncherContext::installedRows() const {
  auto rows = list();
  for (const mods::InstalledMod& mod : modList)
    rows->append(table({{"id", mod.id}, {"version", mod.manifest->get("version")}, {"experimental", mod.manifest->get("experimental")}}));
  return rows;
}

void LauncherContext::markMissing() { shelf.markMissing(*options, *installedRows()); }

// A mod without a setting counts as on, as it does for the loader. One game is enough for true.
static bool onAnywhere(const Table& options, const std::string& mod) {
  return std::ranges::any_of(core::GameVersion::editions(),
                             [&](const core::Edition& edition) { return save::modEnabled(options, mod, edition.id).value_or(true); });
}

// A snapshot that `useSetup` can bring back. It keeps one switch per mod, not one per game: a mod
// that is on in a single game is saved as on, and using the setup switches it on in all of them.
// The settings are copied deeply, so later changes to the options do not reach into the snapshot.
static Ref<Table> setupOf(const Table& options, const std::vector<mods::InstalledMod>& modList, const std::string& name) {
  auto enabled = table(), slots = table();
  for (const mods::InstalledMod& mod : modList) enabled->set(Value(mod.id), onAnywhere(options, mod.id));
  // A game without an active slot is left out, and `useSetup` then leaves its slot as it is.
  for (const core::Edition& edition : core::GameVersion::editions())
    if (std::string slot(options.get("saveSlots")[edition.id]["active"].text()); !slot.empty()) slots->set(edition.id, slot);
  const Value& settings = options.get("modOptions");
  return table(
      {{"name", name}, {"enabled", enabled}, {"options", settings.isTable() ? deepCopy(settings) : Value(table())}, {"slots", slots}});
}

// Brings the list, the report of the last game and the stored switches into line with what is
// installed. It runs again after a mod is added or removed. Old settings are migrated before the
// experimental mods are looked at, so that a choice already made is found and not overwritten.
void LauncherContext::readMods() {
  modList = mods::findMods(services.files);
  auto report = services.core.persistence.read(MOD_REPORT);
  auto read = report ? SaveSerializer::decode(*report) : fail("");
  modReport = read ? Value(*read) : Value();
  auto rows = installedRows();
  auto copy = services.saves.loadOptions();
  bool changed = save::migrateModEnablement(*copy, *rows);
  // The loader runs every mod without a setting, so experimental ones are switched off explicitly.
  for (const mods::InstalledMod& mod : modList)
    if (mod.manifest->get("experimental").truthy() && !save::modEnabled(*copy, mod.id, {})) {
      save::setModEnabled(*copy, mod.id, false);
      changed = true;
    }
  if (changed) storeMods(*copy);
  // The current mods become the first setup. Only once, or the last setup could never be deleted.
  if (!modList.empty() && !options->get("modProfilesSeeded").truthy()) {
    // Waits for the first mod, as a setup made from an empty list would remember nothing.
    // `storeSetups` sets the flag that keeps this from running again.
    auto rows = setups();
    if (rows.empty()) rows.push_back(setupOf(*services.saves.loadOptions(), modList, S("Everyday")));
    storeSetups(rows, std::string(rows[0]["name"].text()));
  }
  markMissing();
  ui.changed();
}

// Hands on only the keys that concern switches and order, so the rest of `record`, which may have
// aged meanwhile, is not written back.
bool LauncherContext::storeMods(const Table& record) {
  auto changes = table();
  for (const char* key : {"mods", "modsByVersion", "modsByVersionMigrated", "modsGen2", "modOrder"}) changes->set(key, record.get(key));
  return store(*changes);
}

// A change by hand ends the active setup. Removing its key requires storing the whole record, which must be read anew: an older copy would
// restore old save slots.
void LauncherContext::changeMods(const std::function<void(Table& options)>& change) {
  auto record = services.saves.loadOptions();
  change(*record);
  record->set("activeProfile", {});
  store(*record);
}

// With an empty `edition` the general setting and those of all games are written; with a game,
// only that one.
static void switchMod(Table& options, const std::string& mod, bool on, const std::string& edition) {
  save::setModEnabled(options, mod, on, edition);
  if (edition.empty())  // overrides the settings of single games
    for (const core::Edition& e : core::GameVersion::editions()) save::setModEnabled(options, mod, on, e.id);
}

static std::string targetsOf(const core::Strings& S, const mods::InstalledMod& mod) {
  Value targets = mod.manifest->get("targets");
  std::string names;
  if (targets.isTable())
    for (const auto& [i, target] : *targets.table()) {
      // A target is the id of a game or a generation: "gen2" is no known id here, so it loses its
      // first three letters and becomes "generation 2". Anything else is shown as it stands.
      const core::Edition* edition = core::GameVersion::find(target.text());
      std::string name = edition                            ? std::string(edition->launcherName())
                         : target.text().starts_with("gen") ? S("generation %s", target.text().substr(3))
                                                            : std::string(target.text());
      names += (names.empty() ? "" : ", ") + name;
    }
  return names.empty() ? names : S("made for %s", names);
}

// Counts a forced mod as able to run. `modMenu` asks for the refusal without the force instead, to
// learn whether forcing matters at all.
bool LauncherContext::runsIn(const mods::InstalledMod& mod, const core::Edition& edition) const {
  return mods::refusal(mod, edition, save::modForced(*options, mod.id, edition.id)).empty();
}

// The errors are walked to the end, so the latest one counts. Those marked `foreign` are passed
// over. Without a report the result is empty.
std::string LauncherContext::lastFailure(const std::string& mod) const {
  std::string last;
  if (const Table* errors = modReport["errors"].table())
    for (const auto& [i, error] : *errors)
      if (error["mod"] == mod && !error["foreign"].truthy()) last = error["message"].text();
  return last;
}

// Collects the log lines that carry the id in brackets, such as "[my_mod]". The failure is added
// only if those lines do not contain it already.
std::string LauncherContext::lastGameLog(const std::string& mod) const {
  std::string text;
  if (const Table* lines = modReport["lines"].table())
    for (const auto& [i, line] : *lines)
      if (line.text().find("[" + mod + "]") != std::string_view::npos) text += std::string(line.text()) + "\n";
  if (std::string failure = lastFailure(mod); !failure.empty() && text.find(failure) == text.npos) text += failure;
  return text;
}

// The note follows a rank: a problem of the mod itself, then the refusal of the chosen game, then
// the failure in the last game; version, targets and counts show only when none of these applies.
// The switch is worked out separately from the settings, so a refused mod still shows whether it
// is on.
void LauncherContext::modRow(Column& column, const mods::InstalledMod& mod) {
  Control row{.id = "mod:" + mod.id, .text = nameOf(mod), .note = fieldOf(mod, "version"), .mark = Control::Mark::Switch};
  auto add = [&](const std::string& text) {
    if (!text.empty()) row.note += (row.note.empty() ? "" : " · ") + text;
  };
  if (mod.manifest->get("experimental").truthy()) add(S("experimental"));
  const core::Edition* edition = core::GameVersion::find(scopeEdition);
  std::string refused = mod.problem;
  // With all games in view there is no single game to ask, so only the mod's own problem can fill
  // `refused`.
  if (refused.empty() && edition) refused = mods::refusal(mod, *edition, save::modForced(*options, mod.id, scopeEdition));
  if (refused.empty()) add(targetsOf(S, mod));
  if (!refused.empty()) {
    row.note = refused;
    // Only a broken mod is marked as failed. One that merely does not fit the chosen game is
    // dimmed.
    row.failed = !mod.problem.empty();
  }

  int editions = 0, all = 0;  // `editions`: where it is switched on; `all`: where it can run
  for (const core::Edition& e : core::GameVersion::editions())
    if (runsIn(mod, e)) {
      ++all;
      editions += save::modEnabled(*options, mod.id, e.id).value_or(true);
    }
  // No game can run it, so there is nothing to count. Both become 1 or 0 by whether it is on
  // anywhere, and the switch below still tells its setting.
  if (all == 0 && mod.problem.empty()) editions = all = onAnywhere(*options, mod.id);
  // For all games the switch is on only if the mod is on wherever it can run. With 5 such games
  // and 3 switched on it shows off, the note says "on in 3 games", and a press switches it on
  // everywhere. `all > 0` keeps 0 == 0 from counting as on.
  row.on = edition ? save::modEnabled(*options, mod.id, scopeEdition).value_or(true) : editions == all && all > 0;
  if (!edition && editions > 0 && editions < all && refused.empty()) add(S("on in %d games", editions));
  row.dim = !refused.empty() || options->get("safeMode").is(true);
  if (std::string failure = lastFailure(mod.id); !failure.empty() && refused.empty()) {
    row.note = S("Failed in the last game: %s", failure);
    row.failed = true;
  }
  // A broken mod shows as off and gets no `press`, but its menu stays, so that it can still be
  // removed.
  if (!mod.problem.empty()) row.on = false;
  if (mod.problem.empty())
    row.press = [this, id = mod.id, on = !row.on] { changeMods([&](Table& record) { switchMod(record, id, on, scopeEdition); }); };
  // Captures a copy of the mod: `readMods` replaces `modList`, and a reference into it would
  // dangle.
  row.more = [this, mod] { modMenu(mod); };
  column.row(std::move(row));
}

// A row for a mod that a cart asks for, installed or not. The player's own choice for this cart
// comes before the default in the pin, unless the cart is sealed: then the pin decides and the row
// cannot be pressed.
void LauncherContext::pinRow(Column& column, const Table& cart, const Value& pin) {
  std::string id(pin["id"].text());
  auto mod = std::find_if(modList.begin(), modList.end(), [&](const mods::InstalledMod& m) { return m.id == id; });
  Control row{.id = "mod:" + id,
              .text = mod == modList.end() ? id : nameOf(*mod),
              .note = toText(pin["version"].isNone() ? Value("") : pin["version"])};
  row.mark = Control::Mark::Switch;
  row.on = save::cartModEnabled(*options, scopeCart, id).value_or(save::CartManifest::modEnabled(pin));
  // A cart that does not say counts as sealed.
  bool sealed = cart.get("seal").text("sealed") == "sealed";
  if (sealed) row.on = save::CartManifest::modEnabled(pin);
  row.dim = sealed || options->get("safeMode").is(true);
  if (mod == modList.end()) {
    row.note = S("not installed");
    row.failed = true;
  }
  if (!sealed)
    row.press = [this, id, on = !row.on] {
      if (!services.saves.setCartModEnabled(scopeCart, id, on)) say(S("Settings could not be saved."));
      // The choice was written through `saves`, not through `store`, so `options` is read anew
      // before `markMissing` and the next drawing use it.
      options = services.saves.loadOptions();
      markMissing();
    };
  column.row(std::move(row));
}

// Position 0 is all games, 1 and up are the editions. Adding `count` keeps the remainder from
// going negative: with 3 editions, `count` is 4, and a step back from 0 gives (0 - 1 + 4) % 4 = 3,
// the last edition. From a cart a step in either direction leads to all games.
void LauncherContext::stepScope(int direction) {
  auto editions = core::GameVersion::editions();
  int count = int(editions.size()) + 1, at = 0;
  for (int i = 0; i < count - 1; ++i)
    if (editions[size_t(i)].id == scopeEdition) at = i + 1;
  at = scopeCart.empty() ? (at + direction + count) % count : 0;
  scopeCart.clear();
  scopeEdition = at == 0 ? "" : std::string(editions[size_t(at - 1)].id);
}

void LauncherContext::modsPage(View& view) {
  const Layout& l = ui.layout;
  Column column(view, l, paint, "mods", l.body(), ui.scrolled("mods"));
  const core::Edition* edition = core::GameVersion::find(scopeEdition);
  // The cart is looked up by id each time. If its card has left the shelf, the page falls back to
  // the edition or to all games.
  auto cart = std::find_if(shelf.cards.begin(), shelf.cards.end(), [&](const Card& c) { return c.cart && c.cartId() == scopeCart; });
  bool ofCart = !scopeCart.empty() && cart != shelf.cards.end();
  std::string scope = ofCart ? cart->look.name() : edition ? std::string(edition->launcherName()) : S("All games");
  column.row({.id = "scope", .value = scope, .mark = Control::Mark::Choice, .step = [this](int direction) { stepScope(direction); }},
             l.small() ? 30 : 44);

  if (ofCart) {
    Value pins = cart->cart->get("mods");
    if (pins.isTable())
      for (const auto& [i, pin] : *pins.table()) pinRow(column, *cart->cart, pin);
    if (cart->cart->get("seal").text("sealed") == "sealed")
      column.paragraph(S("This cart is sealed: its mods stay as its author set them."));
    // The rows below concern the player's own mods and setups, not those of a cart.
    return;
  }

  if (modList.empty()) column.paragraph(S("No mods yet. Add one, or drop its archive on this window."));
  for (const mods::InstalledMod* mod : sortedMods()) modRow(column, *mod);
  column.space(l.small() ? 4 : 8);
  if (!modList.empty()) {
    bool byName = options->get("modSort") == "name";
    // There are two values, so `step` ignores its direction and takes the other one.
    column.row({.id = "sort",
                .text = S("Sorted"),
                .value = byName ? S("by name") : S("as they load"),
                .mark = Control::Mark::Choice,
                .step = [this, byName](int) { store("modSort", byName ? "order" : "name"); }},
               l.small() ? 30 : 46);
    std::string active(options->get("activeProfile").text());
    column.row({.id = "setup",
                .text = S("Setup"),
                .value = active.empty() ? S("Your own") : active,
                .mark = Control::Mark::Choice,
                .press = [this] { setupMenu(); },
                .step = [this](int direction) { stepSetup(direction); }},
               l.small() ? 30 : 46);
  }
  Control safe{.id = "safe", .text = S("Safe mode"), .mark = Control::Mark::Switch};
  safe.on = options->get("safeMode").is(true);
  safe.press = [this, on = !safe.on] { store("safeMode", on); };
  column.row(std::move(safe), l.small() ? 30 : 46);
  column.pair({.id = "add", .text = S("Add a mod…"), .style = Control::Style::Button, .press = [this] { chooseMod(); }},
              {.id = "cart", .text = S("Make a cart…"), .style = Control::Style::Button, .press = [this] { makeCart(); }},
              l.small() ? 30 : 46);
}

// The pointers lead into `modList` and hold only until `readMods` fills it anew, so use them at
// once and do not store them.
std::vector<const mods::InstalledMod*> LauncherContext::sortedMods() const {
  std::vector<const mods::InstalledMod*> sorted;
  for (const mods::InstalledMod& mod : modList) sorted.push_back(&mod);
  std::vector<std::string> order = save::modOrder(*options);
  bool byName = options->get("modSort") == "name";
  auto key = [&](const mods::InstalledMod* mod) {
    // A mod missing from the stored order gets the index past its end: it comes after all listed
    // ones, and such mods are sorted by id among themselves. With the order b, a and the mods a,
    // b, c the keys are 1, 0, 2, which gives b, a, c.
    if (!byName) return std::pair(std::find(order.begin(), order.end(), mod->id) - order.begin(), mod->id);
    std::string name = nameOf(*mod);
    // Lowers only ASCII letters and leaves other bytes alone, so names in UTF-8 stay whole.
    for (char& c : name) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return std::pair(ptrdiff_t(0), name);
  };
  std::sort(sorted.begin(), sorted.end(), [&](auto* a, auto* b) { return key(a) < key(b); });
  return sorted;
}

// Swaps two neighbours of the sorted list and stores the order of all mods, which also gives a
// fixed place to those that had none.
void LauncherContext::moveMod(const std::string& id, int by) {
  std::vector<std::string> ids;
  for (const mods::InstalledMod* mod : sortedMods()) ids.push_back(mod->id);
  auto at = std::find(ids.begin(), ids.end(), id) - ids.begin(), to = at + by;
  // The first mod cannot go earlier (to = -1), nor the last one later (to = size).
  if (to < 0 || to >= ptrdiff_t(ids.size())) return;
  std::swap(ids[size_t(at)], ids[size_t(to)]);
  changeMods([&](Table& record) { save::setModOrder(record, ids); });
}

void LauncherContext::modMenu(const mods::InstalledMod& mod) {
  Sheet menu{.name = "menu", .title = nameOf(mod), .text = mod.problem.empty() ? "" : sentence(mod.problem)};
  std::string id = mod.id;
  // `moveMod` works on the list as it is sorted now. Sorted by name, it would store the alphabet
  // as the loading order, so these rows are offered only for the loading order itself.
  if (!(options->get("modSort") == "name")) {
    menu.rows.push_back({.id = "up", .text = S("Load earlier"), .press = [this, id] { moveMod(id, -1); }});
    menu.rows.push_back({.id = "down", .text = S("Load later"), .press = [this, id] { moveMod(id, 1); }});
  }
  if (std::string words = lastGameLog(id); !words.empty())
    menu.rows.push_back(
        {.id = "words", .text = S("What it said in the last game"), .press = [this, title = menu.title, words] { ui.tell(title, words); }});
  const core::Edition* edition = core::GameVersion::find(scopeEdition);
  // Asked with `false`, as if nothing were forced. Otherwise a forced mod would no longer be
  // refused, and the row that takes the force back would vanish.
  if (edition && mod.problem.empty() && !mods::refusal(mod, *edition, false).empty()) {
    bool forced = save::modForced(*options, id, scopeEdition);
    menu.rows.push_back({.id = "force", .text = forced ? S("Do not run here") : S("Run here anyway"), .press = [this, id, forced] {
                           changeMods([&](Table& record) { save::setModForced(record, id, !forced, scopeEdition); });
                         }});
  }
  // The path on the real disk. A mod that was shipped, or that does not lie in the save folder,
  // gets no row for removing it.
  std::string lies = services.files.saveFolder() + "/" + (mod.archive.empty() ? mod.folder : mod.archive);
  if (!mod.shipped && host::NativeFiles::info(lies))
    menu.rows.push_back({.id = "remove", .text = S("Remove…"), .press = [this, mod, lies] {
                           ui.ask(S("Remove %s?", nameOf(mod)), "", S("Keep it"), S("Remove"), [this, mod, lies] {
                             // The archive is let go before its file is deleted, in the same order
                             // as in `storeMod`. `readMods` follows even after a failure, so that
                             // the list shows what is really there.
                             if (!mod.archive.empty()) services.files.unmount(mod.archive);
                             if (!host::NativeFiles::removeTree(lies)) say(S("%s could not be removed.", nameOf(mod)));
                             readMods();
                           });
                         }});
  if (!menu.rows.empty()) ui.open(std::move(menu));
}

// Setups without a name are skipped, since the name is what the menu and `activeProfile` tell them
// apart by.
std::vector<Value> LauncherContext::setups() const {
  std::vector<Value> rows;
  if (Value all = options->get("modProfiles"); all.isTable())
    for (const auto& [i, row] : *all.table())
      if (!row["name"].text().empty()) rows.push_back(row);
  return rows;
}

// Each call sets the seeded flag too, so deleting the last setup does not make `readMods` create a
// new one. An empty `active` means that no setup is in use.
void LauncherContext::storeSetups(const std::vector<Value>& rows, const std::string& active) {
  auto record = services.saves.loadOptions();
  record->set("modProfiles", listOf(rows));
  record->set("modProfilesSeeded", true);
  record->set("activeProfile", active.empty() ? Value() : Value(active));
  store(*record);
}

// Switches are set for all games at once. Mods that were installed after the setup was saved are
// not in it and keep their state.
void LauncherContext::useSetup(const Value& setup) {
  auto record = services.saves.loadOptions();
  if (Value enabled = setup["enabled"]; enabled.isTable())
    for (const auto& [mod, on] : *enabled.table()) switchMod(*record, std::string(mod.text()), on.truthy(), "");
  if (Value settings = setup["options"]; settings.isTable()) record->set("modOptions", deepCopy(settings));
  record->set("activeProfile", setup["name"]);
  store(*record);
  // Must come after `store`: `record` was read with the former slots, and storing it later would
  // bring them back.
  if (Value slots = setup["slots"]; slots.isTable())
    for (const auto& [edition, slot] : *slots.table()) {
      save::Scope scope = save::Scope::edition(edition.text());
      auto listed = services.saves.listSlots(scope);
      bool there = std::ranges::any_of(listed, [&slot = slot](const save::SlotListing& row) { return row.exists && slot == row.id; });
      if (there) services.saves.setActiveSlot(scope, slot.text());  // otherwise the slot was deleted meanwhile
    }
  reload();
}

// With no active setup, `at` starts so that forward reaches the first and back the last. For 3
// setups, forward is (-1 + 1 + 3) % 3 = 0 and back is (0 - 1 + 3) % 3 = 2.
void LauncherContext::stepSetup(int direction) {
  auto rows = setups();
  int at = direction > 0 ? -1 : 0, count = int(rows.size());
  if (count == 0) return;
  for (int i = 0; i < count; ++i)
    if (rows[size_t(i)]["name"] == options->get("activeProfile")) at = i;
  useSetup(rows[size_t((at + direction + count) % count)]);
}

void LauncherContext::setupMenu() {
  Sheet menu{
      .name = "menu", .title = S("Setups"), .text = S("A setup remembers which mods are on, their settings, and the save of each game.")};
  for (const Value& row : setups()) {
    std::string name(row["name"].text());
    Control c{.id = "use:" + name, .text = name, .mark = Control::Mark::Ring, .on = options->get("activeProfile") == name};
    c.press = [this, row] { useSetup(row); };
    menu.rows.push_back(std::move(c));
  }
  menu.rows.push_back({.id = "save", .text = S("Save as…"), .press = [this] {
                         ui.edit(S("Name of this setup"), std::string(options->get("activeProfile").text()),
                                 [this](const std::string& name) {
                                   // A name of nothing but spaces is dropped, and no setup is
                                   // saved.
                                   if (name.find_first_not_of(' ') == name.npos) return;
                                   auto rows = setups();
                                   // Saving under a name that exists replaces that setup and moves
                                   // it to the end of the list.
                                   std::erase_if(rows, [&](const Value& row) { return row["name"] == name; });
                                   rows.push_back(setupOf(*services.saves.loadOptions(), modList, name));
                                   storeSetups(rows, name);
                                 });
                       }});
  if (std::string active(options->get("activeProfile").text()); !active.empty())
    menu.rows.push_back({.id = "delete", .text = S("Delete %s", active), .press = [this, active] {
                           // Removes only the snapshot. The mods, their settings and the slots
                           // stay as they are.
                           auto rows = setups();
                           std::erase_if(rows, [&](const Value& row) { return row["name"] == active; });
                           storeSetups(rows, "");
                         }});
  ui.open(std::move(menu));
}

// Offers the archives that lie in the mods folders of the known game folders but are not installed
// yet. With none to offer, a file dialog opens straight away. Without a dialog the sheet names the
// folder to copy into.
void LauncherContext::chooseMod() {
  static const FileKind ARCHIVES{"Mod", {"zip"}};
  Sheet menu{.name = "menu", .title = S("Add a mod")};
  for (std::string folder : save::gameFolders(save::ProgramPlace::of(services.files, services.system))) {
    folder += "/mods/";
    for (const std::string& name : host::NativeFiles::list(folder)) {
      // Compares by file name alone, so an archive in another folder is left out too if one of the
      // same name is installed.
      bool known = std::any_of(modList.begin(), modList.end(), [&](const auto& mod) { return mod.archive == "mods/" + name; });
      if (!name.ends_with(".zip") || known) continue;
      std::string path = folder + name;
      menu.rows.push_back({.id = name, .text = name, .press = [this, path] { addArchive(path); }});
    }
  }
  auto choose = [this] { pick(S("Choose a mod"), ARCHIVES, [this](const std::string& path) { addArchive(path); }); };
  bool dialog = links.pickFile || services.platform.pickFile;
  if (menu.rows.empty() && dialog) return choose();
  if (!dialog) menu.text = S("Copy it into this folder: %s", services.files.saveFolder() + "/mods");
  if (dialog) menu.rows.push_back({.id = "file", .text = S("Choose a file…"), .press = choose});
  menu.rows.push_back({.id = "folder", .text = S("Open the folder"), .press = [this] { openFolder("mods"); }});
  ui.open(std::move(menu));
}

// Nothing is stored until the archive has passed `checkMod` and, where a newer version is
// installed, the player has agreed.
void LauncherContext::addMod(std::string bytes) {
  auto mod = checkMod(services.files, bytes);
  if (!mod) return showError(mod.error());
  // Owns the mod and its bytes, because the answer to the question may come long after this method
  // has returned.
  auto install = [this, mod = *mod, bytes = std::move(bytes)] {
    auto done = storeMod(services.files, mod, bytes);
    // Runs after a failure as well, since `storeMod` may have unmounted the earlier archive by
    // then.
    readMods();
    if (done)
      say(S("%s added.", mod.name));
    else
      showError(done.error());
  };
  auto old = std::find_if(modList.begin(), modList.end(), [&](const auto& m) { return m.id == mod->id; });
  // Installed 1.10.0 against 1.9.0 in the archive asks first; the same version is replaced without
  // a question. Versions that cannot be compared count as equal.
  bool newer = old != modList.end() && save::SemanticVersion::compare(fieldOf(*old, "version"), mod->version).value_or(0) > 0;
  if (!newer) return install();
  ui.ask(S("Replace the newer %s?", mod->name), S("Installed: %s. In this archive: %s.", fieldOf(*old, "version"), mod->version),
         S("Keep it"), S("Replace"), install);
}

}  // namespace launcher
