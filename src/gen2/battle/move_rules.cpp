// Rules of single moves that reach beyond their own turn: delayed hits, kicks that miss, hits on a creature that is switched out, counters.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

// Notes which side moved last. For COUNTER and its like also the last damage, if this move may return it.
void noteMove(Battle& b, Dez& user, Dez& target, const Value& def) {
  // Must run for each move in order, since a counter reads what the previous call stored; the turn
  // and side are therefore overwritten only at the end.
  std::string_view side = b.sideOf(user), others = sides::other(side);
  if (std::string_view kind = Effects::counters(def["effect"].text()); !kind.empty()) {
    Value last = b.moveDef(volatileOf(target).lastMove.value_or(""));
    // The other side must have moved before this one: either it is the recorded first side, or,
    // without such a record, it made the last noted move in this same turn.
    bool second = b.moveRuleFirstSide ? *b.moveRuleFirstSide == others : b.moveRuleLastTurn == b.turn && b.moveRuleLastSide == others;
    // To be returned, the target's last move needs power, another effect than this one, and the
    // physical or special kind that this counter answers. The target must also not be immune to
    // the counter's own type. Otherwise the amount is 0.
    bool answers = last["power"].whole() > 0 && !(last["effect"] == def["effect"]) && second &&
                   Damage::isPhysical(b.typeChart()["types"], last["type"].text()) == (kind == "physical") &&
                   typeMultiplierAgainst(b, def["type"].text(), target) != 0;
    volatileOf(user).tookThisTurn = answers ? b.moveRuleLastDamage : 0;
    volatileOf(user).tookKind = kind;
  }
  b.moveRuleLastTurn = b.turn;
  b.moveRuleLastSide = side;
}

// --- a hit that comes two turns later, on the creature that is there by then

static void futureSight(const MoveUse& m) {
  Battle& b = m.b;
  // One pending hit per side, kept by the side of the user, so a second use fails until the first
  // has struck.
  Ref<FutureSight>& pending = b.moveRuleFutureSight->of(b.sideOf(m.user));
  if (pending) {
    b.moveRuleLastDamage = 0;
    return failText(b, m.user, m.target, "ButItFailedText");
  }
  DamageRequest r;
  r.level = m.user.level;
  r.power = m.def["power"].whole();
  r.moveType = m.def["type"].text();
  r.types = b.typeChart()["types"];
  fillSide(b, m.user, *r.attacker);
  fillSide(b, m.target, *r.defender);
  r.itemBoostPercent = typeBoostPercent(heldEffect(b, m.user, "damage"), r.moveType);
  r.attackDoubled = holdsOwnItem(m.user, items::LIGHT_BALL);
  r.metalPowder = holdsOwnItem(m.target, items::METAL_POWDER);
  r.screen = screenActive(b, m.target, false);
  r.reflectOverflowFixed = reflectOverflowFixed(b);
  // The damage is fixed now from both creatures' present values, but without the random part,
  // which `tickFutureSight` applies when the hit lands.
  r.noVariation = true;
  pending = make<FutureSight>();
  pending->damage = Damage::calc(r, b.game.services.versions.active()).amount;
  moveText(b, "ForesawAttackText", m.user, &m.target);
}

void tickFutureSight(Battle& b, Dez& dez) {
  std::string_view side = b.sideOf(dez);
  Ref<FutureSight>& pending = b.moveRuleFutureSight->of(side);
  if (!pending || --pending->count > 1) return;
  // The pending hit is cleared before anything can end the function, so the side may use the move
  // again even if this one misses or finds a fainted target.
  int damage = std::exchange(pending, nullptr)->damage;
  b.moveRuleLastDamage = 0;
  Ref<Dez> striker = b.active(side), target = b.active(sides::other(side));
  if (target->hpLeft() <= 0) return;

  moveText(b, "BattleText_TargetWasHitByFutureSight", *striker, target.get());
  // `random(39)` gives 0 to 38, added to the lowest factor. Damage of 0 or 1 is left as it is.
  if (damage >= 2) damage = damage * (Damage::MIN_VARIATION + b.random(39)) / Damage::MAX_VARIATION;
  // `consumeLockOn` stands first so that it is called in any case, even if `xAccuracy` alone would
  // make the hit sure.
  bool sure = consumeLockOn(*target) || volatileOf(*striker).xAccuracy.value_or(false);
  bool isProtected = volatileOf(*target).protect.value_or(false);
  if (isProtected || (vanished(*target) && !sure) || (!sure && !accuracyRoll(b, b.moveDef(moves::FUTURE_SIGHT), *striker, *target)))
    return moveText(b, isProtected ? "ItFailedText" : "ButItFailedText", *striker, target.get());
  dealDamage(b, *striker, *target, damage, {.checkFaint = true});
  // Cleared again after the hit, so that `noteMove` does not offer this damage to a counter.
  b.moveRuleLastDamage = 0;
}

// --- JUMP KICK and PURSUIT

void jumpKickCrash(Battle& b, Dez& user, const Damage& hit) {
  // Against an immune target there is no crash. Otherwise the user loses an eighth of the damage
  // the kick would have done: 100 gives 12, and 5 gives the minimum of 1.
  if (hit.info.effectiveness == 0) return;
  int crash = std::max(1, hit.amount / 8);
  user.hp = std::max(0, user.hpLeft() - crash);
  if (b.moveEvent) b.moveEvent->animParam = 1;
  moveText(b, "CrashedText", user);
  emitDamage(b, user, crash);
}

// Returns true once PURSUIT has been used up for this switch, even if `canAct` kept the striker
// from moving; false if the move is another one or the side's chance is spent.
bool pursuitSwitch(Battle& b, Dez& outgoing, const std::optional<std::string>& move) {
  if (!move || !(b.moveDef(*move)["effect"] == effects::EFFECT_PURSUIT)) return false;
  Ref<Dez> striker = b.opponentOf(outgoing);
  int& spent = b.moveRulePursuitSpent->of(b.sideOf(*striker));
  if (spent == b.turn) return false;
  // Holds the number of the turn, so it needs no reset. It is set before the move is made, which
  // limits each side to one such strike per turn.
  spent = b.turn;
  // Set only while the strike runs, so that code called from `useMove` can tell that the target is
  // leaving.
  b.moveRuleSwitching = b.sideOf(outgoing);
  if (canAct(b, *striker, *move)) useMove(b, *striker, outgoing, *move);
  b.moveRuleSwitching.reset();
  if (outgoing.hpLeft() > 0) return true;
  if (b.player != &outgoing) {
    announceEnemyFaint(b);
    return true;
  }
  b.participants->set(b.playerIndex, {});  // a fainted creature gets no share
  announcePlayerFaint(b, true);
  return true;
}

static constexpr MoveRow LATE_MOVES[] = {{effects::EFFECT_FUTURE_SIGHT, futureSight}};
std::span<const MoveRow> lateMoves() { return LATE_MOVES; }

}  // namespace gen2
