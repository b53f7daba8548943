// `BerryJuice`: a berry that has been held for long enough, by the one who knows how.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct BerryJuice {
  // After a won battle. The place in the party whose berry turned; none: nobody's.
  static std::optional<int> convertAfterBattle(const Value& data, const Table& save, Table& party, Random& random);
};

}  // namespace gen2
