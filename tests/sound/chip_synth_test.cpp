// What events sound like, and what becomes of them as PCM.
#include "sound/chip_synth.hpp"

#include <gtest/gtest.h>

#include <thread>

#include "chip_synth_cartridge.hpp"

namespace sound {

// Samples in a sixtieth of a second at 44100 Hz.
constexpr int FRAME = 735;

// The channels' sum before the output stage: 0 and above.
static std::vector<double> voices(Cartridge& cartridge, int frames) {
  ChipSynth synth = memorySynth();
  auto engine = synth.newEngine(cartridge.ready(), cartridge.header).value();
  std::vector<double> samples(size_t(frames) * FRAME);
  // sum() returns how many samples it filled, which may be fewer than asked for, so the remainder
  // is requested until nothing is left.
  for (std::span<double> rest(samples); !rest.empty();) rest = rest.subspan(engine->sum(rest, {}));
  return samples;
}

// How many samples pass until the last that is not silent.
static int soundLength(const std::vector<double>& samples) {
  // Works because the voices are 0 or above before the output stage. With silence throughout, the
  // search ends at rend() and the length is 0.
  auto last = std::find_if(samples.rbegin(), samples.rend(), [](double value) { return value > 0; });
  return int(samples.rend() - last);
}

TEST(ChipSynth, VoicesChangeWithTheFrames) {
  using Look = int (*)(std::span<const double>);
  // Counts the rises from exactly 0. One that falls on the border between two frames is missed,
  // which is why the count may be off by one.
  Look periods = [](std::span<const double> frame) {
    int count = 0;
    for (size_t i = 1; i < frame.size(); ++i) count += frame[i] > 0 && frame[i - 1] == 0;
    return count;
  };
  Look percentHigh = [](std::span<const double> frame) {
    return int(100 * std::count_if(frame.begin(), frame.end(), [](double value) { return value > 0; }) / long(frame.size()));
  };
  // Brings the loudest sample back to the scale of 0 to 15, rounded: a wave at half its level has
  // 7.5 and reads as 8.
  Look level = [](std::span<const double> frame) { return int(*std::max_element(frame.begin(), frame.end()) * 15 + 0.5); };
  // Each number in frames is the look at one frame. For the vibrato, depth 15 splits into 8 up and
  // 7 down: from register 0x7F0 to 0x7F8 and 0x7E9, which sound 273 and 95 periods a frame. For
  // the duty, 0xE4 holds the values 3, 2, 1, 0, one for each frame, and then starts over.
  struct Case {
    const char* what;
    int number;
    std::vector<int> program;
    Look look;
    std::vector<int> frames;
  };
  // Register 0x7F0 sounds at 8192 Hz, 136 periods a frame.
  const Case CASES[] = {
      {"vibrato", 6, {0xEA, 2, 0xF1, 0x2F, 0xF0, 0xF0, 7, 0xFF}, periods, {136, 136, 136, 273, 273, 95, 95, 273, 273}},
      {"slide", 6, {0xEB, 0, 0x00, 0x27, 0xF0, 0xC0, 7, 0xFF}, periods, {34, 38, 42, 47, 55, 64, 78, 99}},
      {"no slide beside a sweep", 5, {0x10, 0x08, 0xEB, 0, 0x00, 0x27, 0xF0, 0xC0, 7, 0xFF}, periods, {34, 34, 34, 34, 34}},
      {"duty by frame", 6, {0xFC, 0xE4, 0x2F, 0xF0, 0xF0, 7, 0xFF}, percentHigh, {75, 50, 25, 12, 75, 50}},
      {"falling", 6, {0x2F, 0x82, 0xF0, 7, 0xFF}, level, {8, 8, 7, 7, 6, 6, 5, 5, 4, 4, 3, 3, 2, 2, 1, 0}},
      {"rising to the top", 6, {0x2F, 0xDB, 0xF0, 7, 0xFF}, level, {13, 13, 14, 14, 14, 15, 15, 15, 15, 15}},
      {"wave", 7, {0x2F, 0x00, 0xF0, 7, 0xFF}, level, {15, 15}},
      {"wave at half its level", 7, {0xD1, 0x20, 0x2F, 0, 0xF0, 7, 0xFF}, level, {8, 8}},
      {"a wave past the last", 7, {0xD1, 0x1F, 0x2F, 0, 0xF0, 7, 0xFF}, level, {5, 5}},
  };
  // Wave 15 lies behind the ten tables that the cartridge writes. Read as it stands, it would meet
  // the 0xFF filling and give level 15; the expected 5 shows that one of the steady tables is used
  // instead.
  for (const Case& c : CASES) {
    Cartridge cartridge;
    cartridge.channel(c.number, c.program);
    auto samples = voices(cartridge, int(c.frames.size()));
    for (size_t i = 0; i < c.frames.size(); ++i) {
      // Levels must match exactly, while counts and percentages may differ by one because a frame
      // does not hold a whole number of periods.
      EXPECT_NEAR(c.look(std::span(samples).subspan(i * FRAME, FRAME)), c.frames[i], c.look == level ? 0 : 1) << c.what << ", frame " << i;
    }
  }
}

TEST(ChipSynth, SoundsLastAsLongAsTheyShould) {
  struct Case {
    const char* what;
    int number;
    std::vector<int> program;
    int samples, within;
  };
  // A sweep with shift 1 adds half the register. 0x600 + 0x300 passes 0x7FF at once, so nothing
  // sounds; 0x400 + 0x200 stays below. With pace 1 the register becomes 0x600 after 1/128 s, 344.5
  // samples, and the sum that follows overflows right there. A tone fading from 8 by one each 1/64
  // s lasts 8/64 s, 5513 samples; the drum, from 10 by one each 3/64 s, lasts 20672.
  const Case CASES[] = {
      {"a sweep that overflows at once", 5, {0x10, 0x01, 0x2F, 0xF0, 0x00, 6, 0xFF}, 0, 0},
      {"a sweep that stands", 5, {0x10, 0x01, 0x2F, 0xF0, 0x00, 4, 0xFF}, 16 * FRAME, 200},
      {"a sweep that overflows with its second step", 5, {0x10, 0x11, 0x2F, 0xF0, 0x00, 4, 0xFF}, 345, 1},
      {"only the first effect channel sweeps", 6, {0x10, 0x01, 0x2F, 0xF0, 0x00, 6, 0xFF}, 16 * FRAME, 200},
      {"a tone that fades", 6, {0x2F, 0x81, 0xF0, 7, 0xFF}, 5513, 8},
      {"noise that stands still", 8, {0x2F, 0xF0, 0xE0, 0xFF}, 0, 0},
      {"a drum rings on after its channel", 4, {0xD1, 0x30, 0xFF}, 20672, 20},
      {"a drum rings through rests only", 4, {0xD1, 0x30, 0xC1, 0xC1, 0xFF}, 5 * FRAME, 20},
      {"the next drum cuts it", 4, {0xD1, 0x30, 0x40, 0xFF}, FRAME, 20},
  };
  for (const Case& c : CASES) {
    Cartridge cartridge;
    // Drum 3 is a header for the noise channel, 0x07, that points to the program put just before.
    // Drum 4 has no header, yet its note must still cut the one that rings.
    int drum = cartridge.put({0x20, 0xA3, 0x00, 0xFF});
    cartridge.banks.noiseHeaders[1][3] = {Cartridge::BANK, cartridge.put({0x07, drum & 0xFF, drum >> 8})};
    cartridge.channel(c.number, c.program);
    EXPECT_NEAR(soundLength(voices(cartridge, 60)), c.samples, c.within) << c.what;
  }
}

// Everything that moves, on four channels that read on at different samples and share tempo and pan.
static Cartridge busy(int generation) {
  Cartridge cartridge(generation);
  int drum = cartridge.put({0x21, 0xC1, 0x33, 0x20, 0x82, 0x4B, 0xFF});
  cartridge.banks.noiseHeaders[1][3] = {Cartridge::BANK, cartridge.put({0x07, drum & 0xFF, drum >> 8})};
  // A kit is a list of addresses, one for each note. Entry 0 is empty, so the notes below use
  // entries 1 and 2.
  int kit = cartridge.put({0, 0, drum & 0xFF, drum >> 8, drum & 0xFF, drum >> 8});
  cartridge.banks.drumkits = {Cartridge::BANK, cartridge.put({kit & 0xFF, kit >> 8})};
  if (generation == 1) {
    cartridge.channel(1,
                      {0xED, 0, 0x61, 0xEA, 3, 0x52, 0xFC, 0x1B, 0xDB, 0xC3, 0x45, 0xEB, 2, 0x37, 0x9A, 0xED, 0, 0x83, 0xFE, 0, LOW, HIGH});
    cartridge.channel(2, {0xD9, 0xA9, 0x74, 0xEE, 0xDB, 0x22, 0xEE, 0xFF, 0xFE, 0, LOW, HIGH});
    cartridge.channel(3, {0xD7, 0x12, 0x08, 0xC2, 0xFE, 0, LOW, HIGH});
    cartridge.channel(4, {0xD6, 0x33, 0xC2, 0x31, 0xFE, 0, LOW, HIGH});
  } else {
    cartridge.channel(1, {0xDA, 0, 0x71, 0xEF, 0xF0, 0xE1, 3, 0x52, 0xDE, 0x1B, 0xD8, 7, 0xC3, 0x45, 0xE9, 0x05, 0x72, 0xFD, 0, LOW, HIGH});
    cartridge.channel(2, {0xEF, 0x0F, 0xD8, 5, 0xA9, 0x74, 0x22, 0xFD, 0, LOW, HIGH});
    cartridge.channel(3, {0xD8, 9, 0x12, 0x18, 0x02, 0xFD, 0, LOW, HIGH});
    // 0xE3 switches drum mode over and reads a kit number only when it goes on. The second 0xE3
    // turns it off before the loop; without it, the next pass would switch off at the start and
    // take the kit number 0 for a note.
    cartridge.channel(4, {0xE3, 0, 0xD8, 6, 0x23, 0x02, 0xE3, 0xFD, 0, LOW, HIGH});
  }
  return cartridge;
}

TEST(ChipSynth, StretchesEqualSingleSamples) {
  for (int generation : {1, 2}) {
    for (bool stereo : {false, true}) {
      Cartridge cartridge = busy(generation);
      ChipSynth synth = memorySynth();
      synth.setStereo(stereo);
      auto whole = synth.newEngine(cartridge.ready(), cartridge.header).value();
      auto single = synth.newEngine(cartridge.ready(), cartridge.header).value();
      // Called for one engine only: since both must give equal samples, calling it before the
      // first render may not change anything.
      ChipSynth::applyStereo(*whole);
      host::SoundData expected = synth.newBuffer(70000), data = synth.newBuffer(70000);
      // Rendering one sample at a time is the yardstick, since no change within a channel can be
      // skipped in so short a stretch. An engine moves on as it renders, so each way needs its
      // own.
      for (size_t i = 0; i < expected.frames(); ++i) ASSERT_TRUE(synth.renderInto(*single, expected, i, 1));
      ASSERT_TRUE(synth.renderInto(*whole, data, 0, 8192));
      // The count goes beyond the buffer on purpose: only the 70000 − 8192 samples that are left
      // are rendered.
      ASSERT_TRUE(synth.renderInto(*whole, data, 8192, 70000));
      EXPECT_EQ(data.samples, expected.samples) << generation << stereo;
      int different = 0;
      for (size_t i = 0; i < data.frames(); ++i) different += data.samples[2 * i] != data.samples[2 * i + 1];
      // The pan in the generation 1 programs is heard whatever the setting, that of generation 2
      // only in stereo.
      EXPECT_EQ(different > 1000, generation == 1 || stereo);
    }
  }
}

TEST(ChipSynth, ANoteOfOneSideIsThereFromItsFirstSample) {
  Cartridge cartridge(2);
  // 0xE4 with 0xF0 leaves the left side only. The pan is read together with the first note and
  // must take hold before sample 0, or the right side would start with a click.
  cartridge.channel(1, {0xE4, 0xF0, 0x1F, 0xFF});
  ChipSynth synth = memorySynth();
  auto engine = synth.newEngine(cartridge.ready(), cartridge.header).value();
  host::SoundData data = synth.soundData(*engine, 400).value();
  int heard = 0;
  for (size_t i = 0; i < data.frames(); ++i) {
    heard += data.samples[2 * i] != 0;
    ASSERT_EQ(data.samples[2 * i + 1], 0) << i;
  }
  EXPECT_GT(heard, 100);
}

TEST(ChipSynth, EveryThreadHasItsOwn) {
  Cartridge cartridge = busy(1);
  // ready() replaces the shared bytes, so it is called once, before the threads start; both then
  // only read the banks. Each thread builds its own synth and engine.
  const SoundBanks& banks = cartridge.ready();
  auto play = [&](int rate) {
    ChipSynth synth = memorySynth();
    synth.setSampleRate(rate);
    auto engine = synth.newEngine(banks, cartridge.header).value();
    return synth.soundData(*engine, 100000)->samples;
  };
  std::vector<int16_t> there;
  std::thread other([&] { there = play(22050); });
  auto here = play(44100);
  other.join();
  // The runs made at the same time are compared with runs made alone afterwards. `there` may be
  // read only after the join.
  EXPECT_EQ(here, play(44100));
  EXPECT_EQ(there, play(22050));
}

TEST(ChipSynth, OutputStage) {
  Cartridge cartridge;
  cartridge.channel(3, {0xDF, 0x1F, 0x0F, 0xFE, 0, LOW, HIGH});  // a steady third of the full level
  ChipSynth synth = memorySynth();
  auto engine = synth.newEngine(cartridge.ready(), cartridge.header).value();
  // One output channel, so samples[0] and samples[1] follow each other in time. A level that does
  // not move is drawn back to 0 by the output stage, well within these 40000 samples.
  auto data = synth.soundData(*engine, 40000, 1).value();
  EXPECT_EQ(data.samples[0], 4368);
  EXPECT_EQ(data.samples[1], 5225);
  EXPECT_EQ(data.samples.back(), 0);
  // The same engine goes on, so each change of volume is a jump from the level before. Up by 40
  // times hits the upper limit; the fall to 0 swings below the middle and stops at −32767, not
  // −32768.
  synth.setChannelVolume(3, 40);
  data = synth.soundData(*engine, 4000, 1).value();
  EXPECT_EQ(*std::max_element(data.samples.begin(), data.samples.end()), 32767);
  synth.setChannelVolume(3, 0);
  data = synth.soundData(*engine, 4000, 1).value();
  EXPECT_EQ(*std::min_element(data.samples.begin(), data.samples.end()), -32767);
}

TEST(ChipSynth, Effects) {
  ChipSynth synth = memorySynth();
  auto render = [&](std::vector<int> program) {
    Cartridge cartridge;
    cartridge.channel(5, std::move(program));
    return synth.renderEffectData(cartridge.ready(), cartridge.header);
  };
  auto two = render({0x20, 0xF0, 0, 7, 0x20, 0xF0, 0, 6, 0xFF}).value();
  ASSERT_TRUE(two);
  // The effect gets one sample beyond its two frames.
  EXPECT_EQ(two->frames(), size_t(2 * FRAME + 1));
  for (size_t i = 0; i < two->frames(); ++i) ASSERT_EQ(two->samples[2 * i], two->samples[2 * i + 1]);
  // An effect that makes no sound is no failure: the result holds a null pointer.
  EXPECT_FALSE(render({0xFF}).value());
  // Loops in loops outlast every effect.
  EXPECT_EQ(render({0x2F, 0xF0, 0, 7, 0xFE, 255, LOW, HIGH, 0xFF}).value()->frames(), size_t(12 * 44100));

  Cartridge cartridge;
  cartridge.channel(5, {0x21, 0xF0, 0, 7, 0x21, 0xF0, 0, 7, 0x21, 0xF0, 0, 7, 0xFF});
  cartridge.channel(8, {0x20, 0xF0, 0, 0xFF});
  // Lengths are counted in frames, not samples, and for each channel on its own: three notes of
  // two frames make 6.
  EXPECT_EQ(synth.effectChannelFrames(cartridge.ready(), cartridge.header).value(), (std::map<int, double>{{5, 6}, {8, 1}}));
}

TEST(ChipSynth, AFailureEndsItsChannelOnly) {
  Cartridge cartridge;
  // The second command, 0x30, stands at 0x400C + 3 = 0x400F, the address in the message. The first
  // noise alone lasts 735 samples, yet the error comes within the first 100, so the drum's program
  // is read ahead when it starts.
  int drum = cartridge.put({0x20, 0xF0, 0x00, 0x30, 0xF0, 0x00});
  cartridge.banks.noiseHeaders[1][0] = {Cartridge::BANK, cartridge.put({0x07, drum & 0xFF, drum >> 8})};
  cartridge.channel(4, {0xD1, 0x00, 0xFF});
  cartridge.channel(1, {0xD1, 0xF0, 0x0F, 0xFF});
  ChipSynth synth = memorySynth();
  auto engine = synth.newEngine(cartridge.ready(), cartridge.header).value();
  EXPECT_EQ(synth.soundData(*engine, 100).error(), "unsupported drum command 30 at 02:400F");
  // The failed call does not spoil the engine: the drum channel is over, and channel 1 plays its
  // 16 frames, 11760 samples, to the end.
  auto rest = synth.soundData(*engine, 20000);
  ASSERT_TRUE(rest);
  EXPECT_GT(*std::max_element(rest->samples.begin(), rest->samples.end()), 1000);
  EXPECT_TRUE(ChipSynth::finished(*engine));
}

TEST(ChipSynth, SettingsKeepTheirRange) {
  ChipSynth synth = memorySynth();
  EXPECT_EQ(synth.setSampleRate(7000), 8000);
  EXPECT_EQ(synth.setSampleRate(96000), 48000);
  EXPECT_EQ(synth.setSampleRate(22050.9), 22050);
  // What is not a number changes nothing, so the rate set before stays.
  EXPECT_EQ(synth.setSampleRate(std::nan("")), 22050);
  EXPECT_EQ(ChipSynth::rateFrom("22050.7"), 22050);
  // rateFrom() refuses what setSampleRate() would bring into range, and the whole text has to be a
  // number.
  for (const char* text : {"", "7999", "48001", "fast", "44100 Hz", "nan"}) EXPECT_FALSE(ChipSynth::rateFrom(text)) << text;
  synth.setChannelVolume(5, 0.5);
  synth.setChannelVolume(2, -1);
  synth.setChannelPitch(3, std::nan(""));
  synth.setChannelPitch(4, 1e300);  // would keep the noise register busy for years
  // Channel 5 does not exist and is ignored. A volume below 0 becomes 0.
  EXPECT_EQ(synth.getChannelVolumes(), (ChipSynth::Scales{1, 0, 1, 1}));
  // A pitch that is not a number becomes 0, and one that is too high is held at 64.
  EXPECT_EQ(synth.getChannelPitches(), (ChipSynth::Scales{1, 1, 0, 64}));
}

}  // namespace sound
