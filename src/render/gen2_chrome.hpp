// `Gen2Chrome`: where a picture of the handheld's size lies in an area of the window. Screens of generation 2 fill the whole area and put
// their page there.
#pragma once

#include "render/renderer.hpp"

namespace render {

struct Gen2Chrome {
  bool worldSurround = false;  // the living map shows around a battle just now

  explicit Gen2Chrome(const Playfield& playfield) : playfield_(playfield) {}

  float fitScale(float w, float h) const {  // units per px of the handheld
    return float(Playfield::pixelScale(w, h, Renderer::WIDTH, Renderer::HEIGHT, playfield_.ratio())) / playfield_.ratio();
  }
  struct Origin {
    float x = 0, y = 0;
  };
  Origin fitOriginFor(float w, float h, float scale, int columns, int rows) const {  // a panel of so many tiles
    return {playfield_.snap((w - float(columns * 8) * scale) / 2), playfield_.snap((h - float(rows * 8) * scale) / 2)};
  }
  Origin fitOrigin(float w, float h, float scale) const { return fitOriginFor(w, h, scale, Renderer::WIDTH / 8, Renderer::HEIGHT / 8); }

 private:
  const Playfield& playfield_;
};

}  // namespace render
