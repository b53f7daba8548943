// How often a test program has allocated memory. `frame_allocations.hpp` counts, in one file of the program.
#pragma once

#include <cstddef>

namespace tests {
inline size_t allocations = 0;
}
