// Riding up a waterfall, and being carried down by it.
#include "gen3/creatures/field_moves.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"

namespace gen3 {

bool Travel::onWaterfall() const {
  const PlayerState& avatar = *field_.game.player;
  return FieldMoves::isWaterfallBehavior(field_.collision->behavior(avatar.cellX, avatar.cellY));
}

// Only notes the ride and locks the field; `updateWaterfall` moves the player once `delay` calls
// have passed.
void Travel::rideWaterfall(std::string_view dir, int delay) {
  field_.lock();
  waterfall_ = Waterfall{.dir = std::string(dir), .wait = delay};
}

// Whether the fall at `at` can carry a surfing player to the cell below.
static bool canRideDown(const Field& field, Cell at) {
  const PlayerState& avatar = *field.game.player;
  return field.collision->canEnter(at.x, at.y + 1, {.surfing = true, .from = at, .dir = "down", .elevation = avatar.currentElevation});
}

// Does one of two things on each call: it continues a ride begun by `rideWaterfall`, or it lets a
// fall carry an idle surfing player down by one cell.
void Travel::updateWaterfall() {
  constexpr int SLOW = 32, MOST_STEPS = 64;
  PlayerState& avatar = *field_.game.player;
  Player& player = *field_.player;
  if (waterfall_) {
    if (waterfall_->wait > 0) {
      --waterfall_->wait;
      return;
    }
    if (avatar.moving) return;
    // `started` keeps the ride from ending on the cell below the fall, where it begins. From y = 6
    // up a fall on cells 5 to 3, four steps lead to y = 2, which is no longer a waterfall, and the
    // ride ends. The limit of 64 steps ends a ride that never leaves the fall.
    if ((waterfall_->started && !onWaterfall()) || waterfall_->steps >= MOST_STEPS) {
      waterfall_.reset();
      return field_.unlock();
    }
    waterfall_->started = true;
    ++waterfall_->steps;
    player.forceStep(waterfall_->dir);
    avatar.stepFrames = SLOW;
    return;
  }
  const Cell here{avatar.cellX, avatar.cellY}, below{here.x, here.y + 1};
  if (!avatar.surfing || !onWaterfall() || field_.isLocked() || field_.scriptRunning() || field_.uiBusy() || !canRideDown(field_, here))
    return;
  // A step to the cell below is already what the fall wants. Any other step is cancelled, so the
  // player cannot swim against the current.
  if (avatar.moving && Cell{avatar.targetX, avatar.targetY} == below) return;
  if (avatar.moving) player.cancelStep();
  // Forced steps are used while the next cell is still part of the fall, and a scripted one for
  // the last cell, at its foot.
  if (FieldMoves::isWaterfallBehavior(field_.collision->behavior(below.x, below.y)))
    player.forceStep("down");
  else
    player.scriptStep("down");
}

bool Travel::forcedMovementPending() const {
  const PlayerState& avatar = *field_.game.player;
  if (waterfall_ || !avatar.surfing) return false;
  // During a step the target counts, so buttons are already ignored while the player moves onto
  // the fall.
  const Cell at = avatar.moving ? Cell{avatar.targetX, avatar.targetY} : Cell{avatar.cellX, avatar.cellY};
  return FieldMoves::isWaterfallBehavior(field_.collision->behavior(at.x, at.y)) && canRideDown(field_, at);
}

}  // namespace gen3
