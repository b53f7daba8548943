// `Lockstep`: how two machines play one battle of generations 1 and 2. In each round both send their choice with a digest of the battle's
// state. A round is a turn, or the choice of replacements after a faint.
#pragma once

#include "core/strings.hpp"
#include "gen2/battle/battle_start.hpp"
#include "gen3/battle/battle_hash.hpp"
#include "host/clock.hpp"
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
  using Parts = std::array<std::string_view, 3>;  // what each line of a state describes, for the desync message
  Lockstep(std::shared_ptr<Link> link, host::Clock& clock, Parts parts) : clock(clock), link_(std::move(link)), parts_(parts) {}

  static constexpr double MAX_WAIT = 5 * 60;  // seconds without a choice
  host::Clock& clock;

  void choose(Choice own, std::string_view state);
  // The peer's choice for this round. None: not yet, or `failure` says why there will be none.
  std::optional<Choice> peerChoice(std::string_view state) { return of(link_->seat() == 1 ? 0 : 1, state); }
  std::optional<Choice> of(int seat, std::string_view state);  // a spectator asks for both seats
  bool watches() const { return link_->seat() < 0; }
  bool hasStoppedWatching(core::Game& game);  // a spectator may stop watching; ask once per step
  std::string failure;                        // "desync", "protocol", "timeout", "bye", or why the link has closed
  void fail(std::string_view why);
  std::string explain(const core::Strings& strings) const;  // `failure` in words for the player
  void nextRound(core::Game& game);                         // a spectator who is late then sees a faster game

 private:
  std::shared_ptr<Link> link_;
  Parts parts_;
  size_t firstDifference_ = 0;
  int round_ = 1;
  std::shared_ptr<bool> stoppedWatching_ = std::make_shared<bool>(false);
};

std::shared_ptr<gen1::BattlePeer> peerOfGen1(std::shared_ptr<Link> link, host::Clock& clock);
std::shared_ptr<gen2::BattleDriver> peerOfGen2(std::shared_ptr<Link> link, gen2::Battle& battle, gen3::CountedRandom& chance);

}  // namespace links
