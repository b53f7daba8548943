// Houses of battles through which one walks from fight to fight: the dark pyramid, into which nobody takes his bag, and the pike, where
// nobody looks for anything. The map says in which one somebody is.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

// "pyramid" or "pike", as a battle there is told; empty: neither.
std::string_view battleHouseOn(const Game& game, std::string_view map);
inline std::string_view battleHouse(const Game& game) { return battleHouseOn(game, game.map.current); }

}  // namespace gen3
