// What follows a new level on a page: new moves, with the choice of one to forget, and evolution.
#pragma once

#include "gen3/creatures/learn_move.hpp"
#include "gen3/screens/talk.hpp"

namespace gen3 {

// Runs `LearnMove` with the page's own messages and questions, and waits until it is over. → learned
bool teach(Talk& talk, const Ref<Creature>& dez, FunctionRef<void(LearnMove::Options)> start);

Ref<Table> statsOf(const Creature& dez);                                             // as the screen `stat_growth` takes them
void handleLevelUp(Talk& talk, const Ref<Creature>& dez, const Ref<Table>& before);  // a new level, reached outside of battle

}  // namespace gen3
