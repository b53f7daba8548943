/*
 * Paints the world as the controller holds it at that moment: ground first, then people from back
 * to front, then the bubble, the flash and the fade, and last the sign with the place's name. The
 * camera is placed at the start of each painting, and the ground, the people and the grass over
 * their feet all use that position. Ground and figures are kept between paintings together with
 * their colours, so a change of hour, light or sprite has to go through one of the rebuilding
 * methods or be noticed by the caches' own checks.
 */
#include "gen2/overworld/map_view.hpp"

#include <cmath>

#include "render/gen2_chrome.hpp"
#include "render/gen2_palettes.hpp"

namespace gen2 {

// Sizes in px: a cell is 16 wide and high, and HALF leads to its middle.
static constexpr int CELL = 16, HALF = 8;

// Keeps references into the world, the game and its renderer, so all of them must outlive the
// view, and the renderer must exist before it.
MapView::MapView(WorldController& world)
    : world_(world),
      game_(world.game),
      renderer_(*world.game.renderer),
      g_(*world.game.renderer->graphics),
      theme_(&render::Theme::of(world.game)) {}

// The same tile set has other colours in a town, in a cave and at night.
void MapView::buildGround() {
  // Needs a loaded map. A ground that already fits the hour and the environment is kept, since a
  // new one means painting its sheets again.
  const std::string daytime(world_.daytime()), environment(world_.map->def->get("environment").text());
  if (ground_.ground && daytime == daytime_ && environment == environment_) return;
  daytime_ = daytime;
  environment_ = environment;
  const Value tilesets = game_.data->get("gen2Tilesets"), map = world_.map->def;
  // The painter asks for the colours by tile set name. The function reads daytime_ through the
  // view when it is called, which is why that field is set before the painter is made.
  ground_.ground = std::make_unique<render::MapPainter>(game_, tilesets, [this, tilesets, map](const std::string& tileset) {
    return render::Palettes::tileColors(game_.data, map, tilesets[tileset], daytime_);
  });
  ground_.ground->setRoofs(game_.data->get("gen2Roofs"));
}

// The figures go as well, because their palettes were chosen for the old hour. They come back one
// by one in lookOf() when they are next drawn.
void MapView::rebuildLooks() {
  looks_.clear();
  buildGround();
}

void MapView::recolor() {
  // Dropping the ground forces a new one. Light in a cave changes neither the hour nor the
  // environment, so buildGround() would otherwise keep the old colours.
  ground_.ground = nullptr;
  if (world_.map) rebuildLooks();
}

void MapView::updateDaytime() {
  if (world_.map && world_.daytime() != daytime_) rebuildLooks();
}

void MapView::draw() {
  renderer_.drawWorldPlane([this] { paint(); });
  drawSign();
}

void MapView::placeCamera() {
  const render::Size view = renderer_.worldViewSize();
  width_ = view.w;
  height_ = view.h;
  // In a view of 160 by 144 px the player's cell is drawn at (64, 64): its right edge is on the
  // middle line, and its height is centred.
  camX_ = render::wholePx(world_.player->px) + CELL - view.w / 2;
  camY_ = render::wholePx(world_.player->py) + HALF - view.h / 2;
  // While the map shakes the picture jumps sideways every two counts: 7 and 6 give +2 px, 5 and 4
  // give -2 px.
  if (world_.shakeLeft_ > 0) camX_ += world_.shakeLeft_ / 2 % 2 ? 2 : -2;
  world_.camera->x = camX_;
  world_.camera->y = camY_;
}

void MapView::paint() {
  placeCamera();
  // Filled before any drawing, since the grass in drawPeople() is drawn from the same list. The
  // current map comes first, without an offset.
  visibleMaps_.clear();
  visibleMaps_.push_back({world_.map->grid.get(), {}});
  for (const NeighbourMap& next : world_.beyond()) visibleMaps_.push_back({next.grid.get(), next.at});
  ground_->draw(visibleMaps_, camX_, camY_, width_, height_);

  if (renderer_.tilt.active()) {
    renderer_.beginUprightPass();
    drawPeople();
    renderer_.endUprightPass();
  } else {
    drawPeople();
  }
  auto veil = [&](float shade, float alpha) {
    g_.setColor({shade, shade, shade, alpha});
    g_.rectangle(true, {0, 0, float(width_), float(height_)});
    g_.setColor({});
  };
  // The flash is drawn before the fade, so a full fade covers it too.
  if (world_.poisonFlashLeft_ > 0) veil(0, 0.4f);
  if (world_.fade_.level > 0) veil(world_.fade_.white ? 1 : 0, float(world_.fade_.level));
}

// --- people

std::string MapView::spriteOf(const Actor& actor) const {
  // The player's picture depends on the state and falls back in steps: PLAYER_SURFING_GIRL, then
  // PLAYER_SURFING, then PLAYER, whichever has a row first.
  const Value sprites = game_.data->get("gen2Sprites");
  if (&actor == world_.player.get()) {
    const bool girl = game_.save->get("player")["gender"] == "girl";
    std::string_view look = world_.playerState == "surf" ? "PLAYER_SURFING" : world_.playerState == "bike" ? "PLAYER_BICYCLE" : "PLAYER";
    std::string hers = std::string(look) + "_GIRL";
    if (girl && sprites[hers].isTable()) return hers;
    return std::string(sprites[look].isTable() ? look : "PLAYER");
  }
  std::string sprite(actor.def->get("sprite").text());
  // Only the last character is read as the number of the variable, so VAR_ names reach the entries
  // 0 to 9.
  if (sprite.starts_with("VAR_")) sprite = world_.variableSprites->get(int(sprite.back() - '0')).text();
  return sprite;
}

// A kept look is used again while the sheets' serial and the sprite's name are unchanged,
// otherwise it is replaced. Looks are held by pointer, so the reference stays good when the list
// grows, but not after rebuildLooks().
MapView::Look& MapView::lookOf(Actor& actor) {
  std::string sprite = spriteOf(actor);
  auto known = std::find_if(looks_.begin(), looks_.end(), [&](const auto& look) { return look->actor.get() == &actor; });
  if (known != looks_.end() && (*known)->serial == theme_->sheets.serial() && (*known)->sprite == sprite) return **known;
  if (known != looks_.end()) looks_.erase(known);
  const Value row = game_.data->get("gen2Sprites")[sprite];
  Ref<host::Image> sheet = theme_->assets.image(row["image"].text());
  // A sheet lower than 48 px has no room for three cells, so it is taken as one-sided and
  // drawFigure() always shows it facing down.
  auto look = std::make_unique<Look>(Look{&actor, sprite, render::SpriteRenderer(theme_->assets, theme_->sheets, row),
                                          sheet && sheet->height() < 3 * CELL, theme_->sheets.serial()});
  if (auto colors = render::Palettes::spritePalette(game_.data, daytime_, Value(world_.map->def), row, Value(actor.def)))
    look->drawing.setObjPalette(colors);
  looks_.push_back(std::move(look));
  return *looks_.back();
}

// Where a cell's picture is drawn. On a tilted world its feet stay on the ground.
std::pair<float, float> MapView::onScreen(float px, float py) const {
  const float x = px - float(camX_), y = py - float(camY_);
  if (!renderer_.tilt.active()) return {x, y};
  // The middle of the cell's lower edge is what gets projected, and the picture is then set back
  // from that point by half a cell and one cell. Rounding keeps it on whole px.
  auto [footX, footY] = renderer_.tilt.groundPoint(x + HALF, y + CELL, float(width_), float(height_));
  return {std::round(footX) - HALF, std::round(footY) - CELL};
}

void MapView::drawPeople() {
  order_.clear();
  // Sorted by height on the map, so people further down cover those behind them. Equal heights
  // keep the order of adding, and the player, added last, ends up in front.
  auto add = [&](Actor* actor) { order_.insert(std::ranges::upper_bound(order_, actor->py, {}, &Actor::py), actor); };
  for (const Ref<Actor>& npc : world_.npcs) add(npc.get());
  add(world_.player.get());
  for (Actor* actor : order_) {
    const float px = float(std::floor(actor->px)), py = float(std::floor(actor->py));
    auto [x, y] = onScreen(px, py);
    if (x <= -CELL || y <= -CELL || x >= float(width_) || y >= float(height_ + CELL)) continue;
    const bool player = actor == world_.player.get();
    // The hop is half a sine wave over 32 counts: 0 px at 32, 12 px at 16 and 0 px again at the
    // end.
    const float lift = player && world_.hopLeft_ > 0 ? 12 * std::sin(float(world_.hopLeft_) / 32 * 3.14159f) : 0;
    drawFigure(*actor, x, y, lift);
    // Tall grass is drawn over the lower half of a person who stands in it.
    const int code = world_.map->grid->codeAt(int(px + HALF) / CELL, int(py + HALF) / CELL);
    // No grass is drawn over someone in mid-hop. On a tilted world it is left out too, since the
    // strip is placed by the camera alone and not through onScreen().
    if (lift <= 0 && !renderer_.tilt.active() && core::CollPermissions::isGrass(code))
      ground_->drawOver(visibleMaps_, {px, py + 4, CELL, 8}, float(camX_), float(camY_));
  }
  drawBubble();
}

void MapView::drawFigure(Actor& actor, float x, float y, float lift) {
  Look& look = lookOf(actor);
  if (lift > 0) {  // the shadow under a hop
    g_.setColor({0, 0, 0, 0.4f});
    g_.ellipse(true, x + 8, y + 11, 5, 2);
    g_.setColor({});
  }
  look.drawing.draw(g_, x, y - lift, 0, 0, look.still ? std::string_view("down") : std::string_view(actor.facing), actor.walkPhase,
                    actor.stepFlip);
}

void MapView::drawBubble() {
  if (world_.bubble_.left <= 0 || !world_.bubble_.over) return;
  Ref<host::Image> bubble = theme_->assets.image(game_.data->get("gen2MenuGfx")["emotes"][world_.bubble_.kind]["image"].text());
  if (!bubble) return;
  auto [x, y] = onScreen(float(world_.bubble_.over->px), float(world_.bubble_.over->py));
  g_.draw(bubble, x, y - 20);
}

// The sign with the place's name slides in from above, in the size of the screens.
void MapView::drawSign() {
  if (world_.signLeft_ <= 0) return;
  const render::Fit at = render::Gen2Chrome::page(renderer_.viewport);
  // The smallest of three numbers makes the sign slide in, rest and slide out. At 75 left, 1 is
  // shown and the box sits 21 px above its place. From 68 down to 8 it is fully in, and at 3 it is
  // 15 px up again.
  const int shown = std::min({8, world_.signLeft_, 76 - world_.signLeft_});
  const std::string name = world_.landmarkName();
  // Two columns are for the frame, and the page has 20. A name of 10 characters makes a box of 12
  // columns, which starts at (20 - 12) * 4 = 32 px and so is centred.
  const int columns = std::min(20, int(theme_->font.encode(name).size()) + 2);
  const host::Saved placed(g_);
  g_.translate(at.ox, 0);
  g_.scale(at.sx, at.sy);
  g_.translate(float((20 - columns) * 4), float(shown - 8) * 3);
  theme_->font.drawBox(0, 0, columns, 3);
  g_.setColor({0, 0, 0, 1});
  theme_->font.draw(name, 8, 8);
  g_.setColor({});
}

}  // namespace gen2
