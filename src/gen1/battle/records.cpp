/*
 * Converts a battle phase to and from its name, passes the field names of the battle's structs to
 * `FIELDS`, and looks up a battler's current types. The phase conversion lets generic code that
 * works with `Value` handle the enum as text. The type lookup reads `curTypes`, the battler's own
 * list in this battle, so it follows changes to that list.
 */
#include "gen1/battle/battle_state.hpp"

namespace base {
// The position in this array is the numeric value of the phase, in both directions, so the names
// must stay in the order of the `BattlePhase` enumerators.
static constexpr std::string_view PHASES[] = {"intro", "messages", "menu", "moveSelect", "mimicSelect"};

Value As<gen1::BattlePhase>::get(gen1::BattlePhase phase) { return PHASES[size_t(phase)]; }
// An unknown name returns false and leaves `phase` as it was. A known one becomes its index:
// "menu" is found at position 2 and gives `BattlePhase(2)`.
bool As<gen1::BattlePhase>::set(gen1::BattlePhase& phase, const Value& name) {
  const auto at = std::find(std::begin(PHASES), std::end(PHASES), name.text());
  if (at == std::end(PHASES)) return false;
  phase = gen1::BattlePhase(at - std::begin(PHASES));
  return true;
}
}  // namespace base

namespace gen1 {

FIELDS(Gen1Battler, dez, def, name, isPlayer, badges, badgeBoosts, statuses, shownHP, shownPx, shownStatus, sleepTurns, stages, curStats,
       curTypes, curMoves, confusedTurns, disabledSlot, disabledTurns, trappingTurns, trapDamage, thrashTurns, bideTurns, bideDamage,
       boundTurns, substituteHP, toxicCounter, critBaseSpeed, focusEnergy, leechSeeded, lightScreen, reflect, mist, hazeStatReset,
       xAccuracy, chargeReady, invulnerable, mustRecharge, thrashAnnounced, flinched, skipMove, substitutePending, residualDone, fainted,
       faintQueued, trapMove, lastMove, trapHitSfx, charging, thrashMove, rageMove, statusPenaltyStacks, statusPenaltyDivs,
       badgeExtraBoosts, aiLayer2, rawStats, drainFloor, drainHold, drainCycles, drainRoundUp, draining)
FIELDS(BattleSide, index, battlers, screens, hazards, tokens)
FIELDS(BattleField, weather, tokens, sides)
FIELDS(BattleAction, special, item, index)
FIELDS(BattleState, screenId, name, isOpaque, isMenu, isBattle, data, kind, ruleset, draws, phase, oppClass, partyIndex, trainer,
       enemyAIMods, aiUses, dead, playerRan, noCatch, kivDollEscape, isGymLeader, result, payDay, endBattleText, endBattleSound,
       endBattleSoundPage, opponentName, musicKind, introText, checkpointOrigin, checkpointScriptContinuation, player, enemy, enemyParty,
       playerParty, enemyIndex, playerPartyIndices, sides, field, participants, leveledUp, lastDamage, lastSwitchInEnemyHP, sideToxic,
       ghost, scopeReveal, demo, mentorDemo, demoFails, demoName, lastBall, lockedBall, ghostReveal, demoTimer, safariCatchRate, baitFactor,
       escapeFactor, runAttempts, safari, menuIndex, moveIndex, playerMoveListIndex, moveSwapIndex, turnCount, mimicIndex,
       enemyActionForced, evolutionsChecked, followerMoodChecked, waitFrames, frame)

bool Gen1Battler::hasType(std::string_view type) const {
  // The list counts from 1. A battler whose `curTypes` holds no table has no type, so the answer
  // is false.
  const Table* types = curTypes.table();
  for (size_t i = 1; types && i <= types->length(); ++i)
    if (types->get(double(i)) == type) return true;
  return false;
}

}  // namespace gen1
