// Effects of the ground under the avatar: splashes, ripples, dust, footprints; and its bobbing on the waves.
#include "gen3/field/collision.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects_running.hpp"

namespace gen3 {

using Id = Behaviors::Id;

// Compares the avatar's position with that of the last step: it may have been placed, have started a step or have finished one.
void FieldEffects::updateGroundEffects() {
  const PlayerState& avatar = *field_.game.player;
  EffectGround& ground = stage_->ground;
  // During a step the avatar counts as being on its target cell, so effects start as the step
  // begins.
  const Cell at{avatar.cellX, avatar.cellY}, now = avatar.moving ? Cell{avatar.targetX, avatar.targetY} : at;
  // This must precede the comparison, since the remembered cell is in the old map's coordinates.
  if (ground.mapId != field_.game.map.current) onMapChanged(now);
  if (ground.known && avatar.moving == ground.moving && now == ground.at) return;

  // These describe the previous step and are overwritten just below, but onStepEnded still needs
  // them.
  const bool moved = ground.moving, jumped = ground.jumped, landing = ground.landing;
  ground.known = true;
  ground.moving = avatar.moving;
  ground.at = now;
  // `from` is the cell being left during a step, the previous cell just after one, and the
  // avatar's own cell if it was merely placed.
  ground.from = avatar.moving ? at : moved ? Cell{avatar.prevCellX, avatar.prevCellY} : now;
  ground.jumped = avatar.moving && avatar.jumping;
  ground.landing = ground.jumped && !avatar.surfHopping && !avatar.dismounting;
  auto kind = [&](Cell cell) { return field_.collision->behavior(cell.x, cell.y); };
  // Walking on without a pause from cell 4 over 5 to 6 gives `from` 5 and `now` 6. The step to 5
  // is finished first, with `at` set back to 5 because onStepEnded reads it, and then the step to
  // 6 begins.
  if (moved && avatar.moving) {  // since the last call one step has ended and the next has begun
    ground.at = ground.from;
    onStepEnded(kind(ground.from), jumped, landing);
    ground.at = now;
  }
  const Id here = kind(ground.at), before = kind(ground.from);
  if (avatar.moving) return onStepBegan(here, before);
  if (moved) return onStepEnded(here, jumped, landing);
  // The avatar was placed without a step, so wading effects from its old cell must not carry over.
  ground.shallow = ground.hot = false;
  clearGroundEffects();
  onSpawned(here, before);
}

// The avatar is on another map. After crossing an edge, dust and footprints keep their place in the new map's coordinates; after a warp
// they are dropped.
void FieldEffects::onMapChanged(Cell now) {
  EffectGround& ground = stage_->ground;
  const MapState& map = field_.game.map;
  // The old map is looked up before `ground` is replaced, which would lose its id. If it is not
  // part of the new world there is no shift. With an ox of -20, a print at x 19 moves to -1.
  const auto left = std::ranges::find(*map.world, ground.mapId, &MapState::Placed::id);
  const auto shift = left == map.world->end() ? std::nullopt : std::optional(Cell{left->ox, left->oy});
  ground = {.mapId = map.current};
  clearGroundEffects();
  // Only dust and tracks hold a cell that needs moving; other kinds, such as an emote, run on
  // untouched.
  for (auto& running : running_) {
    if (!running) continue;
    Cell* cell = nullptr;
    if (auto* dust = std::get_if<effect::Dust>(&running->what)) cell = &dust->cell;
    if (auto* tracks = std::get_if<effect::Tracks>(&running->what)) cell = &tracks->cell;
    if (cell && shift)
      *cell = *cell + *shift;
    else if (cell)
      running = nullptr;
  }
  if (grass_ && (grass_->cell != now || !field_.collision->isGrass(now.x, now.y))) grass_ = nullptr;
  if (FxDunmere* own = dunmere()) own->clearGround(shift.value_or(Cell{}));
}

// Ends the effects of the ground that the avatar has left.
void FieldEffects::clearGroundEffects() {
  // Dust and tracks are missing here on purpose of their own timers: they stay behind and play to
  // their end.
  static constexpr std::string_view KINDS[] = {effect::Splash::KIND, effect::FeetWater::KIND, effect::HotSprings::KIND,
                                               effect::Ripple::KIND};
  for (auto& running : running_)
    if (running && std::ranges::count(KINDS, running->kind())) running = nullptr;
}

void FieldEffects::updateWading(Id here, Id before) {
  EffectGround& ground = stage_->ground;
  // The count keeps a second copy from starting while one still runs. FeetWater::step ends itself
  // once ground.shallow is false.
  if (EffectGround::beginsStay(ground.shallow, isFloor(here, Floor::Shallow), isFloor(before, Floor::Shallow)) &&
      !count(effect::FeetWater::KIND))
    start({.what = effect::FeetWater()});
  if (EffectGround::beginsStay(ground.hot, Behaviors::isHotSprings(here), Behaviors::isHotSprings(before)) &&
      !count(effect::HotSprings::KIND))
    start({.what = effect::HotSprings()});
}

void FieldEffects::onSpawned(Id here, Id before) {
  const Cell at = stage_->ground.at;
  if (field_.collision->isGrass(at.x, at.y))
    tallGrassAt(at.x, at.y, true);
  else
    leaveTallGrass();
  updateWading(here, before);
  if (FxDunmere* own = dunmere()) own->onSpawn(here, before);
}

void FieldEffects::onStepBegan(Id here, Id before) {
  // Prints depend on the ground being left, so they take `before` and appear on ground.from.
  startFootprints(before);
  updateWading(here, before);
  // A step begun inside puddles splashes at once; one that enters from dry ground splashes only on
  // arrival, in onStepEnded.
  if (isFloor(here, Floor::Puddle) && isFloor(before, Floor::Puddle)) startSplash();
  if (FxDunmere* own = dunmere()) own->onBeginStep(here, before);
}

void FieldEffects::onStepEnded(Id here, bool jumped, bool landing) {
  const Cell at = stage_->ground.at;
  // The step is over, so the same ground stands for both ends.
  updateWading(here, here);
  if (isFloor(here, Floor::Puddle) && !jumped) startSplash();
  if (isFloor(here, Floor::Pond) || isFloor(here, Floor::Puddle)) startRipple(at);
  // When there is an FxDunmere it handles the landing itself, and the return keeps the dust below
  // from starting as well.
  if (FxDunmere* own = dunmere()) {
    own->onFinishStep(here);
    if (landing) own->jumpLanding(at, here);
    return;
  }
  // Landing on grass, in puddles or on water raises no dust.
  const bool soft =
      field_.collision->isGrass(at.x, at.y) || isFloor(here, Floor::Puddle) || isFloor(here, Floor::Shallow) || Behaviors::isSurfable(here);
  if (landing && !soft) startDust(at);
}

void FieldEffects::startSplash() {
  start({.what = effect::Splash()});
  stage_->play("SE_PUDDLE", 63);
}
void FieldEffects::startRipple(Cell cell) { start({.what = effect::Ripple{cell}}); }
void FieldEffects::startDust(Cell cell) { start({.what = effect::Dust{cell}}); }

void FieldEffects::startFootprints(Id before) {
  const PlayerState& avatar = *field_.game.player;
  if (avatar.biking || !stage_->sheets.known()) return;
  // Deep sand is tested first, and an empty name means that this ground takes no prints.
  const std::string_view name = isFloor(before, Floor::DeepSand)                                     ? "deep_sand_footprints"
                                : isFloor(before, Floor::Sand) || isFloor(before, Floor::Footprints) ? "sand_footprints"
                                                                                                     : "";
  const EffectSheet* sheet = name.empty() ? nullptr : stage_->sheets.load(name);
  if (!sheet) return;
  const EffectAnim print(sheet->anim(directionNumber(avatar.facing)));
  start({.what =
             effect::Tracks{.sheet = name, .cell = stage_->ground.from, .frame = print.frame, .hflip = print.hflip, .vflip = print.vflip}});
}

// --- waves

void FieldEffects::stepSurfBob() {
  const PlayerState& avatar = *field_.game.player;
  if (!avatar.underwater && !avatar.surfing && !avatar.surfHopping && !avatar.dismounting) return resetSurfBob();
  // Going under or coming up starts a new bob, so no phase is carried over between the two.
  if (!surf_ || surf_->underwater != avatar.underwater) surf_ = std::make_unique<Surf>(Surf{.underwater = avatar.underwater});
  using Mode = SurfBob::Mode;
  // The order matters: underwater comes before hopping, and hopping before dismounting. Plain
  // surfing is what remains.
  surf_->bob.tick(avatar.underwater    ? Mode::PlayerAndDez
                  : avatar.surfHopping ? Mode::None
                  : avatar.dismounting ? Mode::JustDez
                                       : Mode::PlayerAndDez);
}

void FieldEffects::resetSurfBob() { surf_ = nullptr; }
int FieldEffects::surfPlayerY2() const { return surf_ ? surf_->bob.playerY2() : 0; }

}  // namespace gen3
