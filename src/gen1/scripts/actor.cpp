/*
 * Turns an actor toward the player and sets it down on a cell, with the turning also offered as an
 * operation by name.
 */
#include "gen1/scripts/actor.hpp"

namespace gen1 {

FIELDS(Actor, cellX, cellY, px, py, facing, moving, targetX, targetY, stepFrames, stepFramesCur, surfing, walkPhase, stepFlip, def,
       facingBeforeTalk)

const Operation Actor::OPERATIONS[] = {{"facePlayer", [](Args a) {
                                          if (const Actor* player = argument(a, 1).as<Actor>()) self<Actor>(a).facePlayer(*player);
                                          return Results();
                                        }}};

void Actor::facePlayer(const Actor& player) {
  // The larger distance decides, and a tie goes sideways: 2 left and 2 up gives "left". On the
  // same cell nothing changes.
  if (player.cellX != cellX && std::abs(player.cellX - cellX) >= std::abs(player.cellY - cellY))
    facing = player.cellX < cellX ? "left" : "right";
  else if (player.cellY != cellY)
    facing = player.cellY < cellY ? "up" : "down";
}

// Cell 3 is pixel 48; clearing the targets drops any unfinished step.
void Actor::place(int x, int y) {
  cellX = x;
  cellY = y;
  px = x * 16;
  py = y * 16;
  moving = false;
  targetX.reset();
  targetY.reset();
}

}  // namespace gen1
