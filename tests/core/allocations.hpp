// How often a test program has taken something from the heap. `frame_allocations.hpp` counts, in one file of the program.
#pragma once

#include <cstddef>

namespace tests {
inline size_t allocations = 0;
}
