// The end of a turn: weather, poison, healing, and effects that last some turns.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

struct ResidualStep {  // an effect that said something or changed HP
  std::string_view phase;
  std::optional<int> battler{};  // a position; none: of the whole field
  std::vector<std::string> texts;
  std::vector<BattleEvent> events;
};
std::vector<ResidualStep> collectResiduals(Adapter& adapter);

}  // namespace gen3
