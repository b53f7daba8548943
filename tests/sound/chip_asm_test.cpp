/*
 * Assembles songs and effects from table text and checks three things: the bytes and channel
 * addresses that come out, the message for a faulty record, and the sound itself. A record goes
 * through read() into ChipAsm, which gives back either a value with a "chip" part or an error. The
 * last test carries that value on through SoundHeader into a synth whose file reader fails, so
 * whatever is heard must come from the record alone.
 */
#include "sound/chip_asm.hpp"

#include <gtest/gtest.h>

#include "base/digests.hpp"
#include "base/save_serializer.hpp"
#include "base/table.hpp"
#include "chip_synth_cartridge.hpp"

namespace sound {

// Records as the data text of a mod has them, with single quotes.
static Value read(std::string text) {
  // The swap hits every single quote, so a string inside a record cannot contain an apostrophe: it
  // would close the string early.
  std::replace(text.begin(), text.end(), '\'', '"');
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  auto value = SaveSerializer::decode("return " + text, limits);
  // A text that does not decode marks the test as failed but does not stop it; the caller goes on
  // with an empty Value and may report a second mismatch.
  EXPECT_TRUE(value) << text << ": " << value.error();
  return value ? Value(*value) : Value();
}

TEST(ChipAsm, EventsBecomeBytes) {
  // The expected text is the blob in hex, then number:address for each channel; null skips that
  // kind. Songs number their channels from 1 and effects from 5, so hw = 4 gives 4:4000 and
  // 8:4000.
  struct Case {
    const char *record, *song, *sfx;
  };
  // Addresses count from 0x4000 and are stored low byte first. In the second record ret is the
  // single byte ff. Channel 2 starts at 4001 with fe 00 01 40, an endless loop that needs no ff
  // behind it; channel 3, at 4005, loops twice and does get one. A tempo goes in front of the
  // program as event 0, which is why "to = 1" in the third record points to 4003, just behind ed
  // 00 a0.
  const Case CASES[] = {
      {"{tempo = 0x100, channels = {{}}}", "ed0100ff 1:4000", "ff 5:4000"},
      {"{channels = {{program = {{ret = true}}}, {program = {{loop = {to = 1}}}}, {program = {{loop = {to = 1, count = 2}}}}}}",
       "fffe000140fe020540ff 1:4000 2:4001 3:4005", nullptr},
      {"{tempo = 160, channels = {{program = {{note = 'C#', len = 16}, {pitch = 11}, {loop = {to = 1}}}}}}", "ed00a01fb0fe000340 1:4000",
       nullptr},
      {"{channels = {{hw = 4, program = {{drum = 10, len = 2}, {drum = 11}, {notetype = {speed = 6}}}}}}", "a1b00bd6ff 4:4000",
       "a1b00bd6ff 8:4000"},
      {"{channels = {{hw = 3, program = {{notetype = {waveLevel = 2, waveInstrument = 5}}}}}}", "dc25ff 3:4000", nullptr},
      {"{channels = {{program = {{notetype = {speed = 1, volume = 9, fade = -3}}, {octave = 8}, {octave = 1}, {rest = true}, {rest = true, "
       "len = 4}, {rest = 4}, {label = 'x', note = 'C'}, {duty = 3}, {pan = 0x12}}}}}",
       "d19be0e7c0c3c3ec03ee12ff 1:4000", nullptr},
      {"{channels = {{program = {{dutyPattern = {3, 0, 1, 2}}, {perfectPitch = true}, {vibrato = {delay = 8, depth = 2, rate = 3}}, {slide "
       "= "
       "{len = 1, octave = 5, note = 'A'}}, {tempo = 0x1234}, {executeMusic = true}}}}}",
       "fcc6e8ea0823eb0139ed1234f8ff 1:4000", nullptr},
      {"{channels = {{program = {{squareNote = {len = 3, volume = 15, fade = 1, frequency = 0x7A5}}, {pitchSweep = {pace = 2, shift = 3, "
       "subtract "
       "= true}}}}, {hw = 4, program = {{noiseNote = {volume = 4, parameter = 0x33}}}}}}",
       nullptr, "22f1a507102bff204033ff 5:4000 8:4007"},
      {"{channels = {{program = {{call = 'tail'}, {call = 'a'}}, subroutines = {tail = {{label = 'x'}, {rest = 1}, {loop = {to = 2, count "
       "= 2}}, "
       "{ret = true}}, a = {{loop = {to = 'x'}}}}}}}",
       "fd0b40fd0740fffe000b40c0fe020b40ff 1:4000", nullptr},
  };
  for (const Case& c : CASES) {
    for (bool song : {true, false}) {
      const char* expected = song ? c.song : c.sfx;
      if (!expected) continue;
      auto made = song ? ChipAsm::song(read(c.record)) : ChipAsm::sfx(read(c.record));
      ASSERT_TRUE(made) << c.record << ": " << made.error();
      Value chip = (*made)["chip"];
      std::string text = hexText(chip["blob"].text());
      // Channel entries count from 1, and the first missing one ends the walk.
      for (int i = 1; !chip["channels"][i].isNone(); ++i) {
        char entry[20];
        std::snprintf(entry, sizeof entry, " %d:%x", chip["channels"][i]["number"].whole(), chip["channels"][i]["address"].whole());
        text += entry;
      }
      EXPECT_EQ(text, expected) << c.record;
    }
  }
}

TEST(ChipAsm, MistakesAreToldWithTheirPlace) {
  // Events are counted from 1 within their program or subroutine. Event 0 is the song's tempo, so
  // a bad tempo is told as a mistake of channel 1 although it stands outside of it.
  const std::pair<const char*, const char*> CASES[] = {
      {"{channels = {{}, {}, {}, {}, {}}}", "ChipAsm: channel 5: hw must be 1-4"},
      {"{tempo = 70000, channels = {{}}}", "ChipAsm: channel 1 event 0: tempo out of range 0-65535: 70000"},
      {"{channels = {{program = {{note = 'C', len = 17}}}}}", "ChipAsm: channel 1 event 1: len out of range 1-16: 17"},
      {"{channels = {{program = {{note = 'H'}}}}}", "ChipAsm: channel 1 event 1: unknown note \"H\""},
      {"{channels = {{program = {{note = 5}}}}}", "ChipAsm: channel 1 event 1: note must be a name or an explicit pitch"},
      {"{channels = {{hw = 4, program = {{note = 'H'}}}}}", "ChipAsm: channel 1 event 1: channel 4 plays drums, not notes"},
      {"{channels = {{program = {{drum = 999}}}}}", "ChipAsm: channel 1 event 1: drums only play on channel 4"},
      {"{channels = {{program = {{octave = 4}, {octave = 2.5}}}}}", "ChipAsm: channel 1 event 2: octave must be an integer, got 2.5"},
      {"{channels = {{program = {{dutyPattern = {1}}}}}}", "ChipAsm: channel 1 event 1: dutyPattern must be an integer, got nil"},
      {"{channels = {{program = {7}}}}", "ChipAsm: channel 1 event 1: event must be a table"},
      {"{channels = {{program = {{len = 3}}}}}", "ChipAsm: channel 1 event 1: no command in event"},
      {"{channels = {{program = {{call = 'b'}}}, {subroutines = {b = {}}}}}", "ChipAsm: channel 1 event 1: unknown label \"b\""},
      {"{channels = {{subroutines = {b = {{rest = 1}, {loop = {to = 3}}}}}}}",
       "ChipAsm: channel 1 subroutine \"b\" event 2: loop target event 3 does not exist"},
      {"{channels = {}, drums = {[7] = {{}, {len = 17}}}}", "ChipAsm: drum 7 row 2: len out of range 1-16"},
  };
  for (auto [record, message] : CASES) {
    auto made = ChipAsm::song(read(record));
    ASSERT_FALSE(made) << record;
    EXPECT_EQ(made.error(), message);
  }
  // 0xC000 rests of one byte each, laid out from 0x4000, reach 0x10000 before the end byte: more
  // than a two-byte address can name.
  std::string huge = "{channels = {{program = {";
  for (int i = 0; i < 0xC000; ++i) huge += "{rest = 1},";
  EXPECT_FALSE(ChipAsm::song(read(huge + "}}}}")));
}

TEST(ChipAsm, ProgramsPlayWithoutACartridge) {
  Value made =
      ChipAsm::song(read("{tempo = 128, drums = {[3] = {{volume = 15}, {len = 2, volume = 8}}}, waves = {{15, 15, 0, 0, 15}}, channels = {"
                         "{hw = 3, program = {{notetype = {speed = 2, waveLevel = 1}}, {octave = 5}, {note = 'A', len = 4}}},"
                         "{hw = 4, program = {{notetype = {speed = 2}}, {drum = 3, len = 4}}}}}"))
          .value();
  // Row 1 has no len and lasts one frame, 735 samples at 44100 Hz. Row 2 lasts two frames, from
  // 735 to 735 + 1470 = 2205.
  EXPECT_EQ(made["chip"]["drums"][3][2]["startSample"], 735);
  EXPECT_EQ(made["chip"]["drums"][3][2]["endSample"], 2205);
  SoundHeader header = SoundHeader::of(made).value();
  ChipSynth synth = memorySynth();
  SoundBanks nowhere;
  nowhere.programFile = "gone.bin";
  EXPECT_EQ(synth.effectChannels(nowhere, header), (std::vector{3, 4}));
  for (int rate : {44100, 22050}) {
    synth.setSampleRate(rate);
    auto engine = synth.newEngine(nowhere, header).value();
    std::vector<double> samples(size_t(rate) / 10);
    // sum() may fill less than it is given and returns how much it filled, so the rest is asked
    // for again. The loop ends only if each call makes progress.
    for (std::span<double> rest(samples); !rest.empty();) rest = rest.subspan(engine->sum(rest, {}));
    // 4 × 2 × 128 ticks = 1/15 s of wave; the drum ends after 3 frames, whatever the rate.
    auto last = std::find_if(samples.rbegin(), samples.rend(), [](double value) { return value > 0; });
    EXPECT_NEAR(double(samples.rend() - last) / rate, 1 / 15.0, 0.003);
    // The windows stay clear of the frame edges at 1/60 and 3/60 s. Expected are the wave at full
    // level plus the drum: 1 + 15/15 in the first frame, 1 + 8/15 = 1.53 in the next two, then the
    // wave alone.
    auto loud = [&](double from, double to) {
      return *std::max_element(samples.begin() + int(from * rate), samples.begin() + int(to * rate));
    };
    EXPECT_GT(loud(0.000, 0.016), 1.9);
    EXPECT_NEAR(loud(0.018, 0.048), 1.53, 0.01);
    EXPECT_NEAR(loud(0.051, 0.066), 1, 0.01);
  }
}

}  // namespace sound
