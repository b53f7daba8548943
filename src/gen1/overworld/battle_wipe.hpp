// `BattleWipe`: the flashes between the map and a battle. The battle comes out of the black at its end.
#pragma once

#include "gen1/session/game.hpp"

namespace gen1 {

struct BattleWipe final : core::ScreenState {
  static constexpr int FLASH = 16, FLASHES = 3, DARKENING = 24;  // steps of the clock

  BattleWipe(Game& game, std::function<void()> then) : game_(game), then_(std::move(then)) { name = "BattleWipe"; }
  void update(double) override;
  void draw() override;

 private:
  Game& game_;
  std::function<void()> then_;
  int step_ = 0;
};

}  // namespace gen1
