/*
 * Carries a status ailment through a battle: inflicting it, checking it before a move, taking its
 * damage afterwards and lowering stats. Behaviour is looked up in the battler's `statuses` view by
 * the id in `dez->status`, and the functions in that record run through the game's runtime; the
 * built-in ones stand first. Stat penalties have two modes: while `statusPenaltyStacks` is no
 * table, the penalty follows the current status; once it is a table, the counts in it decide. The
 * functions for baking, curing and stat changes keep those counts in step, so they must be called
 * at the moments their names give.
 */
#include "gen1/battle/status.hpp"

namespace gen1 {

// A record with a priority above 20 is checked before binding, flinching, disabling and confusion,
// the others after them: sleep (40) and freezing (30) come early, paralysis (10) late. The second
// number bounds the loop in `applyPenalty`.
static constexpr int VOLATILE_PRIORITY = 20, MAX_PENALTY_STACKS = 32;

namespace {

Gen1Battler& battlerAt(Args a, size_t i) { return recordAt<Gen1Battler>(a, i); }
BattleState& battleAt(Args a, size_t i) { return recordAt<BattleState>(a, i); }
Ref<Table> lineList(std::initializer_list<std::string> lines) {
  auto made = list();
  for (const std::string& line : lines) made->append(line);
  return made;
}
// Accepts a single text or a list of texts, so a status function may return either; other values
// give no lines.
std::vector<std::string> linesOf(const Value& value) {
  std::vector<std::string> lines;
  if (value.isText()) lines.emplace_back(value.text());
  for (size_t i = 1; value.isTable() && i <= value.table()->length(); ++i) lines.emplace_back(value.table()->get(double(i)).text());
  return lines;
}

// The checks before a move: (battler, rng, battle) → canMove, lines, selfHit, kind.
Results asleep(Args a) {
  Gen1Battler& battler = battlerAt(a, 0);
  BattleState& battle = battleAt(a, 2);
  // A missing counter counts as 1 and so ends the sleep now. With 3 turns the checks leave 2, 1
  // and 0; the third wakes the battler, but that move is lost too.
  int left = battler.sleepTurns.value_or(1) - 1;
  battler.sleepTurns = left;
  // The creature's own counter is kept in step with the battler's, except that it becomes empty
  // instead of 0 on waking.
  battler.dez->sleepTurns = left > 0 ? std::optional(left) : std::nullopt;
  if (left > 0) return {false, lineList({battle.romText("_FastAsleepText", "%s\nis fast asleep!", battler.name)}), false, "sleep"};
  battler.dez->status.reset();
  return {false, lineList({battle.romText("_WokeUpText", "%s\nwoke up!", battler.name)})};
}
Results frozen(Args a) {
  return {false, lineList({battleAt(a, 2).romText("_IsFrozenText", "%s\nis frozen solid!", battlerAt(a, 0).name)})};
}
Results paralyzed(Args a) {
  BattleState& battle = battleAt(a, 2);
  // The draws 0 to 62 stop the move, 63 of 256 or just under a quarter.
  if (battle.rng.draw(0, 255) >= 63) return {true, list()};
  return {false, lineList({battle.romText("_FullyParalyzedText", "%s's\nfully paralyzed!", battlerAt(a, 0).name)})};
}

// Takes a sixteenth of the maximum HP, at least 1, times the toxic counter if there is one, and
// then raises the counter. With 160 HP and a counter of 1, successive calls give 10, 20 and 30.
// Poison, burn and LEECH SEED share this counter, so each of them speeds up the others.
int worsening(Gen1Battler& battler) {
  int damage = std::max(1, battler.maxHP() / 16);
  if (battler.toxicCounter) damage *= (*battler.toxicCounter)++;
  return damage;
}
Results poisoned(Args a) {
  Gen1Battler& battler = battlerAt(a, 0);
  battler.dez->hp = std::max(0, battler.dez->hp - worsening(battler));
  return lineList({battleAt(a, 2).romText("_HurtByPoisonText", "%s's\nhurt by poison!", battler.name)});
}
Results burning(Args a) {
  Gen1Battler& battler = battlerAt(a, 0);
  battler.dez->hp = std::max(0, battler.dez->hp - worsening(battler));
  return lineList({battleAt(a, 2).romText("_HurtByBurnText", "%s's\nhurt by the burn!", battler.name)});
}

// Makes a `canInflict` function for one type. The type names below are arrays because a string
// literal can't be a template argument.
template <const char* TYPE>
Results unlessType(Args a) {
  return !battlerAt(a, 0).hasType(TYPE);
}
constexpr char ICE[] = "ICE", POISON[] = "POISON", FIRE[] = "FIRE";
// Ground types resist paralysis just from ELECTRIC moves; another move type can still paralyze
// them.
Results notGrounded(Args a) { return !(argument(a, 1)["moveType"] == "ELECTRIC" && battlerAt(a, 0).hasType("GROUND")); }

// What a status does as it is inflicted: (battle, target, options, display name) → lines.
Results fallAsleep(Args a) {
  Gen1Battler& target = battlerAt(a, 1);
  // The 1 to 7 turns go to both the creature and the battler, since `asleep` counts on the
  // battler's copy.
  target.sleepTurns = target.dez->sleepTurns = battleAt(a, 0).rng.draw(1, 7);
  return lineList({battleAt(a, 0).romText("_FellAsleepText", "%s\nfell asleep!", argument(a, 3))});
}
Results freeze(Args a) { return lineList({battleAt(a, 0).romText("_FrozenText", "%s\nwas frozen solid!", argument(a, 3))}); }
Results poison(Args a) {
  BattleState& battle = battleAt(a, 0);
  if (!argument(a, 2)["toxic"].truthy()) return lineList({battle.romText("_PoisonedText", "%s\nwas poisoned!", argument(a, 3))});
  // The counter starts at 1, so the first damage equals that of plain poison and grows from there.
  battlerAt(a, 1).toxicCounter = 1;
  return lineList({battle.romText("_BadlyPoisonedText", "%s's\nbadly poisoned!", argument(a, 3))});
}
Results burn(Args a) { return lineList({battleAt(a, 0).romText("_BurnedText", "%s\nwas burned!", argument(a, 3))}); }
Results paralyze(Args a) {
  return lineList({battleAt(a, 0).romText("_ParalyzedMayNotAttackText", "%s's\nparalyzed! It may\nnot attack!", argument(a, 3))});
}

using Call = Results (*)(Args);
// One built-in status in compact form. Zero, an empty `stat` or a null function means that
// `builtIns` leaves the key out of the record.
struct Record {
  std::string_view id;
  int catchBonus, shakeBonus, priority;
  std::string_view stat;
  int div;
  Call beforeMove, residual, canInflict, onInflict;
};
constexpr Record RECORDS[] = {
    {"SLP", 25, 10, 40, {}, 0, asleep, nullptr, nullptr, fallAsleep},
    {"FRZ", 25, 10, 30, {}, 0, frozen, nullptr, unlessType<ICE>, freeze},
    {"PSN", 12, 5, 0, {}, 0, nullptr, poisoned, unlessType<POISON>, poison},
    {"BRN", 12, 5, 0, "attack", 2, nullptr, burning, unlessType<FIRE>, burn},
    {"PAR", 12, 5, 10, "speed", 4, paralyzed, nullptr, notGrounded, paralyze},
};

// Gives an empty value for a healthy battler or a status without a penalty; the comparisons and
// `isText` checks of the callers then fail as intended.
Value penaltyOf(const Gen1Battler& battler) { return Status::recordFor(battler.statuses, battler.dez->status)["statPenalty"]; }

}  // namespace

Ref<Table> Status::builtIns() {
  auto all = table();
  for (const Record& row : RECORDS) {
    auto record = table({{"id", row.id}, {"label", row.id}, {"catchBonus", row.catchBonus}, {"shakeBonus", row.shakeBonus}});
    if (row.priority) record->set("beforeMovePriority", row.priority);
    if (!row.stat.empty()) record->set("statPenalty", table({{"stat", row.stat}, {"div", row.div}}));
    const std::pair<const char*, Call> calls[] = {
        {"beforeMove", row.beforeMove}, {"residual", row.residual}, {"canInflict", row.canInflict}, {"onInflict", row.onInflict}};
    for (const auto& [name, call] : calls)
      if (call) record->set(name, function(call));
    all->set(row.id, record);
  }
  return all;
}

Value Status::recordFor(const Value& view, const std::optional<std::string>& id) { return id ? view[std::string_view(*id)] : Value(); }

// Falls back from `hudLabel` to `label` to the id itself. The built-in records have no `hudLabel`,
// so sleep shows as "SLP".
std::string Status::hudLabelFor(const Value& view, const std::optional<std::string>& id) {
  if (!id) return {};
  Value record = recordFor(view, id);
  return std::string(record["hudLabel"].text(record["label"].text(*id)));
}

// Runs a record's own check; true: it prevents the move.
static bool runCheck(BattleState& battle, Gen1Battler& battler, const Value& record, Status::BeforeMove& outcome) {
  const Value arguments[] = {Ref<Gen1Battler>(&battler), battle.draws, Ref<BattleState>(&battle)};
  auto answer = battle.game.runtime.run(record["beforeMove"], arguments);
  // Without an answer the check counts as passed and `outcome` stays untouched.
  if (!answer) return false;
  for (std::string& line : linesOf((*answer)[1])) outcome.msgs.push_back(std::move(line));
  if (Value kind = (*answer)[3]; kind.isText()) {
    outcome.kind = kind.text();
    // Counts from the whole message list, because a late check may follow lines already added by
    // the disable or confusion steps.
    outcome.kindIndex = int(outcome.msgs.size()) - 1;
  }
  outcome.selfHit = (*answer)[2].truthy();
  outcome.canMove = (*answer)[0].truthy();
  if (!outcome.canMove) outcome.statusBlockedId = record["id"].text(battler.dez->status.value_or(""));
  return !outcome.canMove || outcome.selfHit;
}

// The order of the steps matters, because an early return leaves the later counters alone: a
// sleeping battler does not use up its bound, disabled or confused turns here, and its flinch
// stays set.
Status::BeforeMove Status::beforeMove(BattleState& battle, Gen1Battler& battler, std::string_view selectedMove) {
  BeforeMove outcome;
  auto stop = [&](std::string line) {
    outcome.msgs.push_back(std::move(line));
    outcome.canMove = false;
    return outcome;
  };
  // The flag is used up by reading it, and the move is lost without a message.
  if (std::exchange(battler.skipMove, std::nullopt).value_or(false)) {
    outcome.canMove = false;
    return outcome;
  }

  Value record = recordFor(battler.statuses, battler.dez->status);
  bool checks = record["beforeMove"].isFunction(), early = record["beforeMovePriority"].whole() > VOLATILE_PRIORITY;
  if (checks && early && runCheck(battle, battler, record, outcome)) return outcome;

  if (battler.boundTurns.value_or(0) > 0) {
    --*battler.boundTurns;
    return stop(battle.romText("_CantMoveText", "%s\ncan't move!", battler.name));
  }
  if (std::exchange(battler.flinched, std::nullopt).value_or(false))
    return stop(battle.romText("_FlinchedText", "%s\nflinched!", battler.name));
  // The count runs down before the disabled move is looked for below. With 1 turn left, the slot
  // is freed here and its move can be used at once.
  if (battler.disabledTurns && --*battler.disabledTurns <= 0) {
    battler.disabledTurns.reset();
    battler.disabledSlot.reset();
    outcome.msgs.push_back(battle.romText("_DisabledNoMoreText", "%s's\ndisabled no more!", battler.name));
  }
  if (battler.confusedTurns) {
    // On the last turn confusion ends without a draw. Otherwise half of the 256 draws make the
    // battler hit itself, and this return skips both the disabled move and a late check such as
    // paralysis.
    if (--*battler.confusedTurns <= 0) {
      battler.confusedTurns.reset();
      outcome.msgs.push_back(battle.romText("_ConfusedNoMoreText", "%s\nsnapped out of\nconfusion!", battler.name));
    } else {
      outcome.msgs.push_back(battle.romText("_IsConfusedText", "%s\nis confused!", battler.name));
      outcome.kind = "confused";
      outcome.kindIndex = int(outcome.msgs.size()) - 1;
      if (battle.rng.draw(0, 255) < 128) {
        outcome.canMove = false;
        outcome.selfHit = true;
        return outcome;
      }
    }
  }
  if (const MoveSlot* disabled = battler.disabledSlot && !selectedMove.empty() ? battler.move(*battler.disabledSlot) : nullptr;
      disabled && disabled->id == selectedMove) {
    // A move that was being charged is given up, so that the battler isn't held to it after this
    // stop.
    battler.charging = nullptr;
    battler.chargeReady.reset();
    Value slots = table({{"USER", battler.name}, {"RAM:wNameBuffer", battle.moveData(selectedMove)["name"].text(selectedMove)}});
    return stop(battle.romText("_MoveIsDisabledText", "%s's\nmove is disabled!", slots));
  }
  // The result needn't be tested, since this is the last step and `outcome` already holds it.
  if (checks && !early) runCheck(battle, battler, record, outcome);
  return outcome;
}

std::vector<std::string> Status::residualStatus(BattleState& battle, Gen1Battler& battler) {
  // Cleared before the early return, so a leftover skip is dropped for healthy battlers too.
  battler.skipMove.reset();
  Value record = recordFor(battler.statuses, battler.dez->status);
  if (!record["residual"].isFunction()) return {};
  const Value arguments[] = {Ref<Gen1Battler>(&battler), Ref<Gen1Battler>(&battle.other(battler)), Ref<BattleState>(&battle)};
  auto answer = battle.game.runtime.run(record["residual"], arguments);
  return answer ? linesOf((*answer)[0]) : std::vector<std::string>();
}

std::vector<std::string> Status::residualSeed(BattleState& battle, Gen1Battler& battler) {
  Creature &seeded = *battler.dez, &other = *battle.other(battler).dez;
  // Nothing is drained once either side is at 0 HP, and the toxic counter then stays as it is.
  if (!battler.leechSeeded.value_or(false) || seeded.hp <= 0 || other.hp <= 0) return {};
  // Never takes more than the seeded side has left, so the other side gains at most that. The call
  // also raises a toxic counter: with 160 HP and a counter of 1, poison takes 10 and a seed
  // drained next takes 20.
  int drain = std::min(worsening(battler), seeded.hp);
  seeded.hp -= drain;
  other.hp = std::min(battle.other(battler).maxHP(), other.hp + drain);
  return {battle.romText("_HurtByLeechSeedText", "LEECH SEED saps\n%s!", battler.name)};
}

std::vector<std::string> Status::inflict(BattleState& battle, Gen1Battler& target, const std::string& id, const InflictOptions& options) {
  if (target.dez->status) return {};
  // A substitute stops poison in both cases but the other ailments just as a side effect; a
  // primary sleep or paralysis gets past this line.
  if (target.substituteHP && (options.secondary || id == "PSN")) return {};
  // A side effect fails on a target that has the move's own type: a NORMAL move can't paralyze a
  // NORMAL target this way. Poison is left to its record's `canInflict`.
  if (options.secondary && id != "PSN" && !options.moveType.empty() && target.hasType(options.moveType)) return {};
  Value record = recordFor(target.statuses, id),
        given =
            table({{"toxic", options.toxic}, {"secondary", options.secondary}, {"moveType", options.moveType}, {"source", options.source}});
  Ref<Gen1Battler> who(&target);
  if (record["canInflict"].isFunction()) {
    const Value arguments[] = {who, given};
    auto answer = battle.game.runtime.run(record["canInflict"], arguments);
    // Just an explicit false refuses; a function that gives no answer lets the status through.
    if (answer && (*answer)[0].is(false)) return {};
  }
  // Must be set before `bakeOnInflict`, which finds the penalty through the current status.
  target.dez->status = id;
  bakeOnInflict(battle, target);
  std::string name = battle.displayName(target);
  std::vector<std::string> lines;
  if (record["onInflict"].isFunction()) {
    const Value arguments[] = {Ref<BattleState>(&battle), who, given, name};
    if (auto answer = battle.game.runtime.run(record["onInflict"], arguments)) lines = linesOf((*answer)[0]);
  }
  // Callers read an empty list as failure, so a status whose record supplies no lines still needs
  // this one.
  if (lines.empty()) lines = {battle.game.strings("%s\nwas afflicted\nby %s!", name, record["label"].text(id))};
  if (battle.game.runtime.wants(events::Event::BattleStatusInflicted))
    battle.game.runtime.emit(events::Event::BattleStatusInflicted,
                             table({{"battle", Ref<BattleState>(&battle)},
                                    {"target", who},
                                    {"status", id},
                                    {"source", options.source.empty() ? Value() : Value(options.source)}}));
  return lines;
}

// --- the stats lowered by burn and paralysis

std::optional<int> Status::divisor(const Gen1Battler& battler, std::string_view stat) {
  // The current status comes first. After a cure the divisor stored with the stacks still applies,
  // which is how a kept penalty outlives its status.
  if (Value penalty = penaltyOf(battler); penalty["stat"] == stat) return penalty["div"].whole(1);
  Value baked = battler.statusPenaltyStacks.isTable() ? battler.statusPenaltyDivs[stat] : Value();
  return baked.isNumber() ? std::optional(baked.whole(1)) : std::nullopt;
}

// Without a table the answer is 0 or 1: the current status lowers this stat and no reset has
// lifted it. With a table it is the stored count, limited to 32.
int Status::penaltyStacks(const Gen1Battler& battler, std::string_view stat) {
  if (!battler.statusPenaltyStacks.isTable()) return penaltyOf(battler)["stat"] == stat && !battler.hazeStatReset.value_or(false);
  return divisor(battler, stat) ? std::clamp(battler.statusPenaltyStacks[stat].whole(), 0, MAX_PENALTY_STACKS) : 0;
}

// Divides once per stack and rounds down each time, never below 1: a speed of 100 with two
// paralysis stacks goes to 25 and then 6. A divisor below 1 counts as 1, which avoids dividing by
// zero.
int Status::applyPenalty(const Gen1Battler& battler, std::string_view stat, int value) {
  auto by = divisor(battler, stat);
  for (int times = by ? penaltyStacks(battler, stat) : 0; times > 0; --times) value = std::max(1, value / std::max(1, *by));
  return value;
}

// Does nothing outside the stacking mode or without a penalty. The divisor is stored beside the
// count because the status may be gone when the stat is next read.
void Status::addPenaltyStack(Gen1Battler& battler) {
  Value penalty = penaltyOf(battler);
  if (!battler.statusPenaltyStacks.isTable() || !penalty["stat"].isText()) return;
  std::string_view stat = penalty["stat"].text();
  battler.statusPenaltyStacks.table()->set(stat, battler.statusPenaltyStacks[stat].whole() + 1);
  if (!battler.statusPenaltyDivs.isTable()) battler.statusPenaltyDivs = table();
  battler.statusPenaltyDivs.table()->set(stat, penalty["div"].whole(1));
}

// Starts over with at most one stack. Even an empty table matters, since its presence switches the
// battler to stacking mode.
void Status::bake(Gen1Battler& battler) {
  battler.statusPenaltyStacks = table();
  battler.statusPenaltyDivs = {};
  addPenaltyStack(battler);
}

// Moves a battler to stacking mode on demand. If its stats were reset, the penalty of its current
// status isn't in force, so the stack that `bake` just added is removed again.
bool Status::ensurePenaltyStacks(const BattleState& battle, Gen1Battler& battler) {
  if (battler.statusPenaltyStacks.isTable()) return true;
  if (!bakes(battle)) return false;
  bake(battler);
  if (battler.hazeStatReset.value_or(false)) battler.statusPenaltyStacks.table()->clear();
  return true;
}

// Existing stacks are kept: a battler cured of paralysis with its penalty intact and then
// paralyzed again has two stacks, and its speed is divided by 16 in two steps.
void Status::bakeOnInflict(const BattleState& battle, Gen1Battler& battler) {
  if (battler.statusPenaltyStacks.isTable())
    addPenaltyStack(battler);
  else if (bakes(battle))
    bake(battler);
}

// Freshly calculated stats contain no earlier penalties, so old stacks are discarded and just the
// current status counts.
void Status::bakeOnRecalc(const BattleState& battle, Gen1Battler& battler) {
  if (battler.statusPenaltyStacks.isTable() || bakes(battle)) bake(battler);
}

// Has to run while the status is still set, because `bake` takes the penalty from it. Without
// baking nothing is kept, and the penalty ends with the status.
void Status::keepPenaltyOnCure(const BattleState& battle, Gen1Battler& battler) { ensurePenaltyStacks(battle, battler); }

void Status::dropPenaltyOnCure(const BattleState& battle, Gen1Battler& battler) {
  if (battler.statusPenaltyStacks.isTable()) {
    battler.statusPenaltyStacks.table()->clear();
    battler.statusPenaltyDivs = {};
  }
  if (!bakes(battle)) return;
  // Under baking rules the creature's plain stats return. `rawStats` marks the four as such until
  // `afterStatChange` unmarks the one that changes, and `hazeStatReset` keeps a status still
  // present from counting.
  battler.curStats = battler.dez->stats;
  battler.rawStats = table({{"attack", true}, {"defense", true}, {"speed", true}, {"special", true}});
  battler.hazeStatReset = true;
  battler.badgeExtraBoosts = {};
}

// The changed stat of `who` loses its stacks, while `nonUser` gets one more for its current burn
// or paralysis, whichever stat changed. A paralyzed `nonUser` with one stack goes to two, so a
// speed of 100 falls from 25 to 6. Accuracy and evasion have no stacks to clear.
void Status::afterStatChange(const BattleState& battle, Gen1Battler& who, std::string_view stat, Gen1Battler* nonUser) {
  if (who.rawStats.isTable()) who.rawStats.table()->set(stat, {});
  if (!ensurePenaltyStacks(battle, who)) return;
  if (stat != "accuracy" && stat != "evasion") who.statusPenaltyStacks.table()->set(stat, 0);
  if (nonUser && ensurePenaltyStacks(battle, *nonUser)) addPenaltyStack(*nonUser);
}

}  // namespace gen1
