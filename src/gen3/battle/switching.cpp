// Switching: one battler leaves a position, another takes it, and effects pass on or end.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/battle/turn_plan.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

// --- the exchange

static void copyBatonPassed(const Gen3Battler& from, Gen3Battler& to) {
  // Copied into the newcomer's own stages, so that it does not share them with a battler that is
  // about to be dropped.
  to.stages->copyFrom(*from.stages);
  to.confusionTurns = from.confusionTurns;
  to.expFocusEnergy = from.expFocusEnergy;
  to.focusEnergy = from.focusEnergy;
  to.substituteHP = from.substituteHP;
  to.expSeeded = from.expSeeded;
  to.expSeedSource = from.expSeedSource;
  to.expIngrain = from.expIngrain;
  to.expCursed = from.expCursed;
  to.expTrapped = from.expTrapped;
  to.expPerishTurns = from.expPerishTurns;
  to.perishSong = from.perishSong;
  to.expLockedOn = from.expLockedOn;
  to.expLockedOnBy = from.expLockedOnBy;
}

// "Leech seed" goes on for the creature that comes in. All else by which the old battler held `who` ends.
static void releaseFromLeaver(const Gen3BattleState& st, Gen3Battler& who, Gen3Battler& left, Gen3Battler& came) {
  // Only the source changes hands; the seed itself stays as it was.
  if (who.expSeedSource.get() == &left) who.expSeedSource = &came;
  if (who.expTrapSource.get() == &left) {
    who.expTrapTurns.reset();
    who.expTrapSource = nullptr;
  }
  if (who.expTrappedBy.get() == &left) {
    who.expTrapped = false;
    who.expTrappedBy = nullptr;
  }
  // In a single battle the one who leaves is the only possible partner, so infatuation ends
  // without a look at its source. In a double battle it ends only if the source is the one who
  // left.
  if (!st.isDouble || who.expInfatuatedWith.get() == &left) {
    who.expInfatuated = false;
    who.expInfatuatedWith = nullptr;
    who.expInfatuatedBy.reset();
  }
  // The side is enough in a single battle. In a double battle the id has to match: when position 1
  // leaves, a lock held by position 3 stays.
  if (st.isDouble ? who.expLockedOnById == int(left.id) : who.expLockedOnBy == left.side) {
    who.expLockedOn.reset();
    who.expLockedOnById.reset();
    who.expLockedOnBy.reset();
  }
}

static void emitBattlerSwitched(const Adapter& adapter, Gen3Battler& came, Gen3Battler& left, std::string_view reason) {
  const BattleEnv& env = *adapter.st.env;
  // Asked first, so that the table is not built when no mod listens.
  if (!env.mods.wants(events::Event::BattleBattlerSwitched)) return;
  env.mods.emit(events::Event::BattleBattlerSwitched, table({{"battle", Ref<Gen3BattleState>(&adapter.st)},
                                                             {"side", Ref<BattleSide>(&adapter.ownSide(came))},
                                                             {"sideName", As<Side>::get(came.side)},
                                                             {"battler", Ref<Gen3Battler>(&came)},
                                                             {"previous", Ref<Gen3Battler>(&left)},
                                                             {"battlerId", int(came.id)},
                                                             {"reason", reason},
                                                             {"species", env.names ? env.names->speciesName(came.species) : Value()},
                                                             {"speciesId", came.species},
                                                             {"partyIndex", came.partyIndex.value_or(1)}}));
}

void noteNewcomerRole(Adapter& adapter, Gen3Battler& newcomer, const SwitchOptions& options) {
  const Sequencing* policy = BattleProfile::rulesOf(adapter.st).sequencing;
  if (!policy) return;
  std::string_view kind = options.reason;
  // A shift is told apart by side, so an enemy's becomes "shift_enemy". A `nativeSwitchKind` in
  // the options goes before any of this.
  if (kind == "shift") kind = newcomer.side == Side::Player ? "shift_player" : "shift_enemy";
  policy->prepareSwitch(adapter, newcomer, options.nativeSwitchKind.empty() ? kind : options.nativeSwitchKind);
}

// Returns null, with nothing changed, if the position was never filled or the slot has no
// creature. Otherwise the steps run in a fixed order: the old battler is closed and written back,
// the new one is built and placed, the others let go of the old one, the switch is announced, and
// the old one is dropped. The state owns the battler that is returned.
Gen3Battler* performSwitch(Adapter& adapter, int position, int slot, const SwitchOptions& options) {
  Gen3BattleState& st = adapter.st;
  // A counted reference of its own, since the position lets go of the old battler halfway through
  // while later steps still read it.
  const Ref<Gen3Battler> left = st.battlers[position];
  const Ref<Creature> dez = left ? partyDez(st, left->side, slot) : nullptr;
  if (!dez) return nullptr;
  const bool players = left->side == Side::Player, shift = options.reason == "shift";
  const int from = left->partyIndex.value_or(1);
  if (Gen3Battler* foe = st.at(oppositeOf(position)); foe && players && !st.isDouble && !shift) trackParticipant(*foe, from);

  // The ability comes before the sync, so that what it changes in the battler is there to be
  // written to the party.
  abilities::switchOut(adapter, *left);
  syncBattlerToParty(st, *left);
  mod_battle::switchOut(st, *left);
  const Ref<Gen3Battler> came = makeBattler(st, dez, position, slot);
  if (!came->fainted) mod_battle::switchIn(st, *came);
  // Done before the newcomer takes its position, so that the sequencing policy and the listeners
  // below already see what was passed on.
  if (options.batonPass) copyBatonPassed(*left, *came);
  st.battlers[position] = came;
  st.absent[size_t(position)] = false;
  noteNewcomerRole(adapter, *came, options);

  // The promise is now kept. If it stayed, mostSuitableDez would return this slot again at the
  // next choice, and the slot would count as taken for the partner too.
  st.dezToSwitchInto[size_t(position)].reset();
  cancelPendingAction(st, position);  // it was the old battler's
  if (players && shift)
    resetSentKivs(st);
  else
    updateSentKivs(st, *came);
  // Goes by filled positions and not by presence, so a battler marked absent is released as well.
  for (int other = 0; other < 4; ++other)
    if (other != position && st.at(other)) releaseFromLeaver(st, *st.at(other), *left, *came);

  adapter.push(
      {.kind = BattleEvent::Kind::Switch, .side = came->side, .battler = position, .from = from, .to = slot, .reason = options.reason});
  emitBattlerSwitched(adapter, *came, *left, options.reason);
  // The snapshots are keyed by address, and a later battler could be given the same one once this
  // is freed.
  adapter.faintSnapshots.erase(left.get());
  // Comes last: the release, the event and the listeners above still need the old battler with its
  // fields intact.
  left->drop();
  return came.get();
}

// --- what happens to a creature that comes in

static bool stepOnSpikes(Adapter& adapter, Gen3Battler& who) {
  // One layer takes an eighth of the maximum HP, two a sixth, three or more a quarter. With 100 HP
  // and two layers that is 100 / 6 = 16. A share that rounds down to 0 still costs 1.
  static constexpr int SHARE[] = {8, 6, 4};
  const int layers = spikeLayers(adapter.ownSide(who));
  if (layers <= 0 || who.is(Type::FLYING) || adapter.abilityOf(who) == LEVITATE) return false;
  adapter.applyHpLoss(who, std::max(1, Adapter::maxHp(&who) / SHARE[std::min(layers, 3) - 1]));
  adapter.sayText("STRINGID_KVVTHURTBYSPIKES", {.scrActive = who});
  return true;
}

static bool runIntimidateAndTrace(Adapter& adapter) {  // one ability at a time, since each may trigger another
  // Each round starts again with Intimidate and comes to Trace only if no Intimidate acted. The
  // limit of four rounds makes sure that the loop ends.
  int acted = 0;
  while (acted < 4 && (abilities::runIntimidate(adapter) || abilities::runTrace(adapter))) ++acted;
  return acted > 0;
}

// Tells whether anything happened. Spikes come first, because a creature that faints on them gets
// neither its ability nor its item.
bool switchInEffects(Adapter& adapter, Gen3Battler& who, const EntryOptions& options) {
  if (adapter.st.over) return false;
  bool acted = options.spikes && stepOnSpikes(adapter, who);
  if (Adapter::isFainted(&who)) {
    const Sequencing* policy = BattleProfile::rulesOf(adapter.st).sequencing;
    // The policy hears of a faint only if the spikes acted in this call, not if the creature was
    // already down.
    if (acted && policy) policy->spikesFaint(adapter, who);
    return acted;
  }
  if (adapter.abilityOf(who) == TRUANT) who.expTruantCounter = 1;
  // The held item gets its turn only if the ability did nothing, unlike at the start of a battle,
  // where both are run.
  acted |= abilities::switchIn(adapter, who) || held::onSwitchIn(adapter, who);
  if (!options.deferIntimidate) acted |= runIntimidateAndTrace(adapter);
  return acted;
}

// --- the start of a battle

static bool bringWeather(Adapter& adapter, std::string_view fieldWeather) {
  struct Row {
    Weather weather;
    std::string_view line, anim;
  };
  // The None row has to stay last: the search below stops there, so it stands for rain, the
  // weather without a row of its own.
  static constexpr Row ROWS[] = {{Weather::Sand, "STRINGID_SANDSTORMISRAGING", "SANDSTORM_CONTINUES"},
                                 {Weather::Sun, "STRINGID_SUNLIGHTSTRONG", "SUN_CONTINUES"},
                                 {Weather::None, "STRINGID_ITISRAINING", "RAIN_CONTINUES"}};
  const Weather weather = weatherKind(fieldWeather);
  // Kinds are compared and not the strings, since one weather can be spelled in two ways, such as
  // "RAIN" and "RAINY".
  if (weather == Weather::None || weather == weatherKind(adapter.st.weather)) return false;
  adapter.setWeather(fieldWeather, 0);
  const Row* row = ROWS;
  while (row->weather != weather && row->weather != Weather::None) ++row;
  adapter.sayText(row->line);
  adapter.playAnim("general", std::string(row->anim), adapter.st.at(0), adapter.st.at(0));
  return true;
}

bool battleStartEffects(Adapter& adapter, std::string_view fieldWeather) {
  Gen3BattleState& st = adapter.st;
  bool acted = bringWeather(adapter, fieldWeather);
  // Read once, after the weather is set, and used for both passes, so nothing that the abilities
  // do can reorder the items.
  const std::vector<int> order = speedOrder(adapter);
  // In a safari battle the abilities are left out, but the held items below are not.
  if (!st.safari) {
    for (int position : order) acted |= abilities::switchIn(adapter, *st.at(position));
    acted |= runIntimidateAndTrace(adapter);
  }
  // Items wait until all abilities are through, so they act on the state that Intimidate and Trace
  // leave behind.
  for (int position : order) acted |= held::onSwitchIn(adapter, *st.at(position));
  return acted;
}

}  // namespace gen3
