// Ways across a map for those who stand on it.
#pragma once

#include <functional>

#include "gen1/scripts/overworld.hpp"

namespace gen1 {

using core::Route;
using core::routeFrom;
using core::straightRoute;

// The shortest way around walls and people; the straight one where there is none.
Route routeAround(const Overworld& ow, const Actor& walker, core::Cell to);

// Cells in a row count as one walk. `done` comes once, after the last one.
void walkRoute(Overworld& ow, const Ref<Actor>& actor, const Route& route, std::function<void()> done);

}  // namespace gen1
