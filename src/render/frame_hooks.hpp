// The records that hooks of a frame receive, the same in every generation, and how those hooks are called.
#pragma once

#include "base/object.hpp"
#include "events/runtime.hpp"
#include "host/picture.hpp"

namespace render {

using host::Picture;
void lend(Ref<Picture>& picture,
          const Ref<host::Surface>& surface);  // hands a surface to mods; the record stays the same as long as the surface does

struct RendererView : Object {  // the renderer as far as mods see it
  RECORD(RendererView)
  Ref<Picture> canvas, worldCanvas;
  bool worldActive = false, uiOpaque = false;
  int fitScale = 1;
};

// For the hooks `render.compose` and `render.letterbox`. Sizes in window units, pw and ph in px.
struct FrameContext : Object {
  RECORD(FrameContext)
  Value renderer;
  Ref<Picture> worldCanvas, uiCanvas, worldOverride, sceneCanvas;
  bool worldActive = false;
  Value zones, worldZones, secondScreen;
  double ww = 0, wh = 0, pw = 0, ph = 0;                       // the window
  double ox = 0, oy = 0, vpw = 0, vph = 0;                     // the picture in it
  double uiw = 0, uih = 0;                                     // … in handheld px
  double scale = 1, Sx = 1, Sy = 1, dpiX = 1, dpiY = 1;        // window px, units per handheld px; px per unit
  double viewX = 0, viewY = 0, viewWidth = 0, viewHeight = 0;  // the part of the window that the game may use
  int generation = 1;
};

// For the hooks `render.hud` and `render.output` (`canvas`: the finished frame), and what `endFrame` answers. Units, as above.
struct FrameViewport : Object {
  RECORD(FrameViewport)
  Ref<Picture> canvas;
  double width = 0, height = 0, gameX = 0, gameY = 0, gameWidth = 0, gameHeight = 0;
  double scale = 1, dpiX = 1, dpiY = 1;
  int generation = 1;
  static constexpr Alias ALIASES[] = {{"dpi", "dpiY"}};
};

// Calls the mods that wrap a hook; the drawing state is as before afterwards. True: the answer was exactly true.
bool askMods(events::Runtime& runtime, host::Graphics* graphics, events::Hook hook, std::initializer_list<Value> arguments);

}  // namespace render
