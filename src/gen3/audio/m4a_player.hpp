// `Player`: plays the songs of a pack: rows of tracks become notes, notes become samples. Which sample stands at a frame depends on pack,
// song and `mono` alone, never on how large the rendered pieces are, so that a song can be paused and continued anywhere.
#pragma once

#include <span>

#include "base/function_ref.hpp"
#include "gen3/audio/m4a_mix.hpp"
#include "gen3/audio/m4a_pack.hpp"
#include "sound/waveforms.hpp"

namespace gen3::m4a {

constexpr int BUFFER_COUNT = 32, BUFFER_SAMPLES = 1024;

class Player {  // a copy of it can be played on from its place
 public:
  Player() = default;
  Player(std::shared_ptr<const Pack> pack, const Song& song);

  // The next frames, −1…1 a side before anything is cut off; how many of them the song still had. The rest is silent.
  size_t render(std::span<double> left, std::span<double> right);
  bool finished() const { return !song_ || (end_ && frame_ >= *end_); }
  int64_t frame() const { return frame_; }

  // Of the track that decides the loop: when it came to the place that its jump leads to, and when it jumped first.
  std::optional<int64_t> loopStart() const { return loopStart_; }
  std::optional<int64_t> jumped() const { return jumped_; }

 private:
  static constexpr int ENVELOPE = SAMPLE_RATE / 60, RAMP = SAMPLE_RATE / 500;  // frames
  struct Track {
    size_t row = 0;
    int wait = 0;
    const Voice* voice = nullptr;
    double volume = 127, pan = 0, bend = 0;
    bool ended = false, ticked = false;
  };
  struct Note {
    const Voice* voice = nullptr;  // none: free
    size_t track = 0;
    int key = 0, velocity = 0, ticks = 0;
    int64_t startedAt = 0;
    bool released = false, over = false, rising = true;
    int level = 0;  // level of the envelope, in 256ths
    int untilStep = ENVELOPE;
    double gain[2] = {}, slope[2] = {}, target[2] = {};
    int ramp = 0;               // frames until the gains are at their target
    uint64_t at = 0, pace = 0;  // place and speed in the sample, with 32 bits of fraction
    double phase = 0, advance = 0;
    sound::NoiseRegister noise;
    double last[2] = {};
  };

  void tick();
  void stepTrack(size_t track);
  void applyRow(size_t track, const Row& row);
  void advanceTo(size_t track, size_t row);
  void startNote(size_t track, const Row& row);
  void release(Note& note);
  void updatePitch(Note& note) const;
  void updateGains(Note& note, int ramp) const;
  void stepEnvelope(Note& note) const;
  void mix(Note& note, std::span<double> left, std::span<double> right);
  size_t shape(Note& note, std::span<double> out) const;
  size_t playSample(Note& note, std::span<double> out) const;
  void fadeOutCutNotes(std::span<double> left, std::span<double> right);
  void fadeTail(std::span<double> left, std::span<double> right) const;
  void echo(std::span<double> left, std::span<double> right);

  std::shared_ptr<const Pack> pack_;
  const Song* song_ = nullptr;
  std::array<Track, 16> tracks_;
  std::array<Note, 16> notes_;
  int64_t frame_ = 0, untilTick_ = 0, remainder_ = 0;
  int tempo_ = 120;
  int64_t lastSound_ = 0;
  std::optional<int64_t> lastRow_, end_, loopStart_, jumped_;
  double cut_[2] = {};  // the level of notes that were cut off for newer ones: fades out
  int cutLeft_ = 0;
  std::vector<float> echo_;
  size_t echoAt_ = 0;
};

struct Slot {
  int songId = 0;
  bool mono = false;
  std::shared_ptr<const Pack> pack;
  Player player;
};

bool start(const std::shared_ptr<const Pack>& pack, Slot& slot, int id);  // false: no such song, or nothing in it
host::SoundData renderBuffered(Slot& slot, size_t frames);

struct Raw {
  std::vector<float> left, right;
  std::optional<size_t> loopStart;  // frames before the part that repeats
};
struct BakeOptions {
  double maxSec = 30;
  bool stopOnGoto = false, loopBody = false;
};
using Pause = FunctionRef<void()>;  // called every 4096 frames
inline constexpr auto noPause = [] {};

Raw bakeSlot(Slot& slot, const BakeOptions& options, Pause pause = noPause);
std::optional<host::SoundData> bakeSong(const std::shared_ptr<const Pack>& pack, int id, double maxSec, bool mono);

}  // namespace gen3::m4a
