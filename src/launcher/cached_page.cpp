/*
 * Draws a page into a canvas and shows that canvas in later frames. The page is drawn anew when
 * `stale` is set, or when the canvas is gone or its size or density no longer fits.
 */
#include "launcher/cached_page.hpp"

#include <cmath>

namespace launcher {

void CachedPage::draw(host::Graphics& g, const Layout& layout, const Paint& paint, base::FunctionRef<void()> page) {
  int width = int(std::lround(layout.window.w * layout.u)), height = int(std::lround(layout.window.h * layout.u));
  float density = paint.scale() / layout.u;
  if (!kept_ || !kept_->alive() || kept_->width() != width || kept_->height() != height || kept_->density() != density) {
    kept_ = g.newCanvas({.width = width, .height = height, .density = density});
    stale = true;
  }
  // Without a canvas the page is drawn directly, and `stale` stays set.
  if (!kept_) return page();
  if (std::exchange(stale, false)) {
    host::SavedAll saved(g);
    g.setTarget(kept_);
    page();
  }
  g.setColor(WHITE);
  g.draw(kept_, 0, 0);
}

}  // namespace launcher
