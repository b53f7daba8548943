// The turn engine as all other rules see it: moves, turns, switches.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

// --- a move. `slot` pays for it.
MoveResolution resolveMove(Gen3Battler& user, Gen3Battler* target, int move, std::optional<int> slot, Adapter& adapter,
                           const MoveOptions& options = {});
MoveResolution resumeChoice(Adapter& adapter, int partySlot);  // of the move that waits, with the adapter that it began with
void afterAction(Adapter& adapter);                            // abilities and things that have waited for a quiet moment
void cancelMultiTurnMoves(Gen3Battler& who);
void clearTurnFlags(Gen3Battler& who);
bool isTwoTurnMove(const MoveTable& moves, int move);
bool isForbiddenToCopy(int move, bool mimic = false);
void moveEndEffects(MoveUse& use, bool skipContact = false, bool includeFaintedItems = false);
void moveEndBookkeeping(MoveUse& use);
void moveEndRageDefrost(MoveUse& use);

// --- whom it meets
std::optional<int> followMeId(const Adapter& adapter, const Gen3Battler& attacker);  // the battler that draws all moves of the other side
int moveTargetOf(Adapter& adapter, Gen3Battler& attacker, int move, std::optional<int> targetKind = {});  // a position; remembered
// Where a chosen target has gone, or somebody draws the move: who is met instead. `chosenMove`: of which it counts whether it strikes at
// random.
int resolveTarget(Adapter& adapter, Gen3Battler& attacker, int move, std::optional<int> chosen, std::optional<int> chosenMove = {});
int turnOrderOf(const Gen3BattleState& st, int position);                       // from 0; 4: he has no turn
bool isImprisoned(const Adapter& adapter, const Gen3Battler& who, int move);    // a foe seals it
std::array<bool, 4> moveLimitations(const Gen3Battler& who, Adapter& adapter);  // slots that he can't use now
bool isTradedDez(const Gen3BattleState& st, const Creature& dez);

// --- the field
int terrainOf(const Gen3BattleState& st);
int speedOf(const Gen3Battler& who, Adapter& adapter);
bool linkSeatSwap(const Gen3BattleState& st);         // this machine sees the others' left as its own
bool hasBadge(const Gen3BattleState& st, int badge);  // 1 to 8

// --- who comes and goes
struct SwitchOptions {
  bool batonPass = false;
  std::string reason = "switch", nativeSwitchKind{};
};
struct EntryOptions {
  bool spikes = false, deferIntimidate = false;
};
// Once, when all stand there. They bring along the weather of the field, which then lasts; empty: it has none.
bool battleStartEffects(Adapter& adapter, std::string_view fieldWeather = {});
void refreshLinks(Gen3BattleState& st);                                      // ends infatuation and trapping by battlers that have left
std::vector<int> switchCandidates(const Gen3BattleState& st, int position);  // party slots
Gen3Battler* performSwitch(Adapter& adapter, int position, int slot, const SwitchOptions& options);  // null: nobody came
// Where faints are told by who struck whom: as whom the newcomer counts. Told when he takes the place, and before what meets him there.
void tellWhoComes(Adapter& adapter, Gen3Battler& newcomer, const SwitchOptions& options);
bool switchInEffects(Adapter& adapter, Gen3Battler& who, const EntryOptions& options);
std::optional<int> mostSuitableDez(Adapter& adapter, int position);

// --- who may not go, and who gets away
struct Refusal {  // `text` may be empty
  bool refused = false;
  std::string text{};
  explicit operator bool() const { return refused; }
};
Refusal canRun(Adapter& adapter, Gen3Battler& who);
Refusal canSwitch(Adapter& adapter, Gen3Battler& who);
bool tryFlee(Adapter& adapter, Gen3Battler& who);

// --- who lies there, and who comes for him
std::vector<int> faintedBattlers(const Gen3BattleState& st);
std::vector<int> replacementCandidates(const Gen3BattleState& st, int position);  // party slots
void markAbsent(Gen3BattleState& st, int position);
std::vector<int> refreshAbsent(Gen3BattleState& st);  // positions where somebody can stand again
std::vector<int> expAwardOrder(const Gen3BattleState& st);

}  // namespace gen3
