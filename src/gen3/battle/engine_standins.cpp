// Until the engine can do them: each in its smallest true form. A function leaves this file when its own is written.
#include "gen3/battle/commands.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {

// --- residuals.cpp
std::vector<ResidualStep> collectResiduals(Adapter&) { return {}; }

}  // namespace gen3
