// `ChipAudio`: plays what the synthesiser makes. One song at a time streams into a queue, rendered by the music worker or,
// without one, a slice at each tick; effects are rendered whole. One lives as long as the process, main thread only.
#pragma once

#include "base/table.hpp"
#include "sound/prewarm.hpp"
#include "sound/services.hpp"

namespace sound {

// How a battle move bends its sound.
struct SfxTone {
  int pitch = 0, tempo = 0x80;
  int plainFrames = 0;  // for so many frames the sound stays as it is
  bool plain() const { return pitch == 0 && tempo == 0x80; }
};

class ChipAudio {
 public:
  static constexpr int MUSIC_PREROLL = ChipWorker::PREROLL;  // buffers that a looping song has before it starts
  using Scales = ChipSynth::Scales;

  explicit ChipAudio(const Services& services);
  ~ChipAudio();

  // If a definition cannot be played, the old song goes on.
  Result<Ref<host::Source>> playMusic(const Ref<Table>& data, const SoundHeader& song, bool allowLoops = true);
  // How many audio ticks a song lasts that is played once. It depends neither on the sample rate nor on the worker.
  int songTicks(const Ref<Table>& data, const SoundHeader& song);
  void update();              // once an audio tick
  void ensureMusicPlaying();  // starts a song again that ran dry
  void holdMusic(bool held);  // while held no song starts by itself
  void stopMusic();
  Ref<host::Source> currentSource() const { return song_ ? song_->source : nullptr; }

  // Effects. Null is never a success: a sound too short to be heard is "no source".
  Result<Ref<host::Source>> newSfx(const Ref<Table>& data, std::string_view name, const Value& definition, const SfxTone& tone = {});
  Result<Ref<host::Source>> newCry(const Ref<Table>& data, std::string_view species, const Value& resolved = {});
  Ref<host::Source> newLowHealthAlarm();
  std::vector<int> effectChannels(const Ref<Table>& data, const Value& definition);  // empty: not known now
  std::map<int, double> effectFrames(const Ref<Table>& data, const Value& definition, const SfxTone& tone);

  // Renders ahead of time what a later play with the same inputs takes; false: there is no worker for it.
  bool prewarmSfx(const Ref<Table>& data, const Value& definition, const SfxTone& tone = {});
  bool prewarmCry(const Ref<Table>& data, const Value& resolved);
  void prewarmPinned(FunctionRef<void()> requests);  // requests made inside are kept until everything is dropped
  void prewarmFront(FunctionRef<void()> requests);   // requests made inside go first; nothing is sent before the next frame
  void pumpEffects();                                // call it at the start of every frame

  void setStereo(bool stereo);
  bool getStereo() const { return synth_.getStereo(); }
  // Hardware channels 1–4: square, square, wave, noise. 1 is the handheld's own.
  void setChannelVolume(int channel, double scale);
  void setChannelVolumes(const Scales& scales);
  void setChannelPitch(int channel, double scale);
  void setChannelPitches(const Scales& scales);
  const Scales& getChannelVolumes() const { return synth_.getChannelVolumes(); }
  const Scales& getChannelPitches() const { return synth_.getChannelPitches(); }
  int selectSampleRate(const Value& options) const;
  bool setSampleRate(double rate);          // true: it changed, and the song has stopped
  bool applyOptions(const Value& options);  // true: the sample rate changed, and the song has stopped

  void setSuspended(bool suspended) { suspended_ = suspended; }  // the program is in the background
  bool isSuspended() const { return suspended_; }
  bool rebuildPlayback();  // call it after a new sound device; false: the song stays where it is
  void invalidate();       // songs, banks and effects are read anew on their next use
  void shutdown();

  struct Stats {
    int rate = 0;
    std::string worker;  // "none" "starting" "interp" "sync"
    std::optional<int> depth, depthMin;
    std::optional<double> depthAvg;
    int frames = 0, underruns = 0, restarts = 0;
    int buffers = 0;
    double xrt = 0, xrtSum = 0, xrtMax = 0;  // rendering time per playing time
    int syncRenders = 0;
    double syncRenderMs = 0, syncRenderMsMax = 0;
    std::string syncRenderLast;
    int prewarmHits = 0;
    size_t prewarmQueued = 0, prewarmInFlight = 0, prewarmReady = 0;
    std::string line() const;
  };
  Stats stats() const;
  void resetSyncStats();

 private:
  struct Song {
    Ref<host::Source> source;
    std::shared_ptr<Engine> engine;  // none: the worker has it
    int preroll = 1;
    bool started = false, finished = false;
    std::optional<host::SoundData> staging;  // rendered as far as `staged`
    size_t staged = 0;
  };
  enum class Worker { Untried, Running, Unavailable };

  bool ensureWorker();
  bool workerAlive();
  bool tell(WorkerCommand command);
  SynthSettings settings() const;
  void mixChanged();
  SoundBanks banksOf(const Ref<Table>& data) const;

  int queued() const { return ChipSynth::MUSIC_BUFFER_COUNT - song_->source->freeBufferCount(); }
  bool ready() const { return queued() >= (song_->finished ? 1 : song_->preroll); }
  void take();
  void render(size_t frames);
  void renderTick();
  void start();
  bool renewSource();
  void noteStats();

  void pump();
  bool headroom() const;
  bool prewarm(const Ref<Table>& data, const Value& definition, const PlayOptions& options);
  Result<Ref<host::Source>> renderEffect(const Ref<Table>& data, const Value& definition, const PlayOptions& options,
                                         const std::string& label);

  Services services_;
  ChipSynth synth_;
  core::Caches::Entry cache_;
  std::optional<int> askedRate_;  // the rate that the environment asks for

  Worker worker_ = Worker::Untried;
  std::unique_ptr<WorkerChannels> channels_;
  std::unique_ptr<host::Thread> thread_;

  std::optional<Song> song_;
  int take_ = 0;                     // number of the current song and settings; buffers from the worker with another number are dropped
  std::optional<SongPiece> inHand_;  // fetched from the worker while the queue was full
  bool held_ = false, suspended_ = false;

  Prewarm prewarm_;
  bool pinning_ = false, fronting_ = false, pumpHeld_ = false;

  Stats stats_;
  bool logStats_;
  double depthSum_ = 0;
  int depths_ = 0;
};

}  // namespace sound
