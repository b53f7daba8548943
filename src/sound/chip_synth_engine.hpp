// Inside the synthesiser: one playing program (`Engine`) and its channels. A channel reads its byte code into events, a tone, a hit or a
// rest of exact length, and plays them. Reading can raise `ProgramError`; the functions of `ChipSynth` catch it.
#pragma once

#include <span>
#include <stdexcept>

#include "sound/chip_synth.hpp"
#include "sound/waveforms.hpp"

namespace sound {

struct ProgramError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A bank as the cartridge's processor sees it: from address 0x4000 on.
struct Window {
  static constexpr int START = 0x4000;
  std::string_view bytes;
  int bank = 0;

  int byte(int address) const;
  int word(int address) const { return byte(address) | byte(address + 1) << 8; }
  std::vector<ProgramChannel> header(int address) const;
};

struct ChipSynth::BankTable {
  std::optional<std::string> file;  // none: the bytes were in memory
  std::shared_ptr<const std::string> bytes;
  std::map<int, std::string_view> slices;

  Window window(int bank) const;
};

struct DrumRing {  // a drum being played
  const Drum* drum = nullptr;
  int64_t sample = 0;
  size_t segment = ~size_t(0);  // the one played last

  bool over() const { return !drum || drum->empty() || sample >= drum->back().endSample; }
};

struct ChannelEvent {
  enum class Kind : uint8_t { Rest, Tone, Noise, Drum } kind = Kind::Rest;
  struct Vibrato {
    int delay = 0, above = 0, below = 0, rate = 0;
  };
  struct Slide {
    int target = 0;
    double frames = 1;
  };
  struct Sweep {
    int pace = 0, shift = 0;
    bool subtract = false;
  };

  int64_t samples = 0, sample = 0;  // length, and the next one to play
  int frequency = 0;                // 11-bit register
  int volume = 0, fade = 0;
  std::array<uint8_t, 4> duty{};  // one for each frame, repeated
  int waveInstrument = 0;
  double waveLevel = 0;
  std::optional<Vibrato> vibrato;
  std::optional<Slide> slide;
  std::optional<Sweep> sweep;
  int noiseParameter = 0;
  DrumRing ring;
  bool left = true, right = true;
};

class Channel {
 public:
  Channel(Engine& engine, Window program, ProgramChannel start, const PlayOptions& options);

  // Makes sure that there is an event with something to play, unless the program has ended.
  void ensureEvent();
  size_t remaining() const { return event_ ? size_t(event_->samples - event_->sample) : ~size_t(0); }
  void render(std::span<double> out);  // at most `remaining` samples
  bool finished() const { return ended_ && !event_; }
  bool onLeft() const;
  bool onRight() const;

  std::optional<ChannelEvent> nextEvent();  // none from the program's end on
  int64_t timeTicks() const { return timeTicks_; }
  int number() const { return number_; }

  void applyStereo();
  bool onBothSides() const { return tracks_ == ownTracks(); }

 private:
  enum class Step { On, Play, End };
  static constexpr int IDLE_COMMANDS = 100000;  // after so many commands that take no time the channel ends
  static constexpr size_t CALL_DEPTH = 32;

  Step stepGen1(ChannelEvent& made);
  Step stepGen2(ChannelEvent& made);
  int byte() { return program_.byte(address_++); }
  int word() {
    address_ += 2;
    return program_.word(address_ - 2);
  }
  int highWord() {
    int high = byte();
    return high << 8 | byte();
  }
  bool effectForm() const { return number_ > 4 && !executeMusic_; }
  bool panLeft() const;
  bool panRight() const;
  int ownTracks() const { return 0x11 << (hardware_ - 1); }

  Step call();
  Step returnFromCall();
  Step loop(int command);
  Step play(ChannelEvent& made, int64_t ticks);
  Step effectNote(ChannelEvent& made, int64_t ticks, int offset);
  Step tone(ChannelEvent& made, int64_t ticks, int frequency, int volume, int fade);
  void setVoice(int packed);
  void setVibrato();
  void setSweep();
  void setDutyPattern(int packed);
  int64_t durationTicks(int length, bool plain = false) const;
  int64_t durationTicksGen2(int length);
  int frequency(int pitch, int octave) const;
  int frequencyGen2(int pitch, int octave) const;

  int envelopeVolume(int volume, int fade, int64_t sample, int64_t& until) const;
  double toneFrequency(const ChannelEvent& tone, int64_t frame, int64_t& until) const;
  void playTone(ChannelEvent& tone, std::span<double> out, double gain);
  void playNoise(ChannelEvent& noise, std::span<double> out, double gain);
  void renderNoise(std::span<double> out, int parameter, double level);
  void playDrum(DrumRing& ring, std::span<double> out, double gain);
  void resetNoise() { shifter_ = {}; }

  Engine& engine_;
  const ChipSynth::Settings& settings_;
  Window program_;
  int address_;
  int number_, hardware_;
  bool wave_, noise_;
  bool executeMusic_;
  bool allowLoops_;
  int frequencyOffset_, frameTicks_;
  int64_t plainTicks_;

  int speed_ = 12, octave_ = 4;
  int noteLength_ = 1, durationModifier_ = 0, transposition_ = 0, pitchOffset_ = 0;
  int volume_ = 12, fade_ = 0;
  std::array<uint8_t, 4> duty_{2, 2, 2, 2};
  bool noiseSampling_ = false;
  int noiseKit_ = 0, condition_ = 0;
  int tracks_;
  std::optional<int> stereoPanning_;
  bool forcePanning_ = false;
  int waveInstrument_ = 0;
  double waveLevel_ = 1;
  bool perfectPitch_ = false;
  std::optional<ChannelEvent::Vibrato> vibrato_;
  struct PendingSlide {
    int length, target;
  };
  std::optional<PendingSlide> pendingSlide_;
  std::optional<ChannelEvent::Sweep> sweep_;
  std::vector<int> callStack_;
  std::vector<std::pair<int, int>> loopCounts_;  // address of the loop command, times left
  int64_t timeTicks_ = 0;
  int idle_ = 0;

  std::optional<ChannelEvent> event_;
  bool ended_ = false;
  double phase_ = 0;
  NoiseRegister shifter_;
  DrumRing tail_;  // rings on after its own event
};

class Engine {
 public:
  Engine(const ChipSynth::Settings& settings, std::shared_ptr<const ChipSynth::BankTable> table, const SoundBanks& banks,
         const SoundHeader& header, const PlayOptions& options);
  Engine(const Engine&) = delete;

  bool finished() const;
  void applyStereo();
  void refreshMonoMix();

  // Plays on up to where the next event begins; answers how many frames it made, at the end of the spans. `right` is empty for mono.
  size_t sum(std::span<double> left, std::span<double> right);
  // The same behind the handheld's output stage, −1…1.
  size_t render(std::span<double> left, std::span<double> right);

  const Drum* noiseInstrument(int id);
  const Drum* drumInstrumentGen2(int kit, int pitch);

  const ChipSynth::Settings& settings;
  int generation;
  int tempo = 0x100;
  bool tempoLocked = false;
  int pan = 0xFF;
  std::vector<std::array<double, 32>> waves;  // 0…1
  std::vector<Channel> channels;

 private:
  struct Stage {  // the output's capacitor and low-pass
    double capacitor = 0, low = 0;
  };
  double analogOut(Stage& stage, double input) const;
  Drum readDrum(Window window, int address, bool anyCommand) const;
  void extendDrumEnvelope(Drum& drum) const;

  std::shared_ptr<const ChipSynth::BankTable> table_;
  std::shared_ptr<const ChipProgram> chip_;
  std::map<int, SoundBanks::Place> noiseHeaders_;
  std::optional<SoundBanks::Place> drumkits_;
  std::map<int, Drum> drums_;  // built so far
  Stage mono_, left_, right_;
  bool monoMix_ = false;
};

int64_t snapTicks(int64_t ticks, int rate);                                       // 15360 ticks a second, 256 a frame
inline int fadeValue(int nibble) { return nibble & 8 ? -(nibble & 7) : nibble; }  // above 0 falls, below 0 rises

}  // namespace sound
