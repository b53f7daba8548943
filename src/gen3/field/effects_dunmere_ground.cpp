// Effects under the avatar's feet: sand, short grass, tire tracks, splashes.
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"

namespace gen3 {

// Chooses effects by the behaviour of the cell that the avatar enters and of the one it leaves.
// Both step handlers pass through `onSpawn`, which keeps the flags `shortGrass_` and `sand_`; the
// effects at the feet run for as long as their flag holds, through `keep`. Tire tracks, bubbles
// and landings are instead left at a cell and end by themselves. `clearGround` adapts all of this
// to another map.
void FxDunmere::startShortGrass() {
  spawn("short_grass", {.along = Cell{8, 8},
                        .effectName = "FLDEFF_SHORT_GRASS",
                        .keep = [this] { return shortGrass_; },
                        .restart = true,
                        .stopOnEnd = false});
}

void FxDunmere::startSandPile() {
  spawn("sand_pile", {.seek = 2,
                      .along = Cell{8, 14},
                      .effectName = "FLDEFF_SAND_PILE",
                      .keep = [this] { return sand_; },
                      .restart = true,
                      .stopOnEnd = false});
}

// Both directions must have numbers from 1 to 4. Rows are the earlier direction, columns the new
// one: 1 then 1 gives the straight track 1, 1 then 3 the bend 7. Turning right round gives the
// straight track of the new direction.
int FxDunmere::tireTrackAnim(std::string_view before, std::string_view now) {
  static constexpr int TRANSITIONS[4][4] = {{1, 2, 7, 8}, {1, 2, 6, 5}, {5, 8, 3, 4}, {6, 7, 3, 4}};
  return TRANSITIONS[directionNumber(before) - 1][directionNumber(now) - 1];
}

void FxDunmere::startTireTracks(Cell cell, int anim) {
  spawnAt("bike_tire_tracks", cell, {8, 8},
          {.anim = anim, .layer = Layer::Behind, .effectName = "FLDEFF_BIKE_TIRE_TRACKS", .stopOnEnd = false, .onStep = [](FxEntry& entry) {
             // From step 42 on the track flickers, hidden every other step, and it is over in step
             // 58.
             constexpr int FADES = 42, GONE = 57;
             if (entry.timer >= FADES) entry.hidden = !entry.hidden;
             return entry.timer > GONE;
           }});
}

FxEntry* FxDunmere::startBubbles(Cell cell) {
  return spawnAt("bubbles", cell, {8, 0}, {.layer = Layer::Front, .effectName = "FLDEFF_BUBBLES", .rise = .5f});
}

// --- when they start

void FxDunmere::onSpawn(Behaviors::Id here, Behaviors::Id before) {
  // Must run for both kinds each time, since it also clears the flag when the avatar leaves such
  // ground, and that ends the effect.
  auto both = [&](Floor kind, bool& flag) { return EffectGround::beginsStay(flag, isFloor(here, kind), isFloor(before, kind)); };
  if (both(Floor::ShortGrass, shortGrass_)) startShortGrass();
  if (both(Floor::DeepSand, sand_)) startSandPile();
}

void FxDunmere::onBeginStep(Behaviors::Id here, Behaviors::Id before) {
  const PlayerState& avatar = *field_.game.player;
  const EffectGround& ground = stage_.ground;
  // Tracks stay on the cell that is left, so its ground counts and not that of the cell ahead.
  const bool soft = isFloor(before, Floor::Sand) || isFloor(before, Floor::DeepSand) || isFloor(before, Floor::Footprints);
  if (avatar.biking && soft && ground.from != ground.at)
    startTireTracks(ground.from, tireTrackAnim(lastMoveDir_.empty() ? avatar.facing : lastMoveDir_, avatar.facing));
  // Set only after the tracks have used the old direction, and also in steps without tracks, so
  // that the next bend is right.
  lastMoveDir_ = avatar.facing;
  onSpawn(here, before);
}

void FxDunmere::onFinishStep(Behaviors::Id here) {
  const EffectGround& ground = stage_.ground;
  // The same cell twice makes the stay begin on arrival: coming from a path, grass starts here,
  // not in `onBeginStep`. Leaving it ends the effect as soon as the step begins.
  onSpawn(here, here);
  if (isFloor(here, Floor::CityWater)) field_.effects->startRipple(ground.at);  // for other water see `FieldEffects`
  if (isFloor(here, Floor::Seaweed)) startBubbles(ground.at);
}

void FxDunmere::jumpLanding(Cell cell, Behaviors::Id here) {
  if (!jumpLandings_) return;
  auto land = [&](std::string_view sheet, int y, std::string_view name) { spawnAt(sheet, cell, {8, y}, {.effectName = name}); };
  if (isFloor(here, Floor::TallGrass)) {
    land("jump_tall_grass", 8, "FLDEFF_JUMP_TALL_GRASS");
    field_.effects->tallGrassAt(cell.x, cell.y, true);
  } else if (isFloor(here, Floor::LongGrass)) {
    land("jump_long_grass", 8, "FLDEFF_JUMP_LONG_GRASS");
  } else if (isFloor(here, Floor::Puddle) || isFloor(here, Floor::ShallowFlowing)) {
    land("jump_small_splash", 12, "FLDEFF_JUMP_SMALL_SPLASH");
  } else if (Behaviors::isSurfable(here)) {
    land("jump_big_splash", 8, "FLDEFF_JUMP_BIG_SPLASH");
  } else {
    field_.effects->startDust(cell);
  }
}

void FxDunmere::clearGround(Cell shift) {
  // The followers are dropped below together with their flags. If they stayed, a stay that begins
  // before the next step would set the flag again and leave two of them running.
  shortGrass_ = sand_ = false;
  for (auto& entry : entries_) {
    if (!entry) continue;
    entry->x += float(shift.x * CELL);
    entry->y += float(shift.y * CELL);
    if (entry->along || entry->sheet == "bike_tire_tracks" || entry->sheet == "water_surfacing") entry = nullptr;
  }
}

}  // namespace gen3
