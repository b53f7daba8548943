/*
 * Ties the fields of a battler to their names, and answers which moves and stats it fights with.
 * Reads prefer the temporary layer in `battleMoves` and fall back to the creature in the party.
 * `ensureBattleMoves` creates that layer from deep copies, so it must be called before a change
 * that the creature shouldn't keep. `drop` releases the references between battlers at the end of
 * a battler's life.
 */
#include "gen3/battle/battler.hpp"

namespace gen3 {

// `permanent` and `sketched` of `OwnMoves` are not in its list, so they aren't reached by name
// through it.
FIELDS(Stages, attack, defense, speed, spAtk, spDef, accuracy, evasion)
FIELDS(OwnMoves, moves, pp, species, attack, defense, speed, spAtk, spDef, ivs)

int& Stages::operator[](Stat stat) {
  // The order must match `enum class Stat`, whose value is the index: `Stat::Speed` is 2 and picks
  // the third entry. The result can be written to, and nothing here holds it within `LIMIT`.
  static constexpr int Stages::*ALL[] = {&Stages::attack, &Stages::defense,  &Stages::speed,  &Stages::spAtk,
                                         &Stages::spDef,  &Stages::accuracy, &Stages::evasion};
  return this->*ALL[size_t(stat)];
}

// Each pair is another name and then the real field; several names may lead to one field. The
// header declares the array with 21 entries, so a new pair needs that number raised as well.
constexpr Alias Gen3Battler::ALIASES[] = {{"partyDez", "dez"},
                                          {"abilityId", "ability"},
                                          {"heldItem", "item"},
                                          {"lastMove", "lastMoveId"},
                                          {"uproar", "expUproarTurns"},
                                          {"recharge", "expMustRecharge"},
                                          {"leechSeed", "expSeeded"},
                                          {"expLeechSeed", "expSeeded"},
                                          {"wrapped", "expTrapTurns"},
                                          {"expWrapped", "expTrapTurns"},
                                          {"escapePrevention", "expTrapped"},
                                          {"meanLook", "expTrapped"},
                                          {"rooted", "expIngrain"},
                                          {"ingrain", "expIngrain"},
                                          {"cursed", "expCursed"},
                                          {"foresight", "expIdentified"},
                                          {"yawnTurns", "expYawnTurns"},
                                          {"torment", "expTormented"},
                                          {"destinyBond", "expDestinyBond"},
                                          {"chargedUp", "expCharged"},
                                          {"stockpile", "expStockpile"}};

// A new field must be added here as well as in the header to be reachable by name. `modFainted` is
// not in the list.
FIELDS(Gen3Battler, id, side, dez, battleMoves, partyIndex, participants, species, type1, type2, ability, expTracedAbility, item, stages,
       fainted, zeroed, isFirstTurn, transformed, expTransform, status, toxicCounter, sleepTurns, confusionTurns, modStatus, modStatusState,
       expNightmare, expCursed, expSeeded, expInfatuated, expTrapped, expTormented, expIdentified, expSeedSource, expInfatuatedWith,
       expTrappedBy, expTrapSource, expBideTarget, expInfatuatedBy, expLockedOnBy, expTrapTurns, expTrapMove, expTauntedTurns, expYawnTurns,
       expDisabledMove, expDisableTurns, expEncoreMove, expEncoreSlot, expEncoreTurns, expPerishTurns, expLockedOn, expLockedOnById,
       perishSong, expFocusEnergy, focusEnergy, expIngrain, expFlashFire, expGrudge, expImprison, expDestinyBond, minimized, defenseCurl,
       mudSport, waterSport, rage, substituteHP, expCharged, expStockpile, expProtectStreak, expTruantCounter, expWeatherFormForm,
       expUsedHeldItem, expKnockedOff, expFocusBanded, expIntimidatePending, expIntimidated, expTracePending, expTraced, expLockedMove,
       expLockedSlot, twoTurnMove, twoTurnTarget, bideTurns, expBideDamage, expRampageTurns, expUproarTurns, expRolloutTimer, expFuryCutter,
       expRechargeTurns, choicedMove, semiInvulnerable, expMustRecharge, lastMoveId, expLastResulting, expLastPrinted, expLastTakenMove,
       expLastLandedMove, expLastHitByType, expLastHitById, expProtected, expEnduring, expHelpingHand, expMagicCoat, expSnatch, flinched,
       expMovedThisTurn, expUnableToMove, expLightningRodRedirected, statLoweredMsg, expTurnOrder, lastPhysicalDamageTaken,
       lastSpecialDamageTaken, lastPhysicalById, lastSpecialById, expHurtById, expHurtBy, damageTakenThisTurn, faintAnnounced, expGiven,
       dunlowResultFaint, faintFriendship, enigmaBerry, linkPeer)

int Gen3Battler::slotOf(int move) const {
  // The lowest slot wins if a move is there twice. Asking for move 0 finds the first empty slot.
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (this->move(slot) == move) return slot;
  return 0;
}

// Each stat falls back on its own. A layer made only for a copied move has no stats, so with its
// attack absent and the creature's at 120 the answer is 120. Without a creature, and for accuracy
// and evasion, it is 0.
int Gen3Battler::stat(Stat stat) const {
  if (!dez) return 0;
  const OwnMoves* own = battleMoves.get();
  switch (stat) {
    case Stat::Attack:
      return own ? own->attack.value_or(dez->attack) : dez->attack;
    case Stat::Defense:
      return own ? own->defense.value_or(dez->defense) : dez->defense;
    case Stat::Speed:
      return own ? own->speed.value_or(dez->speed) : dez->speed;
    case Stat::SpAtk:
      return own ? own->spAtk.value_or(dez->spAtk) : dez->spAtk;
    case Stat::SpDef:
      return own ? own->spDef.value_or(dez->spDef) : dez->spDef;
    default:
      return 0;
  }
}

OwnMoves& Gen3Battler::ensureBattleMoves() {
  if (battleMoves) return *battleMoves;
  battleMoves = make<OwnMoves>();
  // Deep copies keep later edits out of the party's record. A missing creature or list gives an
  // empty list, so the layer has both tables from the start. Its stats stay absent.
  battleMoves->moves = dez && dez->moves ? deepCopy(dez->moves).table() : list();
  battleMoves->pp = dez && dez->pp ? deepCopy(dez->pp).table() : list();
  return *battleMoves;
}

// Only the references go; flags such as `expInfatuated` keep their values.
void Gen3Battler::drop() { expSeedSource = expInfatuatedWith = expTrappedBy = expTrapSource = expBideTarget = nullptr; }

}  // namespace gen3
