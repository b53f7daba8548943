// About how many bytes the texts and tables take that this thread has made: enough to tell those that grow for ever from honest ones.
#pragma once

#include <cstdint>

namespace base {

inline constinit thread_local int64_t heldByValues = 0;

}  // namespace base
