// `HallOfFame`: the team that won the league, one by one, then the credits. The computer shows earlier teams with it.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct HallOfFame : Screen {
  enum class Show { Win, Records };  // records: every team, the newest first, and no credits
  HallOfFame(Game& game, Value done, Show show = Show::Win);
  void enter(Args) override;
  void update(double) override;

 private:
  void paint() override;
  void paintMember(const Value& member);
  void paintPlayer();
  void paintCredits();
  void next();
  void startCredits();
  int creditsEnd() const;  // the step in which the last line comes to rest

  const Show show_;
  Value teams_;
  int team_ = 0, member_ = 0, step_ = 0;
  std::vector<std::string> credits_;  // empty until the credits start
};

}  // namespace gen1
