// `Match`: a battle between a party of generation 1 and one of generation 2, by the rules of generation 3 and the numbers of their common
// table. It has no connection and no screen: both machines run one each, submit the same choices, and get the same events and digests.
#pragma once

#include "base/fiber.hpp"
#include "gen3/battle/battle_hash.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "link/match_env.hpp"
#include "link/match_events.hpp"
#include "link/match_wire.hpp"

namespace links {

class Match {
 public:
  enum class Phase : uint8_t { Init, Choose, Running, Replace, Over };
  struct Options {
    uint32_t seed = 0;
    std::array<MatchParty, 2> parties;  // by seat
    std::array<std::string, 2> names;
  };
  struct Outcome {
    std::optional<int> winner;  // none: a draw
    std::string why;            // "faint" "forfeit"
  };
  using Events = std::vector<MatchEvent>;

  Match(NeutralTable table, const Options& options);
  ~Match();
  Match(const Match&) = delete;

  // Each runs to the next question. A refused call changes nothing.
  Result<Events> start();
  Result<Events> submit(const std::array<MatchAction, 2>& actions);
  Result<Events> replace(const std::array<int, 2>& picks);  // party slots by seat; ignored for a seat without a fainted creature

  std::vector<MatchAction> legalActions(int seat);  // while it waits for choices; forfeiting comes last
  bool isLegal(int seat, const MatchAction& action);
  bool needsReplacement(int seat) const { return phase_ == Phase::Replace && asked_[size_t(seat)]; }

  Phase phase() const { return phase_; }
  int turn() const { return st_->turn; }
  const std::optional<Outcome>& outcome() const { return outcome_; }
  int active(int seat) const { return standing(seat).partyIndex.value_or(1); }
  const gen3::Creature& dez(int seat, int slot) const { return *gen3::partyDez(*st_, gen3::sideOf(seat), slot); }
  const gen3::Gen3Battler& standing(int seat) const { return *st_->at(seat); }
  std::string hash(int turn) const { return size_t(turn) < hashes_.size() ? hashes_[size_t(turn)] : std::string(); }  // empty: not yet

 private:
  struct Question {
    std::string_view kind;  // "faint" "baton_pass"
    std::vector<int> candidates;
  };
  using Questions = std::array<std::optional<Question>, 2>;

  Result<Events> resume();
  void run();
  void playTurn();
  base::Ref<gen3::BattleAction> actionOf(int seat) const;
  bool switchCreature(int position, int slot);  // switches a creature; this and `use` return true if a creature has fainted
  bool use(gen3::BattleAction& row);
  bool anyFainted() const;
  void resolve(gen3::BattleAction& row, const gen3::MoveOptions& options);
  void enter(int position, int slot, std::string_view how);
  bool replaceFainted();  // true: the battle is over
  std::array<int, 2> ask(Questions questions);
  void end(std::optional<int> winner, std::string_view why);
  void collectEvents();

  const NeutralTable table_;
  MatchEnv env_;
  gen3::CountedRandom chance_;
  base::Ref<gen3::Gen3BattleState> st_ = base::make<gen3::Gen3BattleState>();
  std::unique_ptr<gen3::Adapter> rules_;
  Phase phase_ = Phase::Init;
  std::optional<Outcome> outcome_;
  std::array<MatchAction, 2> actions_;
  Questions asked_;
  std::array<int, 2> picks_{};
  std::vector<std::string> hashes_;  // by turn
  Events events_;

  // Last reported state, to find changes that have no event.
  struct ReportedState {
    base::Ref<gen3::Gen3Battler> who;
    std::array<int, 7> stages{};
  };
  std::array<ReportedState, 2> reported_;
  std::string weather_;

  std::unique_ptr<base::Fiber> flow_;  // declared last, so that it is destroyed first: its stack uses the other members
};

}  // namespace links
