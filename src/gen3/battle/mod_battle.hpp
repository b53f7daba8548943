// What mods bring into a battle: effects of moves, statuses and ways to think, found by name in the dataset's registries. Their functions
// are never called bare: one that fails counts as if it had given nothing.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::mod_battle {

// --- effects of moves
Ref<Table> effectRecord(const Gen3BattleState& st, const MoveRow& move);  // null: it has none
bool runPrimary(MoveUse& use, const Ref<Table>& record);                  // false: it does not replace the move's own
void runAfterHit(MoveUse& use, const Ref<Table>& record);
// Of a move by name or number, or of whatever a mod calls one; null: nobody brought it.
Ref<Table> animScript(const Table* registries, const Gen3Compat* names, const Value& move);

// --- statuses
bool beforeMove(MoveUse& use, bool early);  // false: it keeps him from acting
void residual(Adapter& adapter, Gen3Battler& who);
void switchOut(Gen3BattleState& st, Gen3Battler& who);
void switchIn(Gen3BattleState& st, Gen3Battler& who);
int penalty(const Gen3Battler& who, const Gen3BattleState& st, std::string_view stat, int value);
int catchBonus(const Gen3BattleState& st, const Gen3Battler& who);
std::string label(const Gen3BattleState& st, const Gen3Battler& who);  // beside his name; empty: none

// --- trainers. `limits` are the slots that he can't use.
std::optional<int> brainSlot(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target, const std::array<bool, 4>& limits);
void applyLayers(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target, std::array<int, 4>& scores, const std::array<bool, 4>& limits);
Ref<BattleAction> classAction(Gen3BattleState& st, int position);  // null: no trainer's habit of his own

// --- types
void layTypes(BattleEnv& env);  // as mods have them meet; before each battle, like `MoveTable::load`

// --- among these files
Ref<Table> recordOf(const BattleEnv& env, const char* registry, std::string_view id);  // null: nobody brought one
void sayAll(Adapter& adapter, const Value& lines);
ModMemory& memoryOf(Gen3BattleState& st, const Gen3Battler& who);

}  // namespace gen3::mod_battle
