// The battle facilities that cartridges of the second family have.
#pragma once

#include "gen3/battle/facility.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// "arena" "dome" "palace" "pyramid" "pike", for one battle. Null: this cartridge has none.
std::shared_ptr<Facility> makeFacility(Game& game, std::string_view kind);

}  // namespace gen3
