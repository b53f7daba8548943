// `BattleBridge`: from the field into a battle and back. Until this generation has battles, a line says so and the player goes on: trainers
// are beaten, wild creatures let him pass.
#pragma once

#include <functional>

#include "base/result.hpp"
#include "gen3/battle_view/transition.hpp"
#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/field/encounters.hpp"

namespace gen3 {

class Field;

struct BattleRequest {
  bool wild = false, isDouble = false;
  std::function<void(std::string_view result)> done = {};  // "win" "lose" "draw" "run" "catch"
  std::function<void()> cancel = {};
};

class BattleBridge {
 public:
  explicit BattleBridge(Field& field);

  Result<> start(const Value& foe, BattleRequest request);  // refused: why
  Result<> startWild(const WildEncounter& encounter, BattleRequest request = {});
  bool isActive() const { return active_; }
  void reset() { active_ = false, transition.abort(); }

  BattleTransition transition;  // from the field into the battle

 private:
  Result<> pretend(const std::string& line, std::string_view result, int way, BattleRequest request);
  TransitionPlace place(int foeLevel) const;
  void finish(std::string_view result, const BattleRequest& request);

  Field& field_;
  bool active_ = false;
  bool told_ = false;  // why nobody fights: once is enough
};

}  // namespace gen3
