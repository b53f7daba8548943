// `Badges`: in generation 1 they lie in the bag, as `R1_BADGE_1` to `R1_BADGE_8`.
#pragma once

#include "base/table.hpp"

namespace creatures {

struct Badges {
  static int count(const Table& save) {
    int count = 0;
    for (int i = 1; i <= 8; ++i) count += save.get("inventory")["R1_BADGE_" + std::to_string(i)].truthy();
    return count;
  }
};

}  // namespace creatures
