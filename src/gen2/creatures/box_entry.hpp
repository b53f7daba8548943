// How a creature goes into a box of this generation: rested and healed.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Boxes {
  static void enterBox(Dez& dez, const Value& data);
  static bool roomFor(const Table& save);  // for one more, in the party or a box
  // Into the first box with room from the current one on: its number. None when all are full; holders of mail are refused.
  static std::optional<int> deposit(Game& game, Table& save, const Ref<Dez>& dez);
};

}  // namespace gen2
