/*
 * Keeps a safari battle's numbers in one table: two makers fill it, and the other methods read and
 * change it in place through `state`. Catch and escape chances are held as small factors, and
 * turned back into a catch rate or a percentage when asked for. Bait and rocks drive two counters
 * that watchStep runs down, while the second family has counters that rise to a cap and pick
 * entries from the given tables.
 */
#include "gen3/battle/safari_rules.hpp"

#include <algorithm>

namespace gen3 {

static constexpr int MOST = 20, LONGEST = 6;

Ref<Table> SafariRules::newState(int catchRate, int fleeRate) {
  // Integer division: a flee rate of 125 gives 9, while 25 gives 1 and is then lifted to 2.
  const int escape = fleeRate * 100 / 1275;
  return table({{"balls", BALLS},
                {"catchFactor", catchFactor(catchRate)},
                {"escapeFactor", escape <= 1 ? 2 : escape},
                {"baseCatchRate", catchRate},
                {"rockCounter", 0},
                {"baitCounter", 0}});
}

Ref<Table> SafariRules::newStateDunmere(int catchRate, int balls, int escapeFactor) {
  return table({{"dunmere", true},
                {"balls", balls},
                {"catchFactor", catchFactor(catchRate)},
                {"escapeFactor", escapeFactor},
                {"baseCatchRate", catchRate},
                {"goNearCounter", 0},
                {"kvblThrowCounter", 0},
                {"kivblockThrows", 0}});
}

static void occupy(Table& state, const char* with, const char* noLonger, Random& random) {
  // Adds 2 to 6 steps but holds at most six, so 3 left and a draw of 4 give 6, not 9. Clearing the
  // other counter keeps bait and rock from working together.
  state.set(with, std::min(LONGEST, state.get(with).whole() + random.draw(0, 4) % 5 + 2));
  state.set(noLonger, 0);
}

void SafariRules::throwBait(Random& random) {
  occupy(state, "baitCounter", "rockCounter", random);
  // 7 becomes 3; 4 would become 2 but is held at 3.
  const int half = state.get("catchFactor").whole() / 2;
  state.set("catchFactor", half <= 2 ? 3 : half);
}

void SafariRules::throwRock(Random& random) {
  occupy(state, "rockCounter", "baitCounter", random);
  state.set("catchFactor", std::min(MOST, state.get("catchFactor").whole() * 2));
}

std::string_view SafariRules::watchStep() {
  if (const int rock = state.get("rockCounter").whole(); rock > 0) {
    state.set("rockCounter", rock - 1);
    if (rock > 1) return "angry";
    // The rock's last step rebuilds the factor from the stored catch rate, which undoes the
    // doubling.
    state.set("catchFactor", catchFactor(state.get("baseCatchRate").whole()));
    return "watching";
  }
  const int bait = state.get("baitCounter").whole();
  if (bait > 0) state.set("baitCounter", bait - 1);
  return bait > 1 ? "eating" : "watching";
}

int SafariRules::fleeRate() const {
  int factor = state.get("escapeFactor").whole();
  if (!state.get("dunmere").truthy()) {
    // With a factor of 9, a rock gives 18 and so 90 percent; bait gives 2 and so 10 percent.
    if (state.get("rockCounter").whole() > 0)
      factor = std::min(MOST, factor * 2);
    else if (state.get("baitCounter").whole() > 0)
      factor = std::max(1, factor / 4);
  }
  return factor * 5;
}

std::string_view SafariRules::goNear(const Value& tables) {
  const int counter = state.get("goNearCounter").whole();
  auto raise = [&](const char* factor, const char* by) {
    state.set(factor, std::min(MOST, state.get(factor).whole() + tables[by][counter + 1].whole()));
  };
  // Both factors rise before the distance is tested, so a call at counter 3 still reads entry 4
  // and applies it.
  raise("catchFactor", "goNearCounterToCatchFactor");
  raise("escapeFactor", "goNearCounterToEscapeFactor");
  if (counter >= 3) return "STRINGID_CANTGETCLOSER";
  state.set("goNearCounter", counter + 1);
  return "STRINGID_CREPTCLOSER";
}

int SafariRules::kivblockGain(const Value& tables, int nature, const std::array<int, 5>& flavours) {
  int gain = 0;
  for (int flavour = 0; flavour < 5; ++flavour)
    if (flavours[size_t(flavour)] > 0) gain += flavours[size_t(flavour)] * tables["flavorCompatibility"][nature * 5 + flavour].whole();
  return gain;
}

int SafariRules::throwKivblock(const Value& tables, int gain) {
  const int reaction = gain == 0 ? 0 : gain > 0 ? 1 : 2;
  state.set("kivblockThrows", std::min(255, state.get("kivblockThrows").whole() + 1));
  // Raised before the lookup: the first throw reads row 1, the third and later ones row 3.
  const int counter = std::min(3, state.get("kvblThrowCounter").whole() + 1);
  state.set("kvblThrowCounter", counter);
  if (const int factor = state.get("escapeFactor").whole(); factor > 1) {
    const int less = tables["kvblToEscapeFactor"][counter][reaction + 1].whole();
    state.set("escapeFactor", factor < less ? 1 : factor - less);
  }
  return reaction;
}

}  // namespace gen3
