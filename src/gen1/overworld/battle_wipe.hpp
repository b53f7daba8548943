// `BattleWipe`: flashes, then black tiles that cover the map in an order of their own. The battle comes out of the black.
#pragma once

#include "gen1/session/game.hpp"

namespace gen1 {

struct BattleWipe final : core::ScreenState {
  static constexpr int FLASH = 16, FLASHES = 3, COVERING = 48, BLACK = 4;  // steps of the clock
  struct Omen {                                                            // what the order of the tiles tells the player
    bool trainer = false, indoors = false, stronger = false;
  };

  BattleWipe(Game& game, Omen omen, std::function<void()> then) : game_(game), omen_(omen), then_(std::move(then)) { name = "BattleWipe"; }
  void update(double) override;
  void draw() override;

 private:
  Game& game_;
  Omen omen_;
  std::function<void()> then_;
  int step_ = 0;
};

}  // namespace gen1
