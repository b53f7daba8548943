// Steps of the avatar: how one begins, advances and ends. What the buttons do is in `player_walk.cpp`.
#include "gen3/field/player.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/forced_movement.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/step_events.hpp"

namespace gen3 {

// Durations in updates for one step, so a smaller number is faster. A ledge jump takes its 32
// updates whatever frames the caller of `forcedStep` passes.
static constexpr int WALK_FRAMES = 16, FAST = 8, BICYCLE = 4, LEDGE_FRAMES = 32;

// Height of a jump in px. An unknown or empty kind gives 0, which `begin` and `startAction` read
// as no jump.
static int jumpHeight(std::string_view kind) { return kind == "high" ? 12 : kind == "normal" ? 8 : kind == "low" ? 4 : 0; }

Player::Player(Field& field) : state(*field.game.player), field_(field) {}

void Player::play(std::string_view effect) const {
  if (field_.game.audio) field_.game.audio->playSe(effect);
}

// --- position

void Player::reset(int x, int y, std::string_view facing) {
  // Resolved before the state is cleared, so that a caller may pass the state's own facing.
  const std::string_view dir = directionName(directionNumber(facing));
  // Only what is copied from `before` further down survives. A step or action in progress is
  // dropped here without its callback.
  const PlayerState before = state;
  state = PlayerState();
  action_.reset();
  jump_ = 0;
  scripted_ = wasWalking_ = floorHandled_ = false;

  const Collision& cells = *field_.collision;
  const MapDef* map = cells.mapDef().get();
  // Surfing lasts only if the new cell is water; without a map that cannot be checked, so it is
  // kept.
  state.surfing = before.surfing && (!map || cells.isWater(x, y));
  state.underwater = before.underwater;
  if (before.biking && map && map->bikingAllowed == 0) {  // bicycles are not allowed on this map
    if (field_.game.audio) field_.game.audio->clearSavedSong();
  } else {
    state.biking = before.biking;
    state.bikeType = before.bikeType;
  }
  // Elevations 0 and 15 are not levels to stand on, so there the old level stays. Coming from
  // level 4 to a cell with 0, `elevation` stays 4 and `matchGroundElevation` then sets
  // `currentElevation` to 0.
  const int height = cells.elevationAt(x, y).value_or(0);
  state.elevation = state.currentElevation = height > 0 && height < 15 ? height : before.elevation;
  // No step has led here yet. `HideAndSeekIsland::hiderDirection` takes equal previous and current
  // cells as no movement.
  state.prevCellX = x;
  state.prevCellY = y;
  field_.forcedMovement->reset();  // a warp pad may lead to the same map, where `isForced` would not notice
  place({x, y});
  state.facing = state.moveDir = dir;
  matchGroundElevation();
}

// Cells with elevation 0 join all levels, as at the foot of a bridge.
void Player::matchGroundElevation() {
  // `elevation` is left alone: it remembers the last real level, and it is what the session
  // stores.
  if (field_.collision->elevationAt(state.cellX, state.cellY) == 0) state.currentElevation = 0;
}

// Ends a step by setting cell, target and pixels alike. The callback, `jump_` and `scripted_` are
// not touched; callers clear those themselves where needed.
void Player::place(Cell at) {
  constexpr int FAR = 1 << 20;  // limits what saves and mods may contain
  // Clamped before the multiplication by `CELL`, which could otherwise overflow an int.
  at = {std::clamp(at.x, -FAR, FAR), std::clamp(at.y, -FAR, FAR)};
  state.moving = false;
  state.progress = 0;
  state.cellX = state.targetX = at.x;
  state.cellY = state.targetY = at.y;
  state.px = at.x * CELL;
  state.py = at.y * CELL;
}

// Sets up a step as `begin` does, but also while another is running, and without the checks for
// grass and for leaving the water.
void Player::placeForStep(Cell from, Cell to, std::string_view dir, StepTime time) {
  place(from);
  state.facing = state.moveDir = directionName(directionNumber(dir));
  state.targetX = to.x;
  state.targetY = to.y;
  state.moving = true;
  state.stepFrames = time.frames;
  state.running = time.running;
  state.jumping = false;
  state.spriteYOffset = 0;
  jump_ = 0;
  scripted_ = false;
  startStepAnim();
}

void Player::syncFromSession(const Gen3Session& session) {
  // `reset` must come first, since it clears the state and derives surfing, bicycle and elevation
  // from the map. The stored values then replace these.
  reset(session.x, session.y, session.facing);
  state.elevation = state.currentElevation = session.elevation;
  matchGroundElevation();
  state.surfing = session.surfing;
  state.underwater = session.underwater;
  state.biking = session.biking;
  state.bikeType = session.bikeType;
}

// Stores the cell where the avatar stands, not the target, so during a step the session still has
// the cell where it began. While no map is current, the session keeps its map.
void Player::syncSavePosition() {
  Gen3Session& session = field_.session();
  if (!field_.game.map.current.empty()) session.map = field_.game.map.current;
  session.x = state.cellX;
  session.y = state.cellY;
  session.facing = state.facing;
  session.elevation = state.elevation;
  session.surfing = state.surfing;
  session.underwater = state.underwater;
  session.biking = state.biking;
  session.bikeType = state.bikeType;
}

void Player::syncToHost() {
  const Value at = field_.game.save ? field_.game.save->get("position") : Value();
  // The host's table is changed in place; a save without such a table gets none.
  if (!at.isTable()) return;
  Table& position = *at.table();
  position.set("map", field_.game.map.current);
  position.set("x", state.cellX);
  position.set("y", state.cellY);
  position.set("facing", state.facing);
  position.set("surfing", state.surfing);
  position.set("biking", state.biking);
}

bool Player::isOnCyclingRoad() const {
  // The editions name this flag differently. If the constants lack it or there is no session, the
  // answer is no.
  const Game& game = field_.game;
  const auto flag = game.constantSet().flag(game.profile().dunmere() ? "FLAG_SYS_BIKE_ROAD" : "FLAG_SYS_ON_BIKE_ROAD");
  return flag && game.session && game.flags.getFlag(Value(game.session), int(*flag));
}

// --- a step of the clock

void Player::update(const core::Input* input) {
  if (state.fieldMoveTotal > 0 && state.fieldMoveAnim > 0 && --state.fieldMoveAnim == 0) {  // without a total its owner ends it
    state.fieldMoveTotal = 0;
    state.fieldMoveKind.reset();
  }
  if (state.biking && state.bikeType == "acro" && field_.bike->has()) field_.bike->historyUpdate(input);
  // Pressing another direction cuts a bump short, so that `updateAtRest` can answer the button in
  // this same update.
  if (action_ && action_->bump)
    if (const std::string_view other = heldDirection(input); !other.empty() && other != state.facing) action_.reset();
  // What starts here also makes its first advance in this update. An action goes before a step:
  // while one runs, the step waits.
  if (atRest()) updateAtRest(input);
  if (action_) return advanceAction();
  if (state.moving) advance();
}

// Whether the next step leaves the water. Under a bridge, which has elevation 15, surfing goes on.
bool Player::dismountsAt(Cell cell) const {
  constexpr int ANY_LEVEL = 15;
  const Collision& cells = *field_.collision;
  return state.surfing && !cells.isWater(cell.x, cell.y) && cells.elevationAt(cell.x, cell.y) != ANY_LEVEL;
}

// Starts a step without asking whether the target can be entered; that is the caller's task. An
// unknown direction or a running step is refused before anything changes.
bool Player::begin(const StepPlan& way) {
  const Direction* dir = directionOf(way.dir);
  if (!dir || state.moving) return false;
  endAction();
  const Collision& cells = *field_.collision;
  state.moveDir = dir->name;
  // With a locked facing only `moveDir` follows, so the avatar can move one way while looking
  // another.
  if (!way.keepFacing && !state.facingLocked) state.facing = dir->name;
  state.targetX = way.to.x;
  state.targetY = way.to.y;
  state.moving = true;
  state.progress = 0;
  state.stepFrames = std::max(way.frames, 1);
  // `walk` and `scriptStep` set `running` after this call, because it is cleared here.
  state.running = false;
  state.jumping = way.jump > 0;
  jump_ = way.jump;
  startStepAnim();
  // The music stops at once, but `surfing` stays true until `arrive` sees `dismounting`.
  if (dismountsAt(way.to)) {  // also in steps forced by a current or a script
    state.dismounting = true;
    if (field_.game.audio) field_.game.audio->stopSurfMusic();
  }
  if (cells.isGrass(way.to.x, way.to.y))
    field_.effects->tallGrassAt(way.to.x, way.to.y, false);
  else if (cells.isGrass(state.cellX, state.cellY))
    field_.effects->leaveTallGrass();
  return true;
}

// `stepAnim` makes the feet alternate from step to step, and `animClock` counts the updates within
// one; `walkPhase` and `drawFlip` read both.
void Player::startStepAnim() {
  ++state.stepAnim;
  state.animClock = 0;
}

void Player::advance() {
  const int frames = std::max(state.stepFrames, 1);
  // The count of updates is recovered from the stored fraction, and rounding absorbs the error of
  // the division. With 16 frames, a progress of 0.1875 gives 3, so this is update 4 and progress
  // becomes 0.25.
  const int elapsed = std::min(int(std::lround(state.progress * frames)) + 1, frames);
  ++state.animClock;
  state.progress = double(elapsed) / frames;
  const Cell way = Cell{state.targetX, state.targetY} - Cell{state.cellX, state.cellY};
  // Measured from the first cell each time, so nothing adds up. Multiplying comes first: `elapsed
  // / frames` alone would be 0 until the last update.
  const Cell moved{way.x * CELL * elapsed / frames, way.y * CELL * elapsed / frames};
  state.px = state.cellX * CELL + moved.x;
  state.py = state.cellY * CELL + moved.y;
  if (elapsed == frames) arrive();
}

void Player::arrive() {
  const Cell before{state.cellX, state.cellY}, now{state.targetX, state.targetY};
  // Both are taken out before anything else runs, so that an event or the callback can start a new
  // step with values of its own.
  const bool scripted = std::exchange(scripted_, false);
  const std::function<void()> done = std::exchange(state.stepDone, {});
  place(now);
  state.prevCellX = before.x;
  state.prevCellY = before.y;
  // A hop onto the water becomes surfing only on arrival, and a dismount ends it only here.
  state.surfing = (state.surfing || state.surfHopping) && !state.dismounting;
  state.surfHopping = state.dismounting = state.jumping = state.boulderPush = false;
  jump_ = 0;
  // `currentElevation` follows each cell, but `elevation` changes only if the collision reports a
  // level to remember.
  const auto height = field_.collision->nextElevation(field_.collision->mapDef().get(), state.currentElevation, now, before);
  state.currentElevation = height.current;
  if (height.remembered) state.elevation = *height.remembered;
  // Comes before the events, so that whatever they read from the session is already the new cell.
  syncSavePosition();
  field_.session().continueWarpDeferred = false;  // after the first step from the hall of fame a save continues here again

  field_.encounters->noteGrass(now.x, now.y);
  wasWalking_ = !scripted;
  floorHandled_ = false;
  const bool carried = field_.forcedMovement->isForcedMovementTile(field_.collision->behavior(now.x, now.y));
  // Steps by `forceStep` and `startSurfing` are scripted, so they pass this line and their
  // callbacks run. An event that triggers also holds back the floor, which `updateAtRest` handles
  // later.
  if (!scripted && !carried && !field_.isLocked() && triggerCellEvents(now)) return;
  handleFloor();
  if (done) done();
}

// Everything that the arrival on a cell can trigger, in this order, until something does.
bool Player::triggerCellEvents(Cell cell) {
  // Counts as the first check, so it runs whenever this method does; each later one runs only if
  // those before it found nothing.
  if (field_.stepEvents->step()) return true;
  if (field_.tryCoordEvents(cell.x, cell.y)) return true;
  if (field_.collision->tryWarpAt(cell.x, cell.y, state.facing)) return true;
  if (field_.trainerSight->check()) return true;
  if (field_.stepEvents->showPending()) return true;
  const auto met = field_.encounters->onStep(cell.x, cell.y);
  // An encounter that starts no battle counts as nothing, and the floor may then move the avatar.
  return met && field_.battles->startWild(*met).has_value();
}

// Lets the floor move the avatar on: once for each cell, as soon as the field is unlocked.
void Player::handleFloor() {
  // While the field is locked the mark stays unset, and `updateAtRest` tries again in each update
  // at rest.
  if (floorHandled_ || field_.forcedMovement->fieldControlsLocked()) return;
  floorHandled_ = true;
  field_.forcedMovement->onStepFinished();
}

// A cancelled hop on or off the water leaves `surfing` as it was, since only the arrival would
// have changed it.
void Player::cancelStep() {
  state.stepDone = {};
  state.surfHopping = state.dismounting = state.jumping = state.boulderPush = scripted_ = false;
  jump_ = 0;
  place({state.cellX, state.cellY});
}

// --- steps started by scripts, floors and bicycles

bool Player::forcedStep(std::string_view dir, int frames, const StepOptions& options) {
  if (options.ledge) return begin({*options.ledge, dir, LEDGE_FRAMES, options.keepFacing, jumpHeight("high")});
  return begin({Cell{state.cellX, state.cellY} + deltaOf(dir), dir, frames, options.keepFacing});
}

bool Player::forceStep(std::string_view dir, std::function<void()> done) {
  // If the step cannot begin, `done` is neither kept nor called; the caller must look at the
  // result.
  if (!scriptStep(dir)) return false;
  state.stepDone = std::move(done);
  return true;
}

// If the cell lies beyond the map's edge, this makes the connected map the current one first.
Cell Player::cellAhead(std::string_view dir) {
  const Cell delta = deltaOf(dir), ahead = Cell{state.cellX, state.cellY} + delta;
  if (field_.collision->inBounds(ahead.x, ahead.y)) return ahead;
  field_.collision->scriptConnection(state.cellX, state.cellY, dir);
  // Computed again because the avatar's cell may now be counted in the connected map, where the
  // old `ahead` would be a wrong place.
  return Cell{state.cellX, state.cellY} + delta;
}

bool Player::scriptStep(std::string_view dir, const ScriptStep& step) {
  const Direction* way = directionOf(dir);
  if (!way || state.moving) return false;
  if (step.inPlace) {
    if (!step.keepFacing) face(way->name);
    // Fewer than 16 frames give the quick stride: 8 is "fast", 16 and 32 are "normal".
    startAction({.frames = step.frames, .walk = step.frames < WALK_FRAMES ? "fast" : "normal"});
    return true;
  }
  if (!begin({cellAhead(way->name), way->name, step.frames, step.keepFacing})) return false;
  scripted_ = true;
  state.running = step.run;
  return true;
}

void Player::scriptFace(std::string_view dir) {
  if (directionOf(dir)) face(dir);
}

bool Player::bikeStep(int tx, int ty, std::string_view dir, int frames, const BikeStep& options) {
  if (!begin({{tx, ty}, dir, frames, false, jumpHeight(options.jump)})) return false;
  state.acroAnim = options.acroAnim;
  return true;
}

void Player::startSurfing(std::function<void()> done) {
  const std::string_view dir = directionName(directionNumber(state.facing));
  // `cellAhead` may change the map, so it is asked only when no step is running. If none can
  // begin, `done` is called at once and the avatar does not surf.
  if (state.moving || !begin({cellAhead(dir), dir, WALK_FRAMES, false, jumpHeight("normal")})) {
    if (done) done();
    return;
  }
  scripted_ = true;
  state.surfHopping = true;
  state.stepDone = std::move(done);
}

auto Player::ordinaryStepFrames(bool run) const -> StepTime {
  if (state.surfing) return {FAST, false};
  if (state.biking) return {BICYCLE, false};
  return run ? StepTime{FAST, true} : StepTime{WALK_FRAMES, false};
}

// --- in place

// Another movement takes over: the running action ends now and calls back; an action that the callback begins is dropped.
void Player::endAction() {
  // The action is taken out before its callback runs, so the callback cannot end it a second time.
  if (const auto action = std::exchange(action_, {}); action && action->done) action->done();
  action_.reset();
}

void Player::startAction(Action action) {
  // Replaced by the direction's own name, because the caller's text may be gone when the action
  // ends. An unknown name means no turn.
  const Direction* turn = directionOf(action.turn);
  endAction();
  action_ = RunningAction{.frames = std::max(action.frames, 1),
                          .elapsed = 0,
                          .stride = action.walk.empty()     ? 0
                                    : action.walk == "fast" ? FAST
                                                            : WALK_FRAMES,
                          .turn = turn ? turn->name : std::string_view(),
                          .bump = false,
                          .done = std::move(action.done)};
  if (action.acroAnim) state.acroAnim = std::move(action.acroAnim);
  jump_ = jumpHeight(action.jump);
  state.jumping = jump_ > 0;
  startStepAnim();
}

void Player::advanceAction() {
  ++state.animClock;
  if (++action_->elapsed < action_->frames) return;
  // Cleared before the callback, which may start the next action. The turn comes first, so the
  // callback sees the final facing.
  const RunningAction over = std::move(*std::exchange(action_, {}));
  jump_ = 0;
  state.jumping = false;
  if (!over.turn.empty()) face(over.turn);
  if (over.done) over.done();
}

// Equal values let `update` count the pose down and end it; a total of 0 would leave it standing.
void Player::startFieldMove(int frames) { state.fieldMoveAnim = state.fieldMoveTotal = frames; }

}  // namespace gen3
