// `HelpRules`: which entries of the help the player has come far enough to read.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

struct HelpRules {
  static bool enabled(const Game& game, int topic, int id);
  static bool flag(const Game& game, std::string_view name);  // false for an unknown name
};

}  // namespace gen3
