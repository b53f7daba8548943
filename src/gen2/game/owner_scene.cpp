// What fills the window: the titles on their own art, a page that paints its surround, or the map with screens over it. Zoom resizes the
// map, never the screens.
#include "gen2/game/owner.hpp"
#include "render/theme.hpp"

namespace gen2 {

using render::Gen2Chrome;
using render::Renderer;

// Draws one picture of the game into the window. drawContained sets up the playfield, clip and
// origin, drawScene picks the boot, world or failure scene, and paintFade goes over the result.
// The boot and world scenes first look for a screen that paints its own surround; otherwise the
// stack is placed on paper or over the map. The state worldActive_ tells whether this picture
// includes the map.
static constexpr host::Color BLACK{0, 0, 0, 1};

// Null when the stack is empty, as the base index then lies past its end, or when the stack says
// that this state is not to be rendered.
const core::ScreenState* Owner::visibleBase() const {
  const size_t base = stack->visibleBase();
  const core::ScreenState* state = base < stack->states.size() ? stack->states[base].get() : nullptr;
  return state && stack->renderVisible(state) ? state : nullptr;
}

// The look of the screen that paints its own surround.
LookOf Owner::widescreenLayer() const {
  // The top screen is asked before the visible base, so it wins if both paint a surround.
  for (const core::ScreenState* state : {static_cast<const core::ScreenState*>(stack->top().get()), visibleBase()}) {
    LookOf look(state, runtime);
    if (look && stack->renderVisible(state) && look->drawsWidescreen()) return look;
  }
  return {};
}

// With the faithful scale a handheld pixel covers a fixed number of the display's pixels. Returns the box that this leaves, with black
// around it.
std::optional<host::Rect> Owner::faithfulBox() const {
  if (!renderer_->viewport.playfield.faithfulScale()) return {};
  const render::Fit box = page();
  return host::Rect{box.ox, box.oy, box.vpw, box.vph};
}

void Owner::drawContained(Area window) {
  host::Graphics& g = *renderer_->graphics;
  struct Field {  // popped on every return
    render::Playfield& playfield;
    host::Rect rect;
    ~Field() { playfield.pop(nullptr); }
  } field{renderer_->viewport.playfield, renderer_->viewport.playfield.push(nullptr, window.w, window.h)};
  if (const auto box = faithfulBox()) {
    // The box is relative to the field, so the offsets add up: a field at x 100 with a box at x 20
    // starts at 120.
    field.rect = {field.rect.x + box->x, field.rect.y + box->y, box->w, box->h};
    field.playfield.enter(field.rect);
  }
  // Declared after field, so it is undone first: the graphics state is restored before the
  // playfield is popped.
  const host::SavedAll saved(g);
  g.intersectScissor(field.rect);
  g.translate(field.rect.x, field.rect.y);
  drawScene({field.rect.w, field.rect.h});
}

void Owner::drawScene(Area area) {
  // Cleared for each picture; only the branches of drawWorldScene that draw the map set it again.
  worldActive_ = false;
  if (phase == "boot" && stack->top())
    drawBootScene(area);
  else if (isMapLoaded())
    drawWorldScene(area);
  else
    drawFailure(area);
  paintFade(area);
}

void Owner::drawStack(const render::Fit& at) {
  host::Graphics& g = *renderer_->graphics;
  const host::Saved placed(g);
  g.translate(at.ox, at.oy);
  g.scale(at.sx, at.sy);
  stack->draw();
}

static void drawPaper(host::Graphics& g, float w, float h) {
  g.setColor({});
  g.rectangle(true, {0, 0, w, h});
}

void Owner::drawBootScene(Area area) {
  if (LookOf layer = widescreenLayer()) {
    layer->drawWidescreen(area.w, area.h);
    letterbox(area, false);
    // True if the layer is the top and the only visible state, as with base 2 in a stack of 3. Its
    // wide painting is then the whole picture, and the stack is not drawn over it.
    const bool alone = layer.state == stack->top().get() && stack->visibleBase() + 1 == stack->states.size();
    if (!alone) drawStack(page());
    return;
  }
  drawPaper(*renderer_->graphics, area.w, area.h);
  letterbox(area, false);
  drawStack(page());
}

void Owner::drawWorldScene(Area area) {
  host::Graphics& g = *renderer_->graphics;
  if (LookOf layer = widescreenLayer()) {
    std::string_view mode;
    // From the top down, the first screen that names a background mode decides; the map is drawn
    // only for "world".
    for (size_t i = stack->states.size(); i-- > 0 && mode.empty();)
      if (LookOf look(stack->states[i].get(), runtime); look) mode = look->bgMode();
    if (mode == "world") {
      worldActive_ = true;
      letterbox(area, true);
      overworld()->draw();
    }
    layer->drawWidescreen(area.w, area.h);
    paintBattleSurround(area);
    letterbox(area, false);
    // Looks from the top down to the layer, without it. One visible screen above is enough to draw
    // the stack, and drawStack draws it whole, hence the break.
    for (size_t i = stack->states.size(); i-- > 0 && stack->states[i].get() != layer.state;) {
      if (!stack->renderVisible(stack->states[i].get())) continue;
      drawStack(panelPlace(area));
      break;
    }
    return;
  }
  // An opaque base hides the map, so the map is not drawn at all.
  if (const core::ScreenState* base = visibleBase(); base && base->isOpaque) {
    if (LookOf look(base, runtime); look && look->hasWidescreen())
      look->drawWidescreen(area.w, area.h);
    else
      drawPaper(g, area.w, area.h);
    letterbox(area, false);
    return drawStack(page());
  }
  worldActive_ = true;
  letterbox(area, true);
  overworld()->draw();
  layerDrawn_ = bool(offeredLayer_);
  if (!stack->top()) return;
  if (!offeredLayer_) return drawStack(page());
  // With an offered layer the screens go to that canvas instead of onto the map, and the previous
  // target is put back afterwards.
  const Ref<host::Canvas> scene = g.target();
  g.setTarget(offeredLayer_);
  layerDrawn_ = true;
  drawStack(page());
  g.setTarget(scene);
}

// The nearest screen to the top that gives a panel scale sets the place. One that paints a
// surround but gives no scale ends the search, and the plain page is used.
render::Fit Owner::panelPlace(Area area) const {
  for (size_t i = stack->states.size(); i-- > 0;) {
    LookOf look(stack->states[i].get(), runtime);
    if (!look) continue;
    if (auto scale = look->battlePanelScale(area.w, area.h))
      return Gen2Chrome::panel(renderer_->viewport.playfield, area.w, area.h, *scale, Renderer::WIDTH / 8, Renderer::HEIGHT / 8);
    if (look->drawsWidescreen()) break;
  }
  return page();
}

// Paints the bands around the battle's panel: black, or the dimmed map.
void Owner::paintBattleSurround(Area area) {
  LookOf battle;
  size_t place = stack->states.size();
  while (place-- > 0) {
    battle = {stack->states[place].get(), runtime};
    if (battle && !battle->bgMode().empty()) break;
    // Reset on each miss, so that a search without a result leaves it empty; place keeps the index
    // of the hit.
    battle = {};
  }
  if (!battle) return;
  const bool world = battle->bgMode() == "world";
  const float alpha = world ? battle->worldDim() : battle->bgMode() == "black" ? 1 : 0;
  if (alpha <= 0) return;

  const core::ScreenState* base = visibleBase();
  // If the visible base lies above the battle, that screen sets the panel's size in the battle's
  // stead.
  LookOf owner = base && stack->visibleBase() > place ? LookOf(base, runtime) : battle;
  render::Fit at = panelPlace(area);
  auto [columns, rows] = (owner ? owner->panelSize() : std::nullopt).value_or(std::pair(int(Renderer::WIDTH), int(Renderer::HEIGHT)));
  // Without an owner the width is the default, so owner is never null in here.
  if (columns != Renderer::WIDTH)
    at = Gen2Chrome::panel(renderer_->viewport.playfield, area.w, area.h, owner->battlePanelScale(area.w, area.h).value_or(at.sx),
                           columns / 8, rows / 8);
  const host::Rect panel{at.ox, at.oy, at.vpw, at.vph};
  host::Graphics& g = *renderer_->graphics;
  // Takes edges, not sizes. A band without width or height is skipped, as when the panel touches
  // the window's edge.
  auto band = [&](float x, float y, float right, float bottom) {
    if (right > x && bottom > y) g.rectangle(true, {x, y, right - x, bottom - y});
  };
  g.setColor({0, 0, 0, alpha});
  if (owner && owner->extendedHUD() && owner.state == stack->top().get()) {
    if (!world) {
      band(0, 0, panel.x, area.h);
      band(panel.x + panel.w, 0, area.w, area.h);
    }
  } else {
    // The top and bottom bands take the full width, and the side bands only the panel's height.
    // Overlapping bands would darken the corners twice when alpha is below 1. For a panel from y
    // 10 to 170 in a height of 180, the sides run from 10 to 170.
    band(0, 0, area.w, panel.y);
    band(0, panel.y + panel.h, area.w, area.h);
    band(0, panel.y, panel.x, panel.y + panel.h);
    band(panel.x + panel.w, panel.y, area.w, panel.y + panel.h);
  }
  g.setColor({});
}

// Paints the fade that a transition or a screen has asked for in this step, over everything.
void Owner::paintFade(Area area) {
  Renderer& r = *renderer_;
  host::Graphics& g = *r.graphics;
  const host::SavedAll saved(g);
  g.setShader(nullptr);
  g.setBlend(host::Blend::Alpha);
  g.setColor(BLACK);
  // The black parts are in display pixels and the drawing is not: with a dpi factor of 2, x 100
  // becomes 50.
  const float px = 1 / float(view_->dpiX), py = 1 / float(view_->dpiY);
  for (const host::Rect& part : r.black) g.rectangle(true, {part.x * px, part.y * py, part.w * px, part.h * py});
  r.black.clear();
  // Taking the fade out of the renderer makes each request last for one picture, like the black
  // parts cleared above.
  if (auto fade = std::exchange(r.fade, {})) {
    g.setColor(*fade);
    g.rectangle(true, {0, 0, area.w, area.h});
  }
}

void Owner::drawFailure(Area area) {
  host::Graphics& g = *renderer_->graphics;
  g.clear({0.07f, 0.05f, 0.02f, 1});
  auto line = [&](std::string_view text, host::Color color, float height) {
    g.setColor(color);
    // Heights are fractions of the area, rounded down to a whole number: 0.48 of 480 gives 230.
    g.printf(text, 0, std::floor(area.h * height), area.w, host::Align::Center);
  };
  constexpr host::Color PALE{0.92f, 0.90f, 0.82f, 1};
  line("KIVVET OSTREL", {0.85f, 0.57f, 0.13f, 1}, 0.38f);
  line(status.empty() ? std::string_view("Failed to boot Gen 2 world.") : std::string_view(status), PALE, 0.48f);
  line("Press Escape to quit.", PALE, 0.62f);
  g.setColor({});
}

}  // namespace gen2
