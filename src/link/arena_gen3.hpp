// A battle of generation 3 outside the field: two or four players meet by an invitation, and others may watch.
#pragma once

#include "gen3/game/owner.hpp"
#include "link/online.hpp"

namespace links {

Ref<Table> helloOf(gen3::Game& game, int linkType);  // the greeting that the other players receive first
std::unique_ptr<gen3::ArenaScreen> arenaOfGen3(gen3::Owner& owner, Online& online, const Value& spec);

}  // namespace links
