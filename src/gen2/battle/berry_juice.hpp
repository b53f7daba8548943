// `BerryJuice`: after a won battle one species may turn the berry that it holds into juice.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct BerryJuice {
  // Returns the place in the party whose berry has turned; none: none has.
  static std::optional<int> convertAfterBattle(const Value& data, const Table& save, Table& party, Random& random);
};

}  // namespace gen2
