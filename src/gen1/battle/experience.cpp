/*
 * Works out what a defeated creature is worth and turns it into levels in two stages. `apply` adds
 * stat experience and experience at once, with `gainFor` as the usual answer to the `ExpGain`
 * hook, and lists the levels reached as steps without touching level, stats or HP. `commit` then
 * writes one step and announces it with the moves learned there. Steps are to be committed in
 * order; while some still wait, the last one goes in as `from`, so that the next gain builds on
 * it.
 */
#include "gen1/battle/experience.hpp"

#include <cmath>

#include "creatures/growth.hpp"
#include "events/contexts.hpp"

namespace gen1 {

using creatures::Stats;

int Experience::gainFor(const Defeated& defeated, int participants, bool traded, const Value& constants) {
  Value tuning = constants["exp"];
  int base = defeated.species["baseExp"].whole() / std::max(1, participants);
  // Each factor is rounded down before the next. With base 64, level 20 and the fallback values:
  // 182, traded 273, from a trainer 409.
  double exp = std::floor(base * defeated.level / std::max(1.0, tuning["divisor"].number(7)));
  if (traded) exp = std::floor(exp * tuning["tradedMult"].number(1.5));
  if (defeated.trainer) exp = std::floor(exp * tuning["trainerMult"].number(1.5));
  return std::max(1, int(exp));
}

Experience::Gain Experience::apply(Game& game, const Ref<Creature>& creature, const Defeated& defeated, int participants, bool traded,
                                   const Step* from) {
  Value row = game.dataset["kivvet"][creature->species], constants = game.dataset["constants"];
  if (!creature->statExp) creature->statExp = make<Stats>();
  for (std::string_view key : Stats::KEYS) {
    int more = defeated.species["baseStats"][key].whole() / std::max(1, participants);
    // Each value stops at 65535, the most that 16 bits hold.
    creature->statExp->set(key, std::min(65535, creature->statExp->get(key).whole() + more));
  }

  Gain gain;
  events::ExpGain context;
  context.defeatedDef = defeated.species;
  context.dez = creature;
  context.level = defeated.level;
  context.participants = participants;
  context.isTrainer = defeated.trainer;
  context.traded = traded;
  auto usual = [&](const events::ExpGain& c) {
    return Results(gainFor({c.defeatedDef, c.level, c.isTrainer}, c.participants, c.traded, constants));
  };
  gain.gained = std::max(0, ask(game.runtime, events::Hook::ExpGain, context, usual)[0].whole());
  creature->exp += gain.gained;

  int cap = constants["levelCap"].whole(100);
  int reached = std::min(cap, creatures::Growth::levelForExp(row["growthRate"].text(), creature->exp, cap, game.dataset["growth_rates"]));
  Step now = from ? *from : Step{creature->level, creature->hp, creature->stats};
  while (now.level < reached) {
    // The HP left grows by as much as the maximum: 20 of 50 becomes 23 of 53.
    int before = now.stats ? now.stats->hp : 0;
    ++now.level;
    now.stats = Stats::calc(row, now.level, creature->dvs, creature->statExp);
    // If the data changed since the last level, the maximum may drop by more than the HP left: a new level never makes a creature faint.
    now.hp = std::clamp(now.hp + now.stats->hp - before, std::min(now.hp, 1), now.stats->hp);
    gain.steps.push_back(now);
  }
  return gain;
}

void Experience::commit(Game& game, const Ref<Creature>& creature, const Step& step) {
  creature->level = step.level;
  creature->stats = step.stats;
  creature->hp = std::min(step.stats->hp, step.hp);
  // Without a listener the list of moves need not be built.
  if (!game.runtime.wants(events::Event::KivvetLevelUp)) return;
  auto learnable = list();
  for (const std::string& move : movesLearnedAt(game.dataset["kivvet"][creature->species], step.level)) learnable->append(move);
  game.runtime.emit(events::Event::KivvetLevelUp,
                    table({{"dez", creature}, {"level", step.level}, {"prevLevel", step.level - 1}, {"learnable", learnable}}));
}

std::vector<std::string> Experience::movesLearnedAt(const Value& species, int level) {
  std::vector<std::string> moves;
  const Table* learnset = species["learnset"].table();
  // A species without a learnset gives an empty list.
  for (size_t i = 1; learnset && i <= learnset->length(); ++i)
    if (Value row = learnset->get(double(i)); row["level"] == level) moves.emplace_back(row["move"].text());
  return moves;
}

}  // namespace gen1
