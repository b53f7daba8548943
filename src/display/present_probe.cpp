/*
 * Judges from the spacing of presents whether the display paces them, and picks the means of
 * pacing from that. The caller puts `waitBeforePresent` and `notePresent` around each present; the
 * second gathers gaps until the array is full, then sets `gated_` and runs `chooseStrategy`. Any
 * verdict, true or false, ends the sampling until `begin` clears it.
 */
#include "display/present_probe.hpp"

namespace display {

static constexpr double LONGEST_GAP = 0.25, LONGEST_WAIT = 0.1;  // s
static constexpr int SKIPPED = 5, SKIPPED_COMPOSITED = 12;       // a system's buffer queue fills first
static constexpr int COMMON_HZ[] = {60, 75, 90, 100, 120, 144, 165, 240};

std::string PresentProbe::linuxWindowSystem() {
  auto set = [&](const char* name) { return !system_.env(name).value_or("").empty(); };
  if (driver_ == "wayland") return "wayland";
  if (driver_ == "kmsdrm" || driver_ == "rpi") return "kmsdrm";
  if (driver_ != "x11") return "unknown";
  // Only plain "x11" gets the wait for the vertical blank, so an X server inside another
  // compositor must be told apart here.
  return gamescope_ || set("WAYLAND_DISPLAY") || set("WAYLAND_SOCKET") ? "xwayland" : "x11";
}

static std::string lower(std::string text) {
  for (char& c : text)
    if (c >= 'A' && c <= 'Z') c = char(c + 32);
  return text;
}

// The order matters: `linuxWindowSystem` reads `driver_` and `gamescope_`, and `begin` chooses by
// `windowSystem_`.
void PresentProbe::ensureDetected() {
  if (std::exchange(detected_, true)) return;
  std::string os = system_.os();
  linux_ = os == "Linux";
  driver_ = window_.videoDriver();
  if (linux_) {
    gamescope_ = !system_.env("GAMESCOPE_WAYLAND_DISPLAY").value_or("").empty() ||
                 lower(system_.env("XDG_CURRENT_DESKTOP").value_or("")).find("gamescope") != std::string::npos;
    windowSystem_ = linuxWindowSystem();
  } else {
    windowSystem_ = os == "OS X" ? "macos" : lower(os);  // "Unknown" among them
  }
  begin();
}

void PresentProbe::begin() {
  gated_.reset();
  lastPresent_.reset();
  sampled_ = 0;
  probeCount_ = 0;
  chooseStrategy();
}

void PresentProbe::onDisplayChange() {
  if (detected_)
    begin();
  else
    ensureDetected();
}

void PresentProbe::chooseStrategy() {
  wait_ = nullptr;
  needsSoftwareCap_ = silenceDriver_ = false;
  strategy_ = "none";
  if (vsync_.isOn()) {
    bool driverDecides = linux_ && (windowSystem_ == "kmsdrm" || windowSystem_ == "unknown");
    // An empty `gated_` differs from false too, so the swap counts as pacing while measurement
    // still runs.
    if (gated_ != false) {
      if (!driverDecides) strategy_ = "sdl";
    } else if (windowSystem_ == "x11" && (wait_ = window_.vblankWait())) {
      strategy_ = window_.vblankSource();
    } else {
      needsSoftwareCap_ = true;
      silenceDriver_ = composited();
      if (silenceDriver_) vsync_.silenceDriver();
    }
  }
  // Called last, so that the listener reads the new choice.
  if (decided_) decided_();
}

void PresentProbe::waitBeforePresent() {
  if (!wait_) return;
  double start = clock_.now();
  // One failed wait, or one over 0.1 s, drops this method until the next `begin`; our own limiter
  // takes over.
  if (wait_() && clock_.now() - start <= LONGEST_WAIT) return;
  wait_ = nullptr;
  strategy_ = "none";
  needsSoftwareCap_ = true;
  gated_ = false;
}

void PresentProbe::notePresent() {
  ensureDetected();
  const bool slept = std::exchange(slept_, false);
  // Tests for a verdict, not for its value: false stops the sampling as well.
  if (gated_) return;
  double now = clock_.now();
  // The first present has no predecessor, so its gap is 0 and is dropped below. The time is stored
  // even for dropped gaps, which keeps them out of the next one.
  double gap = now - std::exchange(lastPresent_, now).value_or(now);
  if (slept || gap <= 0 || gap > LONGEST_GAP) return;
  // With 5 skipped and 45 kept, the verdict comes at the 50th accepted gap; where composited, at
  // the 57th.
  if (++probeCount_ <= (composited() ? SKIPPED_COMPOSITED : SKIPPED)) return;
  gaps_[sampled_++] = gap;
  if (sampled_ < gaps_.size()) return;
  gated_ = pacedByDisplay();
  chooseStrategy();
}

static bool within(double value, double period, double times) {
  return value >= (times - 0.15) * period && value <= (times + 0.15) * period;
}

// Single periods are tried for all rates before double ones. A median of 33.3 ms fits no single
// period, then fits twice 1/60 s and gives 60 Hz.
std::optional<double> PresentProbe::expectedPeriod(double median) {
  if (auto hz = rate_.queried()) return 1.0 / *hz;
  for (double times : {1.0, 2.0})  // every refresh, else every second one
    for (int hz : COMMON_HZ)
      if (within(median, 1.0 / hz, times)) return 1.0 / hz;
  return {};
}

// The time that a present blocks says little: on several systems it returns at once and only the spacing shows.
bool PresentProbe::pacedByDisplay() {
  Quartiles gaps = Quartiles::of(gaps_);
  auto period = expectedPeriod(gaps.median);
  // At a median of 16.7 ms the middle half of the gaps may spread over 3.3 ms at most.
  if (!period || gaps.high - gaps.low > 0.2 * gaps.median) return false;
  return within(gaps.median, *period, 1) || within(gaps.median, *period, 2);
}

PresentProbe::Status PresentProbe::status() {
  ensureDetected();
  return {linux_, driver_, windowSystem_, gamescope_, gated_, strategy_, needsSoftwareCap_, silenceDriver_, probeCount_};
}

}  // namespace display
