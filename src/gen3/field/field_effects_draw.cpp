// Draws field effects in four passes: under people, sorted among them, over them, and over the whole picture.
#include <cmath>

#include "gen3/field/collision.hpp"
#include "gen3/field/effect_mirrors.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects_running.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/itemfinder.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/video/ow_sprites.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// Each size gives the frame width, the frame height and the number of frames asked for. A loaded
// sheet may still hold fewer frames, and drawSurfBlob tests for that.
static constexpr EffectSheets::Size GRASS{16, 16, 5}, WATER{16, 16, 1}, SPLASH{16, 8, 2};
static constexpr int OF_SCENES = 91000;  // index of effects: drawn after people of the same row

namespace effect {

// Adds a whole frame, or its lowest part, to the sorted actors.
static FieldActor* addFrame(Stage& stage, Actors& actors, std::string_view kind, const EffectSheet* sheet,
                            const std::optional<host::Quad>& quad, float x, float y) {
  // Without a quad nothing is added and the result is null, so callers set elevation, sortY and
  // index only after testing the pointer.
  return quad ? stage.add(actors, kind, {.image = sheet->image, .quad = *quad, .x = x, .y = y}) : nullptr;
}

// Follows the avatar's pixel position, so the picture moves smoothly with a step. `y` shifts only
// the picture: a splash is drawn at py + 8 but sorted at py + .5, half a pixel past the avatar's
// row.
static void addAtFeet(Stage& stage, Actors& actors, std::string_view kind, const EffectSheet* sheet, int frame, float y, int index) {
  const PlayerState& avatar = *stage.field.game.player;
  const float px = float(avatar.px), py = float(avatar.py);
  // This test must stay ahead of addFrame, because sheet->quad is evaluated before the call is
  // made.
  if (!sheet) return;
  if (FieldActor* actor = addFrame(stage, actors, kind, sheet, sheet->quad(frame), px, py + y)) {
    actor->elevation = avatar.elevation;
    actor->sortY = py + .5f;
    actor->index = OF_SCENES + index;
  }
}

// The splash frame is 8 px high, so an offset of 8 puts it on the lower half of the avatar's cell.
void Splash::collect(Stage& stage, Actors& actors, int index) const {
  addAtFeet(stage, actors, "field_effect_splash", stage.sheets.load("splash", SPLASH), frame, 8, index);
}
void FeetWater::collect(Stage& stage, Actors& actors, int index) const {
  addAtFeet(stage, actors, "field_effect_splash", stage.sheets.load("splash", SPLASH), frame, 8, index);
}
// This frame is as high as a cell, so it needs no offset. It has a single frame, hence the fixed
// 0.
void HotSprings::collect(Stage& stage, Actors& actors, int index) const {
  addAtFeet(stage, actors, "field_effect_hot_springs", stage.sheets.load("hot_springs_water", WATER), 0, 0, index);
}

void Dust::collect(Stage& stage, Actors& actors, int index) const {
  // Dust stays on the cell where it was started and does not follow the avatar. In row 5, with
  // cells of 16 px, it is drawn at y 88 and sorted at 80.5.
  const EffectSheet* sheet = stage.sheets.load("ground_impact_dust", {16, 8, 3});
  const float x = float(cell.x * CELL), y = float(cell.y * CELL);
  if (!sheet) return;
  if (FieldActor* actor = addFrame(stage, actors, "field_effect_dust", sheet, sheet->quad(frame), x, y + 8)) {
    actor->sortY = y + .5f;
    actor->index = OF_SCENES + index;
  }
}

void Emote::collect(Stage& stage, Actors& actors, int index) const {
  constexpr int SIDE = 16, TALL = 32;
  const EffectSheet* sheet = nobody ? nullptr : stage.sheets.load("emoticons", {SIDE, SIDE, 15});
  if (!sheet) return;
  const PlayerState& avatar = *stage.field.game.player;
  OwSprites* sprites = stage.field.game.owSprites;
  // A null `over` means that the emote belongs to the avatar; position, graphics and elevation all
  // follow this choice.
  const float x = float(over ? over->px : avatar.px), y = float(over ? over->py : avatar.py);
  int h = TALL;
  if (sprites) {
    // An object without a whole graphics number yields -1, which skips the lookup and leaves h at
    // TALL.
    const int look = over ? over->graphicsId.whole(-1) : sprites->playerGraphicsId();
    if (const OwSprite* sprite = look >= 0 ? sprites->getDraw(look) : nullptr) h = sprite->height;
  }
  // A bouncing emote starts from the sprite's real height: for a sprite 32 px high and a height of
  // -4 it is 16 + 8 + 4 = 28 px above y. A negative height therefore raises it. Other emotes stay
  // 16 px above.
  const int above = bounces ? h / 2 + 8 - height : SIDE;
  if (FieldActor* actor = addFrame(stage, actors, "field_effect_emote", sheet, sheet->quad(frame), x, y - float(above))) {
    actor->elevation = over ? over->elevation : avatar.elevation;
    actor->sortY = y + .5f;
    actor->index = OF_SCENES + index;
    actor->priority = 1;
  }
}

// --- on the ground

void Ripple::drawBehind(Stage& stage, const Camera& camera) const {
  stage.draw(stage.sheets.load("ripple", {16, 16, 5}), frame, float(cell.x * CELL), float(cell.y * CELL + 6), camera);
}
void Tracks::drawBehind(Stage& stage, const Camera& camera) const {
  // Tracks::step flips `visible` near the end of its life, which makes the print blink here before
  // it goes.
  if (visible) stage.draw(stage.sheets.load(sheet), frame, float(cell.x * CELL), float(cell.y * CELL), camera, hflip, vflip);
}

// --- in the air

void CutGrass::drawFront(Stage& stage, const Camera& camera) const {
  const EffectSheet* sheet = stage.sheets.load("cut_grass", {8, 8, 1});
  for (const Leaf& leaf : leaves) stage.draw(sheet, 0, leaf.x, leaf.y, camera);
}

void RockDestroy::drawFront(Stage& stage, const Camera& camera) const {
  // Shards appear only after RockDestroy::step has set `shattered`. The index of a shard is also
  // its frame, so shards that are gone must keep their place in the list.
  const EffectSheet* sheet = shattered ? stage.sheets.load("puzzle_rock_fragments", {8, 8, 4}) : nullptr;
  for (size_t i = 0; i < shards.size(); ++i)
    if (!shards[i].gone) stage.draw(sheet, int(i), shards[i].x, shards[i].y, camera);
}

// Drawn over the finished picture, so that the white also covers the darkness.
void Flash::drawOverlay(Stage& stage, int) const { stage.field.game.renderer->fade = host::Color{1, 1, 1, alpha}; }

void SweetScent::drawOverlay(Stage& stage, int timer) const {
  constexpr float WIDEST = 120, BEHIND = 20, MIDDLE_X = 120, MIDDLE_Y = 80;
  // The rings widen while they fade. Halfway, u is .5: the outer radius is 60, the inner one 40
  // and the opacity .3. The inner ring is left out until the outer radius passes 20.
  const float u = float(timer) / LENGTH, radius = u * WIDEST;
  stage.graphics()->setColor({1, .7f, .9f, .6f * (1 - u)});
  for (const float r : {radius, std::max(0.f, radius - BEHIND)})
    if (r > 0) stage.graphics()->ellipse(false, MIDDLE_X, MIDDLE_Y, r, r);
}

}  // namespace effect

// Calls `turn` for every running effect.
template <class F>
void FieldEffects::each(F&& turn) const {
  // Ended effects leave empty slots, which are skipped. The index passed on is the slot number, so
  // a running effect keeps its sorting index when others end.
  for (size_t i = 0; i < running_.size(); ++i)
    if (const Running* running = running_[i].get()) std::visit([&](const auto& it) { turn(it, *running, int(i)); }, running->what);
}

// --- under people

void FieldEffects::drawBehind(float camX, float camY) {
  if (!stage_->graphics()) return;
  const EffectCamera camera{camX, camY};
  // Later calls paint over earlier ones, so the order here is the depth: mirrors lowest, then the
  // surf blob, the avatar's grass and the running effects.
  mirrors_->draw(camera);
  if (FxDunmere* own = dunmere()) own->draw(FxDunmere::Layer::Behind, camera);
  field_.fixtures->drawEscalator(*stage_, camX, camY);
  drawSurfBlob(camera);
  // The whole grass frame goes under people here. addGrass later adds just the lower part among
  // the actors, so that it can cover the feet.
  if (grass_)
    stage_->draw(stage_->sheets.load(grass_->sheet, GRASS), grass_->frame(), float(grass_->cell.x * CELL), float(grass_->cell.y * CELL),
                 camera);
  // The effect types with a matching drawBehind are picked at compile time. If the signature of
  // one no longer fits, the effect drops out of this pass without an error. The other passes work
  // in the same way.
  each([&](const auto& it, const Running&, int) {
    if constexpr (requires { it.drawBehind(*stage_, camera); }) it.drawBehind(*stage_, camera);
  });
}

void FieldEffects::drawSurfBlob(const EffectCamera& camera) {
  const PlayerState& avatar = *field_.game.player;
  if (!avatar.surfing && !avatar.surfHopping && !avatar.dismounting) return;
  constexpr int FRAMES = 6, SIDE = 32;
  const EffectSheet* sheet = stage_->sheets.load("surf_blob", {SIDE, SIDE, FRAMES});
  if (!sheet) return;
  const int way = directionNumber(avatar.facing);
  // Each direction has two frames and direction 4 borrows those of direction 3, mirrored. For
  // direction 4 and an animStep of 1 this gives min(3, 2) * 2 + 1 = 5.
  int frame = std::min(way - 1, 2) * 2 + (surf_ ? surf_->bob.animStep() : 0);
  bool hflip = way == 4;
  // A sheet with fewer than six frames cannot be indexed by the formula above, so the first frame
  // and the flip come from its own animation for the direction.
  if (const EffectAnimation anim = sheet->frames < FRAMES ? sheet->anim(way - 1) : nullptr) {
    const EffectAnim first(anim);
    frame = first.frame;
    hflip = first.hflip;
  }
  float x = float(avatar.px), y = float(avatar.py);
  // During the hop onto the water the blob already waits on the target cell, while the avatar is
  // still on its way.
  if (avatar.surfHopping) {
    x = float(avatar.targetX * CELL);
    y = float(avatar.targetY * CELL);
  }
  // While the avatar steps ashore, the blob stays on the cell being left. This comes second, so it
  // wins if both flags are set.
  if (avatar.dismounting) {
    x = float(avatar.cellX * CELL);
    y = float(avatar.cellY * CELL);
  }
  // The blob is 32 px wide on a 16 px cell, so 8 px less on both axes centers it.
  stage_->draw(sheet, frame, x - 8, y - 8 + float(surf_ ? surf_->bob.y2() : 0), camera, hflip);
}

// --- among people

void FieldEffects::collectActors(std::vector<FieldActor>& actors, float camX, float camY) {
  stage_->newFrame();
  if (!stage_->graphics()) return;
  addGrass(actors);
  addPeople(actors);
  addShadow(actors);
  each([&](const auto& it, const Running&, int index) {
    if constexpr (requires { it.collect(*stage_, actors, index); }) it.collect(*stage_, actors, index);
  });
  if (FxDunmere* own = dunmere()) own->collectActors(actors, {camX, camY});
}

// Grass covers feet while they are in the lower half of its cell.
static bool inGrass(double py, int cellY) {
  // For row 5 the cell spans y 80 to 96, and feet from 88 to 98 count as inside. The 2 px beyond
  // the edge keep the grass on for the start of a step down.
  const double feet = py + CELL;
  return feet >= cellY * CELL + 8 && feet <= cellY * CELL + CELL + 2;
}

void FieldEffects::addGrass(std::vector<FieldActor>& actors) {
  const PlayerState& avatar = *field_.game.player;
  const EffectSheet* sheet = grass_ && inGrass(avatar.py, grass_->cell.y) ? stage_->sheets.load(grass_->sheet, GRASS) : nullptr;
  if (!sheet) return;
  const float x = float(grass_->cell.x * CELL), y = float(grass_->cell.y * CELL);
  if (FieldActor* actor = effect::addFrame(*stage_, actors, "field_effect_grass", sheet, sheet->feet(grass_->frame()), x, y + 8)) {
    actor->elevation = avatar.elevation;
    actor->sortY = y + .5f;
    // The index ranges keep kinds apart: grass from 90000, the shadow at 90500, running effects
    // from 91000 and hot springs of objects from 91500. Object numbers are added to these, so
    // large ones would run into the next range.
    actor->index = 90000;
  }
}

void FieldEffects::addPeople(std::vector<FieldActor>& actors) {
  constexpr int CLOSED = 4;  // the frame that covers a standing player
  const Collision& cells = *field_.collision;
  for (const Ref<ObjectEvent>& object : field_.objects->forDraw()) {
    if (!object->visible || object->hidden || object->invisible) continue;
    // For an object at rest `next` equals `at`, so the hot springs test below needs no separate
    // case for it.
    const Cell at{object->cellX, object->cellY}, next = object->moving ? Cell{object->targetX, object->targetY} : at;
    const float px = float(object->px), py = float(object->py);
    const int number = object->localId.whole();
    // The avatar's own grass cell is skipped, because drawBehind and addGrass already handle it.
    if (cells.isGrass(at.x, at.y) && !(grass_ && grass_->cell == at) && inGrass(object->py, at.y))
      if (const EffectSheet* sheet = stage_->sheets.load("tall_grass", GRASS))
        if (FieldActor* actor = effect::addFrame(*stage_, actors, "field_effect_npc_grass", sheet, sheet->feet(CLOSED), float(at.x * CELL),
                                                 float(at.y * CELL + 8))) {
          actor->elevation = object->elevation;
          actor->sortY = py + .5f;
          actor->index = 90000 + number;
        }
    auto hot = [&](Cell cell) { return Behaviors::isHotSprings(cells.behavior(cell.x, cell.y)); };
    // Both ends of a step must be hot springs, so the water does not show while an object is
    // stepping in or out.
    if (object->virtualId.isNone() && hot(at) && hot(next))
      if (const EffectSheet* sheet = stage_->sheets.load("hot_springs_water", WATER))
        if (FieldActor* actor = effect::addFrame(*stage_, actors, "field_effect_hot_springs", sheet, sheet->quad(0), px, py)) {
          actor->elevation = object->elevation;
          actor->sortY = py + .5f;
          actor->index = 91500 + number;
          actor->disguiseOf = object.get();
        }
  }
}

void FieldEffects::addShadow(std::vector<FieldActor>& actors) {
  const PlayerState& avatar = *field_.game.player;
  // Hops onto the water and off it are jumps too, but get no shadow.
  if (!avatar.jumping || avatar.surfHopping || avatar.dismounting || !field_.player->isVisible()) return;
  const EffectSheet* sheet = stage_->sheets.load("shadow_medium");
  const float px = float(avatar.px), py = float(avatar.py);
  if (!sheet) return;
  // The shadow's lower edge is lined up with that of the cell: a sheet 8 px high would start at py
  // + 8.
  if (FieldActor* actor =
          effect::addFrame(*stage_, actors, "field_effect_shadow", sheet, sheet->quad(0), px, py + CELL - float(sheet->h))) {
    actor->elevation = avatar.elevation;
    // Half a pixel less than py, where the other effects add half, sorts the shadow before the
    // avatar instead of after it.
    actor->sortY = py - .5f;
    actor->index = 90500;
  }
}

// --- over people, and over everything

void FieldEffects::drawFront(float camX, float camY) {
  if (!stage_->graphics()) return;
  const EffectCamera camera{camX, camY};
  if (FxDunmere* own = dunmere()) own->draw(FxDunmere::Layer::Front, camera);
  field_.fixtures->drawWarpArrow(*stage_, camX, camY);
  each([&](const auto& it, const Running&, int) {
    if constexpr (requires { it.drawFront(*stage_, camera); }) it.drawFront(*stage_, camera);
  });
}

void FieldEffects::drawOverlay(float, float) {
  host::Graphics* graphics = stage_->graphics();
  if (!graphics) return;
  each([&](const auto& it, const Running& running, int) {
    if constexpr (requires { it.drawOverlay(*stage_, running.timer); }) it.drawOverlay(*stage_, running.timer);
  });
  // SweetScent leaves its fading pink as the current color, which would tint the itemfinder
  // without this reset.
  graphics->setColor({});
  field_.itemfinder->draw();
}

}  // namespace gen3
