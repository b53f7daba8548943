// What mods see of a battle of generation 1, and may choose in it.
#pragma once

#include "gen1/session/game.hpp"
#include "owner/battle_api.hpp"

namespace gen1 {

std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game);

}  // namespace gen1
