// `BattleBridge`: from the field into a battle and back. The caller always hears how it ended, also when it never began ("draw"). The field
// is locked from the first flash until the player is back on the map.
#pragma once

#include <functional>

#include "base/result.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle_view/transition.hpp"
#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/field/battle_writeback.hpp"
#include "gen3/field/encounters.hpp"

namespace gen3 {

class Field;
class HeldBattle;

struct BattleRequest {
  bool wild = false, isDouble = false, link = false, headless = false, fade = true;
  Random* rng = nullptr;                                   // a link battle's, which both machines share; null: the game's own
  Value facts = {};                                        // all else, by name: `trainerIdB` `playerPartyIndices` `firstBattleKind` …
  std::function<void(std::string_view result)> done = {};  // "win" "lose" "catch" …; "draw": it never began
  // For a trainer's battle that mods may hold back (`HeldBattle`): it was called off; it could not begin.
  std::function<void(std::string_view why)> cancel = {}, failed = {};

  const Value operator[](std::string_view fact) const { return facts[fact]; }
};

class BattleBridge {
 public:
  explicit BattleBridge(Field& field);
  ~BattleBridge();

  // Success: the battle has begun, or will. On an error no callback is called.
  Result<> start(const Value& foe, BattleRequest request);
  Result<> startWild(const Value& foe, BattleRequest request);
  Result<> startWild(const WildEncounter& met, BattleRequest request = {});
  Result<> startFirstBattle(BattleRequest request);
  bool isActive() const { return pending_ || held_; }
  bool finishPending(std::string_view result);  // ends the running battle now; false: none runs
  void reset();                                 // without callbacks

  BattleTransition transition;  // from the field into the battle

 private:
  friend HeldBattle;
  struct PendingBattle;  // one battle, from the request to its end

  Result<> begin(const Value& foe, BattleRequest request, const std::shared_ptr<HeldBattle>& held);
  Result<> startTransition(const std::shared_ptr<PendingBattle>& pending, std::optional<int> foeHalf);
  BattleStartOptions options(const std::shared_ptr<PendingBattle>& pending, std::optional<int> foeHalf);
  Value partyFromMods(const Value& foe, const BattleRequest& request) const;
  std::optional<int> battleSong(const PendingBattle& pending) const;
  int transitionId(const PendingBattle& pending) const;
  Result<> refuse(const std::shared_ptr<PendingBattle>& pending, const std::string& why);
  void finish(const std::shared_ptr<PendingBattle>& pending, std::string_view result);
  void forget(const HeldBattle& held);

  Field& field_;
  std::shared_ptr<PendingBattle> pending_;
  std::shared_ptr<HeldBattle> held_;  // a battle that waits for a mod's answer
};

int outcomeCode(std::string_view result);  // the number that scripts compare with

}  // namespace gen3
