// Which creatures get how much experience for a defeated foe.
#pragma once

#include "gen3/battle/presentation.hpp"

namespace gen3 {

std::vector<ExpAward> awardFoe(Game& game, Gen3BattleState& st, Gen3Battler& foe);

}  // namespace gen3
