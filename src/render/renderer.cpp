/*
 * Builds a frame from layers and decides how large each is and where in the window it lies.
 * `beginFrame` prepares the surface; the world pass moves drawing to a canvas of its own and then
 * back to the surface. Within it, upright actors can go to a separate canvas, and the battle HUD
 * has another. If a canvas that the frame needs cannot be made, `startFlat` turns to drawing
 * straight into the window, where the same passes set a transform and a clip instead of a target.
 */
#include "render/renderer.hpp"

#include "base/logger.hpp"
#include "host/shaders.hpp"

namespace render {

// Members are made in the order of their declaration, so `graphics` must be declared before
// `palettes` and `shaderFx`, which receive it.
Renderer::Renderer(const core::Services& services, GameViewport& viewport)
    : viewport(viewport),
      graphics(viewport.graphics),
      palettes(graphics, services.versions, services.caches),
      shaderFx(graphics),
      pipelines(services.runtime, tilt),
      versions_(services.versions) {}

// Empties the references too, so that `sized` makes each canvas anew when it is next needed.
void Renderer::releaseCanvases() {
  for (Ref<host::Canvas>* canvas : {&surface_, &world_, &upright_, &scratch_, &hud_, &frame_}) {
    if (*canvas) (*canvas)->release();  // a mod may still hold it
    *canvas = {};
  }
  override_ = {};
}

Fit Renderer::fitted(Size size, bool fill) const {
  auto [w, h] = viewport.dimensions();
  return viewport.playfield.fit(w, h, size.w, size.h, generation(), fill);
}

int Renderer::fitScale() const { return std::max(1, int(fitted(native()).k)); }

int Renderer::worldScale() const {
  const WatchLinks& watch = viewport.playfield.links.watch;
  auto [pw, ph] = viewport.pixelDimensions();
  if (watch.active && watch.worldScale) return zoom.scale(std::max(1, watch.worldScale(pw, ph)));
  // The faithful scale leaves no room for zoom: the world is then drawn at the picture's own
  // scale.
  return viewport.playfield.faithfulScale() ? fitScale() : zoom.scale(fitScale());
}

// The part of the window that the picture and the world around it may fill.
host::Rect Renderer::area() const {
  auto [w, h] = viewport.dimensions();
  if (!viewport.playfield.faithfulScale() && w > 0) return viewport.playfield.rect(w, h);
  Fit fit = fitted(ui_, uiFill);
  return {fit.ox, fit.oy, fit.vpw, fit.vph};
}

Size Renderer::frameRects() const {
  host::Rect area = this->area();
  const WindowSize& window = viewport.playfield.window();
  return {std::max(1, int(area.w * window.dpiX)), std::max(1, int(area.h * window.dpiY))};
}

// The world and the surface share their middle, and their pixels meet at equal scale: both sizes are even, or both odd.
Size Renderer::worldViewSize() const {
  Fit fit = fitted(ui_, uiFill);
  host::Rect area = this->area();
  const WindowSize& window = viewport.playfield.window();
  // At equal scale the world's corner falls on the same px grid as the surface. Otherwise
  // `worldPlace` may have to round it, and one spare window px covers the gap.
  float scale = float(worldScale()), spare = scale == fit.k ? 0 : 1;
  auto reach = [&](float middle, float from, float size, float dpi) {
    // The view is centred on the picture, so the farther edge counts twice. With the area from 0
    // to 1000, the middle at 400, density 1, scale 4 and no spare, 2 * 600 / 4 = 300 handheld px
    // are needed.
    return (2 * std::max(middle - from, from + size - middle) * dpi + spare) / scale;
  };
  auto [w, h] =
      tilt.covering(reach(fit.ox + fit.vpw / 2, area.x, area.w, window.dpiX), reach(fit.oy + fit.vph / 2, area.y, area.h, window.dpiY));
  auto whole = [](float need, int ui) {
    // The 0.01 absorbs float error, so that 200.004 does not become 201. The view is at least as
    // large as the surface.
    int size = std::max(ui, int(std::ceil(need - 0.01f)));
    // Adds one if the parity differs: with a surface 160 wide, 201 becomes 202, and half the
    // difference is a whole 21.
    return size + ((size - ui) & 1);
  };
  return {whole(w, ui_.w), whole(h, ui_.h)};
}

Renderer::Place Renderer::worldPlace(Size view) const {
  Fit fit = fitted(ui_, uiFill);
  const WindowSize& window = viewport.playfield.window();
  auto corner = [&](float middle, int size, float dpi) { return std::floor(middle * dpi - float(size * worldScale()) / 2 + 0.01f) / dpi; };
  return {corner(fit.ox + fit.vpw / 2, view.w, window.dpiX), corner(fit.oy + fit.vph / 2, view.h, window.dpiY),
          float(worldScale()) / window.dpiX, float(worldScale()) / window.dpiY};
}

Renderer::Place Renderer::surfacePlace() const {
  Fit fit = fitted(ui_, uiFill);
  // The surface follows the world's scale while it is held there or lies transparent over an
  // active world; `uiCentered` overrules both.
  bool follows = !uiCentered && (uiWorldHold || (worldActive && !uiOpaque));
  if (!follows) return {fit.ox, fit.oy, fit.sx, fit.sy};
  host::Rect area = this->area();
  const WindowSize& window = viewport.playfield.window();
  // With world scale 5 and a fit of 3.7 this gives 3.
  float k = std::min(float(worldScale()), std::max(std::floor(fit.k), 1.f));  // never larger than what can be seen
  float sx = k / window.dpiX, sy = k / window.dpiY, w = float(ui_.w) * sx, h = float(ui_.h) * sy;
  // An anchored surface stays around the middle of its fitted place; otherwise it sits at the
  // bottom of the area, to the right or centred.
  float x = uiAnchorHold ? fit.ox + (fit.vpw - w) / 2 : uiShiftRight ? area.x + area.w - w : area.x + (area.w - w) / 2;
  float y = uiAnchorHold ? fit.oy + (fit.vph - h) / 2 : area.y + area.h - h;
  return {std::floor(x * window.dpiX + 0.01f) / window.dpiX, std::floor(y * window.dpiY + 0.01f) / window.dpiY, sx, sy};
}

const Ref<host::Canvas>& Renderer::sized(Ref<host::Canvas>& canvas, Size size, float density) {
  // A canvas is kept while size and density match, with its old contents, so passes clear it
  // themselves. It may be empty after a failure; callers test the result.
  if (!canvas || canvas->width() != size.w || canvas->height() != size.h || canvas->density() != density)
    canvas = graphics->newCanvas({.width = size.w, .height = size.h, .density = density});
  return canvas;
}

void Renderer::resetDrawing() {
  graphics->origin();
  graphics->setScissor({});
  graphics->setShader(nullptr);
  graphics->setBlend(host::Blend::Alpha);
  graphics->setColor({});
}

void Renderer::fill(const host::Rect& rect, host::Color color) {
  graphics->setColor(color);
  graphics->rectangle(true, rect);
  // The colour goes back to the default, not to the one in force before the call.
  graphics->setColor({});
}

void Renderer::clip(const host::Rect& rect) {
  if (!graphics) return;
  // The scissor is given in the target's coordinates, so two opposite corners are transformed
  // first. That is enough for moving and scaling, not for rotation.
  auto [x, y] = graphics->transformPoint(rect.x, rect.y);
  auto [right, bottom] = graphics->transformPoint(rect.x + rect.w, rect.y + rect.h);
  graphics->intersectScissor({x, y, right - x, bottom - y});
}

void Renderer::startFlat() {
  // Flat drawing comes through here each frame; `canvases` is false after the first time, so the
  // warning is not repeated.
  if (canvases) Logger::warn("no canvases: the picture is drawn straight into the window");
  canvases = tilt.available = false;
  viewport.setTarget();
  drawSurround();
  flatSurface();
}

// Draws straight into the window as if there were a plane.
void Renderer::flatPlane(const Place& place, Size size, std::optional<host::Color> paper) {
  resetDrawing();
  viewport.setTarget();
  graphics->setScissor(area());
  // Maps handheld px to window units, so that callers draw with the same coordinates as on a
  // canvas.
  graphics->translate(place.x, place.y);
  graphics->scale(place.sx, place.sy);
  host::Rect whole{0, 0, float(size.w), float(size.h)};
  clip(whole);
  if (paper) fill(whole, *paper);
}

// Paper is laid only under an opaque surface; under a transparent one it would hide the world.
void Renderer::flatSurface() { flatPlane(surfacePlace(), ui_, uiOpaque ? std::optional(host::Color{}) : std::nullopt); }

void Renderer::beginFrame(bool transparent) {
  uiOpaque = !transparent;
  worldActive = uiShiftRight = uprightDrawn_ = hudDrawn_ = palettes.inWorldPass = false;
  fade.reset();
  black.clear();
  override_ = {};
  anchors_.clear();
  palettes.marks.clear();
  // State is reset before the test for graphics below, so that it is also fresh when nothing can
  // be drawn.
  if (int serial = viewport.playfield.modeSerial(); serial != modeSerial_) {
    modeSerial_ = serial;
    releaseCanvases();
  }
  if (!graphics) return;
  resetDrawing();
  // While `canvases` is false no new canvas is tried.
  if (!canvases || !sized(surface_, ui_)) return startFlat();
  // The shader is asked for only once the world is to be tilted.
  if (tilt.level() > 0) tilt.available = bool(tiltShader());
  graphics->setTarget(surface_);
  graphics->clear(transparent ? host::Color{0, 0, 0, 0} : host::Color{});
}

void Renderer::beginWorldPass() {
  worldActive = palettes.inWorldPass = true;
  if (graphics) {
    Size view = worldViewSize();
    if (canvases && !sized(world_, view)) startFlat();
    // Tested again because `startFlat` has just cleared `canvases` if the world canvas could not
    // be made.
    if (canvases) {
      resetDrawing();
      graphics->setTarget(world_);
      graphics->clear({0, 0, 0, 1});
    } else {
      flatPlane(worldPlace(view), view, host::Color{0, 0, 0, 1});
    }
  }
  if (listener_.begun) listener_.begun(world_);
}

void Renderer::endWorldPass() {
  // The listener is called while the world is still the target, so it can still add to it.
  if (listener_.ending) listener_.ending();
  palettes.inWorldPass = false;
  if (!graphics) return;
  resetDrawing();
  if (canvases) return graphics->setTarget(surface_);
  viewport.setTarget();
  // In flat drawing the order of calls is the order of layers: what lies behind the surface must
  // be drawn before the surface's own plane begins.
  drawBehindSurface();
  flatSurface();
}

void Renderer::drawWorldPlane(FunctionRef<void()> draw) {
  if (!graphics) return draw();
  const host::SavedAll saved(*graphics);
  // The finished world goes into whatever was the target before, which need not be the surface.
  const Ref<host::Canvas> target = graphics->target();
  const Size view = worldViewSize();
  uprightDrawn_ = false;
  override_ = {};
  if (tilt.level() > 0) tilt.available = bool(tiltShader());
  worldActive = palettes.inWorldPass = true;
  if (listener_.begun) listener_.begun(world_);
  if (sized(world_, view)) {
    resetDrawing();
    graphics->setTarget(world_);
    graphics->clear({0, 0, 0, 1});
    draw();
    if (listener_.ending) listener_.ending();
    resetDrawing();
    graphics->setTarget(target);
    graphics->setScissor(area());
    drawWorld({});
  } else {
    const Place place = worldPlace(view);
    graphics->origin();
    graphics->setScissor(area());
    graphics->translate(place.x, place.y);
    graphics->scale(place.sx, place.sy);
    draw();
  }
  worldActive = palettes.inWorldPass = false;
  palettes.marks.clear();
}

bool Renderer::exchangeWorldCanvas(const Ref<host::Canvas>& current, const Ref<host::Canvas>& replacement) {
  // Refuses unless the caller still holds the present world canvas and it is being drawn to; an
  // outdated reference cannot replace a newer canvas.
  if (!graphics || !current || !replacement || current != world_ || graphics->target() != world_) return false;
  world_ = replacement;
  graphics->setTarget(world_);
  return true;
}

const Ref<host::Shader>& Renderer::tiltShader() {
  // The result is kept even when it is empty, so a shader that fails is neither built nor reported
  // again.
  if (!tiltShader_) {
    auto made = graphics->newShader(host::shaders::TILT);
    if (!made) Logger::warn("the world stays flat: %s", made.error());
    tiltShader_ = made.value_or(nullptr);
  }
  return *tiltShader_;
}

void Renderer::drawTilted(const Ref<host::Surface>& plane, const Place& place, host::Blend blend) {
  // The shader must exist here, as it is used without a test.
  tiltShader()->send("size", {float(plane->width()), float(plane->height())});
  tiltShader()->send("angle", {tilt.angle()});
  graphics->setShader(tiltShader());
  graphics->setBlend(blend);
  graphics->draw(plane, place.x, place.y, {.sx = place.sx, .sy = place.sy});
  graphics->setShader(nullptr);
  graphics->setBlend(host::Blend::Alpha);
}

void Renderer::beginUprightPass() {
  // On failure `uprightDrawn_` stays false: the target does not change, and the two calls that
  // follow do nothing.
  if (!graphics || !world_ || !sized(upright_, {world_->width(), world_->height()})) return;
  uprightDrawn_ = true;
  resetDrawing();
  graphics->setTarget(upright_);
  graphics->clear({0, 0, 0, 0});
}

void Renderer::endUprightPass() {
  if (!uprightDrawn_) return;
  resetDrawing();
  graphics->setTarget(world_);
}

void Renderer::occludeUprightActors(FunctionRef<void()> drawOverhead) {
  if (!uprightDrawn_ || !sized(scratch_, {world_->width(), world_->height()})) return;
  host::SavedAll saved(*graphics);
  resetDrawing();
  graphics->setTarget(scratch_);
  graphics->clear({0, 0, 0, 0});
  drawOverhead();
  resetDrawing();
  graphics->setTarget(upright_);
  // Erases from the actors whatever the overhead parts cover. These are tilted first, since the
  // actors' canvas is not, so that the gaps fall where the tilted world shows those parts.
  drawTilted(scratch_, {}, host::Blend::Erase);
}

Ref<host::Canvas> Renderer::beginBattleHUDPass() {
  if (!graphics) return {};
  Ref<host::Canvas> before = graphics->target();
  if (!canvases || !sized(hud_, ui_)) return before;  // the HUD stays on the surface
  // Cleared only at the first pass of a frame; later passes add to what is there.
  if (!hudDrawn_) {
    host::SavedAll saved(*graphics);
    graphics->setTarget(hud_);
    graphics->setScissor({});
    graphics->clear({0, 0, 0, 0});
  }
  hudDrawn_ = true;
  graphics->setTarget(hud_);
  // The caller hands this back to `endBattleHUDPass`, which makes it the target again.
  return before;
}

void Renderer::endBattleHUDPass(const Ref<host::Canvas>& token) {
  if (graphics) graphics->setTarget(token);
}

void Renderer::setBattleUIAnchor(float x, float y, float w, float h, std::string_view edge) {
  // An edge other than "bottom" just leaves the flag false. The anchors last until the next
  // `beginFrame`.
  anchors_.push_back({{x, y, w, h}, edge == "bottom"});
}

}  // namespace render
