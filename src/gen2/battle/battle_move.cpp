// A move before it hits: its PP, moves that it calls, charging, and targets out of reach.
#include "gen2/battle/battle_move.hpp"

#include "core/ids/gen2_moves.hpp"

namespace gen2 {

// Builds one MoveRun and lets its steps work on it in the order of STEPS, until one returns true.
// callAnother comes back in here through callMove, so a second MoveRun can be at work inside the
// first; the two share the Battle, the creatures and `b.moveEvent`, but no other state of the run.
void useMove(Battle& b, Dez& attacker, Dez& defender, std::string_view moveId) {
  Ref<Dez> user(&attacker), target(&defender);
  MoveRun move{b, attacker, defender, std::string(moveId), b.moveDef(moveId)};
  noteMove(b, attacker, defender, move.def);
  // Null until begin announces the move, so a move refused here or for lack of PP leaves no event
  // of an earlier move behind.
  b.moveEvent = nullptr;
  if (!move.def.isTable()) {
    say(b, "%s has no move to use!", move.userName());
    return;
  }
  // The order carries data: counterattack computes `jumpKick` before the steps that can miss,
  // missVanishedTarget sets `sure` before the accuracy roll, and choosePower sets `power` or `def`
  // before strike. charge stands before stopAtProtect, so a charging turn ends without asking
  // whether the target is protected.
  constexpr bool (MoveRun::*STEPS[])() = {&MoveRun::begin,         &MoveRun::callAnother,   &MoveRun::charge,
                                          &MoveRun::counterattack, &MoveRun::stopAtProtect, &MoveRun::missVanishedTarget,
                                          &MoveRun::runOwnHandler, &MoveRun::choosePower,   &MoveRun::missOrSelfdestruct,
                                          &MoveRun::substitute,    &MoveRun::fixedDamage,   &MoveRun::strike,
                                          &MoveRun::changeStages,  &MoveRun::inflictStatus};
  for (auto step : STEPS)
    if ((move.*step)()) return;
}

// --- PP and announcement

void MoveRun::continueRampage() {
  // Needs `rampageTurns` to be set, which begin checks. With 2 turns left, the next use counts
  // down to 1 and keeps the rampage; the one after reaches 0, clears it and sets a confusion of 2
  // or 3, unless one is already running.
  Volatile& v = own();
  if (--*v.rampageTurns > 0) return;
  v.rampageTurns.reset();
  v.rampageMove.reset();
  if (!v.confuseCount) v.confuseCount = b.random(2) + 2;  // without a message
}

// Also spends the PP and starts a rampage. A move that findMove doesn't find with the user costs
// nothing and passes.
bool MoveRun::failsWithoutPp() {
  if (MoveEntry* entry = findMove(user, id)) {
    if (entry->pp <= 0) {
      say(b, "There's no PP left\nfor this move!");
      return true;
    }
    --entry->pp;
  }
  if (effect == effects::EFFECT_RAMPAGE && user.status != statuses::SLEEP) {
    own().rampageMove = id;
    // Counts the turns after this one, 1 or 2, so a full rampage lasts 2 or 3 turns in all.
    own().rampageTurns = b.random(2) + 1;
  }
  return false;
}

bool MoveRun::begin() {
  Volatile& v = own();
  // True on the turn after charging. `vanished` has to be read before it is cleared; from here on
  // the user can be reached again.
  continues = v.chargeMove == id;
  bool wasVanished = continues && v.vanished.value_or(false);
  if (continues) {
    v.chargeMove.reset();
    v.vanished.reset();
  }
  // Worked out before failsWithoutPp, which sets the same fields: otherwise the first turn of a
  // rampage would already count down.
  bool rampages = effect == effects::EFFECT_RAMPAGE && v.rampageMove == id && v.rampageTurns.value_or(0) > 0;
  if (rampages) continueRampage();
  bool paid = continues || rampages || called || v.rolloutLock == id || (effect == effects::EFFECT_BIDE && v.bideTurns);
  if (!paid && failsWithoutPp()) return true;

  if (effect != effects::EFFECT_RAGE) {
    v.rage.reset();
    v.rageCount.reset();
  }
  v.destinyBond.reset();
  v.lastMoveKept.reset();

  Value name = def["name"];
  b.moveEvent = emit(b, "move", b.sideOf(user), b.game.strings("%s\nused %s!", userName(), name.isText() ? name : Value(id)));
  b.moveEvent->move = id;
  if (wasVanished) b.moveEvent->wasVanished = true;
  if (auto after = Effects::afterAnim(effect); !after.empty()) b.moveEvent->afterAnim = after;
  if (b.game.runtime.wants(events::Event::BattleMoveUsed))
    b.game.runtime.emit(events::Event::BattleMoveUsed, table({{"battle", Ref<Battle>(&b)},
                                                              {"user", Ref<Dez>(&user)},
                                                              {"target", Ref<Dez>(&target)},
                                                              {"move", def},
                                                              {"isCalled", called},
                                                              {"moveId", id},
                                                              {"side", b.sideOf(user)}}));
  return false;
}

// --- moves that call another one

bool MoveRun::callMove(const std::optional<std::string>& move) {
  // A called move can't call a further one, which keeps calling moves from recursing into each
  // other.
  if (!move || called) return fails("But it failed!");
  // Raised before useMove, because MoveRun reads `copyDepth` into `called` when it is built. The
  // inner move then pays no PP and isn't stored as `lastMove`. The true below ends the outer move,
  // whose later steps must not run as well.
  ++b.copyDepth;
  useMove(b, user, target, *move);
  --b.copyDepth;
  return true;
}

static std::optional<std::string> sleepTalk(Battle& b, const Dez& user, std::string_view own) {
  std::vector<std::string> candidates;
  for (int place = 1; place <= user.moveCount(); ++place) {
    const MoveEntry* move = user.move(place);
    if (!move || move->id == own || moveDisabled(user, move->id)) continue;
    Value effect = b.moveDef(move->id)["effect"];
    if (!Effects::charge(effect.text()) && !(effect == effects::EFFECT_BIDE)) candidates.push_back(move->id);
  }
  if (candidates.empty()) return {};
  return candidates[b.random(int(candidates.size()))];
}

bool MoveRun::callAnother() {
  if (effect == effects::EFFECT_METRONOME) return callMove(Effects::metronomePick(moveOrder(b), user, b.chance));
  if (effect == effects::EFFECT_MIRROR_MOVE) {
    // Fails if the target has no last move or if the user has that move itself: an empty optional
    // makes callMove report the failure.
    auto last = volatileOf(target).lastMove;
    return callMove(last && findMove(user, *last) ? std::nullopt : last);
  }
  if (effect == effects::EFFECT_SLEEP_TALK) {
    auto pick = user.status == statuses::SLEEP && !called ? sleepTalk(b, user, id) : std::nullopt;
    if (pick) own().lastMove.reset();
    return callMove(pick);
  }
  return false;
}

// --- moves that take two turns, or wait for something

bool MoveRun::charge() {
  Volatile& v = own();
  if (!called) v.lastMove = id;
  v.turnsTaken = v.turnsTaken.value_or(0) + 1;
  if (std::ranges::find(v.usedMoves, id) == v.usedMoves.end()) v.usedMoves.push_back(id);
  if (effect != effects::EFFECT_PROTECT && effect != effects::EFFECT_ENDURE) v.protectCount.reset();

  const Effects::Charge* first = continues ? nullptr : Effects::charge(effect);
  if (effect == effects::EFFECT_SOLARBEAM && b.weather == "sun") first = nullptr;
  if (!first || !needsTurn()) return false;
  v.chargeMove = id;
  if (first->vanishes) v.vanished = true;
  b.moveEvent->animParam = 1;
  b.moveEvent->afterAnim.reset();
  say(b, id == moves::DIG ? "%s dug a hole!" : first->text, userName());
  return true;
}

bool MoveRun::needsTurn() const {
  // Only an explicit false from the hook lifts the charging turn; no answer, or another value,
  // keeps it.
  if (!b.game.runtime.wantsHook(events::Hook::BattleChargeRequired)) return true;
  events::BattleChargeRequired context;
  context.battle = Ref<Battle>(&b);
  context.user = Ref<Dez>(&user);
  context.target = Ref<Dez>(&target);
  context.move = def;
  context.isCalled = called;
  return !events::ask(b.game.runtime, events::Hook::BattleChargeRequired, context,
                      [](events::BattleChargeRequired& c) { return Results(c.charge); })[0]
              .is(false);
}

bool MoveRun::counterattack() {
  if (effect == effects::EFFECT_SNORE && user.status != statuses::SLEEP) return fails("But it failed!");
  std::string_view kind = Effects::counters(effect);
  if (kind.empty()) {
    // Calculated once, without dealing it: a hit deals this amount in hits, and a miss takes the
    // crash from it.
    if (effect == effects::EFFECT_JUMP_KICK) jumpKick = hitOnce(b, user, target, def, {.moveId = id, .calculateOnly = true});
    return false;
  }
  int taken = own().tookThisTurn.value_or(0);
  // Needs damage taken this turn, and of the kind that this effect answers. Otherwise only the
  // text is left to choose: immunity is named only if the target's last move is a known one with
  // another effect.
  if (taken <= 0 || own().tookKind != kind) {
    Value last = b.moveDef(volatileOf(target).lastMove.value_or(""));
    if (last.isTable() && !(last["effect"] == effect) && unaffected()) return failsRom("DoesntAffectText");
    return failsRom("AttackMissedText", "AttackMissed2Text");
  }
  int landed = dealDamage(b, user, target, Effects::counterDamage(taken), {.move = def, .moveId = id});
  heldFlinch(b, user, target, def, landed);
  return true;
}

// --- targets out of reach

bool MoveRun::failToReach(std::string_view source, const Dez& named) {
  // The user goes down even when the target isn't reached. Every step that comes here ends the
  // move, so missOrSelfdestruct doesn't do it a second time.
  if (effect == effects::EFFECT_SELFDESTRUCT) selfdestructUser(b, user);
  if (jumpKick && jumpKick->info.effectiveness == 0) return failsRom("DoesntAffectText");
  fails(source, battlerName(b, &named));
  if (jumpKick) jumpKickCrash(b, user, *jumpKick);
  return true;
}

bool MoveRun::stopAtProtect() {
  bool reaches = effect == effects::EFFECT_FUTURE_SIGHT || Effects::noCheckHit(effect);
  if (volatileOf(target).protect.value_or(false) && !reaches) return failToReach("%s protected itself!", target);

  // These run their handler before missVanishedTarget, so a vanished target doesn't stop them here
  // and consumeLockOn isn't reached.
  constexpr std::string_view EARLY[] = {effects::EFFECT_SKETCH, effects::EFFECT_NIGHTMARE,    effects::EFFECT_PSYCH_UP,
                                        effects::EFFECT_MIST,   effects::EFFECT_FOCUS_ENERGY, effects::EFFECT_FUTURE_SIGHT};
  if (std::ranges::find(EARLY, effect) == std::end(EARLY)) return false;
  Value record = moveEffectRecordFor(b.data, effect);
  if (!record["run"].isFunction()) return false;
  runMoveEffect(record, use(true));
  return true;
}

bool MoveRun::missVanishedTarget() {
  bool lockedOn = consumeLockOn(target);
  sure = lockedOn || own().xAccuracy.value_or(false) || effect == effects::EFFECT_ALWAYS_HIT;
  if (!vanished(target) || Effects::noCheckHit(effect)) return false;
  std::string hidden = volatileOf(target).chargeMove.value_or("");
  bool ofTheGround = id == moves::EARTHQUAKE || id == moves::FISSURE || id == moves::MAGNITUDE;
  // A lock-on reaches a hidden target, except that EARTHQUAKE, FISSURE and MAGNITUDE against one
  // in FLY still have to pass hitsVanished.
  if (lockedOn && !(ofTheGround && hidden == moves::FLY)) return false;
  return !Effects::hitsVanished(hidden, id) && failToReach("%s's attack missed!", user);
}

// --- moves with a handler of their own

bool MoveRun::runOwnHandler() {
  Value record = moveEffectRecordFor(b.data, effect);
  if (record["run"].isFunction()) {
    struct Missed {
      std::string_view effect, label, protectedLabel;
    };
    // These four roll accuracy before their handler runs; the loop compares the effect first, so
    // no other effect rolls here. An empty label stands for the plain miss text.
    constexpr Missed ROLLED[] = {{effects::EFFECT_DISABLE, "ButItFailedText", "ItFailedText"},
                                 {effects::EFFECT_ENCORE, "DidntAffect1Text", "DidntAffect2Text"},
                                 {effects::EFFECT_LOCK_ON, "DidntAffect1Text", {}},
                                 {effects::EFFECT_BEAT_UP, {}, {}}};
    for (const Missed& row : ROLLED)
      if (row.effect == effect && missesRoll())
        return row.label.empty() ? fails("%s's attack missed!", userName()) : failsRom(row.label, row.protectedLabel);
    runMoveEffect(record, use(sure));
    return true;
  }
  return effect == effects::EFFECT_DREAM_EATER && target.status != statuses::SLEEP && fails("%s's attack missed!", userName());
}

// --- power that differs from the row's

// The first row whose bound is not below the value, counted from 0; its power.
static std::optional<std::pair<int, int>> rowFor(const Value& rows, int value) {
  // Relies on bounds that rise. With the rows {100, 40} and {200, 80}, a value of 150 gives index
  // 1 and power 80, while 201 gives nothing.
  for (int i = 1; rows.isTable() && i <= int(rows.table()->length()); ++i)
    if (rows[i][1].whole() >= value) return std::pair(i - 1, rows[i][2].whole());
  return {};
}

static Value withPowerAndType(const Value& def, const HiddenPower& hidden) {
  auto copy = table();
  for (const auto& [key, value] : *def.table()) copy->set(key, value);
  copy->set("power", hidden.power);
  copy->set("type", hidden.type);
  return copy;
}

// HP as 48ths of the maximum: 30 of 100 gives 1440 / 100 = 14. From a maximum of 256 on, both
// sides are divided by 4 first: 100 of 300 gives 1200 / 75 = 16.
static int flailBand(const Dez& user) {
  int most = maxHpOf(user), hp = user.hpLeft() * 48;
  return most >= 256 ? hp / 4 / (most / 4) : hp / std::max(1, most);
}

bool MoveRun::choosePresentPower() {
  if (unaffected()) {
    missesRoll();  // the roll is made, but ignored
    return failsRom("DoesntAffectText");
  }
  if (missesRoll()) return failsRom("AttackMissedText", "AttackMissed2Text");
  // The roll is done, so missOrSelfdestruct must not make another.
  sure = true;
  if (auto row = rowFor(b.typeChart()["battleRules"]["presentPower"], b.random(256))) {
    b.moveEvent->animParam = row->first;
    power = row->second;
    return false;
  }
  // No row covers the number drawn: the move heals the target by a quarter of its maximum, at
  // least 1, and ends without a strike.
  b.moveEvent->animParam = 3;
  int most = maxHpOf(target);
  if (target.hpLeft() >= most) {
    bool silent = !b.save || !b.save->get("options")["battleScene"].is(false);
    return silent || failsRom("PresentFailedText");
  }
  heal(b, target, std::max(1, most / 4));
  moveText(b, "RegainedHealthText", target);
  return true;
}

bool MoveRun::choosePower() {
  if (effect == effects::EFFECT_PRESENT) return choosePresentPower();
  if (effect == effects::EFFECT_HIDDEN_POWER) {
    if (auto hidden = hiddenPower(user)) def = withPowerAndType(def, *hidden);
  } else if (effect == effects::EFFECT_REVERSAL) {
    if (auto row = rowFor(b.typeChart()["battleRules"]["flailPower"], flailBand(user))) power = row->second;
  } else if (effect == effects::EFFECT_MAGNITUDE) {
    auto magnitude = Effects::magnitudePower(b.chance);
    power = magnitude.power;
    // The animation moves from the announcement to a new event behind the number's text.
    // `b.moveEvent` then points to that one, so what strike records lands there.
    b.moveEvent->deferAnim = b.moveEvent->animDelay = true;
    say(b, "Magnitude %d!", magnitude.number);
    b.moveEvent = emit(b, "message", b.sideOf(user));
    b.moveEvent->moveAnim = id;
  } else if (effect == effects::EFFECT_RETURN || effect == effects::EFFECT_FRUSTRATION) {
    power = Effects::happinessPower(user.happiness, effect == effects::EFFECT_FRUSTRATION);
  }
  return false;
}

// --- accuracy, and effects without a hit

bool MoveRun::missOrSelfdestruct() {
  if (missesRoll()) {
    // A jump kick at an immune target returns before the streak of ramped power is cleared; a real
    // miss clears it.
    bool immune = jumpKick && jumpKick->info.effectiveness == 0;
    failToReach("%s's attack missed!", user);
    if (immune) return true;
    own().rampMove.reset();
    own().rampCount.reset();
    own().rolloutLock.reset();
    return true;
  }
  if (effect == effects::EFFECT_SELFDESTRUCT) selfdestructUser(b, user);
  return false;
}

bool MoveRun::substitute() {
  if (effect != effects::EFFECT_SUBSTITUTE) return false;
  int cost = Effects::substituteCost(maxHpOf(user));
  // The user must keep at least 1 HP: at a cost of 25, 25 HP fails and 26 is enough.
  if (user.hpLeft() <= cost || behindSubstitute(user)) return fails("But it failed!");
  own().substitute = cost;
  payHp(b, user, cost);
  say(b, "%s made a SUBSTITUTE!", userName());
  return true;
}

bool MoveRun::fixedDamage() {
  auto damage = Effects::fixedDamage(effect, user, target, b.chance, def["power"].whole());
  if (!damage) return false;
  if (unaffected()) return fails("It doesn't affect\n%s!", battlerName(b, &target));
  int landed = dealDamage(b, user, target, *damage, {.move = def, .moveId = id});
  heldFlinch(b, user, target, def, landed);
  return true;
}

}  // namespace gen2
