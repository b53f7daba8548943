#include "core/frame_cap.hpp"

#include "base/format.hpp"
#include "core/option_values.hpp"
#include "host/system.hpp"

namespace core {

bool FrameCap::prefersDisplay(host::System& system) {
  for (const char* name : {"HANDHELD", "PORTMASTER", "VASTREL_HANDHELD", "TRIMUI", "MUOS", "KNULLI"})
    if (system.env(name) == "1") return true;
  std::string os = system.os();
  return os == "Android" || os == "iOS" || os == "UWP";
}

int FrameCap::normalize(const Value& cap) const {
  auto wanted = readNumber(cap);
  if (!wanted || std::isnan(*wanted)) return DEFAULT;
  if (*wanted <= 0) return loopReady_ ? DISPLAY : DEFAULT;
  int nearest = CYCLE[0];
  for (int step : CYCLE)
    if (step != DISPLAY && std::fabs(step - *wanted) < std::fabs(nearest - *wanted)) nearest = step;
  return nearest;
}

std::string FrameCap::label(const Value& cap) const {
  int normal = normalize(cap);
  std::string text = normal == DISPLAY ? "DISPLAY" : std::to_string(normal);
  auto odd = panel_.mismatch ? panel_.mismatch() : std::nullopt;
  return odd ? *format("%s (%dHZ)", text, *odd) : text;
}

int FrameCap::cycle(const Value& cap, int direction) const { return cycleEntry(CYCLE, normalize(cap), direction); }

int FrameCap::apply(const Value& cap) {
  auto wanted = readNumber(cap);
  current_ = normalize(cap);
  pendingDisplay_ = wanted && *wanted <= 0 && !loopReady_;
  displaySelected_ = current_ == DISPLAY;
  return refresh();
}

int FrameCap::refresh() {
  if (!displaySelected_) return current_;
  current_ = DISPLAY;
  if (panel_.needsSoftwareCap && panel_.needsSoftwareCap()) current_ = (panel_.hz ? panel_.hz() : std::nullopt).value_or(DEFAULT);
  return current_;
}

int FrameCap::applyOptions(const Value& options) {
  Value cap = options["fpsCap"];
  bool untouched = cap.isNone() || cap == DEFAULT;
  return apply(untouched && prefersDisplay_ && loopReady_ ? Value(DISPLAY) : cap);
}

int FrameCap::bootPanelSync() {
  loopReady_ = true;
  return current_ == DEFAULT && (pendingDisplay_ || prefersDisplay_) ? apply(DISPLAY) : current_;
}

int FrameCap::clampToPerformance(std::optional<int> fpsMax) {
  if (!fpsMax) return current_;
  int fps = selected() == DISPLAY ? (panel_.hz ? panel_.hz() : std::nullopt).value_or(0) : selected();
  return fps > *fpsMax ? apply(*fpsMax) : current_;
}

}  // namespace core
