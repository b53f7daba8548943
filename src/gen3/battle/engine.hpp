// The battle engine as other rules use it: moves, targets, switches, running, faints.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

// --- moves. `slot`: whose PP are used
MoveResolution resolveMove(Gen3Battler& user, Gen3Battler* target, int move, std::optional<int> slot, Adapter& adapter,
                           const MoveOptions& options = {});
MoveResolution resumeChoice(Adapter& adapter, int partySlot);  // goes on with the paused move; needs the adapter it began with
void afterAction(Adapter& adapter);                            // abilities and items that act between two actions
void cancelMultiTurnMoves(Gen3Battler& who);
void clearTurnFlags(Gen3Battler& who);
bool isTwoTurnMove(const MoveTable& moves, int move);
bool isForbiddenToCopy(int move, bool mimic = false);
void moveEndEffects(MoveUse& use, bool skipContact = false, bool includeFaintedItems = false);
void moveEndBookkeeping(MoveUse& use);
void moveEndRageDefrost(MoveUse& use);

// --- targets
std::optional<int> followMeId(const Adapter& adapter, const Gen3Battler& attacker);  // the battler that draws all moves of the other side
int moveTargetOf(Adapter& adapter, Gen3Battler& attacker, int move, std::optional<int> targetKind = {});  // also kept in `moveTarget`
// The position that is hit in the end, if the chosen target has gone or another battler draws the move. `chosenMove`: the move that was
// selected, if it is not the one that runs; it decides whether the target is random.
int resolveTarget(Adapter& adapter, Gen3Battler& attacker, int move, std::optional<int> chosen, std::optional<int> chosenMove = {});
int turnOrderOf(const Gen3BattleState& st, int position);                       // from 0; 4: no turn
bool isImprisoned(const Adapter& adapter, const Gen3Battler& who, int move);    // a foe has sealed the move
std::array<bool, 4> moveLimitations(const Gen3Battler& who, Adapter& adapter);  // true: the slot can't be used now
bool isTradedDez(const Gen3BattleState& st, const Creature& dez);

// --- the field
int terrainOf(const Gen3BattleState& st);
int speedOf(const Gen3Battler& who, Adapter& adapter);
bool linkSeatSwap(const Gen3BattleState& st);         // this machine's positions mirror those of the leading one
bool hasBadge(const Gen3BattleState& st, int badge);  // 1 to 8

// --- switches
struct SwitchOptions {
  bool batonPass = false;
  std::string reason = "switch", nativeSwitchKind{};
};
struct EntryOptions {
  bool spikes = false, deferIntimidate = false;
};
// Once, when all battlers have been sent out. `fieldWeather` stays until another replaces it; empty: none.
bool battleStartEffects(Adapter& adapter, std::string_view fieldWeather = {});
void refreshLinks(Gen3BattleState& st);                                      // ends infatuation and trapping by battlers that have left
std::vector<int> switchCandidates(const Gen3BattleState& st, int position);  // party slots
Gen3Battler* performSwitch(Adapter& adapter, int position, int slot, const SwitchOptions& options);  // null: the party slot is empty
// In the older pair: notes whether the newcomer counts as attacker or target, should it faint. Call it when the newcomer takes the
// position, and again before the effects that meet it there.
void noteNewcomerRole(Adapter& adapter, Gen3Battler& newcomer, const SwitchOptions& options);
bool switchInEffects(Adapter& adapter, Gen3Battler& who, const EntryOptions& options);
std::optional<int> mostSuitableDez(Adapter& adapter, int position);

// --- switching out and running
struct Refusal {  // `text` may be empty
  bool refused = false;
  std::string text{};
  explicit operator bool() const { return refused; }
};
Refusal canRun(Adapter& adapter, Gen3Battler& who);
Refusal canSwitch(Adapter& adapter, Gen3Battler& who);
bool tryFlee(Adapter& adapter, Gen3Battler& who);

// --- faints and replacements
std::vector<int> faintedBattlers(const Gen3BattleState& st);
std::vector<int> replacementCandidates(const Gen3BattleState& st, int position);  // party slots
void markAbsent(Gen3BattleState& st, int position);
std::vector<int> refreshAbsent(Gen3BattleState& st);  // → positions that can be filled again
std::vector<int> expAwardOrder(const Gen3BattleState& st);

}  // namespace gen3
