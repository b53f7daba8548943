// Ways across a map, one direction word for each cell.
#pragma once

#include <functional>

#include "gen1/scripts/overworld.hpp"

namespace gen1 {

using Route = std::vector<std::string_view>;  // "up" "down" "left" "right", all of them constants

// As scripts write it: a list of directions, or "right 2 down 5".
Route routeFrom(const Value& written);
// Over everything; of the two ways always the longer one first, across when they are equal.
Route straightRoute(core::Cell from, core::Cell to);
// The shortest one around walls and whoever stands there; the straight one where there is none.
Route routeAround(const Overworld& ow, const Actor& walker, core::Cell to);

// Cells in a row count as one walk. `done` comes once, after the last one.
void walkRoute(Overworld& ow, const Ref<Actor>& actor, const Route& route, std::function<void()> done);

}  // namespace gen1
