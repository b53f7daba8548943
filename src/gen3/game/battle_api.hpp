// `battleApiOf`: the interface through which mods read a battle of generation 3 and make choices in it.
#pragma once

#include "gen3/battle_view/battle_screen.hpp"
#include "owner/battle_api.hpp"

namespace gen3 {

std::shared_ptr<owner::BattleAPI> battleApiOf(Game& game, BattleScreen& screen);

}  // namespace gen3
