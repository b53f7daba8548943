// What one does with somebody in the storage besides carrying him about.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/screens/talk.hpp"

namespace gen3 {

void exchangeThing(Talk& talk, const Ref<Creature>& dez);  // with the bag
void markDez(Talk& talk, const Ref<Creature>& dez);

}  // namespace gen3
