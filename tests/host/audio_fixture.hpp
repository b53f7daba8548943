// A sound card in memory.
#pragma once

#include "host/audio.hpp"
#include "host/clock.hpp"
#include "host/events_scripted.hpp"

namespace tests {

// Time passes by `tick`, a sixtieth of a second each.
struct Speaker {
  explicit Speaker(bool plugged = true) : card{plugged, {}}, audio(host::openAudio(events, clock, &card)) { audio->useTicks(); }
  void tick(int count = 1) {
    for (int i = 0; i < count; ++i) {
      clock.time += 1 / 60.0;
      audio->update();
      audio->advance(735);
    }
  }
  // The loudest sample of the next tick, in steps of 16 bits.
  int loudness() {
    card.heard.clear();
    tick();
    float loudest = 0;
    for (float sample : card.heard) loudest = std::max(loudest, std::abs(sample));
    return int(loudest * 32768 + 0.5f);
  }

  std::vector<std::string> posted() {  // since the last time
    std::vector<std::string> names;
    while (auto event = events.poll()) names.push_back(event->name);
    return names;
  }

  host::ScriptedEvents events;
  host::ScriptedClock clock;
  host::ScriptedCard card;
  std::unique_ptr<host::Audio> audio;
};

inline host::SoundData wave(size_t frames, int16_t height = 10000, int channels = 2, int rate = 44100) {
  host::SoundData data{rate, channels, {}};
  for (size_t i = 0; i < frames * channels; ++i) data.samples.push_back(i / channels / 50 % 2 ? height : int16_t(-height));
  return data;
}

}  // namespace tests
