// The services, the locks, and the order of a step.
#include "gen3/field/field.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/field/ambient_cry.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/braille.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/coord_weather.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/dive.hpp"
#include "gen3/field/doors.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/forced_movement.hpp"
#include "gen3/field/ghosts.hpp"
#include "gen3/field/heal_locations.hpp"
#include "gen3/field/itemfinder.hpp"
#include "gen3/field/league_lighting.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/puzzles.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/message_box.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

// Each service receives a field whose later members do not exist yet, so its constructor may use
// only those made before it. `game.field` is set last, so `Field::of` cannot return this field
// while it is half built.
Field::Field(Game& game)
    : game(game),
      map(std::make_unique<Map>(*this)),
      collision(std::make_unique<Collision>(*this)),
      doors(std::make_unique<Doors>(*this)),
      travel(std::make_unique<Travel>(*this)),
      healLocations(std::make_unique<HealLocations>(*this)),
      warp(std::make_unique<Warp>(*this)),
      player(std::make_unique<Player>(*this)),
      forcedMovement(std::make_unique<ForcedMovement>(*this)),
      bike(std::make_unique<Bike>(*this)),
      stepEvents(std::make_unique<StepEvents>(*this)),
      objects(std::make_unique<Objects>(*this)),
      ghosts(std::make_unique<Ghosts>(*this)),
      trainerSight(std::make_unique<TrainerSight>(*this)),
      follower(std::make_unique<Follower>(*this)),
      camera(std::make_unique<CameraObject>(*this)),
      weatherService(std::make_unique<Weather>(*this)),
      coordWeather(std::make_unique<CoordWeather>(*this)),
      effects(std::make_unique<FieldEffects>(*this)),
      fixtures(std::make_unique<FixtureAnimations>(*this)),
      moveShow(std::make_unique<FieldMoveShowDez>(*this)),
      view(std::make_unique<FieldView>(*this)),
      encounters(std::make_unique<Encounters>(*this)),
      battles(std::make_unique<BattleBridge>(*this)),
      dive(std::make_unique<Dive>(*this)),
      braille(std::make_unique<Braille>(*this)),
      ambientCry(std::make_unique<AmbientCry>(*this)),
      leagueLighting(std::make_unique<LeagueLighting>(*this)),
      itemfinder(std::make_unique<Itemfinder>(*this)),
      daycare(std::make_unique<Daycare>(*this)),
      rockPuzzle(std::make_unique<RockPuzzle>(*this)),
      hideAndSeek(std::make_unique<HideAndSeekIsland>(*this)) {
  game.field = this;
}

Field* Field::of(const Game& game) { return dynamic_cast<Field*>(game.field); }

Field::~Field() {
  // Runs before the members are destroyed, so services that are being torn down no longer find
  // this field through the game.
  game.field = nullptr;
  game.map = {};
}

// --- locks

void Field::lock(std::string_view tag) { locks_->emplace(tag); }

// Releasing a tag that is not held does nothing. A refused release of "default" is not remembered,
// so it has to be requested again once the arrival or the preview is over.
void Field::unlock(std::string_view tag) {
  const auto held = locks_->find(tag);
  if (held == locks_->end()) return;
  const bool shared = tag == "default";  // any other tag belongs to one owner, who may release it at any time
  if (shared && (flyLanding || fallWarp || fieldCallback)) return;
  // The preview of the map still covers it.
  if (shared && game.shows("map_preview_screen")) return;
  locks_->erase(held);
}

bool Field::callbackPending() const {
  if (fieldCallback || flyLanding || fallWarp) return true;
  // Some editions also count the walk out of a warp as an arrival, so scripts of the map wait for
  // it.
  return game.session && game.profile().map.onFrameAfterWarpExit && warp->isBusy();
}

bool Field::scriptRunning() const { return game.space && game.space->vm.isRunning(); }

Cell Field::facingCell() const { return Cell{game.player->cellX, game.player->cellY} + deltaOf(game.player->facing); }

// --- start, stop and the order of a step

void Field::start() {
  // Needs a session, because the map and the player's position are taken from it.
  running_ = true;
  if (dive->enabled()) {
    dive->install();
    installFieldMoveEffects();
  }
  if (game.profile().dunmere()) braille->installSpecials();
  bike->installSpecials();
  travel->tempFlagMap = game.session->map;
  player->syncFromSession(session());
  player->syncSavePosition();
}

void Field::stop() {
  finishRuntimeTalk(talk_);
  running_ = false;
  if (game.streams) game.streams->cancelPending();
  // A new set instead of a cleared one: code that still holds the old pointer can compare it with
  // `locks()` and leave the locks of the next run alone.
  locks_ = std::make_shared<Locks>();
  fishing_.reset();
  flyLanding = fallWarp = fieldCallback = false;
  game.player->fishing = false;
  warp->clear();
}

// Works in whole steps and ignores the elapsed time. The order of the calls is part of the
// behavior, since later ones see what earlier ones changed in the same step.
void Field::update(double) {
  if (!running_) return;
  core::Input& input = *game.input;
  // While the HUD is busy, it alone gets the A and B presses.
  auto pressed = [&](std::string_view button) { return input.wasPressed(button) && !(game.hud && game.hud->busy()); };

  pollRuntimeTalk();
  forcedMovement->runStepCallback();
  if (game.space) {
    game.space->vm.tick();
    // Asked again after the tick, so a script that ended just now lets the map's own scripts start
    // in the same step.
    if (!game.space->vm.isRunning()) runOnFrame();
  }
  fixtures->updatePc();
  runFrameTasks();
  ambientCry->tick();
  objects->update();
  map->stepWarm();  // crossing an edge brings new neighbours
  ghosts->sync();
  ghosts->update();
  travel->pollMapChange();
  // Polled a second time because the map may have changed since the first, and a talk ends when
  // its map is left.
  pollRuntimeTalk();
  travel->pollSafariBalls();
  dive->syncAvatar();
  if (game.space) game.space->pollWalkaway(input);
  effects->stepSurfBob();
  // Null stops only the player's own steering; the A and B buttons are still read below.
  player->update(travel->forcedMovementPending() || holdInput_ ? nullptr : &input);
  follower->update();
  travel->updateWaterfall();
  updateFishing();
  // Comes after the player's update, so it acts on the cell and direction of this step.
  if (pressed("a")) interact();
  if (pressed("b")) dive->tryEmerge();
  if (game.tilesets) game.tilesets->stepAnimations();
  effects->step();
  doors->update();
  fixtures->updateEscalator();
  stepEvents->update();
  pollObtainSequence();
  itemfinder->update();
}

// Scripts that a map runs by itself wait until the player has arrived and the field is unlocked. On a map that was just entered they run
// while the field is still locked; if none starts, the field is unlocked here.
void Field::runOnFrame() {
  Space& space = *game.space;
  // Returns before the claim is taken, so `pendingOnFrame` survives until the fade and the arrival
  // are over.
  if ((space.deferOnFrameForFade && game.map.mapSetup) || callbackPending()) return;
  const bool claimed = std::exchange(space.pendingOnFrame, false);
  space.deferOnFrameForFade = false;
  // Without a claim, a lock means that something else is in charge, and the scripts wait.
  if (!claimed && isLocked()) return;
  space.runOnFrame();
  // If a script did start, the lock stays for it. The flags that would make `unlock` refuse were
  // ruled out above by `callbackPending`.
  if (claimed && !space.vm.isRunning()) unlock();
}

void Field::addFrameTask(std::function<bool()> task) { frameTasks_.push_back(std::move(task)); }

// Tasks that are added meanwhile also run in this step.
void Field::runFrameTasks() {
  size_t kept = 0;
  for (size_t i = 0; i < frameTasks_.size(); ++i) {
    // Moved out before the call, because a task may add another one, and the growing vector would
    // then move the function while it runs. The index loop is needed for the same reason.
    std::function<bool()> task = std::move(frameTasks_[i]);
    const auto done = guard([&] { return task(); });
    if (!done) Logger::warn("[game3/field] a task of the field failed: %s", done.error());
    // A task that failed is dropped like a finished one, so it cannot fail again in every step.
    if (done && !*done) frameTasks_[kept++] = std::move(task);
  }
  frameTasks_.resize(kept);
}

// False means that the field is stopped and `done` will not be called, so the caller has to carry
// on by itself.
bool Field::defer(Done done) {
  if (!running_) return false;
  deferred_.push_back(std::move(done));
  return true;
}

void Field::runDeferred() {
  // The list is emptied first, so whatever is deferred during these calls waits for the next run.
  // Each call is guarded, so one failure does not keep the others from running.
  for (Done& done : std::exchange(deferred_, {}))
    if (auto ran = guard([&] { done(); }); !ran) Logger::warn("[game3/field] what waited for this step failed: %s", ran.error());
}

}  // namespace gen3
