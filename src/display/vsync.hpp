// `VSync`: the vertical-sync option. What the player wants and what the driver does are two things: it counts as on whenever it was asked
// for.
#pragma once

#include <functional>

#include "core/frame_window.hpp"
#include "core/option_values.hpp"

namespace display {

class VSync {
 public:
  static constexpr std::array<std::string_view, 2> MODES = {"on", "off"};

  explicit VSync(core::FrameWindow& window) : window_(window) {}
  void onApply(std::function<void()> applied) { applied_ = std::move(applied); }  // the swap interval was set

  std::string_view defaultMode();  // the mode with which the window began
  std::string_view normalize(const Value& mode);
  std::string_view label(const Value& mode) { return normalize(mode) == "on" ? "ON" : "OFF"; }
  std::string_view cycle(const Value& mode, int direction = 1) { return core::cycleEntry(MODES, normalize(mode), direction); }

  std::string_view apply(const Value& mode);
  std::string_view applyOptions(const Value& options);  // a stored "adaptive" becomes "on" in the record as well
  void silenceDriver();                                 // stops waiting in the driver; the player's choice stays
  bool isOn() { return (wanted_.empty() ? effective() : wanted_) != "off"; }
  std::string_view effective();  // the mode that the driver really uses
  void reset() { boot_ = wanted_ = live_ = {}; }

 private:
  std::string_view reported();  // empty: the window does not say

  core::FrameWindow& window_;
  std::function<void()> applied_;
  std::string_view boot_, wanted_, live_;  // empty: not known yet
};

}  // namespace display
