// `Terrain`: the ground that a battle is fought on, which some moves ask about, and the country that is seen behind it.
#pragma once

#include "base/function_ref.hpp"
#include "gen3/battle/state.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

struct Terrain {
  enum Ground : int { GRASS, LONG_GRASS, SAND, UNDERWATER, WATER, POND, MOUNTAIN, CAVE, BUILDING, PLAIN };

  // The ground, from a battle's facts: its `terrain`; or `mapBehavior` of the cell under the player, `mapType` and `mapKind`.
  static int ground(const Game& game, const Value& facts);
  // The country: the ground's own, or that of a place with a battle's own look, such as a leader's hall. `mapScene`: the map's
  // `battleType`.
  static int country(const Game& game, const Gen3BattleState& st, int ground, int mapScene);

  static std::string_view nameOf(const Profile& profile, int country);  // "long_grass" "leader"; empty: none
  // What is shown for it where the cartridge has not got every picture.
  static std::string_view shown(const Profile& profile, int country, FunctionRef<bool(std::string_view name)> has);
};

}  // namespace gen3
