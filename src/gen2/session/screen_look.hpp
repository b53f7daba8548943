// `ScreenLook`: what a screen of generation 2 wants around its page. `drawWidescreen` paints surround AND page, from the area's corner, in
// units of the window; `draw` paints the page alone, in pixels of the handheld.
#pragma once

#include <optional>
#include <string_view>
#include <utility>

#include "host/graphics.hpp"

namespace gen2 {

struct ScreenLook {
  virtual ~ScreenLook() = default;
  virtual bool drawsWidescreen() const { return false; }
  virtual bool hasWidescreen() const { return drawsWidescreen(); }  // it can, even where it does not ask to
  virtual void drawWidescreen(float /*w*/, float /*h*/) {}
  virtual std::optional<host::Color> paperColor() const { return {}; }  // of text boxes on it; none: white

  // Of a battle.
  virtual std::string_view bgMode() const { return {}; }  // "white" "black" "world"; empty: no battle
  virtual float worldDim() const { return 0.55f; }
  virtual std::optional<std::pair<int, int>> panelSize() const { return {}; }  // other than the handheld's
  virtual std::optional<float> battlePanelScale(float /*w*/, float /*h*/) const { return {}; }
  virtual bool extendedHUD() const { return false; }
};

}  // namespace gen2
