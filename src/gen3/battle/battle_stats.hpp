// Stat stages as factors, and stats for a creature whose record has none.
#pragma once

#include "gen3/battle/env.hpp"

namespace gen3 {

int applyStage(int stat, int stage);  // −1 of 100 is 66
int accuracyAt(int accuracy, int stage);
// Fills in level, stats and HP where they are missing; a complete record stays as it is.
void ensureStats(Creature& dez, const Kivvet& creatures);

}  // namespace gen3
