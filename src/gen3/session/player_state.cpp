/*
 * Registers the members of the two records that the `FIELDS` macro covers, so a member added in
 * the header has to be entered here to be covered.
 */
#include "gen3/session/player_state.hpp"

namespace gen3 {

// `stepDone` is the one member of `PlayerState` that is left out: it is a callback, while the
// others hold data.
FIELDS(PlayerState, cellX, cellY, targetX, targetY, prevCellX, prevCellY, px, py, facing, moveDir, facingLocked, moving, progress,
       stepFrames, running, jumping, surfing, surfHopping, dismounting, underwater, biking, bikeType, spinning, animDisabled, boulderPush,
       fishing, flyRide, elevation, currentElevation, spriteXOffset, spriteYOffset, oamPriority, fixedPriority, subpriority, hideReflection,
       visible, fieldMoveAnim, fieldMoveTotal, fieldMoveKind, acroAnim, stepAnim, animClock)

FIELDS(ObjectEvent, localId, def, cellX, cellY, targetX, targetY, px, py, moving, facing, elevation, graphicsId, frozen, scriptBusy,
       visible, hidden, invisible, passable, fadeIn, foreignMap, virtualId, stepFlip, customFrame, raiseX, raiseY, bowFrames, raiseHand,
       fixedClass, hideReflection, fixedPriority, subpriority, disguise, berryTree, jumpArc, sprite)

}  // namespace gen3
