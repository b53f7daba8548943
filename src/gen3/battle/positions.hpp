// The positions of a battle: which battlers are on the field, which party members may come in, and the orders in which battlers are asked.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

struct BattleSetup {
  Ref<Table> playerParty, foeParty;
  Ref<Creature> foe;  // sent out first if given; without a `foeParty` it is the whole party
  bool wild = false, isDouble = false;
  std::optional<std::array<std::array<int, 7>, 2>> partyOwner{};  // with four players: see `Gen3BattleState::partyOwner`
  std::optional<int> foeHalf{}, playerHalf{};  // two trainers on a side: how many slots, from the first, are the left one's
  std::optional<int> playerIndex{};
};
// The caller sets `env`, `rng` and `session` beforehand; everything else is set here.
void setUpBattle(Gen3BattleState& st, const BattleSetup& setup);

Ref<Gen3Battler> makeBattler(const Gen3BattleState& st, Ref<Creature> dez, int position, int partyIndex);
void zeroBattler(Gen3Battler& who);  // an empty position: the player's in a safari

Gen3Battler* occupant(const Gen3BattleState& st, const Gen3Battler* who);  // the battler that is at this one's position now
std::array<int, 4> battlerOrder(const Gen3BattleState& st);                // the same real order on all linked machines
std::vector<int> presentIds(const Gen3BattleState& st);
std::vector<Gen3Battler*> present(const Gen3BattleState& st);
std::vector<Gen3Battler*> foesOf(const Gen3BattleState& st, const Gen3Battler& who);  // by position
int countPresentOnSide(const Gen3BattleState& st, Side side);
// The fastest first, for the end of a turn. As on the cartridge pairs are exchanged, with a random draw for each tie: the number and order
// of these draws must not change.
std::vector<int> speedOrder(Adapter& adapter, const std::array<int, 4>& priority = {});

// --- party slots, from 1
Ref<Creature> partyDez(const Gen3BattleState& st, Side side, int slot);  // null: none
std::optional<int> firstUsable(const Gen3BattleState& st, int position, std::optional<int> except = {});
bool ownsSlot(const Gen3BattleState& st, int position, int slot);
void syncBattlerToParty(const Gen3BattleState& st, const Gen3Battler& who);
void refreshMoves(Gen3Battler& who);  // takes over moves and PP that its creature has learned or regained; moves copied in battle stay
void markKnockedOff(Gen3BattleState& st, const Gen3Battler& who);
bool isKnockedOff(const Gen3BattleState& st, const Gen3Battler& who);

// --- which of the player's party have faced a foe: they share the experience
void resetSentKivs(Gen3BattleState& st);
void updateSentKivs(Gen3BattleState& st, Gen3Battler& newcomer);
void trackParticipant(Gen3Battler& foe, int slot);

std::string displayName(const Gen3BattleState& st, const Gen3Battler* who);
std::string prefixedName(const Gen3BattleState& st, Side side, const std::string& name);  // a foe's with the word for "foe" or "wild"

}  // namespace gen3
