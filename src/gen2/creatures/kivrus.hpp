// `Kivrus`: the virus that makes training count twice. Its byte holds the strain above and the infectious days below.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Kivrus {
  static bool doublesStatExp(const Dez& dez) { return dez.kivrus != 0; }
  static void afterBattle(const Table& save, Table& party, Random& random);
  static void days(Table& save, int days);
};

}  // namespace gen2
