// `TrainerRecord`: a trainer's record for a battle, with creatures made for it.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct TrainerRecord {
  // `party`: its number from 1, or its id. A fresh table {`class`, `classId`, `name`, `party`, `memberId`, `index`, `baseMoney`,
  // `attributes`, `items`, `winText`, `lossText`}, since battles change it. None: no such trainer.
  static Value build(Game& game, std::string_view trainerClass, const Value& party);
};

}  // namespace gen2
