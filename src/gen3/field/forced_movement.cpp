/*
 * Moves the avatar when the floor beneath it demands it, and runs the step callback of the current
 * map. After a step, `onStepFinished` lets a running spin go on; failing that, it looks up the
 * cell's behaviour in the table of the current family, whose rows pair a check with a movement.
 * Apart from the two mats, the movements go through `step`, which tests ledges and collisions
 * before `Player` walks. `forced_` links one step to the next until `endForcedMovement` or `reset`
 * clears it. The callbacks work apart from this and keep their progress in `stepData_` between
 * calls.
 */
#include "gen3/field/forced_movement.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

// --- what each kind of floor does

struct ForcedRows {
  using B = Behaviors;
  using F = ForcedMovement;
  // Holds a place in the table that no floor can match.
  static constexpr auto NEVER = [](B::Id) { return false; };

  // Order counts: `tryDoMetatileBehaviorForcedMovement` takes the first match and reports its
  // position from 1, so a row inserted here shifts the numbers of those below. The waterfall is
  // row 19.
  static constexpr F::Row KESTMAR[] = {
      {"Slip", B::isPuzzleHouseSlipperyFloor, &F::slip},
      {"Slip", B::isIce, &F::slip},
      {"WalkSouth", B::isWalkSouth, &F::walk, "down", F::NORMAL},
      {"WalkNorth", B::isWalkNorth, &F::walk, "up", F::NORMAL},
      {"WalkWest", B::isWalkWest, &F::walk, "left", F::NORMAL},
      {"WalkEast", B::isWalkEast, &F::walk, "right", F::NORMAL},
      {"PushedSouthByCurrent", B::isSouthwardCurrent, &F::walk, "down", F::FASTER},
      {"PushedNorthByCurrent", B::isNorthwardCurrent, &F::walk, "up", F::FASTER},
      {"PushedWestByCurrent", B::isWestwardCurrent, &F::walk, "left", F::FASTER},
      {"PushedEastByCurrent", B::isEastwardCurrent, &F::walk, "right", F::FASTER},
      {"SpinRight", B::isSpinRight, &F::spin, "right", F::FAST},
      {"SpinLeft", B::isSpinLeft, &F::spin, "left", F::FAST},
      {"SpinUp", B::isSpinUp, &F::spin, "up", F::FAST},
      {"SpinDown", B::isSpinDown, &F::spin, "down", F::FAST},
      {"SlideSouth", B::isSlideSouth, &F::slide, "down", F::FAST},
      {"SlideNorth", B::isSlideNorth, &F::slide, "up", F::FAST},
      {"SlideWest", B::isSlideWest, &F::slide, "left", F::FAST},
      {"SlideEast", B::isSlideEast, &F::slide, "right", F::FAST},
      {"PushedSouthByCurrent", B::isWaterfall, &F::fall, "down", F::FASTER},
      {"MatJump", NEVER, &F::matJump},
      {"MatSpin", NEVER, &F::matSpin},
  };
  // Without the four spinners the waterfall is row 15 here, so a row number means something only
  // together with its table.
  static constexpr F::Row DUNMERE[] = {
      {"Slip", B::isPuzzleHouseSlipperyFloor, &F::slip},
      {"Slip", B::isIce, &F::slip},
      {"WalkSouth", B::isWalkSouth, &F::walk, "down", F::NORMAL},
      {"WalkNorth", B::isWalkNorth, &F::walk, "up", F::NORMAL},
      {"WalkWest", B::isWalkWest, &F::walk, "left", F::NORMAL},
      {"WalkEast", B::isWalkEast, &F::walk, "right", F::NORMAL},
      {"PushedSouthByCurrent", B::isSouthwardCurrent, &F::walk, "down", F::FASTER},
      {"PushedNorthByCurrent", B::isNorthwardCurrent, &F::walk, "up", F::FASTER},
      {"PushedWestByCurrent", B::isWestwardCurrent, &F::walk, "left", F::FASTER},
      {"PushedEastByCurrent", B::isEastwardCurrent, &F::walk, "right", F::FASTER},
      {"SlideSouth", B::isSlideSouth, &F::slide, "down", F::FAST},
      {"SlideNorth", B::isSlideNorth, &F::slide, "up", F::FAST},
      {"SlideWest", B::isSlideWest, &F::slide, "left", F::FAST},
      {"SlideEast", B::isSlideEast, &F::slide, "right", F::FAST},
      {"PushedSouthByCurrent", B::isWaterfall, &F::fall, "down", F::FASTER},
      {"MatJump", B::isSecretBaseJumpMat, &F::matJump},
      {"MatSpin", B::isSecretBaseSpinMat, &F::matSpin},
      {"MuddySlope", B::isMuddySlope, &F::muddySlope},
  };
};

// The callbacks capture `this`, so the object has to stay at its address for as long as they are
// registered.
ForcedMovement::ForcedMovement(Field& field) : field_(field), stepData_(table()) {
  registerStepCallback("ice", [this](Table& scratch) { return ice(scratch); });
  registerStepCallback("ash", [this](Table& scratch) { return ash(scratch); });
}

auto ForcedMovement::activeTable() const -> std::span<const Row> {
  if (field_.game.profile().dunmere()) return ForcedRows::DUNMERE;
  return ForcedRows::KESTMAR;
}

// Wider than the tables: cracked floor counts here although no row moves the avatar on it. Both
// ranges include their ends, so 0x48 is forced and 0x49 is not by range alone.
bool ForcedMovement::isForcedMovementTile(Behaviors::Id id) const {
  using B = Behaviors;
  if (!id) return false;
  if ((*id >= 0x40 && *id <= 0x48) || (*id >= 0x50 && *id <= 0x53) || B::isWaterfall(id) || B::isIce(id)) return true;
  if (!field_.game.profile().dunmere()) return B::isSpinTile(id);
  return B::isMuddySlope(id) || B::isCrackedFloor(id) || B::isSecretBaseJumpMat(id) || B::isSecretBaseSpinMat(id);
}

// --- a forced step

std::string_view ForcedMovement::moveDirection() const {
  // `moveDir` goes first because it can differ from `facing`, as when the avatar is carried along
  // without turning.
  const PlayerState& avatar = *field_.game.player;
  return directionName(directionNumber(avatar.moveDir.empty() ? avatar.facing : avatar.moveDir));
}

// Returns false in either case, so that a movement can end with it and report "not moved". If
// nothing was forced it leaves the avatar's flags alone; otherwise later movement starts again
// from the direction it faces.
bool ForcedMovement::endForcedMovement() {
  if (!std::exchange(forced_, false)) return false;
  PlayerState& avatar = *field_.game.player;
  avatar.spinning = avatar.animDisabled = facingLocked_ = false;
  avatar.moveDir = avatar.facing;
  return false;
}

// True means that `Player` accepted the step. A call during a step returns false but keeps the
// forced state, while a blocked cell ends it.
bool ForcedMovement::step(std::string_view dir, int frames, bool keepFacing) {
  const PlayerState& avatar = *field_.game.player;
  const Direction* to = directionOf(dir);
  if (!to) return endForcedMovement();
  if (avatar.moving) return false;
  // Has to be set before the collision test: `endForcedMovement` does nothing while this is false,
  // and the `animDisabled` that `slip` or `slide` has just set would stay on in front of a wall.
  forced_ = true;
  const Cell here{avatar.cellX, avatar.cellY}, next = here + to->delta;
  if (const auto landing = field_.collision->ledgeLanding(here.x, here.y, dir)) {
    // Clears spin, locked facing and disabled animation before the jump, then marks the movement
    // as forced again so that it is taken up after the landing.
    endForcedMovement();
    forced_ = true;
    return field_.player->forcedStep(dir, 0, {.ledge = landing});
  }
  const Collision::EnterOptions mover{.surfing = avatar.surfing, .from = here, .dir = dir, .elevation = avatar.currentElevation};
  if (!field_.collision->canEnter(next.x, next.y, mover)) return endForcedMovement();
  return field_.player->forcedStep(dir, frames, {.keepFacing = keepFacing});
}

// Ice has no direction of its own and carries the avatar on the way it was going. If a slide
// locked the facing before, it stays locked here.
bool ForcedMovement::slip(const Row&) {
  field_.game.player->animDisabled = true;
  return step(moveDirection(), FAST, facingLocked_);
}

bool ForcedMovement::walk(const Row& row) { return step(row.dir, row.frames); }

// The sound comes before the attempt, so it is also heard when the way is blocked. The flag is
// taken back here as well, because `step` can fail without ending the forced state.
bool ForcedMovement::spin(const Row& row) {
  PlayerState& avatar = *field_.game.player;
  field_.player->play("SE_M_RAZOR_WIND2");
  avatar.spinning = true;
  if (step(row.dir, row.frames)) return true;
  return avatar.spinning = false;
}

// The lock outlives this step: ice at the end of a slide still carries the avatar without turning
// it, until the forced movement ends.
bool ForcedMovement::slide(const Row& row) {
  field_.game.player->animDisabled = facingLocked_ = true;
  return step(row.dir, row.frames, true);
}

// Does not push while `riding()` holds or the field is locked, and leaves the forced state as it
// is.
bool ForcedMovement::fall(const Row& row) {
  if (field_.travel->riding() || field_.isLocked()) return false;
  return step(row.dir, row.frames);
}

bool ForcedMovement::matJump(const Row&) {
  auto hop = [this](std::function<void()> then) {
    field_.player->play("SE_LEDGE");
    field_.player->startAction({.frames = 16, .jump = "high", .done = std::move(then)});
  };
  // The second hop starts from the end of the first, so the two take 16 + 16 frames. The inner
  // function holds its own copy of `hop`, since the local one is gone by then.
  hop([hop] { hop({}); });
  return true;
}

bool ForcedMovement::matSpin(const Row&) {
  field_.player->play("SE_WARP_IN");
  // The direction at entry is passed through all turns: it counts the laps and decides which way
  // the avatar is thrown.
  continueSpin(moveDirection(), 0);
  return true;
}

// The avatar spins more slowly with every turn; after the last one the mat throws it back where it came from.
void ForcedMovement::continueSpin(std::string_view start, int laps) {
  static constexpr std::pair<std::string_view, std::string_view> NEXT[] = {
      {"down", "left"}, {"left", "up"}, {"up", "right"}, {"right", "down"}};
  // Indexed by `laps`, which reaches 4 at most. Entered facing and moving down, the avatar turns
  // left first and waits 1 + 1 frames; it faces down for the fourth time on turn 16, waits 1 + 8
  // there and on turn 17, and on turn 18 faces up and is thrown that way.
  static constexpr int WAITS[] = {1, 1, 2, 4, 8};
  Player& player = *field_.player;
  std::string_view to = "down";
  for (const auto& [from, next] : NEXT)
    if (from == field_.game.player->facing) to = next;
  player.scriptFace(to);
  if (to == start) ++laps;
  const std::string_view back = directionOf(start)->opposite;
  if (laps > 3 && to == back)
    player.startAction({.frames = 1, .done = [this, back] { field_.player->scriptStep(back, {.frames = 32}); }});
  else
    player.startAction({.frames = 1 + WAITS[laps], .done = [this, start, laps] { continueSpin(start, laps); }});
}

// Only the speed bicycle at full speed gets up the slope.
bool ForcedMovement::muddySlope(const Row&) {
  const Bike& bike = *field_.bike;
  // On foot the speed counts as standing, so the slope cannot be climbed.
  const int speed = bike.has() ? bike.playerSpeed() : Bike::STANDING;
  if (moveDirection() == "up" && speed >= Bike::FASTEST) return false;
  if (bike.has()) field_.bike->updateCounterSpeed(0);
  // Facing is kept, so the avatar slides down backwards if it was looking up the slope.
  return step("down", FAST, true);
}

// --- after each step

auto ForcedMovement::tryDoMetatileBehaviorForcedMovement(Behaviors::Id id) -> Tried {
  // A row number with `moved` false means that the floor matched but no movement began. Only a
  // floor without a matching row ends the forced movement here.
  const std::span<const Row> rows = activeTable();
  for (size_t i = 0; i < rows.size(); ++i)
    if (rows[i].check(id)) {
      // Stored for each kind of matching floor, not just spinners. A walkway thus replaces an
      // earlier spinner, and `tryUpdatePlayerSpinDirection` no longer continues that spin.
      lastSpinTile_ = id;
      return {(this->*rows[i].apply)(rows[i]), int(i) + 1};
    }
  return {endForcedMovement(), 0};
}

// Unlike the lookup above, this applies each matching row, leaves `lastSpinTile_` alone and does
// not end the movement when nothing matches.
bool ForcedMovement::applyTileForcedMovement(Behaviors::Id id) {
  bool moved = false;
  for (const Row& row : activeTable())
    if (row.check(id)) moved |= (this->*row.apply)(row);
  return moved;
}

// A spinning avatar goes on over plain floor until another spinner turns it or a stop tile ends it.
bool ForcedMovement::tryUpdatePlayerSpinDirection() {
  // A wall clears `forced_` in `step`, so the spin is over even though the last spinner is still
  // remembered.
  if (!forced_ || !Behaviors::isSpinTile(lastSpinTile_)) return false;
  const PlayerState& avatar = *field_.game.player;
  if (avatar.moving) return true;
  const Behaviors::Id under = field_.collision->behavior(avatar.cellX, avatar.cellY);
  // False sends `onStepFinished` on to the table, where a floor without a row ends the movement.
  if (Behaviors::isStopSpinning(under)) return false;
  if (Behaviors::isSpinTile(under)) lastSpinTile_ = under;
  // On plain floor the remembered spinner is applied again: after one that turns right, the avatar
  // goes right cell by cell.
  applyTileForcedMovement(lastSpinTile_);
  return true;
}

// Writes the flags directly because `endForcedMovement` skips them when nothing is forced.
// `moveDir` is left as it is.
void ForcedMovement::reset() {
  forced_ = facingLocked_ = false;
  lastSpinTile_.reset();
  field_.game.player->spinning = field_.game.player->animDisabled = false;
}

// More than a query: the first call on another map drops whatever was forced on the old one.
bool ForcedMovement::isForced() {
  if (mapId_ != field_.collision->mapId()) {
    mapId_ = field_.collision->mapId();
    reset();
  }
  return forced_;
}

bool ForcedMovement::fieldControlsLocked() const { return field_.isLocked() || field_.scriptRunning() || field_.warp->isBusy(); }

void ForcedMovement::onStepFinished() {
  const PlayerState& avatar = *field_.game.player;
  if (avatar.moving || fieldControlsLocked()) return;
  // Called for its effect alone: a spin from the previous map must be gone before the next line
  // tests for one.
  isForced();
  if (!tryUpdatePlayerSpinDirection()) tryDoMetatileBehaviorForcedMovement(field_.collision->behavior(avatar.cellX, avatar.cellY));
}

// --- step callbacks of maps

void ForcedMovement::registerStepCallback(std::string_view name, StepCallback callback) {
  stepCallbacks_.insert_or_assign(std::string(name), std::move(callback));
}

bool ForcedMovement::runStepCallback() {
  const Space* space = field_.game.space;
  if (!space) return false;
  const std::string name = space->stepCallbackFor(field_.game.map.current);
  if (name.empty()) return false;
  // Each new setting gets an empty table, so a callback never reads what another left behind;
  // `ash` takes a missing "x" as its first call.
  if (space->stepCallbackSetting != stepTask_) {
    stepTask_ = space->stepCallbackSetting;
    stepData_ = table();
  }
  const auto callback = stepCallbacks_.find(name);
  if (callback == stepCallbacks_.end()) return false;
  // A callback that fails is logged and counts as false, so the field goes on.
  const Result<bool> ran = guard([&] { return callback->second(*stepData_); });
  if (!ran) Logger::warn("[game3/field] %s, which the floor does here, failed: %s", name, ran.error());
  return ran && *ran;
}

// The cell that the avatar stands on or enters.
static Cell destinationOf(const PlayerState& avatar) {
  // During a step this is the target, so the callbacks react when the avatar sets out for a cell,
  // not when it arrives.
  return avatar.moving ? Cell{avatar.targetX, avatar.targetY} : Cell{avatar.cellX, avatar.cellY};
}

// Walking into grass that is covered with ash turns it green. By the next visit it is grey again.
bool ForcedMovement::ash(Table& scratch) {
  constexpr int DELAY = 4;
  static constexpr std::string_view PLACES[] = {"METATILE_Cinderfoot_", "METATILE_Greyash_"};
  const Cell now = destinationOf(*field_.game.player);
  // The first call counts as staying, so grass on which the avatar already stands is not changed.
  const bool stays = scratch.get("x").isNone() || (scratch.get("x") == now.x && scratch.get("y") == now.y);
  scratch.set("x", now.x);
  scratch.set("y", now.y);
  if (stays || !Behaviors::isAshGrass(field_.collision->behavior(now.x, now.y))) return false;
  FxDunmere* effects = field_.effects->dunmere();
  const LayoutNative* cells = field_.game.map.def ? field_.game.map.def->midLayout.get() : nullptr;
  if (!effects || !cells) return false;
  for (const std::string_view place : PLACES) {
    auto label = [&](std::string_view name) {
      return field_.game.constantSet().id("metatile_labels", std::string(place) + std::string(name));
    };
    const auto grey = label("AshGrass"), green = label("NormalGrass");
    // The two places have their own tile numbers; only the one whose grey tile lies in this cell
    // applies.
    if (!grey || !green || cells->midAt(now.x, now.y) != *grey) continue;
    effects->startAsh(now, int(*green), DELAY);
    field_.effects->tallGrassAt(now.x, now.y, false);
  }
  return false;
}

// Thin ice cracks the first time the avatar crosses a cell and breaks the second time. Each cell has a flag that is set by the first
// crossing.
bool ForcedMovement::ice(Table& scratch) {
  constexpr int DELAY = 4;
  // WATCH leads to CRACK or BREAK, and both return to WATCH once the wait is over.
  constexpr int BEGIN = 0, WATCH = 1, CRACK = 2, BREAK = 3;
  const Cell now = destinationOf(*field_.game.player);
  const int state = scratch.get("state").whole();
  auto remember = [&] {
    scratch.set("x", now.x);
    scratch.set("y", now.y);
  };
  const Value cells = field_.game.catalog["icePuzzle"]["coords"];
  const int count = cells.isTable() ? int(cells.table()->length()) : 0;
  if (state == BEGIN) {  // on entering the map: cells without their flag are restored
    for (int i = 1; i <= count; ++i)
      if (!field_.game.flags.getFlag(Value(field_.game.session), i))
        field_.travel->restoreMetatile(cells[i]["x"].whole(), cells[i]["y"].whole());
    remember();
    scratch.set("state", WATCH);
    return false;
  }
  if (state == WATCH) {
    if (scratch.get("x") == now.x && scratch.get("y") == now.y) return false;
    remember();
    const Behaviors::Id id = field_.collision->behavior(now.x, now.y);
    if (!Behaviors::isThinIce(id) && !Behaviors::isCrackedIce(id)) return false;
    // The flag's number is the cell's position in `coords`, from 1, so reordering that list would
    // change which cells count as crossed.
    for (int i = 1; Behaviors::isThinIce(id) && i <= count; ++i)
      if (cells[i]["x"] == now.x && cells[i]["y"] == now.y) {
        field_.game.flags.setFlag(Value(field_.game.session), i, true);
        break;
      }
    scratch.set("delay", DELAY);
    // The cell is kept apart from "x" and "y" because the avatar may have moved on by the time the
    // ice changes.
    scratch.set("iceX", now.x);
    scratch.set("iceY", now.y);
    scratch.set("state", Behaviors::isThinIce(id) ? CRACK : BREAK);
    return false;
  }
  // With a delay of 4, four calls count down and the fifth changes the tile. "x" and "y" stand
  // still meanwhile, so a new cell on which the avatar then stands is noticed at the next WATCH.
  if (const int delay = scratch.get("delay").whole(); delay > 0) {
    scratch.set("delay", delay - 1);
    return false;
  }
  const bool breaks = state == BREAK;
  const Value tiles = field_.game.catalog["icePuzzle"];
  field_.player->play(breaks ? "SE_ICE_BREAK" : "SE_ICE_CRACK");
  if (const Value mid = tiles[breaks ? "hole" : "cracked"]; mid.isNumber())
    field_.setMetatile(scratch.get("iceX").whole(), scratch.get("iceY").whole(), mid.whole(), false);
  const auto broken = field_.game.constantSet().var("VAR_TEMP_1");
  // Only a break writes the variable; a crack leaves it untouched.
  if (breaks && broken) field_.game.flags.setVar(Value(field_.game.session), int(*broken), 1);
  scratch.set("state", WATCH);
  return false;
}

}  // namespace gen3
