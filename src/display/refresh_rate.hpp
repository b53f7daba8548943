// `RefreshRate`: the display's refresh rate in whole hertz: as the system says, asked once a second, else as frame times show it.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "core/frame_window.hpp"
#include "host/clock.hpp"

namespace display {

struct Quartiles {
  double low = 0, median = 0, high = 0;
  static Quartiles of(std::span<double> samples);  // sorts them
};

class RefreshRate {
 public:
  RefreshRate(core::FrameWindow& window, host::Clock& clock) : window_(window), clock_(clock) {}

  bool sample(double dt);  // one frame time; true: the measured rate changed
  std::optional<int> queried();
  std::optional<int> hz();
  std::optional<int> measuredHz() const { return measured_; }
  std::optional<double> period();
  std::optional<int> mismatch();  // a rate that is no multiple of 60
  void reset();

 private:
  std::optional<int> ask();

  core::FrameWindow& window_;
  host::Clock& clock_;
  std::optional<double> asked_;  // when the system was asked last
  std::optional<int> answer_, measured_;
  std::array<double, 31> samples_{};
  size_t count_ = 0;
};

}  // namespace display
