/*
 * Finds mod versions in two places of `meta`: the list of mods that were loaded at the save, and
 * `dataVersions` for those that this list cannot answer for. `keepDataVersions` carries the second
 * forward from save to save, and `dataVersion` reads through both. `modsDiff` sets the stored list
 * against the mods loaded now, and `modsDiffNotice` puts its result into a sentence.
 */
#include "save/save_meta.hpp"

#include "base/format.hpp"
#include "save/slot_registry.hpp"

namespace save {

std::string_view playthroughIdOf(const Table& save) {
  const Table* meta = save.get("meta").table();
  std::string_view id = meta ? meta->get("playthroughId").text() : std::string_view();
  return isPlainName(id) ? id : std::string_view();
}

// A row in the list wins over `dataVersions`. A row without a version does not end the search.
static Value versionIn(const Value& meta, const Value& mod) {
  if (const Table* rows = meta["mods"].table())
    for (const auto& [i, row] : *rows)
      if (row["id"] == mod && !row["version"].isNone()) return row["version"];
  return meta["dataVersions"].isTable() ? meta["dataVersions"].table()->get(mod) : Value();
}

// Call it once the new `meta` is in the record, as `SaveData::save` does. If a mod was listed at
// "1.2.0" and is now off, the new list lacks it, so "1.2.0" comes from `before` and is kept for
// the next save.
void keepDataVersions(Table& save, const Value& before) {
  auto versions = table();
  Value meta = save.get("meta");
  if (const Table* kept = save.get("modData").table())
    for (const auto& [mod, data] : *kept) {
      Value now = versionIn(meta, mod);
      versions->set(mod, now.isNone() ? versionIn(before, mod) : now);
    }
  save.child("meta").set("dataVersions", versions->size() ? Value(versions) : Value());
}

std::string dataVersion(const Table& save, const Value& mod) {
  Value version = versionIn(save.get("meta"), mod);
  return std::string(version.text("0.0.0"));
}

// Rows are bare ids or tables with an `id`. Ids compare as text, so "10" comes before "9".
static Ref<Table> sortedById(std::vector<Value> rows) {
  auto idOf = [](const Value& row) { return row.isTable() ? toText(row["id"]) : toText(row); };
  std::stable_sort(rows.begin(), rows.end(), [&](const Value& a, const Value& b) { return idOf(a) < idOf(b); });
  return listOf(rows);
}

// An empty text stands for a missing version, because `modsDiff` reads none as "was not in the
// save".
static Value versionOf(const Value& mod) { return mod["version"].isNone() ? Value("") : mod["version"]; }

Ref<Table> modsDiff(const Table& save, const Value& mods) {
  auto versions = table();
  if (const Table* stored = save.get("meta")["mods"].table())
    for (const auto& [i, mod] : *stored)
      if (!mod["id"].isNone()) versions->set(mod["id"], versionOf(mod));
  std::vector<Value> added, removed, changed;
  if (mods.isTable())
    for (const auto& [i, mod] : *mods.table()) {
      Value id = mod["id"], was = versions->get(id);
      const bool chosen = !mod["shipped"].truthy();  // others came with the program
      if (chosen && was.isNone())
        added.push_back(id);
      else if (chosen && !(was == versionOf(mod)))
        changed.push_back(table({{"id", id}, {"from", was}, {"to", versionOf(mod)}}));
      // Striking out each loaded mod leaves only those that are gone. With a 1.0 and b 2.0 stored,
      // and a 1.1 and c loaded, a is changed, c is added and b remains as removed. Shipped mods
      // are struck out too, though they never count as added or changed.
      versions->set(id, {});
    }
  for (const auto& [id, version] : *versions) removed.push_back(id);
  return table({{"added", sortedById(added)}, {"removed", sortedById(removed)}, {"changed", sortedById(changed)}});
}

std::string modsDiffNotice(const Value& diff, const Value& meta) {
  auto count = [](const Value& rows) { return rows.isTable() ? rows.table()->length() : 0; };
  std::string parts;
  auto part = [&](const char* list, const char* words) {
    size_t n = count(diff[list]);
    if (n) parts += (parts.empty() ? "" : ", ") + std::to_string(n) + words;
  };
  // One removed and two changed out of five give "This save was made with 5 mods; 1 is no longer
  // active, 2 changed version".
  part("removed", count(diff["removed"]) == 1 ? " is no longer active" : " are no longer active");
  part("changed", " changed version");
  part("added", " newly active");
  if (parts.empty()) return {};
  size_t mods = count(meta["mods"]);
  return *format("This save was made with %d mod%s; %s", mods, mods == 1 ? "" : "s", parts);
}

}  // namespace save
