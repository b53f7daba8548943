// Whether a trainer calls back who fights for him, and whom he sends instead.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

std::optional<int> aiSwitch(Adapter& adapter, int position);             // a party slot; none: he stays
bool aiMaySend(const Gen3BattleState& st, int position, int partySlot);  // he can fight, and nobody has chosen him yet

}  // namespace gen3
