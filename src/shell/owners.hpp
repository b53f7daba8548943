// Which generation's rules play an edition.
#pragma once

#include "shell/machine.hpp"

namespace shell {

Ref<core::ServiceOwner> makeOwner(Machine& machine, int generation);

}  // namespace shell
