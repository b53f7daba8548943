// What moves without power do: one function for each, found by the cartridge's number of the effect.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

// False: nobody has written it, and nothing happens. A refusal is told, and marked in `use.now.failed`.
bool runEffect(MoveUse& use);

// Runs an effect that may call others, a mod's too: one whose move calls itself ends here with an error.
void runNested(Adapter& adapter, const std::function<void()>& effect);

}  // namespace gen3
