// `Window`: the one window and its display. Queries a platform lacks answer "unknown" (an empty optional).
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "host/graphics.hpp"

namespace host {

struct WindowMode {
  int width = 1024, height = 768;  // units
  int minWidth = 1, minHeight = 1;
  bool fullscreen = false, resizable = true, borderless = false, highDensity = true;
  bool exclusive = false;  // a display mode of its own instead of the desktop's
  int swapInterval = 1;
  std::optional<int> x{}, y{};
  int display = 0;
};

class Window {
 public:
  enum class Driver { Any, Offscreen };  // Offscreen: a hidden window with real drawing
  static Result<std::unique_ptr<Window>> open(const std::string& title, const WindowMode& mode, Driver driver);
  ~Window();

  Graphics* graphics();         // null where drawing is not available …
  std::string problem() const;  // … and why

  WindowMode mode() const;
  bool setMode(const WindowMode& mode);   // exact size, no rounding
  bool setFullscreen(bool on);            // at the desktop's mode
  std::pair<int, int> size() const;       // units
  std::pair<int, int> pixelSize() const;  // px; their ratio is measured, per axis
  double dpiScale() const;                // px per unit, vertically
  std::optional<std::pair<int, int>> desktopSize() const;
  std::optional<Rect> safeArea() const;

  void setTitle(const std::string& title);
  std::string title() const;
  std::optional<bool> isVisible() const, hasFocus() const, isMinimized() const;
  bool isOpen() const;
  void close();

  int swapInterval() const;  // what the driver reports; some report 0 after 1
  bool setSwapInterval(int interval);
  std::optional<int> refreshRate() const;
  std::string videoDriver() const;
  std::function<bool()> vblankWait() const;  // waits for the next vertical blank; empty where the display offers no counter
  std::string vblankSource() const;          // the counter that `vblankWait` found last: "oml", "sgi" or none

 private:
  Window();
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

// The system's own message box, which needs no drawing of ours; returns when it was read. False: there is none here.
bool showMessage(const std::string& title, const std::string& text);

}  // namespace host
