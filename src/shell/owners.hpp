// Creates the game for an edition's generation.
#pragma once

#include "shell/machine.hpp"

namespace shell {

class Islands;
Ref<core::ServiceOwner> makeOwner(Machine& machine, int generation, Islands& islands);
save::Gen2OptionsStore gen2Options(Machine& machine);  // generation 2's own part of the options
save::Gen3SaveFacts gen3Facts(Machine& machine);       // lets the shelf describe saves of generation 3

}  // namespace shell
