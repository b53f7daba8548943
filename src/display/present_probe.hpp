// `PresentProbe`: finds out, once for each state of the display, whether it really paces our frames, and picks what does: the swap itself,
// a wait for the vertical blank (plain X11), or our own frame limiter. It relies on measurements alone.
#pragma once

#include "display/refresh_rate.hpp"
#include "display/vsync.hpp"
#include "host/system.hpp"

namespace display {

class PresentProbe {
 public:
  PresentProbe(core::FrameWindow& window, host::Clock& clock, host::System& system, VSync& vsync, RefreshRate& rate)
      : window_(window), clock_(clock), system_(system), vsync_(vsync), rate_(rate) {}
  void onDecision(std::function<void()> decided) { decided_ = std::move(decided); }

  void waitBeforePresent();            // immediately before every present
  void notePresent();                  // immediately after it
  void noteSleep() { slept_ = true; }  // we slept by ourselves: the next gap tells nothing about the display
  void onDisplayChange();              // focus gained, resized, another swap interval: look again

  bool needsSoftwareCap() const { return needsSoftwareCap_; }
  std::optional<bool> gated() const { return gated_; }  // paced by the display; none: still looking

  struct Status {
    bool linux;
    std::string driver, windowSystem;  // the window system around ours: "x11", "xwayland", "wayland", "windows" …
    bool gamescope;
    std::optional<bool> gated;
    std::string strategy;  // "none", "sdl", "oml", "sgi"
    bool needsSoftwareCap, silenceDriver;
    int probeCount;
  };
  Status status();

 private:
  void ensureDetected();
  std::string linuxWindowSystem();
  void begin();
  void chooseStrategy();
  bool pacedByDisplay();
  std::optional<double> expectedPeriod(double median);
  bool composited() const { return windowSystem_ == "android" || windowSystem_ == "ios" || windowSystem_ == "uwp"; }

  core::FrameWindow& window_;
  host::Clock& clock_;
  host::System& system_;
  VSync& vsync_;
  RefreshRate& rate_;
  std::function<void()> decided_;

  bool detected_ = false, linux_ = false, gamescope_ = false;
  std::string driver_, windowSystem_;
  std::optional<bool> gated_;
  std::string strategy_ = "none";
  bool needsSoftwareCap_ = false, silenceDriver_ = false;
  std::function<bool()> wait_;

  std::optional<double> lastPresent_;
  bool slept_ = false;
  std::array<double, 45> gaps_{};
  size_t sampled_ = 0;
  int probeCount_ = 0;  // gaps accepted, the skipped ones included
};

}  // namespace display
