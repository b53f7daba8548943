// Moves that change HP by rules of their own.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

// Both creatures end at half of their summed HP, rounded down and held to their own maximum. With
// 10 and 101 HP the share is 111 / 2 = 55; one whose maximum is 40 gets 40, and the surplus is
// lost.
static void painSplit(const MoveUse& m) {
  if (m.misses() || behindSubstitute(m.target)) return failText(m.b, m.user, m.target, "DidntAffect1Text", "DidntAffect2Text");
  m.b.moveRuleLastDamage = 0;
  // Must be worked out before the loop, which overwrites the HP of the user first.
  int shared = (m.user.hpLeft() + m.target.hpLeft()) / 2;
  for (Dez* dez : {&m.user, &m.target}) {
    int before = dez->hpLeft();
    dez->hp = std::min(shared, maxHpOf(*dez));
    // The change goes out as HP lost, so a creature that gains gets a negative amount: from 10 to
    // 55 it is -45.
    emitDamage(m.b, *dez, before - *dez->hp, false);
  }
  moveText(m.b, "SharedPainText", m.user, &m.target);
}

// Rounds down but never to 0, so a maximum of 1 still costs 1.
static int halfHp(const Dez& dez) { return std::max(1, maxHpOf(dez) / 2); }

static void bellyDrum(const MoveUse& m) {
  Stages& stages = m.b.stagesOf(m.user);
  // The handheld raises the stage before it checks the HP to be paid, and leaves it raised if they are missing.
  if (!Effects::applyStage(stages, "attack", 2) || m.user.hpLeft() <= halfHp(m.user)) return m.fail();
  // The test above wants more than half the maximum, so the payment cannot use up the last HP: of
  // 100, the user needs at least 51.
  payHp(m.b, m.user, halfHp(m.user));
  // Goes straight to the cap, over the two stages that applyStage has already added.
  stages.attack = Effects::MAX_STAGE;
  say(m.b, "%s\ncut its HP and", m.userName());
  say(m.b, "maximized ATTACK!");
}

// --- healing

static void restoreHealth(const MoveUse& m, int amount) {
  // Halves and eighths of a tiny maximum round down to 0; such a creature still gets 1.
  heal(m.b, m.user, std::max(1, amount));
  say(m.b, "%s regained health!", m.userName());
}
// Says the failure itself, so a caller has nothing to do but return.
static bool isFull(const MoveUse& m) {
  if (m.user.hpLeft() < maxHpOf(m.user)) return false;
  m.failWith("%s's HP is full!", m.userName());
  return true;
}

static void recover(const MoveUse& m) {
  if (isFull(m)) return;
  // Other moves of this effect give back half the maximum and end here; what follows is for REST
  // alone.
  if (m.moveId != moves::REST) return restoreHealth(m, maxHpOf(m.user) / 2);
  // Read before cureStatus, which clears the status that picks the line.
  bool wasIll = m.user.status.has_value();
  cureStatus(m.user);
  // Written directly and not through applyStatus, so no refusal applies and the length is fixed.
  // sleepOn counts down before it tests: 3 gives two turns asleep (2, 1) and waking on the third.
  m.user.status = statuses::SLEEP;
  m.user.statusTurns = 3;
  // Otherwise a later POISON would come back as TOXIC in applyStatus.
  volatileOf(m.user).toxicKept.reset();
  emitStatus(m.b, m.user, m.b.game.strings(wasIll ? "%s fell asleep and became healthy!" : "%s went to sleep!", m.userName()));
  restoreHealth(m, maxHpOf(m.user));
}

static void healBySun(const MoveUse& m) {
  if (isFull(m)) return;
  int eighths = Effects::timeBasedHeal(weatherNow(m.b), Effects::sunHeal(m.def["effect"].text()), m.b.timeOfDay);
  // Multiplying first rounds once: 2 eighths of 100 are 200 / 8 = 25, while 100 / 8 * 2 would give
  // 24.
  restoreHealth(m, maxHpOf(m.user) * eighths / 8);
}

// --- attacks with damage of their own

static void ohko(const MoveUse& m) {
  // An empty result means that the target cannot be hit at all, and this is tested before sureHit.
  // Otherwise the value goes into the accuracy roll.
  auto raw = Effects::ohkoAccuracy(accuracyByte(m.def), m.user.level, m.target.level);
  if (!raw) return m.failWith("It doesn't affect\n%s!", m.targetName());
  if (!m.sureHit && !accuracyRoll(m.b, m.def, m.user, m.target, raw)) return m.failWith("%s's attack missed!", m.userName());
  dealDamage(m.b, m.user, m.target, m.target.hpLeft(), {.move = m.def, .moveId = m.moveId});
  say(m.b, "It's a one-hit KO!");
}

// Works from the level and base attack of the striking member and the base defense of the target's
// species. Both attack fields get the same number, as do both defense fields, so it does not
// matter which pair the move's type picks.
static int beatUpDamage(const MoveUse& m, const Dez& striker) {
  Value chart = m.b.typeChart();
  DamageRequest r;
  r.level = striker.level;
  r.power = m.def["power"].whole();
  r.moveType = m.def["type"].text();
  r.attacker->attack = r.attacker->specialAttack = m.b.speciesDef(striker)["baseStats"]["attack"].whole(1);
  r.defender->defense = r.defender->specialDefense = m.b.speciesDef(m.target)["baseStats"]["defense"].whole(1);
  r.types = chart["types"];
  r.matchups = chart["matchups"];
  r.reflectOverflowFixed = reflectOverflowFixed(m.b);
  r.random = &m.b.chance;
  return std::max(1, Damage::calc(r, m.b.game.services.versions.active()).amount);
}

static void beatUp(const MoveUse& m) {
  Table& party = m.b.partyOf(m.user);
  int strikes = 0, dealt = 0;
  for (int place : Effects::beatUpParty(party)) {
    // Ends the series as soon as the target is down, so later members do not strike.
    if (m.target.hpLeft() <= 0) break;
    Ref<Dez> striker = Dez::at(party, place);
    int damage = beatUpDamage(m, *striker);
    say(m.b, "%s's attack!", dezName(striker.get()))->index = place;  // the member whose picture strikes
    // The damage is dealt in the user's name, whichever member strikes; the sum is kept for one
    // heldFlinch call after the last strike.
    dealt += dealDamage(m.b, m.user, m.target, damage, {.move = m.def, .moveId = m.moveId});
    ++strikes;
  }
  if (!strikes) return m.fail();
  say(m.b, "Hit %d times!", strikes);
  heldFlinch(m.b, m.user, m.target, m.def, dealt);
}

// Runs once for each turn of the move. An empty bideTurns means a new start; later calls count
// down, and at 0 the stored damage is let out. If 2 turns are drawn, the calls see 2, 1 and 0, so
// the third one strikes.
static void bide(const MoveUse& m) {
  Volatile& v = volatileOf(m.user);
  if (!v.bideTurns) {
    v.bideTurns = Effects::bideTurns(m.b.chance);
    v.bideStored = 0;
    v.bideMove = m.moveId;
  } else {
    --*v.bideTurns;
  }
  if (*v.bideTurns > 0) {
    say(m.b, "%s is storing energy!", m.userName());
    return;
  }
  // Taken from bideStored before cancelBide ends the storing.
  int damage = Effects::bideDamage(v.bideStored.value_or(0));
  cancelBide(m.user);
  say(m.b, "%s unleashed energy!", m.userName());
  if (damage == 0) return m.fail();
  heldFlinch(m.b, m.user, m.target, m.def, dealDamage(m.b, m.user, m.target, damage, {.move = m.def, .moveId = m.moveId}));
}

// --- CURSE, which is two moves in one

static void curseTarget(const MoveUse& m) {
  // Unlike bellyDrum, this does not compare the user's HP with the price before it is paid.
  Volatile& v = volatileOf(m.target);
  if (vanished(m.target) || behindSubstitute(m.target) || v.cursed.value_or(false)) return m.fail();
  v.cursed = true;
  payHp(m.b, m.user, halfHp(m.user));
  say(m.b, "%s cut its own HP and put a CURSE on %s!", m.userName(), m.targetName());
}

static void curse(const MoveUse& m) {
  if (lists(battlerTypes(m.b, m.user), types::GHOST)) return curseTarget(m);
  const Stages& stages = m.b.stagesOf(m.user);
  // Fails just when both stats are at the cap. With one of them below it the move goes on, and the
  // speed is lowered as well.
  if (stages.attack >= Effects::MAX_STAGE && stages.defense >= Effects::MAX_STAGE)
    return m.failWith("%s's ATTACK won't rise anymore!", m.userName());
  if (m.b.moveEvent) m.b.moveEvent->animParam = 1;
  changeStage(m.b, m.user, "speed", -1);
  changeStage(m.b, m.user, "attack", 1);
  changeStage(m.b, m.user, "defense", 1);
}

// Pairs an effect with the function that carries it out. The three sun effects share healBySun,
// which reads the effect again to tell them apart.
static constexpr MoveRow HP_MOVES[] = {
    {effects::EFFECT_PAIN_SPLIT, painSplit},
    {effects::EFFECT_BELLY_DRUM, bellyDrum},
    {effects::EFFECT_HEAL, recover},
    {effects::EFFECT_MORNING_SUN, healBySun},
    {effects::EFFECT_SYNTHESIS, healBySun},
    {effects::EFFECT_MOONLIGHT, healBySun},
    {effects::EFFECT_OHKO, ohko},
    {effects::EFFECT_BEAT_UP, beatUp},
    {effects::EFFECT_BIDE, bide},
    {effects::EFFECT_CURSE, curse},
};
std::span<const MoveRow> hpMoves() { return HP_MOVES; }

}  // namespace gen2
