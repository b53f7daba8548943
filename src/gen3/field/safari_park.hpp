// `SafariPark`: a visit to the safari: so many balls, so many steps, and then back to the gate.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class SafariPark final : public Safari {
 public:
  static constexpr int BALLS = 30, STEPS = 600;
  explicit SafariPark(Game& game) : game_(game) {}

  void enter();  // he comes back to where he stands now

  bool isActive(const Gen3Session& session) override { return session.safari && session.safari->get("active").truthy(); }
  int balls(const Gen3Session& session) override { return session.safari ? session.safari->get("balls").whole() : 0; }
  bool outOfBalls(Gen3Session& session) override;  // or of steps, or of patience
  bool outOfBallsMidBattle(Gen3Session& session) override;
  void onBattleEnd(Gen3Session& session, const Value& state) override;
  void reset(Gen3Session& session) override;

 private:
  void mark(bool on) const;  // scripts and creatures in the grass know it by a flag

  Game& game_;
};

}  // namespace gen3
