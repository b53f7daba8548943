// `LogicClock`: the option that sets the length of a logic step: 60 a second, or the handheld's own rate.
#pragma once

#include "core/fixed_step.hpp"
#include "core/option_values.hpp"

namespace core {

class LogicClock {
 public:
  static constexpr std::array<std::string_view, 2> MODES = {"60", "gb"};
  static std::string_view normalize(const Value& mode) { return chosen(MODES, mode, MODES[0]); }
  static double hz(const Value& mode) { return normalize(mode) == "gb" ? FixedStep::GB_HZ : 60; }
  static std::string_view label(const Value& mode) { return normalize(mode) == "gb" ? "59.73HZ" : "60HZ"; }
  static std::string_view cycle(const Value& mode, int direction = 1) { return cycleEntry(MODES, normalize(mode), direction); }

  explicit LogicClock(FixedStep& step) : step_(step) {}
  std::string_view apply(const Value& mode) {
    step_.setHz(hz(mode));
    return normalize(mode);
  }
  std::string_view applyOptions(const Value& options) { return apply(options["logicClock"]); }

 private:
  FixedStep& step_;
};

}  // namespace core
