/*
 * Moves actors over the cell grid and turns held buttons into steps. `startWalk` sets a target
 * cell and a pace, `advance` then shifts the pixels once per clock step, and the cell itself
 * changes only on arrival. `Steering::step` merely turns the player and names a direction:
 * starting the walk, reporting `arrived` and calling `tick` are left to the caller.
 */
#include "core/actor.hpp"

#include "core/map_grid.hpp"

namespace core {

FIELDS(Actor, cellX, cellY, px, py, facing, moving, targetX, targetY, stepFrames, stepFramesCur, surfing, walkPhase, stepFlip, def,
       facingBeforeTalk)

const Operation Actor::OPERATIONS[] = {{"facePlayer", [](Args a) {
                                          if (const Actor* player = argument(a, 1).as<Actor>()) self<Actor>(a).facePlayer(*player);
                                          return Results();
                                        }}};

// The longer axis decides and a tie goes sideways: a player 2 right and 2 up gives "right". On the
// same cell the facing stays.
void Actor::facePlayer(const Actor& player) {
  if (player.cellX != cellX && std::abs(player.cellX - cellX) >= std::abs(player.cellY - cellY))
    facing = player.cellX < cellX ? "left" : "right";
  else if (player.cellY != cellY)
    facing = player.cellY < cellY ? "up" : "down";
}

void Actor::place(int x, int y) {
  cellX = x;
  cellY = y;
  px = x * 16;
  py = y * 16;
  moving = false;
  targetX.reset();
  targetY.reset();
}

void Actor::startWalk(std::string_view direction, int steps, int cells) {
  const Cell to = Cell{cellX, cellY} + towards(direction, cells);
  facing = direction;
  targetX = to.x;
  targetY = to.y;
  moving = true;
  // At least 1, because `advance` divides by it.
  stepFramesCur = std::max(1, steps);
  stepFlip = !stepFlip;
}

// Needs both targets, as `startWalk` sets them.
bool Actor::advance() {
  const double pace = 16.0 / stepFramesCur.value_or(16);
  double left = 0;
  auto move = [&](double& px, std::optional<int> target) {
    double way = target.value_or(0) * 16 - px;
    // Snaps once a single pace is left. The 0.001 absorbs rounding, so that three steps of 5.33 px
    // end exactly on 16.
    px = std::abs(way) < pace + 0.001 ? target.value_or(0) * 16 : px + std::copysign(pace, way);
    left += std::abs(target.value_or(0) * 16 - px);
  };
  move(px, targetX);
  move(py, targetY);
  const int inCell = int(left) % 16;
  walkPhase = inCell >= 4 && inCell < 12;
  if (left > 0) return false;
  place(*targetX, *targetY);
  stepFramesCur.reset();
  return true;
}

static constexpr std::string_view WAYS[] = {"up", "down", "left", "right"};
static constexpr int FAR = 5;  // cells from home

// Only a draw of 0 to 3 out of 256 picks a way. The facing is set before the distance check, so an
// actor at the limit of 5 cells still turns outwards but stays.
std::string_view Actor::strollDirection(Random& chance) {
  if (!def || def->get("move") != "walk") return {};
  const int drawn = chance.draw(0, 255);
  if (drawn >= int(std::size(WAYS))) return {};
  facing = WAYS[drawn];
  const Cell to = Cell{cellX, cellY} + towards(facing);
  const bool far = std::abs(to.x - def->get("x").whole()) > FAR || std::abs(to.y - def->get("y").whole()) > FAR;
  return far ? std::string_view() : WAYS[drawn];
}

// --- the player's steering

static constexpr int TURNING = 4, TURNING_BY_TOUCH = 8;  // steps a direction is held before the player walks there
static constexpr int BUMP_PAUSE = 16;

std::string_view Steering::wanted(const Input& input) {
  for (std::string_view way : WAYS)
    if (input.wasPressed(way)) {
      keptWalking = false;
      return held_ = way;
    }
  if (input.isDown(held_)) return held_;
  for (std::string_view way : WAYS)
    if (input.isDown(way)) return held_ = way;
  return {};
}

std::string_view Steering::step(const Input& input, Actor& player) {
  std::string_view direction = wanted(input);
  if (direction.empty()) {
    strolling_ = keptWalking = false;
    turnLeft_ = 0;
    return {};
  }
  if (player.facing != direction) {
    player.facing = direction;
    if (!strolling_) {
      turnLeft_ = input.isTouchDown(direction) ? TURNING_BY_TOUCH : TURNING;
      return {};
    }
  }
  // After a turn by button, `turnLeft_` is 4: the next three calls return empty and the fourth
  // walks. Letting go earlier leaves just the turn.
  return turnLeft_ > 0 && --turnLeft_ > 0 ? std::string_view() : direction;
}

// Ends the stroll too, so the next bend needs its turning time again.
bool Steering::bumpSoundDue() {
  strolling_ = false;
  if (bumpLeft_ > 0) return false;
  bumpLeft_ = BUMP_PAUSE;
  return true;
}

}  // namespace core
