// `ChipSynth`: plays the sound programs of generations 1 and 2 into 16-bit PCM, as the handheld's four sound channels would.
// An instance holds all its settings and caches and belongs to one thread; the music worker and the main thread have one each.
// Everything it takes is plain data that may be moved or copied to another thread.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/result.hpp"
#include "base/value.hpp"
#include "host/sound_data.hpp"

namespace sound {

// Where a channel's program starts. Numbers 1–4 are music, 5–8 effects; 1 and 5 drive the first square channel,
// 2 and 6 the second, 3 and 7 the wave channel, 4 and 8 the noise channel.
struct ProgramChannel {
  int number = 0, address = 0;
};

// One hit of a drum, in samples from the drum's start.
struct DrumSegment {
  int64_t startSample = 0, endSample = 0;
  int volume = 0, fade = 0, parameter = 0;
};
using Drum = std::vector<DrumSegment>;

// A program that brings its own bytes, as `ChipAsm` makes them: the first byte has address 0x4000.
struct ChipProgram {
  static constexpr int DRUM_RATE = 44100;  // its drums are counted at this rate, whatever the synthesiser's

  std::string blob;
  std::vector<ProgramChannel> channels;
  std::optional<std::vector<std::vector<double>>> waves;  // none: the cartridge's
  std::map<int, Drum> drums;
  int engine = 1;
};

// Names one song, effect, cry or drum.
struct SoundHeader {
  int bank = 0, address = 0;  // address 0: no program in the banks
  int generation = 0;         // 0: the edition's
  int engine = 1;
  std::optional<int> tempo;                   // overrides the program's own tempo commands
  std::vector<ProgramChannel> startChannels;  // other starts for the channels of these numbers
  std::shared_ptr<const ChipProgram> chip;    // used instead of bank and address

  static std::optional<SoundHeader> of(const Value& definition);  // none: not a table
};

// What the synthesiser needs of an edition's `audio` table. The music worker gets one with every song and effect.
struct SoundBanks {
  struct Place {
    int bank = 0, address = 0;
  };
  std::string programFile;
  std::string programPrefix;                        // tried first when reading the file
  std::shared_ptr<const std::string> programBytes;  // the file's content, when it is in memory already
  std::vector<int> bankOrder;
  int generation = 1;
  std::map<int, Place> waveBanks;                    // by engine number
  std::map<int, std::map<int, Place>> noiseHeaders;  // generation 1: by engine number and instrument
  std::optional<Place> drumkits;                     // generation 2

  static SoundBanks of(const Value& audio);
};

struct PlayOptions {
  bool allowLoops = true;  // false: an endless loop ends its channel
  int frequencyOffset = 0;
  int frameTicks = 256;  // ticks that one length unit of an effect lasts
  int plainFrames = 0;   // for so many frames, effect notes of generation 1 ignore the two values above
  std::optional<int> cryLength;
  double maxSeconds = 12;
};

class Engine;  // one playing program; must not outlive the synthesiser that built it

class ChipSynth {
 public:
  static constexpr int MUSIC_BUFFER_SAMPLES = 8192;  // frames of one music buffer
  static constexpr int MUSIC_BUFFER_COUNT = 32;
  using Scales = std::array<double, 4>;  // by hardware channel: square, square, wave, noise
  // Reads `path` behind `prefix` when that exists, else `path` itself.
  using ReadFile = std::function<Result<std::string>(const std::string& prefix, const std::string& path)>;

  explicit ChipSynth(ReadFile readFile, int sampleRate = 44100);
  ChipSynth(const ChipSynth&) = delete;

  // Fails when the banks, the header or the wave tables cannot be read.
  Result<std::shared_ptr<Engine>> newEngine(const SoundBanks& banks, const SoundHeader& header, const PlayOptions& options = {});
  static bool finished(const Engine& engine);  // every channel has come to its end
  static void applyStereo(Engine& engine);     // call it after `setStereo`: the engine takes the new setting

  host::SoundData newBuffer(size_t frames, int channels = 2) const;  // silent, at the current rate
  // Fills `count` frames from frame `first` on, with the engine's next sound. After a failure the channel that caused it has ended.
  Result<> renderInto(Engine& engine, host::SoundData& data, size_t first, size_t count);
  Result<host::SoundData> soundData(Engine& engine, size_t frames, int channels = 2);

  // A whole effect or cry, the same on both sides; nothing when it is shorter than a hundredth of a second.
  Result<std::optional<host::SoundData>> renderEffectData(const SoundBanks& banks, const SoundHeader& header, PlayOptions options = {});
  // How many frames of 1/60 s each of its channels runs.
  Result<std::map<int, double>> effectChannelFrames(const SoundBanks& banks, const SoundHeader& header, PlayOptions options = {});
  // The channel numbers it occupies, in the header's order; empty when they are not known now.
  std::vector<int> effectChannels(const SoundBanks& banks, const SoundHeader& header);

  void invalidateBanks() { banks_ = nullptr; }  // the next engine reads the program file again

  // Between 8000 and 48000. Answers the rate in force; songs must be started again when it changed.
  int setSampleRate(double rate);
  int sampleRate() const { return settings_.rate; }
  static std::optional<int> rateFrom(std::string_view text);  // what VASTREL_AUDIO_RATE asks for; none: nothing usable

  // The settings below are heard from the next rendered frame on.
  void setStereo(bool stereo) { settings_.stereo = stereo; }
  bool getStereo() const { return settings_.stereo; }
  // Hardware channels 1–4, others are ignored; below 0 and not a number count as 0, above 64 as 64.
  void setChannelVolume(int hardware, double scale) { setScale(settings_.volumes, hardware, scale); }
  void setChannelPitch(int hardware, double scale) { setScale(settings_.pitches, hardware, scale); }
  void setChannelVolumes(const Scales& scales);
  void setChannelPitches(const Scales& scales);
  const Scales& getChannelVolumes() const { return settings_.volumes; }
  const Scales& getChannelPitches() const { return settings_.pitches; }

  struct Settings {
    int rate = 44100;
    double charge = 0;  // what the output's capacitor takes up in one sample
    bool stereo = false;
    Scales volumes{1, 1, 1, 1}, pitches{1, 1, 1, 1};
  };
  struct BankTable;

 private:
  static void setScale(Scales& scales, int hardware, double scale);
  Result<std::shared_ptr<const BankTable>> loadBanks(const SoundBanks& banks);

  ReadFile readFile_;
  Settings settings_;
  std::shared_ptr<const BankTable> banks_;  // the banks of the program file that was read last
};

}  // namespace sound
