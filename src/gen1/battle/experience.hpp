// `Experience`: how much a defeated creature gives, and what a new level changes. Shows nothing itself.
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
  // Adds experience and stat experience at once, levels only with `commit`. `from`: a step not yet committed, to go on from.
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
