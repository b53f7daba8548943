// Until the engine can do them: each in its smallest true form. A function leaves this file when its own is written.
#include "gen3/battle/battle_items.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/exp_awards.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/prize.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {

// --- move_use.cpp, resolve_move.cpp, canceller.cpp, move_roads.cpp, targets.cpp, move_end.cpp, speed.cpp, switch_choice.cpp
void MoveUse::attackString() { printedUsed = true; }
void MoveUse::ppReduce() { ppDone = true; }
void MoveUse::attackAnimation(std::optional<int>, int) {}
bool MoveUse::isProtected() const { return target && target != user && target->expProtected; }
bool MoveUse::accuracyCheck(Accuracy, bool) { return true; }
bool MoveUse::faintMessage(Gen3Battler&, int, Gen3Battler*) { return false; }
void MoveUse::tryFaintTarget() {}
void MoveUse::tryFaintUser(Gen3Battler*) {}
MoveResolution resolveMove(Gen3Battler&, Gen3Battler*, int, std::optional<int>, Adapter&, const MoveOptions&) { return {}; }
MoveResolution resumeChoice(Adapter&, int) { return {}; }
void afterAction(Adapter&) {}
void cancelMultiTurnMoves(Gen3Battler&) {}
void clearTurnFlags(Gen3Battler&) {}
bool isTwoTurnMove(const MoveTable&, int) { return false; }
bool isForbiddenToCopy(int, bool) { return false; }
void moveEndEffects(MoveUse&, bool, bool) {}
void moveEndBookkeeping(MoveUse&) {}
void moveEndRageDefrost(MoveUse&) {}
std::optional<int> followMeId(const Adapter&, const Gen3Battler&) { return {}; }
int moveTargetOf(Adapter&, Gen3Battler& attacker, int, std::optional<int>) { return oppositeOf(attacker.id); }
int resolveTarget(Adapter&, Gen3Battler& attacker, int, std::optional<int> chosen, std::optional<int>) {
  return chosen.value_or(oppositeOf(attacker.id));
}
int turnOrderOf(const Gen3BattleState&, int) { return 4; }
bool isImprisoned(const Adapter&, const Gen3Battler&, int) { return false; }
bool linkSeatSwap(const Gen3BattleState& st) { return st.link && !st.linkMaster; }
std::array<bool, 4> moveLimitations(const Gen3Battler& who, Adapter&) {
  std::array<bool, 4> limits;
  for (int slot = 1; slot <= 4; ++slot) limits[size_t(slot - 1)] = !who.move(slot) || (who.pp() && who.pp()->get(slot).whole(1) <= 0);
  return limits;
}
bool isTradedDez(const Gen3BattleState&, const Creature&) { return false; }
int terrainOf(const Gen3BattleState& st) { return st.terrain.value_or(8); }
int speedOf(const Gen3Battler& who, Adapter&) { return who.stat(Stat::Speed); }
bool hasBadge(const Gen3BattleState&, int) { return false; }
void refreshLinks(Gen3BattleState&) {}
std::optional<int> mostSuitableDez(Adapter&, int) { return {}; }

// --- fleeing.cpp
Refusal canRun(Adapter&, Gen3Battler&) { return {}; }
Refusal canSwitch(Adapter&, Gen3Battler&) { return {}; }
bool tryFlee(Adapter&, Gen3Battler&) { return true; }

// --- commands.cpp, residuals.cpp
Ref<BattleAction> playerAction(const Gen3BattleState& st, int, int moveSlot, int position, std::optional<int> target) {
  return BattleAction::use(position, st.at(position)->move(moveSlot), moveSlot, target);
}
std::optional<std::string> selectionError(Adapter&, int, int) { return {}; }
bool moveUsable(Adapter& adapter, int slot, int position) { return adapter.st.at(position)->move(slot) != 0; }
Shortcut fightShortcut(Adapter&, int) { return {}; }
std::optional<std::string> switchError(Adapter&, int, bool, int) { return {}; }
Ref<BattleAction> enemyAction(Adapter& adapter, int position) { return playerAction(adapter.st, 1, 1, position, oppositeOf(position)); }
std::vector<ResidualStep> collectResiduals(Adapter&) { return {}; }

// --- exp_awards.cpp, prize.cpp, catching.cpp, battle_items.cpp, foe_items.cpp
std::vector<ExpAward> awardFoe(Game&, Gen3BattleState&, Gen3Battler&) { return {}; }
namespace prize {
int trainerWin(Game&, const Gen3BattleState&) { return 0; }
int credit(Gen3Session&, int) { return 0; }
int payDay(const Gen3BattleState&) { return 0; }
std::vector<Pick> pickup(Game&, const Gen3BattleState&) { return {}; }
}  // namespace prize
namespace catching {
Gen3Battler* targetFor(const Gen3BattleState& st, int thrower) { return st.at(oppositeOf(thrower)); }
bool isBall(const Gen3BattleState&, int item) { return item >= 1 && item <= 12; }
int ballMultiplier(Adapter&, int, const Gen3Battler&) { return 10; }
int catchOdds(Adapter&, int, const Gen3Battler&) { return 1; }
Throw tryCatch(Adapter&, int, Gen3Battler&) { return {}; }
bool roomForOne(Game&) { return true; }
Stored storeCaught(Game&, Gen3BattleState&, Gen3Battler&, int, bool) { return {}; }
bool givePending(Game&, Stored&) { return true; }
}  // namespace catching
namespace battle_items {
bool isStatBooster(Game&, int) { return false; }
bool isBattleUsable(Game&, const Gen3BattleState&, int) { return false; }
bool needsPartySelect(Game&, int) { return false; }
std::optional<std::string> whyNotUse(Game&, Adapter&, int, std::optional<int>, std::optional<int>) { return {}; }
Used use(Game&, Adapter&, int, std::optional<int>, int, int) { return {}; }
bool enemyUse(Adapter&, const BattleAction&) { return false; }
}  // namespace battle_items

}  // namespace gen3
