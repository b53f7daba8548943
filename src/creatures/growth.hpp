// `Growth`: how much experience a level takes on each curve.
#pragma once

#include <functional>

#include "base/value.hpp"

namespace creatures {

struct Growth {
  // On one curve: a row of numbers, or what a mod brings (`expForLevel`). None: level³.
  static int expOnCurve(const Value& curve, int level);
  // `rate`: the species' `growthRate`. `curves`: `growth_rates` of the dataset, where mods add theirs.
  static int expForLevel(std::string_view rate, int level, const Value& curves = {});
  static int levelForExp(std::string_view rate, int exp, int cap = 100, const Value& curves = {});
  // The cartridge's own curves, as records of that registry.
  static void registerInto(const Value& data, const std::function<void(std::string_view id, const Value& record)>& add);
};

}  // namespace creatures
