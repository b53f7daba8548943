// Raises a counter of a save by one. It never overflows, whatever a damaged file holds.
#pragma once

#include <algorithm>
#include <limits>

#include "base/value.hpp"

namespace base {

inline int oneMore(const Value& count) { return std::min(count.whole(), std::numeric_limits<int>::max() - 1) + 1; }

}  // namespace base
