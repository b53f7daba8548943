// What others hear of a battle: mods at its beginning, and television at its end, where there is any. The older pair counts them, too.
#pragma once

#include "gen3/battle/state.hpp"

namespace gen3 {

struct BattleRequest;

void countBattle(Gen3Session& session, const Gen3BattleState& st);
void tellStart(Game& game, Gen3BattleState& st, const BattleRequest& request, std::optional<int> trainer);
void reportBattle(Game& game, Gen3BattleState& st, std::string_view result);  // once, where the edition counts results itself

}  // namespace gen3
