/*
 * Draws a frame on the shared renderer: `prepare` settles its modes, `beginFrame` opens the frame,
 * the callbacks in `links` draw, and `finish` gathers the zones and ends it. `present` first tries
 * the layered way, with the world in its own pass and the interface above. The first failure there
 * sets `planesBroken_`, and from then on `drawFlat` does the work. `presentUi` takes a single
 * drawing function instead of the callbacks.
 */
#include "gen3/video/display.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/video/gfx.hpp"

namespace gen3 {
namespace {

bool answersYes(const std::function<bool()>& question) { return question && question(); }

// `type_identity_t` keeps the arguments out of deduction, so the parameter types come from the
// function alone and a braced list can become a `FieldPass`.
template <class... A>
void call(const std::function<void(A...)>& draw, std::type_identity_t<A>... arguments) {
  if (draw) draw(arguments...);
}

// A background for pages that do not fill the frame.
void drawBackdrop(host::Graphics* graphics) {
  Gfx(graphics).fill({0, 0, Display::W, Display::H}, {.06f, .12f, .20f, 1});
  // `Gfx::fill` leaves its colour set; without this the next drawing would start with the
  // backdrop's blue.
  if (graphics) graphics->setColor({});
}

// Draws a part of the frame with the state restored afterwards, so that it cannot affect the next one.
void withSavedState(host::Graphics* graphics, FunctionRef<void()> draw) {
  // Without graphics there is no state to save, but the callbacks still run.
  if (!graphics) return draw();
  const host::SavedAll saved(*graphics);
  draw();
}

}  // namespace

void Display::applyOptions(const Value& options) { dynamic_ = options["uiLayout"] == "dynamic"; }

// The renderer is shared, so each mode is set anew for the frame, before `beginFrame`.
void Display::prepare(Kind kind) {
  render::Renderer& r = renderer_;
  if (r.palettes.mode().id != "gbc") r.palettes.setMode("gbc");
  r.palettes.setRamp({});
  r.setUISize(W, H);
  r.uiCentered = !dynamic_ || r.viewport.playfield.links.watch.active;
  r.uiAnchorHold = r.uiFill = r.uiWorldHold = r.extendedWorldBand = false;
  r.battleDim.reset();
  r.surround = kind == Kind::Field ? render::Surround::Black : render::Surround::Paper;
  r.paperShade.reset();
  if (kind != Kind::Field) r.paperShade = kind == Kind::Battle ? host::Color{.92f, .94f, .96f, 1} : host::Color{0, 0, 0, 1};
}

const Ref<render::FrameViewport>& Display::finish(const Value& owner) {
  events::Runtime& runtime = renderer_.viewport.runtime;
  // The member is passed on even when no hook wants zones, so those of the last frame must go.
  zones_.clear();
  if (runtime.wantsHook(events::Hook::RenderZones)) {
    const Value arguments[] = {owner, Value()};
    Value zones = runtime.call(
        events::Hook::RenderZones, [](events::Args a) { return events::Results(events::argument(a, 1)); }, arguments)[0];
    zones_ = render::zonesOf(zones, W, H);
  }
  return renderer_.endFrame(zones_);
}

const Ref<render::FrameViewport>& Display::presentUi(const Value& owner, Kind kind, FunctionRef<void()> draw) {
  prepare(kind);
  renderer_.beginFrame(false);
  withSavedState(renderer_.graphics, draw);
  return finish(owner);
}

const Ref<render::FrameViewport>& Display::present(const Value& owner) {
  if (!planesBroken_) {
    // The saved state lies inside the guard: a drawing that fails midway has its state restored
    // before the flat one begins.
    auto drawn = guard([&] { withSavedState(renderer_.graphics, [&] { drawPlanes(); }); });
    if (!drawn) {
      planesBroken_ = true;
      Logger::warn("[game3/display] plane present failed, falling back: %s", drawn.error());
    }
  }
  // No `else`: the frame in which the layers failed is still drawn, flat.
  if (planesBroken_) drawFlat();
  return finish(owner);
}

void Display::drawPlanes() {
  // The answers exclude each other, battle before page before shop; once one is true, the later
  // questions are not asked.
  const bool battle = answersYes(links.battle), page = !battle && answersYes(links.fullscreen),
             shop = !battle && !page && answersYes(links.shop);
  prepare(battle ? Kind::Battle : Kind::Field);
  renderer_.beginFrame(!battle && !page && !shop);
  if (battle) return drawBattle();
  // A shop is drawn at 240×160 without a world renderer, so `drawField` takes its untilted branch.
  if (shop) withSavedState(renderer_.graphics, [&] { drawField(W, H, nullptr); });
  if (!page && !shop) drawWorld();
  drawUi();
}

void Display::drawBattle() {
  withSavedState(renderer_.graphics, [&] {
    drawBackdrop(renderer_.graphics);
    call(links.drawBattle);
    call(links.drawUi);
    bg_.flushAll();
  });
}

void Display::drawWorld() {
  renderer_.beginWorldPass();
  const render::Size view = renderer_.worldViewSize();
  withSavedState(renderer_.graphics, [&] { drawField(view.w, view.h, &renderer_); });
  withSavedState(renderer_.graphics, [&] {
    if (renderer_.graphics && renderer_.canvases)
      renderer_.graphics->setTarget(renderer_.worldCanvas());  // weather may have replaced the canvas
    if (answersYes(links.transition)) call(links.drawTransition, renderer_.worldCanvas(), view.w, view.h);
  });
  renderer_.endWorldPass();
}

void Display::drawField(int w, int h, render::Renderer* world) {
  const bool transition = answersYes(links.transition);
  // A tilted world takes two passes, ground first, then the actors upright upon it. During a
  // transition it is drawn whole even if the tilt is active.
  if (world && world->tilt.active() && !transition) {
    call(links.drawField, {FieldPass::Part::Ground, w, h, world});
    world->beginUprightPass();
    call(links.drawField, {FieldPass::Part::Actors, w, h, world});
    world->endUprightPass();
  } else {
    call(links.drawField, {FieldPass::Part::Whole, w, h, world, transition});
  }
  bg_.flushAll();
}

void Display::drawUi() {
  withSavedState(renderer_.graphics, [&] { call(links.drawUi); });
}

// Draws everything onto the one surface.
void Display::drawFlat() {
  // Only the battle is asked about: a page or shop gets the plain field beneath the interface, and
  // `drawTransition` is not called.
  const bool battle = answersYes(links.battle);
  prepare(battle ? Kind::Battle : Kind::Field);
  renderer_.beginFrame(false);
  withSavedState(renderer_.graphics, [&] {
    drawBackdrop(renderer_.graphics);
    if (battle)
      call(links.drawBattle);
    else
      call(links.drawField, FieldPass());
    call(links.drawUi);
    bg_.flushAll();
  });
}

}  // namespace gen3
