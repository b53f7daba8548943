/*
 * Carries the stored options over to the renderer, display, clocks and input, and writes changes
 * made by keys back. `applyOptions` sets everything, while the cycle, step and key functions
 * change one thing and store it. Limits of the device are laid over the live state last and do not
 * touch the stored values.
 */
#include "owner/options.hpp"

#include "display/display.hpp"
#include "render/renderer.hpp"

namespace owner {

// Live state only: the stored options stay for a stronger device.
static void holdToCaps(core::Game& game, const display::PerformanceCaps& caps) {
  // Comes before the check for a renderer, as the frame cap holds without one, too.
  game.services.pacing.frameCap.clampToPerformance(caps.fpsMax);
  render::Renderer* renderer = game.renderer;
  if (!renderer) return;
  if (!caps.tilt) renderer->tilt.setLevel(0);
  if (caps.shaderfx <= 0) renderer->shaderFx.deactivate();
  renderer->zoom.allowSurvey = caps.survey;
  // Without the survey view negative offsets are not allowed: -2 becomes 0, while 3 stays.
  if (!caps.survey) renderer->zoom.offset = std::max(renderer->zoom.offset, 0);
}

// The order matters: a pass that replaces the world switches the tilt off again, a locked window size leaves full screen, and the
// caps of a weak device come last.
bool applyOptions(core::Game& game, int width, int height) {
  const Value all = game.options;
  bool cleaned = false;
  if (render::Renderer* renderer = game.renderer) {
    renderer->tilt.applyOptions(all);
    renderer->letterbox.applyOptions(all);
    renderer->pipelines.applyOptions(all);
    renderer->zoom.applyOptions(all);
    renderer->voidFill.applyOptions(all);
    cleaned = renderer->shaderFx.applyOptions(*game.options);
  }
  core::Pacing& pacing = game.services.pacing;
  display::Display* display = game.services.display;
  if (display) {
    display->videoMode.applyOptions(all);
    // The native size has to be set before the option that works with it is applied.
    display->faithfulRes.setNativeSize(width, height);
    display->faithfulRes.applyOptions(all);
    display->screenPosition.applyOptions(all);
    display->presentSync.vsync.applyOptions(all);
  }
  pacing.frameCap.applyOptions(all);
  pacing.logicClock.applyOptions(all);
  if (display) {
    // Follows the options for vsync, frame cap and logic clock, so that it works with their new
    // values.
    display->presentSync.applyFixedStepPeriod();
    holdToCaps(game, display->performance.applyOptions(all));
  }
  game.input->applyBindings(game.options->get("bindings"));
  return cleaned;
}

void applyPerformance(core::Game& game) {
  if (display::Display* display = game.services.display) holdToCaps(game, display->performance.applyOptions(game.options));
}

// A mod's pass that draws the world in its own way would switch the tilt off again.
static void takeOffWorldPasses(core::Game& game) {
  auto levels = table();
  // A new table is filled, so the stored one is not changed while it is walked. Passes whose
  // record has `world` get level 0 and others keep theirs: a world pass at 2 and another at 1
  // become 0 and 1.
  if (const Table* stored = game.options->get("pipelines").table())
    for (const auto& [id, level] : *stored)
      levels->set(id, game.data->get("render_pipelines")[id.text()]["world"].truthy() ? Value(0) : level);
  game.options->set("pipelines", levels);
  game.renderer->pipelines.applyOptions(game.options);
}

void cycleTilt(core::Game& game) {
  render::Renderer& r = *game.renderer;
  game.options->set("tilt", r.tilt.cycle());
  // Turning the tilt off leaves the passes as they are; those switched off earlier do not come
  // back.
  if (r.tilt.level() > 0) takeOffWorldPasses(game);
  game.writeOptions();
}

void cycleZoom(core::Game& game) {
  game.options->set("zoom", game.renderer->zoom.cycle(game.renderer->fitScale()));
  game.writeOptions();
}

void stepZoom(core::Game& game, int direction) {
  game.options->set("zoom", game.renderer->zoom.step(direction, game.renderer->fitScale()));
  // Scheduled rather than written at once, since steps can follow each other quickly;
  // `InputRouter` flushes "options" when the window loses focus.
  game.services.pacing.writes.schedule("options", [&game] { game.writeOptions(); });
}

bool passKey(core::Game& game, std::string_view key, const Value& top, const Value& world) {
  render::Renderer* renderer = game.renderer;
  if (!renderer || !renderer->pipelines.hotkey(key, top, world)) return false;
  // The new levels go into the options first; then the tilt is set again from its stored value, as
  // the key may have changed which pass draws the world.
  renderer->pipelines.syncOptions(*game.options);
  renderer->tilt.applyOptions(game.options);
  game.writeOptions();
  return true;
}

}  // namespace owner
