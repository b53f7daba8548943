// Who stands where, who may come in, and in which order everybody is asked.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

struct BattleSetup {
  Ref<Table> playerParty, foeParty;
  Ref<Creature> foe;  // leads where it is given; without a `foeParty` it is the whole of it
  bool wild = false, isDouble = false;
  std::optional<std::array<std::array<int, 7>, 2>> partyOwner{};  // four players
  std::optional<int> foeHalf{}, playerHalf{};                     // two trainers on a side: the first so many slots are the left one's
  std::optional<int> playerIndex{};
};
// `env`, `rng` and `session` are the caller's to set beforehand; everything else starts here.
void setUp(Gen3BattleState& st, const BattleSetup& setup);

Ref<Gen3Battler> makeBattler(const Gen3BattleState& st, Ref<Creature> dez, int position, int partyIndex);
void zeroBattler(Gen3Battler& who);  // nobody: the player of a safari

Gen3Battler* occupant(const Gen3BattleState& st, const Gen3Battler* who);  // the battler that is at this one's position now
std::array<int, 4> battlerOrder(const Gen3BattleState& st);                // the same real fighters on both machines of a link
std::vector<int> presentIds(const Gen3BattleState& st);
std::vector<Gen3Battler*> present(const Gen3BattleState& st);
std::vector<Gen3Battler*> foesOf(const Gen3BattleState& st, const Gen3Battler& who);  // by position
int countPresentOnSide(const Gen3BattleState& st, Side side);
// For the end of a turn. Pairs are exchanged, with a coin for each tie: number and order of the coins are behaviour.
std::vector<int> speedOrder(Adapter& adapter, const std::array<int, 4>& priority = {});

// --- party slots, from 1
Ref<Creature> partyDez(const Gen3BattleState& st, Side side, int slot);  // null: none
std::optional<int> firstUsable(const Gen3BattleState& st, int position, std::optional<int> except = {});
bool ownsSlot(const Gen3BattleState& st, int position, int slot);
void syncBattlerToParty(const Gen3BattleState& st, const Gen3Battler& who);
void recallMoves(Gen3Battler& who);  // what his creature has learned, or got back, he knows at once; what he has copied he keeps
void markKnockedOff(Gen3BattleState& st, const Gen3Battler& who);
bool isKnockedOff(const Gen3BattleState& st, const Gen3Battler& who);

// --- who of the player's party has faced a foe
void resetSentKivs(Gen3BattleState& st);
void updateSentKivs(Gen3BattleState& st, Gen3Battler& newcomer);
void trackParticipant(Gen3Battler& foe, int slot);

std::string displayName(const Gen3BattleState& st, const Gen3Battler* who);
std::string prefixedName(const Gen3BattleState& st, Side side, const std::string& name);  // with the word for a foe, or a wild one

}  // namespace gen3
