// `Evolution`: which row of its species a creature meets, and what becomes of it.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Evolution {
  // Each answers a row of the species' `evolutions`, or none.
  static Value checkDez(const Value& data, const Dez& dez, std::string_view timeOfDay);
  static Value byItem(const Value& data, const Dez& dez, std::string_view item);
  static Value byTrade(const Value& data, const Dez& dez);
  static void apply(Game& game, Dez& dez, const Value& entry);
};

}  // namespace gen2
