// `Audio` on a device of the test's own, which keeps what it played: songs arrive whole and in order, and all waits take the same number of
// steps everywhere.
#include "gen3/audio/audio.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "host/audio_fixture.hpp"
#include "pack_fixture.hpp"

namespace gen3 {
namespace {

using tests::list;
using tests::row;
using tests::table;

// Plays songs, fanfares, effects and cries through `Audio` and compares the samples and the number
// of steps. A `Stage` builds the sound files, installs them and answers for the map as the
// `AudioField`. Its `tick` is one step: `Audio::update` fills the sources, then the device plays a
// sixtieth of a second, which a `Playing` appends to `heard`. Sources stay in `sources` in the
// order of their making, so tests find the music at the front and a new sound at the back. The
// device must outlive the stage.
struct Device : host::Audio {
  struct Playing : host::Source {
    Playing(Device& device, int buffers) : device(device), buffers(buffers) {}
    bool play() override { return playing = buffers == 0 || !queued.empty(); }
    void pause() override { playing = false; }
    void stop() override {
      playing = false;
      at = 0;
      // A queue loses its buffers when stopped. A single sound keeps its one buffer, since `play`
      // may start it again from the beginning.
      if (buffers) queued.clear();
    }
    bool isPlaying() const override { return playing; }
    void setVolume(double value) override { gain = value; }
    double volume() const override { return gain; }
    void setPitch(double) override {}
    double pitch() const override { return 1; }
    void setLooping(bool value) override { looping = value; }
    bool setLowpass(double) override { return true; }
    // The half rounds to the nearest frame. Without it a position that went through `tell` and
    // came back as seconds could land one frame early.
    void seek(double seconds) override { at = size_t(seconds * 44100 + 0.5); }
    double tell() const override { return double(at) / 44100; }
    size_t tellFrames() const override { return at; }
    double duration() const override { return buffers ? 0 : queued.front().duration(); }
    Ref<Source> clone() const override { return nullptr; }
    bool queue(const host::SoundData& data) override {
      // The test for a full queue comes first, so such an offer is not counted. Of the others
      // every fifth fails, counted over the whole device, and the caller has to offer the same
      // buffer again.
      if (int(queued.size()) == buffers || ++device.offers % 5 == 0)
        return false;  // sometimes the device refuses a buffer that it has room for
      queued.push_back(data);
      return true;
    }
    int freeBufferCount() const override { return buffers - int(queued.size()); }
    void release() override {}

    void advance(size_t frames) {
      while (playing && frames > 0) {
        const auto& data = queued.front();
        // A frame is one sample for each channel, so 735 stereo frames copy 1470 samples. A buffer
        // with less left than asked is finished first, and the loop goes on with the next.
        size_t count = std::min(frames, data.frames() - at), channels = size_t(data.channels);
        auto from = data.samples.begin() + int64_t(at * channels);
        heard.insert(heard.end(), from, from + int64_t(count * channels));
        frames -= count;
        if ((at += count) < data.frames()) return;
        at = 0;
        if (buffers) queued.pop_front();
        // A queue stops by itself once it is dry and needs a new `play` after more buffers arrive;
        // a single sound goes on only if it loops.
        playing = buffers ? !queued.empty() : looping;
      }
    }
    Device& device;
    int buffers;  // 0: one sound, kept
    std::deque<host::SoundData> queued;
    std::vector<int16_t> heard;
    size_t at = 0;
    bool playing = false, looping = false;
    double gain = 1;
  };

  Ref<host::Source> newSource(std::shared_ptr<const host::SoundData> data) override {
    auto source = add(0);
    source->queued.push_back(*data);
    return source;
  }
  Ref<host::Source> newQueue(int, int, int buffers) override { return add(buffers); }
  Ref<host::Source> newStream(std::string) override { return nullptr; }
  Ref<Playing> add(int buffers) { return sources.emplace_back(new Playing(*this, buffers)); }
  void setVolume(double) override {}
  double volume() const override { return 1; }
  void stopAll() override {}
  bool mixWithOthers(bool) override { return false; }
  void update() override {}
  void useTicks() override {}
  void advance(int frames) override {
    for (const auto& source : sources) source->advance(size_t(frames));
  }
  bool hasDevice() const override { return true; }
  bool isHeard() const override { return true; }

  std::vector<Ref<Playing>> sources;
  int offers = 0;
};

constexpr int TOWN_SONG = 300, OTHER_SONG = 301, JINGLE = 257, SURF_SONG = 302, BIKE_SONG = 303, BEEP = 5, RAIN = 6, BUMP = 7;

struct Stage : AudioField {
  explicit Stage(host::Audio* device, bool installed = true, bool threads = false, AudioProfile profile = {}) {
    // The switch holds for the whole process, so it is set before `Audio` is made and put back by
    // the destructor.
    host::setThreadsAvailable(threads);
    // 8000 bytes at 8000 a second make a sample of one second. That is why the cry of creature 25
    // lasts 60 steps in the tests.
    files.samples = std::string(8000, 60);
    files.index = table({{"samples", table({{"1", table({{"freq", 8000}, {"offset", 0}, {"length", 8000}})}})},
                         {"cries", table({{"9", table({{"sampleId", 1}})}})},
                         {"cryIds", table({{"25", 9}})},
                         {"fanfares", table({{std::to_string(JINGLE), table({{"frames", 90}})}})}});
    for (int id : {TOWN_SONG, SURF_SONG, BIKE_SONG}) files.song(id, tests::square(), tests::twoNotes());
    files.song(OTHER_SONG, tests::square(), list({list({row(0, "voice", {1}), row(0, "note", {80, 90, 9}), row(9, "loop", {2})})}));
    // At tempo 150 a tick is a sixtieth of a second, the same as a step, so this jingle ends after
    // 30 steps.
    auto jingle = list({list({row(0, "tempo", {150}), row(0, "voice", {1}), row(0, "note", {72, 100, 30}), row(30, "end")})});
    files.song(JINGLE, tests::square(), jingle, {{"kind", "fanfare"}, {"player", 2}});
    for (auto [id, player] : {std::pair(int(BEEP), 2), {int(BUMP), 2}})
      files.song(id, tests::square(), jingle, {{"kind", "se"}, {"player", player}});
    // The loop goes back to the fifth row, counted from 1: the note of key 60 at tick 10. Ticks 0
    // to 10 are the intro with key 72, and ticks 10 to 20 repeat.
    auto rain = list({row(0, "tempo", {150}), row(0, "voice", {1}), row(0, "note", {72, 100, 9}), row(10, "volume", {127}),
                      row(0, "note", {60, 100, 9}), row(10, "loop", {5})});
    files.song(RAIN, tests::square(), list({rain}), {{"kind", "se"}, {"player", 3}});
    static const std::map<std::string, int, std::less<>> NAMES = {
        {"MUS_SURF", SURF_SONG}, {"MUS_UNDERWATER", 304}, {"MUS_CYCLING", BIKE_SONG}, {"SE_BEEP", BEEP}, {"MUS_LEVEL_UP", JINGLE}};
    AudioNames names{
        .song = [](std::string_view name) { return NAMES.contains(name) ? std::optional(NAMES.find(name)->second) : std::nullopt; }};
    audio = std::make_unique<Audio>(
        AudioServices{.audio = device, .mix = nullptr, .warm = warm, .field = *this, .names = names, .profile = std::move(profile)});
    this->device = device;
    EXPECT_TRUE(!installed || audio->install(files.reader(), "a"));
  }
  ~Stage() override {
    // `Audio` goes first, while the field, the files and the warm queue that it refers to still
    // exist and before threads are switched back on.
    audio = nullptr;
    host::setThreadsAvailable(true);
  }
  int regionMapSection() const override { return section; }
  int mapMusic(const std::string&) const override { return header; }

  void tick(int count = 1) {
    for (int i = 0; i < count; ++i) {
      // `Audio` must fill the queues before the device plays; the other way round each step would
      // play what the last one left. 735 frames are 44100 / 60.
      audio->update();
      if (device) {
        device->update();
        device->advance(735);
      }
    }
  }
  int ticksUntil(auto condition) {
    int ticks = 0;
    // The condition is asked before the first step, so something already true gives 0. After 999
    // steps the count comes back as it is, and a wait without end fails the comparison instead of
    // hanging.
    for (; !condition() && ticks < 999; ++ticks) tick();
    return ticks;
  }

  host::ScriptedClock clock;
  Warm warm{clock};
  tests::SoundFiles files;
  std::unique_ptr<Audio> audio;
  host::Audio* device;
  int section = 0, header = 0;
};

class Songs : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(, Songs, testing::Values(false, true),
                         [](const auto& info) { return info.param ? "ByTheWorker" : "WithoutThreads"; });

TEST_P(Songs, PlayWithoutGapsAndInOrder) {
  Device device;
  Stage stage(&device, true, GetParam());
  auto pack = stage.files.pack();
  auto hear = [&](size_t frames) {  // the device may run dry while the worker gets going
    // `heard` holds two samples a frame, hence the doubled counts here and the halved ones below.
    auto& heard = device.sources[0]->heard;
    for (int i = 0; i < 20000 && heard.size() < frames * 2; ++i) {
      stage.tick();
      if (GetParam()) std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    ASSERT_GE(heard.size(), frames * 2);
  };
  auto expectSong = [&](int id) {
    m4a::Slot slot;
    // The expected song is rendered anew in one piece as long as what was heard. One sample
    // missing, doubled or out of place fails, so `heard` has to begin with the song's first
    // sample.
    m4a::start(pack, slot, id);
    const auto& heard = device.sources[0]->heard;
    EXPECT_TRUE(m4a::renderBuffered(slot, heard.size() / 2).samples == heard);
  };
  stage.audio->playSong(TOWN_SONG);
  for (size_t frames : {30000, 70000, 170000}) {
    hear(frames);
    stage.audio->pauseBgm();
    EXPECT_EQ(stage.audio->bgmHeardPosition(), int64_t(device.sources[0]->heard.size() / 2));
    // Ten steps of pause must add nothing, or the comparison with the unbroken song further down
    // fails.
    stage.tick(10);
    stage.audio->resumeBgm();
  }
  hear(250000);
  expectSong(TOWN_SONG);

  stage.audio->playSong(TOWN_SONG);  // the song goes on
  stage.audio->playSong(OTHER_SONG);
  // What remains of the first song is thrown away before the next step, so that `heard` begins
  // with the new song.
  device.sources[0]->heard.clear();
  stage.audio->setSuspended(true);
  stage.tick(30);
  stage.audio->onFocusGained();
  hear(60000);
  expectSong(OTHER_SONG);
  stage.audio->playSong(0);
  stage.tick(5);
  EXPECT_FALSE(device.sources[0]->playing);
  EXPECT_TRUE(stage.audio->isBgmStopped());
}

// Heard or not, with or without a card, sounds and a pack: scripts wait the same number of steps.
TEST(Audio, WaitsLastTheSameEverywhere) {
  Device own;
  tests::Speaker card(true), none(false);
  struct Case {
    const char* name;
    host::Audio* device;
    bool installed;
  } cases[] = {{"own", &own, true},
               {"card", card.audio.get(), true},
               {"no card", none.audio.get(), true},
               {"no sound", nullptr, true},
               {"no pack", &own, false}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    Stage stage(c.device, c.installed);
    Audio& audio = *stage.audio;
    audio.playSong(TOWN_SONG);
    stage.tick(5);
    EXPECT_TRUE(audio.playFanfare(JINGLE));
    int called = 0;
    audio.waitFanfare([&] { ++called; });
    audio.changeMusicTo(OTHER_SONG);
    // The 90 comes from the pack's table of fanfares, not from the length of the jingle. Without a
    // pack a fixed 160 stands in, so a waiting script still goes on.
    EXPECT_EQ(stage.ticksUntil([&] { return audio.isFanfareFinished(); }), c.installed ? 90 : 160);
    EXPECT_EQ(called, 1);
    EXPECT_EQ(audio.currentSong()->id, OTHER_SONG);

    audio.playCry(25);
    EXPECT_EQ(stage.ticksUntil([&] { return audio.isCryFinished(); }), c.installed ? 60 : 64);
    // Mode 1 cuts the cry to 20 steps. Without a pack the mode makes no difference, and the wait
    // is 64 again.
    audio.playCry(25, 1);
    EXPECT_EQ(stage.ticksUntil([&] { return audio.isCryFinished(); }), c.installed ? 20 : 64);

    // A fade of speed 8 takes 8 * 16 = 128 steps. With no device or no pack there is nothing to
    // fade, and the new song counts as current at once; the map's music is the new one from the
    // start in either case.
    audio.fadeOutAndPlay(TOWN_SONG, 8);
    EXPECT_EQ(audio.currentMapMusic(), TOWN_SONG);
    EXPECT_EQ(stage.ticksUntil([&] { return audio.currentSong() && audio.currentSong()->id == TOWN_SONG; }),
              c.device && c.installed ? 128 : 0);
    if (!c.device || !c.installed) continue;
    audio.playSe(BEEP);
    called = 0;
    audio.waitSe(BEEP, [&] { ++called; });
    EXPECT_NEAR(stage.ticksUntil([&] { return called > 0; }), 31, 1);
  }
}

TEST(Audio, EffectsReplaceOthersOfTheirPlayerAndLoop) {
  Device device;
  Stage stage(&device);
  Audio& audio = *stage.audio;
  EXPECT_TRUE(audio.playSe("SE_BEEP", {.pan = "TARGET"}));
  auto beep = device.sources.back();
  EXPECT_TRUE(audio.playSe(RAIN));
  EXPECT_TRUE(audio.isSpecialSePlaying());
  auto rain = device.sources.back();
  stage.tick(50);
  const auto& once = rain->heard;
  // Ten steps of 1470 samples make one part. The intro differs from the first pass of the loop,
  // and the passes at 10, 20 and 30 are equal to the sample.
  ASSERT_GT(once.size(), 2u * 735 * 45);
  // An intro of a sixth of a second, then as much again, over and over.
  auto part = [&](size_t from) { return std::vector(once.begin() + int64_t(from) * 1470, once.begin() + int64_t(from + 10) * 1470); };
  EXPECT_NE(part(0), part(10));
  EXPECT_EQ(part(10), part(20));
  EXPECT_EQ(part(10), part(30));
  device.advance(735 * 200);  // the queue ran dry, since `update` was not called for a while
  EXPECT_FALSE(rain->playing);
  stage.tick();
  EXPECT_TRUE(rain->playing);

  EXPECT_TRUE(audio.playSe("SE_BEEP", {.pan = "TARGET"}));
  EXPECT_EQ(device.sources.back(), rain) << "the beep is not made anew";
  EXPECT_TRUE(beep->playing);
  stage.tick(5);
  // The side is part of the finished sound, so a new side means a new source that takes over at
  // the old one's place. `stop` may have set the old place back to 0; then the five steps since
  // the restart, 5 * 735 frames, tell where it was.
  EXPECT_EQ(audio.setSePan("ATTACKER"), -64);
  auto moved = device.sources.back();
  EXPECT_EQ(moved->at, beep->at ? beep->at : 5u * 735);
  EXPECT_FALSE(beep->playing);
  // BUMP and BEEP share player 2, so one ends the other. The rain is on player 3 and goes on until
  // `stopSe`.
  EXPECT_TRUE(audio.playSe(BUMP));
  EXPECT_FALSE(moved->playing);
  EXPECT_FALSE(audio.isSePlaying(BEEP));
  audio.stopSe();
  EXPECT_FALSE(audio.isSePlaying());

  size_t lines = Logger::history().size();
  // Four failed calls may add one line altogether. The history keeps at most 200 lines, hence the
  // `min`.
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(audio.playSe(77));
  EXPECT_FALSE(audio.playSe("SE_NOBODY_KNOWS"));
  EXPECT_EQ(Logger::history().size(), std::min<size_t>(200, lines + 1));

  EXPECT_FALSE(audio.prewarmSe(BUMP)) << "known already";
  EXPECT_TRUE(audio.prewarmCry(25));
  EXPECT_FALSE(audio.prewarmCry(25));
  audio.playCry(25);
  EXPECT_EQ(stage.warm.count(), 0u) << "a cry that is needed does not wait for its turn";
}

TEST(Audio, ACryLowersTheMusicForAsLongAsItLasts) {
  Device device;
  Stage stage(&device);
  Audio& audio = *stage.audio;
  audio.applyEngineOptions(table({{"musicVol", 7}}));
  audio.playSong(TOWN_SONG);
  stage.tick();
  auto music = device.sources[0];
  audio.playCry(25, 1);
  EXPECT_EQ(music->gain, 1) << "two are sent out together";
  audio.playCry(25);
  // Now the cry is of the usual kind, and the music drops to 85 / 256 until its 60 steps are over.
  EXPECT_DOUBLE_EQ(music->gain, 85 / 256.0);
  EXPECT_EQ(stage.ticksUntil([&] { return music->gain == 1; }), 60);
  // With `release` the music stays low after the cry has ended, here 40 steps longer, until
  // `stopCry` lifts it.
  audio.playCry(25, {.release = true});
  stage.tick(100);
  EXPECT_DOUBLE_EQ(music->gain, 85 / 256.0);
  audio.stopCry();
  EXPECT_EQ(music->gain, 1);
  audio.applyEngineOptions(table({{"musicVol", 3}, {"audioMode", "external_only"}}));
  EXPECT_EQ(music->gain, 0);

  Ref<Device::Playing> cries[3];  // two are heard at once, as when both sides send out a creature
  for (auto& cry : cries) {
    // A third cry takes the place of the oldest, so the first is silent and the two later ones go
    // on.
    audio.playCry(25);
    cry = device.sources.back();
  }
  EXPECT_FALSE(cries[0]->playing);
  EXPECT_TRUE(cries[1]->playing && cries[2]->playing);
  audio.stopCry();
  EXPECT_FALSE(cries[1]->playing || cries[2]->playing);
}

// Two map borders crossed within a second: a song that is still fading in fades out from the volume that it has reached.
TEST(Audio, AFadeOutStartsAtTheVolumeOfAnUnfinishedFadeIn) {
  Device device;
  Stage stage(&device);
  Audio& audio = *stage.audio;
  audio.fadeInBgm(TOWN_SONG, 8);
  stage.tick(32);
  // This refers to the source's own value, so it follows the fades. Speed 8 takes 128 steps, and
  // 32 of them reach 0.25.
  const double& gain = device.sources[0]->gain;
  EXPECT_NEAR(gain, .25, .001);
  // Speed 4 takes 64 steps from wherever the volume stands: after 32 of them 0.25 has become
  // 0.125. The next fade halves that in the same way, and its last 32 steps end the song.
  audio.fadeOutBgm(4);
  stage.tick(32);
  EXPECT_NEAR(gain, .125, .001);
  audio.fadeOutBgm(4);
  stage.tick(32);
  EXPECT_NEAR(gain, .0625, .001);
  stage.tick(32);
  EXPECT_FALSE(audio.currentSong());
}

TEST(Audio, APolicyDecidesForTheMap) {
  Device device;
  // The policy looks up the weather song to compare it with the one that plays, so the name has to
  // be one that the stage knows.
  Stage stage(&device, true, false, {.mapMusicPolicy = "dunlow", .legendaryWeatherSong = "MUS_SURF"});
  Audio& audio = *stage.audio;
  stage.header = TOWN_SONG;
  audio.playMapSong(BIKE_SONG, {.mapSong = BIKE_SONG});
  EXPECT_EQ(audio.currentSong()->id, TOWN_SONG) << "the map's header counts, not what the caller thinks";
  EXPECT_EQ(audio.mapSong(), TOWN_SONG);
  EXPECT_EQ(audio.tryFadeOutOldMapMusic("HOUSE", 1, 1), 0) << "the same song there";
  stage.header = OTHER_SONG;
  // Another song waits there, so the fade starts and its length comes back: speed 4 times 16
  // steps.
  EXPECT_EQ(audio.tryFadeOutOldMapMusic("HOUSE", 1, 1), 64);
  audio.mapLoadMusic({.music = BIKE_SONG, .seamless = true, .fromMapId = "TOWN", .mapId = "ROUTE"});
  EXPECT_EQ(audio.currentMapMusic(), OTHER_SONG);
  EXPECT_EQ(stage.ticksUntil([&] { return audio.currentSong() && audio.currentSong()->id == OTHER_SONG; }), 128);

  stage.header = 0x7FFF;  // needs a song that this edition lacks
  size_t lines = Logger::history().size();
  audio.mapLoadMusic({.music = BIKE_SONG});
  audio.mapLoadMusic({.music = BIKE_SONG});
  // The failed lookup leaves the music as it was, and the second load adds no further line to the
  // log.
  EXPECT_EQ(audio.currentSong()->id, OTHER_SONG);
  EXPECT_EQ(Logger::history().size(), std::min<size_t>(200, lines + 1));
}

TEST(Audio, RidesReplaceTheMapsSongWhereTheyMay) {
  Device device;
  Stage stage(&device);
  Audio& audio = *stage.audio;
  audio.mapLoadMusic({.music = TOWN_SONG});
  EXPECT_EQ(audio.mapSong(), TOWN_SONG);
  stage.section = 123;
  audio.startSurfMusic();
  // In this section both requests leave the town's song alone. The second argument of the next
  // call overrides that.
  audio.bikeMusic(true);
  EXPECT_EQ(audio.currentMapMusic(), TOWN_SONG);
  audio.bikeMusic(true, true);
  EXPECT_EQ(audio.currentMapMusic(), BIKE_SONG);
  EXPECT_EQ(audio.specialMapSong(), BIKE_SONG);
  audio.playFanfare(JINGLE);
  // The map's song changes while the fanfare sounds. It counts at once, and after the 90 steps of
  // the fanfare the new song must come back, not the bike's.
  audio.playMapSong(OTHER_SONG);
  EXPECT_EQ(audio.currentMapMusic(), OTHER_SONG);
  stage.tick(95);
  EXPECT_EQ(audio.currentSong()->id, OTHER_SONG);
  audio.bikeMusic(false);
  EXPECT_TRUE(audio.savedSong().isNone());
  // 0xFFFF is no song of its own, so the map keeps the one it had.
  audio.playMapSong(0xFFFF);
  EXPECT_EQ(audio.mapSong(), OTHER_SONG);
  EXPECT_EQ(audio.tryFadeOutOldMapMusic("X", 0, 0), std::nullopt);
  audio.endSession();
  EXPECT_FALSE(audio.isReady());
  EXPECT_TRUE(audio.playSong(TOWN_SONG));
  EXPECT_TRUE(audio.install(stage.files.reader(), "a"));
}

}  // namespace
}  // namespace gen3
