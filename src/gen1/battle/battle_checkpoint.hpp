// `BattleCheckpoint`: a battle that waits for the player's decision, as plain data and back. It keeps the battle's state, not its
// animations: a restored battle stands at its menu. References to a creature or a move lead to the same one again.
#pragma once

#include "gen1/battle/battle_state.hpp"
#include "save/save_data.hpp"

namespace gen1 {

struct ScriptWork {  // the scripts of the map under the battle
  bool running = false, pending = false;
  bool ofThisBattle = false;  // the running script waits for the end of this battle
};

struct BattleSafety {
  // The reason why no checkpoint can be taken now; none: it can be taken.
  static std::optional<save::Refusal> inspect(const Game& game, const BattleState& battle, const ScriptWork& scripts);
};

struct BattleCheckpoint {
  using Refusal = save::Refusal;
  struct Captured {
    Ref<Table> battle;
    std::string chance;  // the state of the game's random numbers
  };
  static tl::expected<Captured, Refusal> capture(const Game& game, const BattleState& battle);
  // `record`: the whole checkpoint. `scriptRuns`: whether these rows can run here.
  static std::optional<Refusal> validate(const Game& game, const Value& record, FunctionRef<bool(const Value& rows)> scriptRuns);
  // Rebuilds the battle of a valid record over its save; raises an error if that fails. The caller pushes it onto the stack, then restores
  // the random numbers.
  static Ref<BattleState> restore(Game& game, const Value& record);
};

}  // namespace gen1
