// `Display`: everything between a drawn frame and the screen, made once by the shell and lent to the games.
#pragma once

#include "core/faithful_res.hpp"
#include "core/frame_pacing.hpp"
#include "display/host_display.hpp"
#include "display/performance.hpp"
#include "display/present_sync.hpp"
#include "display/screen_position.hpp"
#include "display/video_mode.hpp"

namespace display {

struct Device {
  bool watch = false;
  std::function<std::optional<NxDisplay::Mode>()> operationMode = nullptr;  // of the Switch
  const host::DisplayBackend* backend = nullptr;
};

struct Display {
  Display(core::FrameWindow& window, host::Clock& clock, host::System& system, core::Pacing& pacing, Device device = {})
      : presentSync(window, clock, system, pacing.frameCap, pacing.fixedStep),
        videoMode(window, system.os()),
        faithfulRes(window, core::FaithfulRes::isFixedDisplay(system)),
        safeArea(window),
        screenPosition(window, safeArea),
        performance(system, device.watch),
        nx(window, std::move(device.operationMode)),
        host(device.backend) {}

  PresentSync presentSync;
  VideoMode videoMode;
  core::FaithfulRes faithfulRes;
  SafeArea safeArea;
  ScreenPosition screenPosition;
  Performance performance;
  NxDisplay nx;
  HostDisplay host;
};

}  // namespace display
