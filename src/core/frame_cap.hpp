// `FrameCap`: how many frames a second may be shown: a number, or whatever the display does. Only a number is kept here; the main loop
// paces to `current`. Game logic never depends on it.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>

#include "base/value.hpp"

namespace host {
class System;
}

namespace core {

class FrameCap {
 public:
  static constexpr int DEFAULT = 60, DISPLAY = 0;  // DISPLAY: presents follow the display's refresh
  static constexpr std::array<int, 11> CYCLE = {30, 40, 50, 60, 75, 90, 100, 120, 144, 160, DISPLAY};

  static bool prefersDisplay(host::System& system);  // handhelds and phones
  explicit FrameCap(bool prefersDisplay = false) : prefersDisplay_(prefersDisplay) {}

  struct Panel {  // what the display code knows about the screen; an empty function: unknown
    std::function<std::optional<int>()> hz, mismatch;
    std::function<bool()> needsSoftwareCap;
  };
  void setPanel(Panel panel) { panel_ = std::move(panel); }
  int bootPanelSync();  // by the main loop, once all is loaded: from now on DISPLAY can be had

  int normalize(const Value& cap) const;
  std::string label(const Value& cap) const;
  int cycle(const Value& cap, int direction = 1) const;

  int current() const { return current_; }
  int selected() const { return displaySelected_ ? DISPLAY : current_; }  // DISPLAY even while a number stands in for it
  int apply(const Value& cap);
  int refresh();  // asks the panel anew
  int applyOptions(const Value& options);
  int clampToPerformance(std::optional<int> fpsMax);  // the live cap only; the stored choice stays

 private:
  Panel panel_;
  bool prefersDisplay_, loopReady_ = false;
  int current_ = DEFAULT;
  bool displaySelected_ = false;
  bool pendingDisplay_ = false;  // chosen before the main loop was ready for it
};

}  // namespace core
