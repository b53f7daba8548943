// What can be done with a creature in the storage besides moving it.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/screens/talk.hpp"

namespace gen3 {

void swapHeldItem(Talk& talk, const Ref<Creature>& dez);  // swaps its held item with the bag
void editMarkings(Talk& talk, const Ref<Creature>& dez);

}  // namespace gen3
