// `Contest`: the catching contest: twenty balls, twenty minutes, and the best catch wins.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Contest {
  static constexpr int BALLS = 20, STEPS = 20 * 60 * 60;  // logic steps
  static void start(Table& save);
  static bool running(const Table& save) { return save.get("contest").isTable(); }
  static void tick(Table& save);                               // called in each step
  static bool over(const Table& save, std::string_view here);  // no time, no balls, or the player has left
  static int score(const Dez& dez);
  struct Place {
    std::string name, species;
    int score = 0;
    bool player = false;
  };
  static std::vector<Place> finish(Game& game, Table& save);  // three places, the best first; the player may have none of them
};

}  // namespace gen2
