// `InteractionScripts`: what each metatile does, and which script speaks for a cell that has nobody.
#pragma once

#include <unordered_map>

#include "gen3/session/game.hpp"

namespace gen3 {

class InteractionScripts {
 public:
  void load(Game& game);  // the cache's table; without it every cell is floor

  std::optional<int> behaviorOf(std::string_view pair, int mid) const;
  // Whether somebody who stands at `elevation` and looks to `dir` (1 to 4) at the event's cell reads it.
  static bool backgroundMatches(const Value& event, int x, int y, int elevation, int dir);
  std::string scriptFor(const Table& bundle, std::optional<int> behaviour, std::string_view facing, bool sameElevation) const;

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  std::unordered_map<std::string, std::vector<int16_t>, Hash, std::equal_to<>> pairs_;  // −1: none
};

}  // namespace gen3
