// `Renderer`: puts the picture of a running game into the window: a surface for screens, below it the world, around both a surround. Draw
// on each of them with `host::Graphics` in handheld pixels from 0, 0; zones then put colours on the greys. Without canvases the same calls
// draw straight into the window, so keep to `push`, `translate`, `pop` and `clip` there and never reset the transform. Without graphics
// they draw nothing. One frame:
//
//   beginFrame(transparent) → [beginWorldPass … endWorldPass] → screens → [HUD pass] → endFrame(zones, worldZones)
#pragma once

#include "base/function_ref.hpp"
#include "core/game.hpp"
#include "render/frame_hooks.hpp"
#include "render/game_viewport.hpp"
#include "render/letterbox.hpp"
#include "render/palette_fx.hpp"
#include "render/pipelines.hpp"
#include "render/shader_fx.hpp"
#include "render/tilt.hpp"
#include "render/void_fill.hpp"
#include "render/zoom.hpp"

namespace render {

struct Size {
  int w = 0, h = 0;
  bool operator==(const Size&) const = default;
};

struct WorldPassListener {  // draws in place of the flat world, or watches it
  std::function<void(const Ref<host::Canvas>& world)> begun;
  std::function<void()> ending, frameEnding, frameEnded;  // `frameEnded` draws on the finished frame
};

class Renderer {
 public:
  static constexpr int WIDTH = 160, HEIGHT = 144;

  Renderer(const core::Services& services, GameViewport& viewport);
  ~Renderer() { releaseCanvases(); }
  Renderer(const Renderer&) = delete;

  GameViewport& viewport;
  host::Graphics* const graphics;  // may be null
  PaletteFX palettes;
  Letterbox letterbox;
  Tilt tilt;
  Zoom zoom;
  VoidFill voidFill;
  ShaderFX shaderFx;
  Pipelines pipelines;

  // Switches, written before each `beginFrame`.
  bool uiCentered = true;          // false: screens lie on the window's bottom edge and follow the zoom
  bool uiAnchorHold = false;       // … but this one stays in the middle
  bool uiWorldHold = false;        // … and follows the zoom although it hides the world
  bool uiFill = false;             // the surface is as large as fits, not only whole steps
  bool extendedWorldBand = false;  // paper behind the surface over the whole width of the window
  std::optional<float> battleDim;  // black over the world, of this alpha
  Surround surround = Surround::Black;
  std::optional<host::Color> paperShade;  // the paper around the surface; none: the colour mode's

  // For one frame, written after `beginFrame`.
  bool uiShiftRight = false;        // off the middle, to the window's right edge
  std::optional<host::Color> fade;  // over everything, the world around the surface included; by its alpha
  std::vector<host::Rect> black;    // parts of what the game may fill that are out of sight, in window px

  void setUISize(int w, int h) { ui_ = {w, h}; }  // 160×144, 304×144 or 240×160
  Size uiSize() const { return ui_; }
  int fitScale() const;    // window px per handheld px for the handheld's own picture; whole
  int worldScale() const;  // … for the world, which follows the zoom
  Size worldViewSize() const;
  std::pair<float, float> worldCorner() const {
    const Place at = worldPlace(worldViewSize());
    return {at.x, at.y};
  }
  Size frameRects() const;  // window px that the game may fill
  // Clips to a rectangle in the current drawing units, within what was clipped already. `Graphics::setScissor` knows only units of the
  // target.
  void clip(const host::Rect& rect);

  void beginFrame(bool transparent);  // the surface is drawn on: clear, or white
  void beginWorldPass();
  void endWorldPass();
  // For callers that compose the window themselves: a world, tilt and zoom included, straight onto the current target. `draw` paints as
  // between `beginWorldPass` and `endWorldPass`.
  void drawWorldPlane(FunctionRef<void()> draw);
  void beginUprightPass();  // for what stands upright on a tilted world; only while `tilt.active()`
  void endUprightPass();
  void occludeUprightActors(FunctionRef<void()> drawOverhead);
  Ref<host::Canvas> beginBattleHUDPass();  // the token for its end; this layer may be docked to the window's edges
  void endBattleHUDPass(const Ref<host::Canvas>& token);
  void setBattleUIAnchor(float x, float y, float w, float h, std::string_view edge);  // "top" or "bottom", this frame
  void setWorldOverride(const Ref<host::Canvas>& picture) {
    override_ = picture;
  }  // shows a picture of `frameRects` size instead of the world, in this frame
  bool exchangeWorldCanvas(const Ref<host::Canvas>& current, const Ref<host::Canvas>& replacement);
  void setWorldPassListener(WorldPassListener listener) { listener_ = std::move(listener); }
  // Composes all of it; may run again in the same frame. What comes after draws over the finished window.
  const Ref<FrameViewport>& endFrame(std::span<const Zone> zones = {}, std::span<const Zone> worldZones = {});

  // A picture through zones, which are in its own pixels.
  void blitCanvas(const Ref<host::Surface>& picture, std::span<const Zone> zones, float x, float y, float sx, float sy);
  void releaseCanvases();

  const Ref<host::Canvas>& canvas() const { return surface_; }  // null while drawing goes straight into the window
  const Ref<host::Canvas>& worldCanvas() const { return world_; }
  bool worldActive = false, uiOpaque = true;
  bool canvases = true;  // false once one could not be made

 private:
  struct Place {  // the place of a plane in the window
    float x = 0, y = 0, sx = 1, sy = 1;
  };
  struct Anchor {
    host::Rect rect;
    bool bottom;
  };
  struct Piece {  // the part of a zone that no later zone covers
    host::Rect rect;
    const Palette* colors;  // null: as drawn
  };

  Size native() const { return generation() == 3 ? Size{240, 160} : Size{WIDTH, HEIGHT}; }
  int generation() const { return versions_.active().generation; }
  Fit fitted(Size size, bool fill = false) const;
  host::Rect area() const;
  Place surfacePlace() const;
  Place worldPlace(Size view) const;

  const Ref<host::Canvas>& sized(Ref<host::Canvas>& canvas, Size size, float density = 1);  // null: cannot be made
  void resetDrawing();                                                                      // the state in which every pass starts
  void fill(const host::Rect& rect, host::Color color);
  void drawFade();
  void startFlat();
  void flatPlane(const Place& place, Size size, std::optional<host::Color> paper);
  void flatSurface();
  const Ref<host::Shader>& tiltShader();
  void drawTilted(const Ref<host::Surface>& plane, const Place& place, host::Blend blend);

  void cutZones(std::span<const Zone> zones, const host::Rect& bounds);
  void drawPieces(const Ref<host::Surface>& picture, const host::Rect& part, const Place& place);
  void drawMarks(const Ref<host::Surface>& plane, bool world, const Place& place);
  void drawSurround();
  void drawWorld(std::span<const Zone> zones);
  void drawBehindSurface();
  void drawAmbient();
  void drawHudLayer(const Place& place);
  void compose(std::span<const Zone> zones, std::span<const Zone> worldZones);
  void describeFrame(std::span<const Zone> zones, std::span<const Zone> worldZones);
  void present(bool output);

  const core::GameVersion& versions_;
  Size ui_{WIDTH, HEIGHT};
  int modeSerial_ = 0;
  Ref<host::Canvas> surface_, world_, upright_, scratch_, hud_, frame_;
  Ref<host::Canvas> override_;
  bool uprightDrawn_ = false, hudDrawn_ = false;
  std::vector<Anchor> anchors_;
  std::vector<Piece> pieces_;
  std::vector<host::Rect> uncovered_;
  std::optional<Ref<host::Shader>> tiltShader_;
  WorldPassListener listener_;

  Ref<FrameViewport> frameViewport_ = make<FrameViewport>();
  Ref<FrameContext> context_ = make<FrameContext>();
  Ref<RendererView> view_ = make<RendererView>();
};

}  // namespace render
