// Riding: what lies ahead, the speed bicycle, getting on and off.
#include "gen3/field/bike.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/forced_movement.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// Frames for a turn on the spot, and for one step of the speed bicycle at `frameCounter` 0, 1 and
// 2.
static constexpr int TURN = 8, MACH_STEP_FRAMES[] = {16, 8, 4};

bool Bike::has() const { return field_.game.has("machAcroBike"); }

// `running` and the timed run's fields are left alone, so getting on again during a run keeps its
// collisions.
void Bike::clearState(uint32_t dirHistory, uint32_t abHistory) {
  state.acroState = RIDING;
  state.newDirBackup = {};
  resetSpeed();
  state.dirHistory = dirHistory;
  state.abHistory = abHistory;
  state.dirTimers = {};
  state.abTimers = {};
}

// Integer division: counters 0, 1 and 2 give speeds 0, 1 and 3.
void Bike::updateCounterSpeed(int counter) {
  state.frameCounter = counter;
  state.speed = counter + counter / 2;
}
void Bike::resetSpeed() {
  state.frameCounter = 0;
  state.speed = STANDING;
}

// The trick bicycle has one fixed speed. The other one goes by its counter, and a counter outside
// 0 to 2 counts as `NORMAL`.
auto Bike::playerSpeed() const -> Speed {
  static constexpr Speed MACH[] = {NORMAL, FAST, FASTEST};
  const PlayerState& avatar = *field_.game.player;
  if (avatar.biking && avatar.bikeType == "acro") return FASTER;
  if (avatar.biking) return state.frameCounter >= 0 && state.frameCounter <= 2 ? MACH[state.frameCounter] : NORMAL;
  return avatar.surfing || avatar.running ? FAST : NORMAL;
}

// --- the ground

Behaviors::Id Bike::behaviorHere() const { return field_.collision->behavior(field_.game.player->cellX, field_.game.player->cellY); }

bool Bike::runningDisallowedByMetatile(Behaviors::Id id) const {
  static const int longGrass = MB::strictId("LONG_GRASS"), noRunning = MB::strictId("NO_RUNNING");
  if (id == noRunning || id == longGrass || Behaviors::isHotSprings(id) || Behaviors::isFloatingLog(id)) return true;
  // A plank bridge refuses only at an even elevation: 4 is refused, 3 is not.
  return Behaviors::isPlankBridge(id) && field_.game.player->elevation % 2 == 0;
}

auto Bike::acroCollision(Behaviors::Id id) -> Collision {
  if (Behaviors::isBumpySlope(id)) return WHEELIE_HOP;
  if (Behaviors::isIsolatedVerticalRail(id)) return ISOLATED_VERTICAL_RAIL;
  if (Behaviors::isIsolatedHorizontalRail(id)) return ISOLATED_HORIZONTAL_RAIL;
  if (Behaviors::isVerticalRail(id)) return VERTICAL_RAIL;
  return Behaviors::isHorizontalRail(id) ? HORIZONTAL_RAIL : NONE;
}

// A rail can be faced only along its length. Whatever is not "left" or "right" is treated as up or
// down.
bool Bike::canFaceDir(std::string_view dir, Behaviors::Id id) {
  const Collision rail = acroCollision(id);
  if (dir == "left" || dir == "right") return rail != VERTICAL_RAIL && rail != ISOLATED_VERTICAL_RAIL;
  return rail != HORIZONTAL_RAIL && rail != ISOLATED_HORIZONTAL_RAIL;
}

// Relies on the order of `Collision`: the four rails come last, right after `WHEELIE_HOP`.
bool Bike::onRail() const { return acroCollision(behaviorHere()) >= ISOLATED_VERTICAL_RAIL; }

// False only for the trick bicycle on a bumpy slope; on foot or on the other bicycle it is true
// everywhere.
bool Bike::notUsingAcroOnBumpySlope() const {
  const PlayerState& avatar = *field_.game.player;
  return !(avatar.biking && avatar.bikeType == "acro" && isOnBumpySlope());
}

bool Bike::bikingDisallowedByPlayer() const {
  const PlayerState& avatar = *field_.game.player;
  if (avatar.surfing || avatar.underwater) return true;
  // In the middle of a step the cell being entered counts, not the one being left.
  const Cell at = avatar.moving ? Cell{avatar.targetX, avatar.targetY} : Cell{avatar.cellX, avatar.cellY};
  return runningDisallowedByMetatile(field_.collision->behavior(at.x, at.y));
}

// Says what the next cell holds for a rider. It is more than a query: during a timed run a blocked
// result adds to the collisions, so each extra call for the same step would count again.
auto Bike::collision(std::string_view dir) -> Collision {
  const Direction* way = directionOf(dir);
  if (!way) return IMPASSABLE;
  const PlayerState& avatar = *field_.game.player;
  const gen3::Collision& cells = *field_.collision;
  const Cell here{avatar.cellX, avatar.cellY}, ahead = here + way->delta;
  const Behaviors::Id id = cells.behavior(ahead.x, ahead.y);
  auto look = [&] {
    // Asked first, so a ledge that can be jumped wins over any refusal of the cell ahead.
    if (cells.ledgeLanding(here.x, here.y, dir)) return LEDGE_JUMP;
    if (!cells.inBounds(ahead.x, ahead.y)) return NONE;  // another map may begin there
    if (Behaviors::isWarpDoor(id)) return IMPASSABLE;
    using Refusal = gen3::Collision::Refusal;
    switch (cells.refusal(ahead.x, ahead.y, {.surfing = avatar.surfing, .from = here, .dir = dir, .elevation = avatar.currentElevation})) {
      case Refusal::None:
        return cells.rotatingGateCollision(dir, ahead.x, ahead.y) ? ROTATING_GATE : acroCollision(id);
      case Refusal::Entity:
        return OBJECT_EVENT;
      case Refusal::Elevation:
        return ELEVATION_MISMATCH;
      default:
        return IMPASSABLE;
    }
  };
  Collision kind = look();
  // Ledges, gates, slopes and rails leave here: they are neither checked for forbidden ground nor
  // counted as collisions.
  if (kind > OBJECT_EVENT) return kind;
  // Ground that forbids riding, such as long grass, acts like a wall and counts like one.
  if (kind == NONE && runningDisallowedByMetatile(id)) kind = IMPASSABLE;
  constexpr int MOST_COLLISIONS = 100;
  if (kind != NONE && state.cyclingChallenge && state.collisions < MOST_COLLISIONS) ++state.collisions;
  return kind;
}

// --- on the avatar

std::string_view Bike::movementDirection() const {
  // While the facing is locked, as in a sideways jump, the avatar may move another way than it
  // looks.
  const PlayerState& avatar = *field_.game.player;
  return directionName(directionNumber(avatar.facingLocked && !avatar.moveDir.empty() ? avatar.moveDir : avatar.facing));
}

void Bike::faceDir(std::string_view dir) { field_.player->scriptFace(dir); }

void Bike::faceWithoutTrick(std::string_view dir) {
  faceDir(dir);
  field_.game.player->acroAnim = nullptr;
}

void Bike::bump(std::string_view dir) {
  field_.player->bumpSound(dir);
  faceDir(dir);
  field_.player->startAction({.frames = 16, .walk = "normal"});
}

// 32 frames for two cells, the same pace as a 16-frame step.
void Bike::jumpLedge(std::string_view dir) {
  field_.player->play("SE_LEDGE");
  faceDir(dir);
  stepTo(dir, 32, {.jump = "high"});
}

static Ref<Table> animation(std::string_view kind) {
  if (kind.empty()) return nullptr;
  return table({{"kind", kind}, {"clock", 0}});
}

// False means that no step began, and the speed bicycle then bumps. Past the map's edge a
// connection must take over; the avatar's step fields are set here because `bikeStep` is not
// called on that path.
bool Bike::stepTo(std::string_view dir, int frames, const StepOptions& options) {
  PlayerState& avatar = *field_.game.player;
  const Cell here{avatar.cellX, avatar.cellY}, delta = deltaOf(dir), ahead = here + delta;
  if (!field_.collision->inBounds(ahead.x, ahead.y)) {
    if (!field_.collision->tryConnection(here.x, here.y, dir, true)) return false;
    avatar.moveDir = dir;
    avatar.stepFrames = frames;
    avatar.running = false;
    avatar.acroAnim = animation(options.anim);
    return true;
  }
  // A high jump clears the cell ahead: from x 5 to the right it lands on 7, an ordinary step on 6.
  const Cell to = options.jump == "high" ? ahead + delta : ahead;
  return field_.player->bikeStep(to.x, to.y, dir, frames, {.jump = options.jump, .acroAnim = animation(options.anim)});
}

// --- the speed bicycle

auto Bike::machTransition(std::string_view dir) -> Transition {
  // Chooses the next move and updates `running`, but leaves the avatar and the speed to `machAct`.
  const std::string_view now = movementDirection();
  // With no direction held the bicycle rolls on, slowing, until its speed is `STANDING`.
  if (dir.empty()) {
    state.running = state.speed == STANDING ? NOT_MOVING : MOVING;
    return {state.speed == STANDING ? "face" : "slowDown", now};
  }
  // A turn on the spot comes only from rest. Once `MOVING`, a new direction is taken at once,
  // without a turn.
  if (dir != now && state.running != MOVING) {
    state.running = state.speed == STANDING ? TURN_DIRECTION : MOVING;
    return state.speed == STANDING ? Transition{"turn", dir} : Transition{"slowDown", now};
  }
  state.running = MOVING;
  return {"speedUp", dir};
}

void Bike::machAdvance(std::string_view dir, bool speedsUp) {
  const Collision kind = collision(dir);
  if (kind == LEDGE_JUMP) return jumpLedge(dir);
  if (blocks(kind)) {
    resetSpeed();
    // Kinds from `STOP_SURFING` to `ROTATING_GATE` stop the ride without a bump. Bumpy slopes and
    // isolated rails do bump; the long rails are not blocked at all.
    if (kind < STOP_SURFING || kind > ROTATING_GATE) bump(dir);
    return;
  }
  faceDir(dir);
  const int counter = state.frameCounter;
  if (!stepTo(dir, counter >= 0 && counter <= 2 ? MACH_STEP_FRAMES[counter] : MACH_STEP_FRAMES[0])) {
    resetSpeed();
    return bump(dir);
  }
  if (!speedsUp) return;
  // The speed comes from the counter before it rises. Three steps from rest take 16, 8 and 4
  // frames and leave speeds 0, 1 and 3; after that the counter stays at 2.
  state.speed = counter + counter / 2;
  if (counter < 2) ++state.frameCounter;
}

void Bike::machAct(const Transition& transition) {
  const std::string_view dir = transition.dir;
  auto slowDown = [&](std::string_view to) {
    // The counter follows the falling speed: from speed 3 come steps of 4, 8 and 16 frames, then
    // the bicycle stands. `machAdvance` must not speed up here, or it would undo this.
    if (state.speed != STANDING) state.frameCounter = --state.speed;
    machAdvance(to, false);
  };
  auto stand = [&](std::string_view to) {
    faceWithoutTrick(to);
    resetSpeed();
  };
  if (transition.name == "face") return stand(dir);
  if (transition.name == "slowDown") return slowDown(dir);
  const bool may = canFaceDir(dir, behaviorHere());
  if (transition.name == "turn") {
    if (!may) return stand(field_.game.player->facing);
    faceDir(dir);
    field_.player->startAction({.frames = TURN, .walk = "fast"});
    return resetSpeed();
  }
  if (may) return machAdvance(dir, true);
  // A direction across the rail is not taken: a rolling bicycle slows down along its present way,
  // a standing one stays put.
  if (state.speed != STANDING) return slowDown(movementDirection());
  stand(movementDirection());
}

// --- each step of the clock

bool Bike::locked() const {
  const PlayerState& avatar = *field_.game.player;
  return avatar.boulderPush || avatar.fieldMoveAnim > 0 || field_.isLocked() || field_.warp->isBusy() || field_.uiBusy() ||
         field_.stepEvents->isBusy();
}

// Each check can end the step before the ride is handled: the lock, a trainer who sees the player,
// a muddy slope, then whatever the held direction triggers.
auto Bike::update(const core::Input* input) -> Transition {
  PlayerState& avatar = *field_.game.player;
  if (avatar.bikeType != "mach" && avatar.bikeType != "acro") avatar.bikeType = field_.session().bikeType.value_or("mach");
  if (locked()) {
    // `stop` runs only on the first locked step, so it does not disturb what a script does with
    // the avatar afterwards.
    if (!std::exchange(locked_, true)) stop();
    return {};
  }
  locked_ = false;
  if (field_.trainerSight->check()) return {};
  if (Behaviors::isMuddySlope(behaviorHere()) && field_.forcedMovement->tryDoMetatileBehaviorForcedMovement(behaviorHere()).moved)
    return {};
  const std::string_view dir = Player::heldDirection(input);
  // Triggers need the avatar to face the held direction already; a press that would turn it goes
  // on to the ride.
  if (!dir.empty() && dir == avatar.facing)
    if (const std::string_view trigger = field_.player->fieldTriggers(dir); !trigger.empty()) return {trigger, dir};
  if (avatar.bikeType == "acro") {
    const Transition next = acroInput(dir, {.b = input && input->isDown("b"), .bNew = input && input->wasPressed("b")});
    acroAct(next);
    return next;
  }
  const Transition next = machTransition(dir);
  machAct(next);
  return next;
}

// The trick bicycle cannot simply stand on a bumpy slope, so it is put into a standing wheelie.
void Bike::handleBumpySlopeJump() {
  PlayerState& avatar = *field_.game.player;
  if (!avatar.biking || avatar.bikeType != "acro" || !isOnBumpySlope()) return;
  state.acroState = WHEELIE_STANDING;
  faceDir(movementDirection());
  avatar.acroAnim = table({{"kind", "back"}, {"clock", 4}});
}

void Bike::stop() {
  if (!field_.game.player->biking) return;
  if (state.acroState == SIDE_JUMP) field_.game.player->facingLocked = false;  // a script that takes over may turn the avatar
  handleBumpySlopeJump();
  updateCounterSpeed(0);
}

// Mounts or dismounts, whichever the avatar's state calls for; `kind` matters only for mounting,
// and all but "acro" gives "mach".
bool Bike::getOnOff(std::string_view kind) {
  Game& game = field_.game;
  PlayerState& avatar = *game.player;
  auto copyToSession = [&] {
    if (game.session) {
      game.session->biking = avatar.biking;
      game.session->bikeType = avatar.bikeType;
    }
    if (!game.save) return;
    game.save->set("biking", avatar.biking);
    if (const Value position = game.save->get("position"); position.isTable()) position.table()->set("biking", avatar.biking);
  };
  avatar.facingLocked = false;
  if (avatar.biking) {
    avatar.biking = false;
    // Cleared before the copy, so the session forgets the type as well.
    avatar.bikeType.reset();
    avatar.acroAnim = nullptr;
    copyToSession();
    if (game.audio) game.audio->bikeMusic(false);
    return false;
  }
  avatar.biking = true;
  avatar.bikeType = kind == "acro" ? "acro" : "mach";
  avatar.moveDir = avatar.facing;
  clearState();
  copyToSession();
  // Must follow `clearState`, which would set the wheelie back to `RIDING`.
  handleBumpySlopeJump();
  const auto song = game.constantSet().song("MUS_CYCLING");
  if (game.audio && song) {
    game.audio->setSavedSong(int(*song));
    game.audio->changeMusicTo(int(*song));
  }
  return true;
}

}  // namespace gen3
