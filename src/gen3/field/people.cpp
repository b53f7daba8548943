/*
 * Brings trainers who see the player to him for battle, lets a companion trail behind him, and
 * tells the view how far an object moved by scripts is from him. `TrainerSight::check` picks up to
 * two trainers. The first comes through a chain of callbacks (mark, walk, talk) under a field
 * lock. The second joins before the script starts if both fight together, or else waits in a frame
 * task. These callbacks compare the `locks()` they captured with the current ones, and give up if
 * the field was restarted. `Follower` must be updated before its actor is asked for.
 */
#include "gen3/field/people.hpp"

#include "gen3/creatures/party.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_actor.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

// --- trainers who see the player

static constexpr std::string_view TRAINER_LOCK = "trainer";
static constexpr int ONE_WAY = 1, ALL_WAYS = 3;  // values of `trainerType`: sees only ahead; sees in all directions

// Only opening rows that lock or turn people are skipped: `lock`, `face_player`, `trainer_battle`
// gives the third row. Any other command before the battle gives an empty value, so a person who
// talks first is no trainer here.
Value TrainerSight::battleOf(const Value& def) const {
  Space* space = field_.game.space;
  const Value rows = space ? space->ensureBundle().get("scripts")[def["scriptKey"].text()] : Value();
  for (int i = 1;; ++i) {
    Value row = rows[i], command = row[1];
    if (command == "trainer_battle") return row;
    if (command != Value("lock") && command != Value("lock_all") && command != Value("face_player")) return {};
  }
}

std::optional<int> TrainerSight::trainerOf(const Value& def) const {
  const Value trainer = battleOf(def)[3];
  return trainer.isNumber() ? std::optional(trainer.whole()) : std::nullopt;
}

// The two belong to one double battle: they have the same trainer number, or the first one's row names the other's.
bool TrainerSight::fightBesideEachOther(const ObjectEvent& one, const ObjectEvent& other) const {
  // `second` must be a number, because two missing values could otherwise pass as equal.
  const Value own = battleOf(one.def), second = battleOf(other.def)[3];
  return own[2] == "double" && second.isNumber() && (own[3] == second || own[8] == second);
}

bool TrainerSight::wayIsFree(const ObjectEvent& object, const Seen& seen) const {
  const Collision& cells = *field_.collision;
  const Cell delta = deltaOf(seen.dir);
  // Starts from the target cell, where a trainer in mid-step will stand.
  Cell at{object.targetX, object.targetY};
  // Tests the cells between the two, not the player's own, which he occupies. At distance 3 that
  // is two cells. For the last border only the passage in this direction is tested.
  for (int i = 1; i < seen.cells; ++i) {
    const Cell next = at + delta;
    if (!cells.canEnter(next.x, next.y, {.surfing = false, .from = at, .dir = seen.dir, .elevation = object.elevation})) return false;
    at = next;
  }
  return !cells.directionallyImpassable(at, at.x + delta.x, at.y + delta.y, seen.dir);
}

auto TrainerSight::sees(const ObjectEvent& object) const -> Seen {
  const int kind = object.def["trainerType"].whole(), range = object.def["range"].whole();
  if ((kind != ONE_WAY && kind != ALL_WAYS) || range <= 0) return {};
  if (!object.visible || object.hidden || object.invisible || !object.foreignMap.isNone()) return {};
  const PlayerState& player = *field_.game.player;
  const Cell way = Cell{player.cellX, player.cellY} - Cell{object.targetX, object.targetY};
  const int cells = std::abs(way.x) + std::abs(way.y);
  // The player must be in the same row or column. A trainer at (4, 2) and a player at (4, 5) give
  // (0, 3): distance 3, direction "down", within a range of 3 or more.
  if (!cells || cells > range || (way.x && way.y) || object.elevation != player.elevation) return {};
  const Seen seen{way.x ? (way.x > 0 ? "right" : "left") : (way.y > 0 ? "down" : "up"), cells};
  if ((kind == ONE_WAY && seen.dir != object.facing) || !wayIsFree(object, seen)) return {};
  const std::optional<int> trainer = trainerOf(object);
  const Game& game = field_.game;
  if (!trainer || game.flags.isTrainerDefeated(Value(game.session), *trainer)) return {};
  const bool wantsTwo = battleOf(object.def)[2] == "double";  // does not approach a player with a single creature
  const Ref<Table> own = game.session->party ? game.session->party : list();
  if (wantsTwo && Party::monsStateToDoubles(*own, game.kivvet) != Party::PLAYER_HAS_TWO_USABLE_MONS) return {};
  return seen;
}

bool TrainerSight::check() {
  if (!field_.game.space || field_.isLocked() || field_.scriptRunning()) return false;
  Ref<ObjectEvent> first;
  Seen of;
  // A second trainer from an earlier sighting is dropped, which also ends his `waitForTurn` task.
  secondTrainer_ = nullptr;
  for (const Ref<ObjectEvent>& object : field_.objects->live().order) {
    const Seen seen = sees(*object);
    if (!seen.cells) continue;
    // The order of the pool decides who comes first, not the distance.
    if (first) {
      secondTrainer_ = object;
      break;
    }
    first = object;
    of = seen;
  }
  if (!first) return false;
  approachPlayer(first, of);
  return true;
}

// The trainer shows an exclamation mark and walks up to the player; both turn to each other, and the trainer's script takes over.
void TrainerSight::approachPlayer(const Ref<ObjectEvent>& object, const Seen& seen) {
  // Held through the whole approach, until `startTalk` has started the script.
  field_.lock(TRAINER_LOCK);
  // A trainer who sees in all directions may be looking elsewhere, so he is turned first.
  field_.objects->startTrack(object->localId, {{.kind = "face", .dir = seen.dir}}, {});
  field_.effects->startExclamation(object.get(), [this, object, seen, locks = field_.locks()] {
    if (locks != field_.locks()) return;  // the field has been restarted
    constexpr int WALK = 16;
    // One step fewer than the distance, to stop beside the player. At distance 1 the list is
    // empty, and the talk follows without a walk.
    const std::vector<MovementAction> steps(size_t(seen.cells - 1), {.kind = "walk", .dir = seen.dir, .frames = WALK});
    field_.objects->startTrack(object->localId, steps, [this, object, seen, locks] {
      if (locks == field_.locks()) startTalk(object, seen.dir);
    });
  });
}

void TrainerSight::startTalk(const Ref<ObjectEvent>& object, std::string_view dir) {
  Game& game = field_.game;
  field_.objects->copyObjectXYToPerm(object->localId);  // the trainer stays there from now on
  // The trainer came in direction `dir`, so the player looks the opposite way: up at one who
  // walked down.
  field_.player->scriptFace(directionOf(dir)->opposite);
  field_.objects->facePlayer(object->localId);
  field_.objects->freeze(object->localId);
  if (secondTrainer_ && fightBesideEachOther(*object, *secondTrainer_)) {  // both walk up before the script starts
    // Cleared before the second approach, so that the second trainer's own `startTalk` does not
    // find him again. That call then starts his script, and the first trainer's is not started. If
    // he no longer sees the player, the first one's script starts below.
    const Ref<ObjectEvent> other = std::exchange(secondTrainer_, nullptr);
    if (const Seen seen = sees(*other); seen.cells) return approachPlayer(other, seen);
  }
  const bool begun = game.space->startScript(object->def["scriptKey"].text(), object->localId, directionNumber(game.player->facing));
  // Unlocked only after the script has started, so that the field is not free in between.
  field_.unlock(TRAINER_LOCK);
  if (!begun) field_.objects->release();
  if (begun && secondTrainer_) waitForTurn(secondTrainer_);
}

void TrainerSight::waitForTurn(const Ref<ObjectEvent>& object) {
  field_.addFrameTask([this, object, locks = field_.locks(), map = field_.objects->mapId()] {
    // Gives up if another sighting has replaced this trainer, the field was restarted or the map
    // has changed.
    if (secondTrainer_ != object || locks != field_.locks() || map != field_.objects->mapId()) return true;
    if (field_.scriptRunning() || field_.isLocked() || field_.battles->isActive() || field_.warp->isBusy()) return false;
    secondTrainer_ = nullptr;
    // Asked anew, because the player may have moved or the trainer may have been beaten meanwhile.
    if (const Seen seen = sees(*object); seen.cells) approachPlayer(object, seen);
    return true;
  });
}

// --- the follower

int Follower::graphics() const { return field_.game.data->get("field")["follower"]["graphics"].whole(-1); }

// The follower enters the cell that the player leaves. On a new map it starts on the player's own cell.
void Follower::update() {
  if (graphics() < 0) return;
  const PlayerState& player = *field_.game.player;
  const Cell left{player.cellX, player.cellY}, way = left - at_;
  // Up to 2 cells are caught up in one step. A greater distance means that the player was moved
  // elsewhere, so the follower is put on his cell.
  if (map_ != field_.session().map || std::abs(way.x) + std::abs(way.y) > 2) {
    map_ = field_.session().map;
    from_ = at_ = left;
  }
  // Once this step's cell has been taken over, later calls during the same step change nothing.
  // With the follower at (5, 5) and the player leaving (6, 5), the first call sets the way from
  // (5, 5) to (6, 5), facing right.
  if (!player.moving || left == at_) return;
  from_ = at_;
  at_ = left;
  flip_ = !flip_;
  for (const Direction& direction : DIRECTIONS)
    if (way.x * direction.delta.x + way.y * direction.delta.y > 0) facing_ = direction.name;
}

std::optional<FieldActor> Follower::actor() const {
  const PlayerState& player = *field_.game.player;
  const int look = graphics();
  if (look < 0 || map_ != field_.session().map || !player.visible || player.surfing || player.underwater || player.biking) return {};
  if (at_ == Cell{player.cellX, player.cellY} && !player.moving) return {};  // still hidden on the player's cell
  FieldActor actor{.kind = FieldActor::Kind::Follower, .elevation = player.elevation};
  // The player's progress drives the follower too, so both arrive together. At rest it stands on
  // `at_`.
  const double gone = player.moving ? player.progress : 1;
  actor.x = float((from_.x + (at_.x - from_.x) * gone) * CELL);
  actor.y = float((from_.y + (at_.y - from_.y) * gone) * CELL);
  actor.graphicsId = look;
  actor.facing = facing_;
  actor.walkPhase = player.moving && player.progress < .5 ? 1 : 0;
  actor.stepFlip = flip_;
  return actor;
}

// --- the camera

CameraObject::CameraObject(Field& field) : field_(field) {
  if (!field.game.space) return;
  // The handlers keep `this`, so the object must live as long as the space may call them.
  field.game.space->specials["CameraSpawn"] = [this](ScriptContext&) {
    spawn();
    return Space::SpecialAnswer{};
  };
  field.game.space->specials["CameraRemove"] = [this](ScriptContext&) {
    remove();
    return Space::SpecialAnswer{};
  };
}

// If the object list was rebuilt on the same map, the camera object is added to it again.
ObjectEvent* CameraObject::object() const {
  if (!object_) return nullptr;
  Objects& objects = *field_.objects;
  // Compares the object and not just the id, since another one may have taken the id.
  if (objects.find(Objects::CAMERA) == object_.get()) return object_.get();
  if (objects.hasMap() && objects.mapId() == mapId_) {
    objects.addExtra(object_);
    return object_.get();
  }
  object_ = nullptr;
  mapId_.clear();
  return nullptr;
}

// Halves go up for negative values as well (2.5 to 3, −2.5 to −2), so the rounding does not change
// direction at zero.
static int rounded(double value) { return int(std::floor(value + 0.5)); }

Cell CameraObject::offset() const {
  const ObjectEvent* eye = object();
  // After a removal the view stays where the camera was left.
  if (!eye) return lastOffset_;
  const PlayerState& player = *field_.game.player;
  return {rounded(eye->px - player.px), rounded(eye->py - player.py)};
}

ObjectEvent* CameraObject::spawn(std::string_view facing) {
  if (ObjectEvent* there = object()) return there;
  constexpr int ORDINARY = 18, STANDS = 8;
  const PlayerState& player = *field_.game.player;
  object_ = field_.objects->spawn(Value(table({{"localId", Objects::CAMERA},
                                               {"x", player.cellX + rounded(double(lastOffset_.x) / CELL)},
                                               {"y", player.cellY + rounded(double(lastOffset_.y) / CELL)},
                                               {"graphicsId", ORDINARY},
                                               {"movementType", STANDS},
                                               {"elevation", 3}})));
  mapId_ = field_.objects->mapId();
  object_->visible = false;
  object_->hidden = true;
  // The cell above is rounded, but the pixels are exact, so the view does not jump when the object
  // takes over. The stored offset is then used up and cleared.
  object_->px = player.px + lastOffset_.x;
  object_->py = player.py + lastOffset_.y;
  object_->facing = facing.empty() ? std::string_view(player.facing) : facing;
  lastOffset_ = {};
  field_.objects->endTrack(Objects::CAMERA);
  return object_.get();
}

bool CameraObject::remove() {
  const Ref<ObjectEvent> eye(object());
  // Must come before `object_` is cleared, since `offset` would then return the old value.
  if (eye) lastOffset_ = offset();
  object_ = nullptr;
  mapId_.clear();
  field_.objects->endTrack(Objects::CAMERA);
  const ObjectEvent* there = field_.objects->find(Objects::CAMERA);
  // An object that has replaced the camera's own under the same id is left alone.
  return there && (!eye || eye == there) && field_.objects->removeExtra(Objects::CAMERA);
}

void CameraObject::reset() {
  // Compares directly instead of calling `object()`, which could add the object to the list again.
  if (object_ && field_.objects->find(Objects::CAMERA) == object_.get()) field_.objects->removeExtra(Objects::CAMERA);
  object_ = nullptr;
  mapId_.clear();
  lastOffset_ = {};
}

}  // namespace gen3
