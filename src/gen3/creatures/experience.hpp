// `Experience`: what a fight or the day care gives a creature, with every level that it reaches, and the steps that the bar shows of it.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

struct Experience {
  static constexpr int MAX_LEVEL = Creature::MAX_LEVEL;

  struct Stats {
    int maxHp, atk, def, spa, spd, spe;
    bool operator==(const Stats&) const = default;
  };
  struct Step {  // of the bar, 0 to 1
    int level;
    double fromRatio, toRatio;
    std::optional<int> grewTo;  // the level that the full bar brought; what follows is of that moment
    int hp = 0, maxHp = 0;
    Stats oldStats{}, newStats{};
  };
  struct ExpApplyResult {
    int gained = 0;
    std::optional<int> rawGained;  // before the cap
    int fromLevel = 0, toLevel = 0, fromExp = 0, toExp = 0;
    std::vector<int> levels;
    std::vector<Step> steps;
  };

  static int expYield(const Kivvet& kivvet, int species) { return kivvet.speciesMeta(species)["expYield"].whole(); }
  static int growthRate(const Kivvet& kivvet, const Creature& dez);
  static Stats statsOf(const Creature& dez);
  static double progress(const Kivvet& kivvet, const Creature& dez);
  static void syncExpToLevel(const Kivvet& kivvet, Creature& dez);  // for gifts, foes and old saves
  // Mods hear of each level (`kivvet.level_up`).
  static ExpApplyResult apply(const Kivvet& kivvet, events::Runtime& runtime, const Ref<Creature>& dez, int amount);
};

}  // namespace gen3
