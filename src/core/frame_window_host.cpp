/*
 * Passes questions and orders on to the host's window, which is looked up anew at each call, so
 * one that appears or goes away later is noticed. Without it the answers equal those of the base
 * class: nothing, false, 0×0 or an empty string.
 */
#include "core/frame_window.hpp"
#include "host/host.hpp"

namespace core {

std::optional<host::WindowMode> HostFrameWindow::mode() {
  if (!host_.window()) return {};
  return host_.window()->mode();
}
bool HostFrameWindow::setMode(const host::WindowMode& mode) { return host_.window() && host_.window()->setMode(mode); }
bool HostFrameWindow::setFullscreen(bool on) { return host_.window() && host_.window()->setFullscreen(on); }
std::pair<int, int> HostFrameWindow::pixelSize() { return host_.window() ? host_.window()->pixelSize() : std::pair(0, 0); }
std::optional<std::pair<int, int>> HostFrameWindow::desktopSize() {
  if (!host_.window()) return {};
  return host_.window()->desktopSize();
}
std::optional<host::Rect> HostFrameWindow::safeArea() {
  if (!host_.window()) return {};
  return host_.window()->safeArea();
}
// Asks for graphics, not just for a window, as the interval only matters where something is drawn.
// The window is then used without a test of its own, so graphics must not exist without one.
std::optional<int> HostFrameWindow::swapInterval() {
  if (!host_.graphics()) return {};
  return host_.window()->swapInterval();
}
bool HostFrameWindow::setSwapInterval(int interval) { return host_.graphics() && host_.window()->setSwapInterval(interval); }
std::optional<int> HostFrameWindow::refreshRate() {
  if (!host_.window()) return {};
  return host_.window()->refreshRate();
}
std::string HostFrameWindow::videoDriver() { return host_.window() ? host_.window()->videoDriver() : ""; }
std::function<bool()> HostFrameWindow::vblankWait() {
  if (!host_.window()) return {};
  return host_.window()->vblankWait();
}
std::string HostFrameWindow::vblankSource() { return host_.window() ? host_.window()->vblankSource() : ""; }

}  // namespace core
