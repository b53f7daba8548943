// `Performance`: one setting for weak devices: it scales the extras of the picture, never the game. Owners apply the stored options first
// and then hold only what is live to these caps.
#pragma once

#include "core/option_values.hpp"

namespace host {
class System;
}

namespace display {

struct PerformanceCaps {
  std::string_view tier;
  bool tilt, survey;          // the tilted world; zooming out past the usual view
  double shaderfx;            // scale of the effect chain's resolution; 0: no effects
  std::optional<int> fpsMax;  // on top of the player's own cap
};

class Performance {
 public:
  static constexpr std::array<std::string_view, 4> TIERS = {"auto", "high", "balanced", "low"};

  static std::string_view normalize(const Value& tier) { return core::chosen(TIERS, tier, TIERS[0]); }
  static std::string_view label(const Value& tier);
  static std::string_view cycle(const Value& tier, int direction = 1) { return core::cycleEntry(TIERS, normalize(tier), direction); }

  Performance(host::System& system, bool watch);
  const PerformanceCaps& caps(const Value& tier) const;  // "auto" is this device's own tier
  const PerformanceCaps& applyOptions(const Value& options) { return *(live_ = &caps(options["performance"])); }
  std::string_view tier() const { return live_->tier; }

 private:
  const PerformanceCaps *device_, *live_;
};

}  // namespace display
