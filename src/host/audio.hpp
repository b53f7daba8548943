// `Audio`: sound sources. Main thread only; `Host::audio()` is null where no sound was asked for. Without a sound card everything takes the
// same time in silence, and when the card goes or comes it plays on where it was. What sources answer holds since the last `update` or
// `advance`.
#pragma once

#include <memory>

#include "base/ref.hpp"
#include "host/sound_data.hpp"

namespace host {

class Clock;
class Events;

class Source {
 public:
  virtual ~Source() = default;
  virtual bool play() = 0;   // false when nothing can sound
  virtual void pause() = 0;  // keeps its place
  virtual void stop() = 0;   // static, stream: rewinds. Queue: drops what is queued.
  virtual bool isPlaying() const = 0;
  virtual void setVolume(double volume) = 0;  // values set before `play` hold for later plays
  virtual double volume() const = 0;
  virtual void setPitch(double pitch) = 0;  // above 0, up to 4
  virtual double pitch() const = 0;
  virtual void setLooping(bool looping) = 0;
  virtual bool setLowpass(double highGain) = 0;  // 1 = none. False without the filter extension: unfiltered
  virtual void seek(double seconds) = 0;
  virtual double tell() const = 0;  // seconds; a queue: into the buffer playing now
  virtual size_t tellFrames() const = 0;
  virtual double duration() const = 0;    // unscaled by pitch; 0 for a queue
  virtual Ref<Source> clone() const = 0;  // shares the samples; null for a queue

  virtual bool queue(const SoundData& data) = 0;  // false when full: the data stays usable
  virtual int freeBufferCount() const = 0;
  virtual void release() = 0;

  uint32_t refs = 0;
};

class Audio {
 public:
  virtual ~Audio() = default;
  virtual Ref<Source> newSource(std::shared_ptr<const SoundData> data) = 0;
  virtual Ref<Source> newQueue(int rate, int channels, int buffers) = 0;  // runs dry → not playing
  virtual Ref<Source> newStream(std::string bytes) = 0;                   // a file's bytes, decoded while it plays; null: unsupported
  virtual void setVolume(double volume) = 0;
  virtual double volume() const = 0;
  virtual void stopAll() = 0;
  virtual bool mixWithOthers(bool mix) = 0;
  // Once a frame: refills streams, notices a lost or new device (events "audiosuspend", "audioreset").
  virtual void update() = 0;
  // Scripted runs: from now on time passes only by `advance`, 735 frames an audio tick, not by the clock.
  virtual void useTicks() = 0;
  virtual void advance(int frames) = 0;
  virtual bool hasDevice() const = 0;  // false: silent, every wait as long as ever
  virtual bool isHeard() const = 0;    // false: a scripted run whose sound goes nowhere, so none needs to be made
};

// Stands for the sound card in tests: it can be pulled out and put back, and keeps what came out of it.
struct ScriptedCard {
  bool plugged = true;
  std::vector<float> heard;  // stereo, 44100 Hz, full scale is 1
};

std::unique_ptr<Audio> openAudio(Events& events, Clock& clock, ScriptedCard* card = nullptr);

}  // namespace host
