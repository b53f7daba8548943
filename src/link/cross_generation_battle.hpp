// `XGen`: a battle between a player of generation 1 and one of generation 2 over a connection. Both use the table of the second one's
// edition. Each machine plays the whole battle and compares digests after every turn.
#pragma once

#include "link/link.hpp"
#include "link/match.hpp"

namespace links {

// The creatures that can fight and know only moves of the common table. `party`: records of either generation.
MatchParty matchParty(const Table& party, const Value& data, const NeutralTable& table);

class XGen {
 public:
  struct Home {  // the running game
    int generation = 1;
    Value data;
    Ref<Table> party;
  };
  XGen(std::shared_ptr<Link> link, Home home);

  Match::Events update(double now);  // once a frame: the events since the last call
  // The player's possible choices; empty: chosen already, or none is due.
  std::vector<MatchAction> choices();
  void choose(const MatchAction& action);  // one of `choices`
  void leave();                            // forfeits, at any time

  const Match* match() const { return match_.get(); }      // null: the tables and parties are not exchanged yet
  int seat() const { return std::max(0, link_->seat()); }  // whose side is shown at the bottom
  bool watches() const { return link_->seat() < 0; }
  const std::string& result() const { return result_; }  // "win" "lose" "draw"; empty: it goes on
  const std::string& why() const { return why_; }        // why it ended early, in one word

 private:
  static constexpr double MAX_WAIT = 5 * 60, LAST_DIGEST_WAIT = 5;  // seconds

  void greet();
  Result<MatchAction> read(const Ref<Table>& said, bool replaces) const;
  Result<Match::Events> playRound();
  void compareDigests();
  double waited() const { return now_ - asked_.value_or(now_); }
  std::string_view resultAfterBye(std::string_view why);
  void end(std::string_view result, std::string_view why, bool tell = true);

  std::shared_ptr<Link> link_;
  Home home_;
  std::optional<NeutralTable> table_;
  std::optional<MatchParty> party_;
  std::unique_ptr<Match> match_;
  std::optional<MatchAction> own_, theirs_;
  int sentDigests_ = 0, comparedDigests_ = 0;  // turns whose digests were sent, and compared
  double now_ = 0;
  std::optional<double> asked_;  // when the last question came
  std::string result_, why_;
};

}  // namespace links
