/*
 * Drives the playing of chip music at three levels: the worker stepped by hand, the whole audio
 * path with and without a real thread, and the store of effects rendered ahead. In the worker
 * tests, commands go in through one queue, and songs and effects come back through two others,
 * marked with their take or ticket. The ChipAudio tests move time on through the Players fixture
 * and read the outcome from stats() or from the samples the card heard. Prewarm is tested with
 * bare tickets and empty sound data, without a synth.
 */
#include "sound/chip_audio.hpp"

#include <gmock/gmock.h>

#include "sound/sound_fixture.hpp"

namespace sound {

using testing::ElementsAre;
using tests::header;
using tests::Players;

namespace {

// The worker without its thread: one step at a time.
struct Bench {
  // The worker is built from the channels, so they must be declared before it.
  WorkerChannels channels;
  ChipWorker worker{channels, [](const std::string&, const std::string&) -> Result<std::string> { return tests::Bank().bytes; }};
  SoundBanks banks = SoundBanks::of(Players().audio);
  SoundHeader at(int address) { return *SoundHeader::of(header(address)); }

  void play(int take, int address, bool loop = true) { channels.commands.push(PlaySong{take, at(address), loop, banks, {}}); }
  void effect(int ticket, int address, SynthSettings settings = {}) {
    channels.commands.push(RenderEffect{ticket, at(address), {}, banks, settings});
  }
  // Steps until the worker has nothing left to do or the steps run out, then empties both queues,
  // songs first. The log therefore tells what was made, but not whether an effect came before a
  // buffer.
  std::string run(int steps = 100) {  // "1" a buffer of take 1, "1." its end, "1!" its failure, "e1" an effect
    while (steps-- > 0 && worker.step()) continue;
    std::string log;
    while (auto piece = channels.song.pop())
      log += std::to_string(piece->take) + (piece->data ? "" : piece->error.empty() ? "." : "!") + " ";
    while (auto effect = channels.effects.pop()) log += "e" + std::to_string(effect->ticket) + " ";
    return log;
  }
};

}  // namespace

TEST(ChipWorker, SongsAndEffectsTakeTurns) {
  Bench b;
  b.play(1, 0x4200);
  b.effect(7, 0x4003);
  EXPECT_EQ(b.run(8), "1 1 1 1 1 1 1 1 ");  // a new song gets a lead first
  EXPECT_EQ(b.run(2), "1 e7 ");
  b.play(2, 0x4200);
  // Take 3 arrives before a step is made, so it replaces take 2 and no buffer of 2 appears.
  // Without a loop it ends after six buffers with a piece that has neither data nor error.
  b.play(3, 0x4220, false);
  EXPECT_EQ(b.run(), "3 3 3 3 3 3 3. ");
  b.play(4, 0x4F00);  // a header that leads to no program
  // Again the later song wins: only the failure of take 5 is told, and nothing at all about take
  // 4.
  b.play(5, 0x9000);
  EXPECT_EQ(b.run(), "5! ");
  b.play(6, 0x4200);
  // Leaves one buffer of take 6 in the queue. The change of mix removes it, and the same song goes
  // on under the number 7.
  b.worker.step();
  b.channels.commands.push(ChangeMix{{.stereo = true}, 7});  // what was made before is not to be heard
  EXPECT_EQ(b.run(1), "7 ");
  b.channels.commands.push(StopSong{});
  // This effect is still waiting when ForgetSounds arrives and is dropped with the rest, so the
  // log stays empty.
  b.effect(8, 0x4003);
  b.channels.commands.push(ForgetSounds{});
  EXPECT_EQ(b.run(), "");
  // Quit must be queued before run(), which is called on the test's own thread and has to return
  // by itself.
  b.channels.commands.push(Quit{});
  b.worker.run();
  EXPECT_TRUE(b.worker.quit());
}

TEST(ChipWorker, AnEffectLeavesTheSongItsSettings) {
  Bench b;
  b.play(1, 0x4200);
  // Gets the new song's lead out of the way, so that the very next step goes to the effect.
  for (int i = 0; i < 8; ++i) b.worker.step();
  while (b.channels.song.pop()) continue;
  b.effect(1, 0x4003, {.sampleRate = 8000});
  b.worker.step();
  EXPECT_EQ(b.channels.effects.pop()->data->rate, 8000);
  b.worker.step();
  EXPECT_EQ(b.channels.song.pop()->data->rate, 44100);
}

TEST(ChipAudio, ASongSoundsTheSameWithAndWithoutTheWorker) {
  auto listen = [](bool threads) {
    Players p(1, true, threads);
    p.music.play(p.data, "Music_Room");
    EXPECT_EQ(p.chip.stats().worker, threads ? "starting" : "sync");
    while (!p.chip.currentSource()->isPlaying()) {
      p.music.update(p.data);
      std::this_thread::yield();
    }
    // Waiting for two buffers before each tick keeps a slow worker from causing a gap, which would
    // shift the samples and spoil the comparison.
    for (int i = 0; i < 100; ++i) {
      while (*p.chip.stats().depth < 2) p.music.update(p.data);
      p.tick();
    }
    return p.speaker.card.heard;
  };
  auto here = listen(false), there = listen(true);
  EXPECT_TRUE(here == there);
  // Two silent recordings would be equal as well.
  EXPECT_GT(*std::max_element(here.begin(), here.end()), 0.1f);
}

TEST(ChipAudio, WithoutAWorkerATickRendersALittleMoreThanItPlays) {
  Players p;
  p.music.play(p.data, "Music_Room");
  EXPECT_EQ(p.chip.stats().depth, 4);
  // A tick that rendered just what it plays would leave the depth at 4; over 300 ticks the surplus
  // has to add up to more than 10.
  p.tick(300);
  EXPECT_GT(p.chip.stats().depthMin, 1);
  EXPECT_GT(p.chip.stats().depth, 10);
  EXPECT_EQ(p.chip.stats().underruns, 0);
  // 1000 frames of 735 samples, about 17 s, pass without an update. That is more than is queued,
  // so the source runs dry and stops until the next tick starts it again.
  p.speaker.audio->advance(735 * 1000);  // the main thread was away
  EXPECT_FALSE(p.chip.currentSource()->isPlaying());
  p.tick();
  EXPECT_TRUE(p.chip.currentSource()->isPlaying());
  EXPECT_EQ(p.chip.stats().restarts, 1);
  EXPECT_THAT(p.chip.stats().line(), testing::StartsWith("rate=44100 worker=sync depth="));
  EXPECT_THAT(p.chip.stats().line(), testing::HasSubstr(" xrt=-/-/- n=0 sync=0/0.0ms max=0.0ms last=- prewarm=0 q=0"));
}

TEST(ChipAudio, AChangeOfStereoIsHeardAtOnce) {
  Players p(2);
  // The pan byte F0 keeps the left side only, and FC 15 42 jumps back to 0x4215, the note 1F
  // itself, so the tone goes on without end. The pan counts only in stereo: before setStereo(true)
  // the right side is heard too.
  p.files["audio.bin"].replace(0x210, 9, std::string("\xD8\x0C\xC0\xEF\xF0\x1F\xFC\x15\x42", 9));  // left only, where it may
  p.audio->child("songs").set("Left", header(0x4200));
  p.music.play(p.data, "Left");
  p.tick(60);
  // Samples are interleaved, so odd indices are the right side; the start index is odd only while
  // an even number of frames was heard. The first half is left out to skip the changeover.
  auto right = [&] {
    p.speaker.card.heard.clear();
    p.tick(20);
    float loudest = 0;
    for (size_t i = p.speaker.card.heard.size() / 2 + 1; i < p.speaker.card.heard.size(); i += 2)
      loudest = std::max(loudest, std::abs(p.speaker.card.heard[i]));
    return loudest;
  };
  EXPECT_GT(right(), 0.05);
  p.chip.setStereo(true);
  EXPECT_LT(right(), 0.001);
  p.chip.setStereo(false);
  EXPECT_GT(right(), 0.05);
  p.chip.setChannelVolume(1, 0);
  p.tick(300);  // what is queued already plays out
  EXPECT_LT(right(), 0.001);
}

TEST(ChipAudio, TheRateThatOptionsCallFor) {
  struct Case {
    const char *asked, *os, *tier;
    int rate;
  };
  // A usable number in the variable wins and loses its fraction. 96000 is out of range and is not
  // cut down to the limit but ignored, so the tier decides; text that is no number is treated
  // likewise.
  for (const Case& c : {Case{"", "Linux", "high", 44100},
                        {"", "Linux", "low", 22050},
                        {"", "Android", "balanced", 22050},
                        {"", "Android", "high", 44100},
                        {"22050.7", "Linux", "high", 22050},
                        {"96000", "Linux", "low", 22050},
                        {"loud", "Linux", "high", 44100}}) {
    Players p;
    p.system.name = c.os;
    p.system.variables["VASTREL_AUDIO_RATE"] = c.asked;
    Services services = p.services;
    services.performance = [&](std::string_view stored) { return std::string(stored); };
    EXPECT_EQ(ChipAudio(services).selectSampleRate(table({{"performance", c.tier}})), c.rate) << c.asked << c.os << c.tier;
  }
}

TEST(ChipAudio, WhatWasRenderedAheadIsPlayedOnce) {
  Players p(1, true, true);
  auto arrive = [&](size_t ready) {
    while (p.chip.stats().prewarmReady < ready) {
      p.chip.pumpEffects();
      std::this_thread::yield();
    }
  };
  EXPECT_TRUE(p.sound.prewarmSfx(p.data, "Beep"));
  arrive(1);
  auto beep = p.sound.play(p.data, "Beep");
  EXPECT_NEAR(beep->duration(), 16 / 60.0, 0.001);
  EXPECT_EQ(p.chip.stats().prewarmHits, 1);
  EXPECT_EQ(p.chip.stats().syncRenders, 0);
  Value definition = audioOf(p.data)["sfx"]["Beep"];
  // The play above used up the stored sound, so the same definition now has to be rendered on the
  // spot.
  EXPECT_TRUE(p.chip.newSfx(p.data, "Beep", definition));
  EXPECT_EQ(p.chip.stats().syncRenders, 1);

  EXPECT_TRUE(p.chip.prewarmSfx(p.data, definition));
  arrive(1);
  p.chip.setChannelVolume(1, 0.5);  // it would sound different now
  EXPECT_TRUE(p.chip.newSfx(p.data, "Beep", definition));
  EXPECT_EQ(p.chip.stats().syncRenders, 2);
  p.chip.invalidate();
  EXPECT_EQ(p.chip.stats().prewarmReady, 0u);

  // Threads are taken away before the shutdown, so no new worker can take over. Rendering ahead is
  // then refused, while playing still works by rendering directly.
  host::setThreadsAvailable(false);
  p.chip.shutdown();
  EXPECT_FALSE(p.sound.prewarmSfx(p.data, "Get_Item1"));
  EXPECT_TRUE(p.sound.play(p.data, "Get_Item1"));
}

TEST(ChipAudio, ALongRenderIsTold) {
  Players p;
  double told = -1;
  Services services = p.services;
  services.stalled = [&](double seconds) { told = seconds; };
  services.readFile = [&](const std::string&, const std::string&) -> Result<std::string> {
    // Time moves only here, in the middle of the render, so exactly half a second must be told. A
    // second read within the render would make it 1.0.
    p.speaker.clock.time += 0.5;
    return tests::Bank().bytes;
  };
  ChipAudio chip(services);
  EXPECT_TRUE(chip.newSfx(p.data, "Beep", audioOf(p.data)["sfx"]["Beep"]));
  EXPECT_DOUBLE_EQ(told, 0.5);
}

TEST(Prewarm, WhoGoesFirstAndWhoIsKept) {
  Prewarm prewarm;
  std::vector<Value> definitions;
  auto key = [&](int n) {
    while (int(definitions.size()) <= n) definitions.push_back(table());
    // All these tables are empty, so only their identity can tell one key from another. They are
    // kept in a list to give the same n the same table again.
    return EffectKey{{}, definitions[size_t(n)], {}, {}};
  };
  auto ask = [&](int n, bool front = false, bool pin = false) {
    RenderEffect command{};
    command.header.address = n;
    prewarm.request({key(n), std::move(command), front}, pin);
  };
  std::deque<int> tickets;
  auto send = [&](bool headroom = true) {  // the sounds that go out, and are answered only by `answer`
    std::vector<int> sent;
    while (auto command = prewarm.next([&] { return headroom; })) {
      sent.push_back(command->header.address);
      tickets.push_back(command->ticket);
    }
    return sent;
  };
  auto answer = [&] {
    auto data = std::make_shared<host::SoundData>();
    prewarm.storeRendered({tickets.front(), data, ""});
    tickets.pop_front();
  };

  // The second request for 1 adds nothing. Requests for the front go out even without headroom, in
  // the order they came to the front: 4, then 3.
  for (int n : {1, 2, 3, 1}) ask(n);
  ask(4, true);
  ask(3, true);  // moves up
  EXPECT_THAT(send(false), ElementsAre(4, 3));
  answer();
  EXPECT_THAT(send(false), ElementsAre());
  // 3 is still out, so just one more sound goes and 2 has to wait, although there is headroom.
  EXPECT_THAT(send(), ElementsAre(1));
  EXPECT_FALSE(prewarm.take(key(2)));  // played before it was sent
  // Taking a sound that is not ready also cancels it: 2 leaves the queue, and the answer for 3 is
  // thrown away when it comes. Only 4 and 1 end up ready.
  EXPECT_FALSE(prewarm.take(key(3)));  // … while it was being made
  answer();
  answer();
  EXPECT_THAT(send(), ElementsAre());
  EXPECT_EQ(prewarm.ready(), 2u);
  EXPECT_TRUE(prewarm.take(key(4)));
  EXPECT_FALSE(prewarm.take(key(4)));
  prewarm.take(key(1));

  for (int n = 0; n < 100; ++n) {  // the first 24 are pinned
    ask(n, false, n < 30);
    send();
    answer();
  }
  // 24 to 29 ask for a pin too late and count as ordinary sounds. Of these the oldest give way
  // first: 36 to 99 remain, 64 of them, and 35 is the last one lost.
  EXPECT_EQ(prewarm.ready(), Prewarm::READY_MAX + Prewarm::PINNED_MAX);
  EXPECT_TRUE(prewarm.take(key(0)) && prewarm.take(key(23)) && prewarm.take(key(99)) && prewarm.take(key(36)));
  EXPECT_FALSE(prewarm.take(key(24)));
  EXPECT_FALSE(prewarm.take(key(35)));

  ask(200);
  send();
  // Also forgets the ticket that is still out, so its late answer is neither stored nor counted.
  prewarm.drop();
  answer();  // too late
  EXPECT_EQ(prewarm.ready() + prewarm.inFlight() + prewarm.queued(), 0u);
}

}  // namespace sound
