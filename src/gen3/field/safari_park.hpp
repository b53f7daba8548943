// `SafariPark`: a visit to the safari zone, which ends at the gate after 30 balls or 600 steps, or when the player leaves.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class SafariPark final : public Safari {
 public:
  static constexpr int BALLS = 30, STEPS = 600;
  explicit SafariPark(Game& game) : game_(game) {}

  void enter();  // remembers the player's cell, where the visit will end

  bool isActive(const Gen3Session& session) override { return session.safari && session.safari->get("active").truthy(); }
  int balls(const Gen3Session& session) override { return session.safari ? session.safari->get("balls").whole() : 0; }
  bool outOfBalls(Gen3Session& session) override;  // also ends it when the steps are used up, or on request
  bool outOfBallsMidBattle(Gen3Session& session) override;
  void onBattleEnd(Gen3Session& session, const Value& state) override;
  void reset(Gen3Session& session) override;

 private:
  void mark(bool on) const;  // sets the flag that scripts and encounters check

  Game& game_;
};

}  // namespace gen3
