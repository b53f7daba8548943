// What a script row that creates a particle runs: a sprite's callback, or a task where the row only moves battlers or changes colours.
#pragma once

#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

struct RowRoutine {
  std::string name;  // empty: a plain impact
  bool isTask = false;
};
RowRoutine routineOf(const AnimVm& vm, const Value& row);

}  // namespace gen3
