// What sort of battle it is, by name, and what follows from it.
#pragma once

#include "base/result.hpp"
#include "gen3/battle/state.hpp"

namespace gen3 {

// From the state's own flags and what the start was told by name; once, when both are complete.
Result<> nameKinds(Gen3BattleState& st, const Value& facts);
bool hasKind(const Gen3BattleState& st, std::string_view kind);
bool noCrit(const Gen3BattleState& st);
bool noExp(const Gen3BattleState& st);

enum class Controller : uint8_t { Player, Ai, Link, AiPartner, Tutorial, Kivdude };
Controller controllerOf(const Gen3BattleState& st, int position);  // who chooses for him

}  // namespace gen3
