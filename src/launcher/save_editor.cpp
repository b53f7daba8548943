/*
 * Opens a save from a slot or a dropped file, lets its pages change a record in memory, and writes
 * it back on request. `open` reads, migrates and checks the record, then stores its encoded text
 * as the baseline that `changed` compares with. `save` first makes sure that the file on disk is
 * still the one that was read, and `write` reads it again afterwards before it reports success.
 * Leaving with changes goes through a question in `back`. Without a record, `build` shows only the
 * problem and the top buttons.
 */
#include "launcher/save_editor.hpp"

#include "base/save_serializer.hpp"
#include "box/character_set.hpp"
#include "box/trainer_identity.hpp"
#include "core/dataset_hydration.hpp"
#include "import/importer.hpp"
#include "save/gen1_validation.hpp"
#include "save/save_meta.hpp"

namespace launcher {

// Indexed by `Page`, so the order must match that enum and `FILLS` in `build`. The first text is
// part of control ids, the second is shown translated.
static constexpr std::pair<std::string_view, std::string_view> EDITOR_PAGES[] = {
    {"player", core::Strings::source("Player")}, {"party", core::Strings::source("Party")}, {"boxes", core::Strings::source("Boxes")},
    {"bag", core::Strings::source("Bag")},       {"dex", core::Strings::source("Dex")},     {"flags", core::Strings::source("Flags")}};

// An unknown id falls back to the first edition, so the reference is always valid.
static const core::Edition& editionNamed(const std::string& id) {
  const core::Edition* known = core::GameVersion::find(id);
  return known ? *known : core::GameVersion::editions()[0];
}

// The base class reads `links.padNavigation` before `links` is moved into `links_`. The later
// members build on each other in the order of their declaration. The active slot is looked up only
// if neither a slot nor a file was given.
SaveEditor::SaveEditor(const LauncherServices& given, const std::string& edition, const std::string& slot, Links links)
    : Editor("editor", given, links.padNavigation),
      links_(std::move(links)),
      edition_(editionNamed(edition)),
      data_(links_.catalog.get(edition_.id)),
      scope_(services.saves.edition(edition_.id)),
      slot_(slot.empty() && links_.file.empty() ? services.saves.activeSlot(scope_) : slot),
      path_(links_.file),
      inFolder_(path_.empty()) {
  ui.still = services.saves.loadOptions()->get("reduceMotion").truthy();
  // `inFolder_` was decided while `path_` was still empty, so it stays true for slots. Without any
  // slot the path remains empty, and `open` reports that there is no save.
  if (inFolder_ && !slot_.empty()) path_ = scope_.slotFile(slot_);
  open();
}

// --- the file

static std::string encoded(const Ref<Table>& record) { return record ? SaveSerializer::encode(record).value_or("") : ""; }

// Empty means the save can be opened. Editions are compared by address, as both come from the same
// list. A version that is missing or unknown is let through.
std::string SaveEditor::problemWith(const save::StagedFile::Reading& file) {
  if (!file.record) return file.error.empty() ? S("This save cannot be read.") : file.error;
  const Value version = file.record->get("version");
  const core::Edition* other = version.isText() ? core::GameVersion::find(version.text()) : nullptr;
  return other && other != &edition_ ? S("This save belongs to %s.", other->label) : "";
}

// Sets aside what missing mods added, as the game does when it loads the save.
void SaveEditor::validate() {
  // Reads the imported data of this edition by putting its cache prefix before each path.
  struct Reader final : core::CacheReader {
    import::CacheFs& cache;
    std::string prefix;
    Reader(import::CacheFs& cache, std::string prefix) : cache(cache), prefix(std::move(prefix)) {}
    std::optional<std::string> readActive(const std::string& path) override { return cache.readAt(prefix + path); }
  } reader(services.importer.cache(), edition_.cachePrefix());
  core::Data data;
  // Without usable game data there is nothing to compare the record with, so it is left as it is.
  if (!data.load(reader, edition_, {}) || !data["maps"].isTable() || data["maps"].table()->size() == 0) return;
  // This works on `record_` itself. `open` takes its baseline afterwards, so what is set aside
  // here does not count as a change by the player.
  const Ref<Table> report = save::validateGen1(*record_, data.tables());
  if (save::emptyReport(report)) return;
  auto count = [&](const char* list) { return report->get(list).table()->length(); };
  problem_ = S("%d creatures and %d items belong to mods that are missing. They wait until those are back.", count("lostMons"),
               count("lostItems"));
}

// A dropped file replaces the one being edited, so it is refused while there are unsaved changes.
// From then on the path is used directly and no longer belongs to a slot.
void SaveEditor::handle(const host::Event& event) {
  if (event.kind != host::Event::Kind::FileDropped) return Editor::handle(event);
  if (changed()) return ui.tell(S("Save first"), S("Then drop the file again."));
  path_ = event.name;
  inFolder_ = false;
  open();
  ui.changed();
}

// With unsaved changes the answer is no, and `back` asks what to do. The chosen creature is
// cleared first, since on a narrow layout `back` would otherwise only close it. A sheet that is
// already open is not replaced.
bool SaveEditor::mayClose() {
  if (readOnly_ || !changed()) return true;
  if (ui.sheet().empty()) {
    chosen_.reset();
    back();
  }
  return false;
}

void SaveEditor::open() {
  record_ = nullptr;
  readOnly_ = false;
  chosen_.reset();
  told_.clear();
  // An empty path gives an empty reading, with neither a record nor a present file, and so ends in
  // the hint to drop one. A file that is present but unreadable goes on to `problemWith`.
  const save::StagedFile::Reading file = path_.empty() ? save::StagedFile::Reading{} : this->file().read();
  if (!file.record && !file.present) {
    problem_ = S("No save yet. Drop a save file here.");
    return;
  }
  problem_ = problemWith(file);
  if (!problem_.empty()) return;
  // Only slots can have a pending trade. If the check itself fails, the save is also opened for
  // reading only, with the error as the reason.
  const auto trading = inFolder_ ? services.saves.tradePending(path_) : Result<bool>(false);
  if (!trading || *trading) {
    readOnly_ = true;
    problem_ = trading ? S("Finish this save's pending trade first.") : trading.error();
  }
  // Set only after the checks above, so a save that is refused leaves the record null.
  record_ = file.record;
  text_ = file.text;
  if (record_->get("meta")["format"].number() > core::Version::saveFormat)  // saving would mark it as an older format
  {
    readOnly_ = true;
    problem_ = S("A newer version wrote this save. Here it can only be looked at.");
  }
  // Format migrations depend on the active edition.
  core::GameVersion& versions = services.core.versions;
  // A copy of the active edition's id, as it must be put back once the migrations have run under
  // this save's edition.
  const std::string active(versions.get());
  versions.set(edition_.id);
  services.saves.runMigrations(*record_);
  versions.set(active);
  if (edition_.generation == 1) validate();
  // Taken after migrations and validation, so that an untouched save closes without a question.
  before_ = encoded(record_);
}

// Compares whole encoded texts, so an edit that is undone by hand is no change. Without a record
// it is false.
bool SaveEditor::changed() const { return record_ && encoded(record_) != before_; }

void SaveEditor::save(std::function<void()> then) {
  const auto now = file().read();
  // The same text as at the last reading means nobody else wrote the file, and it can be replaced
  // without asking.
  if (now.text == text_) return write(std::move(then));
  Sheet sheet{.name = "question",
              .title = S("This save changed on disk."),
              .answers = {{.id = "reload", .text = S("Reload"), .press = [this] { open(); }}},
              .focus = "reload"};
  // A different transfer mark means that creatures were moved between this save and the storage
  // box, so overwriting is not offered. In other cases the player may choose it, and `then`
  // travels along to run after the write.
  if (now.record && !(now.record->get("meta")[save::TRANSFER] == record_->get("meta")[save::TRANSFER]))
    sheet.text = S("The storage box has moved creatures. If you overwrote this save, some would be lost or doubled.");
  else
    sheet.answers.push_back({.id = "overwrite", .text = S("Overwrite"), .press = [this, then] { write(then); }});
  ui.open(std::move(sheet));
}

// The new time goes into a copy first, so a failed write leaves the edited record and its baseline
// as they were.
void SaveEditor::write(std::function<void()> then) {
  const Ref<Table> record = deepCopy(record_).table();
  record->child("meta").set("savedAt", double(services.core.clock.wall()));
  // Slots go through the save service, while a file from elsewhere is written directly at its
  // path.
  const auto done = inFolder_ ? services.saves.writeSlot(scope_, slot_, *record) : file().write(encoded(record));
  if (!done) return ui.tell(S("Not saved"), done.error());
  // Reads the result back. If no record comes out, or the reading names a copy, it counts as not
  // saved and `then` is not called.
  const auto now = file().read();
  if (!now.record || !now.copy.empty()) return ui.tell(S("Not saved"), now.error);
  // What is on disk becomes the new reference for the next `save`, and the record as it stands
  // becomes the new baseline for `changed`.
  text_ = now.text;
  record_->child("meta").set("savedAt", record->get("meta")["savedAt"]);
  before_ = encoded(record_);
  told_ = S("Saved.");
  ui.changed();
  // Runs last, as it may be the step that closes the editor.
  if (then) then();
}

// On a narrow layout the first press only returns from the chosen creature to the list. After that
// it leaves, at once if nothing would be lost.
void SaveEditor::back() {
  if (chosen_ && !ui.layout.wide()) {
    chosen_.reset();
    return;
  }
  auto close = [this] { leave = links_.onClose; };
  if (readOnly_ || !changed()) return close();
  ui.open({.name = "question",
           .title = S("Save the changes?"),
           .answers = {{.id = "save", .text = S("Save"), .press = [this, close] { save(close); }},
                       {.id = "discard", .text = S("Discard"), .press = close},
                       {.id = "keep", .text = S("Keep editing"), .press = [] {}}},
           .focus = "keep"});
}

// --- the frame

void SaveEditor::go(Page page) {
  // The choice and the search belong to the old page, so both are dropped. The focus goes to the
  // id that `build` gives the tab.
  page_ = page;
  chosen_.reset();
  search_.clear();
  ui.turnPage();
  ui.setFocus("page:" + std::string(EDITOR_PAGES[size_t(page)].first));
}

void SaveEditor::turnPage(int by) {
  // Adding the count keeps the remainder positive: from page 0, one step back gives (0 - 1 + 6) %
  // 6 = 5, the last page.
  const int count = int(std::size(EDITOR_PAGES));
  if (record_) go(Page((int(page_) + by + count) % count));
}

// Lays out the frame from top to bottom, with `y` as the next free position: title and buttons,
// tabs, a problem if there is one, then the page in what remains.
void SaveEditor::build(View& view) {
  const Layout& l = ui.layout;
  view.backdrop = [this](Paint& paint) {
    paint.fill(ui.layout.window, DEEP);
    paint.fade(ui.layout.window, mix(GROUND, accent, 0.12f));
  };
  const float side = l.small() ? 8 : l.upright() ? 10 : 32, gap = l.small() ? 4 : 6, row = l.small() ? 26 : 40;
  const float inner = l.width - 2 * side;
  float y = l.small() ? 4 : 12;
  const core::Strings& S = this->S;
  // A button without a `press` is shown disabled.
  auto button = [&](const std::string& id, const std::string& text, Rect box, bool on, const std::function<void()>& press) {
    view.controls.push_back(
        {.id = id, .text = text, .box = box, .style = Control::Style::Button, .on = on, .enabled = bool(press), .press = press});
  };
  const float end = l.small() ? 60 : 96;
  // After the edition comes the latest message, else the trainer's name, else the slot. The text
  // is cut to end before the two buttons.
  view.labels.push_back({paint.cut(std::string(edition_.label) + "  ·  " +
                                       (!told_.empty() ? told_
                                        : record_      ? box::TrainerIdentity::nameOf(record_, edition_.generation)
                                                       : slot_),
                                   l.mainType(), inner - 2 * end - 20),
                         side + 2, y + row * 0.68f, l.mainType(), TEXT});
  button("back", S("Back"), {side + inner - 2 * end - gap, y, end, row}, false, [this] { back(); });
  button("save", S("Save"), {side + inner - end, y, end, row}, false,
         record_ && !readOnly_ ? std::function<void()>([this] { save({}); }) : nullptr);
  y += row + gap;
  view.focus = "back";
  if (record_) {
    // The tabs share the width left by the gaps between them: with 936 units and five gaps of 6,
    // each of the six gets 151.
    const float width = (inner - gap * float(std::size(EDITOR_PAGES) - 1)) / float(std::size(EDITOR_PAGES));
    for (size_t i = 0; i < std::size(EDITOR_PAGES); ++i)
      button("page:" + std::string(EDITOR_PAGES[i].first), S(EDITOR_PAGES[i].second), {side + float(i) * (width + gap), y, width, row},
             size_t(page_) == i, [this, i] { go(Page(i)); });
    view.focus = "page:" + std::string(EDITOR_PAGES[size_t(page_)].first);
    y += row + 2 * gap;
  }
  Rect area{side, y, inner, l.height - y - 8};
  if (!problem_.empty()) {
    // Above a page the problem gets a single line, and the page moves down by 26. Without a record
    // it may fill the whole area.
    Column column(view, l, paint, "problem", {area.x, area.y, area.w, record_ ? 24.f : area.h}, 0);
    column.paragraph(problem_, FAILURE);
    area.y += 26;
    area.h -= 26;
  }
  if (!record_) return;
  // These two pages lay out their own area, which is why their entries in `FILLS` are null and
  // must not be reached.
  if (page_ == Page::Party || page_ == Page::Boxes) return listPage(view, area);
  if (l.wide()) area = {l.width / 2 - 360, area.y, 720, area.h};
  const std::string id = "editor:" + std::string(EDITOR_PAGES[size_t(page_)].first);
  Column column(view, l, paint, id, area, ui.scrolled(id));
  using Fill = void (SaveEditor::*)(Column&);
  static constexpr Fill FILLS[] = {&SaveEditor::playerPage, nullptr, nullptr, &SaveEditor::bagPage, &SaveEditor::dexPage,
                                   &SaveEditor::flagsPage};
  (this->*FILLS[size_t(page_)])(column);
}

// --- the player

void SaveEditor::playerPage(Column& column) {
  const int generation = edition_.generation;
  const bool third = generation == 3;
  // Generation 3 keeps the player's fields at the top of the record, the others in `player`. Money
  // is in `player` only for generation 2. The setters below hold references to these tables, so
  // they must not outlive the record.
  Table& player = third ? *record_ : record_->child("player");
  Table& purse = generation == 2 ? player : *record_;
  const char* id = third ? "trainerId" : "id";
  // A name is refused, and the old one kept, if it is empty, longer than 7 or not writable in this
  // generation's characters.
  word(column, "name", S("Name"), box::TrainerIdentity::nameOf(record_, generation), [this, third, &player](const std::string& name) {
    if (name.empty() || !box::CharacterSet::fit(name, 7, edition_.generation))
      return ui.tell(S("Name"), S("This game cannot write that name."));
    player.set("name", name);
    if (third && record_->has("playerName")) record_->set("playerName", name);
  });
  // Only the low 16 bits are shown, so a stored 70000 appears as 4464. The stored value changes
  // only when a new one is entered.
  number(column, "id", S("Trainer id"), player.get(id).whole() & 0xFFFF, 0, 65535, [&player, id](int value) { player.set(id, value); });
  if (third)
    number(column, "secret", S("Secret id"), player.get("secretId").whole(), 0, 65535,
           [&player](int value) { player.set("secretId", value); });
  number(column, "money", S("Money"), purse.get("money").whole(), 0, 999999, [&purse](int value) { purse.set("money", value); });

  const Value time = record_->get("playTime");
  // The time is either a table of hours and minutes or a number of seconds. 3725 seconds give 62
  // whole minutes, shown as 1 hour and 2 minutes. The limit of 59999 minutes is 999 hours and 59
  // minutes, the most that the fields accept.
  const double played = time.isTable() ? time["hours"].number() * 60 + time["minutes"].number() : time.number() / 60;
  const int minutes = int(std::clamp(played, 0.0, 60.0 * 1000 - 1));
  // Writes back in the form that was found. In a table the other parts stay untouched, while a
  // plain number loses its odd seconds: 1 hour and 2 minutes become 3720.
  auto setTime = [this](int hours, int rest) {
    if (Table* parts = record_->get("playTime").table()) {
      parts->set("hours", hours);
      parts->set("minutes", rest);
    } else {
      record_->set("playTime", (hours * 60 + rest) * 60);
    }
  };
  number(column, "hours", S("Hours played"), minutes / 60, 0, 999, [=](int value) { setTime(value, minutes % 60); });
  number(column, "minutes", S("Minutes"), minutes % 60, 0, 59, [=](int value) { setTime(minutes / 60, value); });
  column.row({.id = "heal", .text = S("Move to the last healing place"), .press = [this] { heal(); }}, rowHeight());
}

void SaveEditor::heal() {
  Table& save = *record_;
  const bool third = edition_.generation == 3;
  // Generation 3 has three separate fields, which are gathered into the same shape as `lastHeal`
  // so that the rest can treat both alike.
  const Value place =
      third ? table({{"map", save.get("healMap")}, {"x", save.get("healX")}, {"y", save.get("healY")}}) : save.get("lastHeal");
  // Checked before anything is changed, so a save without a healing place stays as it is.
  if (!place["map"].isText()) return ui.tell(S("Healing place"), S("This save remembers none."));
  Table& player = third ? save : save.child("player");
  for (const char* field : {"map", "x", "y"}) player.set(field, place[field]);
  for (const char* field : {"surfing", "underwater", "biking"})  // at the new place the player stands
    if (player.has(field)) player.set(field, false);
  if (third) player.set("bikeType", {});
  // Generation 1 keeps these states at the top of the record, not with the player, so the loop
  // above does not reach them.
  if (edition_.generation == 1) {
    if (save.has("onBike")) save.set("onBike", false);
    save.set("safari", {});
    if (place["outdoor"].isTable()) save.set("lastOutdoor", deepCopy(place["outdoor"]));  // where its exit leads
  }
  ui.tell(S("Healing place"), S("The game goes on there."));
}

}  // namespace launcher
