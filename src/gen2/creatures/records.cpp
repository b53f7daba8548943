/*
 * Names, for the creature and the records it is made of, the data members that belong to each
 * record. The structs themselves stand in the headers, so a member that is added, renamed or
 * removed there needs the same change here.
 */
#include "gen2/creatures/dez.hpp"

namespace gen2 {

// Static members such as `IS_DATA` or `StatExp::MAX` belong to the type and not to one record, so
// they have no entry.
FIELDS(MoveEntry, id, pp, maxPp, ppUps)
FIELDS(Dvs, attack, defense, speed, special, specialAttack, specialDefense, hp)
FIELDS(StatExp, hp, attack, defense, speed, special, specialAttack, specialDefense)
FIELDS(Stats, hp, attack, defense, speed, specialAttack, specialDefense)
FIELDS(PreTransform, species, types, moves, shiny, stats)
FIELDS(Volatile, chargeMove, rampageMove, rolloutLock, rampMove, bideMove, rampageTurns, rampCount, bideTurns, bideStored, vanished,
       recharge, curled, flinched, protect, endure, justFrozen, protectCount, tookThisTurn, tookKind, substitute, rageCount, perish,
       toxicKept, destinyBond, rage, focusEnergy, xAccuracy, mist, minimized, confuseCount, disabledTurns, encoreTurns, wrapCount, disabled,
       encore, wrapMove, wrapMoveId, lockOn, identified, attract, nightmare, cursed, leechSeed, trapsTarget, types, transformed,
       preTransform, transformDvs, mimicMoves, lastMove, lastMoveKept, usedMoves, turnsTaken)
FIELDS(Dez, species, name, nickname, level, experience, dvs, statExp, kivrus, stats, hp, maxHp, types, moves, item, status, statusTurns,
       toxicCounter, happiness, isEgg, caughtLevel, caughtTime, caughtLocation, caughtByGender, shiny, gender, formLetter, ot, otName, otId,
       traded, partySpecies, volatiles)

}  // namespace gen2
