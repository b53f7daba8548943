// State that lasts only while a creature is on the field: how it is cleared, and how copied moves, types and shapes are undone.
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// Writes these five values into the existing object, so other holders of `to` see them. If either
// side is null, nothing changes.
void copyStats(const Ref<Stats>& from, const Ref<Stats>& to) {
  if (!from || !to) return;
  for (int Stats::*stat : {&Stats::attack, &Stats::defense, &Stats::speed, &Stats::specialAttack, &Stats::specialDefense})
    (*to).*stat = (*from).*stat;
}

bool restoreMimickedMoves(Dez& dez) {
  if (!dez.volatiles || !dez.volatiles->mimicMoves) return false;
  // The exchange empties the saved list, so a second call returns false and leaves the moves
  // alone.
  dez.moves = std::exchange(dez.volatiles->mimicMoves, nullptr);
  return true;
}

bool untransform(Dez& dez) {
  if (!dez.volatiles || !dez.volatiles->preTransform) return false;
  // Taken out of the volatiles first, which also marks the creature as no longer transformed for
  // later calls.
  Ref<PreTransform> own = std::exchange(dez.volatiles->preTransform, nullptr);
  dez.species = own->species;
  dez.types = own->types;
  dez.moves = own->moves;
  dez.shiny = own->shiny;
  copyStats(own->stats, dez.stats);
  dez.volatiles->transformed.reset();
  // With this override empty, battlerTypes goes back to the species' types.
  dez.volatiles->types = {};
  dez.volatiles->transformDvs = nullptr;
  return true;
}

// Reports the shape now shown together with the species underneath; without a transformation it
// emits nothing and returns false.
bool pinIdentity(Battle& b, Dez& dez) {
  if (!dez.volatiles || !dez.volatiles->preTransform) return false;
  auto event = emit(b, "identity", b.sideOf(dez));
  event->dez = Ref<Dez>(&dez);
  event->species = dez.species;
  event->partySpecies = dez.volatiles->preTransform->species;
  return true;
}

void clearVolatile(Battle& b, Dez* dez) {
  if (!dez) return;
  // Must come before untransform: a move copied after transforming set aside the borrowed list,
  // and restoring that last would overwrite the creature's own moves.
  restoreMimickedMoves(*dez);
  untransform(*dez);
  dez->volatiles = nullptr;
  // A creature on the bench ends nobody's attraction.
  if (b.player != dez && b.enemy != dez) return;
  for (const Ref<Dez>& one : {b.player, b.enemy})  // attraction ends when either battler leaves
    if (one && one->volatiles) one->volatiles->attract.reset();
}

void clearAllVolatiles(Battle& b) {
  for (Table* party : {b.party.get(), b.enemyParty.get()})
    for (int place = 1; place <= int(party->length()); ++place) clearVolatile(b, Dez::at(*party, place).get());
  // Also reaches a battler that is in neither party list. One already cleared has no volatiles
  // left to undo.
  clearVolatile(b, b.player.get());
  clearVolatile(b, b.enemy.get());
}

// Places count from 1. With duplicates the first one wins, and the result points at the creature's
// own entry.
MoveEntry* findMove(const Dez& dez, std::string_view id) {
  for (int place = 1; place <= dez.moveCount(); ++place)
    if (MoveEntry* move = dez.move(place); move && move->id == id) return move;
  return nullptr;
}

bool hasUsableMoves(const Dez& dez) {
  for (int place = 1; place <= dez.moveCount(); ++place)
    if (MoveEntry* move = dez.move(place); move && move->pp > 0 && !moveDisabled(dez, move->id)) return true;
  return false;
}

// A type change in battle comes first, then the species' table, then the types stored on the
// creature.
Value battlerTypes(const Battle& b, const Dez& dez) {
  if (dez.volatiles && dez.volatiles->types.isTable()) return dez.volatiles->types;
  Value ofSpecies = b.speciesDef(dez)["types"];
  return ofSpecies.isTable() ? ofSpecies : dez.types;
}

std::string partySpecies(const Dez& dez) { return Dez::ownSpecies(dez); }

// Returns the live list, not a copy. If there is none, an empty one is stored first, so that
// additions are kept.
Ref<Table> partyMoves(Dez& dez) {
  Volatile* v = dez.volatiles.get();
  // The transformation first: a transformed creature that copied a move has set aside a list that is not its own either.
  if (v && v->preTransform) return v->preTransform->moves ? v->preTransform->moves : v->preTransform->moves = table();
  if (v && v->mimicMoves) return v->mimicMoves;
  return dez.moves ? dez.moves : dez.moves = table();
}

// Drops moves that run over several turns; rage and recharge are left as they are.
void cancelMove(Volatile& v) {
  v.bideTurns.reset();
  v.bideStored.reset();
  v.bideMove.reset();
  v.rampageMove.reset();
  v.rampageTurns.reset();
  v.chargeMove.reset();
  v.vanished.reset();
  v.rolloutLock.reset();
  v.rampMove.reset();
  v.rampCount.reset();
}

}  // namespace gen2
