// `PixelCanvas`: a picture to draw into, exactly as many pixels as asked for, whatever the display's density.
#pragma once

#include "host/graphics.hpp"

namespace render {

class PixelCanvas {
 public:
  PixelCanvas(host::Graphics* graphics, int width, int height)  // without graphics, or when it cannot be made: no surface
      : surface(graphics ? graphics->newCanvas({.width = width, .height = height}) : nullptr), graphics_(graphics) {}
  explicit operator bool() const { return bool(surface); }

  // While it lives drawing goes into the canvas, untouched by the transform, clip, colour and shader in force before.
  class Drawing {
   public:
    Drawing(host::Graphics& graphics, const Ref<host::Canvas>& surface) : saved_(graphics) {
      graphics.setTarget(surface);
      graphics.origin();
      graphics.setScissor({});
      graphics.setShader(nullptr);
      graphics.setBlend(host::Blend::Alpha);
      graphics.setColorMask(true, true, true, true);
      graphics.setColor({});
    }

   private:
    host::SavedAll saved_;
  };
  [[nodiscard]] Drawing draw() const { return Drawing(*graphics_, surface); }  // call it only when there is a surface

  Ref<host::Canvas> surface;

 private:
  host::Graphics* graphics_;
};

}  // namespace render
