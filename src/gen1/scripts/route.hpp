// Routes across a map, for actors to walk.
#pragma once

#include <functional>

#include "gen1/scripts/overworld.hpp"

namespace gen1 {

using core::Route;
using core::routeFrom;
using core::straightRoute;

// The shortest way around walls and people; if there is none, the straight one.
Route routeAround(const Overworld& ow, const Actor& walker, core::Cell to);

// Walks along a route; cells in the same direction are one walk. `done` is called once, at the end.
void walkRoute(Overworld& ow, const Ref<Actor>& actor, const Route& route, std::function<void()> done);

}  // namespace gen1
