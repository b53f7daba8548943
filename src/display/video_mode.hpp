// `VideoMode`: the option between a window and borderless full screen. Where the window is the screen it does nothing.
#pragma once

#include "core/frame_window.hpp"
#include "core/option_values.hpp"

namespace display {

// Turns the stored option into a request for full screen or a window. Whether the device has a
// fixed display is settled once, from the system's name at construction, and `apply` then does
// nothing there, so callers need no test of their own.
class VideoMode {
 public:
  // `cycle` steps through this order, and the first entry is the default.
  static constexpr std::array<std::string_view, 2> MODES = {"windowed", "borderless"};
  static std::string_view normalize(const Value& mode) { return core::chosen(MODES, mode, MODES[0]); }
  static std::string_view modeLabel(const Value& mode) { return normalize(mode) == "borderless" ? "BORDERLESS" : "WINDOWED"; }
  static std::string_view cycle(const Value& mode, int direction = 1) { return core::cycleEntry(MODES, normalize(mode), direction); }

  VideoMode(core::FrameWindow& window, std::string_view os)
      : window_(window), fixedDisplay_(os == "Android" || os == "iOS" || os == "NX" || os == "PS4") {}
  bool fixedDisplay() const { return fixedDisplay_; }
  void apply(const Value& mode) {
    if (!fixedDisplay_) window_.setFullscreen(normalize(mode) == "borderless");
  }
  void applyOptions(const Value& options) { apply(options["videoMode"]); }

 private:
  // Borrowed: the window must outlive this object.
  core::FrameWindow& window_;
  bool fixedDisplay_;
};

}  // namespace display
