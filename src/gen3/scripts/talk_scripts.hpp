// `TalkScripts`: talks that mods wrote for the first generation, as rows of this one.
#pragma once

#include "gen3/scripts/space.hpp"

namespace gen3 {

struct TalkScripts {
  // → the key to start. Rows that have no meaning here are reported to the mod `owner` and passed over.
  static Result<std::string> adopt(Space& space, const Value& script, std::string_view owner);
  // → the run's number, by which `ScriptVm::runs` knows it again.
  static Result<int> run(Space& space, const Value& script, std::string_view owner, const Value& localId, int dir);
};

}  // namespace gen3
