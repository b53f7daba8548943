// What move effects are built on: their records, their context, and the stages of a move with power.
#include "base/logger.hpp"
#include "core/ids/gen1_moves.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"

namespace gen1 {

using Battler = Ref<Gen1Battler>;

// --- values shared with mods

Value Messages::toValue() const {
  // Lines take the positions from 1 and flags become named keys of the same table. A flag that is
  // off is left out, which from() reads as false.
  auto made = list();
  for (const std::string& line : lines) made->append(line);
  for (const auto& [name, on] : {std::pair("failed", failed), {"restLead", restLead}, {"hpBarFirst", hpBarFirst}})
    if (on) made->set(name, true);
  return made;
}
// A handler may answer with one text, a list of lines or nothing. Only the list part is read as
// lines; the flags are looked up by name.
Messages Messages::from(const Value& value) {
  Messages messages;
  if (value.isText()) messages.lines.emplace_back(value.text());
  for (size_t i = 1; value.isTable() && i <= value.table()->length(); ++i)
    messages.lines.emplace_back(value.table()->get(double(i)).text());
  messages.failed = value["failed"].truthy();
  messages.restLead = value["restLead"].truthy();
  messages.hpBarFirst = value["hpBarFirst"].truthy();
  return messages;
}

Value DamageInfo::toValue() const { return table({{"crit", crit}, {"typeMult", typeMult}, {"ohko", ohko}, {"missed", missed}}); }
// A missing typeMult becomes 10, the neutral value. With 0 instead, Attack::run() would treat the
// target as immune.
DamageInfo DamageInfo::from(const Value& value) {
  return {value["crit"].truthy(), value["typeMult"].whole(10), value["ohko"].truthy(), value["missed"].truthy()};
}

EffectContext::EffectContext(BattleState& b, Battler by, Battler at, Value row, Ref<MoveSlot> inst, bool called)
    : battle(&b),
      data(b.data),
      user(std::move(by)),
      target(std::move(at)),
      move(std::move(row)),
      moveInst(std::move(inst)),
      isCalled(called),
      field(b.field),
      ruleset(b.ruleset.record),
      draws(b.draws) {}

// Anything that is not a battler, a missing argument included, means the target of the move.
static Battler battlerOf(Args a, size_t i) {
  auto* battler = argument(a, i).as<Gen1Battler>();
  return battler ? Battler(battler) : self<EffectContext>(a).target;
}

// Argument 0 is the context itself, so an operation's own arguments start at 1. The bound must
// grow with the list: one row too many doesn't compile, and one too few leaves an empty entry at
// the end.
const Operation EffectContext::OPERATIONS[13] = {
    {"displayName", [](Args a) { return Results(self<EffectContext>(a).name(*battlerOf(a, 1))); }},
    {"say", [](Args a) { self<EffectContext>(a).battle->sayNext(std::string(argument(a, 1).text())); }},
    {"sayNext", [](Args a) { self<EffectContext>(a).battle->sayNext(std::string(argument(a, 1).text())); }},
    {"anim",
     [](Args a) {
       EffectContext& ctx = self<EffectContext>(a);
       // A missing side means the user's side; an explicit false must stay distinct from it, hence
       // the test for none before the test for truth.
       bool side = argument(a, 2).isNone() ? ctx.user->isPlayer : argument(a, 2).truthy();
       ctx.battle->animNext(std::string(argument(a, 1).text()), side);
       return Results();
     }},
    {"drain", [](Args a) { self<EffectContext>(a).battle->drainNext(); }},
    {"damage",
     [](Args a) {
       BattleState& b = *self<EffectContext>(a).battle;
       Battler target = battlerOf(a, 1);
       // A negative amount counts as 0, so this operation can't heal. The faint is handled here at
       // once, and the caller gets the damage really dealt.
       int dealt = applyDamage(b, target, std::max(0, argument(a, 2).whole()));
       if (target->dez->hp <= 0) onFaint(b, target);
       return Results(dealt);
     }},
    {"inflict",
     [](Args a) {
       Value options = argument(a, 3);
       InflictOptions given{options["toxic"].truthy(), options["secondary"].truthy(), std::string(options["moveType"].text()),
                            std::string(options["source"].text())};
       // The lines go back to the calling handler and are not queued here; they are shown only if
       // it says or returns them.
       Messages messages;
       messages.lines = Status::inflict(*self<EffectContext>(a).battle, *battlerOf(a, 1), std::string(argument(a, 2).text()), given);
       return Results(messages.toValue());
     }},
    {"cure",
     [](Args a) {
       Battler who = battlerOf(a, 1);
       // The toxic counter goes with the status, so that no old count is left for a later
       // poisoning.
       who->dez->status.reset();
       who->toxicCounter.reset();
       return Results();
     }},
    {"changeStage",
     [](Args a) {
       BattleState& b = *self<EffectContext>(a).battle;
       return Results(
           MoveEffects::changeStage(b, *battlerOf(a, 1), argument(a, 2).text(), argument(a, 3).whole(), argument(a, 4).truthy()).toValue());
     }},
    {"computeDamage",
     [](Args a) {
       EffectContext& ctx = self<EffectContext>(a);
       // Two results: the amount, 0 if there is none, and the details as a table.
       Damage damage = computeDamage(*ctx.battle, ctx.user, ctx.target, ctx.move, {.explode = argument(a, 1)["explode"].truthy()});
       return Results(damage.amount.value_or(0), damage.info.toValue());
     }},
    {"accuracyRoll",
     [](Args a) {
       EffectContext& ctx = self<EffectContext>(a);
       return Results(accuracyRoll(*ctx.battle, ctx.move, ctx.user, ctx.target));
     }},
    {"callMove",
     [](Args a) {
       EffectContext& ctx = self<EffectContext>(a);
       // The called move gets a slot of its own with 1 PP, so changes to that slot leave the
       // user's own moves untouched.
       auto fresh = make<MoveSlot>();
       fresh->id = argument(a, 1).text();
       fresh->pp = 1;
       performMove(*ctx.battle, ctx.user, ctx.target, fresh, true);
       return Results();
     }},
    {"side", [](Args a) { return Results(self<EffectContext>(a).battle->sideOf(*battlerOf(a, 1))); }},
};

// --- records

const std::map<std::string_view, Effect>& MoveEffects::records() {
  // Built once, on the first call, and constant afterwards. The keys are views, so the text behind
  // each id must live as long as the program.
  static const std::map<std::string_view, Effect> all = [] {
    std::map<std::string_view, Effect> made;
    addStatEffects(made);
    addSpecialEffects(made);
    addDamagingEffects(made);
    return made;
  }();
  return all;
}

// Indexed by Effect::Kind and searched by effectFrom() to get the kind back, so the order must
// match the enumeration.
static constexpr std::string_view EFFECT_KINDS[] = {"primary", "secondary", "full"};

// A record as mods see it: each handler is a function that their own handlers may call.
static Value effectRow(const Effect& effect) {
  // Flags are written only where they differ from their default. announceAnim is on by default, so
  // only false is stored, and effectFrom() treats anything but false as on.
  auto record = table({{"kind", EFFECT_KINDS[int(effect.kind)]}});
  if (effect.accuracyChecked) record->set("accuracyChecked", true);
  if (effect.neverMiss) record->set("neverMiss", true);
  if (effect.explode) record->set("explode", true);
  if (!effect.announceAnim) record->set("announceAnim", false);
  if (!effect.missText.empty()) record->set("missText", effect.missText);
  if (const auto& charge = effect.charge)
    record->set("charge", table({{"anim", charge->anim}, {"enemyAnim", charge->enemyAnim}, {"invulnerable", charge->invulnerable}}));

  // A stage the effect lacks gets no key, which is how effectFrom() sees that it is missing. The
  // handler is copied into the function, so the record doesn't depend on the life of `effect`.
  auto add = [&](const char* name, const auto& handler, auto call) {
    if (handler) record->set(name, function([=](Args a) { return call(handler, self<EffectContext>(a), argument(a, 1)); }));
  };
  using Ctx = EffectContext&;
  auto plain = [](const auto& run, Ctx ctx, const Value&) {
    run(ctx);
    return Results();
  };
  add("run", effect.run, [](const auto& run, Ctx ctx, const Value&) { return Results(run(ctx).toValue()); });
  add("callsMove", effect.callsMove, [](const auto& run, Ctx ctx, const Value&) { return Results(run(ctx)); });
  add("perform", effect.perform, plain);
  add("beforeAccuracy", effect.beforeAccuracy, plain);
  // The two forms are opposites: natively an empty optional lets the move go on and a text refuses
  // it; in the record the first result is true to go on, or false followed by the text.
  add("gate", effect.gate, [](const auto& run, Ctx ctx, const Value&) {
    auto refusal = run(ctx);
    return refusal ? Results(false, *refusal) : Results(true);
  });
  add("hitCount", effect.hitCount, [](const auto& run, Ctx ctx, const Value&) { return Results(run(ctx)); });
  // With an amount the second result is the damage details; without one the first is none and the
  // second is the failure text.
  add("chooseDamage", effect.chooseDamage, [](const auto& run, Ctx ctx, const Value&) {
    Damage damage = run(ctx);
    return damage.amount ? Results(*damage.amount, damage.info.toValue()) : Results(Value(), damage.failure);
  });
  add("onMiss", effect.onMiss, [](const auto& run, Ctx ctx, const Value& reason) {
    run(ctx, reason.text());
    return Results();
  });
  add("afterDamage", effect.afterDamage, [](const auto& run, Ctx ctx, const Value& dealt) {
    run(ctx, dealt.whole());
    return Results();
  });
  return record;
}

// The records are published in the shape that effectFrom() reads back.
void MoveEffects::registerInto(const std::function<void(std::string_view, const Value&)>& add) {
  for (const auto& [id, effect] : records()) add(id, effectRow(effect));
}

// An unknown kind keeps the default one. The handlers hold a reference to the battle, so the
// effect must not outlive it.
static Effect effectFrom(BattleState& b, const Value& record) {
  Effect effect;
  for (int kind = 0; kind < 3; ++kind)
    if (record["kind"] == EFFECT_KINDS[kind]) effect.kind = Effect::Kind(kind);
  effect.accuracyChecked = record["accuracyChecked"].truthy();
  effect.neverMiss = record["neverMiss"].truthy();
  effect.explode = record["explode"].truthy();
  effect.missText = record["missText"].text();
  effect.announceAnim = !record["announceAnim"].is(false);
  if (Value charge = record["charge"]; charge.isTable())
    effect.charge = {std::string(charge["anim"].text()), std::string(charge["enemyAnim"].text()), charge["invulnerable"].truthy()};

  // A stage that fails counts as missing from the record.
  auto call = [&b](const Value& operation) {
    return [&b, operation](EffectContext& ctx, const Value& more = {}) {
      const Value arguments[] = {Ref<EffectContext>(&ctx), more};
      return b.game.runtime.run(operation, arguments);
    };
  };
  // For stages with one answer; a failed call gives an empty set of results. The gate and
  // chooseDamage need a second result, or must tell a failure from an answer, and so use `call`
  // directly.
  auto first = [&](const Value& operation) {
    return [f = call(operation)](EffectContext& ctx, const Value& more = {}) { return f(ctx, more).value_or(Results())[0]; };
  };
  auto brought = [&](const char* name) { return record[name].isFunction(); };
  if (brought("run")) effect.run = [f = first(record["run"])](EffectContext& ctx) { return Messages::from(f(ctx)); };
  if (brought("callsMove")) effect.callsMove = [f = first(record["callsMove"])](EffectContext& ctx) { return std::string(f(ctx).text()); };
  if (brought("perform")) effect.perform = [f = first(record["perform"])](EffectContext& ctx) { f(ctx); };
  if (brought("beforeAccuracy")) effect.beforeAccuracy = [f = first(record["beforeAccuracy"])](EffectContext& ctx) { f(ctx); };
  // The count is held within 0 to 100: 250 becomes 100 and -3 becomes 0, while an answer that is
  // no number counts as 1. At 0, strike() lands no hit.
  if (brought("hitCount"))
    effect.hitCount = [f = first(record["hitCount"])](EffectContext& ctx) { return std::clamp(f(ctx).whole(1), 0, 100); };
  if (brought("onMiss")) effect.onMiss = [f = first(record["onMiss"])](EffectContext& ctx, std::string_view reason) { f(ctx, reason); };
  if (brought("afterDamage")) effect.afterDamage = [f = first(record["afterDamage"])](EffectContext& ctx, int dealt) { f(ctx, dealt); };
  // A handler that fails lets the move through, as if there were no gate. A falsy first result
  // refuses it, and an empty text then means that nothing is said.
  if (brought("gate"))
    effect.gate = [f = call(record["gate"])](EffectContext& ctx) -> std::optional<std::string> {
      auto answer = f(ctx);
      return !answer || (*answer)[0].truthy() ? std::nullopt : std::optional(std::string((*answer)[1].text()));
    };
  // There are three outcomes: a failed call falls back to the standard formula, a first result
  // that is no number means failure with the second as its text, and a number is the damage,
  // raised to 0 if negative. `explodes` is copied because the local effect is gone when the
  // handler runs.
  if (brought("chooseDamage"))
    effect.chooseDamage = [f = call(record["chooseDamage"]), explodes = effect.explode](EffectContext& ctx) {
      auto answer = f(ctx);
      if (!answer) return computeDamage(*ctx.battle, ctx.user, ctx.target, ctx.move, {.explode = explodes});
      if (!(*answer)[0].isNumber()) return Damage{{}, {}, std::string((*answer)[1].text())};
      return Damage{std::max(0, (*answer)[0].whole()), DamageInfo::from((*answer)[1]), ""};
    };
  return effect;
}

// Once the data has a merged table, it alone decides: an id missing there has no effect record,
// even if records() knows it. The built-in records serve only when there is no such table.
std::optional<Effect> effectRecord(const BattleState& b, std::string_view id) {
  if (Value merged = b.data->get("move_effects"); merged.isTable()) {
    Value record = merged[id];
    return record.isTable() ? std::optional(effectFrom(const_cast<BattleState&>(b), record)) : std::nullopt;
  }
  auto known = MoveEffects::records().find(id);
  return known == MoveEffects::records().end() ? std::nullopt : std::optional(known->second);
}

void warnUnknown(BattleState& b, const Value& effect) {
  // insert() reports true only for a new key, so each effect is logged once for as long as the set
  // lives. The prefix keeps these keys apart from others in the same set.
  if (b.animStartWarned.insert("effect " + toText(effect)).second)
    Logger::warn("move effect %s not implemented; treated as plain damage", effect);
}

// --- a move with power

namespace {

// One use of a move with power; a null effect means plain damage. Members are initialised in the
// order of declaration, and the later ones read `ctx` and `effect`, so these two must stay first.
// They are also the two values that runDamaging() passes in.
struct Attack {
  EffectContext& ctx;
  const Effect* effect;
  BattleState& b = *ctx.battle;
  const Battler &user = ctx.user, &target = ctx.target;
  bool explodes = effect && effect->explode;

  void run();
  void miss(std::string text, std::string_view reason);
  std::string missed() const { return b.romText("_AttackMissedText", "%s's\nattack missed!", b.displayName(*user)); }
  int hitCount();
  std::optional<Damage> chooseDamage();
  std::optional<Damage> counter();
  RowPtr rowOfHit(int number, const HitEffect& hit);
  void strike(int count, const Damage& damage);
  void sideEffect();
};

// An exploding move keeps its animation on a miss, and the target's rage builds even then. onMiss
// comes last, after the text is queued, and gets the reason: "invulnerable", "accuracy", "immune"
// or "floored".
void Attack::miss(std::string text, std::string_view reason) {
  if (!explodes) {
    cancelMoveAnim(b);
    b.waitNext(Timing::MOVE_STATUS_OR_MISS);
  }
  b.sayNext(std::move(text));
  if (explodes) handleBuildingRage(b, target);
  if (effect && effect->onMiss) effect->onMiss(ctx, reason);
}

// The effect's handler comes first, then the move's own multiHit: a list to draw from or a fixed
// number. Without either, the count is 1.
int Attack::hitCount() {
  if (effect && effect->hitCount) return effect->hitCount(ctx);
  Value multi = ctx.move["multiHit"];
  // The draw runs from 0 and the table from 1, hence the added 1: with eight entries, 0 to 7
  // becomes 1 to 8. A number listed twice takes up two of the entries.
  if (multi.isTable() && multi.table()->length() > 0)
    return multi.table()->get(b.rng.draw(0, int(multi.table()->length()) - 1) + 1).whole(1);
  return multi.whole(1);
}

std::optional<Damage> Attack::counter() {
  // If the target has no last move, or it was Counter, the row stays empty. Its power then reads
  // as 0 and the answer fails.
  Value last = target->lastMove && *target->lastMove != moves::COUNTER ? b.moveData(*target->lastMove) : Value();
  Value allowed = last["counterable"];
  // A `counterable` value in the move's row overrides the type test, in both directions; only
  // without it do the two types decide.
  bool answers =
      last["power"].whole() > 0 && (allowed.isNone() ? last["type"] == types::NORMAL || last["type"] == "FIGHTING" : allowed.is(true));
  // Doubled in 64 bits, then capped: 300 gives 600, while 40000 would give 80000 and becomes
  // 65535.
  if (answers && b.lastDamage.value_or(0) > 0) return Damage{int(std::min<int64_t>(65535, int64_t(*b.lastDamage) * 2)), {}, ""};
  cancelMoveAnim(b);
  b.waitNext(Timing::MOVE_STATUS_OR_MISS);
  b.sayNext(missed());
  return {};
}

// Counter is told by its move id, before any effect is looked at. An empty result means that the
// animation is cancelled and any failure text queued, so run() just stops.
std::optional<Damage> Attack::chooseDamage() {
  if (ctx.move["id"] == moves::COUNTER) return counter();
  if (!effect || !effect->chooseDamage) return computeDamage(b, user, target, ctx.move, {.explode = explodes});
  Damage damage = effect->chooseDamage(ctx);
  if (damage.amount) return damage;
  cancelMoveAnim(b);
  if (!damage.failure.empty()) b.sayNext(damage.failure);
  return {};
}

// The first hit uses the row of the move's animation, or a new one if there is none; each later
// hit queues the animation again. strike() then attaches the hit to the returned row.
RowPtr Attack::rowOfHit(int number, const HitEffect& hit) {
  if (number > 1) return b.animNext(std::string(ctx.move["id"].text()), user->isPlayer);
  RowPtr row = b.moveAnimRow ? b.moveAnimRow : b.insertNext(AnimationRow{.attackerIsPlayer = user->isPlayer});
  if (!explodes) return row;
  // The extra row of an exploding move goes right behind the first. If that row is no longer in
  // the queue, there is no place for it.
  auto at = std::find(b.queue.begin(), b.queue.end(), row);
  if (at == b.queue.end()) return row;
  HitEffect second{.sfx = hit.sfx, .animType = 5};
  // Taken as a number before the insertion, which may invalidate the iterator.
  auto place = std::distance(b.queue.begin(), at);
  b.queue.insert(std::next(at), std::make_shared<Row>(AnimationRow{
                                    .anim = std::string(moves::MEGA_PUNCH), .attackerIsPlayer = user->isPlayer, .hit = second}));
  // A row added before the insertion point shifts what follows. With the first row at 2 and the
  // point at 3, the point becomes 4, so the next texts still come after both animations.
  if (b.nextInsert && *b.nextInsert > place) ++*b.nextInsert;
  return row;
}

// Each hit uses the same chosen amount; nothing is computed again between hits. The totals are
// left in the context for the stages that follow.
void Attack::strike(int count, const Damage& damage) {
  DamageInfo info = damage.info;
  bool added = ctx.move["effect"].isText() && !(ctx.move["effect"] == "NO_ADDITIONAL_EFFECT") && user->rageMove != ctx.moveInst;
  // typeMult counts in tenths: 20 takes the strong sound, 5 the weak one and 10 the neutral one.
  const HitSound& sound = info.typeMult > 10 ? SUPER_HIT : info.typeMult < 10 ? WEAK_HIT : NEUTRAL_HIT;
  HitEffect hit{.sfx = sound.toValue(), .animType = user->isPlayer ? (added ? 5 : 4) : (added ? 2 : 1), .blink = target};
  int total = 0, landed = 0;
  bool broke = false;
  // The series ends early when the target has no HP left or its substitute breaks.
  for (int number = 1; number <= count && target->dez->hp > 0 && !broke; ++number) {
    RowPtr row = rowOfHit(number, hit);
    // Noted before the damage, because afterwards a broken substitute looks the same as none at
    // all.
    bool hidden = target->substituteHP.has_value();
    int dealt = applyDamage(b, target, *damage.amount);
    total += dealt;
    ++landed;
    // A hit that dealt nothing keeps its animation but gets no hit effect or sound.
    if (dealt > 0) std::get<AnimationRow>(*row).hit = hit;
    // Clearing the flag shows this text for the first hit only. The event below reads
    // `damage.info`, which stays unchanged, so it reports the critical hit for every hit.
    if (std::exchange(info.crit, false)) b.sayNext(b.romText("_CriticalHitText", "Critical hit!"));
    if (std::exchange(info.ohko, false)) b.sayNext(b.romText("_OHKOText", "One-hit KO!"));
    b.waitNext(Timing::CRIT_OHKO_TEXT);
    if (info.typeMult > 10) b.sayNext(b.romText("_SuperEffectiveText", "It's super\neffective!"));
    if (info.typeMult < 10) b.sayNext(b.romText("_NotVeryEffectiveText", "It's not very\neffective..."));
    if (b.game.runtime.wants(events::Event::BattleDamageDealt))
      b.game.runtime.emit(events::Event::BattleDamageDealt, table({{"battle", ctx.battle},
                                                                   {"user", user},
                                                                   {"target", target},
                                                                   {"move", ctx.move},
                                                                   {"damage", dealt},
                                                                   {"crit", damage.info.crit},
                                                                   {"typeMult", info.typeMult}}));
    // Rage builds here after each hit of a series; run() does it for a count of 1 or less, so no
    // hit is counted twice.
    if (count > 1) handleBuildingRage(b, target);
    broke = hidden && !target->substituteHP;
  }
  if (landed > 1 && target->dez->hp > 0)
    b.sayNext(user->isPlayer ? b.romText("_MultiHitText", "Hit the enemy\n%d times!", landed)
                             : b.romText("_HitXTimesText", "Hit %d times!", landed));
  // Set even if no hit landed, because run() dereferences totalDealt and brokeSub right after
  // this.
  ctx.rawDamage = damage.amount;
  ctx.totalDealt = total;
  ctx.brokeSub = broke;
  // If nothing landed, this is the intended count.
  ctx.hits = landed ? landed : count;
  ctx.hitSfx = hit.sfx;
}

void Attack::sideEffect() {
  // A copy, since the effect may change the status. Comparing with it keeps the shake away when
  // the target already had that status.
  std::optional<std::string> before = target->dez->status;
  Messages messages = effect->run(ctx);
  if (const auto& now = target->dez->status; now && now != before) {
    // Poison shakes whichever side attacks; burn, freeze and paralysis only when the player does.
    // The row is inserted before the effect's texts, so it plays ahead of them.
    bool poison = *now == "PSN", side = user->isPlayer;
    if (poison || (side && (*now == "BRN" || *now == "FRZ" || *now == "PAR"))) {
      AnimationRow row{.anim = side ? "ENEMY_HUD_SHAKE_ANIM" : "SHAKE_SCREEN_ANIM", .attackerIsPlayer = side, .delayed = true};
      if (poison) row.hit = HitEffect{.animType = side ? 6 : 3};
      b.insertNext(row);
    }
  }
  for (std::string& line : messages.lines) b.sayNext(std::move(line));
}

// The stages run in a fixed order, and each may end the attack: invulnerability, gate, accuracy,
// then immunity and floored damage. Only after these is any damage applied.
void Attack::run() {
  bool sure = effect && effect->neverMiss;
  // Runs even if the attack then misses or is refused.
  if (effect && effect->beforeAccuracy) effect->beforeAccuracy(ctx);
  // neverMiss passes both this test and the accuracy roll, but not the gate or an immunity.
  if (target->invulnerable.value_or(false) && !sure) return miss(missed(), "invulnerable");
  if (effect && effect->gate)
    if (auto refusal = effect->gate(ctx)) {
      cancelMoveAnim(b);
      if (!refusal->empty()) b.sayNext(*refusal);
      return;
    }
  // Drawn before the accuracy roll, so a move that misses has used this draw too. Swapping the two
  // would change the sequence of random numbers.
  int count = hitCount();
  if (!sure && !accuracyRoll(b, ctx.move, user, target)) {
    miss(missed(), "accuracy");
    // A trapping move that misses lets go of the target. This happens after onMiss, which still
    // sees the old count.
    user->trappingTurns.reset();
    return;
  }
  auto damage = chooseDamage();
  if (!damage) return;
  // Immune and floored attacks leave before lastDamage is set, so the earlier value stays for
  // Counter.
  if (damage->info.typeMult == 0)
    return miss(b.romText("_DoesntAffectDezText", "It doesn't affect\n%s!", b.displayName(*target)), "immune");
  if (damage->info.missed) return miss(missed(), "floored");
  // The amount of one hit, not the sum: three hits of 20 store 20 here. counter() reads it later.
  b.lastDamage = damage->amount;
  strike(count, *damage);

  // For an exploding move the target's rage builds before afterDamage; for other single hits it
  // builds after it, or after the recoil.
  if (count <= 1 && explodes) handleBuildingRage(b, target);
  // An afterDamage handler replaces the recoil of Struggle. The recoil is half the damage dealt
  // but at least 1: 45 gives 22, and 1 gives 1. Breaking a substitute costs nothing.
  if (effect && effect->afterDamage)
    effect->afterDamage(ctx, *ctx.totalDealt);
  else if (ctx.struggles() && !*ctx.brokeSub)
    applyRecoil(b, user, std::max(1, *ctx.totalDealt / 2));
  if (count <= 1 && !explodes) handleBuildingRage(b, target);
  // A secondary effect needs a target that still stands and damage above 0.
  if (effect && effect->run && effect->kind != Effect::Kind::Primary && target->dez->hp > 0 && *ctx.totalDealt > 0) sideEffect();
  if (!effect) warnUnknown(b, ctx.move["effect"]);
  // The target's faint is handled before the user's; both can happen in one attack, through recoil
  // for instance.
  if (target->dez->hp <= 0) onFaint(b, target);
  if (user->dez->hp <= 0) onFaint(b, user);
}

}  // namespace

// `effect` may be null: the move then deals plain damage and a warning is logged.
void runDamaging(EffectContext& ctx, const Effect* effect) { Attack{ctx, effect}.run(); }

}  // namespace gen1
