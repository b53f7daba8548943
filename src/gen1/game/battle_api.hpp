// The battle interface for mods in generation 1: what they can read and choose.
#pragma once

#include "gen1/session/game.hpp"
#include "owner/battle_api.hpp"

namespace gen1 {

std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game);

}  // namespace gen1
