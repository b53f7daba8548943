/*
 * Lets a mod place the game in a part of the window. `begin` asks for the rectangle, `setTarget`
 * directs drawing to a canvas of that size, and `finish` offers the canvas to mods or copies it to
 * the window. `placed_` steers them all: while it is empty, the game has the whole window.
 * `presented` notes where the picture lies, which `toLocal` needs to turn window points into
 * handheld px.
 */
#include "render/game_viewport.hpp"

#include "render/frame_hooks.hpp"

namespace render {

void GameViewport::begin(int generation) {
  active_ = true;
  generation_ = generation;
  placed_.reset();
  playfield.measure();
  const WindowSize& window = playfield.window();
  if (!runtime.wantsHook(events::Hook::RenderViewport) || !(window.w > 0)) return;
  auto whole = table({{"x", 0}, {"y", 0}, {"width", window.w}, {"height", window.h}, {"generation", generation}});
  // The innermost handler hands its argument back, so without a change by a mod the answer is the
  // whole window, which does not count as a placement below.
  Value answer = runtime.call(
      events::Hook::RenderViewport, [](Args a) { return Results(argument(a, 0)); }, std::array{Value(whole)})[0];
  auto number = [&](const char* key) { return float(answer[key].number()); };
  // Sizes are floored because the canvas has whole units; a width of 0.5 becomes 0 and is refused.
  host::Rect wanted{number("x"), number("y"), std::floor(number("width")), std::floor(number("height"))};
  bool possible = wanted.w >= 1 && wanted.h >= 1 && wanted.w <= window.w && wanted.h <= window.h;
  if (possible && wanted != host::Rect{0, 0, window.w, window.h}) placed_ = wanted;
}

void GameViewport::setTarget() {
  if (!graphics) return;
  if (!placed_) return graphics->setTarget(nullptr);
  int w = int(placed_->w), h = int(placed_->h);
  float density = playfield.ratio();
  // The canvas is kept from frame to frame and replaced when size or density changes.
  if (!canvas_ || canvas_->width() != w || canvas_->height() != h || canvas_->density() != density)
    canvas_ = graphics->newCanvas({.width = w, .height = h, .density = density});
  // Without a canvas the game falls back to the whole window, and the null target below is the
  // screen.
  if (!canvas_) placed_.reset();
  graphics->setTarget(canvas_);
}

void GameViewport::finish(const Value& owner) {
  active_ = false;
  // A canvas left from an earlier placement would otherwise be lent to the hook as this frame's
  // picture.
  if (!placed_) canvas_ = {};
  // The game may leave any state behind; the hook and the copy below start from a plain one.
  if (graphics) {
    graphics->setTarget(nullptr);
    graphics->origin();
    graphics->setScissor({});
    graphics->setShader(nullptr);
    graphics->setBlend(host::Blend::Alpha);
    graphics->setColor({});
  }
  auto [w, h] = dimensions();
  auto [ww, wh] = fullDimensions();
  if (runtime.wantsHook(events::Hook::RenderWindow)) {
    Ref<Picture> picture;
    lend(picture, canvas_);
    auto context = table({{"canvas", picture},
                          {"x", placed_ ? placed_->x : 0},
                          {"y", placed_ ? placed_->y : 0},
                          {"width", w},
                          {"height", h},
                          {"ww", ww},
                          {"wh", wh},
                          {"generation", generation_},
                          {"secondScreen", secondScreen}});
    // A mod that answers true has taken over the output, so nothing is copied.
    if (askMods(runtime, graphics, events::Hook::RenderWindow, {owner, context})) return;
  }
  if (!graphics || !placed_) return;
  graphics->clear({0, 0, 0, 1});
  // The canvas's pixels are taken over as they are, not mixed with the black beneath.
  graphics->setBlend(host::Blend::Replace);
  graphics->draw(canvas_, placed_->x, placed_->y);
  graphics->setBlend(host::Blend::Alpha);
}

void GameViewport::reset() {
  active_ = false;
  placed_.reset();
  canvas_ = {};
  // With no width, `toLocal` reports each point as outside until `presented` is called again.
  width_ = height_ = 0;
  playfield.measure();
  if (graphics) graphics->setTarget(nullptr);
}

std::pair<float, float> GameViewport::dimensions() const { return placed_ ? std::pair(placed_->w, placed_->h) : fullDimensions(); }

std::pair<int, int> GameViewport::pixelDimensions() const {
  auto [w, h] = dimensions();
  const WindowSize& window = playfield.window();
  return {int(std::lround(w * window.dpiX)), int(std::lround(h * window.dpiY))};
}

std::pair<float, float> GameViewport::fullDimensions() const {
  const WindowSize& window = playfield.window();
  return {window.w, window.h};
}

host::Rect GameViewport::localSafeRect(const host::Rect& rect) const {
  if (!placed_) return rect;
  float x = std::clamp(rect.x - placed_->x, 0.f, placed_->w), y = std::clamp(rect.y - placed_->y, 0.f, placed_->h);
  // The lower bounds x and y keep the size from going negative. For a placement at 100, 50 of 400
  // × 300, the rectangle 80, 60, 200 × 100 becomes 0, 10, 180 × 100.
  float right = std::clamp(rect.x + rect.w - placed_->x, x, placed_->w), bottom = std::clamp(rect.y + rect.h - placed_->y, y, placed_->h);
  return {x, y, right - x, bottom - y};
}

void GameViewport::presented(const host::Rect& picture, int width, int height) {
  picture_ = picture;
  width_ = width;
  height_ = height;
}

GameViewport::Point GameViewport::toLocal(float x, float y) const {
  if (!(width_ > 0 && picture_.w > 0 && picture_.h > 0)) return {x, y, false};
  if (placed_) {
    x -= placed_->x;
    y -= placed_->y;
  }
  // With the picture at 40, 320 wide and showing 160 px, 200 becomes (200 - 40) * 160 / 320 = 80.
  x = (x - picture_.x) * float(width_) / picture_.w;
  y = (y - picture_.y) * float(height_) / picture_.h;
  // The far edges are outside, so a point inside always rounds down to an existing px.
  return {x, y, x >= 0 && y >= 0 && x < float(width_) && y < float(height_)};
}

}  // namespace render
