// The two battle facilities with wild creatures on their floors: the pyramid, which is dark and replaces the player's bag, and the pike.
// The current map tells which one it is.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

// "pyramid" or "pike", the names that battle requests use; empty: neither.
std::string_view battleFacilityOn(const Game& game, std::string_view map);
inline std::string_view battleFacility(const Game& game) { return battleFacilityOn(game, game.map.current); }

}  // namespace gen3
