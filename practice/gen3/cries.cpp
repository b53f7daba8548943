// The voices of the first generation, recorded: whoever knows them from there knows them here.
#include <memory>
#include <stdexcept>

#include "practice/gen3/newcomers.hpp"
#include "practice/sound/practice_sound.hpp"
#include "sound/chip_synth.hpp"

namespace practice::gen3 {
namespace {

using base::Value;

class Recorder {
 public:
  Recorder() : sound_(practiceSound("tobrin")), banks_(sound::SoundBanks::of(sound_.audio)) {
    banks_.programBytes = std::make_shared<const std::string>(sound_.bytes);
  }

  std::string record(const CreatureWords& words) {
    const Value known = sound_.audio["cries"], own = known[words.role];
    const Value there = own.isTable() ? own : known[speciesId(words.number)];
    const Value cry = there.isTable() ? there : sound_.cry(words.number + 20);
    sound::PlayOptions options;
    options.frequencyOffset = cry["pitch"].whole(), options.cryLength = cry["length"].whole();
    auto played = synth_.renderEffectData(banks_, *sound::SoundHeader::of(cry["header"]), options);
    if (!played || !*played) throw std::runtime_error("no voice for " + std::string(words.name));
    return eightBits(**played);
  }

 private:
  // All equally loud, without the silence at the end.
  static std::string eightBits(const host::SoundData& played) {
    constexpr int LOUDEST = 110;
    int peak = 1;
    for (int16_t sample : played.samples) peak = std::max(peak, std::abs(int(sample)));
    std::string bytes;
    for (size_t i = 0; i < played.frames(); ++i) bytes += char(played.samples[i * size_t(played.channels)] * LOUDEST / peak);
    while (!bytes.empty() && std::abs(int(static_cast<signed char>(bytes.back()))) < 2) bytes.pop_back();
    return bytes;
  }

  PracticeSound sound_;
  sound::SoundBanks banks_;
  sound::ChipSynth synth_{[](const std::string&, const std::string& path) -> base::Result<std::string> { return base::fail("no " + path); },
                          CRY_RATE};
};

}  // namespace

std::string cryOf(const CreatureWords& words) {
  static Recorder recorder;
  return recorder.record(words);
}

}  // namespace practice::gen3
