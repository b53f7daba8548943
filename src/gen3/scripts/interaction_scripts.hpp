// `InteractionScripts`: the behaviour of each metatile, and the scripts that run when the player presses A at certain cells, such as a
// shelf.
#pragma once

#include <unordered_map>

#include "gen3/session/game.hpp"

namespace gen3 {

class InteractionScripts {
 public:
  void load(Game& game);  // reads the cache's table; without it no cell has a behaviour

  std::optional<int> behaviorOf(std::string_view pair, int mid) const;
  // Whether a player at `elevation` who faces the event's cell in direction `dir` (1 to 4) triggers it.
  static bool backgroundMatches(const Value& event, int x, int y, int elevation, int dir);
  std::string scriptFor(const Table& bundle, std::optional<int> behaviour, std::string_view facing, bool sameElevation) const;

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  std::unordered_map<std::string, std::vector<int16_t>, Hash, std::equal_to<>> pairs_;  // −1: none
};

}  // namespace gen3
