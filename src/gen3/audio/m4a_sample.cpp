/*
 * Makes a finished cry out of a recording in three steps that callers join up. `cryParams` chooses
 * speed, length and direction for a mode, `loadPcm` turns the bytes into floats, and `renderCry`
 * resamples these to the output rate with volume, pan and fade. No state is kept between calls.
 */
#include "gen3/audio/m4a_sample.hpp"

#include <cmath>

namespace gen3::m4a {

namespace {
struct Mode {
  int mode;
  double speed;
  int frames;  // 0: all
  bool backwards = false;
};
constexpr Mode MODES[] = {
    {1, 1, 20},           // the first of two
    {3, 1.15, 50},        // high
    {4, 1.05, 25, true},  // an echo …
    {5, 0.8, 0},          // beaten before the judge
    {6, 1.05, 0},         // … and its other half
    {7, 0.88, 10},        // a roar
    {8, 0.94, 60},        //
    {9, 0.95, 15},        // a growl
    {10, 0.95, 100},      //
    {11, 0.9, 0},         // weak or ill
    {12, 0.9, 20},        // the same, as the first of two
};
constexpr double SECONDS_MAX = 30;
}  // namespace

// Later sources win: defaults, then the table, then the edition's own values, field by field. A
// mode in neither plays whole at speed 1. Volume 127, or none, gives gain 1.
CryParams cryParams(int mode, std::optional<double> volume, const std::map<int, CryOverride>& overrides) {
  CryParams params{.mode = mode};
  if (auto row = std::ranges::find(MODES, mode, &Mode::mode); row != std::end(MODES)) {
    params.speed = row->speed;
    if (row->frames) params.frames = row->frames;
    params.backwards = row->backwards;
  }
  if (volume) params.gain = std::clamp(*volume, 0.0, 127.0) / 127;
  if (auto own = overrides.find(mode); own != overrides.end()) {
    params.speed = own->second.speed.value_or(params.speed);
    if (own->second.frames) params.frames = own->second.frames;
    params.backwards = own->second.backwards.value_or(params.backwards);
  }
  return params;
}

std::optional<std::vector<float>> loadPcm(std::string_view bytes, const Sample& sample) {
  // Subtracting after the first test keeps offset + length from overflowing.
  if (sample.offset > bytes.size() || sample.length > bytes.size() - sample.offset) return {};
  if (sample.length == 0 || (sample.loop && *sample.loop >= sample.length)) return {};
  std::vector<float> samples;
  samples.reserve(sample.length);
  for (char byte : bytes.substr(sample.offset, sample.length)) samples.push_back(float(int8_t(byte)) / 128);
  return samples;
}

std::optional<Cry> renderCry(const std::vector<float>& samples, double rate, const CryParams& params, const CryMix& mix, Pause pause) {
  // Recorded samples per output frame: a rate of 10000 at speed 1 into 20000 gives 0.5, so 5000
  // samples fill 10000 frames. The test below is written so that NaN fails as well.
  const double pace = rate * params.speed / mix.outRate;
  if (samples.empty() || !(pace > 0)) return {};
  const double all = std::min(std::ceil(double(samples.size()) / pace), SECONDS_MAX * mix.outRate);
  // At 20000 a second, 20 sixtieths allow 6666 frames, and the fade takes the last 1333 of them.
  const double most = params.frames ? *params.frames * mix.outRate / 60.0 : all;
  const auto frames = size_t(std::max(1.0, std::min(all, most)));
  const double fade = most < all ? 4 * mix.outRate / 60.0 : 0;  // only a cry that is cut short fades out
  auto [left, right] = panGains(mix.pan);
  // Reads backwards by mirroring the index, without a copy. Past the end it gives 0, so the
  // interpolation of the last sample leads into silence.
  auto sampleAt = [&](size_t i) { return i >= samples.size() ? 0.f : params.backwards ? samples[samples.size() - 1 - i] : samples[i]; };

  Cry cry{{mix.outRate, mix.mono ? 1 : 2, {}}, int(std::ceil(double(frames) * 60 / mix.outRate))};
  cry.data.samples.reserve(frames * size_t(cry.data.channels));
  for (size_t i = 0; i < frames; ++i) {
    double at = double(i) * pace, part = at - std::floor(at);
    double value = std::lerp(sampleAt(size_t(at)), sampleAt(size_t(at) + 1), part) * params.gain;
    if (fade > 0) value *= std::min(1.0, double(frames - i) / fade);
    if (mix.mono) {
      // One channel, with the mean of both pan gains.
      cry.data.samples.push_back(toSample(value * (left + right) / 2));
    } else {
      cry.data.samples.push_back(toSample(value * left));
      cry.data.samples.push_back(toSample(value * right));
    }
    if (i % 4096 == 4095) pause();
  }
  return cry;
}

}  // namespace gen3::m4a
