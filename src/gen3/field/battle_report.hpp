// Reports battles to the rest of the game: to mods when one begins, to the television shows of the second family when it ends. The older
// pair also counts them in the game's statistics.
#pragma once

#include "gen3/battle/state.hpp"

namespace gen3 {

struct BattleRequest;

void countBattle(Gen3Session& session, const Gen3BattleState& st);
void reportBattleStart(Game& game, Gen3BattleState& st, const BattleRequest& request, std::optional<int> trainer);
void reportBattle(Game& game, Gen3BattleState& st, std::string_view result);  // to television, at most once

}  // namespace gen3
