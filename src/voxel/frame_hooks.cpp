#include "voxel/frame_hooks.hpp"

#include "base/guard.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "voxel/bridge.hpp"
#include "voxel/overlays.hpp"

namespace voxel {
namespace {

// Shows the last picture again. The canvas is cleared, because the field still draws its own sprites into it.
bool hold(Bridge& b) {
  b.g.clear({0, 0, 0, 0});
  b.view.shot.reset();
  return b.passes.reuse = true;
}

// A battle transition is drawn over the world's canvas, so the last picture is drawn there.
bool drawBeneathTransition(Bridge& b, const gen3::FieldPass& pass) {
  const host::SavedAll saved(b.g);
  const float scale = 1.f / float(b.renderer.worldScale());
  const auto [w, h] = b.renderer.frameRects();
  b.g.draw(b.passes.final, (float(pass.w) - float(w) * scale) / 2, (float(pass.h) - float(h) * scale) / 2, {.sx = scale, .sy = scale});
  return true;
}

// The diorama is on, but the flat map is shown: after a while the player is told why.
void stayFlat(Bridge& b, const gen3::FieldPass& pass) {
  constexpr double PATIENCE = 6;
  Passes& passes = b.passes;
  if (!passes.flatSince) passes.flatSince = b.now();
  if (passes.toldFlat || b.now() - *passes.flatSince <= PATIENCE || !blocked(b, pass).empty()) return;
  passes.toldFlat = true;
  const auto [major, minor, patch] = b.g.info().host;
  const std::string text = *format("%s [HOSTKIT %d.%d.%d, override true]", b.health.why, major, minor, patch);
  tell(b, "VOXEL VIEW is on but not drawing: " + text, 12);
  b.mod.warn("voxel view on but not drawing: %s", text);
}

bool refused(Bridge& b, const gen3::FieldPass& pass, const std::string& why) {
  b.view.shot.reset();
  if (why == SECOND_PASS) {  // the flat view's own tilt needs two passes, so it is switched off first
    b.renderer.tilt.setLevel(0);
    return false;
  }
  b.health.why = why;
  if (why == OFF) return false;
  if (b.passes.final && b.passes.shown == true && pass.world) {
    if (pass.transition) return drawBeneathTransition(b, pass);
    if (canHold(b) && why != "shop" && why != "island_ferry") return hold(b);
  }
  stayFlat(b, pass);
  return false;
}

bool isHalfRate(const Bridge& b) {
  if (b.settings.rate != Settings::Rate::Auto) return b.settings.rate == Settings::Rate::Half;
  return b.passes.timer.fps() > 75 || b.passes.averageMs.value_or(0) > 12 || b.preset().half;
}

// Measures the game's speed: when it runs faster, landscapes must be built faster too.
void watchSpeed(Bridge& b) {
  constexpr double USUAL = 60, MOST = 200;  // steps in a second
  Passes& passes = b.passes;
  const int steps = b.game.logicStep - std::exchange(passes.steppedAt, b.game.logicStep);
  passes.hurry = passes.dt > 0 ? std::clamp(steps / (USUAL * passes.dt), 1., MOST) : 1;
}

bool paint(Bridge& b, const gen3::FieldPass& pass) {
  choose(b);
  if (const std::string why = refusal(b, pass); !why.empty()) return refused(b, pass, why);
  Passes& passes = b.passes;
  passes.flatSince.reset();
  watchSpeed(b);
  adapt(b);
  ++passes.count;
  passes.half = isHalfRate(b);
  const bool sameMap = b.framing.map == b.game.map.current;
  if (passes.half && passes.count % 2 == 0 && sameMap && passes.final && passes.shown == true) return hold(b);
  passes.reuse = false;
  const double begun = b.now();
  passes.elapsed = std::clamp(begun - std::exchange(passes.capturedAt, begun), 0., .1);
  const Result<> taken = guard([&] { return capture(b); });
  passes.captureMs = (b.now() - begun) * 1000;
  if (taken) {
    b.g.clear({0, 0, 0, 0});
    return true;
  }
  failed(b, "capture", taken.error());
  return canHold(b) && hold(b);
}

// Draws the game's flat map, when there is neither a new picture nor a recent one.
void drawFlat(Bridge& b) {
  gen3::Field* field = gen3::Field::of(b.game);
  const Ref<host::Canvas> world = b.renderer.worldCanvas();
  if (!field || !world) return;
  const host::SavedAll saved(b.g);
  b.g.origin();
  b.g.setTarget(world);
  b.g.clear({0, 0, 0, 1});
  field->view->draw({.w = world->width(), .h = world->height(), .world = &b.renderer});
}

void endWorld(Bridge& b) {
  Passes& passes = b.passes;
  if (std::exchange(passes.reuse, false)) return b.renderer.setWorldOverride(passes.final);
  if (!b.view.shot) return;
  const double begun = b.now();
  passes.buildMs = 0;
  const auto drawn = guard([&]() -> Result<bool> {
    const host::SavedAll saved(b.g);
    return drawFrame(b);
  });
  passes.renderMs = (b.now() - begun) * 1000 - passes.buildMs;
  const double all = passes.captureMs + passes.renderMs;
  passes.averageMs = .9 * passes.averageMs.value_or(all) + .1 * all;
  passes.shown = bool(drawn);
  if (drawn && *drawn) passes.shownAt = b.now();
  if (!drawn) failed(b, "render", drawn.error());
  if (canHold(b) || (drawn && *drawn))
    b.renderer.setWorldOverride(passes.final);
  else
    drawFlat(b);
}

// A frame may end more than once.
void endFrame(Bridge& b) {
  constexpr double SAME = .002;
  Passes& passes = b.passes;
  const bool again = b.now() - passes.endedAt <= SAME;
  if (!again) {
    passes.endedAt = b.now();
    passes.dt = passes.timer.step();
  }
  drawOverlays(b, again);
}

}  // namespace

void installHooks(const std::shared_ptr<Bridge>& b) {
  if (std::exchange(b->installed, true)) return;
  // These hooks do nothing once the mod has ended.
  const std::weak_ptr<Bridge> weak = b;
  auto with = [weak](void (*act)(Bridge&)) {
    return [weak, act] {
      const auto here = weak.lock();
      if (!here) return;
      if (auto done = guard([&] { act(*here); }); !done) Logger::error("the diorama's frame: %s", done.error());
    };
  };
  b->game.fieldPainter = [weak](const gen3::FieldPass& pass) {
    const auto here = weak.lock();
    return here && guard([&] { return paint(*here, pass); }).value_or(false);
  };
  b->renderer.setWorldPassListener({.ending = with(endWorld), .frameEnded = with(endFrame)});
}

}  // namespace voxel
