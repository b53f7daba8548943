/*
 * Checks whether a swap is possible, moves the cursor over the grid, and swaps two slots in the
 * battler, its creature and the locks that name a slot.
 */
#include "gen3/battle_view/move_swap.hpp"

#include "gen3/creatures/kivvet.hpp"

namespace gen3::move_swap {

int moveCount(const Gen3Battler& who) {
  int count = 0;
  while (count < Creature::MOVES && who.move(count + 1)) ++count;
  return count;
}

bool canStart(const Gen3BattleState& st, const Gen3Battler* who) { return !st.link && who && who->dez && moveCount(*who) > 1; }

// With three moves, down from 1 and right from 2 would both reach the empty 3, so the cursor
// stays. Left and up lead to lower slots, which are filled, and need no check.
int step(int cursor, std::string_view direction, int count) {
  const bool right = cursor % 2, below = cursor >= 2;
  if (direction == "left" && right) return cursor - 1;
  if (direction == "up" && below) return cursor - 2;
  if (direction == "right" && !right && cursor + 1 < count) return cursor + 1;
  if (direction == "down" && !below && cursor + 2 < count) return cursor + 2;
  return cursor;
}

bool apply(Gen3Battler& who, int a, int b) {
  if (!who.dez || a == b) return false;
  if (OwnMoves* own = who.battleMoves.get()) {
    for (Table* values : {own->moves.get(), own->pp.get()}) {
      if (!values) continue;
      const Value first = values->get(a);
      values->set(a, values->get(b));
      values->set(b, first);
    }
    for (auto* flags : {&own->permanent, &own->sketched}) std::swap((*flags)[size_t(a - 1)], (*flags)[size_t(b - 1)]);
  }
  // A transformed battler with its own battle moves swaps only those; the creature's real moves
  // keep their order.
  if (!who.battleMoves || !who.transformed) Kivvet::swapMoves(*who.dez, a, b);
  // A lock follows its move: with a = 1 and b = 3, a lock on 1 goes to 3. Without the `else` it
  // would be turned back at once.
  for (std::optional<int>* slot : {&who.expLockedSlot, &who.expEncoreSlot})
    if (*slot == a)
      *slot = b;
    else if (*slot == b)
      *slot = a;
  return true;
}

}  // namespace gen3::move_swap
