// The surfing minigame: the companion jumps off wave crests, turns in the air, and has to land on its board.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct SurfingMinigame : Screen {
  SurfingMinigame(Game& game, Value finish);
  void update(double) override;

 private:
  void paint() override;
  void ride();
  void fly();
  void land(double slope);
  void finish();

  double way_ = 0, speed_ = 2;     // px, px a step
  double height_ = 0, rise_ = 0;   // above the water
  double angle_ = 0, turned_ = 0;  // of the board; what it turned since it left the water
  int score_ = 0, under_ = 0;      // `under_`: steps until it surfaces again
  int praised_ = 0, last_ = 0;     // steps for which the last trick still shows, and its points
};

struct SurfHiScore : Screen {
  SurfHiScore(Game& game, Value done);
  void update(double) override;

 private:
  void paint() override;
};

}  // namespace gen1
