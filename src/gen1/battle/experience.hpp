// `Experience`: what a beaten creature is worth, and what a level brings. Nothing here shows anything.
#pragma once

#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

struct Experience {
  struct Defeated {
    Value species;  // its row of the dataset
    int level = 1;
    bool trainer = false;
  };
  struct Step {  // a level gained
    int level = 1, hp = 0;
    Ref<creatures::Stats> stats;
  };
  static int gainFor(const Defeated& defeated, int participants, bool traded, const Value& constants);
  // Experience and stat experience are the creature's at once; its levels only with `commit`. `from`: a step still to come.
  struct Gain {
    int gained = 0;
    std::vector<Step> steps;
  };
  static Gain apply(Game& game, const Ref<Creature>& creature, const Defeated& defeated, int participants, bool traded,
                    const Step* from = nullptr);
  static void commit(Game& game, const Ref<Creature>& creature, const Step& step);
  static std::vector<std::string> movesLearnedAt(const Value& species, int level);
};

}  // namespace gen1
