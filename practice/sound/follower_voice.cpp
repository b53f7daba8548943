// The follower's recorded voice: a gosling's peeps, gliding up or down, with the throat's overtones.
#include "host/sound_data.hpp"
#include "practice/sound/practice_sound.hpp"

namespace practice {
namespace {

constexpr int RATE = 11025;

struct Peep {
  double from, to, seconds, rest;  // hertz at both ends; the silence behind
};
const std::vector<Peep> CLIPS[] = {
    {{1500, 2100, 0.09, 0.05}, {1700, 2300, 0.11, 0.02}},                            // a greeting
    {{2300, 1300, 0.16, 0.04}, {2400, 1200, 0.22, 0.02}},                            // refuses to go into the ball
    {{1600, 2200, 0.06, 0.02}, {1800, 2400, 0.06, 0.02}, {2000, 2700, 0.14, 0.02}},  // happy
};

host::SoundData sung(const std::vector<Peep>& peeps) {
  host::SoundData sound{RATE, 1, {}};
  double turn = 0;
  for (const Peep& peep : peeps) {
    int length = int(peep.seconds * RATE);
    for (int i = 0; i < length; ++i) {
      double at = double(i) / length, loud = std::sin(at * 3.1416);
      turn += 6.2832 * (peep.from + (peep.to - peep.from) * at) / RATE;
      sound.samples.push_back(int16_t(loud * (18000 * std::sin(turn) + 6500 * std::sin(2 * turn))));
    }
    sound.samples.resize(sound.samples.size() + size_t(peep.rest * RATE));
  }
  return sound;
}

}  // namespace

std::vector<std::string> followerVoice() {
  std::vector<std::string> files;
  for (const auto& peeps : CLIPS) files.push_back(sung(peeps).encodeWav());
  return files;
}

}  // namespace practice
