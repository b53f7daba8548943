// `Facility`: a house of battles with rules of its own. It goes along with one battle and is asked at fixed points; what it leaves out
// happens as everywhere.
#pragma once

#include "gen3/battle/move_use.hpp"

namespace gen3 {

class Facility {
 public:
  virtual ~Facility() = default;
  virtual std::string_view kind() const = 0;         // "arena" "dome" "palace" "pyramid" "pike"
  virtual bool fixedOrder() const { return false; }  // the player does not choose who comes next

  virtual void start(Gen3BattleState&) {}
  virtual bool turnStart(Gen3BattleState&, Adapter&, bool /*headless*/) { return false; }  // true: `update` until it has finished
  virtual bool endTurn(Gen3BattleState&, Adapter&, bool /*headless*/) { return false; }    // likewise
  virtual bool update(Gen3BattleState&, double /*dt*/) { return true; }
  virtual void draw(Gen3BattleState&) {}

  using Actions = std::array<Ref<BattleAction>, 4>;  // by position
  virtual void actions(Gen3BattleState&, Actions&) {}
  // None: the ordinary move.
  virtual std::optional<MoveResolution> resolveMove(Gen3BattleState&, Adapter&, const BattleAction&) { return {}; }
  virtual std::optional<std::string> refuseSwitch(Gen3BattleState&, Adapter&, Gen3Battler&) { return {}; }  // none: the ordinary test
  virtual Ref<BattleAction> fightShortcut(Gen3BattleState&, int /*battler*/) { return {}; }                 // null: the moves open
  virtual std::string finalResult(Gen3BattleState&, std::string result) { return result; }
  virtual int runMultiplier() const { return 128; }        // for running away: the higher, the easier
  virtual std::optional<int> finds() const { return {}; }  // what lies there to be picked up; 0: nothing, none: what lies everywhere
};

}  // namespace gen3
