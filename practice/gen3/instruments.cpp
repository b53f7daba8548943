// The samples are computed: each instrument is the sum of its overtones, and each drum is a falling tone and some noise.
#include "practice/gen3/instruments.hpp"

#include <cmath>
#include <numbers>
#include <vector>

namespace practice::gen3 {
namespace {

using base::table;

constexpr double MIDDLE_C = 261.6256, LOUDEST = 120;
constexpr int CYCLE = 48;  // samples; the player takes a sample for a middle C

struct Sound {
  std::vector<double> lasting, first;  // how loud each overtone is in the end, and how loud it begins; empty: the same
  double settles;                      // seconds, of a middle C
  int players;                         // more than one are slightly out of tune
  int attack, decay, sustain, release;
};

// In the order of `Instrument`.
const Sound SOUNDS[] = {
    // instruments that hold a note
    {{1, .42, .16, .07, .03}, {.7, .7, .3, .2, .15, .1}, .03, 1, 70, 254, 215, 205},
    {{.8, 1, .9, .7, .52, .38, .27, .19, .13, .09, .06}, {1, .6, .3, .15, .05}, .03, 1, 90, 253, 190, 190},
    {{1, .04, .62, .05, .36, .06, .2, .05, .1}, {1, .1, .3, .1, .1}, .02, 1, 80, 254, 210, 190},
    {{.7, .8, 1, .55, .5, .35, .3, .2, .12, .08}, {}, 0, 2, 60, 255, 230, 200},
    {{1, .6, .42, .32, .24, .19, .15, .12, .09, .07, .05, .04}, {}, 0, 3, 22, 255, 240, 232},
    {{.8, .95, 1, .8, .42, .2, .1, .07, .1, .13, .1, .05}, {}, 0, 3, 12, 255, 240, 240},
    // instruments whose notes fade
    {{1, .22, .04}, {1, .75, .6, .42, .33, .25, .18, .14, .1, .07}, .2, 1, 255, 249, 0, 236},
    {{1, .02, .05}, {1, .04, .36, .08, .24, .03, .04, .15, .02, .02, .09}, .25, 1, 255, 250, 0, 244},
    {{1, 0, 0, .06}, {1, .1, .05, .65, .05, .03, .02, .05, .05, .2}, .035, 1, 255, 244, 0, 225},
    {{1, .4, .14, .08, .03}, {1, .8, .5, .42, .28, .2, .16, .1, .07, .05}, .25, 1, 255, 252, 24, 215},
    {{1, .3, .1, .05}, {1, .8, .7, .5, .42, .3, .25, .2, .14, .1, .07}, .06, 1, 255, 247, 0, 215},
    {{1, .5, .22, .1, .05}, {1, .9, .75, .55, .42, .3, .22, .15, .1, .07}, .08, 1, 255, 253, 110, 170},
};

// Scales the wave so that its loudest moment fills the bytes, slightly compressed to make the rest louder.
std::string eightBits(const std::vector<double>& wave) {
  constexpr double PRESSED = 1.2;
  double peak = 0;
  for (double value : wave) peak = std::max(peak, std::abs(value));
  std::string bytes;
  for (double value : wave) bytes += char(std::lround(std::tanh(value / peak * PRESSED) / std::tanh(PRESSED) * LOUDEST));
  return bytes;
}

// What it begins with, then a loop of whole cycles. In a section each player has another number of cycles; a single instrument that holds a
// note gets a vibrato of one period in each loop.
std::pair<std::string, size_t> record(const Sound& sound) {
  const bool section = sound.players > 1, trembles = !section && sound.sustain > 120;
  const int cycles = section ? 128 : trembles ? 144 : 1;
  const size_t begins = trembles ? size_t(cycles * CYCLE) : size_t(std::ceil(sound.settles * 6 * MIDDLE_C) + 1) * CYCLE;
  std::vector<double> wave(begins + size_t(cycles * CYCLE));
  for (size_t i = 0; i < wave.size(); ++i) {
    const double at = double(i) / CYCLE, early = i < begins && !sound.first.empty() ? std::exp(-at / MIDDLE_C / sound.settles) : 0,
                 moved = trembles ? .13 * std::min(1., at / cycles) * std::sin(2 * std::numbers::pi * at / cycles) : 0;
    for (int player = 0; player < sound.players; ++player) {
      const double turn = at * (cycles + player - (sound.players - 1) / 2) / cycles + player * .37 + moved;
      const size_t overtones = std::max(sound.lasting.size(), sound.first.size());
      for (size_t n = 0; n < overtones; ++n) {
        const double late = n < sound.lasting.size() ? sound.lasting[n] : 0, first = n < sound.first.size() ? sound.first[n] : 0;
        const double apart =
            double(n * n) /
            double(2 * overtones);  // different phases, so that the overtones do not peak together and the sum can be louder
        wave[i] += std::lerp(late, first, early) * std::sin(2 * std::numbers::pi * (turn * double(n + 1) + apart));
      }
    }
    wave[i] *= std::min(1., double(i) / (CYCLE / 3));  // fades in, to avoid a click
  }
  return {eightBits(wave), begins};
}

struct Drum {
  double seconds, high, low, drop;  // a tone that falls from `high` to `low` hertz
  double tone, noise, fade;         // how loud both are; seconds until the noise is a third as loud
  bool bright;                      // high-pass filtered, to hiss
  int rate;
};
constexpr Drum DRUMS[] = {
    {.26, 170, 48, .03, 1, .12, .006, false, 11025}, {.2, 230, 180, .03, .45, .8, .055, false, 18000},
    {.09, 0, 0, 1, 0, 1, .024, true, 24000},         {.3, 0, 0, 1, 0, 1, .085, true, 24000},
    {.34, 190, 88, .07, 1, .1, .02, false, 11025},   {1.1, 0, 0, 1, 0, 1, .3, true, 20000},
};

std::string record(const Drum& drum) {
  std::vector<double> wave(size_t(drum.seconds * drum.rate));
  uint32_t dice = 12345;
  double turn = 0, before = 0, last = 0;
  for (size_t i = 0; i < wave.size(); ++i) {
    const double at = double(i) / drum.rate, rest = 1 - double(i) / double(wave.size());
    turn += (drum.low + (drum.high - drum.low) * std::exp(-at / drum.drop)) / drum.rate;
    dice = dice * 1664525 + 1013904223;
    const double hiss = double(dice >> 8) / (1 << 23) - 1, noise = drum.bright ? hiss - 2 * before + last : hiss;
    last = std::exchange(before, hiss);
    wave[i] = (drum.tone * std::sin(2 * std::numbers::pi * turn) * std::exp(-at * 4 / drum.seconds) +
               drum.noise * noise * std::exp(-at / drum.fade)) *
              std::min(1., rest * 8);
  }
  return eightBits(wave);
}

}  // namespace

base::Value voiceOf(Instrument instrument) {
  if (instrument >= KICK) return table({{"type", "sample"}, {"sample", int(instrument)}, {"release", 250}});
  const Sound& sound = SOUNDS[instrument - 1];
  return table({{"type", "sample"},
                {"sample", int(instrument)},
                {"attack", sound.attack},
                {"decay", sound.decay},
                {"sustain", sound.sustain},
                {"release", sound.release}});
}

void recordBand(base::Table& samples, std::string& bytes) {
  for (const Sound& sound : SOUNDS) {
    auto [wave, loop] = record(sound);
    samples.set(int(samples.length()) + 1,
                table({{"freq", MIDDLE_C * CYCLE}, {"offset", bytes.size()}, {"length", wave.size()}, {"loop", loop}}));
    bytes += wave;
  }
  for (const Drum& drum : DRUMS) {
    std::string wave = record(drum);
    samples.set(int(samples.length()) + 1, table({{"freq", drum.rate}, {"offset", bytes.size()}, {"length", wave.size()}}));
    bytes += wave;
  }
}

}  // namespace practice::gen3
