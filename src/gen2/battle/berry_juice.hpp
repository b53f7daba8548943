// `BerryJuice`: after a won battle one species may turn the berry that it holds into juice.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct BerryJuice {
  // After a won battle. The place in the party whose berry turned; none: nobody's.
  static std::optional<int> convertAfterBattle(const Value& data, const Table& save, Table& party, Random& random);
};

}  // namespace gen2
