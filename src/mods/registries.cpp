/*
 * Puts the records that mods and the base register into the dataset of the running generation.
 * `ROWS` tells for each registry where its records lie and how one is found and stored there.
 * `add`, `override` and `patch` all go through `change`, which queues them while the registry is
 * collecting and otherwise hands them to `apply` at once. `merge` ends the collecting and applies
 * the queue in its order, so a patch finds what was added before it. `authors_` remembers who
 * changed an id last, for `blame`.
 */
#include "mods/registries.hpp"

#include <algorithm>
#include <cctype>

#include "base/budget.hpp"
#include "base/format.hpp"
#include "base/logger.hpp"
#include "core/data.hpp"
#include "events/runtime.hpp"

namespace mods {

static constexpr int DEEPEST_RECORD = 100;

// Where one call works: `data` is the whole dataset, `home` the registry's own table in it. It
// holds only references and views, so it must not outlive the call that builds it.
struct RegistryPlace {
  Table& data;
  Table& home;
  std::string_view registry, owner;
};

// Without functions of its own a row keeps each record in `home` under its id. `find` and `store`
// have to agree on the place: `apply` looks with one whether an id exists and writes with the
// other.
struct RegistryRow {
  std::string_view name;
  std::array<std::string_view, 3> homes;  // path in the dataset of each generation; empty: it has no place there
  Value (*find)(const RegistryPlace&, std::string_view id) = [](const RegistryPlace& at, std::string_view id) { return at.home.get(id); };
  void (*store)(const RegistryPlace&, std::string_view id, const Value& record) = [](const RegistryPlace& at, std::string_view id,
                                                                                     const Value& record) { at.home.set(id, record); };
  bool onlyOverride = false;
};

// Failure reports of sounds name the mod.
static void storeSound(const RegistryPlace& at, std::string_view id, const Value& record) {
  at.home.set(id, record);
  // For a song `x` of mod `m` this sets `audio._owners.songs.x` to `m`.
  if (at.owner != "base") at.data.child("audio").child("_owners").child(at.registry).set(id, at.owner);
}

// Keeps one scale for each path: storing a record clears those with the same path, whatever their
// ids are.
static void storeScale(const RegistryPlace& at, std::string_view id, const Value& record) {
  // The keys are gathered first, so that the table does not change while it is walked.
  std::vector<Value> replaced;
  for (const auto& [key, other] : at.home)
    if (other["path"] == record["path"]) replaced.push_back(key);
  for (const Value& key : replaced) at.home.set(key, {});
  at.home.set(id, record);
}

// Generations 1 and 2 keep how moves look in one table among others, which mods may change as well.
static Table& animationsAround(const RegistryPlace& at, std::string_view id) {
  // An id that `home` holds itself is taken there, so the tables beside the moves stay within
  // reach: the id `moveAnims` means that whole table. Any other id belongs to the table of moves,
  // if there is one.
  for (std::string_view moves : {"moveAnims", "moves"})
    if (Table* all = at.home.get(moves).table(); all && !at.home.has(id)) return *all;
  return at.home;
}
static Value findAnimation(const RegistryPlace& at, std::string_view id) { return animationsAround(at, id).get(id); }
static void storeAnimation(const RegistryPlace& at, std::string_view id, const Value& record) { animationsAround(at, id).set(id, record); }

// The chart keeps its types by id and its match-ups ("WATER>FIRE") as a list whose order counts.
static int findMatchup(const Table& list, std::string_view id) {
  // In "WATER>FIRE" the arrow is at 5: the attacker is the text before it, the defender the text
  // from 6 on. The search runs from the end, so of two equal pairs the later one is found. Places
  // count from 1, and 0 means none.
  size_t arrow = id.find('>');
  for (int i = int(list.length()); i > 0; --i)
    if (list.get(i)["attacker"] == id.substr(0, arrow) && list.get(i)["defender"] == id.substr(arrow + 1)) return i;
  return 0;
}
static Value findType(const RegistryPlace& at, std::string_view id) {
  if (id.find('>') == id.npos) return at.home.get("types")[id];
  Table& list = at.home.child("matchups");
  return list.get(findMatchup(list, id));
}
static void storeType(const RegistryPlace& at, std::string_view id, const Value& record) {
  size_t arrow = id.find('>');
  if (arrow == id.npos) {
    at.home.child("types").set(id, record);
    return;
  }
  // The pair in the id overrules what the record says, so that `findMatchup` finds the row again
  // under the same id.
  if (Table* row = record.table()) {
    row->set("attacker", id.substr(0, arrow));
    row->set("defender", id.substr(arrow + 1));
  }
  Table& list = at.home.child("matchups");
  int place = findMatchup(list, id);
  // A known pair is replaced where it stands, which keeps the order of the list; a new one goes to
  // the end, in a list of 110 to place 111.
  list.set(place ? place : int(list.length()) + 1, record);
}

// Every mod's scripts of a map stand beside each other in load order: {`modId`, `scripts`}.
static Value findScripts(const RegistryPlace& at, std::string_view map) {
  // Only the layer of the asking mod counts, so two mods can both `add` scripts to one map without
  // the second being refused.
  if (Table* layers = at.home.get(map).table())
    for (const auto& [i, layer] : *layers)
      if (layer["modId"] == at.owner) return layer["scripts"];
  return {};
}
static void storeScripts(const RegistryPlace& at, std::string_view map, const Value& scripts) {
  Table& layers = at.home.child(map);
  for (const auto& [i, layer] : layers)
    if (layer["modId"] == at.owner) {
      // A mod that stores again keeps its place in the load order.
      layer.table()->set("scripts", scripts);
      return;
    }
  layers.append(table({{"modId", at.owner}, {"scripts", scripts}}));
}

// The homes stand in the order of the generations, and those left off at the end are empty: `maps`
// has no third one, so `apply` refuses it in generation 3.
static const RegistryRow ROWS[] = {
    {"kivvet", {"kivvet", "kivvet", "kivvet"}},
    {"moves", {"moves", "moves", "moves"}},
    {"items", {"items", "items", "items"}},
    {"trainers", {"trainers", "gen2Trainers", "trainers"}},
    {"encounters", {"encounters", "gen2Encounters", "encounters"}},
    {"maps", {"maps", "gen2Maps"}},
    {"tilesets", {"tilesets", "gen2Tilesets"}},
    {"text", {"text", "text", "text"}},
    {"sprites", {"sprites", "gen2Sprites"}},
    {"icons", {"icons", "gen2Icons"}},
    {"palettes", {"palettes", "gen2Palettes"}},
    {"field", {"field", "field"}},
    {"constants", {"constants", "gen2Constants"}},
    {"font", {"font", "font"}},
    {.name = "songs", .homes = {"audio.songs", "audio.songs", "audio.songs"}, .store = storeSound},
    {.name = "sfx", .homes = {"audio.sfx", "audio.sfx", "audio.sfx"}, .store = storeSound},
    {.name = "cries", .homes = {"audio.cries", "audio.cries", "audio.cries"}, .store = storeSound},
    {.name = "strings", .homes = {"strings", "strings", "strings"}, .onlyOverride = true},
    {.name = "type_chart", .homes = {"type_chart", "type_chart", "type_chart"}, .find = findType, .store = storeType},
    {"move_effects", {"move_effects", "gen2MoveEffects", "gen3MoveEffects"}},
    {"statuses", {"statuses", "gen2Statuses", "gen3Statuses"}},
    {"ai_classes", {"ai_classes", "gen2AiClasses", "gen3AiClasses"}},
    {"balls", {"balls", "gen2Balls", "balls"}},
    {"rulesets", {"rulesets"}},
    {"growth_rates", {"growth_rates", "growth_rates"}},
    {"held_items", {"", "gen2HeldItems"}},
    {.name = "battle_anims",
     .homes = {"battle_anims", "gen2BattleAnims", "gen3BattleAnims"},
     .find = findAnimation,
     .store = storeAnimation},
    {.name = "battle_sprite_scales", .homes = {"battle_sprite_scales"}, .store = storeScale},
    {"item_effects", {"", "", "item_effects"}},
    {"evolution_methods", {"", "", "evolution_methods"}},
    {.name = "map_scripts", .homes = {"map_scripts", "", "map_scripts"}, .find = findScripts, .store = storeScripts},
    {"screens", {"screens", "screens", "screens"}},
    {"render_pipelines", {"render_pipelines", "render_pipelines", "render_pipelines"}},
    {"tokens", {"", "tokens"}},
    {"landmarks", {"", "gen2Landmarks.landmarks"}},
    {"radio_channels", {"", "gen2EventTables.radio"}},
    {"phone_contacts", {"", "gen2EventTables.phone"}},
    {"decorations", {"", "gen2EventTables.decorations"}},
    {"ball_fruits", {"", "gen2EventTables.fruits"}},
};

// Merges `fields` into `into` level by level: {stats = {hp = 5}} changes `hp` and leaves the other
// stats alone. A plain list replaces the old value whole, and so does anything below the depth
// limit, which also ends the descent in tables that contain themselves. A table is never folded
// into itself, as it would change while it is walked.
static void fold(Table& into, const Table& fields, int depth = 0) {
  for (const auto& [key, value] : fields) {
    Table *there = into.get(key).table(), *changes = value.table();
    bool maps = there && changes && there != changes && !changes->plainList() && depth < DEEPEST_RECORD;
    if (maps)
      fold(*there, *changes, depth + 1);
    else
      into.set(key, value);
  }
}

// An id without capitals and dashes, to find those that are easily taken for each other.
static std::string plain(std::string_view id) {
  // `Fire-Stone` and `FIRE_STONE` both give `firestone`. The casts are needed because the
  // functions of <cctype> are undefined for negative values, which a `char` may have.
  std::string letters;
  for (char c : id)
    if (std::isalnum(uint8_t(c))) letters += char(std::tolower(uint8_t(c)));
  return letters;
}
static std::string meant(const Table& home, std::string_view id) {
  const std::string wanted = plain(id);
  // The length is compared first because it is cheap: for an id of 4 characters, keys of 8 or more
  // are skipped without building their plain form.
  for (const auto& [key, record] : home)
    if (key.isText() && key.text().size() < 2 * id.size() && plain(key.text()) == wanted)
      return std::string("; it is written '").append(key.text()) + "'";
  return {};
}

// Fields that games read, though only mods ever write them.
constexpr std::string_view OF_MODS[] = {
    "modEffect", "aiClass",     "aiMods",           "brain",           "file",      "loopFile",   "chip", "text",
    "dexEntry",  "battleTheme", "battleScaleFront", "battleScaleBack", "trueColor", "fixedDamage"};

// A field that no record of its kind has, or a text in place of a number: probably a typing mistake. Empty: none found.
static std::string findTypo(const Value& record, const Value& before, const Table& home) {
  constexpr size_t MOST = 5000;  // records; searching more would take too long
  if (!record.isTable() || home.size() == 0 || home.size() > MOST) return {};
  for (const auto& [key, value] : *record.table()) {
    if (std::ranges::find(OF_MODS, key.text()) != std::end(OF_MODS)) continue;
    if (value.isText() && before.isTable() && before.table()->get(key).isNumber())
      return "its '" + toText(key) + "' was a number before, and is a text now";
    // One record with the field is enough. So is one that is not a table, since then the registry
    // has no common set of fields to compare with. The `record` of the inner loop hides the
    // parameter.
    bool known = false;
    for (const auto& [id, record] : home)
      if ((known = !record.isTable() || record.table()->has(key))) break;
    if (!known) return "no record had a field '" + toText(key) + "' before";
  }
  return {};
}

Registry::Registry(events::Runtime& runtime, const RegistryRow& row, Ref<Table> data, int generation, const Changed& changed)
    : runtime_(runtime), row_(row), data_(std::move(data)), generation_(generation), changed_(changed) {}

// With `make`, missing tables on the path are created; without it the dataset is only read, and a
// missing one gives null. The pointer owns nothing: the table lives because the dataset holds it.
Table* Registry::home(bool make) const {
  const std::string_view home = row_.homes[size_t(generation_ - 1)];
  if (home.empty()) return nullptr;
  if (make) return core::Data::ensure(*data_, home).value_or(nullptr).get();
  Value at = data_;
  // Takes the path apart at its dots: `gen2EventTables.radio` leads to `gen2EventTables` first and
  // to `radio` in it next. The `min` calls cover the last part, which no dot follows.
  for (std::string_view path = home; !path.empty();) {
    size_t end = std::min(path.find('.'), path.size());
    at = at[path.substr(0, end)];
    path.remove_prefix(std::min(end + 1, path.size()));
  }
  return at.table();
}

// Gives none, so that a caller can report and return in one step.
Value Registry::refuse(const Change& change, const std::string& why) const {
  runtime_.reportError(change.owner, change.line + std::string(row_.name) + ": " + why);
  return {};
}

// The id stays empty here and in the two below; `change` fills it in after checking that it is a
// text.
Value Registry::add(const Value& id, const Value& record, std::string_view owner, std::string_view line) {
  return change({Kind::Add, {}, record, std::string(owner), std::string(line)}, id);
}
Value Registry::override(const Value& id, const Value& record, std::string_view owner, std::string_view line) {
  return change({Kind::Override, {}, record, std::string(owner), std::string(line)}, id);
}
Value Registry::patch(const Value& id, const Value& fields, std::string_view owner, std::string_view line) {
  return change({Kind::Patch, {}, fields, std::string(owner), std::string(line)}, id);
}

Value Registry::change(Change change, const Value& id) {
  if (!id.isText() || id.text().empty()) return refuse(change, "an id must be a text, not " + (id.isText() ? "an empty one" : toText(id)));
  change.id = id.text();
  if (change.record.isNone()) return refuse(change, "no record for '" + change.id + "'");
  // While collecting, only the form of a change is checked. Whether its id exists shows in
  // `merge`, once the changes before it are applied.
  if (!collecting_) return apply(change);
  if (waiting_.size() >= budget::MOD_RECORDS) return refuse(change, "more changes than any game has records");
  Value shared = change.kind == Kind::Patch ? get(change.id, change.owner) : change.record;
  // Lets `get` find the record before it is in the dataset. A patch is left out, as its fields are
  // no whole record. This has to come before the move below, which empties `change`.
  if (change.kind != Kind::Patch) awaited_[change.id] = change.record;
  waiting_.push_back(std::move(change));
  return shared;
}

Value Registry::apply(const Change& change) {
  Table* home = this->home(true);
  if (!home) return refuse(change, "has no place in games of generation " + std::to_string(generation_));
  if (row_.onlyOverride && change.kind != Kind::Override) return refuse(change, "takes only override");
  RegistryPlace place{*data_, *home, row_.name, change.owner};
  Value there = row_.find(place, change.id);
  Value record = change.record;
  const Value before = changed_ ? Value() : there;  // a generation that is told of changes may take names where it keeps numbers
  // Has to run before `fold` and `store`: afterwards the new fields would stand in `home`
  // themselves and all pass as known. Each find uses up one of the checks, which limits both the
  // warnings and the searching.
  const std::string typo = change.owner == "base" || typoChecksLeft_ == 0 ? "" : findTypo(record, before, *home);
  if (!typo.empty()) --typoChecksLeft_;
  // The base gets the record that is there already and leaves it as it is; for a mod the same case
  // is an error.
  if (change.kind == Kind::Add && !there.isNone())
    return change.owner == "base" ? there : refuse(change, "'" + change.id + "' exists already; use override or patch");
  if (change.kind == Kind::Patch) {
    // The search for a similar id walks the registry, so it uses up a check too, even if it finds
    // nothing. With none left the message goes without the hint.
    if (there.isNone())
      return refuse(change,
                    "there is no '" + change.id + "' to patch" + (typoChecksLeft_ && typoChecksLeft_-- ? meant(*home, change.id) : ""));
    if (!there.isTable() || !record.isTable()) return refuse(change, "'" + change.id + "' has no fields to patch; use override");
    // Changes the stored table itself, so whoever holds it sees the patch. From here on `record`
    // is the whole record and no longer just the fields.
    fold(*there.table(), *record.table());
    record = there;
  }
  row_.store(place, change.id, record);
  if (!typo.empty() &&
      home->get(std::string_view(change.id)) == record)  // only records that are stored as they are: others have no such fields
    Logger::warn("[%s] %s%s '%s': %s", change.owner, change.line, row_.name, change.id, typo);
  // The last one to change an id answers for it, even if it only patched a field.
  authors_[change.id] = {change.owner, change.line};
  // For a patch this passes only the changed fields. If it fails, the error is reported, but the
  // record stays stored and is returned.
  if (const Result<> done = changed_ ? changed_(row_.name, change.id, change.record) : Result<>(); !done)
    refuse(change, "'" + change.id + "': " + done.error());
  return record;
}

// A waiting record comes before the stored one. Looking up never creates the registry's table.
Value Registry::get(std::string_view id, std::string_view owner) const {
  if (auto at = awaited_.find(id); at != awaited_.end()) return at->second;
  Table* home = this->home();
  return home ? row_.find({*data_, *home, row_.name, owner}, id) : Value();
}

// False means that no mod has changed this id, and that nothing was reported.
bool Registry::blame(std::string_view id, const std::string& what) const {
  auto at = authors_.find(id);
  if (at == authors_.end() || at->second.mod == "base") return false;
  runtime_.reportError(at->second.mod, at->second.line + what);
  return true;
}

void Registry::withdraw(std::string_view owner) {
  std::erase_if(waiting_, [&](const Change& c) { return c.owner == owner; });
  // Built anew from what still waits: if mods A and B both override `x` and B is withdrawn, `x`
  // gives A's record again. What was applied already stays.
  awaited_.clear();
  for (const Change& change : waiting_)
    if (change.kind != Kind::Patch) awaited_[change.id] = change.record;
}

void Registry::merge() {
  // Cleared first, so that a change made during the loop is applied at once. The queue is taken
  // out of `waiting_` for the same reason: it cannot change while it is walked.
  collecting_ = false;
  awaited_.clear();
  for (const Change& change : std::exchange(waiting_, {})) apply(change);
}

Registries::Registries(events::Runtime& runtime, const Ref<Table>& data, int generation) {
  // Registries without a place in this generation are made as well, so that using one gives a
  // clear error.
  for (const RegistryRow& row : ROWS) registries_.try_emplace(row.name, runtime, row, data, generation, changed);
}

void Registries::collect() {
  for (auto& [name, registry] : registries_) registry.collect();
}
void Registries::withdraw(std::string_view owner) {
  for (auto& [name, registry] : registries_) registry.withdraw(owner);
}
// The order of changes holds within a registry; across registries they are not applied in the
// order in which the mods made them.
void Registries::merge() {
  for (auto& [name, registry] : registries_) registry.merge();
}

}  // namespace mods
