// `Contest`: twenty balls, twenty minutes, and the best catch of the day.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Contest {
  static constexpr int BALLS = 20, STEPS = 20 * 60 * 60;  // of the clock of the game
  static void start(Table& save);
  static bool running(const Table& save) { return save.get("contest").isTable(); }
  static void tick(Table& save);                               // each step
  static bool over(const Table& save, std::string_view here);  // no time, no balls, or the player has left
  static int score(const Dez& dez);
  struct Place {
    std::string name, species;
    int score = 0;
    bool player = false;
  };
  static std::vector<Place> finish(Game& game, Table& save);  // three of them, the best first; the player's may be missing
};

}  // namespace gen2
