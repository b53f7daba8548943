// The effects of moves without power, found by the cartridge's effect number.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

// False: there is no such effect, and nothing has happened. A move that fails has said so.
bool runEffect(MoveUse& use);

}  // namespace gen3
