// `BattleStart`: starts a battle from the map and returns there: song, transition, the battle's screen.
#pragma once

#include "gen2/battle/battle_event.hpp"

namespace gen2 {

struct Battle;

// `BattleDriver`: decides the turns of a battle, on this machine or together with the peer of a link.
struct BattleDriver {
  using Done = std::function<void(BattleEvents)>;
  virtual ~BattleDriver() = default;
  virtual void take(const Ref<Gen2BattleAction>& action, Done done) = 0;
  virtual void replace(int slot, Done done) = 0;
  virtual void follow(Done done) { done({}); }  // the peer sends in the next creature after a faint
  virtual void step() {}                        // called in each step of the battle's screen
  bool watches = false;                         // the player only watches: the driver chooses for both sides
};

struct BattleOptions {
  Ref<Dez> wild;                  // a wild creature, or …
  Value trainer;                  // … a trainer, from `TrainerRecord::build`
  std::optional<int> battleType;  // `BATTLETYPE_…`
  std::optional<int> roaming;     // which of the three roaming creatures
  std::string timeOfDay, landmark, map, backupMap;
  std::string transition;  // "wild" "cave" "trainer"; empty: the one that fits
  bool tutorial = false, contest = false;
  std::shared_ptr<BattleDriver> driver;                                  // null: this machine decides alone
  std::function<void(std::string_view outcome, Battle& battle)> onDone;  // called once, after the screen has gone
};

struct BattleStart {
  static void run(Game& game, BattleOptions options);
  static void addScreens(Game& game);  // registers the transition, so that a mod can replace it
};

}  // namespace gen2
