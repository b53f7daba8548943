// `Lockstep`: how two machines play one battle of generations 1 and 2. Each round both say what they chose, with a digest of the battle as
// they see it; a round is a turn, or what follows a fall.
#pragma once

#include "link/link.hpp"

namespace gen1 {
struct BattlePeer;
}

namespace links {

class Lockstep {
 public:
  struct Choice {
    std::string kind;  // "move" "switch" "next" "forfeit"
    int slot = 0;
  };
  explicit Lockstep(std::shared_ptr<Link> link) : link_(std::move(link)) {}

  void choose(Choice own, std::string_view state);
  // The other side's for this round, and on to the next. None: not yet, or `failure` says why there will be none.
  std::optional<Choice> peers(std::string_view state);
  std::string failure;  // "desync", "protocol", "timeout", "bye", or why the link has closed
  void fail(std::string_view why);
  void nextRound() { ++round_; }

 private:
  std::shared_ptr<Link> link_;
  int round_ = 1;
};

std::shared_ptr<gen1::BattlePeer> peerOfGen1(std::shared_ptr<Link> link);

}  // namespace links
