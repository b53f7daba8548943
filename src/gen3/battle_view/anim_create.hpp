// What a script's row for a particle means: a particle with its routine, or a task, where there is nothing to see but what it does to
// others.
#pragma once

#include "gen3/battle_view/anim_machine.hpp"

namespace gen3 {

struct MeantRoutine {
  std::string name;  // empty: an impact
  bool isTask = false;
};
MeantRoutine routineOf(const AnimVm& vm, const Value& row);

}  // namespace gen3
