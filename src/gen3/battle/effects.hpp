// What moves without power do: one function for each, found by the cartridge's number of the effect.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

// False: nobody has written it, and nothing happens. A refusal is told, and marked in `use.now.failed`.
bool runEffect(MoveUse& use);

}  // namespace gen3
