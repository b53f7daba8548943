// `ScreenLook`: what a screen tells its owner beyond `core::ScreenState`: the frame it wants around it, its colours, and the raw presses it
// takes. A screen inherits it beside its state; without it the defaults hold. The owner asks the whole stack, not only the top, so a battle
// keeps its frame while a menu lies on it. A mod's screen has plain fields with the names in `Framing`.
#pragma once

#include <optional>
#include <span>

#include "render/palette_fx.hpp"

namespace gen1 {

struct Framing {
  std::string_view bgMode{};        // what surrounds a battle: "white", "black", "world"; empty: not a battle
  float worldDim = 0.55f;           // black over the world behind a battle
  bool extendedWorldHUD = false;    // its HUD spans the window: the world stays undimmed
  bool extendedHUD = false;         // a wide battle whose HUD lies in the window, not on the surface
  bool wantsFillScale = false;      // scaled to the largest size that fits, not only by whole factors
  bool isWideBattleLayout = false;  // 304 × 144
  int uiWidth = 0, uiHeight = 0;    // 0: 160 × 144
  bool letterboxWhite = false;      // paper around it
  bool holdsUIAnchors = false;      // nothing docks to the window's edges
  bool uiShiftRight = false;        // only where screens dock
};

struct ScreenLook {
  virtual ~ScreenLook() = default;
  virtual Framing framing() const { return {}; }  // called several times a frame: it must be cheap

  // Which palettes lie where on the surface; both lists must last until the end of the frame.
  // None: the screen below decides. An empty list: no palettes, the screen has its own colours.
  virtual std::optional<std::span<const render::Zone>> sgbPalettes() { return {}; }
  virtual std::span<const render::Zone> sgbWorldZones() { return {}; }  // of the map, in px of its plane

  virtual void resumeCheckpoint() {}  // a restored battle continues at its menu
};

}  // namespace gen1
