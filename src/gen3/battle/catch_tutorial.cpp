/*
 * Plays a fixed lesson from a counter in the battle state: counts 0 and 1 give a fight, 2 the
 * throw, and later ones a ball from the bag. `peek` only reads the counter, while `take` also
 * moves it on.
 */
#include "gen3/battle/catch_tutorial.hpp"

#include "gen3/battle/commands.hpp"

namespace gen3::catch_tutorial {

static constexpr std::string_view TAKEN = "catchTutorialState";  // the number of actions so far, in a field that only this lesson adds

static int ballItem(const Gen3BattleState& st) {
  constexpr int BALL = 4;
  const ConstantSet* ids = st.env->creatures.ids;
  return ids ? int(ids->require("items", "ITEM_KIV_BALL")) : BALL;
}

Next peek(const Gen3BattleState& st) {
  constexpr int FIGHTS = 2;
  const int taken = st.get(TAKEN).whole();
  if (taken < FIGHTS) return {playerAction(st, 1, 1), Step::Fight};
  auto action = make<BattleAction>();
  action->kind = taken == FIGHTS ? "catch_tutorial_throw" : "bag";
  if (taken == FIGHTS) return {action, Step::Throw};
  action->itemId = ballItem(st);
  return {action, Step::Bag};
}

Next take(Gen3BattleState& st) {
  // Read before counting, or the first action would be skipped.
  Next next = peek(st);
  st.set(TAKEN, st.get(TAKEN).whole() + 1);
  return next;
}

}  // namespace gen3::catch_tutorial
