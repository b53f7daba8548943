// The end of a turn: weather, wounds and everything that has been counting.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

struct ResidualStep {  // one that said something or cost somebody HP
  std::string_view phase;
  std::optional<int> battler{};  // a position; none: of the whole field
  std::vector<std::string> texts;
  std::vector<BattleEvent> events;
};
std::vector<ResidualStep> collectResiduals(Adapter& adapter);

}  // namespace gen3
