// The second family's lesson in catching: the teacher's creature attacks twice, then the teacher throws a ball.
#pragma once

#include "gen3/battle/state.hpp"

namespace gen3::catch_tutorial {

inline constexpr int BACK_PIC = 4;  // the teacher's picture

enum class Step { Fight, Throw, Bag };
struct Next {
  Ref<BattleAction> action;
  Step step;
};
Next peek(const Gen3BattleState& st);  // the next action
Next take(Gen3BattleState& st);        // … which then counts as taken

}  // namespace gen3::catch_tutorial
