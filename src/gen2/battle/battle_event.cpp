/*
 * Hands `FIELDS` the member names of the battle's event and action records; each data member that
 * the header declares for them is listed.
 */
#include "gen2/battle/battle_event.hpp"

namespace gen2 {

FIELDS(Gen2BattleEvent, kind, side, text, sfx, moveAnim, waitSfx, textPause, dropSub, amount, hp, maxHp, level, experience, index,
       effectiveness, critical, anim, animSide, animMove, stats, stat, weather, stages, status, move, moveName, afterAnim, wasVanished,
       missed, deferAnim, animDelay, animParam, dez, species, from, partySpecies, replacement, cleared, award)
FIELDS(Gen2BattleAction, kind, move, index, item, target)

}  // namespace gen2
