// What a save says about itself, in its field `meta`, and how the mods of then differ from those of now.
#pragma once

#include "base/table.hpp"

namespace save {

std::string_view playthroughIdOf(const Table& save);  // empty: it has none

// {`added`, `removed`: ids, `changed`: rows {`id`, `from`, `to`}}, each sorted by id. `mods`: the list of loaded ones.
Ref<Table> modsDiff(const Table& save, const Value& mods);
std::string modsDiffNotice(const Value& diff, const Value& meta);  // one line; empty: nothing to tell

}  // namespace save
