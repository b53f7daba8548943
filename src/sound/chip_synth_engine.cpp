// Building a playing program, its drums and waves, and the mixer with the handheld's output stage.
#include "sound/chip_synth_engine.hpp"

#include "base/format.hpp"

namespace sound {

// Builds a playing program and mixes its channels. The constructor settles waves, noise
// instruments and tempo before it makes the channels, which work on the engine they belong to.
// `render` then lets `sum` add up one stretch in which no event ends and sends it through
// `analogOut`; it may answer fewer frames than asked for, so its caller has to go on from there.
// Drums are built when first asked for and kept by number. Missing banks and unreadable drum rows
// are reported by throwing `ProgramError`.
Window ChipSynth::BankTable::window(int bank) const {
  auto slice = slices.find(bank);
  if (slice == slices.end()) throw ProgramError("uncached audio bank " + std::to_string(bank));
  return {slice->second, bank};
}

using Wave = std::array<double, 32>;

// Samples −1…1 as the wave channel puts them out.
static Wave outputOf(const std::vector<double>& samples) {
  Wave wave{};
  // −1 gives 0, 0 gives 8/15, and 1 would give 16/15 but is held at 1. A table with fewer than 32
  // samples ends in zeros.
  for (size_t i = 0; i < wave.size() && i < samples.size(); ++i) wave[i] = std::clamp(samples[i] * 8 + 8, 0.0, 15.0) / 15;
  return wave;
}

static std::vector<Wave> normalizeWaves(const std::vector<std::vector<double>>& tables) {
  std::vector<Wave> waves;
  for (std::vector<double> table : tables) {
    // One value outside −1…1 marks the whole table as nibbles 0 to 15. They are brought to −1…1
    // first, and `outputOf` turns them back: 15 becomes 0.875 and then 15/15.
    bool nibbles = std::any_of(table.begin(), table.end(), [](double value) { return value > 1 || value < -1; });
    if (nibbles) {
      for (double& value : table) value = (value - 8) / 8;
    }
    waves.push_back(outputOf(table));
  }
  return waves;
}

static std::vector<Wave> readWaves(const ChipSynth::BankTable& table, const SoundBanks& banks, int engine, int generation) {
  std::vector<Wave> waves;
  // Generation 2 has one set of waves, found under engine 1 whatever engine the header names.
  auto place = banks.waveBanks.find(generation == 2 ? 1 : engine);
  if (place == banks.waveBanks.end()) {
    if (generation == 2) return waves;
    throw ProgramError("no wave tables for sound engine " + std::to_string(engine));
  }
  Window window = table.window(place->second.bank);
  for (int i = 0; i < (generation == 2 ? 10 : 6); ++i) {
    Wave wave;
    for (int k = 0; k < 16; ++k) {
      // Two samples a byte, the high nibble first: 0xA5 gives 10/15 and 5/15.
      int two = window.byte(place->second.address + 16 * i + k);
      wave[2 * k] = (two >> 4) / 15.0;
      wave[2 * k + 1] = (two & 15) / 15.0;
    }
    waves.push_back(wave);
  }
  // Only six waves are read here; instruments 6 to 8 repeat the last of them.
  if (generation != 2) waves.resize(9, waves.back());
  return waves;
}

Engine::Engine(const ChipSynth::Settings& settings, std::shared_ptr<const ChipSynth::BankTable> table, const SoundBanks& banks,
               const SoundHeader& header, const PlayOptions& options)
    : settings(settings),
      generation(header.generation ? header.generation : banks.generation),
      table_(std::move(table)),
      chip_(header.chip),
      drumkits_(banks.drumkits) {
  // A program with its own bytes also brings its own engine number, and the header's is not used.
  int number = chip_ ? chip_->engine : header.engine;
  if (auto found = banks.noiseHeaders.find(number); found != banks.noiseHeaders.end()) noiseHeaders_ = found->second;
  if (chip_ && chip_->waves) {
    waves = normalizeWaves(*chip_->waves);
  } else {
    try {
      waves = readWaves(*table_, banks, number, generation);
    } catch (const ProgramError&) {
      if (!chip_) throw;  // a program with its own bytes plays without them
    }
  }
  if (header.tempo) {
    tempo = *header.tempo & 0xFFFF;
    tempoLocked = true;
  }
  channels.reserve(4);
  Window program = chip_ ? Window{chip_->blob, 0} : table_->window(header.bank);
  for (ProgramChannel start : chip_ ? chip_->channels : program.header(header.address)) {
    for (const ProgramChannel& other : header.startChannels) {
      // Replaces the address only. A start whose number the program does not have changes nothing.
      if (other.number == start.number) start.address = other.address;
    }
    channels.emplace_back(*this, program, start, options);
  }
  // Needs all channels in place, since it asks each one for its sides.
  refreshMonoMix();
}

// Also true for a program without channels.
bool Engine::finished() const {
  return std::all_of(channels.begin(), channels.end(), [](const Channel& channel) { return channel.finished(); });
}

void Engine::applyStereo() {
  // Generation 1 takes its sides from the pan stored with each event, so there are no tracks to
  // renew.
  if (generation != 2) return;
  for (Channel& channel : channels) channel.applyStereo();
  refreshMonoMix();
}

void Engine::refreshMonoMix() {
  // While this holds, `render` sums one side and copies it. It is a stored answer and must be
  // worked out again whenever a channel's tracks change.
  monoMix_ = generation == 2 && !settings.stereo &&
             std::all_of(channels.begin(), channels.end(), [](const Channel& channel) { return channel.onBothSides(); });
}

// Adds up the channels for at most 512 frames and answers how many. An empty `right` means mono,
// with every channel on the left.
size_t Engine::sum(std::span<double> left, std::span<double> right) {
  std::array<double, 512> voice;
  size_t count = std::min(left.size(), voice.size());
  // All channels read on at the same sample and in this order: they share tempo and pan.
  for (Channel& channel : channels) channel.ensureEvent();
  // The stretch ends with the shortest event, so no channel needs a new one halfway through.
  for (Channel& channel : channels) count = std::min(count, channel.remaining());
  std::fill_n(left.begin(), count, 0.0);
  if (!right.empty()) std::fill_n(right.begin(), count, 0.0);
  for (Channel& channel : channels) {
    bool toLeft = right.empty() || channel.onLeft(), toRight = !right.empty() && channel.onRight();
    // Rendered even when the channel is on neither side, because this is what moves its event on.
    channel.render({voice.data(), count});
    for (size_t i = 0; toLeft && i < count; ++i) left[i] += voice[i];
    for (size_t i = 0; toRight && i < count; ++i) right[i] += voice[i];
  }
  return count;
}

double Engine::analogOut(Stage& stage, double input) const {
  // The capacitor follows the input, which takes away the constant part of shapes that run from 0
  // upwards: with a charge of 0.9 a steady 1 leaves 1, 0.9, 0.81 and so on. The next step softens
  // edges by going 0.8 of the way. Four full channels would reach 2 after halving, hence the
  // limit.
  double high = input - stage.capacitor;
  stage.capacitor = input - high * settings.charge;
  stage.low += 0.8 * (high - stage.low);
  return std::clamp(stage.low * 0.5, -1.0, 1.0);
}

size_t Engine::render(std::span<double> left, std::span<double> right) {
  for (Channel& channel : channels) channel.ensureEvent();  // the commands read now may move a channel to the other side
  bool same = !right.empty() && monoMix_ && !settings.stereo;
  size_t count = sum(left, same ? std::span<double>() : right);
  // Mono has a stage of its own, so it does not disturb the state of the two sides.
  Stage& first = right.empty() ? mono_ : left_;
  for (size_t i = 0; i < count; ++i) left[i] = analogOut(first, left[i]);
  if (same) {
    std::copy_n(left.begin(), count, right.begin());
    // The right stage keeps up although it was not used; when the sides part later, it goes on
    // from the right state without a jump.
    right_ = left_;
  } else if (!right.empty()) {
    for (size_t i = 0; i < count; ++i) right[i] = analogOut(right_, right[i]);
  }
  return count;
}

// Rows of command, envelope and noise parameter; a row lasts as many frames as the command's low nibble says, and one.
Drum Engine::readDrum(Window window, int address, bool anyCommand) const {
  Drum drum;
  int64_t ticks = 0;
  // Ends after 64 rows even when no 0xFF comes.
  for (int row = 0; row < 64; ++row, address += 3) {
    int command = window.byte(address);
    if (command == 0xFF) break;
    if (!anyCommand && command >> 4 != 2)
      throw ProgramError(format("unsupported drum command %02X at %02X:%04X", command, window.bank, address).value());
    int envelope = window.byte(address + 1);
    // 256 ticks a frame: command 0x25 lasts 6 frames, or 1536 ticks.
    int64_t end = ticks + ((command & 15) + 1) * 256;
    // Both ends come from the running tick count, so each row starts exactly where the one before
    // ended and rounding does not add up.
    drum.push_back({snapTicks(ticks, settings.rate), snapTicks(end, settings.rate), envelope >> 4, fadeValue(envelope & 15),
                    window.byte(address + 2)});
    ticks = end;
  }
  extendDrumEnvelope(drum);
  return drum;
}

// The last hit decays to silence instead of stopping with its row.
void Engine::extendDrumEnvelope(Drum& drum) const {
  // A level or rising last hit has no decay to wait for and ends with its row.
  if (drum.empty() || drum.back().volume <= 0 || drum.back().fade <= 0) return;
  DrumSegment& last = drum.back();
  // The time the envelope needs to reach 0: volume 8 with fade 2 takes 8 × 2 / 64 = 0.25 s, or
  // 11025 samples at 44100 Hz. A longer row is not shortened.
  int64_t ring = std::llround(last.volume * last.fade / 64.0 * settings.rate);
  last.endSample = std::max(last.endSample, last.startSample + ring);
}

// The program's own drums come before the cartridge's. An unknown number is kept as an empty drum,
// which plays as silence. If reading throws, nothing is kept and the next request tries again.
const Drum* Engine::noiseInstrument(int id) {
  if (auto built = drums_.find(id); built != drums_.end()) return &built->second;
  Drum drum;
  if (auto header = noiseHeaders_.find(id); chip_ && chip_->drums.contains(id)) {
    drum = chip_->drums.at(id);
    // Rounds to the nearest sample: at a rate of 22050, sample 101 becomes 51.
    auto scaled = [&](int64_t sample) { return (sample * settings.rate + ChipProgram::DRUM_RATE / 2) / ChipProgram::DRUM_RATE; };
    for (DrumSegment& hit : drum) {
      hit.startSample = scaled(hit.startSample);
      hit.endSample = scaled(hit.endSample);
    }
    // After the conversion, because the decay is counted at the synthesiser's rate.
    extendDrumEnvelope(drum);
  } else if (header != noiseHeaders_.end()) {
    Window window = table_->window(header->second.bank);
    drum = readDrum(window, window.word(header->second.address + 1), false);
  }
  return &(drums_[id] = std::move(drum));
}

const Drum* Engine::drumInstrumentGen2(int kit, int pitch) {
  // One number for both, in the same store as the other drums: kit 2 with pitch 5 is 517. It is
  // unique while pitches stay below 256.
  int id = kit * 256 + pitch;
  if (auto built = drums_.find(id); built != drums_.end()) return &built->second;
  Drum drum;
  if (drumkits_) {
    Window window = table_->window(drumkits_->bank);
    // Two tables deep: the kit's word leads to a list of words by pitch, and that word to the
    // rows. Here `readDrum` accepts any command.
    int instruments = window.word(drumkits_->address + 2 * kit);
    drum = readDrum(window, window.word(instruments + 2 * pitch), true);
  }
  return &(drums_[id] = std::move(drum));
}

}  // namespace sound
