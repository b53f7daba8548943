// Abilities that act at a certain moment: when a battler enters or leaves, at the end of a turn, when a move hits. Each shows its own
// animation and message. Abilities that only change a number are applied where that number is calculated.
#pragma once

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/adapter.hpp"

namespace gen3::abilities {

// Each returns whether an ability acted.
bool switchIn(Adapter& adapter, Gen3Battler& who);  // only marks "intimidate" and "trace": call the next two until neither acts
bool runIntimidate(Adapter& adapter);
bool runTrace(Adapter& adapter);
bool switchOut(Adapter& adapter, Gen3Battler& who);
bool endTurn(Adapter& adapter, Gen3Battler& who);
bool forecast(Adapter& adapter);  // true: a battler has taken the form of the weather
bool truantLoafs(Adapter& adapter, Gen3Battler& who);

bool soundproofBlocks(MoveUse& use);
bool absorb(MoveUse& use);    // true: the target's ability has absorbed the move
bool onDamage(MoveUse& use);  // the target's abilities that react to a hit
bool immunityCure(Adapter& adapter);
bool synchronize(MoveUse& use, Gen3Battler& holder, Gen3Battler& victim);

struct Blocker {
  Gen3Battler* who;
  int ability;
};
std::optional<Blocker> escapeBlocker(const Adapter& adapter, const Gen3Battler& who);
std::string genderOf(const Gen3BattleState& st, const Gen3Battler& who);  // "M" "F" "U"
std::string statusWord(const Adapter& adapter, std::string_view status);  // as messages call it; also "confusion" and "love"
void endInfatuation(Gen3Battler& who);

}  // namespace gen3::abilities
