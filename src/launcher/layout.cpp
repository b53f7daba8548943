/*
 * Picks one of three layouts from the safe area and scales it by `u`, so that pages work in units
 * instead of pixels.
 */
#include "launcher/layout.hpp"

#include <algorithm>

namespace launcher {

Layout Layout::of(float windowWidth, float windowHeight, Rect safe) {
  Layout layout;
  float w = std::max(safe.w, 1.f), h = std::max(safe.h, 1.f);
  // Below the smallest supported size the drawing is scaled down, so that all of it stays visible.
  if (h > 1.1f * w) {
    layout.shape = Shape::Upright;
    // The last limit wins on tiny windows: 240 by 480 gives 0.75 despite the 0.85, hence 320 by
    // 640 units.
    layout.u = std::min(std::clamp(w / 390, 0.85f, 1.5f), std::min(w / 320, h / 640));
  } else if (w >= 900 && h >= 640) {
    layout.u = std::min(w / 1024, h / 768);
  } else {
    layout.shape = Shape::Small;
    layout.u = std::min({w / 480, h / 360, 1.35f});
  }
  float u = layout.u;
  layout.width = w / u;
  layout.height = h / u;
  layout.left = safe.x;
  layout.top = safe.y;
  // Units start at the safe area's corner, so the window's own corner is negative.
  layout.window = {-safe.x / u, -safe.y / u, windowWidth / u, windowHeight / u};
  return layout;
}

Rect Layout::body() const {
  float bottom = height - (upright() ? barHeight() : hintHeight());
  if (wide()) return {width / 2 - 360, 120, 720, bottom - 120 - 8};
  float side = small() ? 10 : 20, y = small() ? barHeight() + 6 : 44;
  return {side, y, width - 2 * side, bottom - y - (small() ? 2.f : 8.f)};
}

}  // namespace launcher
