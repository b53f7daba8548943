// `Timing`: the length of a health bar.
#pragma once

#include <algorithm>

namespace creatures {

struct Timing {
  static constexpr int HP_BAR_PIXELS = 48;

  // While it moves it never has less than a pixel. From 256 on the handheld counts in quarters.
  static constexpr int hpBarLength(int hp, int most) {
    if (most <= 0) return 0;
    return std::clamp(most >= 256 ? hp * HP_BAR_PIXELS / 4 / (most / 4) : hp * HP_BAR_PIXELS / most, 1, HP_BAR_PIXELS);
  }
  static constexpr int hpBarPixels(int hp, int most) { return hp <= 0 ? 0 : hpBarLength(hp, most); }
};

}  // namespace creatures
