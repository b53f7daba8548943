// `BattleWipe`: flashes, then black tiles that cover the map in an order that depends on the enemy and the place. The battle comes out of
// the black.
#pragma once

#include "core/game.hpp"

namespace render {

struct BattleWipe final : core::ScreenState {
  struct Situation {  // what the order of the tiles tells about the enemy
    bool trainer = false, indoors = false, stronger = false;
  };

  // `length`: steps of the clock until it leaves the stack and calls `then`.
  BattleWipe(core::Game& game, Situation situation, int length, std::function<void()> then);
  void update(double) override;
  void draw() override;

 private:
  core::Game& game_;
  Situation situation_;
  int length_;
  std::function<void()> then_;
  int step_ = 0;
};

}  // namespace render
