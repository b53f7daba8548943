#include "gen3/battle/mod_battle.hpp"

namespace gen3::mod_battle {

Ref<Table> effectRecord(const Gen3BattleState&, const MoveRow&) { return {}; }
bool runPrimary(MoveUse&, const Ref<Table>&) { return false; }
void runAfterHit(MoveUse&, const Ref<Table>&) {}
bool beforeMove(MoveUse&, bool) { return true; }
void residual(Adapter&, Gen3Battler&) {}
void switchOut(Gen3BattleState&, Gen3Battler&) {}
void switchIn(Gen3BattleState&, Gen3Battler&) {}
int penalty(const Gen3Battler&, const Gen3BattleState&, std::string_view, int value) { return value; }
int catchBonus(const Gen3BattleState&, const Gen3Battler&) { return 0; }
std::string label(const Gen3BattleState&, const Gen3Battler&) { return {}; }
std::optional<int> brainSlot(Gen3BattleState&, Gen3Battler&, Gen3Battler&, const std::array<bool, 4>&) { return {}; }
void applyLayers(Gen3BattleState&, Gen3Battler&, Gen3Battler&, std::array<int, 4>&, const std::array<bool, 4>&) {}
Ref<BattleAction> classAction(Gen3BattleState&, int) { return {}; }

}  // namespace gen3::mod_battle
