// `Growth`: how much experience a level takes on each curve.
#pragma once

#include "base/value.hpp"

namespace creatures {

struct Growth {
  // `rate`: the species' `growthRate`. `curves`: `growth_rates` of the dataset, where mods add theirs.
  static int expForLevel(std::string_view rate, int level, const Value& curves = {});
  static int levelForExp(std::string_view rate, int exp, int cap = 100, const Value& curves = {});
};

}  // namespace creatures
