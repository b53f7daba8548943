#include "launcher/window_fit.hpp"

#include "core/frame_window.hpp"
#include "display/display.hpp"

namespace launcher {

Layout fitToWindow(const LauncherServices& services, Paint& paint) {
  auto mode = services.window.mode();
  float width = mode ? float(std::max(mode->width, 1)) : 1024, height = mode ? float(std::max(mode->height, 1)) : 768;
  int columns = services.window.pixelSize().first;
  Rect safe = services.roundArea      ? services.roundArea()
              : services.core.display ? services.core.display->safeArea.windowRect()
                                      : Rect{0, 0, width, height};
  Layout layout = Layout::of(width, height, safe);
  paint.fit(layout, columns > 0 ? float(columns) / width : 1);
  return layout;
}

}  // namespace launcher
