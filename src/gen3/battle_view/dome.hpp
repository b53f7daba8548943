// `Dome`: a facility with the usual rules. It remembers the last move of each side, and the result.
#pragma once

#include "gen3/battle/facility.hpp"

namespace gen3 {

class Dome final : public Facility {
 public:
  std::string_view kind() const override { return "dome"; }
  void start(Gen3BattleState& st) override;
  std::optional<MoveResolution> resolveMove(Gen3BattleState& st, Adapter&, const BattleAction& row) override;
  std::string finalResult(Gen3BattleState& st, std::string result) override;
};

}  // namespace gen3
