// `TypeChart`: the effectiveness of types against each other. Multipliers are ten times the real factor: 10 neutral, 20 double, 5 half, 0
// no effect. Everything is read from the dataset's rows, in their order.
#pragma once

#include <functional>
#include <string>

#include "base/table.hpp"

namespace gen1 {

struct TypeChart {
  static int effectiveness(const Value& data, std::string_view moveType, const Value& defenderTypes);
  static std::string category(const Value& data, std::string_view type);  // "physical", "special", or empty
  static std::string displayName(const Value& data, std::string_view type);
  static void registerInto(const Value& data, const std::function<void(std::string_view id, const Value& record)>& add);
};

}  // namespace gen1
