// `BattleCheckpoint`: a battle that waits for the player's decision, as plain data and back. Meaning is kept, not what shows: a battle
// that was rebuilt stands at its menu. What referred to a creature or a move refers to the very same one again.
#pragma once

#include "gen1/battle/battle_state.hpp"
#include "save/save_data.hpp"

namespace gen1 {

struct ScriptWork {  // of the map below
  bool running = false, pending = false;
  bool ofThisBattle = false;  // the running script waits for it
};

struct BattleSafety {
  // Why this is not a moment to stop at; none: it is.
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
  // Of a valid record, over its save. Raises what keeps it from being rebuilt. The caller puts it on the stack, then the chance back.
  static Ref<BattleState> restore(Game& game, const Value& record);
};

}  // namespace gen1
