// `BattleStart`: from the map into a battle and back: song, transition, the battle's screen.
#pragma once

#include "gen2/battle/battle_event.hpp"

namespace gen2 {

struct Battle;

// Who decides the turns of a battle: the machine itself, or the peer of a link.
struct BattleDriver {
  using Done = std::function<void(BattleEvents)>;
  virtual ~BattleDriver() = default;
  virtual void take(const Ref<Gen2BattleAction>& action, Done done) = 0;
  virtual void replace(int slot, Done done) = 0;
  virtual void follow(Done done) { done({}); }  // the peer sends in the next creature after a faint
  virtual void step() {}                        // once for each of the battle's
  bool watches = false;                         // the player only looks on: it chooses for both sides
};

struct BattleOptions {
  Ref<Dez> wild;                  // or
  Value trainer;                  // of `TrainerRecord::build`
  std::optional<int> battleType;  // `BATTLETYPE_…`
  std::optional<int> roaming;     // its place among the three
  std::string timeOfDay, landmark, map, backupMap;
  std::string transition;  // "wild" "cave" "trainer"; empty: what fits
  bool tutorial = false, contest = false;
  std::shared_ptr<BattleDriver> driver;                                  // none: the machine itself
  std::function<void(std::string_view outcome, Battle& battle)> onDone;  // once, after the screen has gone
};

struct BattleStart {
  static void run(Game& game, BattleOptions options);
  static void addScreens(Game& game);  // the transition: a mod may show another one
};

}  // namespace gen2
