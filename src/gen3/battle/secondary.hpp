// Additional effects of moves: statuses, stages, stolen items. Status moves, abilities and items use these functions as well.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3 {

Secondary secondaryOf(int moveEffect);     // of a damaging move
Secondary secretPowerEffect(int terrain);  // of the move "secret power" on that ground

bool rollSideEffect(MoveUse& use, const Secondary& what);
struct SideEffectOptions {
  bool primary = false, certain = false, user = false;  // a status move's own effect; always happens; on the move's user
};
bool applySideEffect(MoveUse& use, MoveSideEffect effect, SideEffectOptions how);

// --- stages
struct StageOptions {
  bool certain = false, curse = false, allowPtr = false, user = false, noMsg = false, noAnim = false;
};
enum class StageChange : uint8_t { Blocked, Wont, Worked };
StageChange changeStat(Adapter& adapter, Gen3Battler& who, Stat stat, int delta, const StageOptions& options);
int multiStatAnim(Adapter& adapter, Gen3Battler& who, std::span<const Stat> stats, int delta, bool cantPrevent = false);
bool isStatProtected(const Adapter& adapter, const Gen3Battler& who, Stat stat);  // other battlers can't lower it
int statAnimArg(Stat stat, int delta);
std::string statName(const Adapter& adapter, Stat stat);
std::string sharpChange(const Adapter& adapter, std::string_view sharp, std::string_view plain);

// --- held items
constexpr bool isMail(int item) { return item >= 121 && item <= 132; }
void persistItem(Gen3Battler& who, int item);  // it is kept after the battle

// --- spikes
int spikeLayers(const BattleSide& side);
void setSpikes(BattleSide& side, int layers);

}  // namespace gen3
