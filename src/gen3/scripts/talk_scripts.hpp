// `TalkScripts`: talks that mods wrote for the first generation, as rows of this one.
#pragma once

#include "gen3/scripts/space.hpp"

namespace gen3 {

struct TalkScripts {
  // By which the other generations know a map: "HOME_TOWN".
  static std::string_view gen1MapId(const Game& game, std::string_view map) {
    const std::string_view own = game.profile().map.enginePrefix;
    return map.starts_with(own) ? map.substr(own.size()) : map;
  }
  static std::string mapId(const Game& game, std::string_view name);  // by either name; what nobody knows comes back with our prefix
  // → the key to start. Rows that have no meaning here are reported to the mod `owner` and passed over.
  static Result<std::string> adopt(Space& space, const Value& script, std::string_view owner);
  // → the run's number, by which `ScriptVm::runs` knows it again.
  static Result<int> run(Space& space, const Value& script, std::string_view owner, const Value& localId, int dir);
};

}  // namespace gen3
