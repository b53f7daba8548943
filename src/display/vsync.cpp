/*
 * Keeps three modes apart: the one at the start (boot_), the one asked for (wanted_) and the one
 * in use (live_). The first and last are looked up when needed and then remembered until reset.
 */
#include "display/vsync.hpp"

#include "base/table.hpp"

namespace display {

std::string_view VSync::reported() {
  auto interval = window_.swapInterval();
  if (!interval) return {};
  return *interval == 0 ? "off" : "on";
}

std::string_view VSync::defaultMode() {
  if (boot_.empty()) boot_ = reported();
  if (boot_.empty()) boot_ = "on";
  return boot_;
}

std::string_view VSync::effective() {
  if (live_.empty()) live_ = reported();
  if (live_.empty()) live_ = defaultMode();
  return live_;
}

std::string_view VSync::normalize(const Value& mode) {
  if (mode == "adaptive") return "on";
  // Evaluating defaultMode() here also fills boot_ before apply changes the interval.
  return core::chosen(MODES, mode, defaultMode());
}

std::string_view VSync::apply(const Value& mode) {
  wanted_ = live_ = normalize(mode);
  // Without a reported interval nothing is set and applied_ is not called; live_ keeps the wanted
  // mode.
  if (!window_.swapInterval()) return wanted_;
  window_.setSwapInterval(wanted_ == "on");
  live_ = reported();  // some drivers say off although they were asked
  if (applied_) applied_();
  return wanted_;
}

std::string_view VSync::applyOptions(const Value& options) {
  Value stored = options["vsync"];
  std::string_view mode = apply(stored);
  if (stored == "adaptive") options.table()->set("vsync", mode);
  return mode;
}

void VSync::silenceDriver() {
  window_.setSwapInterval(0);
  live_ = "off";
}

}  // namespace display
