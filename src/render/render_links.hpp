// What the renderer needs of rooms below it, set by the shell. Every entry may be empty.
#pragma once

#include <functional>
#include <optional>

#include "core/state_stack.hpp"
#include "host/graphics.hpp"

namespace render {

struct SkinRect {
  host::Rect rect;
  bool fill = false;  // the picture is stretched to it
};

struct WatchLinks {
  bool active = false;
  std::function<host::Rect(float width, float height)> screenRect;  // the square that counts as the screen, units
  // Window px per handheld px; none, 0: as on an ordinary screen.
  std::function<std::optional<double>(double pw, double ph, int uiWidth, int uiHeight)> uiScale;
  std::function<int(double pw, double ph)> worldScale;
  std::function<Value(std::string_view key)> config;
};

struct RenderLinks {
  std::function<std::optional<SkinRect>(float width, float height, float x, float y)> skinRect;
  WatchLinks watch;
  std::function<bool(const core::ScreenState& state, bool queryState)> bottomVisible;  // empty: visible
};

}  // namespace render
