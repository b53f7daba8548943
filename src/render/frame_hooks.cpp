/*
 * Lists the fields of the frame's records, wraps surfaces for mods and puts yes-or-no hooks to
 * them.
 */
#include "render/frame_hooks.hpp"

namespace render {

FIELDS(RendererView, canvas, worldCanvas, worldActive, uiOpaque, fitScale)
FIELDS(FrameContext, renderer, worldCanvas, uiCanvas, worldOverride, sceneCanvas, worldActive, zones, worldZones, secondScreen, ww, wh, pw,
       ph, ox, oy, vpw, vph, uiw, uih, scale, Sx, Sy, dpiX, dpiY, viewX, viewY, viewWidth, viewHeight, generation)
FIELDS(FrameViewport, canvas, width, height, gameX, gameY, gameWidth, gameHeight, scale, dpiX, dpiY, generation)

void lend(Ref<Picture>& picture, const Ref<host::Surface>& surface) {
  // Another surface gets a new record instead of a changed one, so a record that a mod has kept
  // still shows its old surface. No surface, no record.
  if (picture && picture->surface == surface) return;
  picture = surface ? make<Picture>() : nullptr;
  if (surface) picture->show(surface);
}

bool askMods(events::Runtime& runtime, host::Graphics* graphics, events::Hook hook, std::initializer_list<Value> arguments) {
  if (!runtime.wantsHook(hook)) return false;
  std::optional<host::SavedAll> saved;
  // Lives until the function returns, so the state comes back after the mods have drawn.
  if (graphics) saved.emplace(*graphics);
  return runtime
      .call(
          hook, [](Args) { return Results(false); }, Args(arguments.begin(), arguments.size()))[0]
      .is(true);
}

}  // namespace render
