// The same songs and effects in both byte codes: what the second generation's cartridge plays must sound like the first one's.
#include <gtest/gtest.h>

#include "practice/gen2/tables.hpp"
#include "practice/sound/chip_gen2.hpp"
#include "practice/sound/effects.hpp"
#include "sound/chip_synth_engine.hpp"

namespace practice {
namespace {

// Holds one set of songs and effects with a synthesiser that works from memory: its loader always
// fails, so programBytes must be filled before an engine is made. The member made has to stay
// declared before banks, which is built from it.
struct SecondStudio {
  explicit SecondStudio(PracticeSound sound) : made(std::move(sound)), banks(sound::SoundBanks::of(made.audio)) {
    banks.programBytes = std::make_shared<std::string>(made.bytes);
  }
  sound::SoundHeader header(const char* kind, std::string_view name) { return sound::SoundHeader::of(made.audio[kind][name]).value(); }

  // Registers and drums of a channel, until the song goes round; and its length in frames.
  std::pair<std::vector<int>, double> notesOf(std::string_view song, size_t channel) {
    // Without loops a channel ends where the song would go round, which gives it a length to
    // measure.
    auto engine = synth.newEngine(banks, header("songs", song), {.allowLoops = false}).value();
    if (channel) engine->channels[0].nextEvent();  // it sets the tempo
    std::vector<int> notes;
    // The limit ends the reading even if a channel does not run out.
    for (int i = 0; i < 5000; ++i) {
      auto event = engine->channels.at(channel).nextEvent();
      if (!event) break;
      using Kind = sound::ChannelEvent::Kind;
      if (event->kind == Kind::Tone) notes.push_back(event->frequency);
      // A drum has no frequency, so the size of its sample stands for it in the comparison.
      if (event->kind == Kind::Drum) notes.push_back(int(event->ring.drum->size()));
    }
    // 256 time ticks make one frame.
    return {notes, double(engine->channels[channel].timeTicks()) / 256};
  }

  PracticeSound made;
  sound::SoundBanks banks;
  sound::ChipSynth synth{[](const std::string&, const std::string&) -> base::Result<std::string> { return base::fail("all in memory"); }};
};

TEST(PracticeSecondSound, SpeaksTheOtherLanguageWithoutAnAccent) {
  constexpr double SLIP = 2;  // frames: here notes last whole ones
  SecondStudio first(practiceSound("tobrin")), second(gen2Sound(gen2::tickhavenSongs()));
  for (auto group : {placeSongs(), roadSongs(), battleSongs(), sceneSongs()}) {
    for (const Song& song : group) {
      // The first part with channel 0 closes the list of those in use.
      for (size_t i = 0; i < song.parts.size() && song.parts[i].channel; ++i) {
        auto [notes, length] = first.notesOf(song.label, i);
        auto [same, time] = second.notesOf(song.label, i);
        EXPECT_EQ(same, notes) << song.label << ", part " << i + 1;
        EXPECT_NEAR(time, length, SLIP) << song.label << ", part " << i + 1;
      }
    }
  }
  for (const Effect& effect : effects()) {
    auto frames = first.synth.effectChannelFrames(first.banks, first.header("sfx", effect.name)).value();
    auto same = second.synth.effectChannelFrames(second.banks, second.header("sfx", effect.name)).value();
    // Effects are compared by how long each channel lasts, not by their notes.
    for (auto [channel, length] : frames) EXPECT_NEAR(same[channel], length, SLIP) << effect.name << ", channel " << channel;
  }
}

TEST(PracticeSecondSound, AllPartsOfItsOwnSongsMeetAgainAndNothingClips) {
  SecondStudio studio(gen2Sound(gen2::tickhavenSongs()));
  for (auto group : {laterSongs(), gen2::tickhavenSongs()}) {
    for (const Song& song : group) {
      double length = studio.notesOf(song.label, 0).second;
      // 30 * 60 frames are half a minute.
      EXPECT_GT(length, 30 * 60) << song.label;
      for (size_t i = 1; i < song.parts.size() && song.parts[i].channel; ++i)
        EXPECT_NEAR(studio.notesOf(song.label, i).second, length, 2) << song.label << ", part " << i + 1;
      // A fresh engine, because notesOf has used up its own.
      auto engine = studio.synth.newEngine(studio.banks, studio.header("songs", song.label)).value();
      // From frames to samples: 1800 frames are 30 seconds, or 1,323,000 samples at 44100 Hz.
      auto data = studio.synth.soundData(*engine, size_t(length / 60 * 44100)).value();
      // Reaching either end of the 16-bit range counts as clipping.
      EXPECT_EQ(std::ranges::count_if(data.samples, [](int value) { return std::abs(value) >= 32767; }), 0) << song.label;
    }
  }
}

}  // namespace
}  // namespace practice
