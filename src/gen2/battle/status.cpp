// What sleep, poison, paralysis, burns, frost and confusion do, and when they can be inflicted. Every consumer reads a status through its
// record, so one that a mod adds takes part in everything.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// --- records

// A line begins with the creature's name; a record keeps only the rest.
static constexpr std::string_view NAME = "%s";
// Cuts two characters without looking at them and keeps the space that follows: "%s was burned!"
// becomes " was burned!". A line shorter than that gives an empty text.
static std::string_view tailOf(std::string_view line) { return line.substr(std::min(NAME.size(), line.size())); }

static Results fallAsleep(Battle& b, Dez& dez) {
  // Gives 2 to 7, or 2 to 4 in the Battle Tower. sleepOn counts down before it tests, so the
  // creature sleeps through one turn less than the number: 1 to 6, or 1 to 3.
  dez.statusTurns = b.random(b.inBattleTowerBattle ? 3 : 6) + 2;
  return {};
}
static Results worsen(Battle&, Dez& dez) {
  // The first residual damage is thus one sixteenth.
  dez.toxicCounter = 1;
  return {};
}
static Results sleepOn(Battle& b, Dez& dez) {
  // A missing count is taken as 1, which becomes 0 and wakes the creature at once.
  dez.statusTurns = dez.statusTurns.value_or(1) - 1;
  std::string name = battlerName(b, &dez);
  if (*dez.statusTurns > 0) {
    say(b, "%s is fast asleep!", name);
    return false;
  }
  // The cure does not touch volatile state, so the nightmare that depended on sleep is ended
  // separately.
  cureStatus(dez);
  volatileOf(dez).nightmare.reset();
  emitStatus(b, dez, b.game.strings("%s woke up!", name));
  return true;
}
// Has no count and no roll, so ice does not melt here; thaw ends it when a burning move hits.
static Results frozen(Battle& b, Dez& dez) {
  moveText(b, "FrozenSolidText", dez);
  return false;
}
static Results stiff(Battle& b, Dez& dez) {
  // 63 of 256 rolls, about a quarter, hold the creature still.
  if (b.random(256) >= 63) return true;
  moveText(b, "FullyParalyzedText", dez);
  return false;
}
static constexpr std::string_view POISON_LINE = "%s is hurt by poison!", BURN_LINE = "%s is hurt by its burn!";
// Answers with the damage and the rest of the line, in the order in which tickStatus reads them.
static Results poisoned(Battle&, Dez& dez) { return {std::max(1, maxHpOf(dez) / 8), tailOf(POISON_LINE)}; }
// The damage grows by a sixteenth with each call: with a maximum of 160 it is 10, 20, 30. The old
// counter is used for this call and the raised one is stored for the next.
static Results badlyPoisoned(Battle&, Dez& dez) {
  int counter = dez.toxicCounter.value_or(1);
  dez.toxicCounter = counter + 1;
  return {std::max(1, maxHpOf(dez) * counter / 16), tailOf(POISON_LINE)};
}
static Results burning(Battle&, Dez& dez) { return {std::max(1, maxHpOf(dez) / 8), tailOf(BURN_LINE)}; }

using Step = Results (*)(Battle& b, Dez& dez);
// An empty step, a divisor of 0 or a priority of 0 means that the status has no such part;
// statusRecord then leaves the key out.
struct StatusRow {
  std::string_view id, label, healClass, inflictLine;
  int catchBonus, catchBonusIntended, priority;
  std::string_view stat;
  int div;
  Step onInflict, beforeMove, residual;
  std::string_view residualLine, residualAnim;
};
static constexpr StatusRow STATUS_ROWS[] = {
    {statuses::SLEEP, "SLP", "slp", "%s fell asleep!", 10, 10, 40, {}, 0, fallAsleep, sleepOn, nullptr, {}, {}},
    {statuses::POISON, "PSN", "psn", "%s was poisoned!", 0, 5, 0, {}, 0, nullptr, nullptr, poisoned, POISON_LINE, "ANIM_PSN"},
    {statuses::TOXIC, "PSN", "psn", "%s was badly poisoned!", 0, 5, 0, {}, 0, worsen, nullptr, badlyPoisoned, POISON_LINE, "ANIM_PSN"},
    {statuses::PARALYZE, "PAR", "par", "%s is paralyzed! It may be unable to move!", 0, 5, 10, "speed", 4, nullptr, stiff, nullptr, {}, {}},
    {statuses::BURN, "BRN", "brn", "%s was burned!", 0, 5, 0, "attack", 2, nullptr, nullptr, burning, BURN_LINE, "ANIM_BRN"},
    {statuses::FREEZE, "FRZ", "frz", "%s was frozen solid!", 10, 10, 30, {}, 0, nullptr, frozen, nullptr, {}, {}},
    {CONFUSE, "CONFUSED", {}, "%s became confused!", 0, 0, 0, {}, 0, nullptr, nullptr, nullptr, {}, {}},
};

// Null for a status that a mod has added, so callers need a fallback for the program's own lines.
// CONFUSE has a row and is always found.
static const StatusRow* statusRowOf(std::string_view id) {
  for (const StatusRow& row : STATUS_ROWS)
    if (row.id == id) return &row;
  return nullptr;
}

// The functions as mods find and call them: (battle, creature, …).
static Value callable(Step step) {
  return function([step](Args a) {
    auto* battle = argument(a, 0).as<Battle>();
    Dez* dez = argument(a, 1).as<Dez>();
    // Mods can call this with anything, so wrong arguments are reported before they are
    // dereferenced. Further arguments, such as the maximum HP that tickStatus adds, are ignored.
    if (!battle || !dez) throw std::invalid_argument("a status needs the battle and the creature");
    return step(*battle, *dez);
  });
}

static Value statusRecord(const StatusRow& row) {
  auto made = table({{"id", row.id}, {"label", row.label}, {"inflictText", tailOf(row.inflictLine)}});
  // Confusion is kept in confuseCount beside the main status, so its record stops here, without
  // catch bonus, penalty or steps.
  if (row.id == CONFUSE) {
    made->set("substatus", true);
    return made;
  }
  made->set("healClass", row.healClass);
  made->set("catchBonus", row.catchBonus);
  made->set("catchBonusIntended", row.catchBonusIntended);
  if (row.priority) made->set("beforeMovePriority", row.priority);
  if (row.div) made->set("statPenalty", table({{"stat", row.stat}, {"div", row.div}}));
  for (const auto& [name, step] : {std::pair("onInflict", row.onInflict), {"beforeMove", row.beforeMove}, {"residual", row.residual}})
    if (step) made->set(name, callable(step));
  return made;
}

Value statusRecordFor(const Value& data, const std::optional<std::string>& status) {
  if (!status) return {};
  // The entry in the data wins over the built-in row, which lets a mod replace a status. The row
  // serves when the data has no entry, and an id unknown to both gives an empty value.
  Value merged = data["gen2Statuses"][*status];
  if (!merged.isNone()) return merged;
  const StatusRow* row = statusRowOf(*status);
  return row ? statusRecord(*row) : Value();
}

void registerStatusesInto(const Register& add) {
  for (const StatusRow& row : STATUS_ROWS) add(row.id, statusRecord(row));
}

// If the record has the program's own text, the whole line is looked up, since translations know it as a whole. Else the record's text
// follows the name.
static std::string lineOf(const Battle& b, const Dez& dez, std::string_view own, std::string_view tail, std::string_view otherwise) {
  std::string name = battlerName(b, &dez);
  if (!own.empty() && tail == tailOf(own)) return b.game.strings(own, name);
  // A record without a text gets the caller's general wording, so the line is never the bare name.
  return name + b.game.strings(tail.empty() ? otherwise : tail);
}

// --- penalties and protection

int statusPenaltyFor(const Battle& b, const Dez& dez, std::string_view stat, int value) {
  if (!dez.status) return value;
  Value penalty = statusRecordFor(b.data, dez.status)["statPenalty"];
  // Paralysis turns a speed of 120 into 30 and a speed of 3 into 1, not 0. A divisor below 1 from
  // a mod counts as 1, which rules out a division by zero.
  return penalty["stat"] == stat ? std::max(1, value / std::max(1, penalty["div"].whole(1))) : value;
}

bool safeguarded(const Battle& b, const Dez& dez) { return b.screensOf(dez).safeguard.value_or(0) > 0; }

// Gives the rows of the type chart that hold against this defender. For an identified one, the
// rows that foresight lifts are missing, so those pairs no longer change the damage.
Value matchupsAgainst(Battle& b, const Dez& defender) {
  Value chart = b.typeChart(), rows = chart["matchups"], lifted = chart["foresightMatchups"];
  bool identified = defender.volatiles && defender.volatiles->identified.value_or(false);
  if (!identified || !rows.isTable() || !lifted.isTable() || lifted.table()->length() == 0) return rows;
  // The shortened list depends on the chart and not on the defender, so it is built once and kept
  // on the battle. A chart changed after that would not show in it.
  if (b.identifiedMatchups.isTable()) return b.identifiedMatchups;
  auto left = list();
  for (const auto& [i, row] : *rows.table()) {
    bool goes = false;
    // A row goes if some lifted row names the same attacker and the same defender; one match alone
    // is not enough.
    for (const auto& [j, one] : *lifted.table()) goes |= one["attacker"] == row["attacker"] && one["defender"] == row["defender"];
    if (!goes) left->append(row);
  }
  return b.identifiedMatchups = left;
}

int typeMultiplierAgainst(Battle& b, std::string_view moveType, const Dez& defender) {
  return Damage::typeMultiplier(moveType, battlerTypes(b, defender), matchupsAgainst(b, defender));
}

// --- whether it can be inflicted

static bool isPoison(std::string_view status) { return status == statuses::POISON || status == statuses::TOXIC; }
// POISON and TOXIC count as the same status in both directions, so neither can be put on top of
// the other.
static bool alike(const std::optional<std::string>& status, std::string_view other) {
  return status && (*status == other || (isPoison(*status) && isPoison(other)));
}
// Empty for burns, frost and statuses from mods. Callers test for that and treat these as having
// no "already" line.
static std::string_view alreadyLabel(std::string_view status) {
  return status == statuses::SLEEP      ? "AlreadyAsleepText"
         : isPoison(status)             ? "AlreadyPoisonedText"
         : status == statuses::PARALYZE ? "AlreadyParalyzedText"
                                        : "";
}

bool statusRefusedByType(Battle& b, const Dez& defender, std::string_view moveType, std::string_view status) {
  Value own = battlerTypes(b, defender);
  if (status == statuses::BURN || status == statuses::FREEZE) {
    // Sun stops freezing whatever the types are.
    if (status == statuses::FREEZE && b.weather == "sun") return true;
    // A creature is spared by a move of a type it has itself: a FIRE move does not burn a FIRE
    // creature. NORMAL is the exception, so a NORMAL move may burn or freeze a NORMAL creature.
    return moveType != types::NORMAL && lists(own, moveType);
  }
  // Sleep and statuses from mods are never refused because of a type.
  if (status != statuses::PARALYZE && !isPoison(status)) return false;
  // An ELECTRIC move, for example, cannot paralyze a GROUND creature. Without a move type this
  // test is skipped, but the one for POISON creatures below still holds.
  if (!moveType.empty() && typeMultiplierAgainst(b, moveType, defender) == 0) return true;
  return isPoison(status) && lists(own, types::POISON);
}

// Why a move that only inflicts a status fails, as the label of a text; empty: it does not fail.
static std::string_view primaryStatusRefusal(Battle& b, Dez& dez, std::string_view status, Dez* source, std::string_view moveType) {
  // A held item that prevents confusion is tested later, in applyConfusion.
  if (status == CONFUSE) return !volatileOf(dez).confuseCount && behindSubstitute(dez) ? "DidntAffect1Text" : "";
  bool refused = !moveType.empty() && statusRefusedByType(b, dez, moveType, status);
  // The order decides which text is shown. For poison the type comes first; for others the present
  // status does, so a paralyzed GROUND creature hit by a paralyzing ELECTRIC move is reported as
  // already paralyzed.
  if (refused && isPoison(status)) return "DoesntAffectText";
  if (alike(dez.status, status) && !alreadyLabel(status).empty()) return alreadyLabel(status);
  if (refused) return "DoesntAffectText";
  bool mayFail = status == statuses::SLEEP || isPoison(status) || status == statuses::PARALYZE;
  // The order also decides whether aiRandomFail is called at all: poison against a creature with a
  // status fails before it, while sleep and paralysis reach it first.
  bool fails = (isPoison(status) && dez.status) || (mayFail && aiRandomFail(b, source, dez)) || dez.status || behindSubstitute(dez);
  return fails ? "DidntAffect1Text" : "";
}

static bool refusedBySafeguard(Battle& b, const Dez& dez, const Dez* source) {
  // Safeguard holds against the other side alone. A status without a source, or from the
  // creature's own side, passes.
  if (!source || b.sideOf(*source) == b.sideOf(dez) || !safeguarded(b, dez)) return false;
  say(b, "%s is protected by SAFEGUARD!", battlerName(b, &dez));
  return true;
}

static bool writeStatus(Battle& b, Dez& dez, std::string_view status, Dez* source) {
  if (dez.hpLeft() <= 0) return false;
  // Confusion goes its own way before the test of dez.status, so a creature can be confused and,
  // say, poisoned at once.
  if (status == CONFUSE) return applyConfusion(b, dez, {}, source);
  if (refusedBySafeguard(b, dez, source)) return false;
  if (dez.status) {
    say(b, "But it failed!");
    return false;
  }
  // Set before onInflict runs, since the record is looked up by it and the function should find
  // the creature already afflicted.
  dez.status = status;
  Value record = statusRecordFor(b.data, dez.status);
  const Value arguments[] = {Ref<Battle>(&b), Ref<Dez>(&dez)};
  if (record["onInflict"].isFunction()) b.game.runtime.run(record["onInflict"], arguments);
  const StatusRow* row = statusRowOf(status);
  emitStatus(b, dez, lineOf(b, dez, row ? row->inflictLine : "", record["inflictText"].text(), " is afflicted!"));
  // The table for listeners is built just when somebody wants the event.
  if (b.game.runtime.wants(events::Event::BattleStatusInflicted))
    b.game.runtime.emit(events::Event::BattleStatusInflicted, table({{"battle", Ref<Battle>(&b)},
                                                                     {"target", Ref<Dez>(&dez)},
                                                                     {"status", status},
                                                                     {"source", Ref<Dez>(source)},
                                                                     {"side", b.sideOf(dez)}}));
  return true;
}

// Asks whether the status may be inflicted, and says why not where a text is due. A move whose
// whole purpose is the status explains its failure; a side effect of a hit is dropped without a
// word.
static bool refused(Battle& b, Dez& dez, std::string_view status, Dez* source, const InflictOptions& options) {
  bool hostile = source && source != &dez, confuses = status == CONFUSE;
  if (options.primary && hostile && dez.hpLeft() > 0) {
    if (safeguarded(b, dez)) return refusedBySafeguard(b, dez, source);
    if (auto label = primaryStatusRefusal(b, dez, status, source, options.moveType); !label.empty()) {
      moveText(b, label, dez);
      return true;
    }
  }
  // Confusion is compared with confuseCount and the others with dez.status, so a poisoned creature
  // can still be confused by a hit.
  if (options.secondary && (safeguarded(b, dez) || (confuses ? volatileOf(dez).confuseCount.has_value() : dez.status.has_value())))
    return true;
  if (hostile && behindSubstitute(dez)) return true;
  if (!options.moveType.empty() && statusRefusedByType(b, dez, options.moveType, status)) return true;
  if (!options.secondary && alike(dez.status, status) && !alreadyLabel(status).empty()) {
    moveText(b, alreadyLabel(status), dez);
    return true;
  }
  return false;
}

// Refusals come first, then the writing, then what follows from the new status. True means that it
// was inflicted, even if a held item has cured it again by the time this returns.
bool applyStatus(Battle& b, Dez& dez, std::string_view status, Dez* source, const InflictOptions& options) {
  if (refused(b, dez, status, source, options) || !writeStatus(b, dez, status, source)) return false;
  Volatile& v = volatileOf(dez);
  if (status == statuses::POISON && v.toxicKept) {  // HEAL BELL had cured TOXIC, which comes back with its old counter
    dez.status = statuses::TOXIC;
    // The exchange empties toxicKept, so the old counter returns once. With 5 kept, the next
    // damage is 5 sixteenths of the maximum.
    dez.toxicCounter = std::exchange(v.toxicKept, std::nullopt);
  }
  cureHeldStatus(b, dez);
  // The held item may just have cured the status, so it is compared again; a creature cured at
  // once keeps its move.
  bool froze = status == statuses::FREEZE && dez.status == status;
  if (froze) {
    v.justFrozen = true;
    v.recharge.reset();
  }
  // Sleep breaks off the current move if another creature caused it; freezing does so whatever the
  // source.
  if (froze || (status == statuses::SLEEP && dez.status == status && source && source != &dez)) cancelMove(v);
  return true;
}

bool applyConfusion(Battle& b, Dez& dez, std::optional<int> turns, Dez* source) {
  // The order matters for the texts: SAFEGUARD is announced, while a substitute, or the held item
  // below, stops the confusion silently.
  if (dez.hpLeft() <= 0 || refusedBySafeguard(b, dez, source) || behindSubstitute(dez)) return false;
  if (heldEffect(b, dez, "confuse").effect == held::HELD_PREVENT_CONFUSE) return false;
  Volatile& v = volatileOf(dez);
  if (v.confuseCount) {
    say(b, "%s's already confused!", battlerName(b, &dez));
    return false;
  }
  // Without a given number the count is 2 to 5.
  v.confuseCount = turns ? *turns : b.random(4) + 2;
  std::string_view own = statusRowOf(CONFUSE)->inflictLine;
  std::string tail(statusRecordFor(b.data, std::string(CONFUSE))["inflictText"].text());
  emit(b, "message", {}, lineOf(b, dez, own, tail, tailOf(own)));
  cureHeldStatus(b, dez);
  return true;
}

// --- side effects of hits

static std::string_view triAttackStatus(Battle& b) {
  // Takes two bits of the roll and repeats while they are 0, so the three statuses are equally
  // likely. A roll of 37 gives 37 / 16 = 2 and so FREEZE.
  for (;;)
    if (int roll = b.random(256) / 16 % 4) return roll == 1 ? statuses::PARALYZE : roll == 2 ? statuses::FREEZE : statuses::BURN;
}

void applyMoveSecondary(Battle& b, Dez& attacker, Dez& defender, const Value& def, bool hadSubstitute) {
  bool tri = def["effect"] == effects::EFFECT_TRI_ATTACK;
  if (tri && defender.hpLeft() <= 0) return;
  // A substitute that took the hit rules out the side effect without a chance roll, except for the
  // tri attack. The result is kept for later, since thawing does not depend on it.
  bool failed = (hadSubstitute && !tri) || effectChanceFailed(b, def, defender);
  std::string status(tri ? triAttackStatus(b) : moveEffectRecordFor(b.data, def["effect"].text())["status"].text());
  if (defender.hpLeft() <= 0 || behindSubstitute(defender)) return;
  // A move that can burn thaws a frozen target even if its chance roll failed, and then does not
  // burn it in the same hit.
  if (status == statuses::BURN && thaw(b, defender)) return;
  if (!failed) applyStatus(b, defender, status, &attacker, {.secondary = true, .moveType = def["type"].text()});
}

// True means that there was ice to melt, which tells the caller to leave the burn out.
bool thaw(Battle& b, Dez& dez) {
  if (dez.status != statuses::FREEZE) return false;
  cureStatus(dez);
  emitStatus(b, dez, romText(b, "DefrostedOpponentText", &dez, &dez));
  return true;
}

bool statDropBlocked(const Dez& dez) { return behindSubstitute(dez) || vanished(dez); }

bool aiStatDropFailed(Battle& b, const Dez& attacker, const Dez& defender, std::string_view effect) {
  // An accuracy drop that comes with a hit is exempt, and aiRandomFail is not even called for it.
  return effect != effects::EFFECT_ACCURACY_DOWN_HIT && aiRandomFail(b, &attacker, defender);
}

// --- each turn

void tickStatus(Battle& b, Dez& dez) {
  if (dez.hpLeft() <= 0 || !dez.status) return;
  Value record = statusRecordFor(b.data, dez.status);
  if (!record["residual"].isFunction()) return;
  // The maximum HP is handed over for the sake of functions from mods; the program's own work it
  // out themselves.
  const Value arguments[] = {Ref<Battle>(&b), Ref<Dez>(&dez), maxHpOf(dez)};
  auto answer = b.game.runtime.run(record["residual"], arguments);
  // No answer counts as 0, and a negative amount is dropped below, so a residual step cannot heal
  // through its result.
  int amount = answer ? (*answer)[0].whole() : 0;
  if (amount <= 0) return;
  dez.hp = std::max(0, dez.hpLeft() - amount);
  // Read again after the call, because a mod's function may have cured the creature; the empty id
  // then finds no row and the record's own text is used.
  const StatusRow* row = statusRowOf(dez.status.value_or(""));
  emit(b, "message", {}, lineOf(b, dez, row ? row->residualLine : "", (*answer)[1].text(), " is hurt!"));
  auto event = emitDamage(b, dez, amount, row && !row->residualAnim.empty() ? Value(row->residualAnim) : Value());
  event->animSide = b.sideOf(dez);
}

// The counters go with the status, so the next one does not inherit an old count. Nothing is
// shown, and volatile parts such as the nightmare stay: both are left to the caller.
void cureStatus(Dez& dez) {
  dez.status.reset();
  dez.statusTurns.reset();
  dez.toxicCounter.reset();
}

}  // namespace gen2
