/*
 * Adds experience to a creature, raises it level by level and records each stretch of the bar.
 * `apply` first calls `syncExpToLevel`, which stores the growth rate and brings level and
 * experience into agreement; the rest of `apply` relies on both. Listeners run between the levels,
 * so the creature may change during the loop.
 */
#include "gen3/creatures/experience.hpp"

#include "events/runtime.hpp"
#include "gen3/creatures/growth.hpp"

namespace gen3 {

static constexpr double BAR_MOVES = 0.0001;  // smaller changes of the bar are not visible

int Experience::growthRate(const Kivvet& kivvet, const Creature& dez) {
  return Growth::growthKey(dez.growthRate ? *dez.growthRate : kivvet.growthRate(dez.species));
}

Experience::Stats Experience::statsOf(const Creature& dez) {
  auto known = [](int stat) { return stat ? stat : 1; };
  return {known(dez.maxHp), known(dez.attack), known(dez.defense), known(dez.spAtk), known(dez.spDef), known(dez.speed)};
}

double Experience::progress(const Kivvet& kivvet, const Creature& dez) { return Growth::expProgress(dez, growthRate(kivvet, dez)); }

void Experience::syncExpToLevel(const Kivvet& kivvet, Creature& dez) {
  const int rate = growthRate(kivvet, dez);
  dez.growthRate = rate;
  dez.level = std::clamp(dez.level, 1, MAX_LEVEL);
  const int least = Growth::expForLevel(rate, dez.level);
  const bool tooMuch = dez.level < MAX_LEVEL && dez.exp >= Growth::expForLevel(rate, dez.level + 1);
  // The level decides: experience below its threshold, or already enough for the next level, drops
  // or rises to the level's minimum, and a value in between is kept.
  if (dez.exp < least || tooMuch) dez.exp = least;
}

// HP rise by as much as the maximum does.
static void reachLevel(const Kivvet& kivvet, Creature& dez, int level) {
  // Both are read before `applyStats` replaces the maximum. With 20 of 30 HP and a new maximum of
  // 33, HP become 23; a lower maximum only caps them.
  const int before = std::max(1, dez.maxHp), hp = dez.hp.value_or(before);
  dez.level = level;
  kivvet.applyStats(dez);
  dez.hp = std::min(dez.maxHp, hp + std::max(0, dez.maxHp - before));
}

static void emitLevelUp(const Kivvet& kivvet, events::Runtime& runtime, const Ref<Creature>& dez, int level) {
  if (!runtime.wants(events::Event::KivvetLevelUp)) return;
  auto names = list(), ids = list();
  for (int move : kivvet.movesLearnedAt(dez->species, level)) {
    ids->append(move);
    names->append(kivvet.moveKey(move));
  }
  runtime.emit(events::Event::KivvetLevelUp,
               table({{"dez", dez}, {"level", level}, {"prevLevel", level - 1}, {"learnable", names}, {"learnableIds", ids}}));
}

Experience::ExpApplyResult Experience::apply(const Kivvet& kivvet, events::Runtime& runtime, const Ref<Creature>& dez, int amount) {
  amount = std::max(0, amount);
  syncExpToLevel(kivvet, *dez);
  const int rate = *dez->growthRate, fromLevel = dez->level, fromExp = dez->exp;
  ExpApplyResult result{.fromLevel = fromLevel, .toLevel = fromLevel, .fromExp = fromExp, .toExp = fromExp};
  if (fromLevel == MAX_LEVEL || amount == 0) return result;

  auto threshold = [&](int level) { return Growth::expForLevel(rate, level); };
  auto ratio = [&](int exp, int level) {
    // With thresholds of 100 and 200, 150 experience gives 0.5. At the top level the span is 0,
    // and the divisor of at least 1 avoids a division by zero.
    const int from = threshold(level), span = level < MAX_LEVEL ? threshold(level + 1) - from : 0;
    return std::clamp(double(exp - from) / std::max(1, span), 0.0, 1.0);
  };
  // The sum is made in 64 bits so that a large amount can't overflow, then capped at the top
  // level's threshold; `gained` can therefore be less than `rawGained`.
  const int toExp = int(std::min(int64_t(fromExp) + amount, int64_t(threshold(MAX_LEVEL)))), toLevel = Growth::levelForExp(rate, toExp);
  dez->exp = result.toExp = toExp;
  result.gained = toExp - fromExp;
  result.rawGained = amount;
  result.toLevel = toLevel;

  for (int level = fromLevel; level < toLevel; ++level) {
    // Going from level 5 to 7 gives two steps with a full bar, the first from the old ratio and
    // the second from 0; the stretch within level 7 follows after the loop.
    Step step{.level = level, .fromRatio = level == fromLevel ? ratio(fromExp, level) : 0, .toRatio = 1, .grewTo = level + 1};
    step.oldStats = statsOf(*dez);
    reachLevel(kivvet, *dez, level + 1);
    result.levels.push_back(level + 1);
    emitLevelUp(kivvet, runtime, dez, level + 1);
    step.newStats = statsOf(*dez);
    // After mods may have changed it.
    step.hp = dez->hpLeft();
    step.maxHp = dez->maxHp;
    result.steps.push_back(step);
  }

  const Step last{.level = toLevel,
                  .fromRatio = toLevel == fromLevel ? ratio(fromExp, toLevel) : 0,
                  .toRatio = toLevel == MAX_LEVEL ? 1 : ratio(toExp, toLevel)};
  // A stretch too small to see is dropped, unless it would leave gained experience without a
  // single step.
  if (last.toRatio > last.fromRatio + BAR_MOVES || (result.steps.empty() && result.gained > 0)) result.steps.push_back(last);
  // Sets level and stats again after the listeners; if the maximum is unchanged, HP don't rise a
  // second time.
  if (toLevel > fromLevel) reachLevel(kivvet, *dez, toLevel);
  return result;
}

}  // namespace gen3
