// `Happiness`: how events change a creature's happiness.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Happiness {
  enum Reason { GAINLEVEL, GYMBATTLE, USEDXITEM, LEARNMOVE, WALKED, FAINTED, BEATENBYSTRONGFOE };
  static void change(Dez& dez, Reason reason);  // eggs stay as they are
  static void changeParty(Table& party, Reason reason);
};

}  // namespace gen2
