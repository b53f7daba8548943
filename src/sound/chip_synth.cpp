/*
 * Turns sound definitions into 16-bit samples. newEngine fetches the program banks, which are
 * cached for one source at a time, and builds an engine from them; renderInto then draws the next
 * stretch of a song from it, while renderEffectData runs a new engine to its end.
 * effectChannelFrames walks the events without making samples to learn how long they last. Work on
 * an engine runs inside `guard`, so its failures come back as a Result.
 */
#include "sound/chip_synth.hpp"

#include <charconv>

#include "base/guard.hpp"
#include "sound/chip_synth_engine.hpp"

namespace sound {

// Needs values from -1 to 1, beyond which an int16_t could overflow. 0.25 gives 8191.
static int16_t pcm(double value) { return int16_t(value * 32767); }  // rounds towards zero

ChipSynth::ChipSynth(ReadFile readFile, int sampleRate) : readFile_(std::move(readFile)) { setSampleRate(sampleRate); }

int ChipSynth::setSampleRate(double rate) {
  // A NaN would pass through clamp unchanged, so it is kept out and the old rate stays.
  if (!std::isnan(rate)) settings_.rate = int(std::clamp(rate, 8000.0, 48000.0));
  // Scaled to the rate so that the decay over a second is the same at each: 0.9960 per sample at
  // 44100 Hz, 0.9920 at 22050.
  settings_.charge = std::pow(0.999958, 4194304.0 / settings_.rate);
  return settings_.rate;
}

std::optional<int> ChipSynth::rateFrom(std::string_view text) {
  double rate = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rate);
  // The whole text has to be a number, so "44100Hz" is refused. The negated range also turns away
  // NaN.
  if (error != std::errc() || end != text.data() + text.size() || !(rate >= 8000 && rate <= 48000)) return {};
  return int(rate);
}

void ChipSynth::setScale(Scales& scales, int hardware, double scale) {
  constexpr double MOST = 64;  // far above it the noise channel would take for ever
  // Other channel numbers are ignored. A negative scale and NaN both fail `scale > 0` and become
  // 0.
  if (hardware >= 1 && hardware <= 4) scales[hardware - 1] = scale > 0 ? std::min(scale, MOST) : 0;
}
void ChipSynth::setChannelVolumes(const Scales& scales) {
  for (int i = 1; i <= 4; ++i) setChannelVolume(i, scales[i - 1]);
}
void ChipSynth::setChannelPitches(const Scales& scales) {
  for (int i = 1; i <= 4; ++i) setChannelPitch(i, scales[i - 1]);
}

Result<std::shared_ptr<const ChipSynth::BankTable>> ChipSynth::loadBanks(const SoundBanks& banks) {
  std::optional<std::string> file;
  if (!banks.programBytes) file = banks.programPrefix + banks.programFile;
  // Bytes given directly are compared by pointer, not by content.
  if (banks_ && banks_->file == file && (file || banks_->bytes == banks.programBytes)) return banks_;

  auto table = std::make_shared<BankTable>();
  table->file = file;
  table->bytes = banks.programBytes;
  if (file) {
    auto bytes = readFile_(banks.programPrefix, banks.programFile);
    if (!bytes) return fail("could not read sound programs: " + bytes.error());
    table->bytes = std::make_shared<std::string>(std::move(*bytes));
  }
  std::string_view rest = *table->bytes;
  // The banks lie in the file in the order of bankOrder. With 0x6000 bytes the first gets 0x4000,
  // the second the last 0x2000 and further ones are empty, as the `min` keeps the view from being
  // cut past its end.
  for (int bank : banks.bankOrder) {
    table->slices[bank] = rest.substr(0, 0x4000);
    rest.remove_prefix(std::min<size_t>(rest.size(), 0x4000));
  }
  return banks_ = std::move(table);
}

Result<std::shared_ptr<Engine>> ChipSynth::newEngine(const SoundBanks& banks, const SoundHeader& header, const PlayOptions& options) {
  auto table = loadBanks(banks);
  if (table) return guard([&] { return std::make_shared<Engine>(settings_, *table, banks, header, options); });
  // Only a definition with its own program can do without the banks.
  if (!header.chip) return fail(table.error());
  // A program with its own bytes plays without the cartridge's waves and drums.
  SoundBanks none;
  none.generation = banks.generation;
  return guard([&] { return std::make_shared<Engine>(settings_, std::make_shared<BankTable>(), none, header, options); });
}

bool ChipSynth::finished(const Engine& engine) { return engine.finished(); }
void ChipSynth::applyStereo(Engine& engine) { engine.applyStereo(); }

host::SoundData ChipSynth::newBuffer(size_t frames, int channels) const {
  return {settings_.rate, channels, std::vector<int16_t>(frames * size_t(channels))};
}

Result<> ChipSynth::renderInto(Engine& engine, host::SoundData& data, size_t first, size_t count) {
  return guard([&] {
    std::array<double, 512> left, right;
    int16_t* out = data.samples.data() + first * size_t(data.channels);
    // Cuts the request to what the buffer holds: with 1000 frames, first = 900 and count = 300,
    // 100 are rendered.
    for (size_t rest = std::min(count, data.frames() - std::min(first, data.frames())); rest > 0;) {
      std::span<double> most(left.data(), std::min(rest, left.size()));
      size_t made = engine.render(most, data.channels == 2 ? std::span(right).first(most.size()) : std::span<double>());
      for (size_t i = 0; i < made; ++i) {
        *out++ = pcm(left[i]);
        if (data.channels == 2) *out++ = pcm(right[i]);
      }
      rest -= made;
    }
  });
}

Result<host::SoundData> ChipSynth::soundData(Engine& engine, size_t frames, int channels) {
  host::SoundData data = newBuffer(frames, channels);
  auto rendered = renderInto(engine, data, 0, frames);
  if (!rendered) return fail(rendered.error());
  return data;
}

Result<std::optional<host::SoundData>> ChipSynth::renderEffectData(const SoundBanks& banks, const SoundHeader& header,
                                                                   PlayOptions options) {
  options.allowLoops = false;
  auto engine = newEngine(banks, header, options);
  if (!engine) return fail(engine.error());
  return guard([&]() -> std::optional<host::SoundData> {
    host::SoundData data = newBuffer(0);
    std::array<double, 512> mono;
    const auto most = size_t(settings_.rate * std::clamp(options.maxSeconds, 0.0, 600.0));
    while (data.frames() < most && !(*engine)->finished()) {
      size_t made = (*engine)->render(std::span(mono).first(std::min(mono.size(), most - data.frames())), {});
      if ((*engine)->finished()) made = 1;  // the sample at which the last channel ended
      for (size_t i = 0; i < made; ++i) data.samples.insert(data.samples.end(), 2, pcm(mono[i]));
    }
    // Under a hundredth of a second, 441 frames at 44100 Hz, counts as no sound, which is a
    // success without data.
    if (data.frames() < size_t(settings_.rate / 100)) return {};
    return data;
  });
}

Result<std::map<int, double>> ChipSynth::effectChannelFrames(const SoundBanks& banks, const SoundHeader& header, PlayOptions options) {
  options.allowLoops = false;
  auto engine = newEngine(banks, header, options);
  if (!engine) return fail(engine.error());
  return guard([&] {
    std::map<int, double> frames;
    for (Channel& channel : (*engine)->channels) {
      // The cap ends the walk through a program whose events do not run out.
      for (int events = 0; events < 100000 && channel.nextEvent(); ++events) continue;
      // 640 ticks make 2.5 frames, whatever the sample rate.
      frames[channel.number()] = double(channel.timeTicks()) / 256;
    }
    return frames;
  });
}

std::vector<int> ChipSynth::effectChannels(const SoundBanks& banks, const SoundHeader& header) {
  std::vector<int> numbers;
  auto note = [&](const std::vector<ProgramChannel>& channels) {
    for (const ProgramChannel& channel : channels) numbers.push_back(channel.number);
  };
  // Without its own program the numbers are read from the bank; with no address or on a failure
  // the list stays empty.
  if (header.chip) {
    note(header.chip->channels);
  } else if (auto table = header.address ? loadBanks(banks) : fail("")) {
    (void)guard([&] { note((*table)->window(header.bank).header(header.address)); });
  }
  return numbers;
}

}  // namespace sound
