/*
 * Maps a setting to one row of a constant table of limits. The device's own row is chosen once, at
 * construction, and answers for "auto". Callers get references into the static table, so these
 * stay valid.
 */
#include "display/performance.hpp"

#include "host/system.hpp"

namespace display {

static constexpr PerformanceCaps CAPS[] = {
    {"high", true, true, 1, {}},
    {"balanced", false, true, 0, {}},
    {"low", false, false, 0, 60},
    {"watch", true, false, 0, 30},
};

// The result is dereferenced without a test: `tier` must stand in CAPS. "auto" does not, so `caps`
// handles it first.
static const PerformanceCaps& row(std::string_view tier) {
  return *std::find_if(std::begin(CAPS), std::end(CAPS), [&](const PerformanceCaps& caps) { return caps.tier == tier; });
}

static std::string_view detect(host::System& system, bool watch) {
  if (watch) return "watch";
  std::string os = system.os(), architecture = system.architecture();
  if (os == "Linux" && (architecture == "arm" || architecture == "arm64")) return "low";  // handhelds
  if (os == "PS4" || os == "Android" || os == "iOS") return "balanced";
  int processors = system.processorCount();
  // A count of 0 or less tells nothing and gives "high"; 1 or 2 give "balanced".
  return processors > 0 && processors <= 2 ? "balanced" : "high";
}

Performance::Performance(host::System& system, bool watch) : device_(&row(detect(system, watch))), live_(&row("high")) {}

const PerformanceCaps& Performance::caps(const Value& tier) const {
  std::string_view wanted = normalize(tier);
  return wanted == "auto" ? *device_ : row(wanted);
}

std::string_view Performance::label(const Value& tier) {
  static constexpr std::string_view LABELS[] = {"AUTO", "HIGH", "BALANCED", "LOW"};
  return LABELS[std::find(TIERS.begin(), TIERS.end(), normalize(tier)) - TIERS.begin()];
}

}  // namespace display
