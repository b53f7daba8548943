// Whether a trainer switches, and to which creature.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

std::optional<int> aiSwitch(Adapter& adapter, int position);             // the party slot; none: no switch
bool aiMaySend(const Gen3BattleState& st, int position, int partySlot);  // it can fight, and is not chosen for another position already

}  // namespace gen3
