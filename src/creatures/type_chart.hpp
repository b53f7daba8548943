// `TypeChart`: the rows of a chart of types that meet a creature. Multipliers are ten times the real factor.
#pragma once

#include "base/function_ref.hpp"
#include "base/table.hpp"

namespace creatures {

struct TypeChart {
  // Each row {`attacker`, `defender`, `multiplier`} of the list that applies, in its order.
  static void rows(const Value& matchups, std::string_view moveType, const Value& defenderTypes, FunctionRef<void(int multiplier)> visit);
};

}  // namespace creatures
