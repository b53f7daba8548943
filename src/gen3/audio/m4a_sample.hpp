// Cries: a recording, played higher or lower, cut short or backwards as the occasion asks.
#pragma once

#include "gen3/audio/m4a_player.hpp"

namespace gen3::m4a {

struct CryParams {
  int mode = 0;  // the mode asked for; 1: the first of two creatures that are sent out together
  double speed = 1;
  std::optional<int> frames;  // sixtieths of a second at most
  bool backwards = false;
  double gain = 1;
};
struct CryOverride {  // an edition's own values for one mode
  std::optional<double> speed;
  std::optional<int> frames;
  std::optional<bool> backwards;
};
struct Cry {
  host::SoundData data;
  int frames = 0;  // sixtieths of a second, rounded up
};
struct CryMix {
  int outRate = SAMPLE_RATE, pan = 0;
  bool mono = false;
};

CryParams cryParams(int mode, std::optional<double> volume = {}, const std::map<int, CryOverride>& overrides = {});
// Samples −1…1; none when the sample reaches beyond the bytes.
std::optional<std::vector<float>> loadPcm(std::string_view bytes, const Sample& sample);
std::optional<Cry> renderCry(const std::vector<float>& samples, double rate, const CryParams& params, const CryMix& mix,
                             Pause pause = noPause);

}  // namespace gen3::m4a
