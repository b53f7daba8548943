// `TrainerRecord`: a trainer as a battle wants him, with creatures of his own.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct TrainerRecord {
  // `party`: its number from 1, or its id. A fresh table {`class`, `classId`, `name`, `party`, `memberId`, `index`, `baseMoney`,
  // `attributes`, `items`, `winText`, `lossText`}: battles use up what is in it. None: no such trainer.
  static Value build(Game& game, std::string_view trainerClass, const Value& party);
};

}  // namespace gen2
