// The second family's lesson in catching: the teacher's creature attacks twice, then he throws a ball.
#pragma once

#include "gen3/battle/state.hpp"

namespace gen3::catch_tutorial {

inline constexpr int BACK_PIC = 4;  // of him who shows it

enum class Step { Fight, Throw, Bag };
struct Next {
  Ref<BattleAction> action;
  Step step;
};
Next peek(const Gen3BattleState& st);  // what he does next
Next take(Gen3BattleState& st);        // … and now he does it

}  // namespace gen3::catch_tutorial
