// Moves that a creature is bound to, and running away.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/creatures/roaming.hpp"

namespace gen2 {

// --- forced and usable moves

std::optional<std::string> lockedInMove(const Dez& dez) {
  // The three locks are read in a fixed order: a charging move first, then a rolling one, then a
  // rampage.
  if (!dez.volatiles) return {};
  const Volatile& v = *dez.volatiles;
  if (v.chargeMove) return v.chargeMove;
  if (v.rolloutLock) return v.rolloutLock;
  // A `rampageMove` left behind with no turns to go does not count as a lock.
  return v.rampageTurns.value_or(0) > 0 ? v.rampageMove : std::nullopt;
}

std::optional<std::string> fightLockedMove(const Dez& dez) {
  return dez.volatiles && dez.volatiles->bideTurns ? dez.volatiles->bideMove : std::nullopt;
}

// Not a plain query: an encore whose move is gone or out of PP is ended here, so asking can change
// the creature.
std::optional<std::string> encoredMove(Dez& dez) {
  if (!dez.volatiles || !dez.volatiles->encore) return {};
  const MoveEntry* move = findMove(dez, *dez.volatiles->encore);
  if (move && move->pp > 0) return move->id;
  dez.volatiles->encore.reset();
  dez.volatiles->encoreTurns.reset();
  return {};
}

// While a lock from `lockedInMove` holds, the encore is not looked at, so a spent one stays until
// a later call. Bide comes last and gives way to an encore.
std::optional<std::string> forcedMove(Dez& dez) {
  if (auto move = lockedInMove(dez)) return move;
  if (auto move = encoredMove(dez)) return move;
  return fightLockedMove(dez);
}

void cancelBide(Dez& dez) {
  if (!dez.volatiles) return;
  dez.volatiles->bideTurns.reset();
  dez.volatiles->bideStored.reset();
  dez.volatiles->bideMove.reset();
}

bool moveDisabled(const Dez& dez, std::string_view move) { return dez.volatiles && dez.volatiles->disabled == move; }

// The result may be empty, for instance when the encored move is also disabled. Callers have to
// handle that.
std::vector<Ref<MoveEntry>> usableMoves(Dez& dez) {
  auto forced = forcedMove(dez), locked = lockedInMove(dez);
  if (!locked) locked = fightLockedMove(dez);
  std::vector<Ref<MoveEntry>> usable;
  for (int place = 1; place <= dez.moveCount(); ++place) {
    MoveEntry* move = dez.move(place);
    if (!move || (forced && move->id != *forced)) continue;
    // A locked move stays usable with 0 PP or while disabled, so a charged move that took the last
    // PP can still be finished. An encored move gets no such exemption.
    if (locked == move->id || (move->pp > 0 && !moveDisabled(dez, move->id))) usable.emplace_back(move);
  }
  return usable;
}

// --- the player runs

static bool noEscapeBattleType(const Battle& b) {
  return b.battleType == BATTLETYPE_FORCESHINY || b.battleType == BATTLETYPE_TRAP || b.battleType == BATTLETYPE_SHRINE ||
         b.battleType == BATTLETYPE_BEAST;
}

// `runRefused` tells a flat refusal from a lost roll, since `tryRun` returns false for both.
static bool refuse(Battle& b, std::string_view line) {
  say(b, line);
  b.runRefused = true;
  return false;
}

static bool runRollVanilla(Battle& b, int own, int other) {
  if (own >= other) return true;
  // With speeds 40 and 100 the first attempt gives 40 * 32 / 25 + 30 = 81 chances in 256, the
  // second 111. The inner `max` avoids a division by zero when the other speed is below 4.
  int odds = own * 32 / std::max(1, other / 4) + 30 * std::max(1, b.runAttempts);
  return odds >= 256 || b.random(256) < odds;
}

static bool runRoll(Battle& b, int own, int other) {
  if (!b.game.runtime.wantsHook(events::Hook::BattleRun)) return runRollVanilla(b, own, other);
  events::BattleRun context;
  context.battle = Ref<Battle>(&b);
  context.pSpd = own;
  context.eSpd = other;
  context.attempts = b.runAttempts;
  context.rng = &b.chance;
  // Speeds changed by a hook are bounded before they reach the multiplication by 32.
  auto speed = [](const Value& value, int otherwise) { return std::clamp(value.whole(otherwise), 0, Damage::MOST); };
  return events::ask(b.game.runtime, events::Hook::BattleRun, context,
                     [&](events::BattleRun& c) { return Results(runRollVanilla(b, speed(c.pSpd, own), speed(c.eSpd, other))); })[0]
      .truthy();
}

bool tryRun(Battle& b, std::optional<int> playerSpeed) {
  b.runRefused = false;
  if (noEscapeBattleType(b)) return refuse(b, "Can't escape!");
  if (b.trainer.truthy()) return refuse(b, "No! There's no running from a trainer battle!");
  if (switchLocked(b)) return refuse(b, "Can't escape!");
  // Counted before the roll and after the refusals, so a refused attempt does not improve later
  // odds.
  ++b.runAttempts;
  if (!runRoll(b, playerSpeed ? *playerSpeed : effectiveSpeed(b, *b.player), effectiveSpeed(b, *b.enemy))) {
    say(b, "Can't escape!");
    return false;
  }
  emit(b, "run", {}, b.game.strings("Got away safely!"));
  endBattle(b, "run");
  return true;
}

// --- a wild creature flees

static bool flees(Battle& b, const Dez& dez) {
  Roaming::Flees how = Roaming::flees(b.data, dez.species);
  if (how == Roaming::Flees::Always) return true;
  int roll = b.random(256);  // one roll for both lists
  // A roll below 26 is enough for both lists, 26 to 127 only for `Often`, and from 128 on neither
  // flees.
  return roll < 128 && (how == Roaming::Flees::Often || (roll < 26 && how == Roaming::Flees::Sometimes));
}

// The holds, freeze and sleep are tested before `flees`, so a creature that cannot leave uses up
// no random number.
bool tryEnemyFlee(Battle& b) {
  const Volatile *own = b.player->volatiles.get(), *other = b.enemy->volatiles.get();
  if (!b.wild || (own && own->trapsTarget.value_or(false)) || (other && other->wrapCount.value_or(0) > 0)) return false;
  if (b.enemy->status == statuses::FREEZE || b.enemy->status == statuses::SLEEP || !flees(b, *b.enemy)) return false;
  std::string line = b.game.strings("Wild %s fled!", dezName(b.enemy.get()));
  endBattle(b, "fled");
  emit(b, "run", sides::ENEMY, line);
  return true;
}

}  // namespace gen2
