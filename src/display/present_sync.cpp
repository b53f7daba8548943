/*
 * Connects the refresh rate, vertical sync and the probe with the frame cap and the logic clock. A
 * change of sync restarts the probe, and each of its decisions refreshes the cap.
 */
#include "display/present_sync.hpp"

namespace display {

PresentSync::PresentSync(core::FrameWindow& window, host::Clock& clock, host::System& system, core::FrameCap& frameCap,
                         core::FixedStep& fixedStep)
    : refreshRate(window, clock),
      vsync(window),
      probe(window, clock, system, vsync, refreshRate),
      frameCap_(frameCap),
      fixedStep_(fixedStep) {
  // These callbacks hold `this`; the destructor takes them back from the cap, which is only
  // borrowed.
  frameCap.setPanel(
      {[this] { return refreshRate.hz(); }, [this] { return refreshRate.mismatch(); }, [this] { return displayNeedsSoftwareCap(); }});
  vsync.onApply([this] { probe.onDisplayChange(); });
  probe.onDecision([this] { frameCap_.refresh(); });
}

bool PresentSync::hardwarePacesCap(int cap) {
  if (cap <= 0 || !displaySyncConfirmed()) return false;
  auto hz = refreshRate.hz();
  // On a confirmed 60 Hz display a cap of 60 or 120 holds by itself, one of 30 does not.
  return hz && cap >= *hz;
}

std::optional<double> PresentSync::logicRefreshPeriod() {
  int cap = frameCap_.selected();
  if (cap == core::FrameCap::DISPLAY) return displaySyncConfirmed() ? refreshRate.period() : std::nullopt;
  // An unknown rate differs from every cap and ends here too.
  if (probe.needsSoftwareCap() || refreshRate.hz() != cap) return {};
  return refreshRate.period();
}

void PresentSync::applyFixedStepPeriod() {
  frameCap_.refresh();
  fixedStep_.refreshPeriod = logicRefreshPeriod();
}

}  // namespace display
