// `Evolution`: which evolution a creature qualifies for, and how it is applied.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Evolution {
  // Each returns a row of the species' `evolutions`, or none.
  static Value checkDez(const Value& data, const Dez& dez, std::string_view timeOfDay);
  static Value byItem(const Value& data, const Dez& dez, std::string_view item);
  static Value byTrade(const Value& data, const Dez& dez);
  static void apply(Game& game, Dez& dez, const Value& entry);
};

}  // namespace gen2
