/*
 * Pins down how effects, cries and move sounds are started, ranked, timed and cut short, using the
 * players and the small sound bank of the fixture. A test changes the audio table or the files in
 * memory, asks for a sound by name, and then reads the returned player, the SoundPlayed events or
 * the errors. Tests let time pass with tick, sixty to a second, so lengths come out as frame
 * counts. Much of what is expected follows from the bank: the address of a header ranks a move
 * sound, and its channels decide what it competes with.
 */
#include "sound/sound.hpp"

#include <gmock/gmock.h>

#include "sound/sound_fixture.hpp"

namespace sound {

using testing::ElementsAre;
using tests::header;
using tests::Players;

TEST(Sound, HowLongCallersWait) {
  Players p;
  p.files["second.wav"] = tests::wave(22050, 10000, 1, 22050).encodeWav();
  p.audio->child("sfx").set("Second", "second.wav");
  p.audio->child("sfx").set("Fast", table({{"file", "second.wav"}, {"pitch", 2}}));
  EXPECT_EQ(p.sound.waitFrames(nullptr), 0);
  // One second of sound is 60 frames, and the caller is told to wait two more: 62. At pitch 2 the
  // sound takes 30 frames, hence the 32 below.
  EXPECT_EQ(p.sound.waitFrames(p.sound.play(p.data, "Second")), 62);
  EXPECT_EQ(p.ticksWhile([&] { return p.sound.isPlaying("Second"); }), 60);
  EXPECT_EQ(p.sound.waitFrames(p.sound.play(p.data, "Fast")), 32);
  EXPECT_EQ(p.sound.waitFramesFor("Second"), 62);
  EXPECT_EQ(p.sound.waitFramesFor("Nothing"), 0);
  // Zero, negative numbers and NaN fall back to 1, and 10 is cut to 4. The last pair leaves rate 2
  // in force, which the pitch check after the loop needs.
  for (auto [asked, rate] : {std::pair(0.0, 1.0), {-2.0, 1.0}, {std::nan(""), 1.0}, {10.0, 4.0}, {2.0, 2.0}}) {
    p.sound.setRate(asked);
    EXPECT_EQ(p.sound.rate(), rate);
  }
  EXPECT_EQ(p.sound.play(p.data, "Second")->pitch(), 2);
}

TEST(Sound, InGeneration2TheLowerNumberIsHeard) {
  Players p(2);
  // The three effects are copies of one header, so nothing but their place in this list ranks
  // them.
  p.audio->set("sfxOrder", list({"Sfx_Door", "Sfx_ReadText2", "Sfx_Item"}));
  auto effect = header(0x4012, {{"generation", 2}});
  for (const char* name : {"Sfx_Door", "Sfx_ReadText2", "Sfx_Item"}) p.audio->child("sfx").set(name, deepCopy(effect));
  int events = 0;
  p.runtime.listen(
      events::Event::SoundPlayed, [&](const Value&) { ++events; }, 0, "test");

  auto press = p.sound.playPress(p.data);
  ASSERT_TRUE(press);
  EXPECT_TRUE(p.sound.isPlaying("Press_AB"));
  // Sfx_Item stands behind Sfx_ReadText2, the effect that a press plays, so it is turned away and
  // sends no event.
  EXPECT_FALSE(p.sound.play(p.data, "Sfx_Item"));
  EXPECT_EQ(events, 1);
  auto other = p.sound.playStereo(p.data, "Sfx_Item");  // neither cuts others nor is cut
  EXPECT_TRUE(other->isPlaying() && press->isPlaying());
  EXPECT_EQ(p.sound.play(p.data, "Sfx_ReadText2"), press);  // the same again: from its beginning
  p.sound.dropPressSfx();                                   // … and no press sound now
  EXPECT_TRUE(p.sound.sfxBusy());
  auto door = p.sound.play(p.data, "Sfx_Door");
  EXPECT_TRUE(door->isPlaying());
  EXPECT_FALSE(press->isPlaying());
  p.ticksWhile([&] { return p.sound.sfxBusy(); });
  EXPECT_TRUE(p.sound.play(p.data, "Sfx_Item"));
  p.sound.waitSfxDone();
  p.sound.playPress(p.data);
  p.sound.dropPressSfx();
  EXPECT_FALSE(p.sound.sfxBusy());
}

TEST(Sound, WhatPausesTheMusic) {
  Players p;
  auto& effects = p.audio->child("sfx");
  effects.set("Level_Up", header(0x4003));
  effects.set("Own", header(0x4003, {{"fanfare", true}}));
  effects.set("Sfx_Fanfare", header(0x4003));
  effects.set("Band", header(0x4018, {{"generation", 2}}));
  effects.set("Trio", header(0x4006, {{"generation", 2}}));
  auto ducking = [&] {
    std::vector<std::string> names;
    for (const char* name : {"Beep", "Level_Up", "Own", "Sfx_Fanfare", "Band", "Trio"})
      if (p.sound.ducksMusic(p.data, name)) names.push_back(name);
    return names;
  };
  EXPECT_THAT(ducking(), ElementsAre("Level_Up", "Own", "Sfx_Fanfare", "Band"));
  p.audio->set("fanfares", table({{"Beep", true}}));
  // A fanfares table replaces the built-in names, so Level_Up drops out and Beep comes in. The
  // flag on Own, the name Sfx_Fanfare and the four channels of Band still count.
  EXPECT_THAT(ducking(), ElementsAre("Beep", "Own", "Sfx_Fanfare", "Band"));
}

TEST(Sound, ABrokenSoundIsReportedOnceUntilItIsMended) {
  Players p;
  std::vector<std::string> errors;
  p.runtime.setErrorSink([&](std::string_view, std::string_view text) { errors.emplace_back(text); });
  p.audio->child("sfx").set("Bad", "gone.wav");
  EXPECT_FALSE(p.sound.play(p.data, "Bad"));
  EXPECT_FALSE(p.sound.play(p.data, "Bad"));
  EXPECT_FALSE(p.sound.play(p.data, "Unknown"));
  EXPECT_THAT(errors, ElementsAre("audio: bad sfx def \"Bad\": no file: gone.wav"));
  p.files["gone.wav"] = tests::wave(4410).encodeWav();
  // The failure is remembered, so a file that is there by now changes nothing until invalidate
  // forgets it.
  EXPECT_FALSE(p.sound.play(p.data, "Bad"));
  p.sound.invalidate("Bad");
  EXPECT_TRUE(p.sound.play(p.data, "Bad"));
}

TEST(Sound, VolumeLoopsAndTheAlarm) {
  Players p;
  auto beep = p.sound.play(p.data, "Beep");
  EXPECT_DOUBLE_EQ(beep->volume(), 0.8);
  // Level 3.5 of 7 halves the full 0.8, even for an effect that is already playing; 9 is cut to 7
  // and gives 0.8 again.
  p.sound.applyOptions(table({{"sfxVol", 3.5}}));
  EXPECT_DOUBLE_EQ(beep->volume(), 0.4);
  p.sound.setVolumeLevel(9);
  EXPECT_DOUBLE_EQ(beep->volume(), 0.8);
  p.sound.stop();

  p.sound.startLoop(p.data, "Nothing");
  p.sound.startLoop(p.data, "Low_Health_Alarm");
  p.sound.startLoop(p.data, "Low_Health_Alarm");
  EXPECT_TRUE(p.sound.isLooping("Low_Health_Alarm"));
  EXPECT_FALSE(p.sound.isLooping("Nothing"));
  p.speaker.card.heard.clear();
  p.tick(120);
  std::array<int, 4> risings{};  // within 16 ticks high, 14 low, 16 high, 14 low
  const auto& heard = p.speaker.card.heard;
  // The card plays 44100 frames a second, two samples each, so a tick is 735 frames, 16 ticks are
  // 11760, and a high and a low part together are 22050. A jump from below -0.1 to above 0.1
  // counts as one wave: 200 in 16 ticks is about 750 Hz, 112 in 14 ticks about 480 Hz.
  for (size_t i = 1; i < 44100; ++i)
    risings[(i % 22050 < 11760 ? 0 : 1) + (i < 22050 ? 0 : 2)] += heard[i * 2 - 2] < -0.1 && heard[i * 2] > 0.1;
  EXPECT_THAT(risings, ElementsAre(testing::AllOf(testing::Ge(197), testing::Le(200)), testing::AllOf(testing::Ge(110), testing::Le(113)),
                                   testing::AllOf(testing::Ge(197), testing::Le(200)), testing::AllOf(testing::Ge(110), testing::Le(113))));
  p.sound.stop();
  EXPECT_FALSE(p.sound.isLooping("Low_Health_Alarm"));
  p.tick(4);
  EXPECT_EQ(p.speaker.loudness(), 0);
}

TEST(Sound, Cries) {
  Players p;
  std::vector<std::string> errors;
  p.runtime.setErrorSink([&](std::string_view, std::string_view text) { errors.emplace_back(text); });
  auto& cries = p.audio->child("cries");
  cries.set("BIRD", table({{"header", header(0x4003)}, {"pitch", 0}, {"length", 0x80}}));
  cries.set("SLOW", table({{"base", "BIRD"}, {"length", 0x180}}));
  cries.set("FILE", "cry.wav");
  cries.set("BROKEN", table({{"base", "FILE"}}));
  cries.set("LOST", table({{"base", "NOBODY"}}));
  // D0 leans on BIRD and each later one on the one before, so D8 is nine steps from BIRD and still
  // plays, while D9 with ten is refused.
  for (int i = 0; i < 10; ++i) cries.set(Value("D" + std::to_string(i)), table({{"base", i ? "D" + std::to_string(i - 1) : "BIRD"}}));
  // The durations fit 16 * (length + 0x80) / 0x100 frames: 0x80 gives 16 and 0x180 gives 32.
  EXPECT_NEAR(p.sound.playCry(p.data, "BIRD")->duration(), 16 / 60.0, 0.001);
  EXPECT_NEAR(p.sound.playCry(p.data, "SLOW")->duration(), 32 / 60.0, 0.001);
  EXPECT_TRUE(p.sound.playCry(p.data, "D8"));
  for (const char* species : {"D9", "BROKEN", "LOST", "NOBODY", "D9"}) EXPECT_FALSE(p.sound.playCry(p.data, species));
  EXPECT_THAT(errors, ElementsAre("audio: bad cry def \"D9\": cry base chain too deep",
                                  "audio: bad cry def \"BROKEN\": base cry FILE is not a chip program",
                                  "audio: bad cry def \"LOST\": unknown base cry NOBODY"));
  // The pitch fits 0x100 / (0x80 + the last argument): 256 / 320 is 0.8 and 256 / 192 is 4 / 3. It
  // must not stick to the plain cry played afterwards.
  EXPECT_EQ(p.sound.playMoveCry(p.data, "BIRD", 0xC0)->pitch(), 0.8);
  EXPECT_DOUBLE_EQ(p.sound.playMoveCry(p.data, "BIRD", 0x40)->pitch(), 4 / 3.0);
  EXPECT_EQ(p.sound.playCry(p.data, "BIRD")->pitch(), 1);
  const auto slow = p.sound.playLongCry(p.data, "BIRD", 0x100);
  EXPECT_NEAR(slow->duration(), 32 / 60.0, 0.001);
  EXPECT_EQ(slow->pitch(), 1);
}

TEST(Sound, TheFollowerSpeaks) {
  Players p;
  std::vector<std::string> names;
  p.runtime.listen(
      events::Event::SoundPlayed, [&](const Value& e) { names.emplace_back(e["name"].text()); }, 0, "test");
  p.versions.set("vessik");
  p.audio->set("followerCries", 2);
  p.audio->child("cries").set("FOLLOWER", table({{"header", header(0x4003)}, {"length", 0x80}}));
  for (int clip : {1, 2})
    p.files["assets/generated/audio/follower_cries/cry_0" + std::to_string(clip) + ".wav"] = tests::wave(4410).encodeWav();
  p.sound.setFollowerVolumeLevel(3.5);
  EXPECT_DOUBLE_EQ(p.sound.playCry(p.data, "FOLLOWER")->volume(), 0.4);
  // Clip numbers are held between 1 and followerCries: 99 plays clip 2, and 0 plays clip 1. With
  // an explicit nullopt the chip cry is heard under its own name.
  p.sound.playCry(p.data, "FOLLOWER", 99);
  p.sound.playCry(p.data, "FOLLOWER", 0);
  EXPECT_DOUBLE_EQ(p.sound.playCry(p.data, "FOLLOWER", std::nullopt)->volume(), 0.4);
  EXPECT_THAT(names, ElementsAre("FOLLOWER_PCM_1", "FOLLOWER_PCM_2", "FOLLOWER_PCM_1", "FOLLOWER"));
}

TEST(Sound, MovesShareTheChannels) {
  Players p;
  auto& effects = p.audio->child("sfx");
  effects.set("Both", header(0x4006));
  effects.set("Weak", header(0x4012));
  effects.set("Wave", header(0x4015));
  effects.set("Foreign", header(0x4012, {{"engine", 2}}));
  p.files["move.wav"] = tests::wave(44100).encodeWav();
  effects.set("File", "move.wav");
  std::vector<std::string> heard;
  p.runtime.listen(
      events::Event::SoundPlayed, [&](const Value& e) { heard.emplace_back(e["name"].text()); }, 0, "test");
  auto move = [&](const char* name, int pitch = 0, int tempo = 0x80) {
    p.sound.playMove(p.data, table({{"sound", name}, {"pitch", pitch}, {"tempo", tempo}}));
    return std::exchange(heard, {}).size() == 1;
  };
  EXPECT_TRUE(move("Both"));
  EXPECT_TRUE(p.sound.moveSfxBusy());
  EXPECT_EQ(p.sound.moveSfxWaitFrames(), 32);
  // Both is at 0x4006 and Weak at 0x4012, and they want the same channel 5, so Weak is refused
  // while Both sounds.
  EXPECT_FALSE(move("Weak"));
  EXPECT_TRUE(p.sound.isPlaying("Both@0080"));
  EXPECT_TRUE(move("Beep"));  // the most important
  EXPECT_FALSE(p.sound.isPlaying("Both@0080"));
  EXPECT_EQ(p.sound.moveSfxWaitFrames(), 16);
  EXPECT_FALSE(move("Weak"));
  p.tick(16);
  EXPECT_FALSE(p.sound.moveSfxBusy());
  EXPECT_TRUE(move("Weak"));
  p.sound.stop();

  EXPECT_TRUE(move("Wave"));  // nobody waits for this channel
  EXPECT_FALSE(p.sound.moveSfxBusy());
  p.sound.stop();
  // Foreign has the address of Weak, which Beep would turn away; as it belongs to another engine
  // the two are not ranked, and both sound.
  EXPECT_TRUE(move("Beep") && move("Foreign"));
  EXPECT_TRUE(p.sound.isPlaying("Beep@0080") && p.sound.isPlaying("Foreign@0080"));
  p.sound.stop();
  EXPECT_TRUE(move("Beep") && move("File") && move("Weak"));  // a file cannot be ranked, and leaves nothing to rank against
  EXPECT_TRUE(p.sound.isPlaying("Beep@0080"));
  p.sound.stop();

  EXPECT_TRUE(move("Beep", 0, 0xC0));  // slower
  // The lengths of cries apply here too: 16 * (0xC0 + 0x80) / 0x100 is 20 frames.
  EXPECT_EQ(p.sound.moveSfxWaitFrames(), 20);
  p.sound.invalidate("Beep");
  EXPECT_FALSE(p.sound.isPlaying("Beep@00c0"));
}

TEST(Sound, ABentMoveSoundStaysPlainWhileAnotherDisturbsItsNumber) {
  Players p;
  p.audio->child("sfx").set("Peck", header(0x4003));              // 1
  p.audio->child("sfx").set("Trainer_Appeared", header(0x4006));  // 2
  p.audio->child("sfx").set("Noise", header(0x4009));             // 3, on channel 8 for 16 frames
  // 0x4009 is also the second entry of the header at 0x4006. Its channel byte stays, but its
  // program moves from 0x4240, half a note on this channel, to 0x4260, which lasts 16 frames.
  p.files["audio.bin"].replace(0x09, 3, std::string("\x07\x60\x42", 3));
  auto play = [&](const char* name, int tempo) { p.sound.playMove(p.data, table({{"sound", name}, {"tempo", tempo}})); };
  play("Beep", 0xC0);
  EXPECT_TRUE(p.sound.isPlaying("Beep@00c0"));
  p.sound.stop();
  play("Noise", 0x80);
  // After 6 of its 16 frames Noise has 10 left, the number behind the ~ in the name expected
  // below.
  p.tick(6);
  play("Beep", 0xC0);  // 1 and 3 together are 3, which is no move
  EXPECT_TRUE(p.sound.isPlaying("Beep@00c0~10"));
}

TEST(Sound, TheFluteInBattle) {
  struct Case {
    const char* edition;
    int own, bank, address;
    bool derived;
  };
  // The battle version is derived only if Kivflute sits at 0x4228 and Caught_Dez at 0x41CE in bank
  // 8. The last two cases break one condition each and get the plain flute.
  for (const Case& c : {Case{"tobrin", 0x4228, 8, 0x41CE, true}, Case{"vessik", 0x4228, 8, 0x41CE, true},
                        Case{"tobrin", 0x4003, 8, 0x41CE, false}, Case{"tobrin", 0x4228, 2, 0x4012, false}}) {
    Players p;
    p.versions.set(c.edition);
    std::string bank(0x4000, '\xFF');  // a second one, number 8, with the header of three channels and their programs
    bank.replace(0x1CE, 9, std::string("\x84\0\x40\x05\0\x40\x06\0\x40", 9));
    for (int at : {0x19EB, 0x19EE, 0x044B, 0x2322, 0x2325, 0x049B}) bank.replace(size_t(at), 5, std::string("\x2F\xF0\0\x07\xFF", 5));
    // Fills bank 2 up to 0x4000 bytes, so that bank 8 begins where the order of banks expects it:
    // its header is at 0x4000 + 0x1CE in the file.
    p.files["audio.bin"].resize(0x4000, '\xFF');
    p.files["audio.bin"] += bank;
    p.files["audio.bin"].replace(0x228, 3, std::string("\x04\x40\x42", 3));
    p.audio->set("bankOrder", list({2, 8}));
    auto& effects = p.audio->child("sfx");
    effects.set("Kivflute", header(c.own));
    effects.set("Caught_Dez", table({{"bank", c.bank}, {"address", c.address}}));
    std::string name;
    p.runtime.listen(
        events::Event::SoundPlayed, [&](const Value& e) { name = e["name"].text(); }, 0, "test");
    EXPECT_TRUE(p.sound.playKivfluteInBattle(p.data));
    EXPECT_EQ(name, c.derived ? "Kivflute_In_Battle" : "Kivflute") << c.edition << c.own << c.bank;
  }
}

}  // namespace sound
