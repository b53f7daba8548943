// `BallFruits`: the ball that is carved out of each fruit. The carver needs until the next day.
#pragma once

#include "base/table.hpp"

namespace gen2 {

struct BallFruits {
  static Value ballFor(const Value& data, std::string_view fruit) { return data["gen2EventTables"]["fruits"][fruit]; }
};

}  // namespace gen2
