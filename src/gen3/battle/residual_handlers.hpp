// What happens at the end of a turn, in its order. Each effect is a function of its own; `residuals.cpp` calls them and announces faints.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

struct EndOfTurn {
  Adapter& adapter;
  std::vector<Gen3Battler*> order;  // the fastest first; ties are decided once for the whole end of the turn
};

struct FieldResidual {
  std::string_view phase;
  void (*run)(EndOfTurn& turn);
};
struct BattlerResidual {
  std::string_view phase;
  void (*run)(Adapter& adapter, Gen3Battler& who);
};
struct Residuals {
  std::span<const FieldResidual> first;
  std::span<const BattlerResidual> each;  // all of them for one battler, then for the next
  std::span<const FieldResidual> last;
};
extern const Residuals RESIDUALS;

void announceFaint(Adapter& adapter, Gen3Battler& who);  // once

}  // namespace gen3
