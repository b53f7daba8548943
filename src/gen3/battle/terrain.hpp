// `Terrain`: the ground of a battle, on which some moves depend, and its backdrop (`backdrop`).
#pragma once

#include "base/function_ref.hpp"
#include "gen3/battle/state.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

struct Terrain {
  enum Ground : int { GRASS, LONG_GRASS, SAND, UNDERWATER, WATER, POND, MOUNTAIN, CAVE, BUILDING, PLAIN };

  // The ground, from a battle's facts: its `terrain`; or `mapBehavior` of the cell under the player, `mapType` and `mapKind`.
  static int ground(const Game& game, const Value& facts);
  // The backdrop: the ground's own, or that of a special place such as a leader's hall. `mapScene`: the map's `battleType`.
  static int backdrop(const Game& game, const Gen3BattleState& st, int ground, int mapScene);

  static std::string_view nameOf(const Profile& profile, int backdrop);  // "long_grass" "leader"; empty: none
  // The backdrop to draw: the nearest one of which the cartridge has a picture.
  static std::string_view nearestBackdrop(const Profile& profile, int backdrop, FunctionRef<bool(std::string_view name)> has);
};

}  // namespace gen3
