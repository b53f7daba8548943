/*
 * Paints one frame of the overworld from the controller's state. draw() fixes the order: the
 * camera comes first, as the later steps subtract it, then the visible maps, the ground, the
 * figures from back to front, and darkness and fades over them. The lists of maps and figures are
 * refilled for each frame and shared by the steps after them, while the looks of actors stay until
 * their sheets or the player's sprite change. On a tilted world the figures get a pass of their
 * own, and onScreen() finds their places.
 */
#include "gen1/overworld/map_view.hpp"

#include "gen1/overworld/follower.hpp"
#include "render/renderer.hpp"

namespace gen1 {

using core::Cell;

static constexpr int CELL = 16, HALF = 8;
static constexpr float LIGHT = 40;  // px that can be seen around the player in the dark

// An exclamation mark in a bubble.
static constexpr std::string_view BUBBLE = R"(
  ############
 #............#
#......##......#
#......##......#
#......##......#
#......##......#
#......##......#
#......##......#
#..............#
#......##......#
#......##......#
 #............#
  #####..#####
      #..#
       ##)";

static Ref<host::Image> draw(host::Graphics& g, std::string_view rows) {
  host::ImageData art(CELL, CELL, {0, 0, 0, 0});
  // The text begins with a line break, which takes y from -1 to 0 before the first dot is set.
  // Rows and columns must stay within the 16 by 16 picture.
  int x = 0, y = -1;
  for (char dot : rows) {
    if (dot == '\n') {
      x = 0;
      ++y;
      continue;
    }
    if (dot != ' ') art.set(x, y, dot == '#' ? host::Pixel{0, 0, 0, 255} : host::Pixel{255, 255, 255, 255});
    ++x;
  }
  return g.newImage(art);
}

MapView::MapView(const OverworldController& world)
    : world_(world),
      game_(world.game),
      renderer_(*world.game.renderer),
      g_(*world.game.renderer->graphics),
      theme_(&render::Theme::of(world.game)),
      ground_(world.game, world.game.dataset["tilesets"],
              [this](const std::string& tileset) {
                const render::PaletteFX& palettes = renderer_.palettes;
                // Without such a pack the ground gets no colours here; colorZones() then gives
                // each map a palette, unless the mode is mono.
                return palettes.mode().usesGbcPack ? std::optional(palettes.tileColors(*game_.data, tileset)) : std::nullopt;
              }),
      bubble_(gen1::draw(g_, BUBBLE)) {
  rebuildLooks();
}

// Looks hold references to their actors, so clearing them lets go of those from the map before. A
// door whose `destMap` names no map leads back to the last outdoor map, whose tileset is prepared
// instead.
void MapView::rebuildLooks() {
  looks_.clear();
  const Value doors = world_.map->def->get("warps"), maps = game_.dataset["maps"], outside = game_.save->get("lastOutdoor");
  for (int i = 1; doors[i].isTable(); ++i) {
    Value behind = maps[doors[i]["destMap"].text()];
    ground_.prepare((behind.isTable() ? behind : maps[outside["id"].text()])["tileset"].text());
  }
}

void MapView::draw() {
  renderer_.beginWorldPass();
  placeCamera();
  gatherAreas();
  ground_.draw(visibleMaps_, camX_, camY_, width_, height_);
  gatherFigures();
  if (renderer_.tilt.active()) {
    renderer_.beginUprightPass();
    drawFigures();
    // Here the grass comes after all figures; on a flat world drawFigures() lays it over each
    // figure before the next one is drawn.
    renderer_.occludeUprightActors([this] {
      for (const Figure& figure : figures_) drawGrassOver(figure);
    });
    renderer_.endUprightPass();
  } else {
    drawFigures();
  }
  drawDarkness();
  drawFade();
  colorZones();
  renderer_.endWorldPass();
}

// Keeps the player where the handheld showed him: half a cell to the left of the middle.
void MapView::placeCamera() {
  const render::Size view = renderer_.worldViewSize();
  width_ = view.w;
  height_ = view.h;
  // With a view 160 wide this is px - 64: the player covers 64 to 80 and his middle is at 72, 8 px
  // left of the centre. With a height of 144 his middle is at 72 as well, exactly halfway down.
  camX_ = render::wholePx(world_.player->px) + CELL - view.w / 2;
  camY_ = render::wholePx(world_.player->py) + HALF - view.h / 2;
}

void MapView::gatherAreas() {
  visibleMaps_.clear();
  visibleMaps_.push_back({world_.map->grid.get(), {}});
  for (const auto& next : world_.beyond()) visibleMaps_.push_back({next.map->grid.get(), next.at});
}

// --- people

void MapView::add(Actor& actor, Cell at, float lift) {
  // `at` is the neighbour's offset in cells, so people on other maps end up in the px of the
  // current one.
  const Figure figure{&actor, float(std::floor(actor.px)) + float(at.x * CELL), float(std::floor(actor.py)) + float(at.y * CELL), lift};
  const float x = figure.x - float(camX_), y = figure.y - float(camY_);
  // There is a cell to spare at the lower edge, because drawFigure() moves a lifted figure up,
  // possibly into view.
  if (x <= -CELL || y <= -CELL || x >= float(width_) || y >= float(height_ + CELL)) return;
  // Sorted by height on the screen; at the same height the earlier ones are drawn first.
  auto behind = std::upper_bound(figures_.begin(), figures_.end(), figure, [](const Figure& a, const Figure& b) { return a.y < b.y; });
  figures_.insert(behind, figure);
}

// Half a sine wave: nothing at both ends and 12 px in the middle, at 16 of 32.
static float hopHeight(int left, int whole) { return left > 0 ? 12 * std::sin(float(left) / float(whole) * 3.14159f) : 0; }

void MapView::gatherFigures() {
  figures_.clear();
  for (const auto& next : world_.beyond())
    for (const Ref<Actor>& npc : next.npcs)
      if (world_.shown(next.map->id, *npc->def)) add(*npc, next.at);
  for (const Ref<Actor>& npc : world_.npcs) add(*npc);
  // Added before the player, so that he covers it when both are at the same height.
  if (Actor* follower = world_.follower().current()) add(*follower, {}, hopHeight(world_.follower().hopLeft(), 32));
  // Only the player is left out while he is hidden; the others are in the list already.
  if (!world_.flyHidden.isNone()) return;
  float lift = hopHeight(world_.hopLeft(), 32);
  const int beat = game_.logicStep / 4;
  if (!world_.teleportOut.isNone()) {  // spins, then rises; or comes down, then spins
    // The counter runs down from SPIN. Leaving, he stays on the ground until 24 are left, then
    // rises 5 px a count: 70 px with 10 left. Landing, he starts 120 px up, touches the ground
    // after 24 counts and spins out the rest.
    const int left = world_.teleportOut.whole(), gone = OverworldController::SPIN - left;
    lift = float(std::max(0, 24 - (world_.landing() ? gone : left))) * 5;
  }
  // Climbs 3 px a count, up to 144, with a flutter of 1 px that changes every 4 steps of the
  // clock; the arrival below runs the same path down.
  if (!world_.flyAnim.isNone()) lift = float(48 - world_.flyAnim.whole()) * 3 + float(beat % 2);
  if (!world_.flyArrive.isNone()) lift = float(world_.flyArrive.whole()) * 3 + float(beat % 2);
  add(*world_.player, {}, lift);
}

std::string MapView::spriteOf(const Actor& actor) const {
  if (&actor != world_.player.get()) return std::string(actor.def ? actor.def->get("sprite").text() : "");
  if (flying() && game_.dataset["sprites"]["BIRD"].isTable()) return "BIRD";
  // Surfing wins over the bicycle, and a look that the dataset lacks falls back to the plain
  // player.
  std::string_view look = actor.surfing ? "PLAYER_SURFING" : game_.save->get("onBike").truthy() ? "PLAYER_BICYCLE" : "PLAYER";
  return std::string(game_.dataset["sprites"][look].isTable() ? look : "PLAYER");
}

MapView::Look& MapView::lookOf(Actor& actor) {
  const bool player = &actor == world_.player.get();
  auto known = std::find_if(looks_.begin(), looks_.end(), [&](const auto& look) { return look->actor.get() == &actor; });
  // The player's sprite is compared each time because bicycle, water and flight change it. For
  // other actors a new sprite in `def` shows only once the look is rebuilt. The reference handed
  // out holds until that look is erased.
  if (known != looks_.end() && (*known)->serial == theme_->sheets.serial() && (!player || (*known)->sprite == spriteOf(actor)))
    return **known;
  if (known != looks_.end()) looks_.erase(known);

  const std::string sprite = spriteOf(actor);
  const Value row = game_.dataset["sprites"][sprite];
  Ref<host::Image> sheet = theme_->assets.image(row["image"].text());
  auto look = std::make_unique<Look>(Look{&actor, sprite, render::SpriteRenderer(theme_->assets, theme_->sheets, row),
                                          sheet && sheet->height() < 3 * CELL, theme_->sheets.serial()});
  if (!renderer_.palettes.mono())
    if (auto colors = renderer_.palettes.spriteObp(*game_.data, sprite, actor.name())) look->drawing.setObjPalette(colors->colors);
  looks_.push_back(std::move(look));
  return *looks_.back();
}

void MapView::drawFigure(const Figure& figure, float x, float y) {
  Look& look = lookOf(*figure.actor);
  std::string_view facing = look.still ? "down" : std::string_view(figure.actor->facing);
  static constexpr std::string_view ROUND[] = {"down", "left", "up", "right"};
  // Turns every 4 counts: 12 to 15 left gives "right", 8 to 11 gives "up", and so on round as the
  // counter falls.
  if (figure.actor == world_.player.get() && !world_.teleportOut.isNone()) facing = ROUND[world_.teleportOut.whole() / 4 & 3];
  // The shadow is drawn without the lift, so it stays on the ground. From 16 px up there is none.
  if (figure.lift > 0 && figure.lift < 16) {  // the shadow under a hop
    g_.setColor({0, 0, 0, 0.4f});
    g_.ellipse(true, x + 8, y + 11, 5, 2);
    g_.setColor({});
  }
  if (figure.actor == world_.player.get() && flying()) {  // up to the right, down from the left
    facing = "right";
    // He moves as far sideways as up, so the path is a slanted line: 60 px high means 60 px to the
    // side.
    x += world_.flyAnim.isNone() ? -figure.lift : figure.lift;
  }
  look.drawing.draw(g_, x, y - figure.lift, 0, 0, facing, figure.actor->walkPhase, figure.actor->stepFlip);
}

void MapView::drawFigures() {
  const bool upright = renderer_.tilt.active(), dark = world_.dark();
  for (const Figure& figure : figures_) {
    // Measured on the ground, without the lift, so a figure beyond the lit circle is skipped
    // before its place on the screen is worked out.
    if (dark && std::hypot(figure.x - float(world_.player->px), figure.y - float(world_.player->py)) > LIGHT) continue;
    auto [x, y] = onScreen(figure.x, figure.y);
    drawFigure(figure, x, y);
    if (!upright) drawGrassOver(figure);
  }
  drawFieldAction();
  if (const Emote* emote = world_.emote.get(); emote && emote->object && emote->bubble) drawBubble(*emote->object);
  if (const Actor* follower = world_.follower().current(); follower && world_.follower().startled()) drawBubble(*follower);
}

// Where a cell's picture is drawn. On a tilted world its feet stay on the ground.
std::pair<float, float> MapView::onScreen(float px, float py) const {
  const float x = px - float(camX_), y = py - float(camY_);
  if (!renderer_.tilt.active()) return {x, y};
  // Only the middle of the lower edge is put through the tilt; the picture is set back from there
  // at its full size, on whole px.
  auto [footX, footY] = renderer_.tilt.groundPoint(x + HALF, y + CELL, float(width_), float(height_));
  return {std::round(footX) - HALF, std::round(footY) - CELL};
}

bool MapView::inGrass(const Figure& figure) const {
  // The cell under the middle counts, so walking right from x 16 to 32 changes cells at 24.
  // Neighbours to the left or above have negative positions: -16 must give cell -1, which the
  // floor does and plain truncation would not.
  const int x = int(std::floor((figure.x + HALF) / CELL)), y = int(std::floor((figure.y + HALF) / CELL));
  for (const render::VisibleMap& area : visibleMaps_)
    if (area.holds(x, y)) return core::CollPermissions::isGrass(area.grid->codeAt(x - area.at.x, y - area.at.y));
  return false;
}

// Draws tall grass over the lower half of a person who stands in it.
void MapView::drawGrassOver(const Figure& figure) {
  if (figure.lift > 0 || !inGrass(figure)) return;
  ground_.drawOver(visibleMaps_, {figure.x, figure.y + 4, CELL, 8}, float(camX_), float(camY_));
}

void MapView::drawBubble(const Actor& over) {
  auto [x, y] = onScreen(float(over.px), float(over.py));
  // The bubble is 16 px high, so 20 leaves a gap of 4 above the cell.
  if (bubble_) g_.draw(bubble_, x, y - 20);
}

// Draws what happens in the cell before the player: a rod over water, a cut, dust behind a boulder, balls on the nurse's counter.
void MapView::drawFieldAction() {
  const Cell ahead = core::towards(world_.player->facing);
  const auto [left, top] = onScreen(float(world_.player->px + ahead.x * CELL), float(world_.player->py + ahead.y * CELL));
  const float x = left + HALF, y = top + HALF;
  const int beat = game_.logicStep / 8 % 2;
  auto ink = [&](float grey) { g_.setColor({grey, grey, grey, 1}); };
  auto line = [&](float x1, float y1, float x2, float y2) {
    const float points[] = {x1, y1, x2, y2};
    g_.line(points);
  };
  ink(0);
  if (!world_.fishPose.isNone()) {
    line(x - float(ahead.x * HALF), y - float(ahead.y * HALF) - 4, x, y - 6);
    line(x, y - 6, x, y + float(beat));
    g_.ellipse(true, x, y + 2 + float(beat), 2, 2, 8);
  }
  if (!world_.cutAnim.isNone()) {
    // Grows by half a px a count: with 8 left of 24 the three lines are 8 px long each way.
    const float cut = float(24 - world_.cutAnim.whole()) / 2;
    for (float side : {-4.f, 0.f, 4.f}) line(x - 6 + side, y + 6, x - 6 + side + cut, y + 6 - cut);
  }
  if (!world_.dustAnim.isNone()) {
    // The clouds shrink as they drift apart: 20 gives a radius of 4 and a spread of 3, 5 gives 1
    // and 6.
    const float radius = float(world_.dustAnim.whole()) / 5, spread = 7 - radius;
    ink(0.66f);
    for (float side : {-1.f, 0.f, 1.f}) g_.ellipse(true, x + side * spread, y + 4 - std::abs(side) * 2, radius, radius, 8);
  }
  // Back to the plain colour, or the balls would be tinted with the last ink.
  g_.setColor({});
  if (Ref<host::Image> balls = world_.healAnim.isNone() ? nullptr : theme_->assets.image("assets/generated/battle/balls.png"))
    for (int i = std::min(world_.healAnim.whole(), 6); i-- > 0;) {  // the second row lies behind the first
      const int column = i % 3, row = i / 3;
      g_.draw(balls, host::Quad{0, 0, 8, 8}, x - 11 + float(column * 7), y - 9 - float(row * 5 + beat));
    }
}

// --- over everything

void MapView::drawDarkness() {
  if (!world_.dark()) return;
  const float x = float(world_.player->px) - float(camX_) + 8, y = float(world_.player->py) - float(camY_) + 4;
  g_.setColor({0, 0, 0, 1});
  g_.rectangle(true, {0, 0, float(width_), y - LIGHT});
  g_.rectangle(true, {0, y + LIGHT, float(width_), float(height_)});
  // The circle is built from 20 strips, each 4 px high, with black on both sides. The width is
  // taken at the middle of a strip and rounded down to an even number: the top strip leaves 12 px
  // open on each side, the one at row 0 leaves 38.
  for (float row = -LIGHT; row < LIGHT; row += 4) {
    const float half = std::floor(std::sqrt(LIGHT * LIGHT - (row + 2) * (row + 2)) / 2) * 2;
    g_.rectangle(true, {0, y + row, x - half, 4});
    g_.rectangle(true, {x + half, y + row, float(width_), 4});
  }
  g_.setColor({});
}

void MapView::drawFade() {
  if (world_.isPoisonFlashing()) {
    g_.setColor({0, 0, 0, 0.4f});
    g_.rectangle(true, {0, 0, float(width_), float(height_)});
    g_.setColor({});
  }
  // The level is the opacity of the fade, which also covers a poison flash drawn just before.
  if (!world_.screenFade || world_.screenFade->level <= 0) return;
  const float shade = world_.screenFade->white ? 1 : 0;
  g_.setColor({shade, shade, shade, float(world_.screenFade->level)});
  g_.rectangle(true, {0, 0, float(width_), float(height_)});
  g_.setColor({});
}

// --- colours, for editions with one palette for each map

std::optional<render::Palette> MapView::paletteOf(const Map& map) const {
  const render::PaletteFX& palettes = renderer_.palettes;
  const Table& data = *game_.data;
  // The map's own palette comes first; the rules below serve only maps without one, and being
  // outdoors is tested before being a cave.
  if (auto own = palettes.pal(data, map.id)) return own;
  if (map.def->get("outdoor").truthy()) return palettes.pal(data, "ROUTE");
  if (map.def->get("dark").truthy() || game_.dataset["encounters"][map.id].isTable()) return palettes.pal(data, "CAVE");
  return palettes.pal(data, game_.save->get("lastOutdoor")["id"].text());  // a building looks like its town
}

void MapView::colorZones() {
  surfaceZones_.clear();
  worldZones_.clear();
  // Both lists were emptied above, so a switch to these modes leaves no zones from an earlier
  // frame.
  if (renderer_.palettes.mono() || renderer_.palettes.mode().usesGbcPack) return;  // these modes colour everything themselves
  const auto here = paletteOf(*world_.map);
  surfaceZones_.push_back({here, {0, 0, 304, 160}});
  worldZones_.push_back({here, {0, 0, float(width_), float(height_)}});
  // Each neighbour gets its own zone in px of the view: an offset of 20 cells with the camera at
  // 100 starts at 220.
  for (const auto& next : world_.beyond())
    worldZones_.push_back({paletteOf(*next.map),
                           {float(next.at.x * CELL - camX_), float(next.at.y * CELL - camY_), float(next.map->widthCells * CELL),
                            float(next.map->grid->heightCells() * CELL)}});
}

}  // namespace gen1
