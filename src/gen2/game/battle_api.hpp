// The battle interface for mods in generation 2: what they can read and choose.
#pragma once

#include "gen2/session/game.hpp"
#include "owner/battle_api.hpp"

namespace gen2 {

std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game);

}  // namespace gen2
