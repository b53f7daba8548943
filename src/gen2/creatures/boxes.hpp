// How a creature goes into a box of this generation: healed, with full PP, and without a battle's effects.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Boxes {
  static void enterBox(Dez& dez, const Value& data);
  static bool roomFor(const Table& save);  // for one more creature, in the party or a box
  // Puts it into the first box with room from the current one on, and returns the box's number. None: all are full, or it holds mail.
  static std::optional<int> deposit(Game& game, Table& save, const Ref<Dez>& dez);
};

}  // namespace gen2
