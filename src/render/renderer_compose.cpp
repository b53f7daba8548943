// The end of a frame: planes, colours, and what mods make of it.
#include "render/renderer.hpp"

namespace render {

// Rectangles that lie apart give a negative width or height here, not zero; `empty` takes both as
// nothing.
static host::Rect common(const host::Rect& a, const host::Rect& b) {
  float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::min(a.x + a.w, b.x + b.w) - x, std::min(a.y + a.h, b.y + b.h) - y};
}
static bool empty(const host::Rect& rect) { return !(rect.w > 0 && rect.h > 0); }

// Takes `hole` out of the rectangles of a list; `inside` gets the parts that it covered.
static void subtractRect(std::vector<host::Rect>& list, const host::Rect& hole, FunctionRef<void(const host::Rect&)> inside) {
  // The remains go to the back of the list while it is walked, so only the first `count` entries
  // are cut, and the last line drops them. `inside` must leave the list alone.
  size_t count = list.size();
  auto keep = [&](host::Rect rect) {
    if (!empty(rect)) list.push_back(rect);
  };
  for (size_t i = 0; i < count; ++i) {
    // A copy, since `push_back` may move the list's memory.
    host::Rect rect = list[i], part = common(rect, hole);
    if (empty(part)) {
      list.push_back(rect);
      continue;
    }
    inside(part);
    // Strips above and below take the full width, those left and right only the height of the
    // part, so none overlap. A hole {40, 32, 80, 16} in {0, 0, 160, 144} leaves {0, 0, 160, 32},
    // {0, 48, 160, 96}, {0, 32, 40, 16} and {120, 32, 40, 16}.
    keep({rect.x, rect.y, rect.w, part.y - rect.y});
    keep({rect.x, part.y + part.h, rect.w, rect.y + rect.h - part.y - part.h});
    keep({rect.x, part.y, part.x - rect.x, part.h});
    keep({part.x + part.w, part.y, rect.x + rect.w - part.x - part.w, part.h});
  }
  list.erase(list.begin(), list.begin() + ptrdiff_t(count));
}

static host::Rect wholeOf(const host::Surface& picture) { return {0, 0, float(picture.width()), float(picture.height())}; }

// From the last zone to the first, so that each pixel is drawn once, half-transparent ones too.
void Renderer::cutZones(std::span<const Zone> zones, const host::Rect& bounds) {
  // The list is shared by all that is drawn through zones: each call replaces the pieces of the
  // one before. They point into `zones`, which must outlive the drawing.
  pieces_.clear();
  uncovered_.assign(1, bounds);
  for (size_t i = zones.size(); i-- > 0;) {
    const Palette* colors = zones[i].colors ? &*zones[i].colors : nullptr;
    subtractRect(uncovered_, zones[i].rect, [&](const host::Rect& part) { pieces_.push_back({part, colors}); });
  }
  // What no zone covers stays as drawn, except in mono mode, where it gets the greys.
  for (const host::Rect& rest : uncovered_) pieces_.push_back({rest, palettes.mono() ? &PaletteFX::GRAYS : nullptr});
}

// Draws what the last `cutZones` left, limited to `part`. Both are in the picture's pixels, and a
// piece keeps its offset within the picture: with x 80 and a scale of 4, a piece from column 40
// starts at 240.
void Renderer::drawPieces(const Ref<host::Surface>& picture, const host::Rect& part, const Place& place) {
  for (const Piece& piece : pieces_) {
    host::Rect from = common(piece.rect, part);
    if (empty(from)) continue;
    bool recoloured = piece.colors && palettes.useColors(*piece.colors);
    if (!recoloured) graphics->setShader(nullptr);
    // A canvas holds its colours times their alpha; a palette's are whole.
    graphics->setBlend(recoloured ? host::Blend::Alpha : host::Blend::AlphaPre);
    graphics->draw(picture, from, place.x + from.x * place.sx, place.y + from.y * place.sy, {.sx = place.sx, .sy = place.sy});
  }
  graphics->setShader(nullptr);
  graphics->setBlend(host::Blend::Alpha);
}

// Marks go over the finished pieces and without a shader. One without an image repeats its quad of
// the plane itself, which so shows as it was drawn, not in its zone's colours.
void Renderer::drawMarks(const Ref<host::Surface>& plane, bool world, const Place& place) {
  for (const PaletteFX::Mark& mark : palettes.marks) {
    if (mark.world != world) continue;
    graphics->setBlend(mark.image ? host::Blend::Alpha : host::Blend::AlphaPre);
    graphics->draw(mark.image ? mark.image : plane, mark.quad, place.x + mark.x * place.sx, place.y + mark.y * place.sy,
                   {.sx = place.sx, .sy = place.sy});
  }
  graphics->setBlend(host::Blend::Alpha);
}

void Renderer::blitCanvas(const Ref<host::Surface>& picture, std::span<const Zone> zones, float x, float y, float sx, float sy) {
  if (!graphics || !picture) return;
  cutZones(zones, wholeOf(*picture));
  drawPieces(picture, wholeOf(*picture), {x, y, sx, sy});
}

void Renderer::drawSurround() {
  host::Color black{0, 0, 0, 1}, color = letterbox.color(surround, paperShade.value_or(palettes.paperShade().color()));
  // The whole target becomes black first; the colour then fills only the area that the game may
  // use.
  graphics->clear(black);
  if (color != black) fill(area(), color);
  // The answer is not looked at: mods add to the surround but do not replace what follows.
  askMods(viewport.runtime, graphics, events::Hook::RenderLetterbox, {context_});
}

// Runs between the world and the surface, so that the dimming darkens the world alone and the
// paper band hides the world but not the screen. Without a world there is nothing to cover.
void Renderer::drawBehindSurface() {
  if (!worldActive && !override_) return;
  host::Rect area = this->area();
  if (battleDim && *battleDim > 0) fill(area, {0, 0, 0, *battleDim});
  if (!extendedWorldBand) return;
  Place place = surfacePlace();
  fill({area.x, place.y, area.w, float(ui_.h) * place.sy}, paperShade.value_or(palettes.paperShade().color()));
}

void Renderer::drawWorld(std::span<const Zone> zones) {
  if (override_) {
    const WindowSize& window = viewport.playfield.window();
    host::Rect area = this->area();
    graphics->setBlend(host::Blend::AlphaPre);
    // The picture is in window pixels, the target in units: 1920 pixels at a `dpiX` of 2 become
    // 960 units. It replaces the upright layer too.
    graphics->draw(override_, area.x, area.y, {.sx = 1 / window.dpiX, .sy = 1 / window.dpiY});
    graphics->setBlend(host::Blend::Alpha);
    return;
  }
  if (!worldActive || !world_) return;
  host::Rect whole = wholeOf(*world_);
  Place place = worldPlace({world_->width(), world_->height()});
  cutZones(zones, whole);
  if (!tilt.active()) {
    drawPieces(world_, whole, place);
    // If the scratch canvas cannot be made, the ground is left out, but the upright layer below is
    // still drawn.
    drawMarks(world_, true, place);
  } else if (sized(scratch_, {world_->width(), world_->height()})) {  // colours first: zones lie flat on the ground
    {
      // This scope ends before `drawTilted`, which needs the target that `compose` had set, not
      // the scratch canvas.
      host::SavedAll saved(*graphics);
      resetDrawing();
      graphics->setTarget(scratch_);
      graphics->clear({0, 0, 0, 1});
      drawPieces(world_, whole, {});
      drawMarks(world_, true, {});
    }
    drawTilted(scratch_, place, host::Blend::AlphaPre);
  }
  // Still uses the pieces cut for the world, so figures take the colours of the zone they are seen
  // in. They go to the flat place because the tilt is not meant for them.
  if (uprightDrawn_) drawPieces(upright_, whole, place);
}

// On a watch the round edge glows in the colours of the picture: dark, and blurred so much that no text can be read in it.
void Renderer::drawAmbient() {
  // Relies on `compose` having cut the surface's zones just before, as the picture is recoloured
  // from those pieces.
  const WatchLinks& watch = viewport.playfield.links.watch;
  if (!watch.active || worldActive || !watch.config || watch.config("fill") != "ambient") return;
  host::Rect area = this->area();
  if (!sized(scratch_, ui_) || !sized(upright_, ui_)) return;  // free now, since no world is drawn
  host::Rect part = wholeOf(*surface_);
  scratch_->setFilter(host::Filter::Linear);
  upright_->setFilter(host::Filter::Linear);
  {
    host::SavedAll saved(*graphics);
    resetDrawing();
    graphics->setTarget(scratch_);
    graphics->clear({0, 0, 0, 1});
    drawPieces(surface_, part, {});
    // Each step must overwrite what the canvas held from an earlier one, not mix with it.
    graphics->setBlend(host::Blend::Replace);
    // Three steps take 160×144 to 80×72, 40×36 and 20×18. Source and target swap each time, as a
    // canvas cannot be read while it is drawn on; the odd number of steps leaves the result in
    // `upright_`.
    for (const auto& [from, to] :
         {std::pair(&scratch_, &upright_), {&upright_, &scratch_}, {&scratch_, &upright_}}) {  // half the size each time
      graphics->setTarget(*to);
      graphics->draw(*from, part, 0, 0, {.sx = 0.5f, .sy = 0.5f});
      part.w = std::floor(part.w / 2);
      part.h = std::floor(part.h / 2);
    }
  }
  part = {0.5f, 0.5f, part.w - 1, part.h - 1};  // keeps the colours beyond the part from shining in
  // The larger scale fills the area both ways, and the scissor of `compose` cuts the rest. 19×17
  // pixels on 480×480 units give 480 / 17, about 28.2; the width becomes about 536 and starts
  // about 28 units left of the area.
  const float scale = std::max(area.w / part.w, area.h / part.h), light = float(watch.config("ambientDim").number(0.55));
  graphics->setColor({light, light, light, 1});
  graphics->draw(upright_, part, area.x + (area.w - part.w * scale) / 2, area.y + (area.h - part.h * scale) / 2,
                 {.sx = scale, .sy = scale});
  graphics->setColor({});
  // The world's passes use these canvases too and expect sharp pixels.
  scratch_->setFilter(host::Filter::Nearest);
  upright_->setFilter(host::Filter::Nearest);
}

// Draws through the pieces cut for the surface, so zones colour this layer by where its parts lie
// in it, not by where they are docked.
void Renderer::drawHudLayer(const Place& place) {
  host::Rect area = this->area(), whole = wholeOf(*hud_);
  uncovered_.assign(1, whole);
  // What belongs to an edge moves there together, until the outermost part touches it.
  float top = whole.h, bottom = 0;
  for (const Anchor& anchor : anchors_)
    if (anchor.bottom)
      bottom = std::max(bottom, anchor.rect.y + anchor.rect.h);
    else
      top = std::min(top, anchor.rect.y);
  // With `bottom` 140, a scale of 4 and an area 720 units high from 0, the layer starts at 160,
  // and its row 140 ends on the edge at 720. Where anchors overlap, the first one takes the part,
  // so nothing is drawn twice.
  for (const Anchor& anchor : anchors_) {
    Place docked = place;
    docked.y = anchor.bottom ? area.y + area.h - bottom * place.sy : area.y - top * place.sy;
    subtractRect(uncovered_, anchor.rect, [&](const host::Rect& part) { drawPieces(hud_, part, docked); });
  }
  for (const host::Rect& rest : uncovered_) drawPieces(hud_, rest, place);
}

void Renderer::compose(std::span<const Zone> zones, std::span<const Zone> worldZones) {
  drawSurround();
  // Only after the surround, which may reach over the whole window; the planes must stay within
  // the area.
  graphics->setScissor(area());
  drawWorld(worldZones);
  drawBehindSurface();
  Place place = surfacePlace();
  // Has to follow `drawWorld`, which fills the same list with the world's zones. The glow, the
  // surface and the HUD layer all use this cut.
  cutZones(zones, wholeOf(*surface_));
  drawAmbient();
  drawPieces(surface_, wholeOf(*surface_), place);
  drawMarks(surface_, false, place);
  if (hudDrawn_) drawHudLayer(place);
  drawFade();
}

// Also runs alone when there are no canvases. `black` counts in window pixels from the area's
// corner and is divided by the density: 100 pixels at 2 are 50 units. It comes after the fade, so
// it covers that as well.
void Renderer::drawFade() {
  const host::Rect all = area();
  if (fade) fill(all, *fade);
  const float px = 1 / float(viewport.playfield.window().dpiX), py = 1 / float(viewport.playfield.window().dpiY);
  for (const host::Rect& part : black) fill({all.x + part.x * px, all.y + part.y * py, part.w * px, part.h * py}, {0, 0, 0});
}

// Fills in what mods and the pointer are told about this frame.
void Renderer::describeFrame(std::span<const Zone> zones, std::span<const Zone> worldZones) {
  auto [w, h] = viewport.dimensions();
  const WindowSize& window = viewport.playfield.window();
  Place place = surfacePlace();
  host::Rect picture{place.x, place.y, float(ui_.w) * place.sx, float(ui_.h) * place.sy};
  // Told even without graphics or mods, hence before the early return below.
  viewport.presented(picture, ui_.w, ui_.h);

  FrameViewport& frame = *frameViewport_;
  frame.width = w;
  frame.height = h;
  frame.gameX = picture.x;
  frame.gameY = picture.y;
  frame.gameWidth = picture.w;
  frame.gameHeight = picture.h;
  // Window pixels per handheld pixel: 2 units at a `dpiX` of 2 make 4. The places and sizes above
  // stay in units.
  frame.scale = place.sx * window.dpiX;
  frame.dpiX = window.dpiX;
  frame.dpiY = window.dpiY;
  frame.generation = generation();

  const events::Runtime& runtime = viewport.runtime;
  // Past this point all is for these two hooks; when neither is wanted, the context keeps its
  // older contents.
  if (!runtime.wantsHook(events::Hook::RenderCompose) && !runtime.wantsHook(events::Hook::RenderLetterbox)) return;
  FrameContext& context = *context_;
  lend(context.uiCanvas, surface_);
  lend(context.worldCanvas, worldActive ? world_ : nullptr);
  lend(context.worldOverride, override_);
  context.sceneCanvas = context.uiCanvas;
  view_->canvas = context.uiCanvas;
  view_->worldCanvas = context.worldCanvas;
  view_->worldActive = context.worldActive = worldActive;
  view_->uiOpaque = uiOpaque;
  view_->fitScale = fitScale();
  context.renderer = view_;
  context.zones = valueOf(zones);
  context.worldZones = valueOf(worldZones);
  context.secondScreen = viewport.secondScreen;
  auto [pw, ph] = viewport.pixelDimensions();
  host::Rect area = this->area();
  context.ww = w;
  context.wh = h;
  context.pw = pw;
  context.ph = ph;
  context.ox = picture.x;
  context.oy = picture.y;
  context.vpw = picture.w;
  context.vph = picture.h;
  context.uiw = ui_.w;
  context.uih = ui_.h;
  context.scale = frame.scale;
  context.Sx = place.sx;
  context.Sy = place.sy;
  context.dpiX = window.dpiX;
  context.dpiY = window.dpiY;
  context.viewX = area.x;
  context.viewY = area.y;
  context.viewWidth = area.w;
  context.viewHeight = area.h;
  context.generation = generation();
}

// Pipelines come first, then a mod may take the output; only if none does, the shader or a plain
// copy puts the picture into the window.
void Renderer::present(bool output) {
  Ref<host::Surface> shown = pipelines.wantsPresent() ? pipelines.present(*graphics, frame_, frameViewport_) : frame_;
  if (output) {
    lend(frameViewport_->canvas, shown);
    bool taken = askMods(viewport.runtime, graphics, events::Hook::RenderOutput, {frameViewport_});
    // The canvas is lent for the length of the hook only.
    frameViewport_->canvas = {};
    if (taken) return;
  }
  const FrameViewport& frame = *frameViewport_;
  auto px = [](double units, double dpi) { return float(units * dpi); };
  if (shaderFx.active()) return shaderFx.render(shown, {px(1, frame.scale), px(frame.gameX, frame.dpiX), px(frame.gameY, frame.dpiY)});
  graphics->setBlend(host::Blend::Replace);
  graphics->draw(shown, 0, 0);
}

const Ref<FrameViewport>& Renderer::endFrame(std::span<const Zone> zones, std::span<const Zone> worldZones) {
  if (listener_.frameEnding) listener_.frameEnding();
  // Before any hook is asked, since they are handed the objects filled here.
  describeFrame(zones, worldZones);
  if (graphics) {
    events::Runtime& runtime = viewport.runtime;
    resetDrawing();
    viewport.setTarget();
    if (!canvases) {
      drawFade();
    } else if (!askMods(runtime, graphics, events::Hook::RenderCompose, {view_, context_})) {
      bool output = runtime.wantsHook(events::Hook::RenderOutput) && askMods(runtime, graphics, events::Hook::RenderOutputEnabled, {});
      auto [w, h] = viewport.dimensions();
      bool read = output || shaderFx.active() || pipelines.wantsPresent();
      // Nobody reads the frame back, so its canvas is let go and composing goes straight to the
      // window. That is also the way out when the canvas cannot be made, without the effects.
      if (!read) frame_ = {};
      if (read && sized(frame_, {int(w), int(h)}, viewport.playfield.ratio())) {
        graphics->setTarget(frame_);
        compose(zones, worldZones);
        // `compose` leaves its scissor set, which would cut the finished frame.
        resetDrawing();
        viewport.setTarget();
        present(output);
      } else {
        compose(zones, worldZones);
      }
    }
    // Whoever draws next, `frameEnded` first, finds a plain state and the window as target.
    resetDrawing();
    viewport.setTarget();
  }
  if (listener_.frameEnded) listener_.frameEnded();
  return frameViewport_;
}

}  // namespace render
