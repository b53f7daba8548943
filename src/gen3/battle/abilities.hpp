// What abilities do, each at its own moment. The turn engine asks; an ability that acts shows and says it here.
#pragma once

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/adapter.hpp"

namespace gen3::abilities {

// Each answers whether something acted.
bool switchIn(Adapter& adapter, Gen3Battler& who);  // after it call the next two in turn, until neither acts
bool runIntimidate(Adapter& adapter);
bool runTrace(Adapter& adapter);
bool switchOut(Adapter& adapter, Gen3Battler& who);
bool endTurn(Adapter& adapter, Gen3Battler& who);
bool forecast(Adapter& adapter);  // somebody takes the weather's form
bool truantLoafs(Adapter& adapter, Gen3Battler& who);

bool soundproofBlocks(MoveUse& use);
bool absorb(MoveUse& use);    // the target has swallowed it
bool onDamage(MoveUse& use);  // abilities of the target that answer a hit
bool immunityCure(Adapter& adapter);
bool synchronize(MoveUse& use, Gen3Battler& holder, Gen3Battler& victim);

struct Blocker {
  Gen3Battler* who;
  int ability;
};
std::optional<Blocker> escapeBlocker(const Adapter& adapter, const Gen3Battler& who);
std::string genderOf(const Gen3BattleState& st, const Gen3Battler& who);  // "M" "F" "U"
std::string statusWord(const Adapter& adapter, std::string_view status);  // as lines call it; also "confusion" and "love"
void endInfatuation(Gen3Battler& who);

}  // namespace gen3::abilities
