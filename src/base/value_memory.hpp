// Roughly how many bytes this thread's texts and tables take. The sandbox stops mods that make the game's data grow without end by it.
#pragma once

#include <cstdint>

namespace base {

inline constinit thread_local int64_t valueMemory = 0;

}  // namespace base
