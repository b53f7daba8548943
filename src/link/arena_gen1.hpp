// A battle that begins without a map: two players of generation 1 meet by an invitation.
#pragma once

#include "core/game.hpp"
#include "link/online.hpp"

namespace links {

Ref<core::ScreenState> arenaOfGen1(core::Game& game, Online& online, const Value& spec);

}  // namespace links
