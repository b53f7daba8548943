/*
 * Supplies the stages that the uses of a move share: its text, PP cost, animation, accuracy and
 * faints, and the damage a confused battler does to itself. Flags kept on the MoveUse make the
 * text and the PP charge happen once, however many paths ask for them. accuracyCheck settles
 * protection, reach and the roll in a fixed order and leaves its reason in `now`. Once damage is
 * dealt, tryFaintTarget announces a faint and may turn it back on the user.
 */
#include "events/contexts.hpp"
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/battle_stats.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/move_steps.hpp"

namespace gen3 {

void moveFails(MoveUse& use) {
  // The flag outlives the message: lockChoice reads it at the end of the move.
  use.now.failed = true;
  use.adapter.sayFail();
}

// --- once for each use

static Ref<Table> moveUsedEvent(const MoveUse& use) {
  const BattleEnv& env = *use.st.env;
  const Value view = env.names ? Value(env.names->moveView(use.mnum)) : Value();
  return table({{"battle", Ref<Gen3BattleState>(&use.st)},
                {"user", use.user},
                {"target", use.target},
                {"move", view},
                {"isCalled", use.opts.called},
                {"moveId", view["id"]},
                {"moveNum", use.mnum},
                {"side", As<Side>::get(use.user->side)},
                {"userId", int(use.user->id)},
                {"targetId", int(use.target->id)}});
}

void MoveUse::attackString() {
  if (printedUsed) return;
  // moveEndBookkeeping reads this flag too, and records the move as printed only if it is set.
  printedUsed = true;
  adapter.sayText("STRINGID_USEDMOVE", {.atk = *user, .currentMove = mnum});
  if (st.env->mods.wants(events::Event::BattleMoveUsed)) st.env->mods.emit(events::Event::BattleMoveUsed, moveUsedEvent(*this));
}

// How many PP a use costs: one more for each foe with the ability "pressure".
static int ppCost(const MoveUse& use) {
  const int kind = use.move.target;
  const bool all = kind == MoveRow::FOES_AND_ALLY;
  // A move with one target, or any move in a single battle, costs 2 if that target has Pressure
  // and 1 otherwise.
  if (!use.st.isDouble || !(all || kind == MoveRow::BOTH || kind == MoveRow::OPPONENTS_FIELD))
    return use.target != use.user && kind != MoveRow::USER && use.adapter.abilityOf(*use.target) == PRESSURE ? 2 : 1;
  int cost = 1;
  for (int position = 0; position < 4; ++position)
    if (use.st.isPresent(position)) {
      const Gen3Battler& who = *use.st.at(position);
      // A move that also strikes the ally counts the ally's Pressure as well. Two foes with it
      // make the cost 1 + 1 + 1 = 3.
      cost += &who != use.user.get() && (all || who.side != use.user->side) && use.adapter.abilityOf(who) == PRESSURE;
    }
  return cost;
}

void MoveUse::ppReduce() {
  if (ppDone) return;
  // Set before the tests below, so a use that pays nothing the first time is not charged later
  // either.
  ppDone = true;
  Table* pp = user->pp();
  if (noPP || !slot || !pp || !pp->get(*slot).isNumber()) return;
  // The count stops at zero: 1 PP left with a cost of 2 gives 0, not -1.
  pp->set(*slot, std::max(0, pp->get(*slot).whole() - ppCost(*this)));
}

// --- the animation

void MoveUse::attackAnimation(std::optional<int> turn, int multihitLeft) {
  const bool spread = move.target == MoveRow::BOTH || move.target == MoveRow::FOES_AND_ALLY || move.target == MoveRow::DEPENDS;
  // In a double battle a spread move is animated for its first target only.
  if (st.isDouble && spread && animTargetsHit) return;
  auto shielded = [&] { return user->substituteHP.value_or(0) > 0; };
  // subLowered lasts between strikes, so the substitute steps aside once for a whole series.
  if (shielded() && !subLowered) {
    adapter.playAnim("special", "SUBSTITUTE_TO_DEZ", user.get(), user.get());
    subLowered = true;
  }
  adapter.push({.kind = BattleEvent::Kind::Move,
                .moveId = mnum,
                .turn = turn.value_or(animTurn),
                .damage = now.animDmg,
                .power = now.animPower,
                .attacker = user->side,
                .target = target->side,
                .attackerId = user->id,
                .targetId = target->id});
  ++animTurn;
  ++animTargetsHit;
  // The substitute returns after the final strike: with 3, 2 and 1 passed in turn, it comes back
  // at 1.
  if (shielded() && multihitLeft < 2) {
    adapter.playAnim("special", "DEZ_TO_SUBSTITUTE", user.get(), user.get());
    subLowered = false;
  }
}

// --- whether it hits

bool MoveUse::isProtected() const {
  constexpr int CURSE = 174;  // only a ghost's curse is aimed at another battler
  return target != user && target->expProtected && move.has(MoveRow::PROTECT_AFFECTED) && !(mnum == CURSE && !user->is(Type::GHOST));
}

bool lockedOn(const MoveUse& use) {
  const Gen3Battler& target = *use.target;
  if (!target.expLockedOn.value_or(0)) return false;
  // In a double battle the lock belongs to one battler when its id is known. Otherwise it holds
  // for the whole side, or for anyone if no side was recorded.
  if (use.st.isDouble && target.expLockedOnById) return *target.expLockedOnById == use.user->id;
  return !target.expLockedOnBy || *target.expLockedOnBy == use.user->side;
}

static bool outOfReach(const MoveUse& use) {
  if (use.target == use.user || !use.target->semiInvulnerable) return false;
  const std::string_view where = *use.target->semiInvulnerable;
  // Any state other than the first two is treated as underwater.
  return !(where == "ON_AIR" ? use.now.ignoreOnAir : where == "UNDERGROUND" ? use.now.ignoreUnderground : use.now.ignoreUnderwater);
}

static bool surelyHits(const MoveUse& use) {
  const Gen3BattleState& st = use.st;
  const int lesson = use.move.power > 0 ? advice::INFLICT_DMG : advice::STAT_CHG;
  // During the advice battle the player's moves cannot miss until the matching lesson has been
  // given; the move's power decides which lesson that is.
  if (advice::active(st) && use.user->side == Side::Player && !advice::given(st, lesson)) return true;
  return st.kivdude || lockedOn(use);
}

static int hitChance(const MoveUse& use, Weather weather) {
  const Gen3Battler &user = *use.user, &target = *use.target;
  const int ability = use.adapter.abilityOf(user);
  const int stage = std::clamp(user.stages->accuracy - (target.expIdentified ? 0 : target.stages->evasion), -Stages::LIMIT, Stages::LIMIT);
  // Sun fixes Thunder at 50 even when accOverride is set.
  const int accuracy = use.effect == Effect::THUNDER && weather == Weather::Sun ? 50 : use.accOverride.value_or(use.move.accuracy);
  int chance = accuracyAt(accuracy, stage);
  // Each step drops its fraction, so the order counts: 75 becomes 97 and then 77 with both the 130
  // and the 80 percent steps, but would end at 78 the other way round.
  if (ability == COMPOUND_EYES) chance = chance * 130 / 100;
  if (weather == Weather::Sand && use.adapter.abilityOf(target) == SAND_VEIL) chance = chance * 80 / 100;
  if (ability == HUSTLE && isPhysical(*use.st.env, use.moveType.value_or(use.move.type))) chance = chance * 80 / 100;
  const held::Effect item = held::of(target, use.st, "accuracy");
  const auto [part, whole] = item.chance();
  // With part 10 of whole 100, a chance of 100 becomes 90.
  return item.effect == held::EVASION_UP ? chance * (whole - part) / whole : chance;
}

static bool rollHit(MoveUse& use, int chance) {
  const BattleEnv& env = *use.st.env;
  if (!env.mods.wantsHook(events::Hook::BattleAccuracy)) return use.adapter.roll(1, 100) <= chance;
  events::BattleAccuracy context;
  context.battle = Ref<Gen3BattleState>(&use.st);
  context.user = use.user;
  context.target = use.target;
  if (env.names) {
    context.move = env.names->moveView(use.mnum);
    context.moveId = context.move["id"];
  }
  context.moveNum = use.mnum;
  context.accuracy = chance;
  context.rng = use.st.rng;
  const Results answer = events::ask(env.mods, events::Hook::BattleAccuracy, context, [&](events::BattleAccuracy& c) {
    // The roll comes after mods have had their say on the accuracy, so it is compared with the
    // changed number.
    return Results(use.adapter.roll(1, 100) <= c.accuracy.whole(chance));
  });
  return answer[0].truthy();
}

bool MoveUse::accuracyCheck(Accuracy mode, bool print) {
  auto refuse = [&](std::string_view reason) {
    // The reason is stored even when nothing is printed, so a silent caller can still read it.
    now.missReason = reason;
    if (!print) return false;
    if (reason == "protected")
      adapter.sayText("STRINGID_KVVTPROTECTEDITSELF", {.def = *target});
    else if (reason == "fail")
      moveFails(*this);
    else
      adapter.sayText("STRINGID_ATTACKMISSED", {.atk = *user});
    return false;
  };
  if (mode != Accuracy::Normal) {
    // A lock passes both protection and a semi-invulnerable state in this mode; in Normal mode
    // below, protection is tested first and stops it.
    if (mode == Accuracy::LockOn && lockedOn(*this)) return true;
    if (target != user && target->semiInvulnerable) return refuse("fail");
    return isProtected() ? refuse("protected") : true;
  }
  // Absorbing abilities are tried last, on a move that would otherwise hit, so that a miss does
  // not set them off.
  auto reaches = [&] {
    if (!abilities::absorb(*this)) return true;
    now.missReason = "absorbed";
    return false;
  };
  if (isProtected()) return refuse("protected");
  // A sure hit skips the reach test and so finds a target in the air, underground or underwater.
  if (surelyHits(*this)) return reaches();
  if (outOfReach(*this)) return refuse("miss");
  const Weather weather = effectiveWeather(adapter);
  if (effect == Effect::ALWAYS_HIT || effect == Effect::VITAL_THROW || (effect == Effect::THUNDER && weather == Weather::Rain))
    return reaches();
  return rollHit(*this, hitChance(*this, weather)) ? reaches() : refuse("miss");
}

// --- faints

bool MoveUse::faintMessage(Gen3Battler& who, int selector, Gen3Battler* scriptTarget) {
  if (who.faintAnnounced || !Adapter::isFainted(&who)) return false;
  // Set before the announcement, so the same faint cannot be announced twice.
  who.faintAnnounced = true;
  const Gen3Battler* other = scriptTarget ? scriptTarget : target.get();
  const FaintScript script{.attacker = user->id, .target = other->id, .selector = selector};
  adapter.setFaintScriptBattlers(user.get(), other);
  adapter.prepareFaintAnnouncement(who, &script);
  adapter.push({.kind = BattleEvent::Kind::Faint, .side = who.side, .battler = who.id});
  adapter.sayText("STRINGID_TARGETFAINTED", {.def = who});
  anim->faints.push_back(who.id);
  adapter.emitFaint(who, &script);
  return true;
}

void MoveUse::tryFaintTarget() {
  if (target == user || !faintMessage(*target, 0)) return;
  // Destiny Bond takes all the HP the user has left, but only from a foe that is still standing.
  if (target->expDestinyBond && target->side != user->side && !Adapter::isFainted(user.get())) {
    adapter.sayText("STRINGID_KVVTTOOKFOE", {.atk = *user, .def = *target});
    adapter.applyHpLoss(*user, Adapter::hp(user.get()));
    tryFaintUser();
  }
  // Tested after Destiny Bond, so a user that it took down loses no PP. A called move without a
  // slot loses none either.
  if (target->expGrudge && slot && user->pp() && !Adapter::isFainted(user.get())) {
    user->pp()->set(*slot, 0);
    adapter.sayText("STRINGID_KVVTLOSTPPGRUDGE", {.atk = *user, .buff1 = st.env->creatures.moveName(mnum).value_or("")});
  }
}

void MoveUse::tryFaintUser(Gen3Battler* scriptTarget) { faintMessage(*user, 1, scriptTarget); }

void selfHit(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  int damage = Damage::base(adapter, user, user, {.power = 40, .type = Type::NORMAL}, {});
  adapter.setFaintScriptBattlers(&user, &user);
  // Without an adjustment policy the random spread is applied here: 40 with a roll of 85 gives 34,
  // and 1 would give 0 but is raised to 1. With a policy, adjustDamage gets the plain figure.
  if (!BattleProfile::rulesOf(use.st).damageAdjustment) damage = std::max(1, damage * adapter.roll(85, 100) / 100);
  const auto kept = adjustDamage(use, user, damage, DamageAdjustment::Site::Normal2);
  adapter.sayText("STRINGID_ITHURTCONFUSION", {.atk = user});
  adapter.applyHpLoss(user, kept.damage);
  if (kept.mark == "endured") adapter.sayText("STRINGID_KVVTENDUREDHIT", {.def = user});
  if (kept.mark == "hung") held::focusBandMessage(adapter, user);
  use.tryFaintUser();
}

}  // namespace gen3
