// One side's action in a turn: the status checks that may prevent it, the move, and its damage.
#include "base/logger.hpp"
#include "core/ids/gen1_moves.hpp"
#include "events/contexts.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/trainer_ai.hpp"

namespace gen1 {

using Battler = Ref<Gen1Battler>;

// Puts the enemy's display name where its plain name first stands in a finished line. An empty
// name is left out, since a search for it would match at the very start.
std::string prefixEnemy(const BattleState& b, const Gen1Battler& battler, std::string line) {
  size_t at = battler.isPlayer || battler.name.empty() ? line.npos : line.find(battler.name);
  if (at != line.npos) line.replace(at, battler.name.size(), b.displayName(battler));
  return line;
}

// Copies the real status into the displayed one. executeAction() queues this behind the action's
// rows, so the display does not change before the messages have explained it.
void syncShownStatus(BattleState& b) {
  for (Gen1Battler* battler : {b.player.get(), b.enemy.get()})
    if (battler) battler->shownStatus = battler->dez->status;
}

// --- status checks before the action

static void sayOnomatopoeia(BattleState& b, const Gen1Battler& user, bool asleep) {
  std::string anim = asleep ? (user.isPlayer ? "SLP_PLAYER_ANIM" : "SLP_ANIM") : (user.isPlayer ? "CONF_PLAYER_ANIM" : "CONF_ANIM");
  std::string line = asleep ? b.romText("_FastAsleepText", "%s\nis fast asleep!", b.displayName(user))
                            : b.romText("_IsConfusedText", "%s\nis confused!", b.displayName(user));
  // For the player's sleeper the animation comes before the text; in the other three cases the
  // text leads.
  bool pictureFirst = user.isPlayer && asleep;
  if (pictureFirst) b.animNext(anim, user.isPlayer);
  b.sayNext(line);
  if (!pictureFirst) b.animNext(anim, user.isPlayer);
}

// Ends the locked moves of a battler: bide, thrash, charge and trapping. After a hit on itself the
// hidden state and the flinch end too; full paralysis leaves those two.
static void clearVolatiles(Gen1Battler& user, bool selfHit) {
  user.bideTurns.reset();
  user.bideDamage.reset();
  user.thrashTurns.reset();
  user.thrashMove = nullptr;
  user.thrashAnnounced.reset();
  user.charging = nullptr;
  user.chargeReady.reset();
  user.trappingTurns.reset();
  if (!selfHit) return;
  user.invulnerable.reset();
  user.flinched.reset();
}

// The checks before a recharge turn; true means the action is lost. The order matters: a check
// that returns early leaves later flags, such as `flinched`, untouched for another turn.
static bool preRechargeChecks(BattleState& b, Gen1Battler& user, const Gen1Battler& target) {
  std::string name = b.displayName(user);
  // Read and cleared in one go, so the flag costs a single action.
  if (std::exchange(user.skipMove, std::nullopt).value_or(false)) return true;
  if (user.dez->status == "SLP") {
    // With 3 turns left this stores 2 and the sleep goes on; with 1 it reaches 0 and the battler
    // wakes. Waking still uses up the action.
    int left = user.sleepTurns.value_or(1) - 1;
    user.sleepTurns = left;
    // The battler's creature keeps the count as well, and has none once the sleep is over.
    user.dez->sleepTurns = left > 0 ? std::optional(left) : std::nullopt;
    if (left > 0) {
      sayOnomatopoeia(b, user, true);
      return true;
    }
    user.dez->status.reset();
    b.sayNext(b.romText("_WokeUpText", "%s\nwoke up!", name));
    return true;
  }
  if (user.dez->status == "FRZ") {
    b.sayNext(b.romText("_IsFrozenText", "%s\nis frozen solid!", name));
    return true;
  }
  if (target.trappingTurns) {
    b.sayNext(b.romText("_CantMoveText", "%s\ncan't move!", name));
    return true;
  }
  if (std::exchange(user.flinched, std::nullopt).value_or(false)) {
    b.sayNext(b.romText("_FlinchedText", "%s\nflinched!", name));
    return true;
  }
  return false;
}

// The user is both attacker and target of a made-up blow of power 40, while the screens are taken
// from the opponent.
static void hurtItself(BattleState& b, const Battler& user, const Battler& target) {
  Value blow = table({{"id", "CONFUSED"}, {"power", 40}, {"type", types::NORMAL}, {"accuracy", 100}});
  int damage = computeDamage(b, user, user, blow, {.selfHit = true, .screens = target.get()}).amount.value_or(0);
  b.sayNext(b.romText("_HurtItselfText", "It hurt itself in\nits confusion!"));
  // The side is reversed, so that the blow lands on the user.
  b.animNext("POUND", !user->isPlayer);
  // Comes before the damage: with `bideTurns` gone, applyDamage() does not store this hit for
  // bide.
  clearVolatiles(*user, true);
  applyDamage(b, user, damage);
  if (user->dez->hp <= 0) onFaint(b, user);
}

// True: the action is lost.
static bool statusInterrupt(BattleState& b, const Battler& user, const Battler& target, std::string_view selected) {
  // Gets the outcome as a list of messages and flags, says the messages first, and then decides
  // whether the action goes on.
  Status::BeforeMove outcome = Status::beforeMove(b, *user, selected);
  for (size_t i = 0; i < outcome.msgs.size(); ++i) {
    // The marked message is replaced by the version that comes with an animation.
    if (!outcome.kind.empty() && int(i) == outcome.kindIndex)
      sayOnomatopoeia(b, *user, outcome.kind == "sleep");
    else
      b.sayNext(prefixEnemy(b, *user, outcome.msgs[i]));
  }
  // Tested before `canMove`, so a hit on itself costs the action whatever that flag says.
  if (outcome.selfHit) {
    hurtItself(b, user, target);
    return true;
  }
  if (outcome.canMove) return false;
  if (outcome.statusBlockedId == "PAR") clearVolatiles(*user, false);
  return true;
}

// --- locked moves that continue by themselves

static void hit(BattleState& b, const Battler& target, int damage) {
  // The order is what the player sees: the HP bar, then a growing rage, then the faint. A fainted
  // target builds no rage.
  applyDamage(b, target, damage);
  handleBuildingRage(b, target);
  if (target->dez->hp <= 0) onFaint(b, target);
}

static void continueTrapping(BattleState& b, const Battler& user, const Battler& target) {
  b.sayNextAuto(b.romText("_AttackContinuesText", "%s's\nattack continues!", b.displayName(*user)));
  if (user->trapMove)
    b.insertNext(AnimationRow{.anim = *user->trapMove,
                              .attackerIsPlayer = user->isPlayer,
                              .hit = HitEffect{.sfx = user->trapHitSfx, .animType = user->isPlayer ? 5 : 2}});
  user->trappingTurns = user->trappingTurns.value_or(1) - 1;  // at 0 it still holds, until the turn ends
  // Repeats the stored damage; neither accuracy nor damage is worked out again.
  hit(b, target, user->trapDamage.value_or(1));
}

static void continueBide(BattleState& b, const Battler& user, const Battler& target) {
  // `bideTurns` must be set here. A count of 2 drops to 1 and the turn passes silently; the next
  // one reaches 0 and releases the energy.
  if (--*user->bideTurns > 0) return;
  b.sayNext(b.romText("_UnleashedEnergyText", "%s\nunleashed energy!", b.displayName(*user)));
  // Read before the resets below: 30 points taken return as 60, and nothing taken counts as a
  // miss.
  int damage = user->bideDamage.value_or(0) * 2;
  user->bideTurns.reset();
  user->bideDamage.reset();
  if (damage == 0) {
    cancelMoveAnim(b);
    return b.sayNext(b.romText("_AttackMissedText", "%s's\nattack missed!", b.displayName(*user)));
  }
  b.animNext(std::string(moves::BIDE), user->isPlayer);
  hit(b, target, damage);
}

// --- items and switches of the trainer's AI

static void useTrainerItem(BattleState& b, const BattleAction& action) {
  --b.aiUses;
  const std::string item = action.item.value_or("");
  // A line carries either an animation or a text; those with an animation play on the enemy's
  // side.
  for (TrainerAI::Line& line : TrainerAI::useItem(b, item))
    if (line.anim.empty())
      b.sayNext(line.text);
    else
      b.animNext(line.anim, false);
  b.drainNext();
  if (TrainerAI::playsRestoringSfx(item)) playSfx(b, "Heal_Ailment");
}

static void trainerSwitches(BattleState& b, int index) {
  // Holds on to the old battler, which is still needed for the messages after b.enemy has been
  // replaced.
  Battler previous = b.enemy;
  b.enemyIndex = index;
  b.enemy = makeBattler(b, Creature::at(*b.enemyParty, index, b.data), false, nullptr);
  // The newcomer must not stay held by a trapping move that was used on its predecessor.
  endTrapping(b.player.get());
  syncSides(b);
  // The count of participants starts again with the player's battler now in play.
  b.participants = {b.player->dez};
  announceSwitch(b, b.enemy, previous);
  // Counted afresh for the new battler, which replaces the number performAction() has just
  // lowered. It must follow the change of b.enemy.
  b.aiUses = TrainerAI::usesFor(b);
  markSeen(*b.game.save, b.enemy->dez->species);
  std::string name(b.trainer["name"].text());
  b.sayNext(b.romText("_AIBattleWithdrawText", "%s\nwithdrew %s!", name, previous->name));
  b.fx->enemySendingOut = true;
  b.sayNextAuto(b.romText("_TrainerSentOutText", "%s sent\nout %s!", name, b.enemy->name));
  // Runs when the queue gets there, after both messages, so the new picture does not grow in
  // early. It refers to `b`, which must outlive the queue.
  b.actNext([&b] {
    b.fx->enemySendingOut = false;
    b.fx->startGrowIn(b.enemy);
    b.fx->queueEnemySendOutCry();
  });
}

// Sends an action to its handler. Ghost battles come first, then the trainer's items and switches,
// which skip the status checks, then locked turns, and last an ordinary move.
static void performAction(BattleState& b, const Battler& user, const Battler& target, const BattleAction& action) {
  const std::string& kind = action.special;
  if (b.ghost.value_or(false) && !user->isPlayer) {
    Value line = b.data->get("text")["_GetOutText"];
    return b.sayNext(line.isText() ? std::string(line.text()) : b.game.strings("GHOST: Get out...\nGet out..."));
  }
  // A sleeping or frozen battler is not called scared; it goes on to the usual status messages.
  if (b.ghost.value_or(false) && kind != "bound" && user->dez->status != "SLP" && user->dez->status != "FRZ")
    return b.sayNext(b.romText("_ScaredText", "%s is too\nscared to move!", b.displayName(*user)));
  // A trapping count of 0 still holds until the turn ends, so it is taken as 1 here.
  user->boundTurns = target->trappingTurns ? std::optional(std::max(1, *target->trappingTurns)) : std::nullopt;

  if (kind == "aiItem") return useTrainerItem(b, action);
  if (kind == "aiSwitch") {
    --b.aiUses;
    return trainerSwitches(b, action.index.value_or(1));
  }
  if (kind == "recharge") {
    // If sleep, ice or the like costs this turn, `mustRecharge` stays set and the recharge is
    // still owed.
    if (preRechargeChecks(b, *user, *target)) return;
    user->mustRecharge.reset();
    return b.sayNext(b.romText("_MustRechargeText", "%s\nmust recharge!", b.displayName(*user)));
  }
  if (kind == "bound") {
    // A bound battler has no move to make, so the result is ignored; the call is for its messages
    // and counters.
    if (target->trappingTurns) statusInterrupt(b, user, target, "");
    return;
  }
  // Trapping and bide bring no move slot, so their id is filled in for the status check.
  std::string selected = action.move          ? action.move->id
                         : kind == "trapping" ? user->trapMove.value_or("")
                         : kind == "bide"     ? std::string(moves::BIDE)
                                              : "";
  if (statusInterrupt(b, user, target, selected)) return;
  if (kind == "trapping") return continueTrapping(b, user, target);
  if (kind == "bide") return continueBide(b, user, target);
  if (action.move) performMove(b, user, target, action.move, false);
}

void executeAction(BattleState& b, const Battler& user, const Battler& target, Ref<BattleAction> action) {
  // An action queued earlier in the turn may find the battle decided or one side fainted.
  if (b.result || user->dez->hp <= 0 || target->dez->hp <= 0) return;
  // A forced enemy action is not replaced by the trainer's own idea. The mark is cleared as it is
  // read and so holds for one action.
  if (!user->isPlayer && !std::exchange(b.enemyActionForced, std::nullopt).value_or(false)) {
    if (auto idea = TrainerAI::classAction(b)) {
      // An idea without an item is a switch.
      action = specialAction(idea->item.empty() ? "aiSwitch" : "aiItem");
      if (!idea->item.empty()) action->item = idea->item;
      if (idea->switchTo) action->index = idea->switchTo;
    }
  }
  if (!action) return;
  auto residual = [&b, user, target] { residualFor(b, user, target); };  // for the battler that acted, not for its replacement
  performAction(b, user, target, *action);
  // Queued even when the action was prevented, since waking up or similar may have changed the
  // status.
  b.actNext([&b] { syncShownStatus(b); });
  if (b.ruleset.onUnlessFalse("residualAfterMove")) b.actNext(residual);
}

// --- a move

static std::string missText(const BattleState& b, const Effect& effect, const Gen1Battler& user, const Gen1Battler& target) {
  if (effect.missText == "didntAffect") return b.romText("_DidntAffectText", "It didn't affect\n%s!", b.displayName(target));
  if (effect.missText == "butItFailed") return butItFailed(b);
  if (effect.missText == "evadedAttack") return b.romText("_EvadedAttackText", "%s\nevaded attack!", b.displayName(target));
  return b.romText("_AttackMissedText", "%s's\nattack missed!", b.displayName(user));
}

static constexpr std::string_view STAT_LOWERING_EFFECTS[] = {"ATTACK_DOWN1_EFFECT", "DEFENSE_DOWN1_EFFECT", "DEFENSE_DOWN2_EFFECT",
                                                             "SPEED_DOWN1_EFFECT", "ACCURACY_DOWN1_EFFECT"};
// Together with the list above, these are the status moves that get a hit effect on their
// animation when they succeed.
static constexpr std::string_view AILMENT_EFFECTS[] = {"SLEEP_EFFECT", "POISON_EFFECT", "CONFUSION_EFFECT", "DISABLE_EFFECT"};
static std::string chargeText(const BattleState& b, const Value& move, const Gen1Battler& user) {
  static constexpr std::pair<std::string_view, std::string_view> TEXTS[] = {{moves::FLY, "%s\nflew up high!"},
                                                                            {moves::DIG, "%s\ndug a hole!"},
                                                                            {moves::RAZOR_WIND, "%s\nmade a whirlwind!"},
                                                                            {moves::SOLARBEAM, "%s\ntook in sunlight!"},
                                                                            {moves::SKULL_BASH, "%s\nlowered its head!"},
                                                                            {moves::SKY_ATTACK, "%s\nis glowing!"}};
  std::string source(move["chargeText"].text("%s\nis charging up!"));
  // A text in the move's own data wins over this table; a move with neither keeps the general
  // line.
  if (!move["chargeText"].isText())
    for (const auto& [id, text] : TEXTS)
      if (move["id"] == id) source = text;
  return b.game.strings(source, b.displayName(user));
}

// Asks the event listeners whether the charging turn is needed. Without a listener the context's
// own `charge` is the answer, and nothing but an explicit false skips the turn.
static bool mustCharge(BattleState& b, EffectContext& ctx) {
  events::BattleChargeRequired context;
  context.battle = ctx.battle;
  context.user = ctx.user;
  context.target = ctx.target;
  context.move = ctx.move;
  context.isCalled = ctx.isCalled;
  auto usual = [](const events::BattleChargeRequired& c) { return Results(c.charge); };
  return !events::ask(b.game.runtime, events::Hook::BattleChargeRequired, context, usual)[0].is(false);
}

static void dropRow(BattleState& b, const RowPtr& row) {
  auto at = std::find(b.queue.begin(), b.queue.end(), row);
  if (at == b.queue.end()) return;
  // `nextInsert` is an index, so taking out a row before it shifts it: with 3, removing row 1
  // gives 2. Otherwise later rows would land one place too far back.
  if (b.nextInsert && std::distance(b.queue.begin(), at) < *b.nextInsert) --*b.nextInsert;
  b.queue.erase(at);
}

static void charge(BattleState& b, EffectContext& ctx, const Effect& effect, const RowPtr& announcement) {
  Gen1Battler& user = *ctx.user;
  // The charging turn shows its own text and animation, so the usual announcement and the move's
  // animation are withdrawn.
  dropRow(b, announcement);
  cancelMoveAnim(b);
  user.charging = ctx.moveInst;
  user.chargeReady = true;
  bool digs = ctx.move["id"] == moves::DIG;
  Value hides = ctx.move["semiInvulnerable"];
  // The move's data decides if it says anything, even false; otherwise the effect does, and DIG
  // hides in any case.
  if (hides.isNone() ? effect.charge->invulnerable || digs : hides.truthy()) user.invulnerable = true;
  std::string anim = digs                                                  ? "SLIDE_DOWN_ANIM"
                     : !user.isPlayer && !effect.charge->enemyAnim.empty() ? effect.charge->enemyAnim
                                                                           : effect.charge->anim;
  if (!anim.empty()) b.animNext(anim, user.isPlayer);
  b.sayNext(chargeText(b, ctx.move, user));
}

// Queues the effect's messages around the HP bars and the move's animation.
static void queueMessages(BattleState& b, Messages messages) {
  size_t from = 0;
  if (messages.restLead && b.moveAnimRow && !messages.lines.empty()) {
    RowPtr anim = b.moveAnimRow;
    // The animation is taken out, the first line queued, and the animation put back behind it. The
    // place must be read after sayNext(), which moves it.
    dropRow(b, anim);
    b.sayNext(messages.lines[from++]);
    size_t place = size_t(b.nextInsert.value_or(0));
    b.queue.insert(std::next(b.queue.begin(), ptrdiff_t(std::min(place, b.queue.size()))), anim);
    // Points behind the animation, so the remaining lines and the HP bars follow it.
    b.nextInsert = int(place) + 1;
  }
  // The bars move either before or after all remaining lines, never between them.
  if (messages.hpBarFirst) b.drainNext();
  for (; from < messages.lines.size(); ++from) b.sayNext(messages.lines[from]);
  if (!messages.hpBarFirst) b.drainNext();
}

static void useStatusMove(BattleState& b, EffectContext& ctx, const Effect& effect) {
  Value id = ctx.move["effect"];
  auto fail = [&] {
    cancelMoveAnim(b);
    b.sayNext(missText(b, effect, *ctx.user, *ctx.target));
  };
  // The enemy's stat-lowering moves fail in 64 of 256 cases outside link battles. The draw comes
  // last, so no random number is used up when the other conditions already rule this out.
  if (among(STAT_LOWERING_EFFECTS, id) && !ctx.user->isPlayer && b.kind != "link" && b.rng.draw(0, 255) < 64) return fail();
  // A target already asleep skips the accuracy check, so the effect itself gives the answer
  // instead of a miss.
  bool sleepsAlready = id == "SLEEP_EFFECT" && ctx.target->dez->status == "SLP";
  if (effect.accuracyChecked && !sleepsAlready &&
      (ctx.target->invulnerable.value_or(false) || !accuracyRoll(b, ctx.move, ctx.user, ctx.target)))
    return fail();
  Messages messages = effect.run(ctx);
  // An effect that failed or has nothing to say must not leave the move's animation in the queue.
  if (messages.failed || messages.lines.empty())
    cancelMoveAnim(b);
  else if (b.moveAnimRow && (among(STAT_LOWERING_EFFECTS, id) || among(AILMENT_EFFECTS, id)))
    std::get<AnimationRow>(*b.moveAnimRow).hit = HitEffect{.animType = ctx.user->isPlayer ? 6 : 3};
  queueMessages(b, std::move(messages));
}

// A locked thrash goes on; after its last turn the user is confused.
static bool continueThrash(BattleState& b, Gen1Battler& user, const Ref<MoveSlot>& move) {
  // Slots are compared by identity, so the same move in another slot does not continue the thrash.
  if (!user.thrashTurns || user.thrashMove != move || !user.thrashAnnounced.value_or(false)) return false;
  b.sayNextAuto(b.romText("_ThrashingAboutText", "%s's\nthrashing about!", b.displayName(user)));
  // The last turn still attacks, hence true below; with 1 turn left the lock ends now and a
  // confusion of 2 to 5 follows, unless one is already running.
  if (--*user.thrashTurns <= 0) {
    user.thrashTurns.reset();
    user.thrashMove = nullptr;
    user.thrashAnnounced.reset();
    if (!user.confusedTurns) user.confusedTurns = b.rng.draw(2, 5);
  }
  return true;
}

// Carries a move from PP and announcement to its effect or damage. The order of the branches
// matters: calling another move, then charging, then an effect's own `perform`, then status moves,
// and damage for what is left.
void performMove(BattleState& b, const Battler& user, const Battler& target, const Ref<MoveSlot>& move, bool isCalled) {
  Value row = b.moveData(move->id);
  if (row.isNone()) return Logger::warn("unknown move instance %s", move->id);
  auto found = effectRecord(b, row["effect"].text());
  // Points into `found`, so it is good for this call only.
  const Effect* effect = found ? &*found : nullptr;

  // The second turn of a charged move: the same slot, with the charge ready. The hidden state ends
  // here, before the attack.
  bool released = user->charging == move && user->chargeReady.value_or(false);
  if (released) {
    user->charging = nullptr;
    user->chargeReady.reset();
    user->invulnerable.reset();
  }
  // PP is paid on the first turn; a released charge, a thrash or a rage that goes on costs none.
  bool continues = released || (user->thrashTurns.value_or(0) > 0 && user->thrashMove == move) || user->rageMove == move;
  bool exempt = !user->isPlayer && b.kind != "link" && b.ruleset.onOnlyIfTrue("enemyUnlimitedPP");
  if (!continues && !isCalled && !exempt && !move->get("struggle").truthy()) move->pp = std::max(0, move->pp - 1);

  // Forgets the previous move's row, so that a later change or cancellation cannot touch it.
  b.moveAnimRow = nullptr;
  RowPtr announcement;
  bool thrashing = continueThrash(b, *user, move);
  if (!thrashing)
    announcement = b.insertNext(
        MessageRow{.text = b.romText("_ItemUseText001", "%s\nused %s!", b.displayName(*user), row["name"].text(move->id)), .autoDelay = 0});
  if (!effect || effect->announceAnim) b.moveAnimRow = b.animNext(thrashing ? std::string(moves::THRASH) : move->id, user->isPlayer);

  auto ctx = make<EffectContext>(b, user, target, row, move, isCalled);
  ctx->thrashing = thrashing;
  // The table is built only when somebody listens.
  if (b.game.runtime.wants(events::Event::BattleMoveUsed))
    b.game.runtime.emit(events::Event::BattleMoveUsed,
                        table({{"battle", ctx->battle}, {"user", user}, {"target", target}, {"move", row}, {"isCalled", isCalled}}));

  if (effect && effect->callsMove) {
    std::string called = effect->callsMove(*ctx);
    if (called.empty() || row["id"] == moves::MIRROR_MOVE) cancelMoveAnim(b);
    if (called.empty()) return;
    // The called move gets a slot of its own, so neither PP nor a lock falls on the slot of the
    // move that called it.
    auto fresh = make<MoveSlot>();
    fresh->id = called;
    fresh->pp = 1;
    return performMove(b, user, target, fresh, true);
  }
  // Set after the branch above: when one move calls another, the inner call records the called
  // move here and the caller is not recorded.
  user->lastMove = move->id;
  if (effect && effect->charge && !released && mustCharge(b, *ctx)) return charge(b, *ctx, *effect, announcement);
  if (effect && effect->perform) return effect->perform(*ctx);
  // Without power, a primary effect with a `run` is a status move, and an effect of another kind
  // than Full fails with a warning. A Full effect goes on to runDamaging().
  if (row["power"].whole() == 0) {
    if (effect && effect->kind == Effect::Kind::Primary && effect->run) return useStatusMove(b, *ctx, *effect);
    if (!effect || effect->kind != Effect::Kind::Full) {
      warnUnknown(b, row["effect"]);
      cancelMoveAnim(b);
      return b.sayNext(b.romText("_ButItFailedText", "But it failed!"));
    }
  }
  runDamaging(*ctx, effect);
}

// --- damage

int applyDamage(BattleState& b, const Battler& target, int damage) {
  // A substitute takes the whole blow, including what exceeds its HP: 50 against 20 breaks it,
  // costs the target nothing, and returns 50. Bide stores nothing on this path.
  if (target->substituteHP) {
    target->substitutePending.reset();
    *target->substituteHP -= damage;
    b.sayNext(b.romText("_SubstituteTookDamageText", "The SUBSTITUTE\ntook damage for\n%s!", b.displayName(*target)));
    if (*target->substituteHP <= 0) {
      target->substituteHP.reset();
      b.sayNext(b.romText("_SubstituteBrokeText", "%s's\nSUBSTITUTE broke!", b.displayName(*target)));
    }
    return damage;
  }
  // Against the target itself the result is capped at the HP left: 50 against 20 returns 20, and
  // bide stores that same number.
  int dealt = std::min(damage, target->dez->hp);
  target->dez->hp -= dealt;
  if (dealt > 0) b.drainNext(target, target->dez->hp);
  if (target->bideTurns) target->bideDamage = target->bideDamage.value_or(0) + dealt;
  return dealt;
}

// Lowers the HP directly, so a substitute gives no cover and bide stores nothing. A faint is not
// handled here; the caller has to look at the HP.
void applyRecoil(BattleState& b, const Battler& user, int recoil) {
  int before = user->dez->hp;
  user->dez->hp = std::max(0, before - recoil);
  if (user->dez->hp != before) b.drainNext(user, user->dez->hp);
  b.sayNext(b.romText("_HitWithRecoilText", "%s's\nhit with recoil!", b.displayName(*user)));
}

// The HP are set past any substitute, and the faint follows at once.
void selfDestruct(BattleState& b, const Battler& user) {
  user->dez->hp = 0;
  onFaint(b, user);
}

void handleBuildingRage(BattleState& b, const Battler& target) {
  // A stage of 6 is the top, so no message promises a rise that cannot happen.
  if (!target->rageMove || target->dez->hp <= 0 || target->stage("attack") >= 6) return;
  b.sayNext(b.romText("_BuildingRageText", "%s's\nRAGE is building!", b.displayName(*target)));
  for (std::string& line : MoveEffects::changeStage(b, *target, "attack", 1, false).lines) b.sayNext(std::move(line));
}

}  // namespace gen1
