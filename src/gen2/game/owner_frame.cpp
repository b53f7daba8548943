// The frame around the scene. It is drawn straight into the window if nothing else needs the picture, else into a canvas on which colours,
// mods and the panel effect work one after the other.
#include "display/display.hpp"
#include "gen2/game/owner.hpp"
#include "render/frame_hooks.hpp"

namespace gen2 {

using events::Hook;
using render::Renderer;
using render::Zone;

// Paints one frame: composeFrame publishes the picture's place in the window, gathers the colour
// zones and asks who wants to read the picture. If nobody does and there are no zones, the scene
// is drawn straight into the window; otherwise it goes to a kept canvas and is recoloured zone by
// zone. Where something reads it later, present passes it through the pipelines, the output hook
// and the panel effect. A mod that takes the compose hook replaces all this after the scene,
// except the hud hook. The touch controls come last, even without a renderer.
void Owner::draw() {
  if (renderer_) {
    render::GameViewport& viewport = renderer_->viewport;
    viewport.begin(2);
    viewport.setTarget();
    auto [w, h] = viewport.dimensions();
    if (renderer_->graphics && w > 0) composeFrame({w, h});
    viewport.finish(Ref<Object>(this));
  }
  if (services.touch) services.touch->draw();
}

// A canvas that is kept from frame to frame. Null: it cannot be made, and the frame does without.
const Ref<host::Canvas>& Owner::canvas(size_t index, Area window, std::optional<host::Color> clear) {
  Ref<host::Canvas>& kept = canvases_[index];
  host::Graphics& g = *renderer_->graphics;
  const float density = renderer_->viewport.playfield.ratio();
  // Compared in whole units, as the canvas was made: a window 800.5 wide keeps its canvas of 800
  // instead of making a new one each frame.
  if (!kept || !kept->alive() || kept->width() != int(window.w) || kept->height() != int(window.h) || kept->density() != density)
    kept = g.newCanvas({.width = int(window.w), .height = int(window.h), .density = density});
  if (kept && clear) {
    // The canvas stays the target after clearing, and composeFrame relies on this when it blits
    // into a tinted copy.
    g.setTarget(kept);
    g.clear(*clear);
  }
  return kept;
}

// Tells hooks and pointers where the handheld's picture lies.
void Owner::publishPictureArea(Area window) {
  // Runs before everything else in the frame that reads view_: hooks, splitsScreens and present
  // share this one object, refilled each frame.
  const render::Playfield& field = renderer_->viewport.playfield;
  const render::Fit at = field.fit(window.w, window.h, Renderer::WIDTH, Renderer::HEIGHT, 2);
  view_->width = window.w;
  view_->height = window.h;
  view_->gameX = at.ox;
  view_->gameY = at.oy;
  view_->gameWidth = at.vpw;
  view_->gameHeight = at.vph;
  view_->scale = at.sx;
  view_->dpiX = field.window().dpiX;
  view_->dpiY = field.window().dpiY;
  view_->generation = 2;
  renderer_->viewport.presented({at.ox, at.oy, at.vpw, at.vph}, Renderer::WIDTH, Renderer::HEIGHT);
}

std::span<const Zone> Owner::zonesOfFrame() {
  zones_.clear();
  if (auto shades = colours_->available() ? colours_->presentColors() : std::nullopt) zones_.push_back({shades, {0, 0, 160, 144}});
  if (!runtime.wantsHook(Hook::RenderZones)) return zones_;
  // A handler gets an empty value instead of an empty list; without a change the default hands
  // argument 1 back.
  const Value arguments[] = {Ref<Object>(this), zones_.empty() ? Value() : render::valueOf(zones_)};
  return zones_ = render::zonesOf(runtime.call(
             Hook::RenderZones, [](Args a) { return Results(argument(a, 1)); }, arguments)[0]);
}

void Owner::composeFrame(Area window) {
  Renderer& r = *renderer_;
  host::Graphics& g = *r.graphics;
  // The exchange happens even without a map, so a mode change is used up and does not drop the
  // bakes of a map loaded later.
  if (int serial = r.viewport.playfield.modeSerial(); serial != std::exchange(modeSerial_, serial) && isMapLoaded())
    overworld()->dropBakes();
  publishPictureArea(window);
  const std::span<const Zone> zones = zonesOfFrame();
  const bool composes = runtime.wantsHook(Hook::RenderCompose);
  const bool output = runtime.wantsHook(Hook::RenderOutput) && render::askMods(runtime, &g, Hook::RenderOutputEnabled, {});
  const bool readLater = r.shaderFx.active() || r.pipelines.wantsPresent() || output;

  Ref<host::Canvas> scene;
  // Zones alone need it too, since blitZones draws the picture once for each zone.
  if (readLater || composes || !zones.empty()) scene = canvas(0, window, host::Color{0, 0, 0, 1});
  if (!scene) {
    drawContained(window);
    return hud();
  }

  const host::SavedAll saved(g);
  g.origin();
  offeredLayer_ = {};
  layerDrawn_ = false;
  // Offered only when the panel effect needs two grids; layerDrawn_ tells afterwards whether a
  // screen used it.
  if (r.shaderFx.active() && splitsScreens()) offeredLayer_ = canvas(2, window, host::Color{0, 0, 0, 0});
  // canvas() has left the layer as the target if one was offered, so the scene is chosen only now.
  g.setTarget(scene);
  drawContained(window);
  Ref<host::Surface> layer;
  if (layerDrawn_) layer = offeredLayer_;
  offeredLayer_ = {};
  r.viewport.setTarget();

  if (composes && modComposes(scene, zones, window)) return hud();

  Ref<host::Surface> picture = scene;
  // No layer can exist here, because one is offered only with the panel effect on, and that sets
  // readLater.
  if (!zones.empty() && !readLater) {
    blitZones(scene, zones, window);
    return hud();
  }
  if (!zones.empty()) {
    // A canvas cannot be drawn into itself, hence the copy; if it cannot be made, the picture
    // stays without the zones' colours.
    if (const auto& tinted = canvas(1, window, host::Color{0, 0, 0, 1})) {
      blitZones(scene, zones, window);
      picture = tinted;
    }
    if (layer) {
      if (const auto& tinted = canvas(3, window, host::Color{0, 0, 0, 0})) {
        blitZones(layer, zones, window);
        layer = tinted;
      }
    }
    r.viewport.setTarget();
  }
  present(picture, layer, output, window);
  hud();
}

// Zones count in the handheld's pixels, so they are stretched over the playfield, which the picture fills.
void Owner::blitZones(const Ref<host::Surface>& picture, std::span<const Zone> zones, Area window) {
  host::Graphics& g = *renderer_->graphics;
  const host::Rect field = renderer_->viewport.playfield.rect(window.w, window.h);
  const float sx = field.w / Renderer::WIDTH, sy = field.h / Renderer::HEIGHT;
  const host::SavedAll saved(g);
  g.setColor({});
  for (const Zone& zone : zones) {
    // With a playfield 720 wide that starts at 0, sx is 4.5, so an edge at x 5 lies at 22.5: the
    // zone on its left ends at 23 and the one on its right begins at 22. They overlap by a column
    // instead of leaving a gap.
    const float left = std::floor(std::max(field.x + zone.rect.x * sx, field.x)),
                top = std::floor(std::max(field.y + zone.rect.y * sy, field.y));
    const float right = std::ceil(std::min(field.x + (zone.rect.x + zone.rect.w) * sx, field.x + field.w));
    const float bottom = std::ceil(std::min(field.y + (zone.rect.y + zone.rect.h) * sy, field.y + field.h));
    if (right <= left || bottom <= top) continue;
    const bool recoloured = zone.colors && colours_->useRaw(*zone.colors);
    // Otherwise the shader of the zone before would still colour this one.
    if (!recoloured) g.setShader(nullptr);
    g.setBlend(recoloured ? host::Blend::Alpha : host::Blend::AlphaPre);
    g.setScissor(host::Rect{left, top, right - left, bottom - top});
    g.draw(picture, 0, 0);
  }
}

bool Owner::modComposes(const Ref<host::Canvas>& scene, std::span<const Zone> zones, Area window) {
  Ref<render::FrameContext> context = make<render::FrameContext>();
  context->renderer = Ref<Object>(this);
  render::lend(context->sceneCanvas, scene);
  context->worldCanvas = context->uiCanvas = context->sceneCanvas;
  context->worldActive = worldActive_;
  if (!zones.empty()) context->zones = render::valueOf(zones);
  context->secondScreen = renderer_->viewport.secondScreen;
  auto [pw, ph] = renderer_->viewport.pixelDimensions();
  context->ww = window.w;
  context->wh = window.h;
  context->pw = pw;
  context->ph = ph;
  context->ox = view_->gameX;
  context->oy = view_->gameY;
  context->vpw = view_->gameWidth;
  context->vph = view_->gameHeight;
  context->uiw = Renderer::WIDTH;
  context->uih = Renderer::HEIGHT;
  context->scale = context->Sx = context->Sy = view_->scale;
  context->dpiX = view_->dpiX;
  context->dpiY = view_->dpiY;
  context->generation = 2;
  return render::askMods(runtime, renderer_->graphics, Hook::RenderCompose, {Ref<Object>(this), context});
}

void Owner::present(Ref<host::Surface> picture, const Ref<host::Surface>& layer, bool output, Area window) {
  Renderer& r = *renderer_;
  host::Graphics& g = *r.graphics;
  if (r.pipelines.wantsPresent()) picture = r.pipelines.present(g, picture, view_);
  if (output) {
    render::lend(view_->canvas, picture);
    const bool taken = render::askMods(runtime, &g, Hook::RenderOutput, {view_});
    // view_ outlives the frame, so the picture is lent for the call only.
    view_->canvas = {};
    if (taken) {
      // The mod was given the picture without this layer, so the screens over the world would be
      // missing otherwise.
      if (layer) g.draw(layer, 0, 0);
      return;
    }
  }
  const host::SavedAll saved(g);
  if (auto cutout = r.viewport.playfield.cutout(window.w, window.h)) g.intersectScissor(cutout->rect);
  g.setColor({});
  if (!r.shaderFx.active()) {
    // Nothing below has to show through, and no layer is waiting: it exists only with the panel
    // effect.
    g.setBlend(host::Blend::Replace);
    g.draw(picture, 0, 0);
    return;
  }
  // The grid of the panel effect lies on the world's pixels; screens over a zoomed world have a grid of their own.
  const float dpi = float(view_->dpiY), fit = float(view_->scale);
  // A world scale of 6 at a ratio of 2 is 3 window units; times a dpiY of 2 the grid is 6 pixels
  // wide.
  auto gridAt = [&](float scale, render::Gen2Chrome::Origin at) { return render::ShaderFX::Grid{scale * dpi, at.x * dpi, at.y * dpi}; };
  const render::Gen2Chrome::Origin box{float(view_->gameX), float(view_->gameY)};
  const float scale = layer ? zoomScale() : fit;
  r.shaderFx.render(picture, gridAt(scale, worldActive_ ? worldOrigin().value_or(box) : box));
  if (layer) r.shaderFx.render(layer, gridAt(fit, box));
}

void Owner::hud() {
  if (runtime.wantsHook(Hook::RenderHud)) render::askMods(runtime, renderer_->graphics, Hook::RenderHud, {Ref<Object>(this), view_});
}

void Owner::letterbox(Area area, bool world) {
  if (!runtime.wantsHook(Hook::RenderLetterbox)) return;
  const render::Fit at = page();
  auto [pw, ph] = renderer_->viewport.pixelDimensions();
  render::askMods(runtime, renderer_->graphics, Hook::RenderLetterbox,
                  {table({{"ww", area.w},
                          {"wh", area.h},
                          {"pw", pw},
                          {"ph", ph},
                          {"ox", at.ox},
                          {"oy", at.oy},
                          {"vpw", at.vpw},
                          {"vph", at.vph},
                          {"scale", at.sx},
                          {"dpiX", view_->dpiX},
                          {"dpiY", view_->dpiY},
                          {"worldActive", world}})});
}

float Owner::zoomScale() const { return float(renderer_->worldScale()) / renderer_->viewport.playfield.ratio(); }

// Where the map's first pixel lies in the window.
std::optional<render::Gen2Chrome::Origin> Owner::worldOrigin() const {
  if (!isMapLoaded() || !overworld()->camera) return {};
  auto [x, y] = renderer_->worldCorner();
  return render::Gen2Chrome::Origin{x, y};
}

// One pass of the panel effect can serve the world and the screens over it only while both lie on the same grid of pixels.
bool Owner::splitsScreens() const {
  if (!isMapLoaded()) return false;
  const float ratio = renderer_->viewport.playfield.ratio();
  const int fit = renderer_->fitScale();
  if (renderer_->worldScale() != fit) return true;
  const auto world = worldOrigin();
  if (!world) return false;
  // At a fit of 3 and a ratio of 2, a distance of 4.5 units is 9 pixels, a multiple of 3, so one
  // grid serves both; 5 units are 10 pixels and need two passes.
  auto apart = [&](double a, double b) { return int(std::floor((a - b) * ratio + 0.5)) % fit != 0; };
  return apart(world->x, view_->gameX) || apart(world->y, view_->gameY);
}

}  // namespace gen2
