/*
 * Reads and changes the player's choices about mods in the options table it is given. An on or off
 * answer is looked up for the edition under `modsByVersion` first, then for all editions under
 * `mods`. migrateModEnablement fills the first level from the second once and marks the record as
 * done. Load order and forcing have keys of their own and do not depend on these answers.
 */
#include "save/mod_settings.hpp"

#include "core/game_version.hpp"

namespace save {

using core::Edition;
using core::GameVersion;

// Anything but a real true or false counts as no answer, so a stray number or text falls through
// to the next level.
static std::optional<bool> flag(const Value& value) { return value.isFlag() ? std::optional(value.truthy()) : std::nullopt; }

std::optional<bool> modEnabled(const Table& options, std::string_view mod, std::string_view edition) {
  if (auto own = flag(options.get("modsByVersion")[edition][mod])) return own;
  return flag(options.get("mods")[mod]);
}

void setModEnabled(Table& options, std::string_view mod, bool enabled, std::string_view edition) {
  if (mod.empty()) return;
  if (edition.empty()) {
    options.child("mods").set(mod, enabled);
    return;
  }
  // Only real differences stand here, so that a later change of the shared answer reaches every other edition.
  bool shared = options.get("mods")[mod].is(enabled);
  // With a shared true, a true for the edition clears its entry and a false stores one.
  options.child("modsByVersion").child(edition).set(mod, shared ? Value() : Value(enabled));
}

bool migrateModEnablement(Table& options, const Table& installed) {
  if (options.get("modsByVersionMigrated").is(true)) return false;
  auto known = table();  // id → its row, or true
  auto collect = [&](const Value& flags) {
    if (!flags.isTable()) return;
    for (const auto& [id, enabled] : *flags.table())
      if (!id.text().empty()) known->insert(id, true);
  };
  collect(options.get("mods"));
  for (const Edition& edition : GameVersion::editions()) collect(options.get("modsByVersion")[edition.id]);
  for (const auto& [i, row] : installed) {
    // A full row replaces the bare `true`, so that `experimental` can be read from it below.
    if (!row["id"].text().empty()) known->set(row["id"], row);
    if (!row.text().empty()) known->insert(row, true);
  }
  // The mark stays unset here, so the migration runs again once there are mods.
  if (known->size() == 0) return false;  // a fresh installation: nothing to write for it yet

  for (const auto& [id, row] : *known) {
    // Without a shared answer a mod starts switched on, unless its row says it is experimental.
    bool enabled = flag(options.get("mods")[id.text()]).value_or(!row["experimental"].truthy());
    for (const Edition& edition : GameVersion::editions()) {
      Table& own = options.child("modsByVersion").child(edition.id);
      // An answer that the edition already has stays: with a shared false and one edition at true,
      // only the others get false.
      if (!own.get(id).isFlag()) own.set(id, enabled);
    }
  }
  options.child("mods");
  options.set("modsByVersionMigrated", true);
  return true;
}

// The first place of an id counts: b, a, b becomes b, a.
static void addOnce(std::vector<std::string>& ids, std::string_view id) {
  if (!id.empty() && std::find(ids.begin(), ids.end(), id) == ids.end()) ids.emplace_back(id);
}

std::vector<std::string> modOrder(const Table& options) {
  std::vector<std::string> ids;
  const Table* stored = options.get("modOrder").table();
  for (size_t i = 1; stored && i <= stored->length(); ++i) addOnce(ids, stored->get(double(i)).text());
  return ids;
}

void setModOrder(Table& options, const std::vector<std::string>& ids) {
  std::vector<std::string> clean;
  for (const std::string& id : ids) addOnce(clean, id);
  options.set("modOrder", listOf(std::vector<Value>(clean.begin(), clean.end())));
}

// `true` is how it was stored when only generation 2 could be forced.
bool modForced(const Table& options, std::string_view mod, std::string_view edition) {
  Value forced = options.get("modsGen2")[mod];
  const Edition* known = GameVersion::find(edition);
  return forced.is(true) ? known && known->generation == 2 : forced[edition].is(true);
}

bool setModForced(Table& options, std::string_view mod, bool forced, std::string_view edition) {
  if (mod.empty() || !GameVersion::find(edition)) return false;
  auto editions = table();
  Value stored = options.get("modsGen2")[mod];
  if (const Table* there = stored.table())
    for (const auto& [id, value] : *there) editions->set(id, value);
  // The old `true` is spelled out for each generation 2 edition before the change, so switching
  // one off leaves the others forced.
  if (stored.is(true))
    for (const Edition& e : GameVersion::editions())
      if (e.generation == 2) editions->set(e.id, true);
  editions->set(edition, forced ? Value(true) : Value());
  options.child("modsGen2").set(mod, editions->size() ? Value(editions) : Value());
  return true;
}

std::optional<bool> cartModEnabled(const Table& options, std::string_view cart, std::string_view mod) {
  return flag(options.get("cartMods")[cart][mod]);
}

}  // namespace save
