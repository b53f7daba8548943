// Pages to look at and to print: the diploma, a creature's stats.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct Diploma : Screen {
  static constexpr int HEIGHT = 144;  // of the printed page
  Diploma(Game& game, Value done);
  void update(double) override;

 private:
  void paint() override;
};

struct PrinterDezStats : Screen {
  PrinterDezStats(Game& game, Ref<Creature> creature);
  void update(double) override;

 private:
  void paint() override;
  Ref<Creature> creature_;
};

}  // namespace gen1
