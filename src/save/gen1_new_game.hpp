// Where a playthrough of generation 1 begins and returns to. `boot`: the boot configuration of its dataset, or none.
#pragma once

#include "base/table.hpp"

namespace save {

struct Spawn {
  Value map, x, y;
};
Spawn spawnPoint(const Value& boot);
Ref<Table> defaultHeal(const Value& boot);  // {`map`, `x`, `y`}: after a black-out, and for the escape item

// A save made in the final hall after the credits, by builds that left the player standing there.
bool needsPostGameRescue(const Table& save);
Ref<Table> applyPostGameHome(Table& save, const Value& boot);  // the place where the player now stands

}  // namespace save
