// What the byte code of both generations says: which events, at which pitch, how long.
#include <gtest/gtest.h>

#include "chip_synth_cartridge.hpp"

namespace sound {

// "T<register>:<samples>", "N<parameter>:…", "D:…", "R:…"; at most 40 events.
static std::string eventsOf(Engine& engine) {
  // Indexed by the value of ChannelEvent::Kind, so the letters must stand in the order of its
  // enumerators.
  static constexpr std::string_view KINDS = "RTND";
  std::string text;
  for (int i = 0; i < 40; ++i) {
    // Only the first channel is read, which is why each case below puts a single channel into the
    // header.
    auto event = engine.channels[0].nextEvent();
    if (!event) return text + "end";
    text += KINDS[size_t(event->kind)];
    if (event->kind == ChannelEvent::Kind::Tone) text += std::to_string(event->frequency);
    if (event->kind == ChannelEvent::Kind::Noise) text += std::to_string(event->noiseParameter);
    text += ":" + std::to_string(event->samples) + " ";
  }
  return text + "…";
}

TEST(ChipSynthPrograms, CommandsBecomeEvents) {
  struct Case {
    const char* what;
    int generation, channel;
    std::vector<int> program;
    std::string events;
    PlayOptions options = {};
  };
  // The options change length and pitch of effects. With cryLength 0x40 a frame lasts (0x40 +
  // 0x80) / 256 of its time, 551 samples, except on the noise channel. The offset wraps at 11
  // bits: 0xFF0 + 0x30 = 0x1020 leaves 0x20, register 32.
  PlayOptions once, shifted, cry, plain;
  once.allowLoops = false;
  shifted.frequencyOffset = 0xFF0;
  cry.cryLength = 0x40;
  plain.frequencyOffset = 5;
  // Where a note starts decides whether it is plain. The second note starts in frame 1 and stays
  // plain through frame 2; the third starts in frame 3 and gets the offset, 1 + 5 = 6, and half
  // the length, 367.5 rounded to 368.
  plain.frameTicks = 128;
  plain.plainFrames = 2;
  PlayOptions cry2;
  // In generation 2 the factor is used as it is: 16 frames × 0x240 / 256 = 36 frames, or 26460
  // samples.
  cry2.cryLength = 0x240;
  // A length is note × speed × tempo in ticks, 256 to a frame. The first case has 1 × 12 × 0x75 =
  // 1404 ticks, and 1404 × 735 / 256 = 4031 samples. Generation 1 rounds the end of each note, not
  // its length: rests of 287.1 samples end at 1148 and 1436, hence one 288 among the 287s.
  // Generation 2 plays whole frames and carries the rest: 27.1875 frames give 27 five times, then
  // 28 once the fractions pass 1.
  const Case CASES[] = {
      {"a note's length", 1, 1, {0xED, 0, 0x75, 0xDC, 0xC0, 0x00, 0xFF}, "T1797:4031 end"},
      {"lengths never drift",
       1,
       1,
       {0xED, 0, 10, 0xDA, 0xC0, 0xC0, 0xFE, 10, 0x11, 0x40, 0xFF},
       "R:287 R:287 R:287 R:287 R:288 R:287 R:287 R:287 R:287 R:287 end"},
      {"octaves, pitch by a hair",
       1,
       1,
       {0xD1, 0xC0, 0xE7, 0x00, 0xE0, 0x00, 0xE8, 0xB0, 0xE8, 0xB0, 0xFF},
       "T44:735 T2032:735 T2040:735 T2039:735 end"},
      {"a loop inside a loop counts afresh",
       1,
       1,
       {0xD1, 0xC0, 0xC0, 0xFE, 2, 0x0E, 0x40, 0xC1, 0xFE, 2, 0x0E, 0x40, 0xFF},
       "R:735 R:735 R:1470 R:735 R:735 R:1470 end"},
      {"call and return", 1, 1, {0xD1, 0xC0, 0xFD, 0x13, 0x40, 0xC0, 0xFF, 0xC1, 0xFF}, "R:1470 R:735 end"},
      {"an endless loop, played once", 1, 1, {0xD1, 0xC0, 0xC0, 0xFE, 0, LOW, HIGH}, "R:735 end", once},
      {"an effect's notes", 1, 5, {0x21, 0xF0, 0x30, 0x00, 0x20, 0xF0, 0x00, 0x07, 0xC1, 0x30}, "T48:1470 T1792:735 R:1470 end"},
      {"offset wraps", 1, 5, {0x20, 0xF0, 0x30, 0x00, 0xFF}, "T32:735 end", shifted},
      {"music in an effect", 1, 5, {0xD2, 0xC0, 0xF8, 0x00, 0xF8, 0x20, 0xF0, 0x30, 0x00, 0xFF}, "T1797:1470 T48:735 end"},
      {"a cry's length", 1, 5, {0x20, 0xF0, 0x30, 0x00, 0xFF}, "T48:551 end", cry},
      {"the noise channel keeps its pace", 1, 8, {0x20, 0xF0, 0x33, 0xFF}, "N51:735 end", cry},
      {"plain frames ignore offset and pace",
       1,
       5,
       {0x20, 0xF0, 1, 0, 0x21, 0xF0, 1, 0, 0x20, 0xF0, 1, 0, 0xFF},
       "T1:735 T1:1470 T6:368 end",
       plain},
      {"drums", 1, 4, {0xD1, 0x30, 0xB1, 0x2A, 0xFF}, "D:735 D:1470 end"},
      {"only calls", 1, 1, {0xFD, LOW, HIGH}, "end"},

      {"generation 2 carries the fraction",
       2,
       1,
       {0xDA, 0, 0x91, 0xD8, 12, 0xC0, 0x03, 0xFD, 12, 0x12, 0x40, 0xFF},
       "R:19845 R:19845 R:19845 R:19845 R:19845 R:20580 R:19845 R:19845 R:19845 R:19845 R:20580 R:19845 end"},
      {"at least a frame", 2, 1, {0xDA, 0, 1, 0xD8, 1, 0xC0, 0x00, 0xFF}, "R:735 end"},
      {"octaves fall with the number, transposition",
       2,
       1,
       {0xD8, 1, 0xC0, 0xD7, 0x10, 0xD3, 0x10, 0xD9, 0x10, 0x10, 0xD9, 0x01, 0x10, 0xD9, 0, 0xE6, 0xFF, 0xFF, 0x10, 0xFF},
       "T44:735 T1922:735 T1797:735 T1929:735 T1921:735 end"},
      {"an effect's length is its whole byte", 2, 5, {0x0F, 0xF0, 0x00, 0x07, 0xFF}, "T1792:26460 end", cry2},
      {"drum mode reads a kit only when it goes on", 2, 4, {0xD8, 1, 0x10, 0xE3, 5, 0x10, 0xE3, 0x10, 0xFF}, "R:735 D:735 R:735 end"},
      {"jumps", 2, 1, {0xD8, 1, 0xC0, 0xFA, 7, 0xFB, 6, 0, 0, 0xFB, 7, 0x1A, 0x40, 0xFF, 0x00, 0xFC, 0x19, 0x40}, "R:735 end"},
      {"relative tempo", 2, 1, {0xD8, 1, 0xC0, 0xDA, 2, 0, 0xE9, 0xFF, 0xE9, 0x81, 0xE9, 0x80, 0x01, 0xFF}, "R:1470 end"},
  };
  for (const Case& c : CASES) {
    // Each case needs a new cartridge: its program then starts at 0x400C, and the jump targets
    // written as numbers rely on that. ready() copies the bytes, so the channel must be in place
    // before it is called.
    Cartridge cartridge(c.generation);
    cartridge.channel(c.channel, c.program);
    ChipSynth synth = memorySynth();
    auto engine = synth.newEngine(cartridge.ready(), cartridge.header, c.options);
    ASSERT_TRUE(engine) << c.what << ": " << engine.error();
    EXPECT_EQ(eventsOf(**engine), c.events) << c.what;
  }
}

TEST(ChipSynthPrograms, ProgramsWithoutTimeEnd) {
  Cartridge cartridge;
  // Speed 0 gives the note no length, and the endless loop repeats it without time passing. The
  // render must still return, with the channel ended.
  cartridge.channel(1, {0xD0, 0xC0, 0x00, 0xFE, 0, LOW, HIGH});
  ChipSynth synth = memorySynth();
  auto engine = synth.newEngine(cartridge.ready(), cartridge.header);
  ASSERT_TRUE(synth.soundData(**engine, 100));
  EXPECT_TRUE(ChipSynth::finished(**engine));
}

TEST(ChipSynthPrograms, HeadersNameChannelsAndStarts) {
  Cartridge cartridge;
  cartridge.channel(1, {0xD1, 0xC0, 0x00, 0xFF});
  cartridge.channel(2, {0xD1, 0xC0, 0x10, 0xFF});
  cartridge.channel(3, {0xD1, 0x10, 0x20, 0xFF});
  // The top two bits of the first byte hold the number of channels less one. Set in the second
  // descriptor, they must change neither the count nor channel 2.
  cartridge.bytes[3] = char(cartridge.bytes[3] | 0xC0);  // counts only in the first descriptor
  ChipSynth synth = memorySynth();
  EXPECT_EQ(synth.effectChannels(cartridge.ready(), cartridge.header), (std::vector{1, 2, 3}));

  SoundHeader moved = cartridge.header;
  // Only channel 2 gets another start, so its first note is the B at the new address instead of
  // the C sharp in its own program.
  moved.startChannels = {{2, cartridge.put({0xD1, 0xC0, 0xB0, 0xFF})}};
  moved.tempo = 0x200;
  auto engine = synth.newEngine(cartridge.ready(), moved);
  ASSERT_TRUE(engine);
  std::vector<int> registers;
  for (Channel& channel : (*engine)->channels) registers.push_back(channel.nextEvent()->frequency);
  EXPECT_EQ(registers, (std::vector{1797, 1915, 1824}));
  EXPECT_EQ((*engine)->tempo, 0x200);

  SoundHeader elsewhere = cartridge.header;
  elsewhere.bank = 3;
  EXPECT_TRUE(synth.effectChannels(cartridge.ready(), elsewhere).empty());
  EXPECT_EQ(synth.newEngine(cartridge.ready(), elsewhere).error(), "uncached audio bank 3");
  elsewhere = cartridge.header;
  // The bank holds 0x800 bytes, up to 0x47FF. The first byte of the descriptor can still be read,
  // and its address runs over the end.
  elsewhere.address = 0x47FF;
  EXPECT_EQ(synth.newEngine(cartridge.ready(), elsewhere).error(), "audio read outside bank 02:4800");
}

TEST(ChipSynthPrograms, BanksComeFromTheEditionsFile) {
  Cartridge cartridge;
  cartridge.channel(1, {0xD1, 0xC0, 0x00, 0xFF});
  std::vector<std::string> asked;
  bool there = false;
  ChipSynth synth([&](const std::string& prefix, const std::string& path) -> Result<std::string> {
    asked.push_back(prefix + "|" + path);
    return there ? Result<std::string>(cartridge.bytes) : fail("gone");
  });
  // ready() is not called here, so there are no bytes in memory and the synth has to ask its
  // reader.
  cartridge.banks.programFile = "audio.bin";
  cartridge.banks.programPrefix = "tobrin/";
  EXPECT_EQ(synth.newEngine(cartridge.banks, cartridge.header).error(), "could not read sound programs: gone");
  EXPECT_TRUE(synth.effectChannels(cartridge.banks, cartridge.header).empty());
  there = true;
  EXPECT_EQ(synth.effectChannels(cartridge.banks, cartridge.header), std::vector{1});
  EXPECT_TRUE(synth.newEngine(cartridge.banks, cartridge.header));
  synth.invalidateBanks();
  EXPECT_TRUE(synth.newEngine(cartridge.banks, cartridge.header));
  // Both failures were asked for, so a failure is not remembered. The first success serves the
  // next engine too, and invalidateBanks() brings the fourth read.
  EXPECT_EQ(asked, std::vector<std::string>(4, "tobrin/|audio.bin"));
}

}  // namespace sound
