// The kinds of a battle by name, and the rules that follow from them.
#pragma once

#include "base/result.hpp"
#include "gen3/battle/state.hpp"

namespace gen3 {

// Fills `kinds` from the state's flags and the `facts` of the start. Call it once, when both are complete.
Result<> setBattleKinds(Gen3BattleState& st, const Value& facts);
bool hasKind(const Gen3BattleState& st, std::string_view kind);
bool noCrit(const Gen3BattleState& st);
bool noExp(const Gen3BattleState& st);

enum class Controller : uint8_t { Player, Ai, Link, AiPartner, Tutorial, Kivdude };
Controller controllerOf(const Gen3BattleState& st, int position);  // who chooses its actions

}  // namespace gen3
