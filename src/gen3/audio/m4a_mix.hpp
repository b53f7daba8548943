// What the mixers of generation 3 share: the sample rate, panning and the conversion to 16 bits.
#pragma once

#include <algorithm>
#include <utility>

#include "host/sound_data.hpp"

namespace gen3::m4a {

constexpr int SAMPLE_RATE = 44100;

inline double waveRate(double freq) { return freq >= 1000 ? std::min(freq, 48000.0) : 1000; }

// Left and right for a pan of -64…63: the side it turns away from grows quieter, the other stays as it is.
inline std::pair<double, double> panGains(int pan) {
  double side = std::clamp(pan, -64, 63) / 64.0;
  return {1 - std::max(0.0, side), 1 - std::max(0.0, -side)};
}

inline int16_t toSample(double value) { return int16_t(std::clamp(value, -1.0, 1.0) * 32767); }

}  // namespace gen3::m4a
