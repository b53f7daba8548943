// `ChipWorker`, the music worker: a thread that renders songs, and effects ahead of their time. It has a synthesiser of its own; it talks
// to the main thread by messages of plain data alone.
#pragma once

#include <deque>
#include <variant>

#include "host/threads.hpp"
#include "sound/chip_synth.hpp"

namespace sound {

struct SynthSettings {
  int sampleRate = 44100;
  bool stereo = false;
  ChipSynth::Scales volumes{1, 1, 1, 1}, pitches{1, 1, 1, 1};
  bool operator==(const SynthSettings&) const = default;
};

// Every message about a song carries its take. The main thread raises the number when it starts another song or changes how
// this one sounds, and drops what still arrives under an old one.
struct PlaySong {
  int take;
  SoundHeader header;
  bool allowLoops;
  SoundBanks banks;
  SynthSettings settings;
};
struct StopSong {};
struct ChangeMix {
  SynthSettings settings;
  std::optional<int> take;  // buffers made before the change are not to be heard
};
struct ForgetSounds {};  // banks and waiting effects
struct RenderEffect {
  int ticket;
  SoundHeader header;
  PlayOptions options;
  SoundBanks banks;
  SynthSettings settings;
};
struct Quit {};
using WorkerCommand = std::variant<PlaySong, StopSong, ChangeMix, ForgetSounds, RenderEffect, Quit>;

struct SongPiece {
  int take;
  std::optional<host::SoundData> data;  // none: the song has come to its end
  std::string error;                    // … by this failure
  double load = 0;                      // time it took to render, of the time it plays
};
struct RenderedEffect {
  int ticket;
  std::shared_ptr<const host::SoundData> data;  // null: renders to nothing, or failed
  std::string error;
};

struct WorkerChannels {
  host::Channel<WorkerCommand> commands;
  host::Channel<SongPiece> song;
  host::Channel<RenderedEffect> effects;
};

class ChipWorker {
 public:
  static constexpr size_t LOOKAHEAD = 8;  // buffers of a song that wait to be fetched
  static constexpr int PREROLL = 4;

  ChipWorker(WorkerChannels& channels, ChipSynth::ReadFile readFile) : channels_(channels), synth_(std::move(readFile)) {}

  void run();   // until it is told to quit
  bool step();  // handles its messages, then renders one thing; false: there was nothing to render
  bool quit() const { return quit_; }

 private:
  void handle(PlaySong& command);
  void handle(StopSong& command);
  void handle(ChangeMix& command);
  void handle(ForgetSounds& command);
  void handle(RenderEffect& command);
  void handle(Quit& command);
  void apply(const SynthSettings& settings);
  void renderSong();
  void renderEffect();
  void endSong(std::string error = {});

  WorkerChannels& channels_;
  ChipSynth synth_;
  std::shared_ptr<Engine> engine_;  // none: no song, or it has ended
  std::optional<int> take_;
  std::optional<SongPiece> end_;  // how the song ended
  SynthSettings settings_;        // the song's; an effect may have been asked for under others
  int produced_ = 0;
  std::deque<RenderEffect> effects_;
  bool quit_ = false;
};

}  // namespace sound
