// `Gen2Chrome`: where a picture of the handheld's size lies in an area of the window. Screens of generation 2 fill the whole area and put
// their page there.
#pragma once

#include "render/renderer.hpp"

namespace render {

struct Gen2Chrome {
  bool worldSurround = false;  // the living map shows around a battle just now

  explicit Gen2Chrome(const Playfield& playfield) : playfield_(playfield) {}

  float fitScale(float w, float h) const {  // units per px of the handheld
    const float ratio = playfield_.ratio();
    const host::Rect in = room(w, h);
    if (const WatchLinks& watch = playfield_.links.watch; watch.active && watch.uiScale)
      if (auto scale = watch.uiScale(in.w * ratio, in.h * ratio, Renderer::WIDTH, Renderer::HEIGHT)) return float(*scale) / ratio;
    return float(Playfield::pixelScale(in.w, in.h, Renderer::WIDTH, Renderer::HEIGHT, ratio)) / ratio;
  }
  struct Origin {
    float x = 0, y = 0;
  };
  Origin fitOriginFor(float w, float h, float scale, int columns, int rows) const {  // a panel of so many tiles
    const host::Rect in = room(w, h);
    return {playfield_.snap(in.x + (in.w - float(columns * 8) * scale) / 2), playfield_.snap(in.y + (in.h - float(rows * 8) * scale) / 2)};
  }
  Origin fitOrigin(float w, float h, float scale) const { return fitOriginFor(w, h, scale, Renderer::WIDTH / 8, Renderer::HEIGHT / 8); }

 private:
  host::Rect room(float w, float h) const {  // a round display may show only a part of the window
    const WatchLinks& watch = playfield_.links.watch;
    return watch.active && watch.screenRect ? watch.screenRect(w, h) : host::Rect{0, 0, w, h};
  }

  const Playfield& playfield_;
};

}  // namespace render
