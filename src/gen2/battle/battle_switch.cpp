// Switches of the player's creatures, and what every send-out does on either side.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// Refuses an empty place, a fainted creature and the one already out, before anything has changed.
// Otherwise it replaces the active creature first and then lets the send-out effects act on the
// new one.
bool switchPlayer(Battle& b, int index) {
  Ref<Dez> incoming = Dez::at(*b.party, index), outgoing = b.player;
  if (!incoming || incoming->hpLeft() <= 0 || incoming == outgoing) return false;
  // This runs while `b.player` is still the outgoing creature, and only if that one can still
  // stand.
  if (outgoing && outgoing->hpLeft() > 0) pursuitSwitch(b, *outgoing, b.pendingEnemyMove);
  clearVolatile(b, outgoing.get());
  clearVolatile(b, incoming.get());
  // `settleFaints` compares `faintAnnounced` with the active creature, so a stale entry would hide
  // a new faint of a creature that comes back.
  b.faintAnnounced = b.participantsCleared = nullptr;
  b.pendingSwitch = false;
  b.player = incoming;
  b.playerIndex = index;
  b.participants->set(index, true);
  b.stages->player = make<Stages>();
  // The send is emitted before the spikes, so the screen shows the creature arriving before it is
  // hurt.
  emitSend(b, incoming, b.game.strings("Go! %s!", dezName(incoming.get())));
  emitSwitched(b, incoming, outgoing);
  breakTrapsOnSend(b, *incoming);
  checkAmuletCoin(b, *incoming);
  spikesDamage(b, *incoming);
  if (b.pendingEnemySwitch && b.pendingEnemyIndex && !b.linkBattle)  // both have fainted
    sendReplacement(b, sides::ENEMY, *std::exchange(b.pendingEnemyIndex, std::nullopt), true);
  return true;
}

// --- after a faint

static bool sendEnemy(Battle& b, int index, bool noOffer) {
  Ref<Dez> incoming = Dez::at(*b.enemyParty, index), outgoing = b.enemy;
  // `index` is reassigned together with the creature, so that `enemyIndex` below names the one
  // really sent.
  if (!incoming || !incoming->able()) incoming = Dez::at(*b.enemyParty, index = firstHealthy(*b.enemyParty));
  if (!incoming) return false;
  b.pendingEnemySwitch = false;
  b.pendingEnemyIndex.reset();
  clearVolatile(b, outgoing.get());
  b.enemy = incoming;
  b.enemyIndex = index;
  clearVolatile(b, incoming.get());
  b.stages->enemy = make<Stages>();
  emitSend(b, incoming, sentOutText(b, b.trainer["name"].text("Foe"), *incoming))->replacement = !noOffer;
  emitSwitched(b, incoming, outgoing);
  breakTrapsOnSend(b, *incoming);
  spikesDamage(b, *incoming);
  return true;
}

bool sendReplacement(Battle& b, std::string_view side, int index, bool noOffer) {
  if (side == sides::ENEMY) return sendEnemy(b, index, noOffer);
  Ref<Dez> incoming = Dez::at(*b.party, index);
  if (!incoming || !incoming->able()) index = firstHealthy(*b.party);
  // Index 0 means that nobody is left to send.
  return index && switchPlayer(b, index);
}

// This loops because a replacement can faint on arrival: with 5 of 40 HP, spikes take 40 / 8 = 5
// and it is down at once. Faints already announced don't count again, which lets the loop end.
void settleFaints(Battle& b) {
  auto newlyDown = [&] {
    return (b.enemy->hpLeft() <= 0 && b.enemyFaintAnnounced != b.enemy) || (b.player->hpLeft() <= 0 && b.faintAnnounced != b.player);
  };
  while (b.player && b.enemy && !b.over && newlyDown()) resolveFaints(b, !b.mirrored);
}

// The result says whether a creature was sent, not whether it is still standing after the faints
// are settled.
bool forcedReplacement(Battle& b, std::string_view side, int index, bool noOffer) {
  bool sent = sendReplacement(b, side, index, noOffer);
  settleFaints(b);
  return sent;
}

// Only the creature that comes in now takes part against the new enemy.
bool shiftSwitch(Battle& b, int index) {
  // The list is cleared first because `switchPlayer` adds the newcomer to it; after a refusal it
  // has to be rebuilt.
  b.participants->clear();
  bool switched = switchPlayer(b, index);
  if (!switched) resetParticipants(b);
  settleFaints(b);
  return switched;
}

// Either side's state can lock: the creature's own running wrap count, or the opponent's hold on
// it. A missing creature locks nothing.
bool switchLocked(const Battle& b, std::string_view side) {
  const Ref<Dez> dez = b.active(side), opponent = b.active(sides::other(side));
  const Volatile *own = dez ? dez->volatiles.get() : nullptr, *other = opponent ? opponent->volatiles.get() : nullptr;
  return (own && own->wrapCount.value_or(0) > 0) || (other && other->trapsTarget.value_or(false));
}

// --- every send-out

void breakTrapsOnSend(Battle& b, const Dez& incoming) {
  // Wraps end on both sides, but the newcomer keeps its own `trapsTarget`; only the hold of the
  // one facing it is dropped.
  for (const Ref<Dez>& dez : {b.player, b.enemy}) {
    if (!dez || !dez->volatiles) continue;
    dez->volatiles->wrapCount.reset();
    dez->volatiles->wrapMove.reset();
    dez->volatiles->wrapMoveId.reset();
    if (dez != &incoming) dez->volatiles->trapsTarget.reset();
  }
  clearCounterMoves(b, incoming);
}

void clearCounterMoves(Battle& b, const Dez& incoming) {
  Ref<Dez> other = b.opponentOf(incoming);
  if (!other || !other->volatiles) return;
  Volatile& v = *other->volatiles;
  // With no last move there is nothing to set aside, and the value kept earlier survives.
  if (v.lastMove) v.lastMoveKept = std::exchange(v.lastMove, std::nullopt);
}

void spikesDamage(Battle& b, Dez& dez) {
  if (!b.spikes->of(b.sideOf(dez)) || dez.hpLeft() <= 0 || lists(battlerTypes(b, dez), types::FLYING)) return;
  // An eighth of the maximum, rounded down but at least 1: 100 HP lose 12, and 7 HP lose 1.
  int damage = std::max(1, maxHpOf(dez, 8) / 8);
  say(b, "%s is hurt by SPIKES!", battlerName(b, &dez));
  payHp(b, dez, damage);
}

}  // namespace gen2
