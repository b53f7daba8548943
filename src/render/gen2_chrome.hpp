// `Gen2Chrome`: where the handheld's page lies in the area that screens of generation 2 fill. `Playfield::fit` places it, as it places the
// pictures of the other generations; here it is seen from the area's corner.
#pragma once

#include "render/renderer.hpp"

namespace render {

struct Gen2Chrome {
  struct Origin {
    float x = 0, y = 0;
  };
  static Fit page(const GameViewport& viewport) {
    const auto [w, h] = viewport.dimensions();
    Fit page = viewport.playfield.fit(w, h, Renderer::WIDTH, Renderer::HEIGHT, 2);
    const host::Rect area = viewport.playfield.rect(w, h);
    page.ox -= area.x;
    page.oy -= area.y;
    return page;
  }
  // A panel of another size or scale, in the middle of an area.
  static Fit panel(const Playfield& playfield, float w, float h, float scale, int columns, int rows) {
    const float width = float(columns * 8) * scale, height = float(rows * 8) * scale;
    return {scale, scale, playfield.snap((w - width) / 2), playfield.snap((h - height) / 2), width, height, scale * playfield.ratio()};
  }
};

}  // namespace render
