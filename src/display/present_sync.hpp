// `PresentSync`: how frames reach the display in time: the refresh rate, vertical sync and the probe, and what follows from the three for
// the frame cap and the logic clock. The main loop and the option rows ask here.
#pragma once

#include "core/fixed_step.hpp"
#include "core/frame_cap.hpp"
#include "display/present_probe.hpp"

namespace display {

class PresentSync {
 public:
  PresentSync(core::FrameWindow& window, host::Clock& clock, host::System& system, core::FrameCap& frameCap, core::FixedStep& fixedStep);
  ~PresentSync() { frameCap_.setPanel({}); }
  PresentSync(const PresentSync&) = delete;

  RefreshRate refreshRate;
  VSync vsync;
  PresentProbe probe;

  bool displayNeedsSoftwareCap() { return !vsync.isOn() || probe.needsSoftwareCap(); }
  bool displaySyncConfirmed() { return vsync.isOn() && !probe.needsSoftwareCap() && probe.gated() == true; }
  bool probingDisplaySync() { return !probe.gated() && frameCap_.selected() == core::FrameCap::DISPLAY && vsync.isOn(); }
  // A moment of frames as fast as the display takes them, after which we know whether it paces us.
  bool measuring() { return vsync.isOn() && !probe.gated() && !probe.needsSoftwareCap(); }
  bool hardwarePacesCap(int cap);  // the display already keeps presents at or below it

  // The options row: vertical sync that does not work here can only be switched off.
  bool vsyncEnableBlocked() { return vsync.isOn() && probe.needsSoftwareCap(); }
  bool vsyncStepAllowed(const Value& mode, int direction) { return !vsyncEnableBlocked() || vsync.cycle(mode, direction) == "off"; }

  std::optional<double> logicRefreshPeriod();  // s; only a display that is known to pace us has one
  void applyFixedStepPeriod();                 // once a frame, and after options were applied

 private:
  core::FrameCap& frameCap_;
  core::FixedStep& fixedStep_;
};

}  // namespace display
