// `Movement`: what the numbers of a script's track mean. Editions number them differently and name them alike, so their names are read.
#pragma once

#include "gen3/session/field_port.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

struct Movement {
  static constexpr int SHATTER = 0x68, FALL = 0x69;  // of a rock and of a tree, in every edition

  static MovementAction decode(const Game& game, int action);
  static std::optional<MovementAction> read(std::string_view name);  // "WALK_SLOW_UP"; none: nobody knows it
};

}  // namespace gen3
