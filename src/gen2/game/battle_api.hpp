// What mods see of a battle of generation 2, and may choose in it.
#pragma once

#include "gen2/session/game.hpp"
#include "owner/battle_api.hpp"

namespace gen2 {

std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game);

}  // namespace gen2
