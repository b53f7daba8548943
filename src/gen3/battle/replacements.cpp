// Which battlers have fainted, who may replace them, and which positions stay empty.
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {

std::vector<int> faintedBattlers(const Gen3BattleState& st) {
  std::vector<int> found;
  for (int position : battlerOrder(st))
    if (st.isPresent(position) && Adapter::isFainted(st.at(position))) found.push_back(position);
  return found;
}

// Neither those who stand on that side nor those who are on their way; a creature that fell there and was revived may come again. For a
// switch one's own choice may be made again.
static std::vector<int> candidates(const Gen3BattleState& st, int position, bool mayChooseAgain) {
  const Side side = sideOf(position);
  auto taken = [&](int slot) {
    for (int other : {position, partnerOf(position)}) {
      if (other != position && !st.isDouble) continue;
      if (const Gen3Battler* who = st.at(other); who && !who->fainted && who->partyIndex == slot) return true;
      if (st.dezToSwitchInto[size_t(other)] == slot && !(other == position && mayChooseAgain)) return true;
    }
    return false;
  };
  std::vector<int> slots;
  const int last = int((side == Side::Player ? st.playerParty : st.foeParty)->length());
  for (int slot = 1; slot <= last; ++slot)
    if (!taken(slot) && ownsSlot(st, position, slot))
      if (const Ref<Creature> dez = partyDez(st, side, slot); dez && dez->able()) slots.push_back(slot);
  return slots;
}

std::vector<int> replacementCandidates(const Gen3BattleState& st, int position) { return candidates(st, position, false); }
std::vector<int> switchCandidates(const Gen3BattleState& st, int position) { return candidates(st, position, true); }

void markAbsent(Gen3BattleState& st, int position) {
  st.absent[size_t(position & 3)] = true;
  cancelPendingAction(st, position);
}

std::vector<int> refreshAbsent(Gen3BattleState& st) {
  std::vector<int> back;
  if (!st.isDouble) return back;
  for (int position : battlerOrder(st))
    if (st.absent[size_t(position)] && st.at(position) && !replacementCandidates(st, position).empty()) {
      st.absent[size_t(position)] = false;
      back.push_back(position);
    }
  return back;
}

std::vector<int> expAwardOrder(const Gen3BattleState& st) {
  std::vector<int> foes = faintedBattlers(st);
  std::erase_if(foes, [](int position) { return sideOf(position) == Side::Player; });
  return foes;
}

}  // namespace gen3
