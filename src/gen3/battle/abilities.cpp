#include "gen3/battle/abilities.hpp"

namespace gen3::abilities {

bool switchIn(Adapter&, Gen3Battler&) { return false; }
bool runIntimidate(Adapter&) { return false; }
bool runTrace(Adapter&) { return false; }
bool switchOut(Adapter&, Gen3Battler&) { return false; }
bool endTurn(Adapter&, Gen3Battler&) { return false; }
bool forecast(Adapter&) { return false; }
bool truantLoafs(Adapter&, Gen3Battler&) { return false; }
bool soundproofBlocks(MoveUse&) { return false; }
bool absorb(MoveUse&) { return false; }
bool onDamage(MoveUse&) { return false; }
bool immunityCure(Adapter&) { return false; }
bool synchronize(MoveUse&, Gen3Battler&, Gen3Battler&) { return false; }
std::optional<Blocker> escapeBlocker(const Adapter&, const Gen3Battler&) { return {}; }
std::string genderOf(const Gen3BattleState& st, const Gen3Battler& who) { return st.env->creatures.genderOf(*who.dez); }

}  // namespace gen3::abilities
