/*
 * Carries out the changes that the rules make to battlers: it writes the state at once and appends
 * events for what is seen or said. HP moves through `applyHpLoss`, `heal` and `setHp`, which end
 * in `afterHpChange`; there a fresh faint is captured before its event is recorded. `sayText` can
 * start the work of a faint itself, when its line announces one. One faint may pass through
 * several steps, so marks on the battler keep its count, its friendship cost and the mods' event
 * from coming twice. Optional policies of the profile take part at these points.
 */
#include "gen3/battle/adapter.hpp"

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/rules.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

Adapter::Adapter(Gen3BattleState& st, Say say) : st(st), sink(std::move(say)) {
  const ResultsPolicy* results = st.env->profile.results;
  // Several adapters may be made for one battle. Results that already carry the key are kept, so a
  // later adapter doesn't wipe what has been counted.
  if (results && !(st.battleResults && st.battleResults->has("_dunlowInitialized"))) st.battleResults = results->reset(st.battleResults);
}

// Null if the rules have no such policy. `setFaintScriptBattlers` and `prepareFaintStep` then do
// nothing, and `loseFaintFriendship` takes the general rule.
static const FaintFriendship* faintFriendshipPolicy(const Adapter& adapter) { return BattleProfile::rulesOf(adapter.st).faintFriendship; }

// --- events and lines

void Adapter::playAnim(std::string_view kind, std::string name, const Gen3Battler* attacker, const Gen3Battler* target,
                       std::optional<int> arg) {
  BattleEvent event{.kind = BattleEvent::Kind::Anim, .anim = kind, .name = std::move(name), .arg = arg};
  // Side and position are copied now, so the event doesn't depend on who stands there later. A
  // null battler leaves the event's defaults.
  if (attacker) {
    event.attacker = attacker->side;
    event.attackerId = attacker->id;
  }
  if (target) {
    event.target = target->side;
    event.targetId = target->id;
  }
  push(std::move(event));
}

void Adapter::statusAnim(const Gen3Battler& who, std::string_view status) {
  static constexpr std::pair<std::string_view, std::string_view> NAMES[] = {{"PSN", "POISON"}, {"TOX", "POISON"},    {"BRN", "BURN"},
                                                                            {"SLP", "SLEEP"},  {"PAR", "PARALYSIS"}, {"FRZ", "FREEZE"}};
  // Without an argument the present status counts, so call this before `clearStatus`. A status
  // that isn't in the table plays nothing.
  if (status.empty()) status = who.status;
  for (const auto& [code, name] : NAMES)
    if (code == status) playAnim("status", std::string(name), &who, &who);
}

void Adapter::say(const std::string& text, std::string_view id) {
  // The event comes first: when the sink runs, the line is already in `events`.
  push({.kind = BattleEvent::Kind::Msg, .text = text, .id = std::string(id)});
  if (sink) sink(text);
}

std::string Adapter::sayText(std::string_view id, const BattleTextFill& fill) {
  const bool faint = id == "STRINGID_ATTACKERFAINTED" || id == "STRINGID_TARGETFAINTED";
  // With a policy, the faint is counted and its friendship taken before the text is looked up.
  // `fill.atk` goes before `fill.def` if both are set.
  if (faint && faintFriendshipPolicy(*this))
    if (const Ref<Gen3Battler>& who = fill.atk ? fill.atk.battler : fill.def.battler) prepareFaintAnnouncement(*who);
  std::string text = st.env->texts.get(id, st, fill);
  if (st.env->texts.keysOnly()) {
    // Here the text is only a key, so the event takes its own copy of the fill: the caller's may
    // be gone by the time the event is read.
    push({.kind = BattleEvent::Kind::Msg, .text = text, .id = text, .fill = std::make_shared<BattleTextFill>(fill)});
    if (sink) sink(text);
  } else if (!text.empty()) {
    // An empty text gives neither an event nor a call of the sink.
    say(text, st.env->texts.keyOf(id, st, fill));
  }
  return text;
}

// --- HP

static void recordHp(Adapter& adapter, const Gen3Battler& who, int from, BattleEvent::Kind kind) {
  // The new HP is read from the battler, so it must be written before this runs. Healing at full
  // HP, for one, leaves no event.
  const int to = Adapter::hp(&who);
  if (from == to) return;
  adapter.push({.kind = kind, .side = who.side, .battler = who.id, .from = from, .to = to, .maxHp = Adapter::maxHp(&who)});
}

// Both callers run this before they write the HP, so the policy still finds the old value.
// `damage` can be negative: `setHp` from 20 to 50 passes -30.
static void healthbar(Adapter& adapter, const Gen3Battler& who, int damage) {
  if (const ResultsPolicy* results = adapter.st.env->profile.results) results->healthbar(adapter.st, who, damage);
}

static void afterHpChange(Adapter& adapter, Gen3Battler& who, int from, BattleEvent::Kind kind) {
  const int to = Adapter::hp(&who);
  // The mark survives only a change from 0 to 0. Any other change lets the next faint be counted
  // again.
  if (from > 0 || to > 0) who.dunlowResultFaint = false;
  if (from > 0 && to <= 0)
    if (const FaintFriendship* policy = faintFriendshipPolicy(adapter)) policy->capture(adapter, who);
  recordHp(adapter, who, from, kind);
}

int Adapter::applyHpLoss(Gen3Battler& who, int amount, const HpOptions& options) {
  if (!who.dez) return 0;
  // A negative amount costs nothing, and the inner `max` keeps the upper bound of `clamp` from
  // falling below the lower one. With 20 HP left, an amount of 50 returns 20, while the health bar
  // is told the full 50.
  const int from = hp(&who), lost = std::clamp(amount, 0, std::max(0, from));
  if (options.healthbar) healthbar(*this, who, amount);
  who.dez->hp = from - lost;
  if (from - lost <= 0) who.fainted = true;
  afterHpChange(*this, who, from, options.hit ? BattleEvent::Kind::Hit : BattleEvent::Kind::Hp);
  return lost;
}

int Adapter::heal(Gen3Battler& who, int amount) {
  if (!who.dez) return 0;
  const int from = hp(&who);
  // At 90 of 100 HP, healing 25 gives 100 and returns 10. A negative amount counts as 0.
  who.dez->hp = std::min(maxHp(&who), from + std::max(0, amount));
  if (hp(&who) > 0) who.fainted = false;
  afterHpChange(*this, who, from, BattleEvent::Kind::Hp);
  return hp(&who) - from;
}

void Adapter::setHp(Gen3Battler& who, int value, bool showsLoss) {
  if (!who.dez) return;
  // A maximum of 0 sets no upper limit; the lower limit of 0 always holds.
  const int from = hp(&who), to = std::max(0, maxHp(&who) > 0 ? std::min(value, maxHp(&who)) : value);
  if (showsLoss) healthbar(*this, who, from - to);
  who.dez->hp = to;
  // Written both ways: a value above 0 also revives.
  who.fainted = to == 0;
  afterHpChange(*this, who, from, BattleEvent::Kind::Hp);
}

// --- status

std::optional<std::string_view> Adapter::whyNotStatus(const Gen3Battler& who, std::string_view status, const Gen3Battler* source,
                                                      const StatusOptions& options) {
  // Changes nothing and returns the first obstacle found, in this order: a status it has,
  // safeguard, then what the status itself asks for.
  if (!who.status.empty() || who.modStatus) return "status";
  // Safeguard doesn't stop a status that the battler gives itself. A null source is stopped like a
  // foe.
  if (!options.ignoreSafeguard && source != &who && ownSide(who).expSafeguardTurns.value_or(0) > 0) return "safeguard";
  const int ability = abilityOf(who);
  if (status == "PSN" || status == "TOX") {
    if (who.is(Type::POISON) || who.is(Type::STEEL)) return "type";
    if (ability == IMMUNITY) return "ability";
  } else if (status == "BRN") {
    if (who.is(Type::FIRE)) return "type";
    if (ability == WATER_VEIL) return "ability";
  } else if (status == "FRZ") {
    if (who.is(Type::ICE)) return "type";
    if (effectiveWeather(*this) == Weather::Sun) return "sun";
    if (ability == VAVIZ_ARMOR) return "ability";
  } else if (status == "PAR") {
    if (ability == LIMBER) return "ability";
  } else if (status == "SLP") {
    // An uproar by any battler on the field prevents sleep, its own included, except for one with
    // SOUNDPROOF.
    if (uproarActive() && ability != SOUNDPROOF) return "uproar";
    if (ability == INSOMNIA || ability == VITAL_SPIRIT) return "ability";
  }
  return {};
}

bool Adapter::applyStatus(Gen3Battler& who, std::string_view status, Gen3Battler* source, const StatusOptions& options) {
  // `force` skips all obstacles but a status in `who.status`; not even `modStatus` is looked at.
  if (options.force ? !who.status.empty() : whyNotStatus(who, status, source, options).has_value()) return false;
  who.status = status;
  // The status is held by the battler and by its `dez`. Both must change together, as in
  // `clearStatus`.
  if (who.dez) who.dez->status = status;
  if (status == "TOX") who.toxicCounter = 0;
  // A roll of 0 to 3 gives 2 to 5 turns. Given turns are taken as they are, without a draw.
  if (status == "SLP") who.sleepTurns = options.turns ? *options.turns : rollSleepTurns();
  if (status == "SLP" || status == "FRZ") cancelMultiTurnMoves(who);
  push({.kind = BattleEvent::Kind::StatusApply, .side = who.side, .battler = who.id, .status = std::string(status)});
  // Mods are told last, when status, counters and event are in place. The table is built only if
  // one of them listens.
  if (st.env->mods.wants(events::Event::BattleStatusInflicted))
    st.env->mods.emit(events::Event::BattleStatusInflicted, table({{"battle", Ref<Gen3BattleState>(&st)},
                                                                   {"target", Ref<Gen3Battler>(&who)},
                                                                   {"status", status},
                                                                   {"source", source ? Value(Ref<Gen3Battler>(source)) : Value()},
                                                                   {"side", As<Side>::get(who.side)},
                                                                   {"battlerId", int(who.id)},
                                                                   {"sourceId", source ? Value(int(source->id)) : Value()}}));
  return true;
}

// Pushes its event even if there was no status, so `emitFaint` adds one for each faint it handles.
void Adapter::clearStatus(Gen3Battler& who) {
  who.status.clear();
  who.toxicCounter.reset();
  who.sleepTurns.reset();
  if (who.dez) {
    who.dez->status.clear();
    who.dez->sleep.reset();
  }
  push({.kind = BattleEvent::Kind::StatusClear, .side = who.side, .battler = who.id});
}

// Pushes no event and says no line; that is left to the caller. False: it was confused already,
// and nothing was drawn.
bool Adapter::applyConfusion(Gen3Battler& who, std::optional<int> turns) {
  if (who.confusionTurns.value_or(0) > 0) return false;
  who.confusionTurns = turns ? *turns : roll(0, 3) % 4 + 2;
  return true;
}

// --- faints

void Adapter::setFaintScriptBattlers(const Gen3Battler* attacker, const Gen3Battler* target) {
  if (const FaintFriendship* policy = faintFriendshipPolicy(*this)) policy->setScriptBattlers(*this, attacker, target);
}

void Adapter::prepareFaintStep(const Gen3Battler* who, std::string_view phase) {
  if (const FaintFriendship* policy = faintFriendshipPolicy(*this)) policy->prepareStep(*this, who, phase);
}

// Runs both before the announcement and in `emitFaint`. The mark is set only if `tryFaint`
// accepts, so after a refusal the later step asks again.
static void countFaint(Adapter& adapter, Gen3Battler& who) {
  const ResultsPolicy* results = adapter.st.env->profile.results;
  if (results && who.dez && Adapter::isFainted(&who) && !who.dunlowResultFaint && results->tryFaint(adapter.st, who))
    who.dunlowResultFaint = true;
}

// Fainting costs friendship, once for each faint.
static void loseFaintFriendship(Adapter& adapter, Gen3Battler& who, const FaintScript* script) {
  // Only the player's side pays. The mark is set before either rule runs, so the second step of
  // the same faint returns here.
  if (who.side != Side::Player || !who.dez || who.faintFriendship) return;
  who.faintFriendship = true;
  if (const FaintFriendship* policy = faintFriendshipPolicy(adapter)) {
    policy->apply(adapter, who, script);
    return;
  }
  if (!adapter.st.session) return;
  int highest = 0;
  // Each foe must have a `dez`. Without foes the level stays 0.
  for (const Gen3Battler* foe : adapter.foesOf(who)) highest = std::max(highest, foe->dez->level);
  const BattleEnv& env = *adapter.st.env;
  env.creatures.adjustFriendshipOnBattleFaint(*who.dez, who.dez->level, highest,
                                              {.mapSec = env.mapSection ? env.mapSection() : std::optional<int>()});
}

void Adapter::prepareFaintAnnouncement(Gen3Battler& who, const FaintScript* script) {
  countFaint(*this, who);
  // Without a policy the friendship is left for `emitFaint`.
  if (faintFriendshipPolicy(*this) && isFainted(&who)) loseFaintFriendship(*this, who, script);
}

void Adapter::emitFaint(Gen3Battler& who, const FaintScript* script) {
  who.fainted = true;
  // HP is set directly, without an HP event, so a visible loss must go through `applyHpLoss`
  // first. Both writes precede `countFaint`, which checks for a faint.
  if (who.dez) who.dez->hp = 0;
  countFaint(*this, who);
  loseFaintFriendship(*this, who, script);
  clearStatus(who);
  // Holds the `dez` whose faint mods have been told of. Another one in the same battler is
  // reported anew.
  if (!st.env->mods.wants(events::Event::BattleFainted) || who.modFainted == who.dez.get()) return;
  who.modFainted = who.dez.get();
  st.env->mods.emit(events::Event::BattleFainted, table({{"battle", Ref<Gen3BattleState>(&st)},
                                                         {"battler", Ref<Gen3Battler>(&who)},
                                                         {"side", Ref<BattleSide>(&ownSide(who))},
                                                         {"sideName", As<Side>::get(who.side)},
                                                         {"battlerId", int(who.id)}}));
}

// --- the battlers on the field

std::vector<Gen3Battler*> Adapter::activeBattlers() const { return present(st); }
std::vector<Gen3Battler*> Adapter::foesOf(const Gen3Battler& who) const { return gen3::foesOf(st, who); }

Gen3Battler* Adapter::foeOf(const Gen3Battler& who) const {
  if (!st.isDouble) return st.at(who.side == Side::Player ? 1 : 0);
  const int opposite = oppositeOf(who.id);
  const int beside = gen3::partnerOf(opposite);
  // In doubles the neighbour is taken only if the opposite battler is gone and the neighbour is
  // there. If both are gone, the opposite position is still the answer.
  return st.at(st.isPresent(opposite) || !st.isPresent(beside) ? opposite : beside);
}

Gen3Battler* Adapter::partnerOf(const Gen3Battler& who) const {
  const int partner = gen3::partnerOf(who.id);
  return st.isDouble && st.isPresent(partner) ? st.at(partner) : nullptr;
}

Gen3Battler* Adapter::uproarActive() const {
  for (int position : battlerOrder(st))
    if (st.isPresent(position))
      if (Gen3Battler* who = st.at(position); who->expUproarTurns.value_or(0) > 0 && !isFainted(who)) return who;
  return nullptr;
}

int Adapter::abilityOf(const Gen3Battler& who) const {
  // A traced ability goes before suppression, and suppression before the battler's own ability.
  // The one of its `dez` is the last resort.
  if (who.expTracedAbility) return *who.expTracedAbility;
  if (who.extraFields && who.extraFields->get("expAbilitySuppressed").truthy()) return NO_ABILITY;
  return who.ability.value_or(who.dez ? who.dez->ability.value_or(0) : 0);
}

void Adapter::setWeather(std::string_view kind, int turns) {
  st.weather = kind;
  st.weatherTurns = turns;
}

}  // namespace gen3
