// `SoundData`: sound in plain memory: 16-bit frames of one or two channels. Needs no device; any thread.
#pragma once

#include <cstdint>
#include <vector>

#include "base/result.hpp"

namespace host {

struct SoundData {
  int rate = 44100, channels = 2;
  std::vector<int16_t> samples;  // interleaved

  size_t frames() const { return samples.size() / channels; }
  double duration() const { return double(frames()) / rate; }
  static Result<SoundData> decode(std::string_view bytes);  // WAV, Ogg Vorbis; else "unsupported format"
  std::string encodeWav() const;
};

}  // namespace host
