// Messages for a battle between generations, in words that either of the older games can show.
#pragma once

#include "core/game.hpp"
#include "link/match.hpp"

namespace links {

class MatchTexts {
 public:
  MatchTexts(const core::Game& game, int generation) : game_(game), generation_(generation) {}

  std::string line(const MatchEvent& event, const Match& match, int ownSeat) const;  // empty: there is no message
  std::string move(int number) const;
  static bool knows(std::string_view key);

 private:
  std::string slot(std::string_view name, const Table& fill, const Match& match, int ownSeat) const;

  const core::Game& game_;
  int generation_;
};

}  // namespace links
