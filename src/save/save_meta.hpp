// What a save says about itself, in its field `meta`, and how the mods of then differ from those of now.
#pragma once

#include "base/table.hpp"

namespace save {

// In `meta`, fresh whenever the storage box has moved something in or out of a save. It stays there while the game goes on.
constexpr const char* TRANSFER = "transfer";
// In `meta`: the save went on in a slot of its own, and another save still has the same playthrough id. True until the next start.
constexpr const char* TWIN = "twin";

std::string_view playthroughIdOf(const Table& save);  // empty: it has none that could name a folder

// `meta.dataVersions`: which version of each mod its data in this save comes from. A mod that is off keeps its data, and must not
// run all its migrations again once it is back. `before`: the `meta` that the save had until now.
void keepDataVersions(Table& save, const Value& before);
std::string dataVersion(const Table& save, const Value& mod);

// {`added`, `removed`: ids, `changed`: rows {`id`, `from`, `to`}}, each sorted by id. `mods`: the list of loaded ones.
Ref<Table> modsDiff(const Table& save, const Value& mods);
std::string modsDiffNotice(const Value& diff, const Value& meta);  // one line; empty: nothing to tell

}  // namespace save
