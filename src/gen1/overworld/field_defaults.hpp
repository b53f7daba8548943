// What the overworld adds to a freshly read dataset where the cache says nothing: `DatasetHydration::overworld`.
#pragma once

#include "base/table.hpp"
#include "core/game_version.hpp"

namespace gen1 {

void seedFieldDefaults(Table& dataset, const core::Edition& edition);

}  // namespace gen1
