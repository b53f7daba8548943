/*
 * Runs the music player on a simulated set-up that is ticked by hand, and checks which song is
 * current, how loud its source is and which start and stop events go out. Time moves on through
 * tick and ticksWhile of Players, so waits come out as counts that can be compared. The tests edit
 * the audio table between calls to bring about songs, generations and faults. Events gather in a
 * static list that listen() empties, so a test that reads it has to call listen() first. Effects
 * take part as well, since a fanfare holds a song back and lengthens the waits.
 */
#include "sound/music.hpp"

#include <gmock/gmock.h>

#include "sound/sound_fixture.hpp"

namespace sound {

using testing::ElementsAre;
using tests::header;
using tests::Players;

// Static, so that the listeners can write to it without a capture. It outlives a single test,
// which is why listen() clears it first.
static std::vector<std::string> heard;  // "+song" and "-song"
static void listen(Players& p) {
  heard.clear();
  p.runtime.listen(
      events::Event::MusicStarted, [](const Value& e) { heard.push_back("+" + std::string(e["song"].text())); }, 0, "test");
  p.runtime.listen(
      events::Event::MusicStopped, [](const Value& e) { heard.push_back("-" + std::string(e["song"].text())); }, 0, "test");
}

// A script that waits for everything there is to wait for; how many ticks each wait took.
static std::vector<int> waits(Players& p, bool unplug) {
  std::vector<int> steps;
  // Counts the ticks until the condition turns false. Device events are handled before each look
  // at the condition, so a card that goes at tick 20 and returns at tick 200 is noticed in the
  // middle of a wait.
  auto wait = [&](auto condition) {
    steps.push_back(p.ticksWhile([&] {
      if (unplug && p.ticks == 20) p.speaker.card.plugged = false;
      if (unplug && p.ticks == 200) p.speaker.card.plugged = true;
      p.deviceEvents();
      return condition();
    }));
  };
  p.music.playMap(p.data, "ROOM");
  p.music.playOnce(p.data, "Music_Jingle");
  wait([&] { return p.music.oneShotPlaying(); });
  auto fanfare = p.sound.play(p.data, "Get_Item1");
  // The length foretold as the effect starts, 35 frames; the next wait measures how long it
  // reports to be playing, 33 ticks.
  steps.push_back(p.sound.waitFrames(fanfare));
  wait([&] { return fanfare->isPlaying(); });
  p.tick();
  EXPECT_EQ(p.music.current(), "Music_Room");
  p.music.play(p.data, "Music_Other", true, {.fade = Music::MAP_FADE});
  // current() names the old song for as long as it fades, so this wait measures the fade.
  wait([&] { return p.music.current() == "Music_Room"; });
  p.music.playOnce(p.data, "Music_Jingle");
  auto late = p.sound.play(p.data, "Get_Item1");  // holds the jingle up
  // The jingle alone took 67 ticks; with the 33 of the effect it takes 100.
  wait([&] { return p.music.oneShotPlaying(); });
  return steps;
}

TEST(Music, WaitsLastTheSameWithoutCardOrThreadsAndWhenTheCardGoes) {
  std::vector<int> expected;
  {
    Players p;
    expected = waits(p, false);
  }
  EXPECT_THAT(expected, ElementsAre(67, 35, 33, 88, 100));
  struct Case {
    bool plugged, threads, unplug;
  };
  for (Case c : {Case{false, false, false}, {true, false, true}, {true, true, false}, {false, true, false}, {true, true, true}}) {
    Players p(1, c.plugged, c.threads);
    // The message prints the three flags side by side: 101 means plugged in, no threads, and the
    // card pulled out on the way.
    EXPECT_EQ(waits(p, c.unplug), expected) << c.plugged << c.threads << c.unplug;
  }
}

TEST(Music, FadesFromSongToSong) {
  struct Case {
    int generation, ticks;
    std::vector<double> levels;  // after 1, 11 and 12 ticks
  };
  // Generation 2 has taken its first step down after one tick, generation 1 has not; so 12 ticks
  // catch the second step of generation 2 alone.
  for (const Case& c : {Case{1, 88, {7, 6, 6}}, Case{2, 78, {6, 6, 5}}}) {
    Players p(c.generation);
    listen(p);
    p.music.play(p.data, "Music_Room");
    p.music.play(p.data, "Music_Other", true, {.fade = Music::MAP_FADE});
    std::vector<double> levels;
    for (int ticks : {1, 10, 1}) {
      p.tick(ticks);
      levels.push_back(p.music.fadeLevel()->level);
      // The volume follows the level in proportion: level 6 gives 0.7 * 6 / 7 = 0.6.
      EXPECT_NEAR(*p.music.fadeLevel()->volume, 0.7 * levels.back() / 7, 1e-9);
    }
    EXPECT_EQ(levels, c.levels);
    // Twelve ticks of the fade are gone already, so 76 remain of 88, or 66 of 78.
    EXPECT_EQ(p.ticksWhile([&] { return p.music.current() != "Music_Other"; }), c.ticks - 12);
    EXPECT_THAT(heard, ElementsAre("+Music_Room", "-Music_Room", "+Music_Other"));

    // Asking for the song that still plays calls the change off.
    p.music.play(p.data, "Music_Room", true, {.fade = 3});
    p.tick(9);
    p.music.play(p.data, "Music_Other");
    EXPECT_FALSE(p.music.fadeLevel());
    EXPECT_EQ(p.chip.currentSource()->volume(), 0.7);
    // Waiting on shows that the change called off does not come late.
    p.tick(100);
    EXPECT_EQ(p.music.current(), "Music_Other");
  }
  Players silent(2);  // generation 2 waits the whole fade even when nothing sounds
  silent.music.play(silent.data, "Music_Room", true, {.fade = Music::MAP_FADE});
  EXPECT_EQ(silent.ticksWhile([&] { return silent.music.current().empty(); }), 78);
}

TEST(Music, MapBicycleAndSea) {
  Players p;
  // The four labels share one definition, as only the label that becomes current tells the cases
  // apart.
  auto songs = p.audio->child("songs").get("Music_Room");
  for (const char* label : {"Music_Routes1", "Music_BikeRiding", "Music_Surfing", "Music_Bicycle"})
    p.audio->child("songs").set(label, songs);
  p.audio->child("mapSongs").set("ROUTE", "Music_Routes1");
  struct Case {
    const char* map;
    bool bike, surf;
    const char *gen1, *gen2;
  };
  for (int generation : {1, 2}) {
    // Changed in the table while the same player goes on, so playMap must heed the new generation.
    p.audio->set("generation", generation);
    // The bicycle wins over surfing when both are set. ROOM keeps its own song on the bicycle in
    // generation 1 but not in generation 2.
    for (const Case& c :
         {Case{"ROUTE", false, false, "Music_Routes1", "Music_Routes1"}, Case{"ROUTE", true, true, "Music_BikeRiding", "Music_Bicycle"},
          Case{"ROUTE", false, true, "Music_Surfing", "Music_Routes1"},  // generation 2 has no such song here
          Case{"ROOM", true, false, "Music_Room", "Music_Bicycle"}}) {
      p.music.playMap(p.data, c.map, c.bike, c.surf);
      EXPECT_EQ(p.music.current(), generation == 1 ? c.gen1 : c.gen2) << c.map << c.bike << c.surf;
    }
  }
  p.music.playMap(p.data, "CAVE");  // no song: what sounds goes on, and nothing is to come back
  EXPECT_EQ(p.music.current(), "Music_Bicycle");
  EXPECT_EQ(p.music.mapSong(), "");
}

TEST(Music, BattlesAndTheirEnd) {
  Players p;
  // The battle with gym has no entry of its own and falls back to the wild song. Its gymWin names
  // a song that does not exist, so playVictory has to refuse.
  p.audio->set("battle", table({{"wild", "Music_Other"}, {"wildWin", "Music_Jingle"}, {"gymWin", "Music_Nowhere"}}));
  listen(p);
  p.music.playMap(p.data, "ROOM");
  p.music.playBattle(p.data, "gym");
  EXPECT_EQ(p.music.current(), "Music_Other");
  EXPECT_FALSE(p.music.playVictory(p.data, "gym"));
  EXPECT_TRUE(p.music.playVictory(p.data, "wild"));
  // As a one-shot the jingle would be over after 67 ticks; as a victory song it stays until
  // restoreMap is called.
  p.tick(100);
  EXPECT_EQ(p.music.current(), "Music_Jingle");
  p.music.restoreMap(p.data);
  p.music.restoreMap(p.data);  // from its beginning each time
  // No stop appears, because a song replaced at once reports only the start of the next, unlike
  // one that fades out.
  EXPECT_THAT(heard, ElementsAre("+Music_Room", "+Music_Other", "+Music_Jingle", "+Music_Room", "+Music_Room"));

  // A battle that breaks into a jingle keeps its song.
  p.music.playOnce(p.data, "Music_Jingle");
  p.music.playBattle(p.data, "wild");
  EXPECT_FALSE(p.music.oneShotPlaying());
  // One tick past ONE_SHOT_CEILING, so that a return to the map's song left over from the jingle
  // would show.
  p.tick(Music::ONE_SHOT_CEILING + 1);
  EXPECT_EQ(p.music.current(), "Music_Other");
}

TEST(Music, ABrokenSongIsReportedOnceAndDisturbsNothing) {
  Players p;
  std::vector<std::string> reported;
  p.runtime.setErrorSink(
      [&](std::string_view owner, std::string_view text) { reported.push_back(std::string(owner) + ": " + std::string(text)); });
  auto& songs = p.audio->child("songs");
  songs.set("Broken", tests::header(0x7000));
  songs.set("Empty", table());
  songs.set("Lost", table({{"file", "gone.ogg"}}));
  // Owners are found by kind and label; a song without an entry is reported under base.
  p.audio->set("_owners", table({{"songs", table({{"Broken", "my.mod"}})}}));
  p.music.play(p.data, "Music_Room");
  auto source = p.chip.currentSource();
  // Two rounds of four labels give three reports: repeats are silent, and so is a label without
  // any definition.
  for (int i = 0; i < 2; ++i)
    for (const char* label : {"Broken", "Empty", "Lost", "Unknown"}) p.music.play(p.data, label);
  EXPECT_THAT(reported, ElementsAre(testing::StartsWith("my.mod: audio: bad song def \"Broken\": audio read outside bank 02:7000"),
                                    "base: audio: bad song def \"Empty\": no chip program and no file",
                                    "base: audio: bad song def \"Lost\": no file: gone.ogg"));
  p.tick(5);
  EXPECT_TRUE(source->isPlaying());
  EXPECT_EQ(p.music.current(), "Music_Room");
  EXPECT_FALSE(p.music.playOnce(p.data, "Broken"));

  songs.set("Broken", tests::header(0x4200));  // the mod was mended and loaded again
  // The flush leaves no song current, and the label that failed before is tried afresh.
  p.caches.flush(core::Caches::Reason::Reload);
  EXPECT_EQ(p.music.current(), "");
  p.music.play(p.data, "Broken");
  EXPECT_EQ(p.music.current(), "Broken");
}

TEST(Music, FilesPlayABeginningAndThenTheirBody) {
  Players p;
  // At 44100 Hz and 60 ticks a second a tick is 735 samples, so the beginning lasts 10 ticks and
  // the body 20; played once, they are over at a count of 31.
  p.files["intro.wav"] = tests::wave(735 * 10).encodeWav();
  p.files["body.wav"] = tests::wave(735 * 20).encodeWav();
  p.audio->child("songs").set("File", table({{"file", "intro.wav"}, {"loopFile", "body.wav"}}));
  p.music.playMap(p.data, "ROOM");
  EXPECT_TRUE(p.music.playOnce(p.data, "File"));
  EXPECT_EQ(p.ticksWhile([&] { return p.music.oneShotPlaying(); }), 31);
  EXPECT_EQ(p.music.current(), "Music_Room");
  p.music.play(p.data, "File");
  // Far beyond the 30 ticks in the two files, so sound here means that the body goes round.
  p.tick(200);
  EXPECT_GT(p.speaker.loudness(), 1000);
  p.music.stop();
  p.tick(4);
  EXPECT_EQ(p.speaker.loudness(), 0);
}

TEST(Music, ASongThatStartsUnderAFanfareWaitsForItsEnd) {
  for (bool threads : {false, true}) {
    Players p(1, true, threads);
    p.music.play(p.data, "Music_Room");
    // With threads the source may start some ticks late; yielding lets the other thread get on.
    p.ticksWhile([&] {
      std::this_thread::yield();
      return !p.chip.currentSource()->isPlaying();
    });
    auto fanfare = p.sound.play(p.data, "Get_Item1");
    EXPECT_FALSE(p.chip.currentSource()->isPlaying());
    p.tick(5);
    p.music.play(p.data, "Music_Other");
    while (fanfare->isPlaying()) {
      EXPECT_FALSE(p.chip.currentSource()->isPlaying());
      p.tick();
    }
    // The count depends on how the threads run, so there is only an upper limit.
    EXPECT_LT(p.ticksWhile([&] {
      std::this_thread::yield();
      return !p.chip.currentSource()->isPlaying();
    }),
              2000);
  }
}

TEST(Music, OptionsAndMods) {
  Players p;
  listen(p);
  p.music.play(p.data, "Music_Room");
  auto volume = [&] { return p.chip.currentSource()->volume(); };
  // 3.5 gives half of the 0.7 that sounds without options.
  p.music.applyOptions(table({{"musicVol", 3.5}, {"musicFilter", 2}}));
  EXPECT_DOUBLE_EQ(volume(), 0.35);
  p.music.setAudioMode("external_only");
  EXPECT_EQ(volume(), 0);
  p.music.setAudioMode();
  EXPECT_DOUBLE_EQ(volume(), 0.35);
  heard.clear();
  p.chip.setSampleRate(22050);
  p.music.applyOptions(table());  // back to 44100: the song starts anew
  EXPECT_THAT(heard, ElementsAre("-Music_Room", "+Music_Room"));
  EXPECT_EQ(p.chip.stats().rate, 44100);

  double answer = -1;
  std::string song;
  // The answer takes effect with the next tick: -1 is held at 0 and 1.5 passes unchanged, but for
  // 10 the hook returns text instead of a number, and the 0.35 of the options applies again.
  p.runtime.wrap(
      events::Hook::MusicVolume,
      [&](events::Next, Args a) {
        song = argument(a, 1)["song"].text();
        return answer > 5 ? Results("loud") : Results(answer);
      },
      "mod");
  p.tick();
  EXPECT_EQ(volume(), 0);
  EXPECT_EQ(song, "Music_Room");
  answer = 1.5;
  p.tick();
  EXPECT_EQ(volume(), 1.5);
  answer = 10;
  p.tick();
  EXPECT_DOUBLE_EQ(volume(), 0.35);

  std::string reason;
  // An empty label forbids the song, another label takes its place, and next() leaves the choice
  // alone.
  p.runtime.wrap(
      events::Hook::MusicSelect,
      [&](events::Next next, Args a) {
        reason = argument(a, 1)["reason"].text();
        return argument(a, 0) == "Music_Jingle" ? Results("") : argument(a, 0) == "Beep" ? Results("Music_Other") : next(a);
      },
      "mod");
  EXPECT_FALSE(p.music.playOnce(p.data, "Music_Jingle"));
  EXPECT_EQ(reason, "once");
  EXPECT_EQ(p.music.current(), "Music_Room");
  p.music.play(p.data, "Beep");
  EXPECT_EQ(p.music.current(), "Music_Other");
}

TEST(Music, WithoutSoundNothingWaits) {
  Players p;
  sound::Services silent = p.services;
  silent.audio = nullptr;
  ChipAudio chip(silent);
  AudioMix mix(nullptr);
  Music music(silent, chip, mix);
  Sound sound(silent, chip, music);
  music.playMap(p.data, "ROOM");
  // The map's song is remembered even without audio, while jingles, effects and loops come to
  // nothing and waits are 0, so a script would go straight on.
  EXPECT_EQ(music.mapSong(), "Music_Room");
  EXPECT_FALSE(music.playOnce(p.data, "Music_Jingle"));
  EXPECT_EQ(sound.waitFrames(sound.play(p.data, "Beep")), 0);
  EXPECT_FALSE(sound.prewarmSfx(p.data, "Beep"));
  sound.startLoop(p.data, "Low_Health_Alarm");
  EXPECT_FALSE(sound.isLooping("Low_Health_Alarm"));
  music.update(p.data);
  music.applyOptions(table());
}

}  // namespace sound
