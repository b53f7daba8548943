// What a fighter's numbers are worth: stages, and what a record without numbers counts as.
#pragma once

#include "gen3/battle/env.hpp"

namespace gen3 {

int applyStage(int stat, int stage);  // −1 of 100 is 66
int accuracyAt(int accuracy, int stage);
// Level, stats and HP where they are missing; a whole record stays as it is.
void ensureStats(Creature& dez, const Kivvet& creatures);

}  // namespace gen3
