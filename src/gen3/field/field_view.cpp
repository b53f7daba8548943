// Draws a frame of the field: camera, ground, actors, and what lies above them.
#include "gen3/field/field_view.hpp"

#include "gen3/field/doors.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/field_view_frame.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

// Paints the field back to front, for the screen through `draw` and for other views through
// `take`; both end in `paint`. It settles the camera and the `Frame`, then draws ground, the
// actors of the `under` list, the overhead layer, the actors of the `over` list, front effects
// with weather, and darkness. That order decides what covers what, so a step can't move without
// changing the picture. Tiles, actors and their order live in `picture_` between calls. While it
// exists the view is the game's tile layer and has its `invalidate` registered with the caches.
FieldView::FieldView(Field& field)
    : field_(field),
      picture_(std::make_unique<Picture>(field)),
      entry_(field.game.services.caches.add({.invalidate = [this] { invalidate(); }, .release = {}})) {
  field_.game.tileLayer = this;
}
// The view writes to the game here, so the `Field` and its game must outlive it.
FieldView::~FieldView() { field_.game.tileLayer = nullptr; }

void FieldView::invalidate() {
  Picture& p = *picture_;
  p.tiles.invalidate();
  p.named = {};
  p.darkness = {};
  p.blocks = {};
  // An empty list means that the radii are read again when next needed.
  radii_.clear();
  if (field_.game.tilesets) field_.game.tilesets->invalidate();
  if (field_.game.owSprites) field_.game.owSprites->invalidate();
  field_.weatherService->invalidate();
  field_.effects->invalidate();
  field_.moveShow->invalidate();
  // This resets state as well as pictures: the camera's panning returns to 0 and a radius set by
  // `setFlashRadius` is dropped.
  panX_ = panY_ = 0;
  radius_.reset();
}

void FieldView::invalidateLayoutCell(const LayoutNative& layout, int x, int y) { picture_->tiles.refillCell(layout, x, y); }
void FieldView::invalidateLayer() { picture_->tiles.refill(); }

// --- the camera

// Centred on the avatar's cell. Beside a shop's menu the camera shows the counter instead.
auto FieldView::camera(const FieldPass& pass) const -> Camera {
  Game& game = field_.game;
  const PlayerState& avatar = *game.player;
  if (!pass.world && game.hud && game.hud->besideShop()) {
    const Cell ahead = Cell{avatar.cellX, avatar.cellY} + deltaOf(avatar.facing);
    // Puts the cell ahead in column 2, row 4 of the view, whatever its size. If that cell is (10,
    // 12), the corner is cell (8, 8).
    return {(ahead.x - 2) * CELL, (ahead.y - 4) * CELL};
  }
  // Rounds down instead of towards zero, so that a pan across 0 moves evenly: 0.5 gives 0 and −0.5
  // gives −1.
  const Cell pan = field_.camera->offset() + Cell{int(std::floor(panX_)), int(std::floor(panY_))};
  // With cells of 16 px and a view 240 px wide, an avatar at px 160 gives 160 + 8 − 120 = 48.
  auto corner = [](double at, int size) { return int(std::floor(at + CELL / 2.0 - size / 2.0)); };
  return {corner(avatar.px, pass.w) + pan.x, corner(avatar.py, pass.h) + pan.y};
}

// --- a frame

static std::nullopt_t drawErrorText(host::Graphics& graphics, const FieldPass& pass, host::Color color, const std::string& text) {
  graphics.setColor(color);
  graphics.rectangle(true, {0, 0, float(pass.w), float(pass.h)});
  graphics.setColor({});
  graphics.print(text, 8, 8);
  return std::nullopt;
}

std::optional<Cell> FieldView::take(const FieldShot& shot) {
  return paint({.part = shot.stand ? FieldPass::Part::Actors : FieldPass::Part::Ground, .w = shot.w, .h = shot.h}, &shot);
}

std::optional<Cell> FieldView::paint(const FieldPass& pass, const FieldShot* shot) {
  Game& game = field_.game;
  if (!game.renderer || !game.renderer->graphics) return {};
  host::Graphics& graphics = *game.renderer->graphics;
  (void)getFlashLevel();  // after a change of map this sets the new map's darkness
  const MapDef* def = game.map.def.get();
  if (!def || (!def->midLayout && !Map::isLaidFromBlocks(*def)))
    return drawErrorText(graphics, pass, {.2f, .35f, .55f, 1}, "game3: no layout " + game.map.current);

  Camera corner = camera(pass);
  if (shot) corner.y += shot->panY;
  viewW_ = pass.w;
  viewH_ = pass.h;
  const Frame frame{.pass = pass,
                    .shot = shot,
                    .graphics = graphics,
                    .def = *def,
                    .w = pass.w,
                    .h = pass.h,
                    .camX = float(corner.x),
                    .camY = float(corner.y),
                    .screen = {(pass.w - Display::W) / 2, (pass.h - Display::H) / 2},
                    .mosaic = bgMosaicLevel()};
  // A pass that isn't whole skips the ground, and with it the check for a tileset.
  if (frame.whole() && !drawGround(frame)) return drawErrorText(graphics, pass, {.45f, .2f, .2f, 1}, "game3: no tileset atlas");

  Picture& p = *picture_;
  const bool people = frame.people() && !hideActors;
  if (people) {
    collectActors(frame);
    drawActors(frame, p.order.under);
    if (frame.upright() && p.tiles.drawn()) pass.world->occludeUprightActors([&] { p.tiles.drawOver(graphics); });
  }
  auto overheads = [&] { p.tiles.drawOver(graphics); };
  if (frame.whole() && p.tiles.drawn()) {
    if (frame.mosaic)
      drawMosaic(frame, frame.mosaic, overheads);
    else
      overheads();
    // Writes 0 over the mask codes that `drawSprite` left for people beneath this layer. It has to
    // run before the `over` actors, which then write their own codes on top.
    if (field_.weatherService->maskActive()) field_.weatherService->writeActorMask(graphics, 0, overheads);
  }
  if (people) drawActors(frame, p.order.over);
  if (frame.whole()) drawAbove(frame);
  if (!shot) drawDarkness(frame);
  graphics.setColor({});
  return Cell{corner.x, corner.y};
}

// Everything below people: ground, flat effects, doors, the weather's lower layers.
bool FieldView::drawGround(const Frame& frame) {
  // Rounds up, so that a cell that is only partly in view still counts.
  auto cells = [](int px) { return (px + CELL - 1) / CELL; };
  field_.map->refreshWorld(cells(frame.w), cells(frame.h), field_.game.map.current);
  host::Graphics& graphics = frame.graphics;
  if (!picture_->tiles.draw(graphics, frame.def, int(frame.camX), int(frame.camY), frame.w, frame.h) && !drawBlocks(frame)) return false;
  // The mosaic takes in everything drawn so far. Effects, doors and weather come after it and stay
  // sharp.
  if (frame.mosaic) applyMosaic(frame, frame.mosaic);
  field_.effects->drawBehind(frame.camX, frame.camY);
  field_.doors->draw(graphics, frame.camX, frame.camY, frame.w, frame.h);
  if (frame.weather()) field_.weatherService->drawBelow(graphics, frame.camX, frame.camY, frame.w, frame.h);
  if (field_.fixtures->healing()) {
    const host::Saved saved(graphics);
    const PlayerState& avatar = *field_.game.player;
    graphics.translate(float(avatar.px) - frame.camX - 112, float(avatar.py) - frame.camY - 72);  // as on the handheld's screen
    field_.fixtures->drawHealing(frame.camX, frame.camY);
  }
  // The flash whitens the ground and what lies on it; people are drawn later and keep their
  // colours.
  if (const float white = field_.effects->bgFlashAlpha(); white > 0) {
    graphics.setColor({1, 1, 1, white});
    graphics.rectangle(true, {0, 0, float(frame.w), float(frame.h)});
  }
  graphics.setColor({});
  return true;
}

// Everything above people: effects, the cut-in of field moves, weather.
void FieldView::drawAbove(const Frame& frame) {
  host::Graphics& graphics = frame.graphics;
  auto front = [&] { field_.effects->drawFront(frame.camX, frame.camY); };
  front();
  if (field_.weatherService->maskActive()) field_.weatherService->writeActorMask(graphics, 0, front);
  {
    const host::Saved saved(graphics);
    // Centres an area of the size of `Display` in a view that may be larger; the overlay and the
    // cut-in are laid out inside it.
    graphics.translate(float(frame.screen.x), float(frame.screen.y));
    field_.effects->drawOverlay(frame.camX, frame.camY);
    if (!frame.shot) field_.moveShow->draw(frame.w);
  }
  if (frame.weather()) field_.weatherService->draw(frame.pass.world, graphics, frame.camX, frame.camY, frame.w, frame.h);
}

}  // namespace gen3
