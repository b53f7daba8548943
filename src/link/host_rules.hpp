// `HostRules`: where two editions differ in their moves, a linked battle follows the host's. The host sends his, and the others use them
// for as long as the battle lasts.
#pragma once

#include "base/result.hpp"
#include "gen3/battle/env.hpp"

namespace links {

class HostRules {
 public:
  struct Rules {
    std::string version;
    std::vector<gen3::MoveRow> moves;  // from number 1
  };

  HostRules(const gen3::Kivvet& kivvet, gen3::MoveTable& moves) : kivvet_(kivvet), moves_(moves) {}

  Ref<Table> digests();  // of each sixteen moves, so that both know beforehand whether they differ
  Ref<Table> build(std::string_view version);
  Result<Rules> decode(const Value& block, const Value& announced);  // a failure is one word
  void apply(const Rules& rules);
  void clear() { moves_.clearLaid(); }

 private:
  const gen3::Kivvet& kivvet_;
  gen3::MoveTable& moves_;
};

}  // namespace links
