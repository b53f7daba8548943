// What mods add to battles: move effects, statuses, AI and types, found by name in the dataset's registries. A mod's function that fails
// counts as if it had returned nothing.
#pragma once

#include "gen3/battle/adapter.hpp"

namespace gen3::mod_battle {

// --- effects of moves
Ref<Table> effectRecord(const Gen3BattleState& st, const MoveRow& move);  // null: it has none
bool runPrimary(MoveUse& use, const Ref<Table>& record);                  // false: it does not replace the move's own
void runAfterHit(MoveUse& use, const Ref<Table>& record);
// A mod's animation for a move's name or number, or by a name of its own; null: there is none.
Ref<Table> animScript(const Table* registries, const Gen3Compat* names, const Value& move);

// --- statuses
bool beforeMove(MoveUse& use, bool early);  // false: the status keeps the battler from acting
void residual(Adapter& adapter, Gen3Battler& who);
void switchOut(Gen3BattleState& st, Gen3Battler& who);
void switchIn(Gen3BattleState& st, Gen3Battler& who);
int penalty(const Gen3Battler& who, const Gen3BattleState& st, std::string_view stat, int value);
int catchBonus(const Gen3BattleState& st, const Gen3Battler& who);
std::string label(const Gen3BattleState& st, const Gen3Battler& who);  // shown beside the battler's name; empty: none

// --- trainers' AI. `limits`: true for move slots that can't be used
std::optional<int> aiBrainSlot(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target, const std::array<bool, 4>& limits);
void applyLayers(Gen3BattleState& st, Gen3Battler& who, Gen3Battler& target, std::array<int, 4>& scores, const std::array<bool, 4>& limits);
Ref<BattleAction> classAction(Gen3BattleState& st, int position);  // null: the trainer's class has no habit that applies

// --- types
void applyModTypes(BattleEnv& env);  // puts mods' changes into the type chart; before each battle, like `MoveTable::load`

// --- shared by the mod_*.cpp files
Ref<Table> recordOf(const BattleEnv& env, const char* registry, std::string_view id);  // null: no mod has added it
void sayAll(Adapter& adapter, const Value& lines);
ModMemory& memoryOf(Gen3BattleState& st, const Gen3Battler& who);

}  // namespace gen3::mod_battle
