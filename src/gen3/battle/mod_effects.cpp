// Move effects of mods: a mod's function gets a context, through which it reaches the battle as long as the move runs.
#include "events/contexts.hpp"
#include "gen3/battle/effect_steps.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3 {

// What a mod's function receives as its only argument. `runEffect` makes one for each run and
// clears `use` afterwards. The references keep the battle, battlers and tables alive if a mod
// stores the context, but the operations need `use` and so stop working once the run is over.
struct Gen3EffectContext : Object {
  RECORD(Gen3EffectContext)
  static const Operation OPERATIONS[24];
  Gen3EffectContext(MoveUse& use, const Ref<Table>& record);

  MoveUse* use;  // null: the move is over, and the mod has kept this
  Ref<Gen3BattleState> battle;
  Ref<Table> data, ruleset = table(), moveInst, field, record;
  Random* rng;
  Ref<Gen3Battler> user, target;
  Value move;
  bool isCalled;
};
// `use` is not in this list: it points to an object that lives only as long as the move, and mods
// reach it through the operations alone.
FIELDS(Gen3EffectContext, battle, data, rng, ruleset, user, target, move, moveInst, isCalled, field, record)

Gen3EffectContext::Gen3EffectContext(MoveUse& use, const Ref<Table>& record)
    : use(&use),
      battle(&use.st),
      data(const_cast<Table*>(use.st.env->registries)),
      field(use.st.field),
      record(record),
      rng(use.st.rng),
      user(use.user),
      target(use.target),
      isCalled(use.opts.called) {
  // Without the name tables `move` stays empty, and so does the id in `moveInst`.
  const Gen3Compat* names = use.st.env->names;
  if (names) move = names->moveView(use.mnum);
  moveInst = table({{"id", move["id"]}, {"pp", 1}});
}

// --- the context's operations

static MoveUse& running(Args a) {
  // The operations that touch the battle fetch the move through here, so a context kept past its
  // run gives an error and not a dangling pointer.
  if (MoveUse* use = base::self<Gen3EffectContext>(a).use) return *use;
  throw std::runtime_error("the move is over");
}
static Gen3Battler& battlerAt(Args a, size_t i) {
  auto& who = base::recordAt<Gen3Battler>(a, i);
  // A battler object can outlast its creature's stay on the field. The check lets the operations
  // use `dez` without testing it again.
  if (!who.dez) throw std::invalid_argument("nobody stands there any more");
  return who;
}
// The form that `runPrimary` understands: an empty list is success with nothing to say, a table
// with `failed` makes the move fail. A mod can return it as it is.
static Value outcome(bool worked) { return worked ? Value(base::list()) : Value(table({{"failed", true}})); }

static std::optional<Stat> statNamed(std::string_view name) {
  // "special" is accepted as another name for `SpAtk`. It doesn't raise or lower `SpDef` along
  // with it.
  static constexpr std::pair<std::string_view, Stat> NAMES[] = {
      {"attack", Stat::Attack}, {"defense", Stat::Defense}, {"speed", Stat::Speed},       {"spAtk", Stat::SpAtk},
      {"spDef", Stat::SpDef},   {"special", Stat::SpAtk},   {"accuracy", Stat::Accuracy}, {"evasion", Stat::Evasion}};
  for (const auto& [known, stat] : NAMES)
    if (known == name) return stat;
  return {};
}

// Gives one of the built-in statuses. A mod's status blocks them, just as `inflict` refuses a
// mod's status where a built-in one exists, so a battler has at most one of the two.
static bool inflictNative(MoveUse& use, Gen3Battler& who, MoveSideEffect effect, bool secondary) {
  if (who.modStatus) return false;
  // The step takes its target from `use`, so the chosen battler, which may be the user itself,
  // stands in for the call. The real target has to be back before the rest of the move runs.
  const Ref<Gen3Battler> target = std::exchange(use.target, Ref<Gen3Battler>(&who));
  const bool worked = applySideEffect(use, effect, {.primary = !secondary});
  use.target = target;
  return worked;
}

// Built-in codes are tried first, so a mod's status registered as "PSN" is not reached here. The
// lines of a mod's status are returned, not said: the mod passes them on as its own result, and
// `sayAll` speaks them.
static Value inflict(MoveUse& use, Gen3Battler& who, const std::string& status, const Value& options) {
  static constexpr std::pair<std::string_view, MoveSideEffect> NATIVE[] = {
      {"SLP", MoveSideEffect::Sleep},     {"PSN", MoveSideEffect::Poison}, {"BRN", MoveSideEffect::Burn},
      {"PAR", MoveSideEffect::Paralysis}, {"FRZ", MoveSideEffect::Freeze}, {"TOX", MoveSideEffect::Toxic}};
  const bool secondary = options["secondary"].truthy();
  for (const auto& [code, effect] : NATIVE)
    if (code == status) return outcome(inflictNative(use, who, effect, secondary));

  Gen3BattleState& st = use.st;
  events::Runtime& mods = st.env->mods;
  const Ref<Table> record = mod_battle::recordOf(*st.env, "gen3Statuses", status);
  // A substitute stops a mod's status only when it is a side effect; as the move's main purpose it
  // gets through this test.
  if (!record || who.modStatus || !who.status.empty() || (secondary && who.substituteHP.value_or(0) > 0)) return outcome(false);
  const Ref<Gen3Battler> whom(&who);
  // The callbacks get a table even if the mod gave no options, so they can read fields from it
  // without a check.
  const Value asked = options.isTable() ? options : Value(table());
  if (const Value may = record->get("canInflict"); may.isFunction()) {
    const Value given[] = {whom, asked};
    const auto answer = mods.run(may, given);
    // A function that ran has to return exactly true; other values, even truthy ones such as 1,
    // refuse the status.
    if (answer && !(*answer)[0].is(true)) return outcome(false);
  }
  // Set before `onInflict` runs, so that the function finds the status in place and can fill the
  // fresh state table.
  who.modStatus = status;
  who.modStatusState = table();
  const std::string name = displayName(st, &who);
  Value lines = base::list({name + " was afflicted by " + std::string(record->get("label").text(status)) + "!"});
  if (const Value then = record->get("onInflict"); then.isFunction()) {
    const Value given[] = {Ref<Gen3BattleState>(&st), whom, asked, name};
    // A returned table replaces the standard line. Any other result silences it, while a function
    // that fails leaves the standard line standing.
    if (const auto answer = mods.run(then, given)) lines = (*answer)[0].isTable() ? (*answer)[0] : Value(base::list());
  }
  // The table is built only if someone listens. Listeners run after `onInflict`, so they see the
  // state that it has prepared.
  if (mods.wants(events::Event::BattleStatusInflicted))
    mods.emit(events::Event::BattleStatusInflicted, table({{"battle", Ref<Gen3BattleState>(&st)},
                                                           {"target", whom},
                                                           {"status", status},
                                                           {"source", use.user},
                                                           {"side", As<Side>::get(who.side)},
                                                           {"battlerId", int(who.id)},
                                                           {"sourceId", int(use.user->id)}}));
  use.adapter.push({.kind = BattleEvent::Kind::StatusApply, .side = who.side, .battler = who.id, .status = status});
  return lines;
}

// Shows an animation by move or by a mod's own name. A known move travels as its number with an
// empty name, a script as number 0 with its name. If neither exists, no event is sent.
static void animate(MoveUse& use, const Value& name) {
  const BattleEnv& env = *use.st.env;
  const std::optional<int> number = env.names ? env.names->moveId(name) : std::nullopt;
  if (!number && !mod_battle::animScript(env.registries, env.names, name)) return;
  BattleEvent event{.kind = BattleEvent::Kind::Move, .moveId = number.value_or(0), .name = number ? "" : std::string(name.text())};
  event.attacker = use.user->side;
  event.attackerId = use.user->id;
  if (use.target) {
    event.target = use.target->side;
    event.targetId = use.target->id;
  }
  use.adapter.push(std::move(event));
}

static Value callMove(MoveUse& use, const Value& ref) {
  const BattleEnv& env = *use.st.env;
  // A name or anything else the tables know is turned into a number first; failing that, the value
  // itself is read as a number, which also works without name tables.
  const int move = (env.names ? env.names->moveId(ref) : std::nullopt).value_or(ref.whole());
  if (!env.moves.find(move)) throw std::invalid_argument("there is no move " + toText(ref));
  // Runs another move in the middle of this one, with the same user and target. It inherits this
  // move's options but is marked as called, so a mod's effect in it sees `isCalled` true. If that
  // effect calls a move in turn, the depth limit in `runEffect` applies.
  MoveOptions options = use.opts;
  options.called = true;
  options.calledBy = use.mnum;
  options.anim = use.anim;
  options.pause = use.pause;
  const MoveResolution called = resolveMove(*use.user, use.target.get(), move, {}, use.adapter, options);
  auto lines = base::list();
  for (const std::string& text : called.texts) lines->append(text);
  lines->set("said", true);  // a mod may return them: they are not said twice
  return lines;
}

static Stat statAt(const Value& name) {
  const std::optional<Stat> stat = statNamed(name.text());
  // An unknown name is an error for the mod, not a change that quietly does nothing.
  return stat ? *stat : throw std::invalid_argument("there is no stat " + toText(name));
}
// Twice the limit is the whole way from the lowest stage to the highest, so no useful change is
// cut off while huge numbers from a mod are.
static int stagesAt(const Value& by) { return std::clamp(by.whole(), -2 * Stages::LIMIT, 2 * Stages::LIMIT); }

// The answer of a built-in step, which has shown and said everything itself.
static Results complete(const MoveUse& use) {
  // `said` keeps `sayAll` from repeating the text, and `shown` keeps `runPrimary` from playing the
  // attack animation again. `failed` is copied from the move, so a mod that returns this answer
  // passes the failure on.
  auto lines = base::list();
  lines->set("said", true);
  lines->set("shown", true);
  if (use.now.failed) lines->set("failed", true);
  return Results(lines);
}

static Results raise(Args a, Stat stat, int by) {
  // A negative amount becomes 0, so `statUp` can't be used to lower a stat.
  effects::raise(running(a), stat, std::max(by, 0));
  return complete(running(a));
}
static Results lower(Args a, Stat stat, int by) {
  // The amount has to be negative: `statDown` with -2 lowers by two stages, while 2 is cut to 0.
  // Without a target the step is left out.
  if (running(a).target) effects::lower(running(a), stat, std::min(by, 0));
  return complete(running(a));
}

static Results raiseSeveral(Args a) {
  const Value names = argument(a, 1);
  std::vector<Stat> stats;
  // Lists count from 1, and entries beyond the number of stats are ignored. All names are resolved
  // before anything is raised, so a wrong one stops the operation with no stat changed.
  for (size_t i = 1; names.isTable() && i <= names.table()->length() && i <= std::size(effects::ALL_STATS); ++i)
    stats.push_back(statAt(names[double(i)]));
  effects::raise(running(a), stats);
  return complete(running(a));
}

static Results changeSeveral(Args a) {
  MoveUse& use = running(a);
  Gen3Battler& who = battlerAt(a, 1);
  const Value by = argument(a, 2);
  // Changes to the user itself pass its own substitute; for anyone else a substitute makes the
  // whole move fail before the first stat is touched.
  const bool own = &who == use.user;
  if (!own && effects::hasSubstitute(who)) {
    moveFails(use);
    return complete(use);
  }
  // Indexed by the value of `Stat`, so the order here has to follow that enum. A reordered enum
  // would silently change the wrong stats.
  static constexpr std::string_view KEYS[] = {"attack", "defense", "speed", "spAtk", "spDef", "accuracy", "evasion"};
  // A stat with 0 stages is skipped, so it produces neither a change nor a message.
  for (Stat stat : effects::ALL_STATS)
    if (const int stages = stagesAt(by[KEYS[int(stat)]])) changeStat(use.adapter, who, stat, stages, {.allowPtr = true, .user = own});
  return complete(use);
}

// The names that mods call on the context; the first argument is the context itself, so a mod's
// own arguments start at 1. The size is repeated in the class and has to grow with the list.
// Operations named after moves are `raise` or `lower` with fixed values. Those steps answer with
// `complete`, while `inflict` and `changeStage` report success through `outcome`.
const Operation Gen3EffectContext::OPERATIONS[24] = {
    {"displayName", [](Args a) { return Results(displayName(running(a).st, &battlerAt(a, 1))); }},
    {"say", [](Args a) { running(a).adapter.say(std::string(argument(a, 1).text()), {}); }},
    {"sayNext", [](Args a) { running(a).adapter.say(std::string(argument(a, 1).text()), {}); }},
    {"anim", [](Args a) { animate(running(a), argument(a, 1)); }},
    {"drain", [](Args) { return Results(); }},
    {"damage",
     [](Args a) { return Results(running(a).adapter.applyHpLoss(battlerAt(a, 1), std::max(0, argument(a, 2).whole()), {.hit = true})); }},
    {"inflict", [](Args a) { return Results(inflict(running(a), battlerAt(a, 1), std::string(argument(a, 2).text()), argument(a, 3))); }},
    {"cure",
     [](Args a) {
       Gen3Battler& who = battlerAt(a, 1);
       // `clearStatus` is followed by clearing the mod's status and its state by hand, so one call
       // cures either sort.
       running(a).adapter.clearStatus(who);
       who.modStatus.reset();
       who.modStatusState = nullptr;
       return Results();
     }},
    {"changeStage",
     [](Args a) {
       MoveUse& use = running(a);
       Gen3Battler& who = battlerAt(a, 1);
       const StageOptions options{.allowPtr = true, .user = &who == use.user};
       // Only `Worked` counts as success; a change that was blocked or hit the limit gives a
       // failed outcome. Returned as the move's result, that makes the move fail.
       return Results(
           outcome(changeStat(use.adapter, who, statAt(argument(a, 2)), stagesAt(argument(a, 3)), options) == StageChange::Worked));
     }},
    {"statUp", [](Args a) { return raise(a, statAt(argument(a, 1)), stagesAt(argument(a, 2))); }},
    {"statDown", [](Args a) { return lower(a, statAt(argument(a, 1)), stagesAt(argument(a, 2))); }},
    {"multiUp", raiseSeveral},
    {"change", changeSeveral},
    {"growl", [](Args a) { return lower(a, Stat::Attack, -1); }},
    {"tailWhip", [](Args a) { return lower(a, Stat::Defense, -1); }},
    {"leer", [](Args a) { return lower(a, Stat::Defense, -1); }},
    {"harden", [](Args a) { return raise(a, Stat::Defense, 1); }},
    {"swordsDance", [](Args a) { return raise(a, Stat::Attack, 2); }},
    {"agility", [](Args a) { return raise(a, Stat::Speed, 2); }},
    {"amnesia", [](Args a) { return raise(a, Stat::SpDef, 2); }},
    {"computeDamage",
     [](Args a) {
       MoveUse& use = running(a);
       // With no target there is nothing to calculate, and the mod gets 0.
       return use.target ? damageForMod(use, argument(a, 1)) : Results(0);
     }},
    {"accuracyRoll", [](Args a) { return Results(running(a).accuracyCheck(MoveUse::Accuracy::Normal, false)); }},
    {"callMove", [](Args a) { return Results(callMove(running(a), argument(a, 1))); }},
    {"side", [](Args a) { return Results(Ref<BattleSide>(&running(a).adapter.ownSide(battlerAt(a, 1)))); }},
};

// --- running an effect

namespace mod_battle {

// A move with a built-in effect number never uses a mod's effect, even if it names one.
Ref<Table> effectRecord(const Gen3BattleState& st, const MoveRow& move) {
  return move.effect ? nullptr : recordOf(*st.env, "gen3MoveEffects", move.modEffect);
}

// None: it failed, and has been reported.
static std::optional<Value> runEffect(MoveUse& use, const Ref<Table>& record) {
  constexpr int DEEPEST = 8;
  // An effect can call a move whose effect calls another, or itself. The count is kept in the
  // adapter, which nested moves share: eight levels may run, and the ninth is reported and
  // refused.
  if (use.adapter.modEffectDepth >= DEEPEST) {
    use.st.env->mods.reportError("base", "effect context stack overflow: " + use.move.modEffect);
    return {};
  }
  const auto context = base::make<Gen3EffectContext>(use, record);
  // Ends the run on every way out, exceptions included: it lowers the depth and cuts the context
  // off from the move. Without the second step, a context stored by a mod would point to a
  // `MoveUse` that is gone.
  struct Running {
    MoveUse& use;
    Gen3EffectContext& context;
    Running(MoveUse& use, Gen3EffectContext& context) : use(use), context(context) { ++use.adapter.modEffectDepth; }
    ~Running() {
      --use.adapter.modEffectDepth;
      context.use = nullptr;
    }
  } running{use, *context};
  const Value given[] = {context};
  const auto answer = use.st.env->mods.run(record->get("run"), given);
  return answer ? std::optional((*answer)[0]) : std::nullopt;
}

static bool misses(MoveUse& use, const Ref<Table>& record) {
  // The order matters: without `accuracyChecked` no accuracy check is made at all, so such a move
  // can't miss here and draws nothing for it.
  if (!record->get("accuracyChecked").truthy() || use.accuracyCheck(MoveUse::Accuracy::Normal, false)) return false;
  const std::string_view how = record->get("missText").text();
  const BattleTextFill both{.atk = use.user.get(), .def = use.target.get()};
  if (how == "butItFailed") {
    // Only this text also marks the move as failed; the other ones report a plain miss.
    use.now.failed = true;
    use.adapter.sayFail();
  } else if (how == "didntAffect") {
    use.adapter.sayText("STRINGID_ITDOESNTAFFECT", both);
  } else if (how == "evadedAttack") {
    use.adapter.sayText("STRINGID_KVVTAVOIDEDATTACK", both);
  } else {
    use.adapter.sayText("STRINGID_ATTACKMISSED", {.atk = use.user.get()});
  }
  return true;
}

// Runs an effect that replaces the move's own. A miss counts as handled and gives true, but a
// function that fails gives false, so the caller goes on as if the mod had no effect.
bool runPrimary(MoveUse& use, const Ref<Table>& record) {
  if (!record || record->get("kind") != "primary" || !record->get("run").isFunction()) return false;
  if (misses(use, record)) return true;
  const auto lines = runEffect(use, record);
  if (!lines) return false;
  // The function runs first, and its answer decides about the animation: a failed move shows none,
  // nor does one whose step has already shown it. An answer that is no table, such as nothing at
  // all, counts as failure. Returned lines are said last, so they follow the animation.
  if (!lines->isTable() || (*lines)["failed"].truthy())
    use.now.failed = true;
  else if (!(*lines)["shown"].truthy())
    use.attackAnimation();
  sayAll(use.adapter, *lines);
  return true;
}

void runAfterHit(MoveUse& use, const Ref<Table>& record) {
  // Every kind but "primary" runs here, including a record without one, so a record is used either
  // in place of the move's effect or after its hit, not both.
  if (!record || record->get("kind") == "primary" || !record->get("run").isFunction()) return;
  // The effect is for a target that took damage and is still standing; a hit that dealt 0 doesn't
  // trigger it.
  if (Adapter::isFainted(use.target.get()) || use.totalDealt <= 0) return;
  if (const auto lines = runEffect(use, record)) sayAll(use.adapter, *lines);
}

}  // namespace mod_battle
}  // namespace gen3
