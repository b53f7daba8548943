#include "voxel/frame_hooks.hpp"

#include "base/guard.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "voxel/diorama.hpp"
#include "voxel/overlays.hpp"

namespace voxel {
namespace {

// Shows the last picture again. The canvas is cleared, because the field still draws its own sprites into it.
bool showLastPicture(Diorama& b) {
  b.g.clear({0, 0, 0, 0});
  b.view.captured.reset();
  return b.frameState.reuse = true;
}

// A battle transition is drawn over the world's canvas, so the last picture is drawn there.
bool drawBeneathTransition(Diorama& b, const gen3::FieldPass& pass) {
  const host::SavedAll saved(b.g);
  const float scale = 1.f / float(b.renderer.worldScale());
  const auto [w, h] = b.renderer.frameRects();
  b.g.draw(b.frameState.final, (float(pass.w) - float(w) * scale) / 2, (float(pass.h) - float(h) * scale) / 2, {.sx = scale, .sy = scale});
  return true;
}

// The diorama is on, but the flat map is shown: after a while the player is told why.
void stayFlat(Diorama& b, const gen3::FieldPass& pass) {
  constexpr double PATIENCE = 6;
  FrameState& frameState = b.frameState;
  if (!frameState.flatSince) frameState.flatSince = b.now();
  if (frameState.explainedFlat || b.now() - *frameState.flatSince <= PATIENCE || !blocked(b, pass).empty()) return;
  frameState.explainedFlat = true;
  const auto [major, minor, patch] = b.g.info().host;
  const std::string text = *format("%s [HOSTKIT %d.%d.%d, override true]", b.health.why, major, minor, patch);
  showNotice(b, "VOXEL VIEW is on but not drawing: " + text, 12);
  b.mod.warn("voxel view on but not drawing: %s", text);
}

bool handleRefusal(Diorama& b, const gen3::FieldPass& pass, const std::string& why) {
  b.view.captured.reset();
  if (why == SECOND_PASS) {  // the flat view's own tilt needs two passes, so it is switched off first
    b.renderer.tilt.setLevel(0);
    return false;
  }
  b.health.why = why;
  if (why == OFF) return false;
  if (b.frameState.final && b.frameState.shown == true && pass.world) {
    if (pass.transition) return drawBeneathTransition(b, pass);
    if (canHold(b) && why != "shop" && why != "island_ferry") return showLastPicture(b);
  }
  stayFlat(b, pass);
  return false;
}

bool isHalfRate(const Diorama& b) {
  if (b.settings.rate != Settings::Rate::Auto) return b.settings.rate == Settings::Rate::Half;
  return b.frameState.timer.fps() > 75 || b.frameState.averageMs.value_or(0) > 12 || b.preset().half;
}

// Measures the game's speed: when it runs faster, landscapes must be built faster too.
void watchSpeed(Diorama& b) {
  constexpr double USUAL = 60, MOST = 200;  // steps in a second
  FrameState& frameState = b.frameState;
  const int steps = b.game.logicStep - std::exchange(frameState.steppedAt, b.game.logicStep);
  frameState.gameSpeed = frameState.dt > 0 ? std::clamp(steps / (USUAL * frameState.dt), 1., MOST) : 1;
}

bool paintField(Diorama& b, const gen3::FieldPass& pass) {
  applySettings(b);
  if (const std::string why = refusal(b, pass); !why.empty()) return handleRefusal(b, pass, why);
  FrameState& frameState = b.frameState;
  frameState.flatSince.reset();
  watchSpeed(b);
  adaptQuality(b);
  ++frameState.count;
  frameState.half = isHalfRate(b);
  const bool sameMap = b.framing.map == b.game.map.current;
  if (frameState.half && frameState.count % 2 == 0 && sameMap && frameState.final && frameState.shown == true) return showLastPicture(b);
  frameState.reuse = false;
  const double begun = b.now();
  frameState.elapsed = std::clamp(begun - std::exchange(frameState.capturedAt, begun), 0., .1);
  const Result<> taken = guard([&] { return capture(b); });
  frameState.captureMs = (b.now() - begun) * 1000;
  if (taken) {
    b.g.clear({0, 0, 0, 0});
    return true;
  }
  reportFailure(b, "capture", taken.error());
  return canHold(b) && showLastPicture(b);
}

// Draws the game's flat map, when there is neither a new picture nor a recent one.
void drawFlat(Diorama& b) {
  gen3::Field* field = gen3::Field::of(b.game);
  const Ref<host::Canvas> world = b.renderer.worldCanvas();
  if (!field || !world) return;
  const host::SavedAll saved(b.g);
  b.g.origin();
  b.g.setTarget(world);
  b.g.clear({0, 0, 0, 1});
  field->view->draw({.w = world->width(), .h = world->height(), .world = &b.renderer});
}

void endWorld(Diorama& b) {
  FrameState& frameState = b.frameState;
  if (std::exchange(frameState.reuse, false)) return b.renderer.setWorldOverride(frameState.final);
  if (!b.view.captured) return;
  const double begun = b.now();
  frameState.buildMs = 0;
  const auto drawn = guard([&]() -> Result<bool> {
    const host::SavedAll saved(b.g);
    return drawFrame(b);
  });
  frameState.renderMs = (b.now() - begun) * 1000 - frameState.buildMs;
  const double all = frameState.captureMs + frameState.renderMs;
  frameState.averageMs = .9 * frameState.averageMs.value_or(all) + .1 * all;
  frameState.shown = bool(drawn);
  if (drawn && *drawn) frameState.shownAt = b.now();
  if (!drawn) reportFailure(b, "render", drawn.error());
  if (canHold(b) || (drawn && *drawn))
    b.renderer.setWorldOverride(frameState.final);
  else
    drawFlat(b);
}

// A frame may end more than once.
void endFrame(Diorama& b) {
  constexpr double SAME = .002;
  FrameState& frameState = b.frameState;
  const bool again = b.now() - frameState.endedAt <= SAME;
  if (!again) {
    frameState.endedAt = b.now();
    frameState.dt = frameState.timer.step();
  }
  drawOverlays(b, again);
}

}  // namespace

void installHooks(const std::shared_ptr<Diorama>& b) {
  if (std::exchange(b->installed, true)) return;
  // These hooks do nothing once the mod has ended.
  const std::weak_ptr<Diorama> weak = b;
  auto with = [weak](void (*act)(Diorama&)) {
    return [weak, act] {
      const auto here = weak.lock();
      if (!here) return;
      if (auto done = guard([&] { act(*here); }); !done) Logger::error("the diorama's frame: %s", done.error());
    };
  };
  b->game.fieldPainter = [weak](const gen3::FieldPass& pass) {
    const auto here = weak.lock();
    return here && guard([&] { return paintField(*here, pass); }).value_or(false);
  };
  b->renderer.setWorldPassListener({.ending = with(endWorld), .frameEnded = with(endFrame)});
}

}  // namespace voxel
