// What the tone generators of the handhelds put out: one period over and over, and the hiss of a shift register.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <span>

namespace sound {

inline constexpr std::array<std::array<uint8_t, 8>, 4> WAVE_PATTERN_TABLES = {
    {{0, 0, 0, 0, 0, 0, 0, 1}, {1, 0, 0, 0, 0, 0, 0, 1}, {1, 0, 0, 0, 0, 1, 1, 1}, {0, 1, 1, 1, 1, 1, 1, 0}}};

// One period's values over and over; answers the phase reached.
template <size_t STEPS>
double playShape(std::span<double> out, const std::array<double, STEPS>& shape, double phase, double advance) {
  advance -= std::floor(advance);
  for (double& sample : out) {
    sample = shape[size_t(int(phase * STEPS))];
    phase += advance;
    if (phase >= 1) phase -= 1;
  }
  return phase;
}

struct NoiseRegister {
  int bits = 0x7FFF;
  double clock = 0;

  // `clocks`: steps in a sample.
  void play(std::span<double> out, double clocks, bool narrow, double level) {
    for (double& sample : out) {
      for (clock += clocks; clock >= 1 - 1e-12; clock = std::max(0.0, clock - 1)) {
        int feedback = (bits ^ bits >> 1) & 1;
        bits = bits >> 1 | feedback << 14;
        if (narrow) bits = (bits & ~0x40) | feedback << 6;
      }
      sample = bits & 1 ? 0 : level;
    }
  }
};

}  // namespace sound
