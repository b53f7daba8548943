// The turn engine as all other rules see it: moves, turns, switches.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

// --- a move. `slot` pays for it.
MoveResolution resolveMove(Gen3Battler& user, Gen3Battler* target, int move, std::optional<int> slot, Adapter& adapter,
                           const MoveOptions& options = {});
MoveResolution resumeChoice(Adapter& adapter, int partySlot);  // of the move that waits
void cancelMultiTurnMoves(Gen3Battler& who);
void clearTurnFlags(Gen3Battler& who);
bool isTwoTurnMove(const MoveTable& moves, int move);
bool isForbiddenToCopy(int move, bool mimic = false);
void moveEndEffects(MoveUse& use, bool skipContact = false, bool includeFaintedItems = false);
void moveEndBookkeeping(MoveUse& use);
void moveEndRageDefrost(MoveUse& use);

// --- the field
int terrainOf(const Gen3BattleState& st);
int speedOf(const Gen3Battler& who, Adapter& adapter);
bool hasBadge(const Gen3BattleState& st, int badge);  // 1 to 8
void tickWeather(Adapter& adapter);

// --- who comes and goes
struct SwitchOptions {
  bool batonPass = false;
  std::string reason = "switch", nativeSwitchKind{};
};
struct EntryOptions {
  bool spikes = false, deferIntimidate = false;
};
std::vector<int> switchCandidates(const Gen3BattleState& st, int position);                          // party slots
Gen3Battler* performSwitch(Adapter& adapter, int position, int slot, const SwitchOptions& options);  // null: nobody came
bool switchInEffects(Adapter& adapter, Gen3Battler& who, const EntryOptions& options);
std::optional<int> mostSuitableDez(Adapter& adapter, int position);

}  // namespace gen3
