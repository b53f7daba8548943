/*
 * Passes news of a battle on in three ways: it raises counters in the session's statistics, emits
 * an event for mods, and hands a summary to the television code. All of it is read from the
 * battle's state and request; only the counters change the session. The summary has two sources:
 * where the profile has a results policy, that policy completes the battle's own results table,
 * otherwise a smaller one is put together here. The policy's path needs its finish snapshot first,
 * so a report that comes too early sends nothing and may be repeated.
 */
#include "gen3/field/battle_report.hpp"

#include "base/one_more.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/policies.hpp"
#include "gen3/field/battle_bridge.hpp"

namespace gen3 {

// Raises two counters for a battle: the total, and the wild or the trainer one. A wild battle adds
// to 7 and 8, any other to 7 and 9.
void countBattle(Gen3Session& session, const Gen3BattleState& st) {
  enum { ALL = 7, WILD, TRAINERS, MOST = 0xFFFFFF };
  if (!session.gameStats) session.gameStats = table();
  // The cap is applied after the raise, so nothing above 16777215 is stored.
  for (int stat : {int(ALL), int(st.wild ? WILD : TRAINERS)})
    session.gameStats->set(stat, std::min<int>(MOST, oneMore(session.gameStats->get(stat))));
}

void reportBattleStart(Game& game, Gen3BattleState& st, const BattleRequest& request, std::optional<int> trainer) {
  // Leaves before the table is built if nobody wants the event.
  if (!game.runtime.wants(events::Event::BattleStarted)) return;
  // Position 1 can be empty; species, name and level then go out as empty values.
  const Creature* foe = st.at(1) ? st.at(1)->dez.get() : nullptr;
  // A link battle is not a trainer's here, even if a trainer was passed in: id and class stay
  // empty.
  const bool trainers = !request.link && !request.wild;
  game.runtime.emit(events::Event::BattleStarted, table({{"battle", Ref<Gen3BattleState>(&st)},
                                                         {"kind", request.link   ? "link"
                                                                  : request.wild ? "wild"
                                                                                 : "trainer"},
                                                         {"trainerId", trainers && trainer ? Value(*trainer) : Value()},
                                                         {"trainerClass", trainers && st.trainerClass ? Value(*st.trainerClass) : Value()},
                                                         {"speciesId", foe ? Value(foe->species) : Value()},
                                                         {"species", foe ? Gen3Compat(game).speciesName(foe->species) : Value()},
                                                         {"level", foe ? Value(foe->level) : Value()},
                                                         {"double", request.isDouble}}));
}

// An empty position reads as the blank `NOBODY`, so the table always has all its fields.
static Value resultsForTv(const Gen3BattleState& st, bool caught) {
  static const Creature NOBODY{};
  auto at = [&](int position) -> const Creature& { return st.at(position) && st.at(position)->dez ? *st.at(position)->dez : NOBODY; };
  auto nameOf = [](const Creature& dez) { return dez.nickname && !dez.nickname->empty() ? *dez.nickname : dez.name; };
  const Creature &first = at(0), &foe = at(1);
  // The empty table lets the lookups below work for a battle that kept no results.
  const Value counted = st.battleResults ? Value(st.battleResults) : Value(table());
  auto whole = [&](std::string_view field) { return counted[field].whole(); };
  return table({{"playerDez1Species", first.species},
                {"playerDez1Name", nameOf(first)},
                {"playerDez2Species", st.isDouble ? at(2).species : 0},
                {"caughtDezSpecies", caught ? foe.species : 0},
                {"caughtDezNick", caught ? nameOf(foe) : std::string()},
                {"caughtDezBall", caught ? whole("lastUsedItem") : 0},
                {"catchAttempts", counted["catchAttempts"].isTable() ? counted["catchAttempts"] : Value(list())},
                {"usedMasterBall", counted["usedMasterBall"].truthy()},
                {"lastUsedItem", whole("lastUsedItem")},
                {"lastOpponentSpecies", foe.species},
                {"shinyWildDez", st.wild && Kivvet::isShiny(foe)}});
}

void reportBattle(Game& game, Gen3BattleState& st, std::string_view result) {
  static constexpr const char* PUBLISHED = "_dunlowTvPublished";
  const ResultsPolicy* counts = st.env->profile.results;
  if (counts) {
    // The mark lives in the battle's state, so a second report of the same battle ends here.
    if (st.get(PUBLISHED).truthy()) return;
    counts->captureFinishState(st, result);
    // Returns before the mark is set, so a later call can still publish.
    if (!st.battleResults || !st.battleResults->has("_dunlowFinishSnapshot")) return;  // not complete yet
    st.set(PUBLISHED, true);
  }
  const Value results = counts ? Value(st.battleResults) : resultsForTv(st, result == "catch" || result == "caught");
  // Link and safari may be noted as a flag or as a kind; either is enough.
  const Value types = table({{"link", st.link || hasKind(st, "link")},
                             {"recordedLink", hasKind(st, "recordedLink")},
                             {"trainer", !st.wild},
                             {"firstBattle", hasKind(st, "firstBattle")},
                             {"safari", st.safari || hasKind(st, "safari")},
                             {"ereaderTrainer", bool(st.eReader)},
                             {"catchTutorial", st.kinds->get("tutorial") == "catchTutorial"},
                             {"battleTower", hasKind(st, "battleTower")},
                             {"frontier", hasKind(st, "frontier")}});
  const Value arguments[] = {results, outcomeCode(result), types};
  game.small.dunmere.call("tv", "onBattleEnd", "TryPutKivvetTodayOnAir", {}, arguments);
}

}  // namespace gen3
