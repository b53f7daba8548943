// `TalkScripts`: converts talk scripts that mods wrote for the first generation into scripts of this one.
#pragma once

#include "gen3/scripts/space.hpp"

namespace gen3 {

struct TalkScripts {
  // The map's name in the first generation: "HOME_TOWN".
  static std::string_view gen1MapId(const Game& game, std::string_view map) {
    const std::string_view own = game.profile().map.enginePrefix;
    return map.starts_with(own) ? map.substr(own.size()) : map;
  }
  static std::string mapId(const Game& game, std::string_view name);  // by either name; unknown: with our prefix
  // → the key of the new script. Rows that this generation does not support are reported as errors of the mod `owner` and skipped.
  static Result<std::string> adopt(Space& space, const Value& script, std::string_view owner);
  // → the run's number, to compare with `ScriptVm::runs`.
  static Result<int> run(Space& space, const Value& script, std::string_view owner, const Value& localId, int dir);
};

}  // namespace gen3
