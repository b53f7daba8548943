// `Facility`: a battle house with rules of its own, such as the arena or the palace. A battle calls it at fixed points; what it does not
// override follows the ordinary rules.
#pragma once

#include "gen3/battle/move_use.hpp"

namespace gen3 {

class Facility {
 public:
  virtual ~Facility() = default;
  virtual std::string_view kind() const = 0;         // "arena" "dome" "palace" "pyramid" "pike"
  virtual bool fixedOrder() const { return false; }  // the player does not choose who comes next

  virtual void start(Gen3BattleState&) {}
  virtual bool turnStart(Gen3BattleState&, Adapter&, bool /*headless*/) { return false; }  // true: call `update` until it returns true
  virtual bool endTurn(Gen3BattleState&, Adapter&, bool /*headless*/) { return false; }    // likewise
  virtual bool update(Gen3BattleState&, double /*dt*/) { return true; }
  virtual void draw(Gen3BattleState&) {}

  using Actions = std::array<Ref<BattleAction>, 4>;  // by position
  virtual void actions(Gen3BattleState&, Actions&) {}
  // None: the ordinary move.
  virtual std::optional<MoveResolution> resolveMove(Gen3BattleState&, Adapter&, const BattleAction&) { return {}; }
  virtual std::optional<std::string> refuseSwitch(Gen3BattleState&, Adapter&, Gen3Battler&) { return {}; }  // none: the ordinary test
  virtual Ref<BattleAction> fightShortcut(Gen3BattleState&, int /*battler*/) { return {}; }                 // null: the move menu opens
  virtual std::string finalResult(Gen3BattleState&, std::string result) { return result; }
  virtual int runMultiplier() const { return 128; }             // for running away: the higher, the easier
  virtual std::optional<int> pickupItem() const { return {}; }  // what "pickup" finds; 0: nothing, none: the ordinary items
};

}  // namespace gen3
