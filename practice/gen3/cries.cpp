// The voices and noises of the first generation, recorded from its synthesiser, so that they sound the same here.
#include <cmath>
#include <memory>
#include <stdexcept>

#include "practice/gen3/new_creatures.hpp"
#include "practice/sound/practice_sound.hpp"
#include "sound/chip_synth.hpp"

namespace practice::gen3 {
namespace {

using base::Value;

class Recorder {
 public:
  explicit Recorder(int rate) : sound_(practiceSound("tobrin")), banks_(sound::SoundBanks::of(sound_.audio)) {
    synth_.setSampleRate(rate);
    banks_.programBytes = std::make_shared<const std::string>(sound_.bytes);
  }

  // Looks for a voice under the creature's role, then under its species id, and otherwise has one
  // made up from its number. Throws if nothing can be played, so that no creature ends up silent.
  std::string record(const CreatureInfo& words) {
    const Value known = sound_.audio["cries"], own = known[words.role];
    const Value there = own.isTable() ? own : known[speciesId(words.number)];
    const Value cry = there.isTable() ? there : sound_.cry(words.number + 20);
    sound::PlayOptions options;
    options.frequencyOffset = cry["pitch"].whole();
    options.cryLength = cry["length"].whole();
    auto played = synth_.renderEffectData(banks_, *sound::SoundHeader::of(cry["header"]), options);
    if (!played || !*played) throw std::runtime_error("no voice for " + std::string(words.name));
    // The 26 limits the average loudness. Effects pass 127, where the limit for the peak normally
    // decides.
    return eightBits(**played, 26).bytes;
  }

  Recording record(std::string_view effect) {
    auto header = sound::SoundHeader::of(sound_.audio["sfx"][effect]);
    auto played = header ? synth_.renderEffectData(banks_, *header) : base::fail("unknown");
    if (!played || !*played) throw std::runtime_error("no effect called " + std::string(effect));
    return eightBits(**played, 127);
  }

 private:
  // Without the silence at the end. A steady buzz sounds louder than its peak: `power` limits it.
  static Recording eightBits(const host::SoundData& played, double power) {
    constexpr double LOUDEST = 110;
    double peak = 1, sum = 0;
    for (double sample : played.samples) {
      peak = std::max(peak, std::abs(sample));
      sum += sample * sample;
    }
    // The smaller scale wins. A square wave with a peak of 11000 could take 110 / 11000 = 0.01,
    // but a power of 26 allows about 0.0024. The 1 keeps the divisor above zero in silence.
    const double scale = std::min(LOUDEST / peak, power / std::sqrt(sum / double(played.samples.size()) + 1));
    std::string bytes;
    // Takes the first channel of each frame, one signed byte per sample.
    for (size_t i = 0; i < played.frames(); ++i) bytes += char(std::lround(played.samples[i * size_t(played.channels)] * scale));
    while (!bytes.empty() && std::abs(int(static_cast<signed char>(bytes.back()))) < 2) bytes.pop_back();
    // Scaling hides how loud the sound was, so its peak goes along as a share of 32767.
    return {bytes, peak / 32767};
  }

  // Must stay above banks_, which is initialised from it.
  PracticeSound sound_;
  sound::SoundBanks banks_;
  // Files are refused: the programs come from banks_.programBytes.
  sound::ChipSynth synth_{
      [](const std::string&, const std::string& path) -> base::Result<std::string> { return base::fail("no " + path); }};
};

}  // namespace

std::string cryOf(const CreatureInfo& words) {
  // Built at the first call and kept for later ones; effects have their own, at another rate.
  static Recorder recorder(CRY_RATE);
  return recorder.record(words);
}

Recording effectOf(std::string_view name) {
  static Recorder recorder(EFFECT_RATE);
  return recorder.record(name);
}

}  // namespace practice::gen3
