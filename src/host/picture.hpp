// `Picture`: a surface as mods see it, their own or lent by the renderer.
#pragma once

#include "base/object.hpp"
#include "host/graphics.hpp"

namespace host {

struct Picture : Object {
  RECORD(Picture)
  int width = 0, height = 0;
  Ref<Surface> surface;
  bool owned = false;  // the surface ends with the record

  ~Picture() override {
    if (owned && surface) surface->release();
  }
  void show(const Ref<Surface>& shown) {
    surface = shown;
    width = shown->width();
    height = shown->height();
  }
};

}  // namespace host
