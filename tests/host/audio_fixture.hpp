// A sound card in memory, and the events that its coming and going posts.
#pragma once

#include "host/audio.hpp"
#include "host/clock.hpp"
#include "host/events.hpp"

namespace tests {

struct PostedEvents final : host::Events {
  std::vector<std::string> names;
  void pump() override {}
  std::optional<host::Event> poll() override { return {}; }
  void post(host::Event event) override { names.push_back(event.name); }
  void keyEvent(std::string_view, bool) override {}
  bool isDown(std::string_view) const override { return false; }
  bool isScancodeDown(std::string_view) const override { return false; }
  std::string scancodeOf(std::string_view) const override { return {}; }
  bool isMouseDown(int) const override { return false; }
  std::pair<double, double> mousePosition() const override { return {}; }
  const std::vector<host::JoystickPtr>& joysticks() const override { return none; }
  bool addMappings(std::string_view) override { return false; }
  void textInput(bool, host::Rect) override {}
  std::vector<host::JoystickPtr> none;
};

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
  // The loudest sample of the next tick.
  int loudness() {
    card.heard.clear();
    tick();
    int loudest = 0;
    for (int16_t sample : card.heard) loudest = std::max(loudest, std::abs(int(sample)));
    return loudest;
  }

  PostedEvents events;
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
