// Whether a creature acts: recharging, sleep and frost, flinching, disabled moves, confusion, attraction, paralysis, one after the other.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// Runs the checks that can keep a creature from using its move, each with its own effect on
// counters and flags. `canAct` is the entry and leaves the decision to `passesChecks`, where the
// first refusal ends the sequence, so later counters do not move in that turn. The `beforeMove`
// function of a status runs near the start or at the very end, depending on its priority. `flinch`
// sets a flag that a later pass consumes, and `confusionSelfHit` works out and applies the damage
// of a confused creature.
static constexpr int VOLATILE_PRIORITY = 20, CONFUSION_POWER = 40;

static bool thaws(const Dez& dez, std::string_view move) {
  // For these moves `passesChecks` skips the status record, so frost cannot refuse them; the
  // status itself is not changed here.
  return dez.status == statuses::FREEZE && (move == moves::FLAME_WHEEL || move == moves::SACRED_FIRE);
}
static bool isUsableAsleep(std::string_view move) { return move == moves::SNORE || move == moves::SLEEP_TALK; }

// A status whose mod fails stops nothing.
static bool statusAllowsMove(Battle& b, Dez& dez, const Value& record) {
  const Value arguments[] = {Ref<Battle>(&b), Ref<Dez>(&dez), battlerName(b, &dez)};
  auto answer = b.game.runtime.run(record["beforeMove"], arguments);
  return !answer || (*answer)[0].truthy();
}

static bool passesChecks(Battle& b, Dez& dez, std::string_view move) {
  Volatile& v = volatileOf(dez);
  // Reading clears the flag, so recharging costs one turn.
  if (std::exchange(v.recharge, std::nullopt).value_or(false)) {
    moveText(b, "MustRechargeText", dez);
    return false;
  }

  Value record = thaws(dez, move) ? Value() : statusRecordFor(b.data, dez.status);
  // A priority above 20 runs before flinching and the rest; 20 or less runs last.
  bool checks = record["beforeMove"].isFunction(), early = record["beforeMovePriority"].whole() > VOLATILE_PRIORITY;
  if (checks && early) {
    if (statusAllowsMove(b, dez, record))
      cancelMove(v);
    else if (dez.status != statuses::SLEEP || !isUsableAsleep(move))
      return false;
  }

  if (std::exchange(v.flinched, std::nullopt).value_or(false)) {
    moveText(b, "FlinchedText", dez);
    return false;
  }

  // Counted down before `moveDisabled` is asked below, so a move whose count goes from 1 to 0 can
  // be used in this same turn.
  if (v.disabledTurns && --*v.disabledTurns <= 0) {
    v.disabled.reset();
    v.disabledTurns.reset();
    moveText(b, "DisabledNoMoreText", dez);
  }

  // A count of 1 drops to 0 and ends the confusion without a roll; a count of 3 drops to 2 and
  // leaves a chance of 128 in 256 to hit itself.
  if (v.confuseCount && --*v.confuseCount <= 0) {
    v.confuseCount.reset();
    moveText(b, "ConfusedNoMoreText", dez);
  } else if (v.confuseCount) {
    moveText(b, "IsConfusedText", dez);
    if (b.random(256) < 128) {
      confusionSelfHit(b, dez, move);
      return false;
    }
  }

  if (v.attract.value_or(false)) {
    moveText(b, "InLoveWithText", dez, b.opponentOf(dez).get());
    if (b.random(256) >= 128) {
      moveText(b, "InfatuationText", dez);
      return false;
    }
  }

  if (moveDisabled(dez, move)) {
    moveText(b, "DisabledMoveText", dez, nullptr, moveName(b, move));
    return false;
  }
  // An early status has had its say already and must not be asked twice.
  return !checks || early || statusAllowsMove(b, dez, record);
}

bool canAct(Battle& b, Dez& dez, std::string_view move) {
  // Ends with the next attempt to act, even if a check then refuses the move.
  volatileOf(dez).destinyBond.reset();
  b.moveRuleTurnDez = Ref<Dez>(&dez);
  if (passesChecks(b, dez, move)) return true;
  cancelMove(volatileOf(dez));
  return false;
}

int confusionSelfHit(Battle& b, Dez& dez, std::string_view move) {
  DamageSide self;
  fillSide(b, dez, self);
  // Stages come first, then badges, then the status penalty; each step may round, so their order
  // affects the result.
  int attack = Damage::applyStage(self.attack, self.stages->attack), defense = Damage::applyStage(self.defense, self.stages->defense);
  if (self.badgeStatBoosts && self.badgeStatBoosts->attack) attack = Damage::boostStat(attack);
  if (self.badgeStatBoosts && self.badgeStatBoosts->defense) defense = Damage::boostStat(defense);
  attack = statusPenaltyFor(b, dez, "attack", attack);
  // Doubled before `truncateStats`, so that the larger value is truncated too.
  if (screenActive(b, dez, true)) defense *= 2;
  auto stats = Damage::truncateStats(attack, defense, reflectOverflowFixed(b));
  Value def = b.moveDef(move);
  // The chosen move still counts, here and in the type boost below. A defense of 1 would halve to
  // 0, so 1 is the floor.
  if (def["effect"] == effects::EFFECT_SELFDESTRUCT) stats.defense = std::max(1, stats.defense / 2);

  int damage = Damage::base(dez.level, CONFUSION_POWER, stats.attack, stats.defense);
  // A boost of 10 percent turns 30 into 30 × 110 / 100 = 33.
  damage = damage * (100 + typeBoostPercent(heldEffect(b, dez, "damage"), def["type"].text())) / 100;
  damage = Damage::capped(damage);
  b.moveRuleLastDamage = 0;
  moveText(b, "HurtItselfText", dez);
  // HP stops at 0, but the event and the result carry the full damage: with 5 HP left, 12 is still
  // reported as 12.
  dez.hp = std::max(0, dez.hpLeft() - damage);
  emitDamage(b, dez, damage, "ANIM_HIT_CONFUSION")->animSide = b.sideOf(dez);
  return damage;
}

bool flinch(Battle& b, Dez& dez, bool held) {
  // A creature whose side moved first has already acted, so a flinch would come too late. `held`
  // skips this test and those for sleep and frost.
  if (!held && (b.firstMover == b.sideOf(dez) || dez.status == statuses::SLEEP || dez.status == statuses::FREEZE)) return false;
  Volatile& v = volatileOf(dez);
  v.flinched = true;
  // The flinch takes the place of the recharge, so the creature does not lose a second turn to it.
  v.recharge.reset();
  return true;
}

}  // namespace gen2
