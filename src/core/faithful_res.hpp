// `FaithfulRes`: the option that makes one handheld pixel exactly N pixels of the display and leaves no bars. On a desktop the window takes
// that size and keeps it; where the window is the screen, the renderer draws at the scale of `scaleCap`.
#pragma once

#include <optional>
#include <string>

#include "base/value.hpp"
#include "core/frame_window.hpp"

namespace host {
class System;
}

namespace core {

class FaithfulRes {
 public:
  static bool isFixedDisplay(host::System& system);
  FaithfulRes(FrameWindow& window, bool fixedDisplay) : window_(window), fixedDisplay_(fixedDisplay) {}

  void setNativeSize(int width, int height);  // of the handheld; impossible ones: 160×144
  int WIDTH = 160, HEIGHT = 144;

  int maxLevel() const { return fixedDisplay_ ? 1 : 4; }
  int normalize(const Value& level) const;  // 0: off
  std::string label(const Value& level) const;
  int cycle(const Value& level, int direction = 1) const;

  std::optional<std::pair<int, int>> size(const Value& level) const;  // window units
  int deviceScale() const;                                            // the largest whole one that fits
  std::optional<int> scaleCap() const;                                // asked every frame; none: fit as usual
  bool apply(const Value& level);                                     // true: the lock holds
  bool applyOptions(const Value& options) { return apply(options["faithfulRes"]); }
  int modeSerial() const { return modeSerial_; }  // changes with the mode: pictures made for another size must be made anew

 private:
  bool setMode(const host::WindowMode& mode);

  FrameWindow& window_;
  bool fixedDisplay_, locked_ = false;
  std::optional<host::WindowMode> before_;  // the window's mode before the option
  int modeSerial_ = 0;
};

}  // namespace core
