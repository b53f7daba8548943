// `FrameWindow`: the window that frames go to, as pacing and the display options see it. This one stands for "no window"; tests bring their
// own.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "host/window.hpp"

namespace host {
class Host;
}

namespace core {

class FrameWindow {
 public:
  virtual ~FrameWindow() = default;
  virtual std::optional<host::WindowMode> mode() { return {}; }  // with the window's current size
  virtual bool setMode(const host::WindowMode&) { return false; }
  virtual bool setFullscreen(bool) { return false; }                       // in the desktop's display mode
  virtual std::pair<int, int> pixelSize() { return {}; }                   // 0×0: unknown
  virtual std::optional<std::pair<int, int>> desktopSize() { return {}; }  // size of its display; units, on some systems px
  virtual std::optional<host::Rect> safeArea() { return {}; }              // units, on some systems px
  virtual std::optional<int> swapInterval() { return {}; }                 // as the driver reports it; none without drawing
  virtual bool setSwapInterval(int) { return false; }
  virtual std::optional<int> refreshRate() { return {}; }
  virtual std::string videoDriver() { return {}; }
  virtual std::function<bool()> vblankWait() { return {}; }  // waits for the next vertical blank; false: it failed
  virtual std::string vblankSource() { return {}; }          // the kind of the last wait that `vblankWait` gave
};

class HostFrameWindow final : public FrameWindow {
 public:
  explicit HostFrameWindow(host::Host& host) : host_(host) {}
  std::optional<host::WindowMode> mode() override;
  bool setMode(const host::WindowMode& mode) override;
  bool setFullscreen(bool on) override;
  std::pair<int, int> pixelSize() override;
  std::optional<std::pair<int, int>> desktopSize() override;
  std::optional<host::Rect> safeArea() override;
  std::optional<int> swapInterval() override;
  bool setSwapInterval(int interval) override;
  std::optional<int> refreshRate() override;
  std::string videoDriver() override;
  std::function<bool()> vblankWait() override;
  std::string vblankSource() override;

 private:
  host::Host& host_;
};

}  // namespace core
