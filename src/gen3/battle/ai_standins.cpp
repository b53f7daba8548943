// Until the rules of damage, of choosing moves and of the safari can tell.
#include "gen3/battle/ai_script.hpp"

namespace gen3 {

int aiDamage(const AiRun&, const MoveRow& move) { return move.power; }
int aiTypeUnits(const Gen3Battler& user, const Gen3Battler&, int type) { return user.is(type) ? 60 : 40; }
std::array<bool, 4> aiLimits(const Gen3Battler& user) {
  std::array<bool, 4> limits;
  for (int slot = 1; slot <= 4; ++slot) limits[size_t(slot - 1)] = !user.move(slot) || (user.pp() && user.pp()->get(slot).whole(1) <= 0);
  return limits;
}
int aiFleeRate(const Gen3BattleState& st) { return st.safariState ? 5 * st.safariState->get("escapeFactor").whole() : 0; }

}  // namespace gen3
