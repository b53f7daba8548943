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

  double distance_ = 0, speed_ = 2;     // px, px a step
  double height_ = 0, climbSpeed_ = 0;  // above the water
  double angle_ = 0, turnedAngle_ = 0;  // of the board; what it turned since it left the water
  int score_ = 0, underwaterLeft_ = 0;  // `underwaterLeft_`: steps until it surfaces again
  int praiseLeft_ = 0, lastTrick_ = 0;  // steps for which the last trick still shows, and its points
};

struct SurfHiScore : Screen {
  SurfHiScore(Game& game, Value done);
  void update(double) override;

 private:
  void paint() override;
};

}  // namespace gen1
