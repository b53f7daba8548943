// `SecondScreen`: a second display beside the game's. None is supported here: it stays off, but hooks hand it to mods.
#pragma once

#include "base/object.hpp"

namespace render {

struct SecondScreen : Object {
  RECORD(SecondScreen)
  bool enabled = false;
  void setEnabled(bool) {}
};

}  // namespace render
