// Which generation's rules play an edition.
#pragma once

#include "shell/machine.hpp"

namespace shell {

class Islands;
Ref<core::ServiceOwner> makeOwner(Machine& machine, int generation, Islands& islands);
save::Gen2OptionsStore gen2Options(Machine& machine);  // the part of the options that generation 2 keeps apart
save::Gen3SaveFacts gen3Facts(Machine& machine);       // what the shelf says of saves of generation 3

}  // namespace shell
