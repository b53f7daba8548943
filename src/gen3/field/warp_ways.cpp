// How the avatar leaves a map, and how it comes into the next one.
#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/doors.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {

// The escalator covers the larger distance: at a speed of 32, 16 steps move the sprite 32 * 16 /
// 32 = 16 pixels.
static constexpr int STAIR = 12, ESCALATOR = 16;  // steps
static constexpr int STEP = 16;                   // … of a cell on foot
static constexpr int PART = 32;                   // speeds are in 32nds of a pixel

void Warp::play(std::string_view effect) const {
  if (field_.game.audio) field_.game.audio->playSe(effect);
}

// Chooses the animation by asking in a fixed order, and the first match wins. A door counts only
// if the options ask for one and `doors` knows an entry at that cell of the current map.
auto Warp::warpKindFor(const WarpOptions& options) const -> WarpKind {
  const Cell at{options.doorX, options.doorY};
  const PlayerState& avatar = *field_.game.player;
  if (options.door && field_.doors->getDoorEntryAt(field_.game.map.current, at.x, at.y)) return WarpKind::Door;
  // The kinds below animate the avatar where it stands, so a warp cell other than its own gets the
  // plain kind.
  if (at != Cell{avatar.cellX, avatar.cellY}) return WarpKind::Cell;
  const Collision& cells = *field_.collision;
  if (cells.isEscalatorWarp(at.x, at.y)) return WarpKind::Escalator;
  if (cells.isStairWarp(at.x, at.y)) return WarpKind::Stairs;
  if (cells.isExitWarp(at.x, at.y) || !Collision::arrowWarpDir(cells.behavior(at.x, at.y)).empty()) return WarpKind::Mat;
  return WarpKind::Cell;
}

// Blocks the flow until the step is over, so callers can rely on the avatar having arrived.
void Warp::walk(std::string_view dir) {
  field_.player->forceStep(dir);
  until([&] { return !field_.game.player->moving; });
}

// Only starts the animation and does not wait. The caller has to let the frames pass, with `pause`
// or with a slide of the same length.
void Warp::stepOnTheSpot(int frames) { field_.player->startAction({.frames = frames, .walk = "normal"}); }

void Warp::playDeparture(const Journey& journey) {
  PlayerState& avatar = *field_.game.player;
  Doors& doors = *field_.doors;
  // The waits below span many steps; the copy makes `close` get the same map name as `open`.
  const std::string map = field_.game.map.current;
  switch (journey.way) {
    case WarpKind::Cell:
      return;
    case WarpKind::Mat:
      stepOnTheSpot(16);
      return pause(16);
    case WarpKind::Stairs:
      stepOnTheSpot(STAIR);
      return slideAvatar(Collision::stairSpeeds(field_.collision->behavior(journey.from.x, journey.from.y)), STAIR, true);
    case WarpKind::Escalator:
      // Arrival reuses `up_` and does not look at the new cell. The result is dereferenced
      // unchecked, so `journey.from` must be an escalator's cell, as `warpKindFor` found.
      up_ = field_.collision->isEscalatorWarp(journey.from.x, journey.from.y)->escDir == "up";
      escalator_ = true;
      return slideAvatar({0, up_ ? -PART : PART}, ESCALATOR, true);
    case WarpKind::Door:
      doors.open(map, journey.from.x, journey.from.y, {}, {});
      until([&] { return !doors.isBusy(); });
      walk("up");
      // Hidden after the step in and before the door closes; it is still hidden when this method
      // returns.
      avatar.visible = false;
      doors.close(map, journey.from.x, journey.from.y, {}, {});
      until([&] { return !doors.isBusy(); });
  }
}

// Escalator and stairs follow `by`, but a door is looked up at the destination cell, so a
// departure of another kind can still end in a door's arrival.
void Warp::playArrival(const Journey& journey, WarpKind by) {
  if (by == WarpKind::Escalator) {
    // The sign is the reverse of the departure's: after riding up, the sprite starts 16 pixels
    // below its cell and rises to it.
    const Cell speed{0, up_ ? PART : -PART};
    // Set before the fade in, so that the first visible picture already shows the avatar
    // displaced.
    offsetAvatar(speed, ESCALATOR);
    fadeIn();
    slideAvatar(speed, ESCALATOR, false);
  } else if (by == WarpKind::Stairs) {
    const Cell speed = Collision::stairSpeeds(field_.collision->behavior(journey.x, journey.y));
    offsetAvatar(speed, STAIR);
    fadeIn();
    stepOnTheSpot(STAIR);
    slideAvatar(speed, STAIR, false);
  } else if (field_.doors->getDoorEntryAt(journey.map, journey.x, journey.y)) {
    arriveThroughDoor(journey);
  } else {
    fadeIn();
  }
}

void Warp::arriveThroughDoor(const Journey& journey) {
  PlayerState& avatar = *field_.game.player;
  Doors& doors = *field_.doors;
  avatar.visible = false;
  avatar.facing = avatar.moveDir = "down";
  fadeIn();
  doors.open(journey.map, journey.x, journey.y, {}, {});
  until([&] { return !doors.isBusy(); });
  avatar.visible = true;
  // Has to be started before `walk`, which blocks; the delay lets the avatar get out of the
  // doorway first.
  doors.closeAfterDelay(journey.map, journey.x, journey.y, STEP, {.playSound = true}, {});  // behind the avatar
  walk("down");
  until([&] { return !doors.isBusy(); });
  // Comes last because the walk has taken the avatar off the cell that the journey names.
  field_.player->syncSavePosition();
}

void Warp::offsetAvatar(Cell speed, int steps) {
  PlayerState& avatar = *field_.game.player;
  // Sets the offset from the whole distance instead of adding to it, so rounding does not build
  // up. Multiplying first keeps slow speeds alive: 16 * 3 / 32 is 1, whereas 16 / 32 would be 0.
  avatar.spriteXOffset = speed.x * steps / PART;
  avatar.spriteYOffset = speed.y * steps / PART;
}

// Moves the avatar's sprite away from its cell, or back to it.
void Warp::slideAvatar(Cell speed, int steps, bool out) {
  for (int step = 1; step <= steps; ++step) {
    // Inwards the count runs from `steps - 1` down to 0, so the sprite ends exactly on its cell.
    offsetAvatar(speed, out ? step : steps - step);
    Fiber::pause();
  }
}

// Spins the avatar and lifts it out of the picture; with `out` false the same backwards.
void Warp::spin(bool out) {
  // Four steps for each direction make two full turns in 32 steps. The rise begins after step 16
  // and reaches (32 - 16) * 8 = 128 pixels.
  constexpr int STEPS = 32, RISES = 16, SPEED = 8, TURN = 4;
  PlayerState& avatar = *field_.game.player;
  static constexpr std::string_view ROUND[] = {"down", "left", "up", "right"};
  play("SE_WARP_IN");
  avatar.visible = true;
  for (int step = 1; step <= STEPS; ++step) {
    // Backwards it runs from 31 to 0, which ends with the avatar facing down at offset 0.
    const int way = out ? step : STEPS - step;
    avatar.facing = ROUND[way / TURN % 4];
    avatar.spriteYOffset = -std::max(way - RISES, 0) * SPEED;
    Fiber::pause();
  }
  avatar.visible = !out;
}

}  // namespace gen3
