// Songs as samples: what the numbers of a row mean, and that the samples do not depend on the size of the rendered pieces.
#include <gtest/gtest.h>

#include <numbers>

#include "base/logger.hpp"
#include "gen3/audio/m4a_sample.hpp"
#include "pack_fixture.hpp"
#include "practice/imported.hpp"

namespace gen3::m4a {
namespace {

using tests::list;
using tests::row;
using tests::SoundFiles;
using tests::table;
using tests::Value;

// Renders small songs, built row by row in memory, and checks pitch, loudness, timing and exact
// samples. `play` starts a song in a fresh `Slot` and bakes it for at most `seconds`, which
// replaces any `maxSec` in the options; `loudest` and `pitch` then measure the wave. Other tests
// render the same song in pieces, or through a `Worker` stepped by hand, and compare with one
// unbroken render. The last test does the measuring on the packs of the practice editions.
Raw play(const SoundFiles& files, int id, double seconds, BakeOptions options = {}) {
  Slot slot;
  EXPECT_TRUE(start(files.pack(), slot, id));
  options.maxSec = seconds;
  return bakeSlot(slot, options);
}

float loudest(const std::vector<float>& wave, size_t from, size_t to) {
  float most = 0;
  // The end is clamped to the wave, and an empty range gives 0. A check for silence therefore
  // means something only where samples exist, which the tests make sure of by the length.
  for (size_t i = from; i < std::min(to, wave.size()); ++i) most = std::max(most, std::abs(wave[i]));
  return most;
}

// How often a wave crosses zero upwards in a second.
int pitch(const std::vector<float>& wave, size_t from = 0) {
  int periods = 0;
  // The loop covers one second, so the count is the pitch in hertz. The wave must hold `from` plus
  // a full second.
  for (size_t i = from + 1; i < from + SAMPLE_RATE; ++i) periods += wave[i - 1] < 0 && wave[i] >= 0;
  return periods;
}

TEST(M4aPlayer, NotesBeginOnTheirFrame) {
  SoundFiles files;
  files.song(1, tests::square(), tests::twoNotes());
  Raw raw = play(files, 1, 9, {.stopOnGoto = true, .loopBody = true});
  EXPECT_EQ(raw.left.size(), 44100u);
  EXPECT_EQ(raw.loopStart, 0u);
  // With 918 frames a tick, the first note is over 400 frames after tick 20. From there the wave
  // is exactly silent until the second note on frame 22050.
  EXPECT_EQ(loudest(raw.left, 20 * 918 + 400, 22050), 0);
  EXPECT_GT(loudest(raw.left, 22050, 22150), 0);

  // At 140 a tick is 787.5 frames: the halves add up. A new tempo starts counting afresh; an intro stands before the loop.
  files.song(2, tests::square(),
             list({list({row(0, "tempo", {140}), row(0, "voice", {1}), row(3, "tempo", {140}), row(1, "note", {60, 127, 1}),
                         row(2, "note", {60, 127, 1}), row(2, "loop", {5})})}));
  // Three ticks are 2362.5 frames, cut to 2362; the second tempo row drops the half, so the next
  // tick ends at 2362 + 787, not at 3150. The loop goes back to the fifth row including that row's
  // wait of 2 ticks. One pass is thus 2 + 2 ticks, 1575 frames each, and begins at tick 4.
  raw = play(files, 2, 9, {.stopOnGoto = true, .loopBody = true});
  EXPECT_EQ(raw.loopStart, 2362u + 787);
  EXPECT_EQ(raw.left.size(), 2362u + 787 + 1575 + 1575);
  EXPECT_EQ(loudest(raw.left, 0, 2362 + 787), 0);
  EXPECT_GT(loudest(raw.left, 2362 + 787, 2362 + 787 + 9), 0);
}

TEST(M4aPlayer, KeysHaveTheirPitchAndSidesTheirShare) {
  std::string sine;
  // One period is 80 samples, so at 8000 a second key 60 sounds at 100 hertz. Key 84 is two
  // octaves higher, 400, and a bend of -12 halves it to 50.
  for (int i = 0; i < 80; ++i) sine += char(std::lround(std::sin(i * std::numbers::pi / 40) * 127));
  SoundFiles files;
  files.samples = sine;
  files.index->set("samples", table({{"1", table({{"freq", 8000}, {"offset", 0}, {"length", 80}, {"loop", 0}})}}));
  auto voices = list({table({{"type", "square"}, {"duty", 1}}), table({{"type", "sample"}, {"sample", 1}})});
  struct Case {
    int voice, key;
    double bend;
    int pan, hertz;
  } cases[] = {{1, 69, 0, 0, 440}, {1, 81, 0, 63, 880},  {1, 69, 12, -64, 880},
               {2, 60, 0, 0, 100}, {2, 84, 0, -32, 400}, {2, 60, -12, 0, 50}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.key);
    files.song(1, voices,
               list({list({row(0, "voice", {c.voice}), row(0, "pan", {c.pan}), row(0, "bend", {c.bend}), row(0, "volume", {64}),
                           row(0, "note", {c.key, 127, 200}), row(0, "end")})}));
    Raw raw = play(files, 1, 1.5);
    // A positive pan favours the right side. The favoured side keeps its full level and the other
    // loses in proportion: half at -32, everything at -64.
    const auto& clear = c.pan > 0 ? raw.right : raw.left;
    EXPECT_NEAR(pitch(clear, 2000), c.hertz, 1);
    float full = loudest(clear, 2000, 40000), other = loudest(c.pan > 0 ? raw.left : raw.right, 2000, 40000);
    // Volume 64 of 127, times a quarter for one voice, times the peak of the wave itself: 0.75 for
    // this square, 127 / 128 for the sine.
    EXPECT_NEAR(full, 64 / 127.0 / 4 * (c.voice == 1 ? 0.75 : 127 / 128.0), 0.001);
    EXPECT_NEAR(other, full * (1 - std::abs(c.pan) / 64.0), 0.001);
  }
}

TEST(M4aPlayer, EnvelopesFollowTheirNumbersWithoutAClick) {
  SoundFiles files;
  files.samples = std::string(64, 127);  // a constant sample: only the envelope is heard
  files.index->set("samples", table({{"1", table({{"freq", 8000}, {"offset", 0}, {"length", 64}, {"loop", 0}})}}));
  auto voice = table({{"type", "sample"}, {"sample", 1}, {"attack", 100}, {"decay", 128}, {"sustain", 51}, {"release", 128}});
  files.song(1, list({voice}), list({list({row(0, "tempo", {150}), row(0, "voice", {1}), row(0, "note", {60, 127, 10}), row(10, "end")})}));
  Raw raw = play(files, 1, 9);
  const double full = 127 / 128.0 / 4;
  // Attack adds 100 a tick up to 255. Decay 128 halves the level, 127.5 then 63.75, until sustain
  // holds it at 51. After the note's 10 ticks, release 128 halves it again down to 1.59375, and
  // then it ends.
  double level[] = {100, 200, 255, 127.5, 63.75, 51, 51, 51, 51, 51, 25.5, 12.75, 6.375, 3.1875, 1.59375, 0};
  for (int step = 0; step < 15; ++step)  // a tick is a sixtieth of a second here
    EXPECT_NEAR(raw.left[size_t(step) * 735 + 700], full * level[step] / 255, 0.001) << step;
  EXPECT_EQ(raw.left.size(), 15u * 735 + 88) << "ends with its last sound";
  // The fall from 255 to 127.5 is half of `full`. Done within one frame it would click, so
  // neighbouring samples may differ by less than a hundredth.
  for (size_t i = 1; i < raw.left.size(); ++i) ASSERT_LT(std::abs(raw.left[i] - raw.left[i - 1]), full / 100) << i;

  // A note that rings for ever is cut after four seconds.
  voice->set("release", 255);
  files.song(2, list({voice}), list({list({row(0, "voice", {1}), row(0, "note", {60, 127, 10}), row(0, "end")})}));
  raw = play(files, 2, 9);
  EXPECT_EQ(raw.left.size(), 4u * SAMPLE_RATE);
  EXPECT_LT(std::abs(raw.left.back()), 0.0001);

  // Seventeen notes for sixteen voices: the one that is cut off fades out, too.
  auto rows = list({row(0, "voice", {1}), row(0, "volume", {20})});
  voice->set("attack", 1);
  // Sixteen notes start together and 24 more follow, three ticks apart, each taking a voice that
  // still sounds. With attack 1 a new note rises slowly, so a jump in the wave could only come
  // from the voice cut off.
  for (int i = 0; i < 40; ++i) rows->append(row(i < 16 ? 0 : 3, "note", {60, 127, 500}));
  rows->append(row(3, "end"));
  files.song(2, list({voice}), list({rows}));
  raw = play(files, 2, 1.5);
  for (size_t i = 1; i < raw.left.size(); ++i) ASSERT_LT(std::abs(raw.left[i] - raw.left[i - 1]), full / 50) << i;
}

TEST(M4aPlayer, DamagedSongsPlayWhatIsLeft) {
  SoundFiles files;
  files.samples = "abc";
  // Sample 1 begins at the last of three bytes and claims two; sample 2 has a length that fits no
  // integer.
  files.index->set("samples", table({{"1", table({{"freq", 8000}, {"offset", 2}, {"length", 2}})}, {"2", table({{"length", 1e300}})}}));
  // An unknown type and a bare number stand where voices belong. Voice 4 is sound, and it alone
  // has to be heard below.
  auto voices = list({table({{"type", "sample"}, {"sample", 1}}), table({{"type", "flute"}}), 7, tests::square()[1]});
  // The second track loops onto itself without any wait. Rendering must still end, although no
  // time passes there.
  files.song(1, voices,
             list({list({row(0, "voice", {1}), row(0, "note", {60, 100, 5}), row(-5, "shout"), row(0, "voice", {99}), row(0, "loop", {1e9}),
                         row(0, "tempo", {"fast"}), row(0, "voice", {4}), row(0, "note", {1e9, -3, 0}), row(0, "note", {60, 127, 5}), 5,
                         row(5, "end")}),
                   list({row(0, "loop", {1})}), 3}));
  files.song(2, voices, "tracks");
  size_t lines = Logger::history().size();
  auto pack = files.pack();
  EXPECT_EQ(Logger::history().size(), std::min<size_t>(200, lines + 3)) << "one line a song, one for the samples";
  Raw raw = play(files, 1, 60);
  EXPECT_GT(loudest(raw.left, 0, 2000), 0.1);
  EXPECT_LT(raw.left.size(), 5u * SAMPLE_RATE);
  Slot slot;
  EXPECT_FALSE(start(pack, slot, 2));
  EXPECT_FALSE(start(pack, slot, 3));

  EXPECT_EQ(loadPack([](const std::string&) -> Result<std::string> { return fail("gone"); }, "x").error(), "no x/index.tdat");
  auto bad = loadPack([](const std::string&) -> Result<std::string> { return "return {"; }, "x");
  EXPECT_TRUE(bad.error().starts_with("bad x/index.tdat: ")) << bad.error();
}

// A song that uses every feature, to be rendered in pieces of any size.
SoundFiles rich() {
  SoundFiles files;
  for (int i = 0; i < 300; ++i) files.samples += char(i * i);
  files.index->set("samples", table({{"1", table({{"freq", 9000}, {"offset", 0}, {"length", 300}, {"loop", 111}})}}));
  auto voices =
      list({table({{"type", "sample"}, {"sample", 1}, {"decay", 250}, {"sustain", 90}, {"release", 200}}),
            table({{"type", "square"}, {"duty", 0}}), table({{"type", "noise"}}), table({{"type", "wave"}, {"wave", list({15, 9, 3})}})});
  // Tracks of different lengths repeat at different times, and at tempo 133 a tick is no whole
  // number of frames. The fraction has to carry over from piece to piece. The loop returns to the
  // first note and leaves tempo, voice and pan behind.
  auto track = [&](int voice, int length) {
    return list({row(0, "tempo", {133}), row(0, "voice", {voice}), row(0, "pan", {voice * 9 - 30}),
                 row(0, "note", {50 + voice * 7, 100, length}), row(length - 1, "bend", {0.5}), row(1, "note", {62, 90, 3}),
                 row(length, "loop", {4})});
  };
  files.song(1, voices, list({track(1, 7), track(2, 5), track(3, 3), track(4, 11)}), {{"reverb", 60}});
  return files;
}

TEST(M4aPlayer, TheSameSamplesInAnyPieces) {
  auto pack = rich().pack();
  std::vector<int16_t> whole;
  for (size_t piece : {44100, 1, 735, 1024}) {
    Slot slot;
    ASSERT_TRUE(start(pack, slot, 1));
    std::vector<int16_t> samples;
    while (samples.size() < 2 * 44100) {
      // The last piece is shortened so that each run holds 44100 frames. The first run, in one
      // piece, is the measure for the others.
      auto data = renderBuffered(slot, std::min(piece, 44100 - samples.size() / 2));
      samples.insert(samples.end(), data.samples.begin(), data.samples.end());
    }
    if (whole.empty()) whole = samples;
    EXPECT_TRUE(samples == whole) << piece;
  }
}

TEST(M4aWorker, ResumesAtTheSameSampleAfterAPause) {
  auto pack = rich().pack();
  Slot slot;
  start(pack, slot, 1);
  auto whole = renderBuffered(slot, 6 * SAMPLE_RATE).samples;
  // The places include the very start and 130001, an odd frame that does not fall on the edge of a
  // buffer.
  for (int64_t at : {0, 100, 22050, 100000, 130001}) {
    SCOPED_TRACE(at);
    Channels channels;
    Worker worker(channels);
    channels.commands.push(InstallPack{pack});
    channels.commands.push(PlaySong{1, 7});
    // The worker gets at least 40000 frames ahead of the place where the listener will stop. Its
    // buffers must follow one another without a gap.
    for (int64_t done = 0; done < at + 40000;) {  // so far ahead
      ASSERT_TRUE(worker.step());
      auto buffer = channels.out.pop();
      ASSERT_EQ(buffer->at, done);
      done += int64_t(buffer->data.frames());
    }
    // The worker goes back to `at` and drops what it rendered beyond. The new epoch, 8 after 7,
    // marks the buffers made from here on, and `step` has nothing to do until `Resume`.
    channels.commands.push(StopAt{at, 8});
    EXPECT_FALSE(worker.step());
    channels.commands.push(Resume{});
    for (int i = 0; i < 30; ++i) {
      ASSERT_TRUE(worker.step());
      auto buffer = channels.out.pop();
      EXPECT_EQ(std::tuple(buffer->at, buffer->epoch, buffer->songNumber), std::tuple(at + i * BUFFER_SAMPLES, 8, 1));
      EXPECT_TRUE(std::ranges::equal(buffer->data.samples, std::span(whole).subspan(size_t(buffer->at) * 2, BUFFER_SAMPLES * 2)));
    }
  }
}

TEST(M4aSample, CriesAreCutSpedUpAndTurned) {
  std::vector<float> samples(8000);
  // The sample climbs from 0 to 1, so its ends tell what was done: mode 4 starts at 1 and is
  // turned round, while a mode that ends at 0 has faded out. The unknown mode 99 gives the same as
  // 0.
  for (size_t i = 0; i < samples.size(); ++i) samples[i] = float(i) / 8000;
  struct Case {
    int mode, frames;
    double first, last;
  } cases[] = {{0, 60, 0, 1}, {1, 20, 0, 0}, {3, 50, 0, 0}, {4, 25, 1, 0}, {5, 75, 0, 1}, {99, 60, 0, 1}};
  for (const Case& c : cases) {
    auto cry = renderCry(samples, 8000, cryParams(c.mode), {.mono = true});
    ASSERT_TRUE(cry);
    EXPECT_EQ(cry->frames, c.frames) << c.mode;
    EXPECT_NEAR(cry->data.samples.front() / 32767.0, c.first, 0.01) << c.mode;
    EXPECT_NEAR(cry->data.samples[cry->data.samples.size() - 10] / 32767.0, c.last, 0.01) << c.mode;
  }
  // Three bytes from offset 1 run past the end of the data, and a loop that starts at the length
  // has nothing to repeat.
  EXPECT_FALSE(loadPcm("abc", {8000, 1, 3, {}}));
  EXPECT_FALSE(loadPcm("abc", {8000, 0, 3, 3}));
}

// The songs of the practice editions: each sounds, stays below full scale, and all its tracks repeat together.
TEST(M4aPlayer, EverySongOfThePracticeEditionsIsClean) {
  std::vector<size_t> known;  // both editions share tunes
  for (std::string edition : {"brakken", "torvane"}) {
    const auto& files = practice::importedFiles(edition).files;
    auto pack = loadPack(
        [&](const std::string& path) -> Result<std::string> {
          auto at = files.find(edition + "/" + path);
          if (at == files.end()) return fail("no file");
          return at->second;
        },
        "data/generated/gba/audio");
    ASSERT_TRUE(pack) << pack.error();
    EXPECT_GT((*pack)->songs.size(), 60u);
    for (const auto& [id, song] : (*pack)->songs) {
      SCOPED_TRACE(edition + " " + std::to_string(id));
      std::string rows;
      std::vector<int> passes;
      for (const auto& track : song.tracks) {
        int at = 0;
        std::vector<int> when;
        for (const Row& row : track) {
          when.push_back(at += row.wait);
          rows += std::to_string(int(row.kind)) + " " + std::to_string(row.value) + " " + std::to_string(row.wait) + ",";
          // `when` holds the tick of each row, and a pass includes the wait of the row it returns
          // to. A target at tick 6 with wait 2 and a loop at tick 8 give 8 - 6 + 2 = 4.
          if (row.kind == Row::Kind::Loop) passes.push_back(at - when[size_t(row.value)] + track[size_t(row.value)].wait);
        }
      }
      EXPECT_TRUE(std::ranges::all_of(passes, [&](int pass) { return pass == passes[0]; }));
      size_t hash = std::hash<std::string>()(rows);
      // A tune already rendered is skipped here, after its loops were checked.
      if (std::ranges::find(known, hash) != known.end()) continue;
      known.push_back(hash);
      Slot slot;
      ASSERT_TRUE(start(*pack, slot, id));
      Raw raw = bakeSlot(slot, {.maxSec = 3, .stopOnGoto = true});
      float most = std::max(loudest(raw.left, 0, raw.left.size()), loudest(raw.right, 0, raw.right.size()));
      EXPECT_GT(most, 0.05);
      EXPECT_LT(most, 0.999);
    }
    for (const auto& [species, cry] : (*pack)->index.cryIds) EXPECT_TRUE((*pack)->cry(species)) << species;
  }
}

}  // namespace
}  // namespace gen3::m4a
