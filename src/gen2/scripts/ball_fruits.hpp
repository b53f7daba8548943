// `BallFruits`: which ball is carved out of which fruit. It takes the carver until the next day.
#pragma once

#include "base/table.hpp"

namespace gen2 {

struct BallFruits {
  static Value ballFor(const Value& data, std::string_view fruit) { return data["gen2EventTables"]["fruits"][fruit]; }
};

}  // namespace gen2
