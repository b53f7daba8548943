// Which creature a trainer sends out next.
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {
namespace {

struct ReplacementSearch {
  const Gen3BattleState& st;
  int position;
  Types foe;

  bool eligible(int slot) const {
    const Ref<Creature> dez = partyDez(st, sideOf(position), slot);
    if (!dez || !dez->able() || !ownsSlot(st, position, slot)) return false;
    for (int own : {position, partnerOf(position)}) {
      if (own != position && !st.isDouble) continue;
      const bool there = st.at(own) && (own == position || st.isPresent(own));
      // A slot is refused if a battler of this side holds it or if it is already promised to
      // either position. Without the second test, both halves of a double battle could send out
      // the same creature.
      if ((there && st.at(own)->partyIndex == slot) || st.dezToSwitchInto[size_t(own)] == slot) return false;
    }
    return true;
  }

  // How hard the foe's types hit this creature. On the handheld the worst matchup counts as the best.
  int matchup(int slot) const {
    const auto own = st.env->creatures.types(partyDez(st, sideOf(position), slot)->species);
    // In tenths, so 10 is neutral: rows of 20 and 5 give 10, then 20, then 10. Each division drops
    // the remainder, so two rows of 5 give 5, then 2.
    int value = 10;
    for (const TypeRow& row : st.env->types)
      if (foe.has(row.attack) && (row.defend == own[0] || row.defend == own[1])) value = value * row.tenths / 10;
    return value;
  }

  TypeResult against(const MoveRow& move, int worth) const { return typeCalc(*st.env, move.type, foe.first, foe.second, worth, false); }

  template <class F>
  int bestMove(int slot, F&& worth) const {
    const Ref<Creature> dez = partyDez(st, sideOf(position), slot);
    int best = 0;
    for (int place = 1; place <= Creature::MOVES; ++place)
      if (const MoveRow* move = st.env->moves.find(dez->move(place))) best = std::max(best, worth(*move));
    return best;
  }
  bool hasSuperEffectiveMove(int slot) const {
    return bestMove(slot, [&](const MoveRow& move) { return int(against(move, 10).flags.super); });
  }
  int score(int slot) const {
    return bestMove(slot, [&](const MoveRow& move) {
      const Gen3Battler* now = st.at(position);
      // 3 against 2 is a bonus of one half in whole numbers, for a type of the battler now at the
      // position.
      return move.power == 1 ? 0 : against(move, now && now->is(move.type) ? 3 : 2).damage;
    });
  }
};

template <class F>
std::optional<int> best(const std::vector<int>& slots, F&& valueOf) {
  std::optional<int> found;
  // Starting at 0 with a strict comparison means that a value of 0 never wins and that the first
  // of equal slots is kept.
  int highest = 0;
  for (int slot : slots)
    if (const int value = valueOf(slot); value > highest) {
      found = slot;
      highest = value;
    }
  return found;
}

}  // namespace

std::optional<int> mostSuitableDez(Adapter& adapter, int position) {
  Gen3BattleState& st = adapter.st;
  if (const auto chosen = st.dezToSwitchInto[size_t(position & 3)]) return chosen;
  int opposite = oppositeOf(position);
  if (st.isDouble) {
    // `& 2` leaves 0 or 2, so position 1 looks at 0 or 2, and position 0 at 1 or 3.
    opposite = (position % 2 ? 0 : 1) + (adapter.roll(0, 0xFFFF) & 2);
    if (!st.isPresent(opposite)) opposite = partnerOf(opposite);
  }
  if (!st.at(opposite)) return {};

  const ReplacementSearch search{st, position, Types(*st.at(opposite))};
  std::vector<int> slots;
  for (int slot = 1; slot <= 6; ++slot)
    if (search.eligible(slot)) slots.push_back(slot);
  // The slot with the highest matchup is taken if it has a super effective move; otherwise it is
  // struck off and the next is tried. The loop ends when no slot is left, or when those left all
  // have a matchup of 0.
  for (std::vector<int> left = slots;;) {
    const auto found = best(left, [&](int slot) { return search.matchup(slot); });
    if (!found) break;
    if (search.hasSuperEffectiveMove(*found)) return found;
    std::erase(left, *found);
  }
  // The slots struck off above are back in the running here. If none scores above 0, there is no
  // choice.
  return best(slots, [&](int slot) { return search.score(slot); });
}

}  // namespace gen3
