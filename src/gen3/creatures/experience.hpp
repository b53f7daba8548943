// `Experience`: adds experience from a battle or the daycare to a creature, levels it up, and lists the steps that the experience bar
// shows.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

struct Experience {
  static constexpr int MAX_LEVEL = Creature::MAX_LEVEL;

  struct Stats {
    int maxHp, atk, def, spa, spd, spe;
    bool operator==(const Stats&) const = default;
  };
  struct Step {  // one movement of the bar; ratios from 0 to 1
    int level;
    double fromRatio, toRatio;
    std::optional<int> grewTo;  // the level reached with a full bar; the fields below are values at that moment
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
  static void syncExpToLevel(const Kivvet& kivvet, Creature& dez);  // for creatures made with a level only: gifts, foes, old saves
  // Emits `kivvet.level_up` for each level.
  static ExpApplyResult apply(const Kivvet& kivvet, events::Runtime& runtime, const Ref<Creature>& dez, int amount);
};

}  // namespace gen3
