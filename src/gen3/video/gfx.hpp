// `Gfx`: plain shapes on a frame of 240×160. Without graphics nothing happens.
#pragma once

#include "host/graphics.hpp"

namespace gen3 {

struct Gfx {
  static constexpr int START_LEFT = 22, START_TOP = 1, START_WIDTH = 7;  // the start menu's window, in cells of 8 px

  explicit Gfx(host::Graphics* graphics) : graphics_(graphics) {}

  void fill(const host::Rect& rect, host::Color color) const { draw(true, rect, color); }  // the colour stays set, here and below
  void rect(const host::Rect& rect, host::Color color) const { draw(false, rect, color); }

 private:
  void draw(bool filled, const host::Rect& rect, host::Color color) const {
    if (!graphics_) return;
    graphics_->setColor(color);
    graphics_->rectangle(filled, rect);
  }

  host::Graphics* graphics_;
};

}  // namespace gen3
