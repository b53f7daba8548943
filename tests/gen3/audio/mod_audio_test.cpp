// Mods' sounds in place of the edition's own; a broken one is reported once, and the edition's own returns.
#include <gtest/gtest.h>

#include "gen3/audio/audio.hpp"
#include "pack_fixture.hpp"
#include "sound/sound_fixture.hpp"

namespace gen3 {

// One Audio is led through songs, a fanfare, a fade, effects and two cries, and the steps lean on
// one another: the fanfare interrupts MUS_TOWN, and the jingle must hand back the 301 started
// before it. A step moved or left out changes what the later ones find.
TEST(ModAudio, ReplacesWhatItCanPlay) {
  tests::Players players;
  players.files["long.wav"] = tests::wave(44100).encodeWav();
  players.files["short.wav"] = tests::wave(4410).encodeWav();
  players.files["broken.ogg"] = "no sound at all";
  auto file = [](const char* name) { return table({{"file", name}}); };
  players.audio->set("songs", table({{"MUS_TOWN", file("long.wav")},
                                     {"MUS_ROUTE", file("broken.ogg")},
                                     {"MUS_JINGLE", file("broken.ogg")},
                                     {"MUS_CHIP", tests::header(0x4200)},
                                     {"MUS_PARTS", table({{"file", "short.wav"}, {"loopFile", "long.wav"}})}}));
  players.audio->set("sfx", table({{"SE_BEEP", file("short.wav")}, {"SE_GONE", file("gone.wav")}}));
  // One key is the bare name and the other has SPECIES_ before it, while speciesName below gives
  // only bare names.
  players.audio->set("cries", table({{"A", file("short.wav")}, {"SPECIES_B", false}}));
  AudioNames names{.song = [](std::string_view name) { return name == "MUS_TOWN" ? std::optional(300) : std::nullopt; },
                   .songName =
                       [](int id) {
                         return std::string(id == 300 ? "MUS_TOWN" : id == 301 ? "MUS_ROUTE" : id == 303 ? "MUS_JINGLE" : "");
                       },
                   .speciesName = [](int id) { return std::string(id == 1   ? "A"
                                                                  : id == 2 ? "B"
                                                                            : ""); }};
  ModAudio mods(players.services, players.chip, players.data, names);
  Warm warm(players.speaker.clock);
  AudioField field;
  tests::SoundFiles files;
  // The pack gets no song 300, so what sounds for MUS_TOWN must come from the mod's file.
  for (int id : {301, 302}) files.song(id, tests::square(), tests::twoNotes());
  files.song(303, tests::square(), tests::twoNotes(), {{"kind", "fanfare"}, {"fanfareFrames", 30}});
  Audio audio({.audio = players.services.audio, .mix = nullptr, .warm = warm, .field = field, .mods = &mods, .names = names});
  ASSERT_TRUE(audio.install(files.reader(), "a"));
  auto tick = [&](int count = 1) {
    for (int i = 0; i < count; ++i) {
      audio.update();
      players.speaker.tick();
    }
  };
  // Listening costs time: three frames pass before the loudness is read, and they count towards
  // the lengths measured around it.
  auto loud = [&] {
    tick(3);
    return players.speaker.loudness();
  };

  audio.playSong("MUS_TOWN");
  EXPECT_EQ(mods.playing(), "MUS_TOWN");
  EXPECT_GT(loud(), 5000);
  // Number 999 has neither a name nor a song in the pack, yet MUS_TOWN falls silent for it. It
  // must be back once 3 + 160 + 3 frames have passed.
  audio.playFanfare(999);
  EXPECT_EQ(loud(), 0) << "it waits for the fanfare";
  tick(160);
  EXPECT_GT(loud(), 5000);
  audio.playSong("MUS_PARTS");
  tick(30);
  EXPECT_GT(loud(), 5000) << "the body follows the intro";
  audio.fadeOutBgm(2);
  tick(40);
  EXPECT_FALSE(audio.currentSong());
  EXPECT_EQ(loud(), 0);
  audio.playSong("MUS_CHIP");
  tick(20);
  EXPECT_GT(loud(), 500);

  // Counted before 301 is first played, so that its three starts, the jingle and SE_GONE together
  // may add six lines at most.
  size_t lines = Logger::history().size();
  for (int i = 0; i < 3; ++i) {
    audio.playSong(301, {.restart = true});
    EXPECT_EQ(mods.playing(), "");
    EXPECT_GT(loud(), 500) << "the edition's own song";
  }
  audio.playSong(303);  // a jingle whose own file is broken: the song still goes on after it
  EXPECT_FALSE(audio.isFanfareFinished());
  // The jingle was given 30 fanfareFrames, so 31 ticks see it out.
  tick(31);
  EXPECT_TRUE(audio.isFanfareFinished());
  EXPECT_EQ(audio.currentSong()->id, 301);
  EXPECT_FALSE(audio.playSe("SE_GONE"));
  EXPECT_LE(Logger::history().size(), lines + 6);
  audio.playSong(0);

  EXPECT_TRUE(audio.playSe("SE_BEEP"));
  EXPECT_GT(loud(), 5000);
  tick(20);
  audio.playCry(1);
  EXPECT_FALSE(audio.isCryFinished());
  EXPECT_GT(loud(), 5000);
  tick(20);
  EXPECT_TRUE(audio.isCryFinished());
  audio.playCry(2);
  // This cry lasts 64 frames exactly: it still runs after 63 and is over after one more.
  tick(63);
  EXPECT_FALSE(audio.isCryFinished());
  tick();
  EXPECT_TRUE(audio.isCryFinished());
}

}  // namespace gen3
