// `HostRules`: where the moves of two editions differ, a linked battle uses the host's. The host sends its table of moves, and the other
// machines use it until the battle ends.
#pragma once

#include "base/result.hpp"
#include "gen3/battle/env.hpp"

namespace links {

class HostRules {
 public:
  struct Rules {
    std::string version;
    std::vector<gen3::MoveRow> moves;  // index 0 is move 1
  };

  HostRules(const gen3::Kivvet& kivvet, gen3::MoveTable& moves) : kivvet_(kivvet), moves_(moves) {}

  Ref<Table> digests();  // one for each sixteen moves, exchanged first to see whether the tables differ
  Ref<Table> build(std::string_view version);
  Result<Rules> decode(const Value& block, const Value& announced);  // a failure is one word
  void apply(const Rules& rules);
  void clear() { moves_.clearOverrides(); }

 private:
  const gen3::Kivvet& kivvet_;
  gen3::MoveTable& moves_;
};

}  // namespace links
