#include "gen3/battle/effects.hpp"

namespace gen3 {

bool runEffect(MoveUse&) { return false; }

}  // namespace gen3
