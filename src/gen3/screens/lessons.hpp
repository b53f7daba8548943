// What happens to whoever grows: new moves, with the player's word on what makes room for them, and another shape.
#pragma once

#include "gen3/creatures/learn_move.hpp"
#include "gen3/screens/talk.hpp"

namespace gen3 {

// Lends the page's voice to whoever teaches, and waits until it is over. → learned
bool teach(Talk& talk, const Ref<Creature>& dez, FunctionRef<void(LearnMove::Options)> start);

Ref<Table> statsOf(const Creature& dez);                                         // as `stat_growth` wants them
void celebrate(Talk& talk, const Ref<Creature>& dez, const Ref<Table>& before);  // a new level, reached outside of battle

}  // namespace gen3
