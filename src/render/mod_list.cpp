/*
 * Keeps a working copy of the mods in load order and writes the player's changes through to the
 * game's options. `rows` puts the mods first, so a row number below `mods_.size()` is also an
 * index into `mods_`; `note`, `choose`, `move` and `options` rely on that. Changes set `changed_`,
 * which `store` uses up when it has the options written. `restart` compares `begun_`, taken in the
 * constructor, with the plan as it is now.
 */
#include "render/mod_list.hpp"

#include "save/mod_settings.hpp"
#include "save/options_record.hpp"

namespace render {
namespace {

// Types other than a toggle show the label of the choice that has this value, or the bare value if
// no choice has it.
std::string labelOf(const core::Strings& strings, const Value& option, const Value& value) {
  std::string name(option["label"].text(option["key"].text()));
  if (option["type"] == "toggle") return name + " " + strings(value.truthy() ? "ON" : "OFF");
  for (const auto& [i, choice] : *option["choices"].table())
    if (choice["value"] == value) return name + " " + toText(choice["label"]);
  return name + " " + toText(value);
}

// The loop stops one short of the end, so the last choice and a value that is no choice both lead
// to the first one. With the choices 1, 2, 3 the value 2 gives 3, and 3 gives 1.
Value nextOf(const Value& option, const Value& value) {
  if (option["type"] == "toggle") return !value.truthy();
  const Table& choices = *option["choices"].table();
  for (size_t i = 1; i < choices.length(); ++i)
    if (choices.get(double(i))["value"] == value) return choices.get(double(i + 1))["value"];
  return choices.get(1)["value"];
}

}  // namespace

ModList::ModList(core::Game& game, ManagerLinks links) : game_(game), links_(std::move(links)) {
  readMods();
  // Must follow `readMods`, since the plan is made from the mods it has read.
  begun_ = plan();
}

// As the next start will take them: the player's order, then the rest by id.
void ModList::readMods() {
  std::string_view edition = game_.services.versions.get();
  if (links_.installed)
    for (const auto& [i, row] : *links_.installed) {
      std::string id(row["id"].text());
      // The answer is kept by edition; a mod without one counts as on.
      bool on = save::modEnabled(*game_.options, id, edition).value_or(true);
      mods_.push_back({id, std::string(row["name"].text(id)), toText(row["version"]), std::string(row["skipped"].text()), on});
    }
  std::vector<std::string> order = save::modOrder(*game_.options);
  // A mod that is missing from the order gets the order's size as its place, so such mods tie and
  // the id decides. With the order b, a the mods a, b, c, d get 1, 0, 2, 2 and are listed as b, a,
  // c, d.
  auto place = [&](const Mod& mod) { return std::pair(std::find(order.begin(), order.end(), mod.id) - order.begin(), mod.id); };
  std::sort(mods_.begin(), mods_.end(), [&](const Mod& a, const Mod& b) { return place(a) < place(b); });
}

std::vector<ModList::Row> ModList::rows() const {
  const core::Strings& strings = game_.strings;
  std::string on = strings("ON"), off = strings("OFF");
  std::vector<Row> rows;
  for (const Mod& mod : mods_) rows.push_back({Kind::Mod, (mod.problem.empty() ? mod.on ? on : off : "--") + " " + mod.name});
  rows.push_back({Kind::SafeMode, strings("SAFE MODE") + " " + (save::isSafeMode(game_.options) ? on : off)});
  if (game_.options->get("modProfiles")[1].isTable())
    rows.push_back({Kind::Setup, strings("SETUP") + " " + std::string(game_.options->get("activeProfile").text("--"))});
  rows.push_back({Kind::Back, strings("BACK")});
  return rows;
}

// A problem from the loader goes before an error, and an error before the version. Of several
// errors of one mod, the last in the table shows.
std::string ModList::note(size_t row) const {
  if (row >= mods_.size()) return mods_.empty() ? game_.strings("No mods are\ninstalled yet.") : "";
  const Mod& mod = mods_[row];
  if (!mod.problem.empty()) return mod.problem;
  std::string last;
  if (Table* errors = links_.status["errors"].table())
    for (const auto& [i, error] : *errors)
      if (error["mod"] == mod.id) last = error["message"].text();
  return last.empty() ? mod.version : last;
}

// The first entry stands for safe mode, so switching that alone already makes a different plan.
// The ids follow in load order: swapping two active mods counts as a change, swapping one with a
// mod that is off does not.
std::vector<std::string> ModList::plan() const {
  std::vector<std::string> plan{save::isSafeMode(game_.options) ? "safe" : ""};
  for (const Mod& mod : mods_)
    if (mod.on) plan.push_back(mod.id);
  return plan;
}

void ModList::change() {
  changed_ = true;
  game_.options->set("activeProfile", NONE);  // the mods no longer match a setup
}

void ModList::choose(size_t row) {
  if (row < mods_.size()) {
    Mod& mod = mods_[row];
    if (!mod.problem.empty()) return;
    mod.on = !mod.on;
    change();
    return save::setModEnabled(*game_.options, mod.id, mod.on, game_.services.versions.get());
  }
  const Kind kind = rows()[row].kind;
  if (kind == Kind::Setup) chooseSetup();
  if (kind != Kind::SafeMode) return;
  // Not through `change`: safe mode leaves the name of the active setup in place.
  changed_ = true;
  save::setSafeMode(*game_.options, !save::isSafeMode(game_.options));
}

// The next of the player's setups. Which save belongs to it is the launcher's business: this game is still running.
void ModList::chooseSetup() {
  // Starts with the first setup, which stays if the active one is the last or there is none. With
  // A, B, C and B active, the loop picks C; with C active, it finds no successor and A remains.
  Value setups = game_.options->get("modProfiles"), next = setups[1];
  for (int i = 1; setups[i + 1].isTable(); ++i)
    if (setups[i]["name"] == game_.options->get("activeProfile")) next = setups[i + 1];
  for (Mod& mod : mods_) {
    // A mod that the setup does not mention is switched off.
    mod.on = next["enabled"][mod.id].truthy();
    save::setModEnabled(*game_.options, mod.id, mod.on, game_.services.versions.get());
  }
  // Copied, because `nextOption` writes into the stored values and must not alter the setup
  // itself.
  if (Table* own = next["options"].table())
    for (const auto& [mod, values] : *own) game_.options->child("modOptions").set(mod, deepCopy(values));
  // This clears `activeProfile`, so the new name has to be set after it.
  change();
  restarts_ = true;  // mods may read their options only at the start
  game_.options->set("activeProfile", next["name"]);
}

bool ModList::move(size_t row, int direction) {
  // Up from row 0 wraps around to the largest `size_t`, which the check below refuses just like a
  // step past the end.
  const size_t to = row + size_t(direction);
  if (row >= mods_.size() || to >= mods_.size()) return false;
  std::swap(mods_[row], mods_[to]);
  std::vector<std::string> order;
  for (const Mod& mod : mods_) order.push_back(mod.id);
  save::setModOrder(*game_.options, order);
  return changed_ = true;
}

// --- a mod's own options: a stored answer, or the one that the mod itself starts with

Value ModList::valueOf(const std::string& mod, const Value& option) const {
  Value stored = game_.options->get("modOptions")[mod][option["key"].text()];
  return stored.isNone() ? option["default"] : stored;
}

std::vector<ModList::Option> ModList::options(size_t row) const {
  std::vector<Option> options;
  if (row >= mods_.size() || !links_.optionRows) return options;
  const std::string& mod = mods_[row].id;
  for (const auto& [i, entry] : *links_.optionRows)
    if (const Table* own = entry["id"] == mod ? entry["rows"].table() : nullptr)
      for (const auto& [k, option] : *own) options.push_back({labelOf(game_.strings, option, valueOf(mod, option)), option});
  return options;
}

std::string ModList::nextOption(size_t row, const Value& option) {
  const std::string& mod = mods_[row].id;
  Value value = nextOf(option, valueOf(mod, option));
  // Options are not part of the plan, so a new value alone is stored but causes no restart.
  game_.options->child("modOptions").child(mod).set(option["key"], value);
  changed_ = true;
  return labelOf(game_.strings, option, value);
}

void ModList::store() {
  if (std::exchange(changed_, false) && links_.writeOptions) links_.writeOptions();
}

void ModList::restart() const {
  // A mod switched off and on again gives the old plan and needs no restart. Taking a setup asks
  // for one even if the plan is the same.
  if ((restarts_ || plan() != begun_) && links_.restart) links_.restart();
}

}  // namespace render
