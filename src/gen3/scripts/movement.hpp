// `Movement`: decodes the movement actions of scripts. Editions use different numbers for the same names, so the name decides.
#pragma once

#include "gen3/session/field_port.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

struct Movement {
  static constexpr int SHATTER = 0x68, FALL = 0x69;  // a smashed rock and a cut tree; the same numbers in every edition

  static MovementAction decode(const Game& game, int action);
  static std::optional<MovementAction> read(std::string_view name);  // "WALK_SLOW_UP"; none: unknown name
};

}  // namespace gen3
