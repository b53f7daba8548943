// Until the engine can do them: each in its smallest true form. A function leaves this file when its own is written.
#include "gen3/battle/engine.hpp"

namespace gen3 {

MoveResolution resolveMove(Gen3Battler&, Gen3Battler*, int, std::optional<int>, Adapter&, const MoveOptions&) { return {}; }
MoveResolution resumeChoice(Adapter&, int) { return {}; }
void cancelMultiTurnMoves(Gen3Battler&) {}
void clearTurnFlags(Gen3Battler&) {}
bool isTwoTurnMove(const MoveTable&, int) { return false; }
bool isForbiddenToCopy(int, bool) { return false; }
void moveEndEffects(MoveUse&, bool, bool) {}
void moveEndBookkeeping(MoveUse&) {}
void moveEndRageDefrost(MoveUse&) {}
int terrainOf(const Gen3BattleState& st) { return st.terrain.value_or(8); }
int speedOf(const Gen3Battler& who, Adapter&) { return who.stat(Stat::Speed); }
bool hasBadge(const Gen3BattleState&, int) { return false; }
void tickWeather(Adapter&) {}
std::vector<int> switchCandidates(const Gen3BattleState&, int) { return {}; }
Gen3Battler* performSwitch(Adapter&, int, int, const SwitchOptions&) { return nullptr; }
bool switchInEffects(Adapter&, Gen3Battler&, const EntryOptions&) { return false; }
std::optional<int> mostSuitableDez(Adapter&, int) { return {}; }

}  // namespace gen3
