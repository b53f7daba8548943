// The avatar's movement by buttons: turning, walking, bumping into obstacles, pushing boulders, entering doors.
#include "gen3/audio/audio.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {

static constexpr int BUMP = 16, TURN_FRAMES = 8, PUSH = 32, HOP_FRAMES = 16;

// The order of the list decides when several are held: up and right together give "up".
std::string_view Player::heldDirection(const core::Input* input) {
  for (std::string_view dir : {"up", "down", "left", "right"})
    if (input && input->isDown(dir)) return dir;
  return {};
}

bool Player::isInputWithheld() const {
  return field_.isLocked() || field_.uiBusy() || field_.warp->isBusy() || field_.stepEvents->isBusy() || state.boulderPush ||
         state.fieldMoveAnim > 0 || state.fishing;
}

void Player::updateAtRest(const core::Input* input) {
  // True only in the first update at rest after an unscripted arrival. A player who then holds a
  // new direction walks on without turning on the spot.
  const bool wasWalking = std::exchange(wasWalking_, false);
  // The floor may start a step or an action here, so rest is checked again before any button
  // counts.
  handleFloor();
  if (!atRest()) return;
  if (state.biking && field_.bike->has()) {
    field_.bike->update(input);
    return;
  }
  const std::string_view dir = heldDirection(input);
  if (dir.empty() || isInputWithheld()) return;
  // The first press only turns, for 8 updates. If the button is still held afterwards, the facing
  // matches and the avatar walks.
  if (dir != state.facing && !wasWalking) return turn(dir);
  // `input` cannot be null here, because `heldDirection` gives an empty direction for null.
  walk(dir, input->isDown("b"));
}

void Player::face(std::string_view dir) {
  const std::string_view name = directionName(directionNumber(dir));
  // A changed direction makes the floor act again on the same cell, even when the facing is
  // locked.
  if (state.moveDir != name) floorHandled_ = false;  // on ice the avatar slips in the direction that it faces
  state.moveDir = name;
  if (!state.facingLocked) state.facing = name;
}

void Player::turn(std::string_view dir) {
  face(dir);
  startAction({.frames = TURN_FRAMES, .walk = "fast"});
}

void Player::bumpSound(std::string_view dir) const {
  const Cell ahead = Cell{state.cellX, state.cellY} + deltaOf(dir);
  const Collision& cells = *field_.collision;
  if (Collision::arrowWarpDir(cells.behavior(state.cellX, state.cellY)) == dir) return;
  if (dir == "up" && Behaviors::isWarpDoor(cells.behavior(ahead.x, ahead.y))) return;
  play("SE_WALL_HIT");
}

void Player::bump(std::string_view dir) {
  bumpSound(dir);
  startAction({.frames = BUMP, .walk = "normal"});
  // Set afterwards, since `startAction` clears it. The mark lets `update` break the bump off when
  // another direction is pressed.
  action_->bump = true;
}

bool Player::canRun() const {
  const Game& game = field_.game;
  const MapDef* map = field_.map->currentDef();
  if (state.underwater || (map && map->allowRunning == 0)) return false;
  if (field_.bike->runningDisallowedByMetatile(field_.collision->behavior(state.cellX, state.cellY))) return false;
  const auto shoes = game.constantSet().flag(game.profile().field.runningFlag);
  // If the constants have no such flag, running is allowed.
  return !shoes || game.flags.getFlag(Value(game.session), int(*shoes));
}

void Player::walk(std::string_view dir, bool fast) {
  Collision& cells = *field_.collision;
  const Cell here{state.cellX, state.cellY}, ahead = here + deltaOf(dir);
  face(dir);
  // Comes before the collision checks, because signs and doors react to walking against them even
  // if their cell cannot be entered.
  if (!fieldTriggers(dir).empty()) return;
  if (const auto landing = cells.ledgeLanding(here.x, here.y, dir)) {
    play("SE_LEDGE");
    forcedStep(dir, 0, {.ledge = landing});
    return;
  }
  const bool run = fast && canRun();
  // Cells beyond the edge belong to a connected map, so `refusal` is not asked about them. Without
  // a connection the edge acts as a wall.
  if (!cells.inBounds(ahead.x, ahead.y)) {
    if (!cells.tryConnection(here.x, here.y, dir, run)) bump(dir);
    return;
  }
  const StepTime time = ordinaryStepFrames(run);
  const StepPlan way{ahead, dir, time.frames};
  const auto refusal = cells.refusal(ahead.x, ahead.y, {.from = here, .dir = dir, .elevation = state.currentElevation});
  if (refusal == Collision::Refusal::Entity && pushBoulder(way)) return;
  // The gate is asked only about a cell that could otherwise be entered.
  if (refusal != Collision::Refusal::None || cells.rotatingGateCollision(dir, ahead.x, ahead.y)) return bump(dir);
  // Leaving the water is a hop of 16 updates, 8 px high, instead of the 8 updates of a surfing
  // step.
  begin(dismountsAt(ahead) ? StepPlan{way.to, way.dir, HOP_FRAMES, false, 8} : way);
  state.running = time.running;
}

// The boulder and the avatar move one cell; then the boulder may press a switch or fall into a hole.
bool Player::pushBoulder(const StepPlan& way) {
  Game& game = field_.game;
  // The reference is also held by the callback below, so the boulder's object lives until its
  // track ends.
  const Ref<ObjectEvent> boulder(field_.objects->at(way.to.x, way.to.y));
  const auto kind = FieldMoves::gfxId(game, "PUSHABLE_BOULDER"), strong = FieldMoves::sysFlag(game, "USE_STRENGTH");
  if (!boulder || boulder->moving || !kind || boulder->graphicsId != *kind || state.surfing || state.biking) return false;
  if (!strong || !game.flags.getFlag(Value(game.session), *strong)) return false;
  // Judges the cell behind the boulder as seen from the boulder's own cell and level, not the
  // avatar's. Doors without animation are refused even where the collision would let it in.
  const auto push = FieldMoves::canPushBoulder(boulder.get(), way.dir, [&](int x, int y) {
    if (Behaviors::isNonAnimDoor(field_.collision->behavior(x, y))) return false;
    return field_.collision->canEnter(x, y, {.surfing = false, .from = way.to, .dir = way.dir, .elevation = boulder->elevation});
  });
  if (!push.passable) return false;
  play("SE_M_STRENGTH");
  const std::string_view dir = directionOf(way.dir)->name;
  field_.objects->startTrack(boulder->localId, {{.kind = "walk", .dir = dir, .frames = PUSH}},
                             [this, boulder] { field_.onBoulderMoved(*boulder); });
  // Both moves take 32 updates, so the avatar enters the cell as the boulder leaves it. `begin`
  // does not check that the cell is still occupied.
  begin({way.to, dir, PUSH});
  // Withholds the buttons until `arrive` or `cancelStep` clears it.
  state.boulderPush = true;
  return true;
}

// --- what walking against a cell triggers

std::string_view Player::fieldTriggers(std::string_view dir) {
  Collision& cells = *field_.collision;
  Warp& warp = *field_.warp;
  const Cell here{state.cellX, state.cellY}, ahead = here + deltaOf(dir);
  auto go = [&](const WarpHit& hit, bool door) {
    warp.request(hit.destMap, hit.destX, hit.destY, cells.destArrivalFacing(hit.destMap, hit.destX, hit.destY, dir),
                 {.fade = true, .door = door, .doorX = hit.x, .doorY = hit.y});
    // A request that did not make the warp busy counts as no trigger, and the checks below go on.
    return warp.isBusy();
  };
  if (field_.tryWalkIntoSign(dir)) return "sign";
  if (dir == "up")
    if (const auto door = cells.isDoorWarp(ahead.x, ahead.y); door && go(*door, true)) return "door";
  if (const auto exit = cells.isExitWarp(here.x, here.y)) {
    const std::string_view out = Collision::arrowWarpDir(cells.behavior(here.x, here.y));
    // An exit whose tile names no direction is left by walking down.
    if (dir == (out.empty() ? "down" : out) && go(*exit, false)) return "exit";
  }
  if (const auto steps = cells.isEscalatorWarp(ahead.x, ahead.y); steps && !field_.objects->blocks(ahead.x, ahead.y)) {
    // The avatar first steps onto the escalator, and the warp is requested only when that step
    // ends. The cell is captured by value because this call is over by then.
    if (forceStep(dir, [this, at = ahead] {
          const auto hit = field_.collision->isEscalatorWarp(at.x, at.y);
          if (hit) field_.warp->request(hit->destMap, hit->destX, hit->destY, state.facing, {.fade = true, .doorX = at.x, .doorY = at.y});
        }))
      return "escalator";
  }
  if (cells.isArrowWarp(here.x, here.y, dir) && cells.tryWarpAt(here.x, here.y, dir, true)) return "arrow";
  if (cells.isStairWarp(here.x, here.y, dir) && cells.tryWarpAt(here.x, here.y, dir, true)) return "stair";
  return {};
}

}  // namespace gen3
